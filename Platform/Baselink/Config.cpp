#include "Baselink/Config.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/Configurator.h"
#include "Baselink/Files/ConfigFiles.h"
#include "Baselink/Files/File.h"
#include "Baselink/Lender.h"
#include "Baselink/System.h"
#include "Toolbox/Log.h"
#include "Toolbox/Text.h"

#include <cstring>
#include <filesystem>

namespace CCF {
using BSS::TSK::GuardC;

// The platform's own records of the two sets.
struct SystemRecordsT {
    KeyboardDisplayConfigC oKeyboardDisplay;
};

struct UserRecordsT {
    SetNameConfigC oName;
    PortDeviceConfigC oPortDevices;
    SerialNetConfigC oSerialNet;
    AntennaConfigC oAntenna;
    OccupationConfigC oOccupation;
    RawDataLogConfigC oRawDataLog;
    SatSettingsConfigC oSatSettings;
    RtmeInConfigC oRtmeIn;
    ZephStnAntennaConfigC oZephStnAntenna;
    ZephStnRawDataLogConfigC oZephStnRawDataLog;
    ZephAntennaConfigC oZephAntenna;
};

namespace {
bool IsDone(RetCodeT rc)
{
    return rc == RC_OK || rc == CPI::RC_NOT_AVAILABLE;
}

CommonConfiguratorC* GetConfigurator()
{
    return CommonConfiguratorC::c_poInstance;
}

void NotifyChange(unsigned short unId)
{
    if (!GetConfigurator())
        return;
    GetConfigurator()->getNewConfigSubject()->Notify(unId);
    GetConfigurator()->getConfigSetArchiveSubject()->Notify(unId);
}

bool Add(CDT::SimpleIndexedFileC& oFile, unsigned short unFileId, const std::string& strRecord)
{
    return !strRecord.empty() && oFile.add(unFileId, static_cast<unsigned short>(strRecord.size()),
                                           reinterpret_cast<const unsigned char*>(strRecord.data())) == RC_OK;
}

bool IsInForce(const CommonConfigSetC* poSet)
{
    SYS::CommonSystemConfigSetC* poSystem = nullptr;
    USR::CommonUserConfigSetC* poUser = nullptr;
    FindSet({}, poSystem);
    FindSet({}, poUser);
    return poSet == poSystem || poSet == poUser;
}

// Other codes come from what a record asks after it has been read.
bool IsUnreadable(RetCodeT rc)
{
    return rc == CPI::RC_FAILED || rc == CPI::RC_INVALID_VALUE;
}
} // namespace

std::string ConfigBaseC::toBytes()
{
    unsigned char aBuffer[RECORD_ROOM];
    unsigned short unSize = sizeof aBuffer;
    return serialize2Buffer(unSize, aBuffer) == RC_OK ? std::string(aBuffer, aBuffer + unSize) : std::string();
}

RetCodeT ConfigBaseC::fromBytes(std::string_view strBytes)
{
    if (strBytes.size() > RECORD_ROOM)
        return CPI::RC_INVALID_VALUE;
    return deserializeFromBuffer(static_cast<unsigned short>(strBytes.size()),
                                 reinterpret_cast<const unsigned char*>(strBytes.data()));
}

RetCodeT ConfigSetVersionC::serialize2Buffer(unsigned short& unSize, unsigned char* pBuffer)
{
    if (unSize < 2)
        return CPI::RC_INVALID_VALUE;
    pBuffer[0] = m_ucMajor;
    pBuffer[1] = m_ucMinor;
    unSize = 2;
    return RC_OK;
}

RetCodeT ConfigSetVersionC::deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer)
{
    if (unSize < 2)
        return CPI::RC_INVALID_VALUE;
    m_ucMajor = pBuffer[0];
    m_ucMinor = pBuffer[1];
    return RC_OK;
}

RecordStreamC::RecordStreamC(unsigned char* pBuffer, std::size_t unRoom, unsigned char ucMinor)
    : m_pWrite(pBuffer), m_unRoom(unRoom), m_ucMinor(ucMinor)
{
    Bytes(&m_ucMajor, 1);
    Bytes(&m_ucMinor, 1);
}

RecordStreamC::RecordStreamC(const unsigned char* pBuffer, std::size_t unLength) : m_pRead(pBuffer), m_unRoom(unLength)
{
    Bytes(&m_ucMajor, 1);
    Bytes(&m_ucMinor, 1);
}

