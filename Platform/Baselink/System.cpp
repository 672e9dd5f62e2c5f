#include "Baselink/System.h"

#include "Baselink/Hardware.h"
#include "Baselink/Time.h"
#include "Toolbox/Log.h"

#include <crypt.h>
#include <cstring>
#include <utility>

namespace {
std::mutex s_oStopMutex;
std::function<void()>& GetStopFirmware()
{
    static auto& fnStop = *new std::function<void()>;
    return fnStop;
}

std::atomic<CCF::CommonConfiguratorC*> s_poConfigurator;
std::atomic<KBX::CommonSystemControllerC*> s_poSystemController;
std::atomic<BSS::HAL::HardwareControllerC*> s_poHardwareController;
std::atomic<CMN::QuorixControllerI*> s_poQuorixController;
} // namespace

void stopFirmware()
{
    std::function<void()> fnStop;
    {
        const std::lock_guard oGuard(s_oStopMutex);
        fnStop = std::exchange(GetStopFirmware(), nullptr);
    }
    if (fnStop)
        fnStop();
}

void setStopFirmware(std::function<void()> fnStop)
{
    const std::lock_guard oGuard(s_oStopMutex);
    GetStopFirmware() = std::move(fnStop);
}

namespace CMN {
SubSysFactoryContainerC* SubSysFactoryContainerC::getInstance()
{
    static SubSysFactoryContainerC& oInstance = *new SubSysFactoryContainerC;
    return &oInstance;
}

void SubSysFactoryContainerC::addSubSysFactory(unsigned short unIndex, SubSysFactoryI* po)
{
    const std::lock_guard oGuard(m_oMutex);
    m_mapFactories[unIndex] = po;
}

void SubSysFactoryContainerC::removeSubSysFactory(unsigned short unIndex)
{
    const std::lock_guard oGuard(m_oMutex);
    m_mapFactories.erase(unIndex);
}

SubSysFactoryI* SubSysFactoryContainerC::getSubSysFactory(unsigned short unIndex) const
{
    const std::lock_guard oGuard(m_oMutex);
    const auto it = m_mapFactories.find(unIndex);
    return it == m_mapFactories.end() ? nullptr : it->second;
}

CCF::CommonConfiguratorC* CommonSystemAccessorC::getCommonConfigurator()
{
    return s_poConfigurator;
}
KBX::CommonSystemControllerC* CommonSystemAccessorC::getCommonSystemController()
{
    return s_poSystemController;
}
BSS::HAL::HardwareControllerC* CommonSystemAccessorC::getCommonHWController()
{
    return s_poHardwareController;
}
QuorixControllerI* CommonSystemAccessorC::getQuorixController()
{
    return s_poQuorixController;
}
void CommonSystemAccessorC::set(CCF::CommonConfiguratorC* po)
{
    s_poConfigurator = po;
}
void CommonSystemAccessorC::set(KBX::CommonSystemControllerC* po)
{
    s_poSystemController = po;
}
void CommonSystemAccessorC::set(BSS::HAL::HardwareControllerC* po)
{
    s_poHardwareController = po;
}
void CommonSystemAccessorC::set(QuorixControllerI* po)
{
    s_poQuorixController = po;
}
} // namespace CMN

