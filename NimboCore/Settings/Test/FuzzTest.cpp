// Feeds every reader of the configuration with spoilt copies of good input; the sanitisers watch. A run of the tests
// takes a fixed sample. For a long one: FUZZ_SECONDS=60 FUZZ_SEED=7 NimbocoreTest --gtest_filter='Fuzz.*'

#include "Baselink/Files/Archive.h"
#include "Baselink/Files/ArchiveFile.h"
#include "Baselink/Files/IndexedFile.h"
#include "NimboCore/Ports/DeviceProxies.h"
#include "NimboCore/Ports/Lb2Frame.h"
#include "NimboCore/Settings/Test/Golden.h"
#include "NimboCore/Settings/Test/TestInstrument.h"

#include <random>

namespace {
using namespace NCF;

class Fuzz : public TestInstrumentC {
protected:
    static unsigned long Setting(const char* szName)
    {
        return std::getenv(szName) ? std::stoul(std::getenv(szName)) : 0;
    }

    void Repeat(unsigned long ulSample, const std::function<void()>& fnRound)
    {
        const auto oEnd = std::chrono::steady_clock::now() + std::chrono::seconds(Setting("FUZZ_SECONDS"));
        unsigned long ulRounds = 0;
        for (; !HasFailure() && (ulRounds < ulSample || std::chrono::steady_clock::now() < oEnd); ++ulRounds)
            fnRound();
        std::printf("%lu rounds\n", ulRounds);
    }

    std::size_t Below(std::size_t un) { return un == 0 ? 0 : m_oRandom() % un; }
    const GoldenRecordT& AnyRecord() { return GoldenRecords()[Below(GoldenRecords().size())]; }
    const std::string& Good(const char* szFile)
    {
        return m_mapGolden.contains(szFile) ? m_mapGolden[szFile] : m_mapGolden[szFile] = Golden(szFile);
    }

    // Empty stretches are rarely hit
    std::size_t AnyPlace(const std::string& str)
    {
        const std::size_t unAt = Below(str.size());
        return Below(8) == 0 ? unAt : std::min(str.find_first_not_of('\0', unAt) + Below(3), str.size());
    }

    std::string Spoil(std::string str)
    {
        static const std::string VALUES[] = {{0},
                                             {1},
                                             "\xFF",
                                             "\xFF\xFF",
                                             "\xFF\x7F",
                                             {0, 0, 0, '\x80'},
                                             "\xFF\xFF\xFF\x7F",
                                             "\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF",
                                             "\xFF\xFF\xFF\xFF\xFF\xFF\xEF\x7F",
                                             "\xF0\x7F",
                                             "\x3D\xD8",
                                             "\x9C\xAE",
                                             "\n",
                                             "[",
                                             "=",
                                             ",",
                                             ";",
                                             "99999999999999999999"};
        for (std::size_t unChanges = 1 + Below(4); unChanges > 0; --unChanges) {
            const std::size_t unAt = AnyPlace(str);
            const std::string& strValue = VALUES[Below(std::size(VALUES))];
            switch (Below(10)) {
            case 0:
                str.resize(unAt);
                break;
            case 1:
                str.erase(unAt, 1 + Below(16));
                break;
            case 2:
                str.insert(unAt, str.substr(Below(str.size()), Below(64)));
                break;
            case 3:
            case 4:
            case 5:
                str.replace(unAt, strValue.size(), strValue);
                break;
            default:
                str.replace(unAt, 1, 1, static_cast<char>(Below(Below(2) ? 256 : 16)));
            }
        }
        return str;
    }

    // Nothing lies behind it that a reader could use unnoticed
    static std::vector<char> Exactly(const std::string& str) { return {str.begin(), str.end()}; }