void RecordStreamC::Bytes(void* pValue, std::size_t unSize)
{
    if (IsGood() && unSize > m_unRoom - m_unLength)
        m_rc = CPI::RC_INVALID_VALUE;
    if (!IsGood())
        return;
    if (IsReading())
        std::memcpy(pValue, m_pRead + m_unLength, unSize);
    else
        std::memcpy(m_pWrite + m_unLength, pValue, unSize);
    m_unLength += unSize;
}

void RecordStreamC::Text(std::wstring& strText)
{
    constexpr std::size_t UNITS = 16;
    std::u16string strUnits = UTL::ToUtf16(strText);
    strUnits.resize(UNITS);
    Bytes(strUnits.data(), UNITS * sizeof(char16_t));
    if (IsReading() && IsGood())
        strText = UTL::FromUtf16(strUnits.substr(0, strUnits.find(u'\0')));
}

void CommonConfigSetC::addRecord(ConfigBaseC& oRecord)
{
    m_vecRecords.push_back(&oRecord);
}

ConfigBaseC* CommonConfigSetC::getRecord(unsigned short unId) const
{
    const auto it = std::find_if(m_vecRecords.begin(), m_vecRecords.end(),
                                 [=](const ConfigBaseC* po) { return po->getId() == unId; });
    return it == m_vecRecords.end() ? nullptr : *it;
}

std::string CommonConfigSetC::getFile() const
{
    std::string strPath, strName;
    return getPath(strPath) == RC_OK && getFileName(strName) == RC_OK ? strPath + strName : std::string();
}

RetCodeT CommonConfigSetC::getPath(std::string& strPath) const
{
    strPath.clear();
    return CPI::RC_NOT_AVAILABLE;
}

RetCodeT CommonConfigSetC::getFileName(std::string& strName) const
{
    strName.clear();
    return CPI::RC_NOT_AVAILABLE;
}

void CommonConfigSetC::setDefault()
{
    const GuardC oGuard(m_oLock);
    for (ConfigBaseC* po : m_vecRecords)
        po->setDefault();
}

unsigned short CommonConfigSetC::GetFileId(const ConfigBaseC& oRecord) const
{
    return static_cast<unsigned short>(oRecord.getId() - getBaseId());
}

// Records that no member reads stay in the file; an empty one only holds its place.
RetCodeT CommonConfigSetC::load(const char* szName)
{
    const std::string strFile = getFile();
    std::optional<CDT::IndexedContentT> ooContent = CDT::LoadIndexed(strFile);
    if (!szName || !*szName || !ooContent || !FIL::IsSet(*ooContent))
        return CPI::RC_FAILED;
    for (ConfigBaseC* poMaster : m_vecRecords) {
        const auto it = ooContent->mapRecords.find(GetFileId(*poMaster));
        if (it == ooContent->mapRecords.end() || it->second.empty())
            continue;
        const GuardC oGuard(m_oLock);
        if (!IsUnreadable(poMaster->fromBytes(it->second)))
            continue;
        ooContent->mapRecords.erase(it);
        ooContent->bDamaged = true;
    }
    if (ooContent->bDamaged)
        BSS::BIO::Repair(strFile, "The configuration set", CDT::ToIndexedBytes(*ooContent));
    if (IsInForce(this)) {
        const GuardC oGuard(m_oLock);
        for (const ConfigBaseC* poMaster : m_vecRecords)
            LND::SetUsers(*poMaster);
    }
    return RC_OK;
}

RetCodeT CommonConfigSetC::get()
{
    return RC_OK;
}

RetCodeT CommonConfigSetC::activate()
{
    RetCodeT rcFirst = RC_OK;
    for (ConfigBaseC* po : m_vecRecords) {
        const RetCodeT rc = ActivateMaster(*po);
        if (IsDone(rc))
            continue;
        UTL_LOG(UTL::LL_DEBUG, "Record %d does not come into force: 0x%x\n", po->getId(), static_cast<unsigned>(rc));
        if (rcFirst == RC_OK)
            rcFirst = rc;
    }
    return rcFirst;
}

// Works on a copy, which may correct itself, so that others can read the set meanwhile.
RetCodeT CommonConfigSetC::ActivateMaster(const ConfigBaseC& oMaster)
{
    const std::unique_ptr<ConfigBaseC> poCopy = Copy(oMaster);
    if (!poCopy)
        return RC_OK;
    if (poCopy->CheckInSet(*this) != RC_OK)
        UTL_LOG(UTL::LL_DEBUG, "Record %d does not fit the others of its set\n", oMaster.getId());
    RetCodeT rc = poCopy->ActivateInSet(*this, true);
    if (rc == CPI::RC_INVALID_VALUE) {
        OAL::TellUser("Record " + std::to_string(oMaster.getId()) + " of the configuration set " + getFile() +
                      " holds values that this instrument cannot take; default values take their place.");
        poCopy->setDefault();
        rc = poCopy->ActivateInSet(*this, true);
    }
    StoreChecked(*poCopy);
    return rc;
}