namespace KBX {
namespace {
// Empty, or the hash of the PIN with its salt, ended by a 0.
using StoredPinT = char[CRYPT_OUTPUT_SIZE];

// Twice, so that damage to one locks nobody out and lets nobody in.
constexpr const char* PIN_FILES[] = {"pin", "pin.copy"};

BSS::HAL::NvRamFileC GetPinMemory(const char* szFile)
{
    return BSS::HAL::NvRamFileC(szFile, sizeof(StoredPinT));
}

// Empty: none, or nothing that could be one
std::string LoadPin(const char* szFile)
{
    StoredPinT szStored;
    if (GetPinMemory(szFile).read(0, szStored, sizeof szStored) != RC_OK || szStored[0] != '$')
        return {};
    szStored[sizeof szStored - 1] = '\0';
    return szStored;
}

RetCodeT StorePin(const std::string& strHash)
{
    StoredPinT szStored{};
    strHash.copy(szStored, sizeof szStored - 1);
    RetCodeT lCode = RC_OK;
    for (const char* const szFile : PIN_FILES) {
        if (const RetCodeT lWritten = GetPinMemory(szFile).write(0, szStored, sizeof szStored); lWritten != RC_OK)
            lCode = lWritten;
    }
    return lCode;
}

bool HasPin()
{
    return std::ranges::any_of(PIN_FILES, [](const char* szFile) { return !LoadPin(szFile).empty(); });
}

std::string Hash(const std::string& strPin, const std::string& strSalt)
{
    crypt_data oData{};
    const char* szHash = crypt_r(strPin.c_str(), strSalt.c_str(), &oData);
    return szHash && *szHash == '$' ? szHash : "";
}

std::string NewSalt()
{
    char szSalt[CRYPT_GENSALT_OUTPUT_SIZE];
    return crypt_gensalt_rn("$y$", 0, nullptr, 0, szSalt, sizeof szSalt) ? szSalt : "";
}

bool IsPin(const std::string& str)
{
    return str.size() >= 4 && str.size() <= 6 && str.find_first_not_of("0123456789") == str.npos;
}
} // namespace

CommonStatusControllerC::~CommonStatusControllerC() = default;

unsigned short CommonStatusControllerC::getRemoteControllerApp() const
{
    return m_unRemoteControllerApp;
}

void CommonStatusControllerC::setRemoteControllerApp(unsigned short unApp)
{
    if (m_unRemoteControllerApp.exchange(unApp) != unApp)
        m_oRemoteControllerAppSubject.Notify(unApp);
}

unsigned short CommonStatusControllerC::getPositionHandleLast(unsigned short) const
{
    return 0;
}

bool CommonStatusControllerC::getPosition(unsigned short, SDI::PositionC&, SDI::GPSMeasDataC&) const
{
    return false;
}

PinControllerC::PinControllerC() : m_bPending(HasPin()) {}

RetCodeT PinControllerC::getStatus(PinDataT& oData)
{
    const std::lock_guard oGuard(m_oMutex);
    oData.ucPending = m_bPending;
    oData.ucInUse = HasPin();
    return RC_OK;
}

RetCodeT PinControllerC::setPin(const std::string& strPin)
{
    const std::lock_guard oGuard(m_oMutex);
    if (m_bPending)
        return CPI::RC_FAILED;
    if (!strPin.empty() && !IsPin(strPin))
        return CPI::RC_INVALID_VALUE;
    const std::string strHash = strPin.empty() ? "" : Hash(strPin, NewSalt());
    if (strHash.empty() != strPin.empty())
        return CPI::RC_FAILED;
    return StorePin(strHash);
}

RetCodeT PinControllerC::enterPin(const std::string& strPin)
{
    const std::lock_guard oGuard(m_oMutex);
    std::string strRight;
    for (const char* const szFile : PIN_FILES) {
        const std::string strStored = LoadPin(szFile);
        if (strRight.empty() && !strStored.empty() && Hash(strPin, strStored) == strStored)
            strRight = strStored;
    }
    if (strRight.empty() && HasPin())
        return CPI::RC_FAILED;
    const bool bWhole = std::ranges::all_of(PIN_FILES, [&](const char* szFile) { return LoadPin(szFile) == strRight; });
    if (!bWhole && StorePin(strRight) == RC_OK)
        UTL_LOG(UTL::LL_DEBUG, "A damaged copy of the PIN was written anew\n");
    m_bPending = false;
    return RC_OK;
}

void CommonSystemControllerC::idLoggerWithTime(unsigned long ulId, const char* szText)
{
    UTL_LOG(UTL::LL_TRACE, "%lu ms: %lu %s\n", BSS::TIM::SysTimeC::getSysTime(), ulId, szText ? szText : "");
}
} // namespace KBX

namespace OAL {
OBS::SubjectC& GetHostSubject()
{
    static OBS::SubjectC& oSubject = *new OBS::SubjectC;
    return oSubject;
}

namespace {
std::mutex s_oMessagesMutex;
std::string& GetMessages()
{
    static std::string& strMessages = *new std::string;
    return strMessages;
}
} // namespace

void TellUser(const std::string& strMessage)
{
    UTL_LOG(UTL::LL_DEBUG, "%s\n", strMessage.c_str());
    {
        const std::lock_guard oGuard(s_oMessagesMutex);
        GetMessages() += GetMessages().empty() ? strMessage : "\n" + strMessage;
    }
    GetHostSubject().Notify(HM_MESSAGE);
}

std::string TakeMessages()
{
    const std::lock_guard oGuard(s_oMessagesMutex);
    return std::exchange(GetMessages(), {});
}

void GuiFrameworkNotificatorC::CloseFirmware()
{
    stopFirmware();
}

void GuiFrameworkNotificatorC::OSShutDown()
{
    stopFirmware();
}

void GuiFrameworkNotificatorC::OSSuspend(bool bSuspend)
{
    KBX::CommonSystemControllerC* poController = CMN::CommonSystemAccessorC::getCommonSystemController();
    if (!poController)
        return;
    if (bSuspend)
        poController->suspend();
    else
        poController->wakeup();
}
} // namespace OAL
