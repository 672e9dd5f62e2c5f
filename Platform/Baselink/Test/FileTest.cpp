#include "Baselink/Files/File.h"

#include "Baselink/Debug.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Baselink/Sensor.h"
#include "Baselink/System.h"
#include "Baselink/Time.h"

#include <csignal>
#include <cstdlib>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {
// An empty folder of its own for each test.
struct FolderTest : testing::Test {
    FolderTest()
    {
        fs::remove_all(oFolder);
        fs::create_directories(oFolder);
    }
    static std::string Load(const fs::path& oFile)
    {
        std::string str;
        EXPECT_TRUE(BSS::BIO::LoadFile(oFile, str)) << oFile;
        return str;
    }
    const fs::path oFolder = fs::absolute("files") / testing::UnitTest::GetInstance()->current_test_info()->name();
};
struct Files : FolderTest {};

struct Settings : FolderTest {
    Settings() { oStore.SetFile(oFile); }
    const fs::path oFile = oFolder / "deeper" / "settings.ini";
    BSS::UTI::RegistryC& oStore = BSS::UTI::RegistryC::Instance();
};
} // namespace

TEST_F(Settings, AreKeptAndReadAgainWhenAnotherInstanceWrites)
{
    EXPECT_FALSE(oStore.Has("Settings", "fHzAngle"));
    EXPECT_TRUE(oStore.SetDouble("Settings", "fHzAngle", 0.5));
    EXPECT_TRUE(oStore.SetDword("Configuration", "SensorType", 60));
    EXPECT_EQ(Load(oFile), "[Software\\Korvel Vantaro\\WMX6271 Simulator\\Settings]\nfHzAngle=0.500000\n"
                           "[Software\\Korvel Vantaro\\WMX6271 Simulator\\Configuration]\nSensorType=60\n");

    BSS::BIO::SaveFile(oFile, "; by hand\r\n[Software\\Korvel Vantaro\\WMX6271 Simulator\\Settings]\r\n"
                              " fHzAngle = 1.25 \r\nfVAngle=oops\r\n");
    EXPECT_EQ(oStore.GetDouble("Settings", "fHzAngle"), 1.25);
    EXPECT_EQ(oStore.GetDouble("Settings", "fVAngle", 1.5), 1.5);
    EXPECT_EQ(oStore.GetDword("Configuration", "SensorType", 7), 7u);
    EXPECT_EQ(OAL::TakeMessages(), "");

    const BSS::UTI::RegistryC::ValueT aDefaults[] = {{"Settings", "fHzAngle", "0"}, {"Settings", "bDistValid", "1"}};
    EXPECT_TRUE(oStore.SetMissing(aDefaults));
    EXPECT_EQ(oStore.GetDword("Settings", "bDistValid"), 1u);
    EXPECT_FALSE(oStore.SetString("Settings", "SensorType", "two\nlines"));
    EXPECT_FALSE(oStore.SetDouble("Settings", "fHzAngle", NAN));
    EXPECT_EQ(oStore.GetDouble("Settings", "fHzAngle"), 1.25);
}

TEST_F(Settings, KeepAnAngleToTheLastDigitThatMatters)
{
    EXPECT_TRUE(oStore.SetDouble("Settings", "fVAngle", 1.5707963267949));
    EXPECT_NEAR(oStore.GetDouble("Settings", "fVAngle"), 1.5707963267949, 1e-12);
}

TEST_F(Settings, DamagedFileIsSetAsideAndDefaultsServe)
{
    fs::create_directories(oFile.parent_path());
    for (const char* szDamage : {"[Settings]\nfHzAn", "fHzAngle=1\n",
                                 "\x7F"
                                 "ELF\xFF\xFE",
                                 "[a]\nb=\x01\n", ""})
    {
        SCOPED_TRACE(szDamage);
        BSS::BIO::SaveFile(oFile, szDamage);
        EXPECT_EQ(oStore.GetDword("Configuration", "SensorType", 60), 60u);
        EXPECT_FALSE(fs::exists(oFile));
        EXPECT_THAT(OAL::TakeMessages(), HasSubstr("settings.ini.damaged"));
        EXPECT_EQ(OAL::TakeMessages(), "");
    }
    EXPECT_EQ(Load(oFile.string() + ".damaged"), "[Settings]\nfHzAn");
    EXPECT_TRUE(fs::exists(oFile.string() + ".damaged-4"));
    EXPECT_TRUE(oStore.SetDword("Configuration", "SensorType", 61));
    EXPECT_EQ(oStore.GetDword("Configuration", "SensorType"), 61u);
}

