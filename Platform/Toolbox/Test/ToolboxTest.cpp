#include "Toolbox/Toolbox.h"

#include "Toolbox/Ids.h"
#include "Toolbox/Thrown.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <thread>

using namespace UTL;

namespace {
class SinkC : public LogSinkI {
public:
    using LogSinkI::LogSinkI;
    void Write(const char*, long, unsigned long, const char* szMessage) override
    {
        m_strText += szMessage;
        UTL_LOG(LL_DEBUG, "a sink that logs is not heard\n");
    }
    std::string m_strText;
};

// A thread with a request queue, as the screens have one.
struct QueueTest : testing::Test {
    std::shared_ptr<RequestQueueC> poQueue = std::make_shared<RequestQueueC>();
    QueueScopeC oScope{poQueue};
    std::vector<int> vecHeard;
    auto Hear(int nWho)
    {
        return [this, nWho](unsigned short unEvent, unsigned long) { vecHeard.push_back(nWho + unEvent); };
    }
};
} // namespace

TEST_F(QueueTest, HandlersRunAfterNotifyInOrderOfAttaching)
{
    OBS::SubjectC oSubject;
    OBS::ObserverC oFirst(Hear(10)), oSecond(Hear(20)), oImmediate(Hear(30), OBS::UM_IMMEDIATE);
    for (auto* poObserver : {&oFirst, &oSecond, &oImmediate})
        poObserver->Attach(oSubject);
    oSubject.Notify(1);
    EXPECT_EQ(vecHeard, std::vector({31}));
    oSubject.NotifySync(2);
    EXPECT_EQ(vecHeard, std::vector({31, 12, 22, 32}));
    poQueue->RunPending();
    EXPECT_EQ(vecHeard, std::vector({31, 12, 22, 32, 11, 21}));
}

TEST_F(QueueTest, DetachDropsWhatIsQueued)
{
    OBS::SubjectC oSubject, oOther;
    OBS::ObserverC oObserver(Hear(0));
    oObserver.Attach(oSubject);
    oSubject.Notify(1);
    oObserver.Attach(oOther);
    oOther.Notify(2);
    oSubject.Notify(3);
    poQueue->RunPending();
    EXPECT_EQ(vecHeard, std::vector({2}));
    EXPECT_FALSE(oSubject.HasObservers());
}

TEST_F(QueueTest, LastWordOfASubjectIsHeard)
{
    OBS::MultipleObserverC oObserver(Hear(0));
    OBS::SubjectC oOther;
    {
        OBS::SubjectC oSubject;
        oObserver.Attach(oSubject);
        oSubject.Notify(7);
    }
    EXPECT_FALSE(oObserver.IsAttached());
    oObserver.Attach(oOther);
    poQueue->RunPending();
    EXPECT_EQ(vecHeard, std::vector({7}));
}

TEST_F(QueueTest, HandlerMayDestroyObserversAndSubject)
{
    auto poSubject = std::make_unique<OBS::SubjectC>();
    std::unique_ptr<OBS::ObserverC> poSelf, poNext;
    poSelf = std::make_unique<OBS::ObserverC>([&](unsigned short, unsigned long) {
        vecHeard.push_back(1);
        poNext.reset();
        poSelf.reset();
        poSubject.reset();
    });
    poNext = std::make_unique<OBS::ObserverC>(Hear(2));
    poSelf->Attach(*poSubject);
    poNext->Attach(*poSubject);
    poSubject->NotifySync();
    EXPECT_EQ(vecHeard, std::vector({1}));
}

TEST_F(QueueTest, ExceptionOfAHandlerIsLoggedAndTheNextServed)
{
    SinkC oSink;
    LogManagementC::AddSink(&oSink);
    OBS::SubjectC oSubject;
    OBS::ObserverC oBad([](unsigned short, unsigned long) { throw std::runtime_error("no prism"); }), oGood(Hear(0));
    oBad.Attach(oSubject);
    oGood.Attach(oSubject);
    oSubject.NotifySync(5);
    EXPECT_EQ(vecHeard, std::vector({5}));
    EXPECT_EQ(oSink.m_strText, "A handler has thrown: no prism\n");
    EXPECT_EQ(TakeThrown(), "no prism");
}

TEST_F(QueueTest, RefusedObserverIsNotEntered)
{
    struct ClosedC : OBS::SubjectC {
        bool OnAttach() override { return false; }
    } oClosed;
    OBS::ObserverC oObserver(Hear(0));
    EXPECT_FALSE(oObserver.Attach(oClosed));
    EXPECT_FALSE(oObserver.Attach(nullptr));
    EXPECT_FALSE(oObserver.IsAttached());
}