std::unique_ptr<ConfigBaseC> CommonConfigSetC::Copy(const ConfigBaseC& oMaster)
{
    const GuardC oGuard(m_oLock);
    return oMaster.Clone();
}

RetCodeT CommonConfigSetC::save()
{
    return Write(m_vecRecords);
}

RetCodeT CommonConfigSetC::Write(const std::vector<ConfigBaseC*>& vecMasters)
{
    const GuardC oFileGuard(m_oFileMutex);
    const std::string strFile = getFile();
    if (strFile.empty())
        return CPI::RC_FAILED;
    CDT::SimpleIndexedFileC oFile(strFile);
    oFile.create(FIL::SLOTS);
    bool bWhole = Add(oFile, ConfigSetVersionC::FILE_ID, ConfigSetVersionC(0, 1).toBytes());
    for (ConfigBaseC* poMaster : vecMasters) {
        const GuardC oGuard(m_oLock);
        const auto poUsers = IsInForce(this) ? poMaster->Clone() : nullptr;
        if (poUsers)
            LND::PutBack(*poUsers);
        bWhole = Add(oFile, GetFileId(*poMaster), (poUsers ? *poUsers : *poMaster).toBytes()) && bWhole;
    }
    return oFile.close() == RC_OK && bWhole ? RC_OK : CPI::RC_FAILED;
}

RetCodeT CommonConfigSetC::checkConsistency()
{
    for (ConfigBaseC* po : m_vecRecords) {
        if (po->CheckInSet(*this) != RC_OK)
            return CPI::RC_FAILED;
    }
    return RC_OK;
}

RetCodeT CommonConfigSetC::CopyOut(ConfigBaseC& oRecord, bool bActive)
{
    const ConfigBaseC* poMaster = getRecord(oRecord.getId());
    if (poMaster == &oRecord)
        return bActive ? RC_OK : CPI::RC_NOT_AVAILABLE;
    const GuardC oGuard(m_oLock);
    return poMaster && oRecord.Assign(*poMaster) ? RC_OK : CPI::RC_NOT_AVAILABLE;
}

RetCodeT CommonConfigSetC::StoreRecord(ConfigBaseC& oRecord)
{
    const ConfigBaseC* poMaster = getRecord(oRecord.getId());
    if (!poMaster || poMaster == &oRecord)
        return CPI::RC_NOT_AVAILABLE;
    const RetCodeT rc = oRecord.CheckInSet(*this);
    return rc == RC_OK ? StoreChecked(oRecord) : rc;
}

RetCodeT CommonConfigSetC::CheckRecord(ConfigBaseC& oRecord)
{
    return getRecord(oRecord.getId()) ? oRecord.CheckInSet(*this) : CPI::RC_FAILED;
}

RetCodeT CommonConfigSetC::ActivateRecord(ConfigBaseC& oRecord, bool bNotify, bool bRestore)
{
    ConfigBaseC* poMaster = getRecord(oRecord.getId());
    if (!poMaster)
        return CPI::RC_NOT_AVAILABLE;
    if (poMaster == &oRecord)
        return RC_OK;
    RetCodeT rc = oRecord.CheckInSet(*this);
    if (rc == RC_OK)
        rc = PutIntoForce(oRecord, *poMaster, bRestore);
    if (rc == RC_OK)
        rc = StoreChecked(oRecord);
    if (rc != RC_OK)
        return rc;
    WriteThrough(*poMaster);
    if (bNotify)
        NotifyChange(oRecord.getId());
    return RC_OK;
}

RetCodeT CommonConfigSetC::StoreChecked(ConfigBaseC& oRecord)
{
    const GuardC oGuard(m_oLock);
    return getRecord(oRecord.getId())->Assign(oRecord) ? RC_OK : CPI::RC_NOT_AVAILABLE;
}