TEST_F(Settings, AKilledProgramLeavesTheOldOrTheNewValues)
{
    unsigned long ulLast = 0;
    for (int i = 0; i < 20; ++i) {
        const pid_t iWriter = ::fork();
        if (iWriter == 0) {
            for (unsigned long ul = ulLast + 1;; ++ul)
                oStore.SetDword("Settings", "Count", ul);
        }
        for (int iWait = 0; iWait < 30000 && !fs::exists(oFile); ++iWait)
            ::usleep(1000);
        ::usleep(static_cast<useconds_t>(10000 + 1370 * i));
        ::kill(iWriter, SIGKILL);
        ::waitpid(iWriter, nullptr, 0);
        const unsigned long ulCount = oStore.GetDword("Settings", "Count");
        EXPECT_GE(ulCount, ulLast);
        ulLast = ulCount;
    }
    EXPECT_GT(ulLast, 0u);
    EXPECT_EQ(OAL::TakeMessages(), "");
    EXPECT_TRUE(oStore.SetDword("Settings", "Count", 0));
}

TEST_F(Files, AReaderMeetsTheOldOrTheNewFileWhoeverWrites)
{
    const fs::path oFile = oFolder / "file";
    const auto MakeText = [](char c) { return std::string(200000, c); };
    ASSERT_TRUE(BSS::BIO::SaveFile(oFile, MakeText('0')));
    std::vector<std::thread> vecWriters;
    for (const char c : {'1', '2', '3'}) {
        vecWriters.emplace_back([&, c] {
            for (int i = 0; i < 20; ++i)
                EXPECT_TRUE(BSS::BIO::SaveFile(oFile, MakeText(c)));
        });
    }
    for (int i = 0; i < 200; ++i) {
        const std::string str = Load(oFile);
        ASSERT_EQ(str, MakeText(str.at(0)));
    }
    for (std::thread& oWriter : vecWriters)
        oWriter.join();
    EXPECT_FALSE(fs::exists(oFolder / "file.new"));
    EXPECT_FALSE(BSS::BIO::SaveFile(oFolder / "missing" / "file", ""));
}

TEST_F(Files, IndexedFileKeepsTheRecordsOfAllWriters)
{
    const fs::path oFile = oFolder / "set.ffg";
    const auto Add = [](CDT::SimpleIndexedFileC& o, unsigned short unId, std::string str) {
        return o.add(unId, static_cast<unsigned short>(str.size()), reinterpret_cast<const unsigned char*>(str.data()));
    };
    const auto Read = [&](unsigned short unId) {
        CDT::SimpleIndexedFileC o(oFile);
        EXPECT_EQ(o.open(), RC_OK);
        unsigned char aBuffer[8];
        unsigned short unSize = sizeof aBuffer;
        const RetCodeT rc = o.read(unId, unSize, aBuffer);
        return rc == RC_OK ? std::string(aBuffer, aBuffer + unSize) : "code " + std::to_string(rc);
    };
    {
        CDT::SimpleIndexedFileC a(oFile), b(oFile);
        EXPECT_EQ(a.open(), CPI::RC_NOT_AVAILABLE);
        a.create(300);
        b.create(300);
        EXPECT_EQ(Add(a, 200, {'\0', '\1'}), RC_OK);
        EXPECT_EQ(Add(b, 210, "old"), RC_OK);
        EXPECT_EQ(Add(b, 300, "x"), CPI::RC_TOO_MANY);
    }
    // slots, table, then the record: marker, length, id, data, and the sum of id and data with the check is 0
    const std::string strBytes = Load(oFile);
    EXPECT_EQ(strBytes.substr(0, 3), std::string("\x2C\x01\x00", 3));
    EXPECT_EQ(strBytes.substr(1206, 10), std::string("\x9C\xAE\x02\x00\xC8\x00\x00\x01\x37\xFF", 10));
    {
        CDT::SimpleIndexedFileC o(oFile);
        o.open();
        Add(o, 210, "newer");
    }
    EXPECT_EQ(Read(200), std::string("\0\1", 2));
    EXPECT_EQ(Read(210), "newer");
    EXPECT_EQ(Read(211), "code " + std::to_string(CPI::RC_NOT_AVAILABLE));

    std::string strDamaged = Load(oFile);
    strDamaged.back() ^= 1;
    BSS::BIO::SaveFile(oFile, strDamaged);
    EXPECT_EQ(Read(210), "code " + std::to_string(CPI::RC_NOT_AVAILABLE));
    EXPECT_EQ(Read(200), std::string("\0\1", 2));
    BSS::BIO::SaveFile(oFile, strDamaged.substr(0, 1000));
    EXPECT_EQ(CDT::SimpleIndexedFileC(oFile).open(), CPI::RC_FAILED);
}