TEST_F(QueueTest, RequestsPostedMeanwhileWaitForTheNextTurn)
{
    poQueue->Post([&] {
        vecHeard.push_back(1);
        poQueue->Post([&] { vecHeard.push_back(3); });
    });
    poQueue->Post([&] { vecHeard.push_back(2); });
    EXPECT_TRUE(poQueue->RunPending());
    EXPECT_EQ(vecHeard, std::vector({1, 2}));
    EXPECT_TRUE(poQueue->RunPending());
    EXPECT_FALSE(poQueue->RunPending());
    EXPECT_EQ(vecHeard, std::vector({1, 2, 3}));
}

TEST_F(QueueTest, NestedTurnGoesOnWhereTheOuterOneStands)
{
    poQueue->Post([&] {
        poQueue->Post([&] { vecHeard.push_back(3); });
        poQueue->RunPending();
        vecHeard.push_back(4);
    });
    poQueue->Post([&] { vecHeard.push_back(2); });
    poQueue->RunPending();
    EXPECT_EQ(vecHeard, std::vector({2, 3, 4}));
}

TEST(Observer, DetachWaitsForTheHandlerOfAnotherThread)
{
    OBS::SubjectC oSubject;
    std::atomic<bool> bInside = false, bDone = false;
    auto poObserver = std::make_unique<OBS::ObserverC>(
        [&](unsigned short, unsigned long) {
            bInside = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            bDone = true;
        },
        OBS::UM_DIRECT);
    poObserver->Attach(oSubject);
    std::thread oThread([&] { oSubject.Notify(); });
    while (!bInside)
        std::this_thread::yield();
    poObserver.reset();
    EXPECT_TRUE(bDone);
    oThread.join();
}

TEST(RefPtr, ObjectLivesAsLongAsItsHolders)
{
    struct BaseC : RefCounterC {
        explicit BaseC(int& n) : m_nAlive(n) { ++m_nAlive; }
        ~BaseC() override
        {
            RefPtrC<BaseC> poSelf(this); // must not delete a second time
            --m_nAlive;
        }
        int& m_nAlive;
    };
    struct OtherC : BaseC {
        using BaseC::BaseC;
    };
    int nAlive = 0;
    RefPtrC<BaseC> poBase = MakeRef<OtherC>(nAlive);
    auto poOther = RefCast<OtherC>(poBase);
    EXPECT_TRUE(poOther == poBase.Get());
    poBase = nullptr;
    EXPECT_EQ(poOther->GetRefCount(), 1);
    EXPECT_EQ(nAlive, 1);
    poOther.Reset();
    EXPECT_EQ(nAlive, 0);
}

TEST(Log, SinkHearsItsLevelsOnly)
{
    SinkC oSink(LL_APPLFILE);
    LogManagementC::AddSink(&oSink);
    LogManagementC::AddSink(&oSink);
    UTL_LOG(LL_TRACE, "%s", "not this\n");
    UTL_LOG(LL_APPLFILE, "%05.2f %s\n", 1.5, std::string(3000, 'x').c_str());
    EXPECT_EQ(oSink.m_strText, "01.50 " + std::string(3000, 'x') + "\n");
    LogManagementC::RemoveSink(&oSink);
    UTL_LOG(LL_APPLFILE, "nor this\n");
    EXPECT_EQ(oSink.m_strText.size(), 3007u);
}

TEST(Compare, TakesTheToleranceIntoAccount)
{
    EXPECT_TRUE(CTT::Equal(0.3, 0.1 + 0.2));
    EXPECT_FALSE(CTT::Equal(1.0, 1.0 + 2e-10));
    EXPECT_FALSE(CTT::IsLessEqual(std::nan(""), 1));
    EXPECT_TRUE(CTT::EqualIngoreDigits(1.2345671, 1.2345674, 6));
    EXPECT_FALSE(CTT::EqualIngoreDigits(1.2345671, 1.2345674, 7));
}

TEST(Compare, RoundsAsASurveyorDoes)
{
    EXPECT_EQ(CTT::Round(12.34567, 0.001), 12.346);
    EXPECT_EQ(CTT::Round(1.005, 0.01), 1.01);
    EXPECT_EQ(CTT::Round(-0.0045, 0.001), -0.005);
    EXPECT_EQ(CTT::Round(37, 5), 35);
    EXPECT_EQ(CTT::Round(1.3, 0.4), 1.2000000000000002);
    EXPECT_EQ(CTT::Round(1.3, 0), 1.3);
    EXPECT_EQ(CTT::RoundToInt(-2.5), -3);
    EXPECT_EQ(CTT::RoundToInt(1e30), std::numeric_limits<int>::max());
    EXPECT_EQ(CTT::RoundToInt(std::nan("")), 0);
}

