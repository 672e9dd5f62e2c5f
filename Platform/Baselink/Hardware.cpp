#include "Baselink/Hardware.h"

#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Registry.h"

#include <cstdio>
#include <cstring>

namespace BSS::HAL {
namespace {
constexpr unsigned short SIDE_COVER = 4; // event of the simulation

constexpr const char *HOTSHOE = "HWOptionKBXHotshoe", *BLUETOOTH = "HWOptionKBXBluetooth";
constexpr const char* HOTSHOE_UNITS[] = {"GnssAntenna", "RemoteControlUnit"}; // in the order of HotshoeUnitT

unsigned long GetSetting(const char* szName)
{
    return UTI::RegistryC::Instance().GetDword("Configuration", szName);
}

void Set(const char* szName, unsigned long ulValue)
{
    UTI::RegistryC::Instance().SetDword("Configuration", szName, ulValue);
}
} // namespace

bool MemDeviceControllerC::isAvailable(unsigned short unMemory) const
{
    return SimulationC::Instance().IsMemoryAvailable(unMemory);
}

unsigned long long MemDeviceControllerC::getFreeSpace(unsigned short unMemory) const
{
    std::string strPath; // asking for a folder makes the memory's own
    if (!CDT::FIL::PathMapC::getPath(unMemory, CPI::ftUserAscii, strPath))
        return 0;
    std::error_code oError;
    const std::filesystem::space_info oSpace = std::filesystem::space(strPath, oError);
    return oError ? 0 : oSpace.available;
}

OBS::SubjectC* MemDeviceControllerC::getSubject()
{
    return SimulationC::Instance().GetMemorySubject();
}

RetCodeT CommonNvRamControllerC::getSensorType(char (&szText)[21]) const
{
    std::snprintf(szText, sizeof szText, "%d", SimulationC::Instance().GetSensorType());
    return RC_OK;
}

RetCodeT CommonNvRamControllerC::getSerialNo(unsigned long& ulSerialNumber) const
{
    ulSerialNumber = SimulationC::Instance().GetSerialNumber();
    return RC_OK;
}

RetCodeT CommonNvRamControllerC::getEquipmentNo(char (&szText)[21]) const
{
    const SimulationC& oInstrument = SimulationC::Instance();
    std::snprintf(szText, sizeof szText, "%d-%lu", oInstrument.GetSensorType(), oInstrument.GetSerialNumber());
    return RC_OK;
}

NvRamFileC::NvRamFileC(const char* szName, std::size_t unSize)
    : m_strName(std::filesystem::path(szName).filename()), m_unSize(unSize)
{}

bool NvRamFileC::Fits(std::size_t unOffset, std::size_t unLength) const
{
    return unOffset <= m_unSize && unLength <= m_unSize - unOffset;
}

std::string NvRamFileC::GetPath() const
{
    std::string strPath;
    return CDT::FIL::PathMapC::getPath(2, CPI::ftNvRam, strPath) ? strPath + m_strName : std::string();
}

std::string NvRamFileC::Load(const std::string& strPath) const
{
    std::string strBytes;
    BIO::LoadFile(strPath, strBytes);
    strBytes.resize(std::max(strBytes.size(), m_unSize), '\xFF');
    return strBytes;
}

RetCodeT NvRamFileC::read(std::size_t unOffset, void* pBuffer, std::size_t unLength) const
{
    if (!Fits(unOffset, unLength))
        return CPI::RC_INVALID_VALUE;
    const std::string strPath = GetPath();
    if (strPath.empty())
        return CPI::RC_NOT_AVAILABLE;
    std::memcpy(pBuffer, Load(strPath).data() + unOffset, unLength);
    return RC_OK;
}

RetCodeT NvRamFileC::write(std::size_t unOffset, const void* pBuffer, std::size_t unLength)
{
    if (!Fits(unOffset, unLength))
        return CPI::RC_INVALID_VALUE;
    const std::string strPath = GetPath();
    if (strPath.empty())
        return CPI::RC_NOT_AVAILABLE;
    const BIO::FolderLockC oLock(strPath);
    std::string strBytes = Load(strPath);
    std::memcpy(strBytes.data() + unOffset, pBuffer, unLength);
    return BIO::SaveFile(strPath, strBytes) ? RC_OK : CPI::RC_FAILED;
}

RetCodeT EFIControllerC::GetBatteryConditions(BatteryConditionsT& oConditions)
{
    oConditions = {m_ucPreferred, {100, 0}};
    return RC_OK;
}

RetCodeT EFIControllerC::SetPreferentialBattery(unsigned char ucSource)
{
    if (ucSource != 1)
        return CPI::RC_INVALID_VALUE;
    m_ucPreferred = ucSource;
    return RC_OK;
}

HardwareOptionsChangeAdaptorI::~HardwareOptionsChangeAdaptorI() = default;

HardwareControllerC::HardwareControllerC()
    : m_oHostObserver(
          [this](unsigned short unEvent, unsigned long ulBits) {
              if (unEvent == SIDE_COVER)
                  notifyHardwareOptions(ulBits);
          },
          OBS::UM_DIRECT)
{
    m_oHostObserver.Attach(SimulationC::Instance().GetSubject());
}

void HardwareControllerC::setHardwareOptionsChangeAdaptor(HardwareOptionsChangeAdaptorI* po)
{
    const TSK::GuardC oGuard(m_oMutex);
    m_poAdaptor = po;
}

void HardwareControllerC::notifyHardwareOptions(unsigned long ulBits)
{
    const TSK::GuardC oGuard(m_oMutex);
    if (m_poAdaptor)
        m_poAdaptor->newHardwareOptions(ulBits);
}

namespace {
std::atomic<unsigned long> s_ulCountryCode = 0;
std::atomic<unsigned char> s_ucOperatingSystem = 1;
} // namespace

unsigned char OSConfigC::getOperatingSystem()
{
    return s_ucOperatingSystem;
}
void OSConfigC::setOperatingSystem(unsigned char ucSystem)
{
    s_ucOperatingSystem = ucSystem;
}

void CountryCodeC::setCode(unsigned long ulCode)
{
    s_ulCountryCode = ulCode;
}
unsigned long CountryCodeC::getCode()
{
    return s_ulCountryCode;
}

SimulationC& SimulationC::Instance()
{
    static SimulationC& oInstance = *new SimulationC;
    return oInstance;
}

void SimulationC::SetInstrument(unsigned short unSensorType, unsigned long ulSerialNumber, bool bColour, bool bRobotics)
{
    m_unSensorType = unSensorType;
    m_ulSerialNumber = ulSerialNumber;
    m_bColour = bColour;
    m_bRobotics = bRobotics;
}

bool SimulationC::IsMemoryAvailable(unsigned short unMemory) const
{
    switch (unMemory) {
    case 0:
        return m_bInternalMemory;
    case 1:
        return m_bCard;
    }
    return unMemory < 4;
}

void SimulationC::InsertCard(bool bInserted)
{
    if (m_bCard.exchange(bInserted) == bInserted)
        return;
    m_oSubject.Notify(1, bInserted);
    m_oMemorySubject.Notify(1, bInserted);
}

void SimulationC::AttachRemoteControl(bool bAttached)
{
    if (IsRemoteControlAttached() == bAttached)
        return;
    PutOnHotshoe(REMOTE_CONTROL, bAttached);
    m_oSubject.Notify(2, bAttached);
}

void SimulationC::PutOnHotshoe(HotshoeUnitT eUnit, bool bAttached)
{
    constexpr unsigned long ON_COVER = 1, WITH_COVER = 2;
    const unsigned long ulOther = GetSetting(HOTSHOE_UNITS[eUnit == GNSS_ANTENNA ? REMOTE_CONTROL : GNSS_ANTENNA]);
    const bool bFitted = GetSetting(HOTSHOE) != 0;
    const bool bBrought = !bFitted || std::max(GetSetting(HOTSHOE_UNITS[eUnit]), ulOther) == WITH_COVER;
    Set(HOTSHOE_UNITS[eUnit], !bAttached ? 0 : bBrought ? WITH_COVER : ON_COVER);
    if (bAttached ? !bFitted : bFitted && bBrought && ulOther == 0)
        FitSideCover(GetSetting(BLUETOOTH) != 0, bAttached);
}

bool SimulationC::IsOnHotshoe(HotshoeUnitT eUnit)
{
    return GetSetting(HOTSHOE_UNITS[eUnit]) != 0 && GetSetting(HOTSHOE) != 0;
}

void SimulationC::FitSideCover(bool bBluetooth, bool bHotshoe)
{
    Set(BLUETOOTH, bBluetooth);
    Set(HOTSHOE, bHotshoe);
    if (bBluetooth || bHotshoe)
        m_oSubject.Notify(SIDE_COVER, (bBluetooth ? OPTION_BLUETOOTH : 0) | (bHotshoe ? OPTION_HOTSHOE : 0));
}

void SimulationC::PressTriggerKey()
{
    m_oSubject.Notify(3, 1);
}
} // namespace BSS::HAL