    std::mt19937_64 m_oRandom{Setting("FUZZ_SEED")};
    std::map<std::string, std::string> m_mapGolden;
};

TEST_F(Fuzz, RecordsAreReadWholeOrNotAtAll)
{
    Repeat(3000, [&] {
        const GoldenRecordT& o = AnyRecord();
        const auto poRecord = o.fnNew();
        const std::string strBefore = poRecord->toBytes();
        const std::vector<char> vecInput = Exactly(Spoil(Good(o.szFile)));
        const bool bRead = poRecord->fromBytes({vecInput.data(), vecInput.size()}) == RC_OK;
        const std::string strAfter = poRecord->toBytes();
        ASSERT_TRUE(bRead || strAfter == strBefore) << o.szFile;
        ASSERT_EQ(poRecord->fromBytes(strAfter), RC_OK) << o.szFile;
        ASSERT_EQ(poRecord->toBytes(), strAfter) << o.szFile;
    });
}

TEST_F(Fuzz, FilesKeepWhatWasReadOfThem)
{
    Repeat(1000, [&] {
        const std::vector<char> vecSet = Exactly(Spoil(Good("set.hex"))),
                                vecSettings = Exactly(Spoil(Good("settings.hex")));
        if (const auto ooSet = CDT::ParseIndexed({vecSet.data(), vecSet.size()})) {
            ASSERT_EQ(CDT::ParseIndexed(CDT::ToIndexedBytes(*ooSet)).value().mapRecords, ooSet->mapRecords);
        }
        const CPI::ArchiveRecordsT mapSettings = CPI::ParseArchive({vecSettings.data(), vecSettings.size()});
        ASSERT_EQ(CPI::ParseArchive(CPI::ToArchiveBytes(mapSettings)), mapSettings);
    });
}

TEST_F(Fuzz, SettingsAndDevicesAreReadSafely)
{
    std::filesystem::create_directories(Path(""));
    const CPI::ArchiveRecordT oGood = CPI::ParseArchive(Good("settings.hex")).at({10080, 1});
    Repeat(60, [&] {
        Save("system.afg", CPI::ToArchiveBytes({{{0, 1}, {1, Spoil(oGood.strValues)}}}));
        CPI::SystemArchiveC oArchive(0, 1);
        ASSERT_TRUE(oArchive.Load());
        std::wstring strText;
        long lNumber = 0;
        float fNumber = 0;
        for (int i = 0; i < 8; ++i)
            oArchive >> strText >> lNumber >> fNumber;

        Save("list.dev", Spoil(Good("list.dev")));
        for (const bool bAgain : {false, true}) {
            ITF::NimboDeviceProxyFactoryC oFactory;
            CDT::FIL::DeviceListC oList;
            CCF::ITF::DeviceProxyCollectionC oDevices;
            oDevices.setProxyFactory(&oFactory);
            ASSERT_EQ(oList.open(Path("list.dev")), RC_OK);
            oDevices.connect(&oList);
            const std::string strMessages = OAL::TakeMessages();
            ASSERT_TRUE(!bAgain || strMessages.empty()) << Load("list.dev");
        }
        std::filesystem::remove(Path("list.dev.damaged"));
    });
}

TEST_F(Fuzz, TheLinkFindsItsWayBack)
{
    using namespace NDV::LB2;
    Repeat(300, [&] {
        DecoderC oDecoder;
        oDecoder.Append(Spoil(Encode({COMMANDS, "1000\n"}) + Encode({APPLICATION, "\xB2\xB2 message"})));
        oDecoder.Append(std::string(4096, '\0') + Encode({CLOSING, "end"}));
        std::string strLast;
        while (const auto ooFrame = oDecoder.Next())
            strLast = ooFrame->strPayload;
        ASSERT_EQ(strLast, "end");
    });
}

// With right checks, so that the values reach the sensor.
TEST_F(Fuzz, TheInstrumentStartsAndMeasuresWithAnyValues)
{
    SetOption("HWOptionKBXHotshoe", true);
    Start();
    Stop();
    const std::string strStore = Load("../NvRam/caldata.icd");
    Repeat(10, [&] {
        CDT::IndexedContentT aoSets[2] = {{300, {{200, {0, 1}}}}, {300, {{200, {0, 1}}}}};
        for (const GoldenRecordT& o : GoldenRecords()) {
            const unsigned short unId = o.fnNew()->getId();
            aoSets[unId / 2000].mapRecords[unId % 2000] = Spoil(Good(o.szFile));
        }
        for (const unsigned short unId : {10, 11, 15, 111, 115, 121, 132})
            aoSets[1].mapRecords[unId] = Spoil(std::string("\0\1", 2) + std::string(300, '\1'));
        std::filesystem::remove_all(Path(""));
        std::filesystem::create_directories(Path(""));
        Save("system.ffg", CDT::ToIndexedBytes(aoSets[0]));
        Save("WMX6271.ffg", CDT::ToIndexedBytes(aoSets[1]));
        Save("../NvRam/caldata.icd", Spoil(strStore));
        Start();
        OAL::TakeMessages();
        std::filesystem::remove(Path("../NvRam/caldata.icd.damaged"));
        SEN::TmcI& oTmc = SEN::getSensor().getTmc();
        TMC::TMC_INTERFACE_MEASURMENT_DATA oData{};
        ASSERT_EQ(oTmc.getMeasurement(false, 0xFFFF, oData), RC_OK);
        const auto oSettings = Get<MeasurementConfigC>();
        ASSERT_EQ(oData.Edm.fReflectorHeight, oSettings.m_fReflectorHeight) << "the sensor does what the settings say";
        ASSERT_EQ(oData.Edm.eEDMMode, oSettings.m_eEDMMode);
        ASSERT_EQ(oData.Offset.dCrossVal, Get<OffsetConfigC>().GetOffsetRight());
        Stop();
    });
}
} // namespace