TEST(VersionInfo, PacksIntoOneNumber)
{
    for (const unsigned long ulPacked : {0ul, 0xFFFFFFFFul, 0x12345678ul, 0x80004001ul})
        EXPECT_EQ(SDI::VersionInfoC(ulPacked).getVersionAsInt(), ulPacked);
    SDI::VersionInfoC oInfo;
    oInfo.buildVersionInfo(4, 21, 307, 0, SDI::VersionInfoC::SI_B);
    EXPECT_EQ(SDI::VersionInfoC(oInfo.getVersionAsInt()), oInfo);
}

TEST(Text, ConvertsBetweenEncodings)
{
    const std::wstring strText = L"Höhe Δ 𝛼 100";
    EXPECT_EQ(FromUtf8(ToUtf8(strText)), strText);
    EXPECT_EQ(FromUtf16(ToUtf16(strText)), strText);
    EXPECT_EQ(ToUtf16(L"𝛼").size(), 2u);
    EXPECT_EQ(UnicodeToAscii(strText), "H\xF6he ? ? 100");
    EXPECT_EQ(AsciiToUnicode("H\xF6he"), L"Höhe");
    EXPECT_EQ(FromUtf8("a\xFF\xC0\x80z\xE2\x82"), L"a\uFFFD\uFFFD\uFFFDz\uFFFD\uFFFD");
    char acBuffer[5];
    EXPECT_FALSE(UnicodeToAscii(L"Station", acBuffer, sizeof acBuffer));
    EXPECT_STREQ(acBuffer, "Stat");
}

TEST(Text, ComparesNames)
{
    EXPECT_EQ(Compare(L"Übung-Ж1", L"ÜBUNG-ж1", true), 0);
    EXPECT_NE(Compare(L"ab", L"AB"), 0);
    EXPECT_LT(Compare(L"P1", L"p10", true), 0);
    EXPECT_GT(Compare(L"p2", L"P10", true), 0);
    EXPECT_EQ(Trim(L"  a b "), L"a b");
    EXPECT_EQ(Trim(L"   "), L"");
}

TEST(Text, OrdersIdsAsPeopleDo)
{
    std::wistringstream ordered(
        L"0 00 1 2 2A 2b 10 99999999999999999999 100000000000000000000 A A2 a10 A010b B1-2 B1-10 "
        L"\u00C41 \u04363 \u041620");
    std::vector<std::wstring> ids = {L""};
    for (std::wstring id; ordered >> id;)
        ids.push_back(id);
    for (std::size_t i = 0; i < ids.size(); ++i) {
        for (std::size_t j = 0; j < ids.size(); ++j)
            EXPECT_EQ(IsIdBefore(ids[i], ids[j]), i < j) << ToUtf8(ids[i]) << " " << ToUtf8(ids[j]);
    }
    EXPECT_EQ(CompareIds(L"P01", L"p1"), 0);
    EXPECT_EQ(CompareIds("Ж07", "ж7"), 0);
    EXPECT_LT(CompareIds("ж7", "ж10"), 0);
}

TEST(Text, FormatsLikeTheTables)
{
    const double dNaN = std::numeric_limits<double>::quiet_NaN();
    EXPECT_EQ(Format(L"%d of %02d, %i%%", 3, 7u, -5), L"3 of 07, -5%");
    EXPECT_EQ(Format(L"%8.3lf|%-7.1f|%+.0f", 12.34567, -0.25, 2.0), L"  12.346|-0.2   |+2");
    EXPECT_EQ(Format(L"%s %s %ls", L"wide", std::string("narrow ö"), std::wstring(L"ß")), L"wide narrow ö ß");
    EXPECT_EQ(Format(L"%d %.2f %s %s", 2.9999999, 5, 17, 1.5), L"3 5.00 17 1.5");
    EXPECT_EQ(Format(L"%x %X %05d %lu", 255, 0xABCu, -42, 4000000000ul), L"ff ABC -0042 4000000000");
    EXPECT_EQ(Format(L"%s and %s, 100 % sure %", L"one"), L"one and %s, 100 % sure %");
    EXPECT_EQ(Format(L"%d", L"text", 1), L"text");
    EXPECT_EQ(Format(L"%.2f %d", dNaN, dNaN), L"nan 0");
    EXPECT_EQ(Format(L"%d", std::numeric_limits<long long>::min()), L"-9223372036854775808");
}
