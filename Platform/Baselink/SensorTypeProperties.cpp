#include "Baselink/SensorTypeProperties.h"

#include "Baselink/Configurator.h"
#include "Baselink/Hardware.h"
#include "Baselink/Interface.h"
#include "Baselink/Properties.h"

namespace CCF {
namespace {
using PropertiesT = SensorTypePropertiesC;

struct QueryT {
    unsigned long ulProperty;
    bool (PropertiesT::*pfnQuery)() const;
};

constexpr QueryT s_aQueries[] = {
    {PROP_ETHERNET, &PropertiesT::hasEthernet},
    {PROP_EVENT_INPUT, &PropertiesT::hasEventInput},
    {PROP_INTERNET, &PropertiesT::isInternetInterfaceAvailable},
    {PROP_EXTENDED_ZOD, &PropertiesT::hasExtendedZod},
    {PROP_PPS, &PropertiesT::hasPps},
    {PROP_LOCK, &PropertiesT::isLockModeAvailable},
    {PROP_LOCK_WITH_ANTENNA, &PropertiesT::hasLockModeWithZephAntenna},
    {PROP_DISTANCE_METER, &PropertiesT::hasEDM},
    {PROP_GPS_POWER_OFF, &PropertiesT::useZephStationCnfg},
    {PROP_PRECISE, &PropertiesT::isEdmPreciseAvailable},
    {PROP_AUTOMATIC_SEARCH, &PropertiesT::isAutomaticPrismSearchAvailable},
    {PROP_ONE_EDM_SETTING, &PropertiesT::isEdmAndQtkConfigShared},
    {PROP_HELMERT_RESECTION, &PropertiesT::hasResectionHelmert},
    {PROP_LOCAL_RESECTION, &PropertiesT::hasLocalResection},
    {PROP_KNOWN_BACKSIGHT, &PropertiesT::hasKnownBacksightSetup},
    {PROP_ORI_HEIGHT_TRANSFER, &PropertiesT::hasHeightAndOriTransferSetup},
    {PROP_RESECTION, &PropertiesT::hasResectionSetup},
    {PROP_GPS_RTK, &PropertiesT::hasGpsRtkInterface},
    {PROP_EXPORT_JOB, &PropertiesT::hasExportJobInterface},
    {PROP_QUORIX, &PropertiesT::hasQuorixModeInterface},
    {PROP_TLK, &PropertiesT::hasTlkModeInterface},
    {PROP_QZF_OUTPUT, &PropertiesT::hasQzfOutputInterface},
    {PROP_FIXED_COMMAND_PORT, &PropertiesT::hasEasyDeviceConfig},
    {PROP_FIXPOINT_JOB, &PropertiesT::hasFixPointJob},
    {PROP_REFLECTOR_MANAGEMENT, &PropertiesT::isMgtReflectorsAvailable},
};

// Plain options that the simulated instrument has
constexpr unsigned long s_aulOptions[] = {PROP_LOG_FILES,     PROP_COORD_SYSTEMS, PROP_EXTENDED_QUORIX,
                                          PROP_SYNC_TRACKING, PROP_AVERAGE,       PROP_TURN_TO_MAP_POINT};
} // namespace

SensorTypePropertiesC::~SensorTypePropertiesC() = default;

bool SensorTypePropertiesC::hasProperty(unsigned long ulProperty) const
{
    {
        const std::lock_guard oGuard(m_oMutex);
        if (const auto it = m_mapOverrides.find(ulProperty); it != m_mapOverrides.end())
            return it->second;
    }
    if (ulProperty == PROP_ANGLES_ONLY)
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