TEST_F(Files, AreFoundByPattern)
{
    for (const char* sz : {"b.DXF", "A.dxf", "._A.dxf", "a.dxf.bak", "c.xml", "Übung.dxf"})
        BSS::BIO::SaveFile(oFolder / sz, "12345");
    fs::create_directory(oFolder / "d.dxf");
    const auto Find = [&](const char* szPattern) {
        std::wstring strNames;
        CPI::FileIteratorC oIterator;
        CPI::FileInfoC oInfo;
        for (RetCodeT rc = oIterator.FindFirst(oFolder / szPattern, oInfo); rc == RC_OK; rc = oIterator.FindNext(oInfo))
            strNames += oInfo.GetName() + (oInfo.IsDirectory() ? L"/ " : L" ");
        return strNames;
    };
    EXPECT_EQ(Find("*.dxf"), L"A.dxf b.DXF d.dxf/ Übung.dxf ");
    EXPECT_EQ(Find("?.X*l"), L"c.xml ");
    EXPECT_EQ(Find("c.xml"), L"c.xml ");
    EXPECT_EQ(Find("x.xml"), L"");
    EXPECT_EQ(Find("*.*.*"), L"a.dxf.bak ");

    CPI::FileInfoC oInfo;
    ASSERT_EQ(CPI::FileIteratorC().FindFirst(oFolder / "c.xml", oInfo), RC_OK);
    CPI::ModjulC oNow;
    oNow.SetFromLocalTime();
    EXPECT_EQ(oInfo.GetSize(), 5u);
    EXPECT_NEAR(oInfo.GetModificationTime(), oNow.GetMjd(), 0.01);
}

TEST_F(Files, ArchivesUnpackOnlyIntoTheirFolder)
{
    BSS::BIO::SaveFile(oFolder / "a.txt", "first");
    BSS::BIO::SaveFile(oFolder / "b.txt", "");
    const fs::path oArchive = oFolder / "both.zip", oTarget = oFolder / "out" / "in";
    EXPECT_EQ(CPI::ZipArchive({oFolder / "none"}, oArchive), CPI::RC_NOT_AVAILABLE);
    ASSERT_EQ(CPI::ZipArchive({oFolder / "a.txt", oFolder / "b.txt"}, oArchive), RC_OK);
    ASSERT_EQ(CPI::UnZipArchive(oArchive, oTarget), RC_OK);
    EXPECT_EQ(Load(oTarget / "a.txt"), "first");
    EXPECT_EQ(Load(oTarget / "b.txt"), "");

    const std::string strLong(200000, 'x');
    BSS::BIO::SaveFile(oFolder / "long", strLong);
    EXPECT_EQ(CPI::Sensor()->CopyFile(oFolder / "long", oFolder / "a.txt"), RC_OK);
    EXPECT_EQ(CPI::ZipArchive({oFolder / "a.txt"}, oArchive), RC_OK);
    EXPECT_EQ(CPI::UnZipArchive(oArchive, oTarget), RC_OK);
    EXPECT_EQ(Load(oTarget / "a.txt"), strLong);
    EXPECT_EQ(CPI::Sensor()->CopyFile(oFolder, oFolder / "a.txt"), CPI::RC_NOT_AVAILABLE);

    // names are neither packed nor checked, so a harmful one can be put in by hand
    std::string strArchive = Load(oArchive);
    for (std::size_t un = 0; (un = strArchive.find("a.txt", un)) != strArchive.npos;)
        strArchive.replace(un, 5, "../xx");
    BSS::BIO::SaveFile(oArchive, strArchive);
    fs::remove_all(oTarget);
    EXPECT_EQ(CPI::UnZipArchive(oArchive, oTarget), CPI::RC_INVALID_VALUE);
    EXPECT_TRUE(fs::is_empty(oTarget));
    EXPECT_FALSE(fs::exists(oFolder / "out" / "xx"));
    BSS::BIO::SaveFile(oArchive, "no archive");
    EXPECT_EQ(CPI::UnZipArchive(oArchive, oTarget), CPI::RC_FAILED);
    EXPECT_EQ(CPI::UnZipArchive(oFolder / "none", oTarget), CPI::RC_NOT_AVAILABLE);
}

