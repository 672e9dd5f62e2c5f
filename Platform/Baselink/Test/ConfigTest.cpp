#include "Baselink/CommonRecords.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Sensor.h"
#include "Baselink/System.h"
#include "Baselink/Test/TestConfigurator.h"
#include "Toolbox/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace fs = std::filesystem;
using testing::ElementsAre;

namespace {
// What the record's fields do in the system.
std::vector<double> s_vecInForce;
RetCodeT s_rcSystem = RC_OK;

struct ItemT {
    short nValue = 7;
    void Fields(CCF::RecordStreamC& s) { s(nValue); }
};

class OffsetC : public CCF::UserConfigC<OffsetC> {
public:
    static constexpr unsigned short ID = 2250;
    static constexpr unsigned char VERSION = 2, OLDEST = 1;
    enum ModeT { Permanent, Once };

    double m_dOffset = 1;
    ModeT m_eMode = Permanent;
    std::wstring m_strName = L"first";
    std::vector<ItemT> m_vecItems;
    long m_lFurther = -5;

    void Fields(CCF::RecordStreamC& s)
    {
        auto unCount = static_cast<unsigned char>(m_vecItems.size());
        s(m_dOffset, m_eMode, m_strName, unCount).Slots(m_vecItems, unCount, 2);
        if (s.GetMinor() >= 2)
            s(m_lFurther);
    }

protected:
    RetCodeT checkDataConsistency(CCF::USR::CommonUserConfigSetC&) override
    {
        return m_dOffset < 100 ? RC_OK : CPI::RC_INVALID_VALUE;
    }
    RetCodeT activateInSystem(CCF::USR::CommonUserConfigSetC&) override
    {
        s_vecInForce.push_back(m_dOffset);
        return m_dOffset == 13 ? s_rcSystem : RC_OK;
    }
};

class UserSetC : public CCF::USR::CommonUserConfigSetC {
public:
    UserSetC() { addRecord(m_oOffset); }
    OffsetC m_oOffset;
};

struct ConfigTest : testing::Test {
    ConfigTest()
    {
        fs::remove_all(oFolder);
        CDT::FIL::PathMapC::setRoots(oFolder, oFolder / "Card");
        Restart();
        s_vecInForce.clear();
    }
    void Restart()
    {
        poConfigurator.reset();
        poConfigurator = std::make_unique<TestConfiguratorC<CCF::SYS::CommonSystemConfigSetC, UserSetC>>();
        ASSERT_EQ(poConfigurator->configure(), RC_OK);
    }
    static RetCodeT Activate(double dOffset, CCF::ConfigSetPtrT poSets = {})
    {
        OffsetC oOffset;
        oOffset.get(poSets);
        oOffset.m_dOffset = dOffset;
        return oOffset.activate(poSets);
    }
    static double GetOffset(CCF::ConfigSetPtrT poSets = {})
    {
        OffsetC oOffset;
        return oOffset.get(poSets) == RC_OK ? oOffset.m_dOffset : -1;
    }
    const fs::path oFolder = fs::absolute("sets") / testing::UnitTest::GetInstance()->current_test_info()->name();
    std::unique_ptr<TestConfiguratorC<CCF::SYS::CommonSystemConfigSetC, UserSetC>> poConfigurator;
};
} // namespace

