#include "NimboCore/Settings/DefaultConfigSet.h"

#include "Baselink/Files/ArchiveFile.h"
#include "Baselink/Files/ConfigFiles.h"
#include "NimboCore/Settings/ConfigSets.h"
#include "Toolbox/Text.h"

namespace NCF {

namespace {
using M = SDI::WMXMeasDataC;

// --- What the sets hold

constexpr const wchar_t *BASIC = L"WMX6271", *DRAVEL = L"WMX6271 Dravel", *WAVEGRIP = L"WMX6271 Wavegrip",
                        *ZEPH_STATION = L"WMX6271 ZephStn", *CABLE = L"WMX6271 Cable", *ROBOTIC = L"WMX6271 Robotic",
                        *ZEPH_POLE = L"WMX6271 ZephPole";

struct UseT {
    bool bInUse;
    unsigned char ucPort;
};

struct ValuesT {
    M::EDMModeT eMode = M::EM_Standard;
    M::ReflectorKindT eReflector = M::RK_Circular;
    float fHeight = 0;
    M::DataSourceKindT eSource = M::DS_Measured;
    M::QTKModeEnumT eQtk = M::AM_Off;
    bool bRestoreCompensator = false, bCompensator = true, bRestoreHzCorrection = false;
    UseT oQuorix{true, 1};
    std::optional<UseT> ooTlk = UseT{false, 2};
    const wchar_t* szTlkDevice = L"WG6271";
    UseT oRemote{false, 2};
    unsigned char ucRemoteMode = 1, ucPrediction = 3;
};

constexpr ValuesT MANUAL{}, MANUAL_NO_QUORIX{.oQuorix{false, 1}}, AIMING{.eQtk = M::AM_On};
constexpr ValuesT FOLLOWING{.eMode = M::EM_Fast, .eReflector = M::RK_360, .eQtk = M::AM_Lock};
constexpr ValuesT BY_MODEM{.eMode = M::EM_Fast,
                           .eReflector = M::RK_360,
                           .eSource = M::DS_Entered,
                           .eQtk = M::AM_Lock,
                           .oQuorix{false, 1},
                           .ooTlk = UseT{true, 1},
                           .szTlkDevice = L""};
constexpr ValuesT BY_HANDLE{.eMode = M::EM_Fast,
                            .eReflector = M::RK_360,
                            .eSource = M::DS_Entered,
                            .eQtk = M::AM_Lock,
                            .bRestoreCompensator = true,
                            .bRestoreHzCorrection = true,
                            .ooTlk = UseT{true, 2}};
constexpr ValuesT BY_CABLE{.eMode = M::EM_Fast,
                           .eReflector = M::RK_360,
                           .eSource = M::DS_Entered,
                           .eQtk = M::AM_On,
                           .bRestoreCompensator = true,
                           .bRestoreHzCorrection = true};
constexpr ValuesT BY_RADIO{.eMode = M::EM_Tracking,
                           .eSource = M::DS_Entered,
                           .eQtk = M::AM_Lock,
                           .bRestoreCompensator = true,
                           .bCompensator = false,
                           .bRestoreHzCorrection = true,
                           .oQuorix{true, 2}};
constexpr ValuesT CONTROLLER{.fHeight = 1.941f,
                             .eSource = M::DS_Calculated,
                             .bRestoreHzCorrection = true,
                             .oQuorix{false, 1},
                             .ooTlk = std::nullopt,
                             .oRemote{true, 1}};
constexpr ValuesT ON_POLE{.eMode = M::EM_Fast,
                          .eReflector = M::RK_360,
                          .fHeight = 1.941f,
                          .eSource = M::DS_Calculated,
                          .eQtk = M::AM_Lock,
                          .bRestoreHzCorrection = true,
                          .oQuorix{false, 1},
                          .ooTlk = std::nullopt,
                          .oRemote{true, 2}};
constexpr ValuesT PLAIN{.eSource = M::DS_Entered, .ooTlk = std::nullopt, .ucRemoteMode = 0};
constexpr ValuesT THEODOLITE{.eSource = M::DS_Entered, .ooTlk = std::nullopt, .ucRemoteMode = 0, .ucPrediction = 1};

// The images have fixed lengths.
struct SetT {
    const wchar_t* szName;
    const ValuesT* poValues;
    std::size_t unRecordsLength = 8476, unSettingsLength = 2804;
};

std::vector<SetT> GetSets(unsigned long ulId)
{
    const SetT oManual{BASIC, &MANUAL}, oAiming{BASIC, &AIMING}, oDravel{DRAVEL, &FOLLOWING},
        oModem{DRAVEL, &BY_MODEM, 8476, 2527}, oCable{CABLE, &BY_CABLE, 8476, 3472},
        oRobotic{ROBOTIC, &BY_RADIO, 8476, 3510};
    switch (ulId) {
    case 0:
    case 1:
    case 2:
        return {oManual, oCable};
    case 3:
    case 4:
    case 5:
        return {oAiming, oDravel, oCable, oRobotic};
    case 6:
        return {oAiming, oModem, oCable, oRobotic};
    case 7:
    case 8:
        return {oManual, {ZEPH_STATION, &MANUAL, 8439}, oCable};
    case 9:
        return {oManual, {ZEPH_STATION, &MANUAL_NO_QUORIX, 8402}, oCable};
    case 10:
    case 11:
    case 12:
        return {oAiming, {ZEPH_STATION, &AIMING, 8439}, oDravel, {WAVEGRIP, &FOLLOWING}, oCable, oRobotic};
    case 13:
        return {oAiming, {ZEPH_STATION, &AIMING, 8439, 2822}, oModem, {WAVEGRIP, &BY_HANDLE, 8476, 3472}, oCable,
                oRobotic};
    case 20:
        return {{BASIC, &PLAIN, 8434, 2819}, oCable};
    case 23:
        return {oAiming, oCable};
    case 24:
        return {{BASIC, &THEODOLITE, 8439, 2945}};
    }
    if (ulId < 14 || ulId > 19)
        return {};
    return {{BASIC, &CONTROLLER, 8475, 3673}, {ZEPH_POLE, &ON_POLE, 8476, 3673}, {ROBOTIC, &ON_POLE, 8476, 3663}};
}

// --- Images of the records

template <class Record>
std::string ToVersion(Record oRecord, unsigned char ucMinor)
{
    unsigned char aBytes[CCF::RECORD_ROOM];
    unsigned short unSize = sizeof aBytes;
    return oRecord.serializeVersion(ucMinor, unSize, aBytes) == RC_OK ? std::string(aBytes, aBytes + unSize) : "";
}

// A new set's records; an empty one holds the place of each that it does not have.
CDT::IndexedContentT GetNewRecords(CCF::CommonConfigSetC& oSet, std::initializer_list<unsigned short> aunFileIds)
{
    CDT::IndexedContentT oContent{CCF::FIL::SLOTS, {}};
    oContent.mapRecords[CCF::ConfigSetVersionC::FILE_ID] = CCF::ConfigSetVersionC(0, 1).toBytes();
    for (const unsigned short unFileId : aunFileIds) {
        CCF::ConfigBaseC* poRecord = oSet.getRecord(unFileId + oSet.getBaseId());
        oContent.mapRecords[unFileId] = poRecord ? poRecord->toBytes() : "";
    }
    return oContent;
}

MeasurementConfigC MakeMeasurement(const ValuesT& o)
{
    MeasurementConfigC oMeas;
    const auto oReflector = std::ranges::find(oMeas.m_vecReflectors, o.eReflector, &ReflectorDefinitionC::GetKind);
    oMeas.m_oLastIR = {o.eMode, oReflector->GetNameStr(), o.fHeight, o.eSource, o.eQtk};
    oMeas.m_eEDMMode = o.eMode;
    oMeas.m_eReflectorKind = o.eReflector;
    oMeas.m_strReflector = oReflector->GetNameStr();
    oMeas.m_fReflectorHeight = o.fHeight;
    oMeas.m_eReflectorHeightSource = o.eSource;
    oMeas.m_eQTKMode = o.eQtk;
    oMeas.m_bRestoreCompensator = o.bRestoreCompensator;
    oMeas.m_bCompensator = o.bCompensator;
    oMeas.m_bRestoreHzCorrection = o.bRestoreHzCorrection;
    return oMeas;
}

template <class Item>
Item MakeItem(UseT oUse)
{
    Item oItem;
    oItem.m_bInUse = oUse.bInUse;
    oItem.m_uiRS232PortNum = oUse.ucPort;
    return oItem;
}

// The remote-control unit that is in use has its radio on its port.
CCF::PortDeviceConfigC MakePortDevices(const ValuesT& o)
{
    CCF::PortDeviceConfigC oDevices;
    if (!o.ooTlk || !o.ooTlk->bInUse)
        return oDevices;
    const auto poRadio = UTL::MakeRef<CCF::ITF::ModemProxyC>(nullptr);
    poRadio->setName(*o.szTlkDevice ? o.szTlkDevice : L"Dravel");
    oDevices.setDeviceActiveOnPort(poRadio, o.ooTlk->ucPort);
    return oDevices;
}

void PutInterfaces(const ValuesT& o, const std::function<void(CCF::ConfigBaseC&&)>& fnPut)
{
    QuorixConfigC oQuorix;
    oQuorix.m_vecItems = {MakeItem<QuorixConfigItemC>(o.oQuorix)};
    fnPut(std::move(oQuorix));

    TlkConfigC oTlk;
    if (o.ooTlk)
        oTlk.m_vecItems.emplace_back(MakeItem<TlkConfigItemC>(*o.ooTlk)).m_strDevice = o.szTlkDevice;
    fnPut(std::move(oTlk));

    auto oItem = MakeItem<RemoteInstrumentConfigItemC>(o.oRemote);
    oItem.m_ucMode = o.ucRemoteMode;
    RemoteInstrumentConfigC oRemote;
    oRemote.setConfigItem(oItem);
    fnPut(std::move(oRemote));
    fnPut(MakePortDevices(o));
}

std::string MakeRecords(const SetT& oSet)
{
    USR::NimboUserConfigSetC oNew;
    oNew.setName(oSet.szName);
    CDT::IndexedContentT oContent =
        GetNewRecords(oNew, {0,   10,  11,  12,  13,  14,  15,  16,  111, 112, 113, 114, 115, 119, 121,
                             122, 127, 132, 210, 211, 212, 213, 214, 215, 216, 217, 218, 219, 220, 221});
    const auto Record = [&](unsigned short unId) -> auto&
    {
        return oContent.mapRecords[unId - oNew.getBaseId()];
    };
    PrismSearchConfigC oSearch;
    oSearch.SetLossOfLockPredictionDuration(oSet.poValues->ucPrediction);
    Record(PrismSearchConfigC::ID) = ToVersion(oSearch, 1);
    Record(MeasurementConfigC::ID) = ToVersion(MakeMeasurement(*oSet.poValues), 8);
    Record(PowerConfigC::ID) = ToVersion(PowerConfigC(), 3);
    PutInterfaces(*oSet.poValues, [&](CCF::ConfigBaseC&& oRecord) { Record(oRecord.getId()) = oRecord.toBytes(); });
    return CDT::ToIndexedBytes(oContent, oSet.unRecordsLength);
}

// --- Images of the settings. Applications that find no record take their own defaults.

std::string ToTextValue(std::wstring_view strText)
{
    const std::u16string strUnits = UTL::ToUtf16(strText);
    const std::size_t unBytes = 2 * (strUnits.size() + 1);
    return std::string{'\2', static_cast<char>(unBytes), static_cast<char>(unBytes >> 8)} +
           std::string(reinterpret_cast<const char*>(strUnits.c_str()), unBytes);
}

// Zeros behind the values of one record, which no reader asks for, bring the file to its length.
std::string ToLength(CPI::ArchiveRecordsT mapRecords, const CPI::ArchiveKeyT& oKey, std::size_t unLength)
{
    const std::string strByte("\4\0", 2), strShort("\6\0\0", 3);
    std::string& strValues = mapRecords.at(oKey).strValues;
    const std::size_t unEnd = strValues.size() + unLength - CPI::ToArchiveBytes(mapRecords).size();
    while (strValues.size() < unEnd)
        strValues += (unEnd - strValues.size()) % 2 ? strShort : strByte;
    return CPI::ToArchiveBytes(mapRecords);
}

std::string MakeSettings(const SetT& oSet)
{
    constexpr CPI::ArchiveKeyT ABOUT{0, 53}, RESERVE{0, 54};
    const std::string strTwo("\x08\2\0\0\0", 5);
    return ToLength(
        {{ABOUT, {1, strTwo + ToTextValue(oSet.szName) + strTwo + ToTextValue(L"Default")}}, {RESERVE, {1, ""}}},
        RESERVE, oSet.unSettingsLength);
}

struct ImagesT {
    std::string strRecords, strSettings;
};

// Each is made when it is first asked for.
const ImagesT& GetImages(unsigned long ulId, unsigned char ucIndex)
{
    static const ImagesT NONE;
    static std::mutex s_oMutex;
    static std::map<std::pair<unsigned long, unsigned char>, ImagesT> s_mapImages;
    const std::vector<SetT> vecSets = GetSets(ulId);
    if (ucIndex >= vecSets.size())
        return NONE;
    const std::lock_guard oGuard(s_oMutex);
    const auto [it, bNew] = s_mapImages.try_emplace({ulId, ucIndex});
    if (bNew)
        it->second = {MakeRecords(vecSets[ucIndex]), MakeSettings(vecSets[ucIndex])};
    return it->second;
}

const unsigned char* GetBytes(const std::string& strImage)
{
    return strImage.empty() ? nullptr : reinterpret_cast<const unsigned char*>(strImage.data());
}
} // namespace

// Kinds 25 to 29 are counted, but their sets are not built in.
unsigned char USR::DefaultConfigSetC::getDefConfigNo(unsigned long ulId)
{
    if (ulId >= 25 && ulId <= 29)
        return ulId == 27 ? 2 : 3;
    return static_cast<unsigned char>(GetSets(ulId).size());
}

unsigned long USR::DefaultConfigSetC::getFWDefConfigDataSize(unsigned long ulId, unsigned char ucIndex)
{
    return GetImages(ulId, ucIndex).strRecords.size();
}

unsigned long USR::DefaultConfigSetC::getApplDefConfigDataSize(unsigned long ulId, unsigned char ucIndex)
{
    return GetImages(ulId, ucIndex).strSettings.size();
}

const unsigned char* USR::DefaultConfigSetC::getFWDefConfigData(unsigned long ulId, unsigned char ucIndex)
{
    return GetBytes(GetImages(ulId, ucIndex).strRecords);
}

const unsigned char* USR::DefaultConfigSetC::getApplDefConfigData(unsigned long ulId, unsigned char ucIndex)
{
    return GetBytes(GetImages(ulId, ucIndex).strSettings);
}

std::string GetFactoryRecords()
{
    SYS::NimboSystemConfigSetC oNew;
    CDT::IndexedContentT oContent =
        GetNewRecords(oNew, {0, 10, 11, 12, 15, 16, 17, 18, 19, 20, 21, 22, 210, 211, 212, 213, 214, 216});
    oContent.mapRecords[CorrectionConfigC::ID] = ToVersion(CorrectionConfigC(), 1);
    return CDT::ToIndexedBytes(oContent, 5247);
}

// Names the active set; setup, point ids, jobs, instrument id and check point have no values yet.
std::string GetFactorySettings()
{
    constexpr CPI::ArchiveKeyT ACTIVE_SET{0, 501};
    CPI::ArchiveRecordsT mapRecords{{ACTIVE_SET, {1, ToTextValue(BASIC)}}};
    for (const unsigned long ulKey : {142, 143, 145, 160, 161})
        mapRecords[{0, ulKey}] = {1, ""};
    return ToLength(mapRecords, ACTIVE_SET, 311);
}

} // namespace NCF