// After a failure the old values come into force again.
RetCodeT CommonConfigSetC::PutIntoForce(ConfigBaseC& oRecord, const ConfigBaseC& oMaster, bool bRestore)
{
    const RetCodeT rc = oRecord.ActivateInSet(*this, false);
    if (IsDone(rc))
        return RC_OK;
    if (!bRestore || rc == CPI::RC_SYNC_FAILED)
        return CPI::RC_NOT_UNDONE;
    const std::unique_ptr<ConfigBaseC> poOld = Copy(oMaster);
    if (!poOld || !IsDone(poOld->ActivateInSet(*this, true)))
        return CPI::RC_NOT_UNDONE;
    NotifyChange(oMaster.getId());
    return rc;
}

void CommonConfigSetC::WriteThrough(ConfigBaseC& oMaster)
{
    if (!GetConfigurator() || !GetConfigurator()->isWriteThrough())
        return;
    if ((FIL::IsSetFile(getFile()) ? Write({&oMaster}) : save()) != RC_OK)
        OAL::TellUser("The configuration set " + getFile() +
                      " cannot be saved; the change lasts until the instrument is switched off.");
}

unsigned long CommonConfigSetC::GetPortUse(unsigned char ucPort) const
{
    unsigned long ulUse = 0;
    for (const ConfigBaseC* po : m_vecRecords)
        ulUse |= po->IsPortUsed(ucPort);
    return ulUse;
}

void CommonConfigSetC::ActivateAllOf(CommonConfigSetC& oOther)
{
    for (ConfigBaseC* po : oOther.m_vecRecords) {
        LND::SetUsers(*po);
        ActivateRecord(*po, false, true);
    }
}

namespace SYS {
CommonSystemConfigSetC::CommonSystemConfigSetC() : m_poRecords(std::make_unique<SystemRecordsT>())
{
    addRecord(m_poRecords->oKeyboardDisplay);
}
CommonSystemConfigSetC::~CommonSystemConfigSetC() = default;

RetCodeT CommonSystemConfigSetC::load(const char* szName)
{
    if (!szName || !*szName || getFile().empty())
        return CPI::RC_FAILED;
    CommonConfigSetC::load(szName);
    return RC_OK;
}

RetCodeT CommonSystemConfigSetC::getPath(std::string& strPath) const
{
    strPath = FIL::GetSystemFolder();
    return strPath.empty() ? CPI::RC_NOT_AVAILABLE : RC_OK;
}

RetCodeT CommonSystemConfigSetC::getFileName(std::string& strName) const
{
    strName = "system.ffg";
    return RC_OK;
}

RetCodeT CommonSystemConfigSetC::writeFactoryDefaults()
{
    return WriteFactoryFiles(true);
}

RetCodeT CommonSystemConfigSetC::writeMissingFiles()
{
    return WriteFactoryFiles(false);
}

RetCodeT CommonSystemConfigSetC::WriteFactoryFiles(bool bReplace)
{
    const GuardC oGuard(getLock());
    const std::string strFolder = FIL::GetSystemFolder();
    const auto Put = [&](const char* szName, auto pfnBytes) {
        std::error_code oError;
        return (!bReplace && std::filesystem::exists(strFolder + szName, oError)) ||
               BSS::BIO::SaveFile(strFolder + szName, (this->*pfnBytes)());
    };
    const bool bWritten = !strFolder.empty() && Put("system.afg", &CommonSystemConfigSetC::getFactorySettings) &&
                          Put("system.ffg", &CommonSystemConfigSetC::getFactoryRecords);
    return bWritten ? RC_OK : CPI::RC_FAILED;
}

std::string CommonSystemConfigSetC::getFactoryRecords() const
{
    return CDT::ToIndexedBytes({FIL::SLOTS, {{ConfigSetVersionC::FILE_ID, ConfigSetVersionC(0, 1).toBytes()}}});
}

BSS::HAL::HardwareControllerC* CommonSystemConfigSetC::getHardwareController() const
{
    return CMN::CommonSystemAccessorC::getCommonHWController();
}
} // namespace SYS

