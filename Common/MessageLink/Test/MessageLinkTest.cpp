#include "Common/MessageLink/BlockDownload.h"
#include "Common/MessageLink/DistanceSampleRing.h"
#include "Common/MessageLink/SearchWindow.h"
#include "NimboCore/Sensor/Config.h"

#include <gmock/gmock.h>

namespace {
using namespace MLK;
using namespace std::string_literals;

MLK_MESSAGE(0x2111, UPLOAD, std::string, std::uint16_t, BlockT);
MLK_MESSAGE(0x1234, MIXED, bool, std::string, StringC, std::int16_t, double);

std::string Data(const ComProtocolC& message)
{
    return message.GetBytes().substr(8);
}

ComProtocolC With(std::uint16_t id, const std::string& data)
{
    return ComProtocolC::FromBytes(ComProtocolC(id).GetBytes() + data).value();
}

TEST(Framing, PadsItemsToEvenPlaces)
{
    EXPECT_EQ(ComProtocolC().GetBytes(), "\x08\0\x10\0\0\0\0\0"s);
    const auto message = MIXED(true, "ab", L"éc", -2, 1.5);
    EXPECT_EQ(message.GetBytes(), "\x08\0\x10\x34\x12\0\0\0\1\0ab\0\0\xE9\0c\0\0\0\xFE\xFF\0\0\0\0\0\0\xF8\x3F"s);
    EXPECT_EQ(MIXED.Unpack(message), std::tuple(true, "ab"s, L"éc"s, std::int16_t(-2), 1.5));
    EXPECT_EQ(Data(UPLOAD("abc", 1, {"x"})), "abc\0\1\0\1\0x\0"s);
    EXPECT_EQ(Data(UPLOAD("", 1, {})), "\0\0\1\0\0\0"s);
}

TEST(Framing, AddsNothingThatDoesNotFit)
{
    EXPECT_EQ(UPLOAD("", 1, {std::string(498, 'x')}).GetDataLen(), 504U);
    EXPECT_EQ(UPLOAD("", 1, {std::string(499, 'x')}).GetDataLen(), 4U);
    EXPECT_TRUE(With(0, std::string(495, 0)).Add(1.0));
    EXPECT_FALSE(With(0, std::string(496, 0)).Add(1.0));
    EXPECT_TRUE(ComProtocolC().Add(StringC(250, 'x')));
    EXPECT_FALSE(ComProtocolC().Add(StringC(251, 'x')));
}

TEST(Framing, RefusesWhatIsCutOrMalformed)
{
    const auto whole = Data(MIXED(true, "ab", L"cd", 1, 2));
    for (std::size_t length = 0; length < whole.size(); ++length)
        EXPECT_FALSE(MIXED.Unpack(With(MIXED.id, whole.substr(0, length)))) << length;
    EXPECT_FALSE(MIXED.Unpack(MIXED(true, "", L"", 1, NAN)));
    EXPECT_FALSE(MIXED.Unpack(MIXED(true, "", L"", 1, INFINITY)));
    EXPECT_FALSE(MIXED.Unpack(With(UPLOAD.id, whole)));
    EXPECT_FALSE(UPLOAD.Unpack(With(UPLOAD.id, "\0\0\1\0\3\0ab"s)));
    for (const auto& bytes : {"\x08\0\x10\1\x21\5\0"s, "\x09\0\x10\1\x21\5\0\0\0"s, "\x08"s + std::string(512, 0)})
        EXPECT_FALSE(ComProtocolC::FromBytes(bytes));
}

TEST(Framing, TakesAMessageOutOfItsEnvelope)
{
    const auto envelope = "\x9C\xAE\x10\x00\xCC\x00\x9C\x27\x08\x00\x10\x01\x21\x05\x00\x00\x22\xFE"s;
    const auto message = ComProtocolC::CreateFromLB2(envelope, {10140});
    ASSERT_TRUE(message);
    EXPECT_EQ(message->GetMsgId(), 0x2101);
    EXPECT_EQ(message->GetSequId1(), 5);
    EXPECT_FALSE(ComProtocolC::CreateFromLB2(envelope, {10142}));
    EXPECT_FALSE(ComProtocolC::CreateFromLB2(envelope.substr(0, 17), {10140}));
    for (std::size_t at = 0; at < envelope.size(); ++at) {
        auto damaged = envelope;
        --damaged[at];
        EXPECT_FALSE(ComProtocolC::CreateFromLB2(damaged, {10140})) << at;
    }
}

TEST(Prediction, NeedsAFullRingAndMoreSamplesThanCoefficients)
{
    DistanceSampleRingC ring(4);
    for (int i = 0; i < 4; ++i) {
        EXPECT_FALSE(ring.MeanInterval() || ring.LastTime() || ring.Extrapolate(1, 1));
        ring.Add(50 + 0.1 * i, 0.1 * i);
    }
    EXPECT_NEAR(*ring.MeanInterval(), 0.1, 1e-12);
    EXPECT_NEAR(*ring.Extrapolate(1, 1), 51, 1e-9);
    EXPECT_NEAR(*ring.Extrapolate(1, 2), 51, 1e-9);
    EXPECT_FALSE(ring.Extrapolate(1, 3));

    // 50.1, 50.2, 50.3, 50.8: the line has 50.35 m at 0.25 s and rises by 2.2 m/s
    ring.Add(50.8, 0.4);
    EXPECT_NEAR(*ring.Extrapolate(0.5, 1), 50.9, 1e-9);

    for (int i = 0; i < 4; ++i)
        ring.Add(i, 7);
    EXPECT_FALSE(ring.Extrapolate(8, 1)) << "all at one time";
}

TEST(Prediction, IsAsGoodAfterEightHours)
{
    const auto distance = [](double t) { return 120 + 0.8 * t - 0.3 * t * t + 0.1 * t * t * t; };
    DistanceSampleRingC ring(5);
    ring.Add(10, 0);
    for (int i = 0; i < 5; ++i)
        ring.Add(distance(0.1 * i), 28800 + 0.1 * i);
    EXPECT_NEAR(*ring.Extrapolate(28801, 3), distance(1), 1e-6);
}

void ExpectWindow(const WindowT& window, double left, double right, double upper, double lower)
{
    EXPECT_THAT((std::array{window.left / GON, window.right / GON, window.upper / GON, window.lower / GON}),
                testing::Pointwise(testing::DoubleNear(1e-6), {left, right, upper, lower}));
}

TEST(SearchWindow, LiesAcrossZero)
{
    SweepC sweep;
    ExpectWindow(sweep.Next({0.1 * GON, 100 * GON}, WindowAround), 350.1, 51.1, 80, 120);
    EXPECT_FALSE(sweep.IsBack({0.1 * GON, 100 * GON})) << "that prism was not refused";
    ExpectWindow(sweep.Next({380 * GON, 90 * GON}, WindowAround), 380, 51.1, 80, 120);
    EXPECT_TRUE(sweep.IsBack({380.001 * GON, 90 * GON}));
    EXPECT_FALSE(sweep.IsBack({380 * GON, 91 * GON}) || sweep.IsBack({381 * GON, 90 * GON}));
    EXPECT_NEAR(sweep.GetStartDirection().hz, 0.1 * GON, 1e-12);

    WPI::PrismSearchConfigC config;
    SetWorkingArea(config, {390 * GON, 12 * GON, 60 * GON, 120 * GON});
    EXPECT_NEAR(config.GetWorkingAreaCenterHz() / GON, 1, 1e-9);
    EXPECT_NEAR(config.GetWorkingAreaRangeHz() / GON, 22, 1e-9);
    const auto area = [&](DirectionT) { return GetWorkingArea(config, 40 * GON); };
    SweepC fromTheRight;
    ExpectWindow(fromTheRight.Next({30 * GON, 100 * GON}, area), 390, 12, 70, 110);
    ExpectWindow(fromTheRight.Next({5 * GON, 100 * GON}, area), 390, 5, 70, 110);
}

TEST(SearchWindow, IsNotEmptyWhenTheWorkingAreaIsAFullSphere)
{
    WPI::PrismSearchConfigC config;
    config.SetWorkingAreaRangeHz(400 * GON);
    config.SetWorkingAreaRangeV(400 * GON);
    SetWorkingArea(config, GetWorkingArea(config));
    EXPECT_NEAR(config.GetWorkingAreaRangeHz() / GON, 400, 0.01);
    EXPECT_NEAR(config.GetWorkingAreaRangeV() / GON, 400, 0.01);
}

TEST(BlockDownload, KeepsToTheSizeAtItsStartAndRepeatsAFailedBlock)
{
    const std::string bytes = std::string(498, 'a') + "bcd";
    std::ofstream("file") << bytes;
    BlockDownloadC download;
    EXPECT_FALSE(download.Start("missing") || download.IsDue(1));
    ASSERT_TRUE(download.Start("file"));
    EXPECT_TRUE(download.GetCount() == 2 && download.IsDue(1) && !download.IsDue(2));
    EXPECT_EQ(download.ReadNext()->bytes, std::string(498, 'a'));
    std::filesystem::resize_file("file", 499);
    EXPECT_FALSE(download.ReadNext());
    std::ofstream("file") << bytes << "more";
    EXPECT_EQ(download.ReadNext()->bytes, "bcd");
    EXPECT_TRUE(download.IsComplete() && !download.IsDue(3));

    std::filesystem::resize_file("file", 498 * 65535);
    EXPECT_FALSE(download.Start("file"));
    std::filesystem::remove("file");
}
} // namespace
