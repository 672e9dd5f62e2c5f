#include "Obsrecords/Position.h"

#include "Obsrecords/OdmNames.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

using namespace SDI;

TEST(Position, DimensionsFollowFromTheReferenceSystem)
{
    const struct {
        long system, height;
        int dimensions;
    } cases[] = {{0, 0, 0}, {0, 2, 0}, {1, 0, 3}, {2, 0, 2}, {2, 1, 3}, {3, 0, 2}, {3, 2, 3}, {4, 0, 1}, {4, 2, 1}};
    for (const auto& c : cases)
        EXPECT_EQ(PositionC({c.system, 1, c.height}, {}).GetNumOfDimensions(), c.dimensions)
            << c.system << "," << c.height;
}

TEST(Position, QualityNeedsTheStatusOfEveryOrdinate)
{
    PositionC point;
    double quality = -1;
    point.SetQuality({CoordinateQualityC::QS_Position, {0.09F, 0, 0, 0.16F, 0, 0.25F}, 2});
    EXPECT_TRUE(point.CalculateCQ(2, quality));
    EXPECT_NEAR(quality, 1.0, 1e-7);
    EXPECT_FALSE(point.CalculateCQ(1, quality));
    EXPECT_FALSE(point.CalculateCQ(3, quality));
    EXPECT_FALSE(point.CalculateCQ(0, quality));
    EXPECT_NEAR(quality, 1.0, 1e-7);

    point.SetQuality({CoordinateQualityC::QS_PositionAndHeight, {0.09F, 0, 0, 0.16F, 0, 0.25F}, 2});
    EXPECT_TRUE(point.CalculateCQ(1, quality));
    EXPECT_NEAR(quality, 1.0, 1e-7);
    EXPECT_TRUE(point.CalculateCQ(3, quality));
    EXPECT_NEAR(quality, 2 * std::sqrt(0.5), 1e-7);

    point.SetQuality({CoordinateQualityC::QS_PositionAndHeight, {-1, 0, 0, 0, 0, 0}, 1});
    EXPECT_FALSE(point.CalculateCQ(2, quality));
}

TEST(Position, EqualityComparesCoordinatesTo13Digits)
{
    const PositionC point({3, 1, 2}, {5205649.3477, 576025.3121, 500});
    PositionC other = point;
    other.SetCoordinateClass(PositionC::CC_Measured);
    other.GetCoords().SetOrd1(5205649.3477 + 1e-8);
    EXPECT_TRUE(point.IsEqual(other));
    EXPECT_FALSE(point == other);
    other.GetCoords().SetOrd1(5205649.3478);
    EXPECT_FALSE(point.IsEqual(other));
    other = point;
    other.GetCRS().SetHeightKind(1);
    EXPECT_FALSE(point.IsEqual(other));
}

TEST(SetupData, EqualityIncludesEveryNumberAndTheMethod)
{
    WMXSetupDataC setup;
    setup.SetHorizOrientationCorrection(1.25);
    setup.SetHorizOrientationStdDev(std::numeric_limits<double>::quiet_NaN());
    WMXSetupDataC other = setup;
    other.SetHorizOrientationCorrection(1.25 + 1e-15);
    EXPECT_TRUE(setup.IsEqual(other));
    other.SetHorizOrientationCorrection(1.25 + 1e-12);
    EXPECT_FALSE(setup.IsEqual(other));
    other = setup;
    other.SetSetupMethod(WMXSetupDataC::SM_Resection);
    EXPECT_FALSE(setup.IsEqual(other));
}

TEST(MeasData, StatusBitsAreSetFirstThenCleared)
{
    WMXMeasDataC meas;
    meas.ModifyMeasurementStatus(WMXMeasDataC::MS_SlopeDistance | WMXMeasDataC::MS_HorizontalDistance,
                                 WMXMeasDataC::MS_SlopeDistance);
    EXPECT_FALSE(meas.IsSlopeDistValid());
    EXPECT_TRUE(meas.IsHorizontalDistValid());
}

TEST(MeasData, EqualityIgnoresTheTimeStampOnly)
{
    WMXMeasDataC meas;
    meas.SetReflectorName(L"A reflector with a long name");
    EXPECT_EQ(meas.GetReflectorName(), L"A reflector with");
    WMXMeasDataC other = meas;
    other.SetTimeStamp(53093);
    EXPECT_TRUE(meas.IsEqual(other));
    other.SetReflectorHeight(1.5F);
    EXPECT_FALSE(meas.IsEqual(other));
}

TEST(CorrectionData, BothSpellingsReachTheSameValue)
{
    WMXCorrectionDataC corrections;
    EXPECT_EQ(corrections.GetPressure(), 1013.25);
    EXPECT_EQ(corrections.GetCorrectionFlag(), 2U);
    corrections.setAtmoshericPPM(12.5F);
    EXPECT_EQ(corrections.GetAtmosphericPPM(), 12.5F);
}

TEST(LimitedText, RefusesWhatIsTooLong)
{
    ODM::WStringC<4> text(L"abcd");
    EXPECT_FALSE(text.Set(L"abcde"));
    EXPECT_EQ(text.Get(), L"abcd");
}
