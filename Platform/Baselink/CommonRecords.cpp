#include "Baselink/CommonRecords.h"

#include "Baselink/Configurator.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Interface.h"
#include "Baselink/Registry.h"

namespace CCF {
const wchar_t* const wszZEPHSTATION = L"ZephStation";

const wchar_t* const c_aszZephStationAntennas[10] = {
    L"ZephStation",   L"ZephStation 1", L"ZephStation 2", L"ZephStation 3", L"ZephStation 4",
    L"ZephStation 5", L"ZephStation 6", L"ZephStation 7", L"ZephStation 8", L"ZephStation 9"};

namespace {
ITF::CommonInterfControllerC* GetInterfController()
{
    CommonConfiguratorC* poConfigurator = CommonConfiguratorC::c_poInstance;
    return poConfigurator ? poConfigurator->getCommonInterfaceController() : nullptr;
}
} // namespace

void InterfConfigItemC::setDefault()
{
    *this = InterfConfigItemC();
}

RetCodeT KeyboardDisplayConfigC::getTouchScreenAvailability(bool* pbAvailable)
{
    if (!pbAvailable)
        return CPI::RC_INVALID_VALUE;
    *pbAvailable = BSS::UTI::RegistryC::Instance().GetDword("Configuration", "TouchscreenAvail", 1) != 0;
    return RC_OK;
}

short KeyboardDisplayConfigC::getNumberOfAvailableKDMs()
{
    return 1;
}

RetCodeT ExportJobConfigC::get(const ConfigSetPtrT& poSets)
{
    CPI::ConfigSetArchiveC oArchive(0, ID);
    if (!oArchive.SetConfigSetProxy(poSets))
        return CPI::RC_NOT_AVAILABLE;
    m_vecItems.assign(1, {});
    if (oArchive.Load())
        oArchive >> m_vecItems[0].m_bInUse >> m_vecItems[0].m_uiRS232PortNum;
    return RC_OK;
}

RetCodeT ExportJobConfigC::activate(const ConfigSetPtrT& poSets)
{
    const auto oItem = m_vecItems.empty() ? InterfConfigItemC() : m_vecItems[0];
    CPI::ConfigSetArchiveC oArchive(0, ID, 1);
    oArchive << oItem.m_bInUse << oItem.m_uiRS232PortNum;
    return oArchive.SetConfigSetProxy(poSets) && oArchive.Store() ? RC_OK : CPI::RC_FAILED;
}

ITF::DevicePtrT PortDeviceConfigC::getDeviceOnPort(unsigned char ucPort) const
{
    ITF::CommonInterfControllerC* poController = GetInterfController();
    if (ucPort >= PORTS || m_astrDevices[ucPort].empty() || !poController)
        return {};
    return poController->getDeviceCollection().findByName(m_astrDevices[ucPort]);
}

RetCodeT PortDeviceConfigC::setDeviceActiveOnPort(const ITF::DevicePtrT& poDevice, unsigned char ucPort)
{
    if (!poDevice || ucPort >= PORTS)
        return CPI::RC_INVALID_VALUE;
    if (!m_astrDevices[ucPort].empty() && m_astrDevices[ucPort] != poDevice->getName())
        return CPI::RC_FAILED;
    setDeviceInactive(poDevice);
    m_astrDevices[ucPort] = poDevice->getName();
    return RC_OK;
}

RetCodeT PortDeviceConfigC::setDeviceInactive(const ITF::DevicePtrT& poDevice)
{
    if (!poDevice)
        return CPI::RC_INVALID_VALUE;
    std::replace(m_astrDevices.begin(), m_astrDevices.end(), poDevice->getName(), std::wstring());
    return RC_OK;
}

// Ports that the instrument does not have are passed over.
RetCodeT PortDeviceConfigC::activateInSystem(USR::CommonUserConfigSetC&)
{
    ITF::CommonInterfControllerC* poController = GetInterfController();
    if (!poController || !poController->getPortController())
        return CPI::RC_NOT_AVAILABLE;
    for (unsigned char ucPort = 0; ucPort < PORTS; ++ucPort) {
        const ITF::DevicePtrT poNew = getDeviceOnPort(ucPort), poOld = poController->getRS232PortDevice(ucPort);
        if (poNew == poOld)
            continue;
        if (poOld)
            poController->releasePortDevice(ucPort);
        if (poNew)
            poController->attachDevice(ucPort, poNew);
    }
    return RC_OK;
}
} // namespace CCF