namespace USR {
CommonUserConfigSetC::CommonUserConfigSetC() : m_poRecords(std::make_unique<UserRecordsT>())
{
    UserRecordsT& o = *m_poRecords;
    for (ConfigBaseC* po : std::initializer_list<ConfigBaseC*>{
             &o.oName, &o.oPortDevices, &o.oSerialNet, &o.oAntenna, &o.oOccupation, &o.oRawDataLog, &o.oSatSettings,
             &o.oRtmeIn, &o.oZephStnAntenna, &o.oZephStnRawDataLog, &o.oZephAntenna})
        addRecord(*po);
}
CommonUserConfigSetC::~CommonUserConfigSetC() = default;

const std::wstring& CommonUserConfigSetC::getName() const
{
    return m_poRecords->oName.m_strName;
}

void CommonUserConfigSetC::setName(const std::wstring& strName)
{
    const GuardC oGuard(getLock());
    m_poRecords->oName.m_strName = strName;
}

RetCodeT CommonUserConfigSetC::load(const char* szName)
{
    const std::wstring strOld = getName();
    const std::string strStem = FIL::GetUserStem(UTL::FromUtf8(szName ? szName : ""));
    setName(UTL::FromUtf8(strStem));
    const RetCodeT rc = CommonConfigSetC::load(szName);
    setName(rc == RC_OK ? FIL::GetSetName(strStem) : strOld);
    return rc;
}

RetCodeT CommonUserConfigSetC::save()
{
    std::string strName;
    if (getName().empty() && getUniqueConfigSetFileName(".ffg", strName, false))
        setName(UTL::FromUtf8(std::filesystem::path(strName).stem().string()));
    return CommonConfigSetC::save();
}

RetCodeT CommonUserConfigSetC::getPath(std::string& strPath) const
{
    strPath = FIL::GetUserFolder();
    return strPath.empty() ? CPI::RC_NOT_AVAILABLE : RC_OK;
}

RetCodeT CommonUserConfigSetC::getFileName(std::string& strName) const
{
    strName = FIL::GetUserStem(getName());
    if (strName.empty())
        return CPI::RC_NOT_AVAILABLE;
    strName += ".ffg";
    return RC_OK;
}

unsigned long CommonUserConfigSetC::IsPortUsed(unsigned char ucPort)
{
    const GuardC oGuard(getLock());
    return GetPortUse(ucPort);
}

RetCodeT CommonUserConfigSetC::activateInitialConfiguration()
{
    ConfigSetPtrT poSets;
    if (!GetConfigurator() || GetConfigurator()->createConfigSetProxy(poSets) != RC_OK || !poSets)
        return CPI::RC_NOT_AVAILABLE;
    CommonUserConfigSetC* poNew = nullptr;
    poSets->getConfigSet(poNew);
    return poNew ? activateInitConfig(*poNew) : CPI::RC_NOT_AVAILABLE;
}

RetCodeT CommonUserConfigSetC::activateInitConfig(CommonUserConfigSetC& oNew)
{
    oNew.setName(getName());
    enableDirectUserConfigStore(false);
    ActivateAllOf(oNew);
    enableDirectUserConfigStore(true);
    const RetCodeT rc = save();
    if (GetConfigurator())
        GetConfigurator()->getNewConfigSubject()->Notify(CommonConfiguratorC::WHOLE_SET);
    return rc;
}

void CommonUserConfigSetC::enableDirectUserConfigStore(bool bOn)
{
    if (GetConfigurator())
        GetConfigurator()->setWriteThrough(bOn);
}

bool CommonUserConfigSetC::getUniqueConfigSetFileName(const char* szExtension, std::string& strName, bool bFullPath)
{
    const std::string strFolder = FIL::GetUserFolder();
    int i = 1;
    do
        strName = "Config" + std::to_string(i++) + szExtension;
    while (!strFolder.empty() && std::filesystem::exists(strFolder + strName));
    if (bFullPath)
        strName = strFolder + strName;
    return !strFolder.empty();
}

BSS::HAL::HardwareControllerC* CommonUserConfigSetC::GetHardwareController() const
{
    return CMN::CommonSystemAccessorC::getCommonHWController();
}
} // namespace USR

CommonConfigSetProxyC::CommonConfigSetProxyC(SYS::CommonSystemConfigSetC* poSystem, USR::CommonUserConfigSetC* poUser,
                                             bool bActive)
    : m_poSystem(poSystem), m_poUser(poUser), m_bActive(bActive)
{}

CommonConfigSetProxyC::~CommonConfigSetProxyC()
{
    if (m_bActive)
        return;
    delete m_poSystem;
    delete m_poUser;
}

namespace {
template <class Set>
void FindAnySet(const ConfigSetPtrT& poSets, Set*& poSet)
{
    poSet = nullptr;
    if (poSets)
        poSets->getConfigSet(poSet);
    else if (GetConfigurator())
        GetConfigurator()->getCommonConfigSet(poSet);
}
} // namespace

void FindSet(const ConfigSetPtrT& poSets, SYS::CommonSystemConfigSetC*& poSet)
{
    FindAnySet(poSets, poSet);
}

void FindSet(const ConfigSetPtrT& poSets, USR::CommonUserConfigSetC*& poSet)
{
    FindAnySet(poSets, poSet);
}
} // namespace CCF