namespace CIO::BEE {
namespace {
constexpr unsigned short SOFT = 1, LOUD = 2;

std::atomic<unsigned short> s_aunModes[BT_TOUCH + 1] = {SOFT, SOFT, SOFT, SOFT, SOFT, SOFT, SOFT, SOFT};

std::mutex s_oSoundMutex;
std::function<void(unsigned short, unsigned short)> s_fnSound;

void Play(unsigned short unKind, unsigned short unMode)
{
    std::function<void(unsigned short, unsigned short)> fnSound;
    {
        const std::lock_guard oGuard(s_oSoundMutex);
        fnSound = s_fnSound;
    }
    if (fnSound)
        fnSound(unKind, unMode);
}
} // namespace

RetCodeT CommonBeepControllerC::setBeepMode(unsigned short unKind, unsigned short unMode)
{
    if (unKind > BT_TOUCH || unMode > LOUD)
        return CPI::RC_INVALID_VALUE;
    s_aunModes[unKind] = unMode;
    return RC_OK;
}

void CommonBeepControllerC::beep(unsigned short unKind)
{
    const unsigned short unMode = unKind <= BT_TOUCH ? s_aunModes[unKind].load() : 0;
    if (unMode != 0)
        Play(unKind, unMode);
}

void CommonBeepControllerC::beepNormalLoud()
{
    Play(BT_NORMAL, LOUD);
}

void CommonBeepControllerC::SetSound(std::function<void(unsigned short, unsigned short)> fnSound)
{
    const std::lock_guard oGuard(s_oSoundMutex);
    s_fnSound = std::move(fnSound);
}
} // namespace CIO::BEE