TEST_F(Files, FoldersFollowTheRootsAndTheCard)
{
    CDT::FIL::PathMapC::setRoots(oFolder / "device", oFolder / "card");
    std::string strPath;
    EXPECT_TRUE(CDT::FIL::PathMapC::getPath(0, CPI::ftPointRelatedDB, strPath));
    EXPECT_EQ(strPath, (oFolder / "device/Internal/Job/").string());
    EXPECT_TRUE(fs::is_directory(strPath));
    EXPECT_FALSE(CDT::FIL::PathMapC::getPath(0, 99, strPath));
    EXPECT_EQ(strPath, "");

    auto& oInstrument = BSS::HAL::SimulationC::Instance();
    BSS::HAL::HardwareControllerC oHardware;
    std::vector<unsigned long> vecEvents;
    OBS::ObserverC oObserver([&](unsigned short unMemory, unsigned long ulInserted) {
        vecEvents.insert(vecEvents.end(), {unMemory, ulInserted});
    });
    oObserver.Attach(oHardware.getMemDeviceController().getSubject());
    oInstrument.InsertCard(false);
    EXPECT_FALSE(CDT::FIL::PathMapC::getPath(1, CPI::ftUserAscii, strPath));
    EXPECT_EQ(oHardware.getMemDeviceController().getFreeSpace(1), 0u);
    oInstrument.InsertCard(true);
    EXPECT_TRUE(CDT::FIL::PathMapC::getPath(1, CPI::ftUserAscii, strPath));
    EXPECT_GT(oHardware.getMemDeviceController().getFreeSpace(1), 0u);
    EXPECT_EQ(vecEvents, (std::vector<unsigned long>{1, 0, 1, 1}));
}

TEST_F(Files, NonVolatileMemoryAndLogChannels)
{
    CDT::FIL::PathMapC::setRoots(oFolder, oFolder / "card");
    BSS::HAL::NvRamFileC a("../memory", 4), b("memory", 4);
    unsigned char aBytes[4] = {};
    EXPECT_EQ(a.write(1, "xy", 2), RC_OK);
    EXPECT_EQ(b.read(0, aBytes, 4), RC_OK);
    EXPECT_THAT(aBytes, testing::ElementsAre(0xFF, 'x', 'y', 0xFF));
    EXPECT_EQ(b.read(3, aBytes, 2), CPI::RC_INVALID_VALUE);

    BSS::DBG::DbgLogFileC oFirst("Corba"), oSecond("any", "/ata1a/dbg/Corba.log");
    oFirst.logPrintf("call %d\n", 1);
    oSecond.logPrintf("call %s", "2");
    EXPECT_THAT(Load(oFolder / "System/Debug/Corba.log"),
                testing::MatchesRegex("[-0-9]* [0-9:.]* call 1\n.* call 2\n"));
}

TEST(Time, DatesAndTimeBases)
{
    ::setenv("TZ", "Europe/Berlin", 1);
    ::tzset();
    BSS::TIM::YmdhmsC oDate;
    oDate.m_unYear = 2024;
    oDate.m_ucMonth = 7;
    oDate.m_ucDay = 1;
    oDate.m_ucHour = 1;
    BSS::TIM::ModJulC oTime;
    oTime.setFromYmdhms(oDate);
    EXPECT_NEAR(oTime.m_dMjd, 60492 + 1 / 24.0, 1e-9);
    ASSERT_TRUE(oTime.toTimeBase(BSS::TIM::TIMEBASE_UTC)); // two hours behind in summer
    EXPECT_EQ(oTime.getYmdhms().m_ucMonth, 6);
    EXPECT_EQ(oTime.getYmdhms().m_ucDay, 30);
    EXPECT_EQ(oTime.getYmdhms().m_ucHour, 23);

    const BSS::TIM::GpsTimeC oGps(oTime); // Sunday 2024-06-30 begins week 2321
    EXPECT_EQ(oGps.getWeek(), 2321);
    EXPECT_NEAR(oGps.getSeconds(), 23 * 3600 + 18, 1e-3);

    oTime.m_dMjd = 60492 - 0.001 / 86400; // shown with hundredths: the next day
    EXPECT_EQ(oTime.getYmdhms().m_ucDay, 1);
    EXPECT_EQ(oTime.getYmdhms().m_ucHour, 0);

    ASSERT_EQ(oDate.makeToCurrentTime(), RC_OK);
    oTime.setFromLocalTime();
    EXPECT_NEAR(oTime.m_dMjd, 60492 + 1 / 24.0, 1e-3);
    oDate.m_ucDay = 32;
    EXPECT_EQ(oDate.makeToCurrentTime(), CPI::RC_INVALID_VALUE);
    BSS::TIM::ResetClock();
    oTime.setFromLocalTime();
    EXPECT_GT(oTime.m_dMjd, 60493);
}
