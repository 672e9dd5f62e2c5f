#include "NimboCore/Ports/NimboPortController.h"

#include "Baselink/Debug.h"
#include "NimboCore/Ports/DeviceProxies.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/Instrument.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"

namespace NCF::ITF {
using BSS::TSK::GuardC;
using CCF::ITF::AbstractPortC;
using CCF::ITF::NO_DEVICE;

namespace {
constexpr unsigned char SERIAL_PORTS = 6, NET_PORTS = 3;
constexpr unsigned long WAKE_UP_DELAY = 500, REST = 100; // ms

// Ids of the ports' detection
enum DetectedT : unsigned char {
    ID_BLUETOOTH = 5,
    ID_RADIO_HANDLE = 7,
    ID_ANTENNA = 8,
    ID_WAVEGRIP16 = 42,
    ID_WAVEGRIP17 = 68,
    ID_TORVAD = 69,
    ID_HOTSHOE_TESTER = 251,
    ID_COVER_TESTER = 252
};

bool IsOneOf(unsigned char ucId, std::initializer_list<unsigned char> aucIds)
{
    return std::ranges::find(aucIds, ucId) != aucIds.end();
}

// Editions of the instrument that must not work with the device.
bool IsForbidden(unsigned char ucId)
{
    using CCF::HasProperty;
    if (ucId == ID_RADIO_HANDLE)
        return HasProperty(PROP_NO_ACCESSORIES) || HasProperty(PROP_NO_GNSS);
    if (ucId == ID_ANTENNA)
        return HasProperty(PROP_NO_ACCESSORIES) || HasProperty(PROP_NO_ANTENNA);
    if (IsOneOf(ucId, {31, ID_WAVEGRIP16, ID_WAVEGRIP17, ID_TORVAD}))
        return HasProperty(PROP_NO_GNSS);
    if (IsOneOf(ucId, {54, 62}))
        return !HasProperty(PROP_NO_SEARCH_UNIT);
    return IsOneOf(ucId, {57, 63, 71}) && !HasProperty(PROP_NO_ANTENNA);
}

bool IsAntenna(unsigned char ucId)
{
    return IsOneOf(ucId, {ID_ANTENNA, 26, 27, 28});
}

bool IsHandle(unsigned char ucId)
{
    return IsOneOf(ucId, {ID_RADIO_HANDLE, 31, 39, 54, 57, 62, 63, ID_WAVEGRIP17, ID_TORVAD, 71});
}

// Such a device counts as not there when it is forbidden.
bool IsChecked(unsigned char ucPort, unsigned char ucId)
{
    if (ucPort == KBXPortAccessorI::ANTENNA_PORT)
        return IsAntenna(ucId);
    return ucPort == KBXPortAccessorI::HOTSHOE_PORT && IsHandle(ucId);
}

// A wireless handle forgets its settings without power.
void TellDevice(AbstractPortC& oPort, bool bOn, unsigned char ucId)
{
    const bool bHotshoe = oPort.getPort() == KBXPortAccessorI::HOTSHOE_PORT;
    if (bHotshoe && ucId == ID_TORVAD)
        return BSS::DBG::DbgLogFileC("lyren").logPrintf("%s %d do not configure DEVICE_DET_ID_Torvad\n", __func__,
                                                        __LINE__);
    if (oPort.getDeviceController())
        oPort.getDeviceController()->onPowerChanged(bOn);
    auto* poWireless = dynamic_cast<CDV::COM::LyrenDeviceControllerC*>(oPort.getDeviceController());
    if (!bHotshoe || !poWireless || !IsOneOf(ucId, {ID_WAVEGRIP16, ID_WAVEGRIP17}))
        return;
    if (bOn)
        poWireless->reinit();
    else
        poWireless->backupOfflineSettings();
}

// What lies behind a device that has gone begins anew.
void TellLayer2Device(AbstractPortC& oPort, bool bOn, unsigned char ucId)
{
    auto* poCaller = dynamic_cast<CDV::COM::CDDevControllerC*>(oPort.getLayer2Controller());
    if (!poCaller)
        return;
    poCaller->onPowerChanged(bOn);
    if (!bOn && ucId == NO_DEVICE)
        poCaller->reset();
}
} // namespace

NimboPortControllerC::NimboPortControllerC(BSS::TSK::TaskC& oTask, const SensorTypePropertiesC& oProperties,
                                           NIO::NioControllerC* poBoard)
    : m_oProperties(oProperties),
      m_poBoard(poBoard),
      m_oWakeUp(oTask, getMutex(), [this] { WakeAntenna(); }),
      m_oAntennaOff(oTask, getMutex(),
                    [this] {
                        SwitchAntennaOff();
                        UpdateAllPower();
                    }),
      m_oHotshoeRest(oTask, getMutex(), [this] { UpdatePower(HOTSHOE_PORT); }),
      m_oBluetoothRest(oTask, getMutex(), [this] { UpdatePower(BLUETOOTH_PORT); })
{}

RetCodeT NimboPortControllerC::stop(BSS::TSK::StopModeT)
{
    const GuardC oGuard(getMutex());
    for (DeadlineC* poTimer : {&m_oWakeUp, &m_oAntennaOff, &m_oHotshoeRest, &m_oBluetoothRest})
        poTimer->Cancel();
    return RC_OK;
}

// --- Ports

void NimboPortControllerC::setupPorts()
{
    for (unsigned char ucPort = 0; ucPort < SERIAL_PORTS; ++ucPort)
        addPort(std::make_unique<CCF::ITF::RealSerialPortDataC>(ucPort));
    for (unsigned char ucPort = 0; ucPort < NET_PORTS; ++ucPort)
        addPort(std::make_unique<CCF::ITF::NetPortDataC>(ucPort));
}

void NimboPortControllerC::enablePorts()
{
    for (const unsigned char ucPort : {0, 1})
        if (!leaveToOS(ucPort))
            enablePort(ucPort, ROLE_PLAIN);
}

RetCodeT NimboPortControllerC::enableKBXPorts()
{
    if (!m_oProperties.isKBXSupported())
        return CPI::RC_NOT_AVAILABLE;
    constexpr std::pair<unsigned char, PortRoleT> PORTS[] = {{HOTSHOE_PORT, ROLE_HOTSHOE},
                                                             {BLUETOOTH_PORT, ROLE_BLUETOOTH},
                                                             {ANTENNA_PORT, ROLE_ANTENNA},
                                                             {6, ROLE_PLAIN},
                                                             {7, ROLE_PLAIN},
                                                             {8, ROLE_PLAIN}};
    const GuardC oGuard(getMutex());
    for (const auto& [ucPort, eRole] : PORTS) {
        const bool bFitted =
            ucPort == BLUETOOTH_PORT ? m_oProperties.isKBXBluetoothAvailable() : m_oProperties.isKBXHotshoeAvailable();
        if (!bFitted || getPort(ucPort)->isEnabled())
            continue;
        if (ucPort <= ANTENNA_PORT) {
            m_aeUsage[ucPort] = GetUsualUsage(ucPort);
            getPort(ucPort)->getConnection()->setPower(false);
        }
        enablePort(ucPort, eRole);
    }
    return RC_OK;
}

RetCodeT NimboPortControllerC::conflictCheck(unsigned char ucPort, CDV::InterfaceKindT eKind)
{
    return ucPort == ANTENNA_PORT ? CPI::RC_NOT_AVAILABLE : CommonPortControllerC::conflictCheck(ucPort, eKind);
}

AbstractPortC* NimboPortControllerC::FindAccessoryPort(unsigned char ucPort) const
{
    AbstractPortC* poPort = ucPort >= HOTSHOE_PORT && ucPort <= ANTENNA_PORT ? getPort(ucPort) : nullptr;
    return poPort && poPort->isEnabled() ? poPort : nullptr;
}

NimboPortControllerC::UsageT NimboPortControllerC::GetUsualUsage(unsigned char ucPort) const
{
    return ucPort == HOTSHOE_PORT ? m_eHotshoeUsage : ucPort == BLUETOOTH_PORT ? WITH_INTERFACE : SWITCHED_OFF;
}

// --- Power

bool NimboPortControllerC::IsPowerDue(const AbstractPortC& oPort, unsigned char ucDeviceId) const
{
    if (oPort.getPort() != BLUETOOTH_PORT && IsForbidden(ucDeviceId))
        return false;
    const bool bDevice = ucDeviceId != NO_DEVICE;
    switch (m_aeUsage[oPort.getPort()]) {
    case WITH_DEVICE:
    case SWITCHED_ON:
        return bDevice;
    case WITH_INTERFACE:
        return bDevice && oPort.hasConfiguredInterface();
    case WITH_GNSS:
        return bDevice && oPort.hasConfiguredInterface() && m_lGpsMode != GPS_OFF;
    case VIA_ANTENNA:
        return (bDevice || m_bAntennaAttached) && oPort.hasConfiguredInterface();
    case SWITCHED_OFF:
        return false;
    default:
        return oPort.getConnection()->hasPower();
    }
}

void NimboPortControllerC::updatePortPower(unsigned char ucPort, unsigned char ucDeviceId)
{
    const GuardC oGuard(getMutex());
    AbstractPortC* poPort = FindAccessoryPort(ucPort);
    if (!poPort)
        return;
    const bool bOn = IsPowerDue(*poPort, ucDeviceId);
    DeadlineC* poRest = ucPort == HOTSHOE_PORT     ? &m_oHotshoeRest
                        : ucPort == BLUETOOTH_PORT ? &m_oBluetoothRest
                                                   : nullptr;
    if (bOn == poPort->getConnection()->hasPower() || (poRest && poRest->IsRunning()))
        return;
    SwitchPower(*poPort, bOn, ucDeviceId);
    if (poRest && !bOn)
        poRest->Start(REST);
}

void NimboPortControllerC::SwitchPower(AbstractPortC& oPort, bool bOn, unsigned char ucDeviceId)
{
    const bool bAntennaPort = oPort.getPort() == ANTENNA_PORT;
    TellLayer2Device(oPort, bOn, ucDeviceId);
    TellDevice(oPort, bOn, ucDeviceId);
    oPort.getConnection()->setPower(bOn);
    SEN::getSensor().getCentralServices().switchDeviceOn(bAntennaPort, bOn);
    if (bAntennaPort && bOn && ucDeviceId == ID_ANTENNA)
        m_oWakeUp.Start(WAKE_UP_DELAY);
    else if (bAntennaPort)
        m_oWakeUp.Cancel();
}

void NimboPortControllerC::UpdatePower(unsigned char ucPort)
{
    if (const AbstractPortC* poPort = FindAccessoryPort(ucPort))
        updatePortPower(ucPort, poPort->getDeviceId());
}

void NimboPortControllerC::UpdateAllPower()
{
    for (const unsigned char ucPort : {HOTSHOE_PORT, BLUETOOTH_PORT, ANTENNA_PORT})
        UpdatePower(ucPort);
}

void NimboPortControllerC::handleInterfaceChanged(unsigned char ucPort, bool)
{
    UpdatePower(ucPort);
}

RetCodeT NimboPortControllerC::setPortUsage(unsigned char ucPort, bool bOn)
{
    if (!m_oProperties.isKBXHotshoeAvailable() || !FindAccessoryPort(ucPort))
        return CPI::RC_NOT_AVAILABLE;
    const GuardC oGuard(getMutex());
    m_aeUsage[ucPort] = bOn ? SWITCHED_ON : SWITCHED_OFF;
    updatePortPower(ucPort, NO_DEVICE);
    return RC_OK;
}

RetCodeT NimboPortControllerC::setUsageCode(unsigned char ucPort, UsageT eUsage)
{
    if (!FindAccessoryPort(ucPort))
        return CPI::RC_NOT_AVAILABLE;
    const GuardC oGuard(getMutex());
    m_aeUsage[ucPort] = eUsage;
    UpdatePower(ucPort);
    return RC_OK;
}

void NimboPortControllerC::setKBXComPortViaZephAntenna(bool bOn)
{
    if (!m_oProperties.isKBXHotshoeAvailable())
        return;
    const GuardC oGuard(getMutex());
    m_aeUsage[HOTSHOE_PORT] = m_eHotshoeUsage = bOn ? VIA_ANTENNA : WITH_INTERFACE;
    UpdatePower(HOTSHOE_PORT);
}

// --- Detection

RetCodeT NimboPortControllerC::synchronizeDeviceConnected(AbstractPortC* poPort, unsigned char& ucDeviceId)
{
    constexpr unsigned char HOTSHOE_LINE = 5, ANTENNA_LINE = 7, FAMILY = 35;
    if (!poPort)
        return CPI::RC_INVALID_VALUE;
    const unsigned char ucPort = poPort->getPort();
    if (ucPort == BLUETOOTH_PORT) {
        ucDeviceId = ID_BLUETOOTH;
        return RC_OK;
    }
    if (ucPort != HOTSHOE_PORT && ucPort != ANTENNA_PORT)
        return CPI::RC_FAILED;
    const unsigned short unAnswer = readHardwareDevice(ucPort == HOTSHOE_PORT ? HOTSHOE_LINE : ANTENNA_LINE);
    if ((unAnswer & 0xFF) != FAMILY)
        return CPI::RC_FAILED;
    ucDeviceId = static_cast<unsigned char>(unAnswer >> 8);
    return RC_OK;
}

RetCodeT NimboPortControllerC::handleDeviceDetectionEvent(unsigned char ucPort, unsigned char ucDeviceId,
                                                          unsigned char ucStatus)
{
    const GuardC oGuard(getMutex());
    const RetCodeT lCode = CommonPortControllerC::handleDeviceDetectionEvent(ucPort, ucDeviceId, ucStatus);
    AbstractPortC* poPort = FindAccessoryPort(ucPort);
    if (!poPort)
        return lCode;
    OnAccessory(*poPort, ucDeviceId, ucStatus == 1);
    const bool bAttached = ucStatus == 1 && !(IsChecked(ucPort, ucDeviceId) && IsForbidden(ucDeviceId));
    if (IsHandle(ucDeviceId)) {
        if (bAttached)
            poPort->getHardwareLine().reset();
        poPort->getHardwareLine().setDeviceAttached(bAttached);
    }
    updatePortPower(ucPort, bAttached ? ucDeviceId : NO_DEVICE);
    if (m_poBoard && ucPort != BLUETOOTH_PORT)
        m_poBoard->getBeepController().beep(bAttached ? CIO::BEE::BT_INFO : CIO::BEE::BT_LONG);
    return lCode;
}

// Test adaptors get power for the ports that they check.
void NimboPortControllerC::OnAccessory(AbstractPortC& oPort, unsigned char ucDeviceId, bool bAttached)
{
    const auto Test = [&](unsigned char ucPort) {
        m_aeUsage[ucPort] = bAttached ? WITH_DEVICE : GetUsualUsage(ucPort);
    };
    if (oPort.getPort() == ANTENNA_PORT && IsAntenna(ucDeviceId)) {
        m_bAntennaAttached = bAttached;
        if (ucDeviceId == ID_ANTENNA) {
            setGpsMode(GPS_LINGERING);
            UpdatePower(HOTSHOE_PORT);
        }
    } else if (ucDeviceId == ID_COVER_TESTER) {
        Test(ANTENNA_PORT);
        Test(BLUETOOTH_PORT);
        updatePortPower(BLUETOOTH_PORT, ID_BLUETOOTH);
    } else if (ucDeviceId == ID_HOTSHOE_TESTER) {
        Test(HOTSHOE_PORT);
        if (bAttached)
            oPort.getHardwareLine().setAccessoryPower(true);
    } else if (IsOneOf(ucDeviceId, {ID_WAVEGRIP16, ID_WAVEGRIP17, ID_TORVAD})) {
        if (auto* poHandle = dynamic_cast<Wavegrip16ProxyC*>(oPort.getDevice().Get()))
            poHandle->setAttached(bAttached);
    }
}

// --- The antenna

void NimboPortControllerC::WakeAntenna()
{
    constexpr unsigned char WAKE_UP[] = {'a', 'm', '\r'};
    if (AbstractPortC* poPort = m_bAntennaAttached ? FindAccessoryPort(ANTENNA_PORT) : nullptr)
        poPort->getWriter()->write(WAKE_UP, sizeof WAKE_UP);
}

void NimboPortControllerC::setZephAntennaOffDelay(long lDelay)
{
    const GuardC oGuard(getMutex());
    m_lOffDelay = lDelay;
    m_aeUsage[ANTENNA_PORT] = lDelay < 0 ? WITH_DEVICE : m_lGpsMode != GPS_OFF ? SWITCHED_ON : SWITCHED_OFF;
    setGpsMode(GPS_LINGERING);
    UpdatePower(ANTENNA_PORT);
}

RetCodeT NimboPortControllerC::setRemoteZephStationMode(long lMode, bool bRemote)
{
    if (!m_oProperties.isKBXHotshoeAvailable())
        return CPI::RC_NOT_AVAILABLE;
    const GuardC oGuard(getMutex());
    m_oAntennaOff.Cancel();
    if (lMode == GPS_ON)
        m_bAntennaLineDetached = bRemote;
    if (ChangeGpsMode(lMode))
        UpdateAllPower();
    return RC_OK;
}

// False when the ports stay as they are.
bool NimboPortControllerC::ChangeGpsMode(long lMode)
{
    switch (lMode) {
    case GPS_ON:
        m_lGpsMode = GPS_ON;
        if (m_lOffDelay >= 0)
            m_aeUsage[ANTENNA_PORT] = SWITCHED_ON;
        return true;
    case GPS_LINGERING:
        if (m_lGpsMode == GPS_ON || (m_bAntennaAttached && m_lOffDelay < 1))
            return !m_bAntennaAttached;
        if (!m_bAntennaAttached) {
            SwitchAntennaOff();
            return true;
        }
        m_aeUsage[ANTENNA_PORT] = SWITCHED_ON;
        Linger();
        return true;
    case GPS_RESET:
        m_lGpsMode = GPS_OFF;
        m_aeUsage[ANTENNA_PORT] = SWITCHED_OFF;
        return true;
    default:
        if (m_lOffDelay >= 1)
            Linger();
        else
            SwitchAntennaOff();
        return true;
    }
}

void NimboPortControllerC::Linger()
{
    m_lGpsMode = GPS_LINGERING;
    m_oAntennaOff.Start(static_cast<unsigned long>(m_lOffDelay));
}

void NimboPortControllerC::SwitchAntennaOff()
{
    m_lGpsMode = GPS_OFF;
    if (m_lOffDelay >= 0)
        m_aeUsage[ANTENNA_PORT] = SWITCHED_OFF;
}

} // namespace NCF::ITF