TEST_F(ConfigTest, RecordsKeepTheirBytesAndReadOlderVersions)
{
    OffsetC oWritten;
    oWritten.m_eMode = OffsetC::Once;
    oWritten.m_vecItems = {{3}};
    oWritten.m_lFurther = -2;
    unsigned char aBytes[60];
    unsigned short unSize = 54;
    EXPECT_EQ(oWritten.serialize2Buffer(unSize, aBytes), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(unSize, 54);
    unSize = sizeof aBytes;
    ASSERT_EQ(oWritten.serialize2Buffer(unSize, aBytes), RC_OK);
    ASSERT_EQ(unSize, 2 + 8 + 4 + 32 + 1 + 2 * 2 + 4);
    EXPECT_THAT(std::vector(aBytes + 47, aBytes + 55), ElementsAre(3, 0, 7, 0, 0xFE, 0xFF, 0xFF, 0xFF));

    OffsetC oRead;
    oRead.m_lFurther = 9;
    aBytes[1] = 1;
    ASSERT_EQ(oRead.deserializeFromBuffer(51, aBytes), RC_OK);
    EXPECT_EQ(oRead.m_eMode, OffsetC::Once);
    EXPECT_EQ(oRead.m_strName, L"first");
    EXPECT_EQ(oRead.m_lFurther, 9); // not in the older version
    ASSERT_EQ(oRead.m_vecItems.size(), 1u);
    EXPECT_EQ(oRead.m_vecItems[0].nValue, 3);

    oRead.m_dOffset = 5;
    aBytes[1] = 3;
    EXPECT_EQ(oRead.deserializeFromBuffer(55, aBytes), CPI::RC_FAILED);
    aBytes[1] = 2;
    EXPECT_EQ(oRead.deserializeFromBuffer(54, aBytes), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(oRead.m_dOffset, 5);
    aBytes[46] = 3; // more items than there is room for
    EXPECT_EQ(oRead.deserializeFromBuffer(55, aBytes), RC_OK);
    EXPECT_EQ(oRead.m_vecItems.size(), 2u);
    oRead.m_vecItems.resize(3);
    EXPECT_EQ(oRead.serialize2Buffer(unSize, aBytes), CPI::RC_TOO_MANY);
}

TEST_F(ConfigTest, ActivationReachesSystemSetFileAndObservers)
{
    std::vector<unsigned short> vecEvents;
    OBS::ObserverC oObserver([&](unsigned short unEvent, unsigned long) { vecEvents.push_back(unEvent); });
    oObserver.Attach(poConfigurator->getNewConfigSubject());
    EXPECT_EQ(Activate(2), RC_OK);
    EXPECT_EQ(Activate(200), CPI::RC_INVALID_VALUE);
    EXPECT_THAT(s_vecInForce, ElementsAre(2));
    EXPECT_THAT(vecEvents, ElementsAre(2250));
    Restart(); // as after a kill: nothing was saved at the end
    EXPECT_EQ(GetOffset(), 2);
}

TEST_F(ConfigTest, FailedActivationIsUndone)
{
    struct {
        RetCodeT rcSystem;
        bool bRestore;
        RetCodeT rcExpected;
        std::vector<double> vecInForce;
        double dKept;
    } const aCases[] = {
        {CPI::RC_TIME_OUT, true, CPI::RC_TIME_OUT, {13, 1}, 1},
        {CPI::RC_TIME_OUT, false, CPI::RC_NOT_UNDONE, {13}, 1},
        {CPI::RC_SYNC_FAILED, true, CPI::RC_NOT_UNDONE, {13}, 1},
        {CPI::RC_NOT_AVAILABLE, true, RC_OK, {13}, 13},
    };
    for (const auto& oCase : aCases) {
        s_vecInForce.clear();
        s_rcSystem = oCase.rcSystem;
        OffsetC oOffset;
        oOffset.m_dOffset = 13;
        oOffset.setRestoreMasterFlag(oCase.bRestore);
        EXPECT_EQ(oOffset.activate(), oCase.rcExpected);
        EXPECT_EQ(s_vecInForce, oCase.vecInForce);
        EXPECT_EQ(GetOffset(), oCase.dKept);
    }
    s_rcSystem = RC_OK;
}

TEST_F(ConfigTest, DetachedSetsOnlyStore)
{
    CCF::ConfigSetPtrT poSets;
    poConfigurator->createConfigSetProxy(poSets);
    EXPECT_EQ(Activate(4, poSets), RC_OK);
    EXPECT_EQ(GetOffset(poSets), 4);
    EXPECT_EQ(GetOffset(), 1);
    EXPECT_TRUE(s_vecInForce.empty());
    CCF::ConfigBaseC* poMaster = poConfigurator->m_oUser.getRecord(OffsetC::ID);
    ASSERT_EQ(poMaster, &poConfigurator->m_oUser.m_oOffset);
    EXPECT_EQ(poConfigurator->m_oUser.m_oOffset.activate(), RC_OK);

    poConfigurator.reset();
    OffsetC oOffset;
    EXPECT_EQ(oOffset.get(), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(oOffset.activate(), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(oOffset.checkConsistency(), CPI::RC_FAILED);
}

TEST_F(ConfigTest, UserSetsComeAndGo)
{
    CCF::CommonConfiguratorC& o = *poConfigurator;
    const std::wstring strFirst = o.getActiveUserConfigSet();
    Activate(2);
    EXPECT_EQ(o.createUserConfigSet(L"Road/1", strFirst), RC_OK);
    EXPECT_EQ(o.createUserConfigSet(L"ROAD/1", strFirst), CPI::RC_NO_ACTION);
    EXPECT_EQ(o.createUserConfigSet(L"New", L""), RC_OK);
    EXPECT_THAT(o.getUserConfigSets(), ElementsAre(L"New", L"Road/1", strFirst));

    EXPECT_EQ(o.activateUserConfigSet(L"new"), RC_OK);
    EXPECT_EQ(GetOffset(), 1);
    EXPECT_EQ(o.activateUserConfigSet(L"missing"), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(o.getActiveUserConfigSet(), L"New");
    Activate(3);
    EXPECT_EQ(o.activateUserConfigSet(L"road/1"), RC_OK);
    EXPECT_EQ(GetOffset(), 2);
    Restart();
    EXPECT_EQ(poConfigurator->getActiveUserConfigSet(), L"Road/1");
    EXPECT_EQ(poConfigurator->removeUserConfigSet(L"Road/1"), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(poConfigurator->removeUserConfigSet(L"New"), RC_OK);
    EXPECT_EQ(poConfigurator->removeUserConfigSet(L"New"), CPI::RC_NOT_AVAILABLE);

    EXPECT_EQ(poConfigurator->m_oUser.activateInitialConfiguration(), RC_OK);
    EXPECT_EQ(GetOffset(), 1);
    EXPECT_EQ(poConfigurator->getActiveUserConfigSet(), L"Road/1");
}

TEST_F(ConfigTest, DevicesStayOnTheirPorts)
{
    poConfigurator->m_oPorts.createPortController();
    const CCF::ITF::DevicePtrT poDevice = poConfigurator->m_oPorts.getDeviceCollection().findByName(L"RS232");
    ASSERT_TRUE(poDevice);
    CCF::PortDeviceConfigC oConfig;
    ASSERT_EQ(oConfig.setDeviceActiveOnPort(poDevice, 1), RC_OK);
    ASSERT_EQ(oConfig.activate(), RC_OK);
    Restart();
    CCF::PortDeviceConfigC oKept;
    ASSERT_EQ(oKept.get(), RC_OK);
    ASSERT_TRUE(oKept.getDeviceOnPort(1));
    EXPECT_EQ(oKept.getDeviceOnPort(1)->getName(), L"RS232");
    EXPECT_FALSE(oKept.getDeviceOnPort(0));
}

TEST_F(ConfigTest, DamagedSetsAreSetAside)
{
    const std::string strFile = poConfigurator->m_oUser.getFile();
    Activate(2);
    BSS::BIO::SaveFile(strFile, "not a set");
    BSS::BIO::SaveFile(poConfigurator->m_oSystem.getFile(), "");
    Restart();
    EXPECT_EQ(GetOffset(), 1);
    EXPECT_TRUE(fs::exists(strFile + ".damaged"));
    EXPECT_THAT(OAL::TakeMessages(), testing::HasSubstr(strFile));
    EXPECT_EQ(Activate(5), RC_OK);
    Restart();
    EXPECT_EQ(GetOffset(), 5);
}

TEST_F(ConfigTest, ArchivesReadWhatFits)
{
    enum KindT { Other = 3 };
    CPI::ConfigSetArchiveC oWritten(10024, 0, 6);
    oWritten << short(-3) << 4000000000ul << Other << true << 1.5f << L"Größe" << -7l << 'x';
    ASSERT_TRUE(oWritten.Store());

    CPI::ConfigSetArchiveC oRead(10024, 0);
    ASSERT_TRUE(oRead.Load());
    EXPECT_EQ(oRead.GetVersionNumber(), 6u);
    long lFirst = 0;
    unsigned long ulSecond = 0;
    KindT eKind{};
    bool bFlag = false;
    double dValue = 0;
    wchar_t szText[4];
    oRead >> lFirst >> ulSecond >> eKind >> bFlag >> dValue;
    EXPECT_TRUE(oRead.ReadText(szText, 4));
    EXPECT_TRUE(oRead.IsGood());
    EXPECT_EQ(lFirst, -3);
    EXPECT_EQ(ulSecond, 4000000000ul);
    EXPECT_EQ(eKind, Other);
    EXPECT_TRUE(bFlag);
    EXPECT_EQ(dValue, 1.5);
    EXPECT_STREQ(szText, L"Grö");

    unsigned char ucSmall = 9;
    std::wstring strText = L"kept";
    oRead >> ucSmall; // −7 does not fit
    EXPECT_FALSE(oRead.IsGood());
    oRead >> strText;
    EXPECT_EQ(ucSmall, 9);
    EXPECT_EQ(strText, L"kept");
    int nSeventh = 0;
    char cLast = 0, cNone = '-';
    oRead >> nSeventh >> cLast >> cNone;
    EXPECT_EQ(nSeventh, -7);
    EXPECT_EQ(cLast, 'x');
    EXPECT_EQ(cNone, '-');

    EXPECT_FALSE(CPI::ConfigSetArchiveC(10024, 1).Load());
    EXPECT_FALSE((oWritten << (1ul << 40)).Store());
}

TEST_F(ConfigTest, ArchiveFilesKeepTheirFormatAndOtherRecords)
{
    const std::string strFile = (oFolder / "System/Config/system.afg").string();
    fs::remove(strFile);
    ASSERT_TRUE((CPI::SystemArchiveC(1, 2, 3) << short(5)).Store());
    std::string strBytes;
    BSS::BIO::LoadFile(strFile, strBytes);
    EXPECT_EQ(strBytes, std::string("\x9C\xAE\1\0\0\0\2\0\0\0\x17\0\3\0\0\0\xE3\xFF\6\5\0\xF5\xFF", 23));

    ASSERT_TRUE((CPI::SystemArchiveC(1, 1) << 1).Store());
    BSS::BIO::LoadFile(strFile, strBytes);
    BSS::BIO::SaveFile(strFile, "damage" + strBytes + strBytes.substr(0, 12));
    ASSERT_TRUE((CPI::SystemArchiveC(1, 1) << 2).Store());
    short nValue = 0;
    CPI::SystemArchiveC oOther(1, 2);
    EXPECT_TRUE(oOther.Load() && (oOther >> nValue).IsGood());
    EXPECT_EQ(nValue, 5);
}

TEST_F(ConfigTest, ArchivesBelongToTheirSet)
{
    const auto Store = [](const wchar_t* szSet, int iValue) {
        CPI::ConfigSetArchiveC o(10080, 1);
        return o.SetConfigSetName(szSet) && (o << iValue).Store();
    };
    const auto Load = [](const wchar_t* szSet) {
        CPI::ConfigSetArchiveC o(10080, 1);
        int iValue = 0;
        return o.SetConfigSetName(szSet) && o.Load() ? (o >> iValue, iValue) : -1;
    };
    CCF::CommonConfiguratorC& o = *poConfigurator;
    const std::wstring strActive = o.getActiveUserConfigSet();
    EXPECT_TRUE(Store(L"", 1));
    EXPECT_FALSE(Store(L"Other", 2));
    o.createUserConfigSet(L"Other", strActive);
    EXPECT_EQ(Load(L"Other"), 1);
    EXPECT_TRUE(Store(L"Other", 2));
    EXPECT_EQ(Load(strActive.c_str()), 1);

    EXPECT_EQ(o.createCopyOfArchiveFile(L"Other"), RC_OK);
    EXPECT_TRUE(Store(L"Other", 3));
    EXPECT_EQ(o.discardCopyOfArchiveFile(L"Other"), RC_OK);
    EXPECT_EQ(Load(L"Other"), 2);
    EXPECT_EQ(o.createCopyOfArchiveFile(L"Other"), RC_OK);
    EXPECT_TRUE(Store(L"Other", 4));
    EXPECT_EQ(o.replaceOrigWithCopyOfArchiveFile(L"Other"), RC_OK);
    EXPECT_EQ(Load(L"Other"), 4);

    CPI::TemporaryArchiveC oTemporary(10035, 3);
    EXPECT_TRUE((oTemporary << 1).Store() && oTemporary.Load());
    Restart();
    EXPECT_FALSE(oTemporary.Load());
}

TEST_F(ConfigTest, SetsAreTransferredAsOneFile)
{
    using namespace CPI;
    const std::wstring strActive = poConfigurator->getActiveUserConfigSet();
    Activate(2);
    (ConfigSetArchiveC(10080, 1) << 5).Store();
    const auto vecSets = TransferListC::CreateConfigList(deviceSystemMemory);
    ASSERT_EQ(vecSets.size(), 1u);
    EXPECT_EQ(vecSets[0].GetName(), strActive);
    ASSERT_EQ(TransferConfigObject(vecSets[0], devicePcCard, false, false), RC_OK);
    EXPECT_EQ(TransferConfigObject(vecSets[0], devicePcCard, false, false), RC_NO_ACTION);

    Activate(3);
    const auto vecFiles = TransferListC::CreateConfigList(devicePcCard);
    ASSERT_EQ(vecFiles.size(), 1u);
    EXPECT_EQ(TransferConfigObject(vecFiles[0], deviceSystemMemory, false, false), RC_NO_ACTION);
    EXPECT_EQ(GetOffset(), 3);
    EXPECT_EQ(TransferConfigObject(vecFiles[0], deviceSystemMemory, true, false), RC_OK);
    EXPECT_EQ(GetOffset(), 2); // it was the active one

    std::string strFolder;
    Sensor()->GetPath(devicePcCard, ftConfigSet, strFolder);
    BSS::BIO::SaveFile(strFolder + "odd.ffg", "x");
    ZipArchive({strFolder + "odd.ffg"}, strFolder + "odd.xfg");
    const TransferObjectC oOdd(devicePcCard, 0, L"odd.xfg");
    EXPECT_EQ(TransferConfigObject(oOdd, deviceSystemMemory, true, true), RC_IVVERSION);
    EXPECT_EQ(poConfigurator->getActiveUserConfigSet(), strActive);
}
