#include "Baselink/SensorTypeProperties.h"

#include "Baselink/Configurator.h"
#include "Baselink/Hardware.h"
#include "Baselink/Interface.h"

namespace CCF {
namespace {
using PropertiesT = SensorTypePropertiesC;

struct QueryT {
    unsigned long ulProperty;
    bool (PropertiesT::*pfnQuery)() const;
};

constexpr QueryT s_aQueries[] = {
    {1001, &PropertiesT::hasEthernet},
    {1005, &PropertiesT::hasEventInput},
    {1033, &PropertiesT::isInternetInterfaceAvailable},
    {1035, &PropertiesT::hasExtendedZod},
    {1036, &PropertiesT::hasPps},
    {1061, &PropertiesT::isLockModeAvailable},
    {1062, &PropertiesT::hasLockModeWithZephAntenna},
    {1066, &PropertiesT::hasEDM},
    {2002, &PropertiesT::useZephStationCnfg},
    {2007, &PropertiesT::isEdmPreciseAvailable},
    {2009, &PropertiesT::isAutomaticPrismSearchAvailable},
    {2016, &PropertiesT::isEdmAndQtkConfigShared},
    {2018, &PropertiesT::hasResectionHelmert},
    {2019, &PropertiesT::hasLocalResection},
    {2020, &PropertiesT::hasKnownBacksightSetup},
    {2021, &PropertiesT::hasHeightAndOriTransferSetup},
    {2022, &PropertiesT::hasResectionSetup},
    {2023, &PropertiesT::hasGpsRtkInterface},
    {2024, &PropertiesT::hasExportJobInterface},
    {2025, &PropertiesT::hasQuorixModeInterface},
    {2026, &PropertiesT::hasTlkModeInterface},
    {2027, &PropertiesT::hasQzfOutputInterface},
    {2028, &PropertiesT::hasEasyDeviceConfig},
    {2029, &PropertiesT::hasFixPointJob},
    {2041, &PropertiesT::isMgtReflectorsAvailable},
};

// Plain options that the simulated instrument has: log-file page of the reference line, choice of coordinate systems,
// extended remote commands, synchronised tracking, averaging, the telescope follows a tap on the map.
constexpr unsigned long s_aulOptions[] = {106, 215, 1025, 2003, 2004, 2045};

constexpr unsigned long ANGLES_ONLY = 2044;
} // namespace

SensorTypePropertiesC::~SensorTypePropertiesC() = default;

bool SensorTypePropertiesC::hasProperty(unsigned long ulProperty) const
{
    {
        const std::lock_guard oGuard(m_oMutex);
        if (const auto it = m_mapOverrides.find(ulProperty); it != m_mapOverrides.end())
            return it->second;
    }
    if (ulProperty == ANGLES_ONLY)
        return !hasEDM();
    for (const QueryT& oQuery : s_aQueries) {
        if (oQuery.ulProperty == ulProperty)
            return (this->*oQuery.pfnQuery)();
    }
    return std::find(std::begin(s_aulOptions), std::end(s_aulOptions), ulProperty) != std::end(s_aulOptions);
}

void SensorTypePropertiesC::setProperty(unsigned long ulProperty, bool bValue)
{
    const std::lock_guard oGuard(m_oMutex);
    m_mapOverrides[ulProperty] = bValue;
}

void SensorTypePropertiesC::connect(ITF::CommonInterfControllerC* po)
{
    m_poInterfController = po;
}

void SensorTypePropertiesC::disconnect(ITF::CommonInterfControllerC* po)
{
    if (m_poInterfController == po)
        m_poInterfController = nullptr;
}

bool SensorTypePropertiesC::isPortAvailable(unsigned char ucPort) const
{
    const auto* poPorts = m_poInterfController ? m_poInterfController->getPortController() : nullptr;
    if (!poPorts)
        return ucPort <= 8;
    return poPorts->getPort(ucPort) && poPorts->getPort(ucPort)->isEnabled();
}
bool SensorTypePropertiesC::isColorDisplay() const
{
    return BSS::HAL::SimulationC::Instance().IsColour();
}
bool SensorTypePropertiesC::hasRoboticsFeatures() const
{
    return BSS::HAL::SimulationC::Instance().HasRobotics();
}
unsigned long SensorTypePropertiesC::getDefConfigId() const
{
    return 0;
}
bool SensorTypePropertiesC::isInternetInterfaceAvailable() const
{
    return false;
}
bool SensorTypePropertiesC::isLockModeAvailable() const
{
    return false;
}
bool SensorTypePropertiesC::hasLockModeWithZephAntenna() const
{
    return false;
}
bool SensorTypePropertiesC::hasEDM() const
{
    return false;
}
bool SensorTypePropertiesC::useZephStationCnfg() const
{
    return false;
}
bool SensorTypePropertiesC::isEdmPreciseAvailable() const
{
    return false;
}
bool SensorTypePropertiesC::isAutomaticPrismSearchAvailable() const
{
    return false;
}
bool SensorTypePropertiesC::isEdmAndQtkConfigShared() const
{
    return false;
}
bool SensorTypePropertiesC::hasResectionHelmert() const
{
    return false;
}
bool SensorTypePropertiesC::hasLocalResection() const
{
    return false;
}
bool SensorTypePropertiesC::hasKnownBacksightSetup() const
{
    return false;
}
bool SensorTypePropertiesC::hasHeightAndOriTransferSetup() const
{
    return false;
}
bool SensorTypePropertiesC::hasResectionSetup() const
{
    return false;
}
bool SensorTypePropertiesC::hasGpsRtkInterface() const
{
    return false;
}
bool SensorTypePropertiesC::hasExportJobInterface() const
{
    return false;
}
bool SensorTypePropertiesC::hasQuorixModeInterface() const
{
    return false;
}
bool SensorTypePropertiesC::hasTlkModeInterface() const
{
    return false;
}
bool SensorTypePropertiesC::hasQzfOutputInterface() const
{
    return false;
}
bool SensorTypePropertiesC::hasEasyDeviceConfig() const
{
    return false;
}
bool SensorTypePropertiesC::hasFixPointJob() const
{
    return false;
}
bool SensorTypePropertiesC::isMgtReflectorsAvailable() const
{
    return false;
}
bool SensorTypePropertiesC::hasOstrelFeatures() const
{
    return hasProperty(FIELD_CONTROLLER);
}
bool SensorTypePropertiesC::hasQT44RoboticsFeatures() const
{
    return false;
}
bool SensorTypePropertiesC::hasPps() const
{
    return false;
}
bool SensorTypePropertiesC::hasEventInput() const
{
    return false;
}
bool SensorTypePropertiesC::hasEthernet() const
{
    return false;
}
bool SensorTypePropertiesC::hasExtendedZod() const
{
    return false;
}

bool HasProperty(unsigned long ulProperty)
{
    static const SensorTypePropertiesC s_oDefault;
    CommonConfiguratorC* poConfigurator = CommonConfiguratorC::c_poInstance;
    const SensorTypePropertiesC* poProperties = poConfigurator ? poConfigurator->getSensorTypeProperties() : nullptr;
    return (poProperties ? *poProperties : s_oDefault).hasProperty(ulProperty);
}
} // namespace CCF

bool CPI::HasProperty(SensorTypePropertyT ulProperty)
{
    return CCF::HasProperty(ulProperty);
}
