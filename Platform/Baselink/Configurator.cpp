#include "Baselink/Configurator.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/Debug.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Files/ArchiveFile.h"
#include "Baselink/Files/ConfigFiles.h"
#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Baselink/Interface.h"
#include "Baselink/PositionOutput.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"
#include "Baselink/Time.h"
#include "Toolbox/Log.h"
#include "Toolbox/Text.h"

namespace CCF {
using BSS::TSK::GuardC;

namespace {
constexpr unsigned long KEY_ACTIVE_SET = 501, KEY_INSTRUMENT_ID = 160;
constexpr const wchar_t* FIRST_SET = L"WMX6271";

bool Exists(const std::string& strFile)
{
    std::error_code oError;
    return std::filesystem::exists(strFile, oError);
}

std::string_view ToView(const unsigned char* pImage, unsigned long ulSize)
{
    return pImage ? std::string_view(reinterpret_cast<const char*>(pImage), ulSize) : std::string_view();
}

bool SaveAs(CDT::IndexedContentT oContent, const std::string& strFile, const std::wstring& strName)
{
    SetNameConfigC oName;
    oName.m_strName = strName;
    oContent.mapRecords[SetNameConfigC::ID - 2000] = oName.toBytes();
    return BSS::BIO::SaveFile(strFile, CDT::ToIndexedBytes(oContent));
}

// As a whole, under the new name.
bool CopySet(const std::string& strFrom, const std::string& strTo, const std::wstring& strName)
{
    const std::optional<CDT::IndexedContentT> ooContent = CDT::LoadIndexed(strFrom);
    return ooContent && FIL::IsSet(*ooContent) && SaveAs(*ooContent, strTo, strName);
}

std::wstring GetBuiltInName(USR::DefaultConfigSetI& oDefaults, unsigned long ulId, unsigned char ucIndex)
{
    const auto ooContent = CDT::ParseIndexed(
        ToView(oDefaults.getFWDefConfigData(ulId, ucIndex), oDefaults.getFWDefConfigDataSize(ulId, ucIndex)));
    return ooContent ? FIL::GetStoredName(*ooContent) : std::wstring();
}

// Puts those files of a built-in set into the folder that are not there.
bool MakeBuiltInSet(USR::DefaultConfigSetI& oDefaults, unsigned long ulId, unsigned char ucIndex)
{
    const auto strRecords =
        ToView(oDefaults.getFWDefConfigData(ulId, ucIndex), oDefaults.getFWDefConfigDataSize(ulId, ucIndex));
    const auto strSettings =
        ToView(oDefaults.getApplDefConfigData(ulId, ucIndex), oDefaults.getApplDefConfigDataSize(ulId, ucIndex));
    const std::string strStem = FIL::GetUserStem(GetBuiltInName(oDefaults, ulId, ucIndex));
    const std::string strFile = FIL::GetUserFile(strStem, ".ffg"), strArchive = FIL::GetUserFile(strStem, ".afg");
    if (strStem.empty())
        return true;
    return (Exists(strArchive) || strSettings.empty() || BSS::BIO::SaveFile(strArchive, strSettings)) &&
           (Exists(strFile) || BSS::BIO::SaveFile(strFile, strRecords));
}

struct BuiltInT {
    USR::DefaultConfigSetI* poSets = nullptr;
    unsigned long ulId = 0;
};

// None without an instrument's properties
BuiltInT GetBuiltIn(CommonConfiguratorC& oConfigurator)
{
    USR::CommonUserConfigSetC* poUser = nullptr;
    oConfigurator.getCommonConfigSet(poUser);
    const SensorTypePropertiesC* const poProperties = oConfigurator.getSensorTypeProperties();
    return poUser && poProperties ? BuiltInT{poUser->getDefaultConfigSet(), poProperties->getDefConfigId()}
                                  : BuiltInT{};
}

std::optional<unsigned char> FindBuiltInSet(const BuiltInT& oBuiltIn, const std::wstring& strName)
{
    for (unsigned char uc = 0; uc < oBuiltIn.poSets->getDefConfigNo(oBuiltIn.ulId); ++uc) {
        if (UTL::Compare(GetBuiltInName(*oBuiltIn.poSets, oBuiltIn.ulId, uc), strName, true) == 0)
            return uc;
    }
    return std::nullopt;
}

// In place of the files of that name.
bool WriteBuiltInSet(const BuiltInT& oBuiltIn, unsigned char ucIndex, const std::wstring& strName)
{
    auto& oSets = *oBuiltIn.poSets;
    const auto ooContent = CDT::ParseIndexed(ToView(oSets.getFWDefConfigData(oBuiltIn.ulId, ucIndex),
                                                    oSets.getFWDefConfigDataSize(oBuiltIn.ulId, ucIndex)));
    const auto strSettings = ToView(oSets.getApplDefConfigData(oBuiltIn.ulId, ucIndex),
                                    oSets.getApplDefConfigDataSize(oBuiltIn.ulId, ucIndex));
    const std::string strStem = FIL::GetUserStem(strName), strArchive = FIL::GetUserFile(strStem, ".afg");
    if (!ooContent || strStem.empty())
        return false;
    std::error_code oError;
    std::filesystem::remove(strArchive, oError);
    return !oError && (strSettings.empty() || BSS::BIO::SaveFile(strArchive, strSettings)) &&
           SaveAs(*ooContent, FIL::GetUserFile(strStem, ".ffg"), strName);
}
} // namespace

CommonConfiguratorC* CommonConfiguratorC::c_poInstance = nullptr;

CommonConfiguratorC::CommonConfiguratorC() : m_poAntennas(std::make_unique<ANT::AntennaProxyCollectionC>())
{
    c_poInstance = this;
}

CommonConfiguratorC::~CommonConfiguratorC()
{
    if (c_poInstance == this)
        c_poInstance = nullptr;
    CPI::TemporaryArchiveC::ClearAll();
    BSS::TIM::ResetClock();
}

RetCodeT CommonConfiguratorC::init(BSS::TSK::StartModeT eMode)
{
    const RetCodeT rc = m_oCommandTask.start(eMode);
    return rc == RC_OK ? SysComponentContainerC::init(eMode) : rc;
}

RetCodeT CommonConfiguratorC::cleanup(BSS::TSK::StopModeT eMode)
{
    const RetCodeT rc = SysComponentContainerC::cleanup(eMode);
    m_oCommandTask.stop(eMode);
    m_oCommandTask.waitForStop(eMode);
    return rc;
}

RetCodeT CommonConfiguratorC::configure()
{
    SYS::CommonSystemConfigSetC* poSystem = nullptr;
    USR::CommonUserConfigSetC* poUser = nullptr;
    getCommonConfigSet(poSystem);
    getCommonConfigSet(poUser);
    if (!poSystem || !poUser)
        return CPI::RC_MISSING;
    ConnectDeviceList();
    {
        const GuardC oGuard(m_oSetsMutex);
        PrepareSystemFiles(*poSystem);
        PrepareUserFiles();
        poSystem->load("system");
        LoadActiveSet(*poUser);
    }
    poSystem->activate();
    poUser->activate();
    m_oNewConfigSubject.Notify(WHOLE_SET);
    return RC_OK;
}

RetCodeT CommonConfiguratorC::unconfigure()
{
    ITF::CommonInterfControllerC* poController = getCommonInterfaceController();
    if (poController && m_poDeviceList)
        poController->getDeviceCollection().disconnect(m_poDeviceList.get());
    m_poDeviceList.reset();
    return RC_OK;
}

void CommonConfiguratorC::ConnectDeviceList()
{
    ITF::CommonInterfControllerC* poController = getCommonInterfaceController();
    if (!poController || poController->getDeviceCollection().isConnected())
        return;
    std::string strFolder;
    const bool bSuccess = CDT::FIL::PathMapC::getPath(2, CPI::ftDeviceList, strFolder);
    if (!PANIC_UNLESS(bSuccess))
        return;
    m_poDeviceList = std::make_unique<CDT::FIL::DeviceListC>();
    if (UTL_VERIFY(m_poDeviceList->open(strFolder + "list.dev") == RC_OK))
        poController->getDeviceCollection().connect(m_poDeviceList.get());
}

void CommonConfiguratorC::PrepareSystemFiles(SYS::CommonSystemConfigSetC& oSystem)
{
    FIL::SetAsideDamaged(oSystem.getFile());
    CPI::RepairArchive(FIL::GetSystemFolder() + "system.afg");
    if (oSystem.writeMissingFiles() != RC_OK)
        OAL::TellUser("The instrument's configuration cannot be written to " + FIL::GetSystemFolder() + ".");
}

// A set that cannot be read starts anew: as it was built in, else with the values of a new one.
void CommonConfiguratorC::PrepareUserFiles()
{
    std::vector<std::string> vecLost;
    for (const std::string& strStem : FIL::GetUserStems()) {
        if (FIL::SetAsideDamaged(FIL::GetUserFile(strStem, ".ffg")))
            vecLost.push_back(strStem);
        CPI::RepairArchive(FIL::GetUserFile(strStem, ".afg"));
        discardCopyOfArchiveFile(UTL::FromUtf8(strStem)); // left by a program that was ended
    }
    MakeBuiltInSets();
    for (const std::string& strStem : vecLost)
        createUserConfigSet(UTL::FromUtf8(strStem), L"");
}

void CommonConfiguratorC::MakeBuiltInSets()
{
    const BuiltInT oBuiltIn = GetBuiltIn(*this);
    if (!oBuiltIn.poSets)
        return;
    bool bMade = true;
    for (unsigned char uc = 0; uc < oBuiltIn.poSets->getDefConfigNo(oBuiltIn.ulId); ++uc)
        bMade = MakeBuiltInSet(*oBuiltIn.poSets, oBuiltIn.ulId, uc) && bMade;
    if (!bMade)
        OAL::TellUser("The built-in configuration sets cannot be written to " + FIL::GetUserFolder() + ".");
}

// The set that was active, else the first that can be read, else a new one.
void CommonConfiguratorC::LoadActiveSet(USR::CommonUserConfigSetC& oUser)
{
    std::wstring strName;
    CPI::SystemArchiveC oActive(0, KEY_ACTIVE_SET);
    if (oActive.Load())
        oActive >> strName;
    std::vector<std::string> vecStems = FIL::GetUserStems();
    if (!strName.empty())
        vecStems.insert(vecStems.begin(), FIL::GetUserStem(strName));
    const auto Loads = [&](const std::string& strStem) { return oUser.load(strStem.c_str()) == RC_OK; };
    if (std::none_of(vecStems.begin(), vecStems.end(), Loads)) {
        oUser.setDefault();
        oUser.setName(FIRST_SET);
        UTL_VERIFY(oUser.save() == RC_OK);
    }
    if (oUser.getName() != strName)
        StoreActiveName(oUser.getName());
}

void CommonConfiguratorC::StoreActiveName(const std::wstring& strName)
{
    CPI::SystemArchiveC oActive(0, KEY_ACTIVE_SET, 1);
    oActive << strName;
    UTL_VERIFY(oActive.Store());
}

void CommonConfiguratorC::configureSensorTypeProps()
{
    if (SensorTypePropertiesC* poProperties = getSensorTypeProperties())
        poProperties->setSensorType(BSS::HAL::SimulationC::Instance().GetSensorType());
}

RetCodeT CommonConfiguratorC::setInstrumentId(const std::wstring& strId)
{
    CPI::SystemArchiveC oArchive(0, KEY_INSTRUMENT_ID, 1);
    oArchive << strId;
    return oArchive.Store() ? RC_OK : CPI::RC_FAILED;
}

ANT::AntennaProxyCollectionC* CommonConfiguratorC::getAntennaCollection()
{
    return m_poAntennas.get();
}

unsigned long CommonConfiguratorC::IsPortUsed(unsigned char ucPort, ConfigSetPtrT poSets)
{
    USR::CommonUserConfigSetC* poUser = nullptr;
    FindSet(poSets, poUser);
    ExportJobConfigC oExport;
    PositionOutputConfigC oPosition;
    return (poUser ? poUser->IsPortUsed(ucPort) : 0) | (oExport.get(poSets) == RC_OK ? oExport.IsPortUsed(ucPort) : 0) |
           (oPosition.get(poSets) == RC_OK ? oPosition.IsPortUsed(ucPort) : 0);
}

bool CommonConfiguratorC::isRtmeInConfigured()
{
    RtmeInConfigC oRecord;
    return oRecord.get() == RC_OK && std::any_of(oRecord.m_vecItems.begin(), oRecord.m_vecItems.end(),
                                                 [](const RtmeInItemC& o) { return o.m_bInUse; });
}

bool CommonConfiguratorC::getRxVersionInfo(RxVersionInfoT& oVersion)
{
    ITF::CommonInterfControllerC* poController = getCommonInterfaceController();
    return poController && poController->getRemoteControllerVersion(oVersion) == RC_OK;
}

std::vector<std::wstring> CommonConfiguratorC::getUserConfigSets()
{
    const GuardC oGuard(m_oSetsMutex);
    std::vector<std::wstring> vecNames;
    for (const std::string& strStem : FIL::GetUserStems())
        vecNames.push_back(FIL::GetSetName(strStem));
    return vecNames;
}

std::wstring CommonConfiguratorC::getActiveUserConfigSet()
{
    USR::CommonUserConfigSetC* poUser = nullptr;
    getCommonConfigSet(poUser);
    if (!poUser)
        return {};
    const GuardC oGuard(poUser->getLock());
    return poUser->getName();
}

RetCodeT CommonConfiguratorC::activateUserConfigSet(const std::wstring& strName)
{
    USR::CommonUserConfigSetC* poUser = nullptr;
    getCommonConfigSet(poUser);
    if (!poUser)
        return CPI::RC_MISSING;
    {
        const GuardC oGuard(m_oSetsMutex);
        const std::string strStem = FIL::GetUserStem(strName), strOld = FIL::GetUserStem(poUser->getName());
        if (!FIL::IsSetFile(FIL::GetUserFile(strStem, ".ffg")))
            return CPI::RC_NOT_AVAILABLE;
        if (strStem != strOld)
            UTL_VERIFY(poUser->save() == RC_OK);
        const GuardC oSetGuard(poUser->getLock());
        poUser->setDefault(); // for records that the new set does not have
        if (poUser->load(strStem.c_str()) != RC_OK) {
            UTL_VERIFY(poUser->load(strOld.c_str()) == RC_OK);
            return CPI::RC_NOT_AVAILABLE;
        }
        StoreActiveName(poUser->getName());
    }
    poUser->activate();
    m_oNewConfigSubject.Notify(WHOLE_SET);
    return RC_OK;
}

RetCodeT CommonConfiguratorC::createUserConfigSet(const std::wstring& strName, const std::wstring& strCopyOf)
{
    const GuardC oGuard(m_oSetsMutex);
    const std::string strStem = FIL::GetUserStem(strName);
    const std::string strFile = FIL::GetUserFile(strStem, ".ffg");
    if (strFile.empty())
        return CPI::RC_INVALID_VALUE;
    if (Exists(strFile))
        return CPI::RC_NO_ACTION;
    if (!strCopyOf.empty()) {
        const std::string strSource = FIL::GetUserStem(strCopyOf);
        const std::string strArchive = FIL::GetUserFile(strSource, ".afg");
        if (!FIL::IsSetFile(FIL::GetUserFile(strSource, ".ffg")))
            return CPI::RC_NOT_AVAILABLE;
        if (Exists(strArchive) && !BSS::BIO::CopyWhole(strArchive, FIL::GetUserFile(strStem, ".afg")))
            return CPI::RC_FAILED;
        return CopySet(FIL::GetUserFile(strSource, ".ffg"), strFile, strName) ? RC_OK : CPI::RC_FAILED;
    }
    ConfigSetPtrT poSets;
    USR::CommonUserConfigSetC* poNew = nullptr;
    if (createConfigSetProxy(poSets) == RC_OK && poSets)
        poSets->getConfigSet(poNew);
    if (!poNew)
        return CPI::RC_FAILED;
    poNew->setName(strName);
    return poNew->save();
}

bool CommonConfiguratorC::isBuiltInSet(const std::wstring& strName)
{
    const BuiltInT oBuiltIn = GetBuiltIn(*this);
    return oBuiltIn.poSets && FindBuiltInSet(oBuiltIn, strName);
}

RetCodeT CommonConfiguratorC::restoreUserConfigSet(const std::wstring& strName)
{
    const BuiltInT oBuiltIn = GetBuiltIn(*this);
    if (!oBuiltIn.poSets)
        return CPI::RC_NOT_AVAILABLE;
    {
        const GuardC oGuard(m_oSetsMutex);
        if (!WriteBuiltInSet(oBuiltIn, FindBuiltInSet(oBuiltIn, strName).value_or(0), strName))
            return CPI::RC_FAILED;
    }
    const bool bActive = FIL::GetUserStem(strName) == FIL::GetUserStem(getActiveUserConfigSet());
    return bActive ? activateUserConfigSet(strName) : RC_OK;
}

RetCodeT CommonConfiguratorC::removeUserConfigSet(const std::wstring& strName)
{
    const GuardC oGuard(m_oSetsMutex);
    const std::string strStem = FIL::GetUserStem(strName);
    if (strStem == FIL::GetUserStem(getActiveUserConfigSet()) || isBuiltInSet(strName))
        return CPI::RC_INVALID_VALUE;
    std::error_code oError;
    if (!std::filesystem::remove(FIL::GetUserFile(strStem, ".ffg"), oError))
        return oError ? CPI::RC_FAILED : CPI::RC_NOT_AVAILABLE;
    std::filesystem::remove(FIL::GetUserFile(strStem, ".afg"), oError);
    std::filesystem::remove(FIL::GetArchiveCopy(strStem), oError);
    return RC_OK;
}

RetCodeT CommonConfiguratorC::createCopyOfArchiveFile(const std::wstring& strSet)
{
    const std::string strStem = FIL::GetUserStem(strSet);
    const std::string strCopy = FIL::GetArchiveCopy(strStem);
    std::string strBytes; // empty for a set without archives
    BSS::BIO::LoadFile(FIL::GetUserFile(strStem, ".afg"), strBytes);
    return !strCopy.empty() && BSS::BIO::SaveFile(strCopy, strBytes) ? RC_OK : CPI::RC_FAILED;
}

RetCodeT CommonConfiguratorC::replaceOrigWithCopyOfArchiveFile(const std::wstring& strSet)
{
    const std::string strStem = FIL::GetUserStem(strSet);
    std::error_code oError;
    if (std::filesystem::file_size(FIL::GetArchiveCopy(strStem), oError) == 0)
        return discardCopyOfArchiveFile(strSet); // the set still has no archives
    std::filesystem::rename(FIL::GetArchiveCopy(strStem), FIL::GetUserFile(strStem, ".afg"), oError);
    return oError ? CPI::RC_NOT_AVAILABLE : RC_OK;
}

RetCodeT CommonConfiguratorC::discardCopyOfArchiveFile(const std::wstring& strSet)
{
    std::error_code oError;
    return std::filesystem::remove(FIL::GetArchiveCopy(FIL::GetUserStem(strSet)), oError) ? RC_OK
                                                                                          : CPI::RC_NOT_AVAILABLE;
}

namespace ANT {
const AntennaProxyC* AntennaProxyCollectionC::findByName(const std::wstring& strName) const
{
    const auto it = std::find_if(m_lstAntennas.begin(), m_lstAntennas.end(),
                                 [&](const AntennaProxyC& o) { return o.strName == strName; });
    return it == m_lstAntennas.end() ? nullptr : &*it;
}

void AntennaProxyCollectionC::addDefaultAntennas()
{
    for (const wchar_t* szName : c_aszZephStationAntennas) {
        if (!findByName(szName))
            m_lstAntennas.push_back({szName, true});
    }
}
} // namespace ANT
} // namespace CCF
