#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Map/MapLayers.h"
#include "Appframe/Test/Histories.h"
#include "Appframe/Test/TestInstrument.h"
#include "Shapecalc/Envelope.h"

using namespace ABL;
using namespace Histories;

namespace {
class OutlineTest : public TestInstrumentC {};
} // namespace

TEST_F(OutlineTest, ACornerIsWhereItsPointIs)
{
    On([] {
        TestAll([](const PointRefT& measured) {
            StoreArea(measured);
            return [] {
                std::optional<PlaceT> place;
                TransactionManagerC::RunRead([&] {
                    const auto area = DBCommonFunctionsC::CheckIfFeatureExistsRef(L"Plot", Job(), false);
                    const auto outline = ReadOutline(area, Job()).Cast<GMP::Area2DC>();
                    for (unsigned i = 0; outline && i < outline->GetSegmentCount(); ++i) {
                        const auto& corner = (*outline->GetRing(0))[i].GetFromPoint();
                        if (corner.GetID() != 0)
                            place = ToPlace(corner.GetX(), corner.GetY());
                    }
                    return true;
                });
                return place;
            };
        });
    });
}

// It has been drawn before its point changes, and learns of that when the handler has returned.
TEST_F(OutlineTest, TheMapShowsACornerWhereItsPointIs)
{
    for (const auto& history : GetAll()) {
        SCOPED_TRACE(history.name);
        UTL::RefPtrC<FeatureLayerC> layer;
        PointRefT measured;
        const auto see = [&]() -> std::optional<PlaceT> {
            GMP::EnvelopeC extent;
            bool isIncomplete = false;
            if (!layer->GetExtent(extent, isIncomplete) || extent.GetHeight() < 0.1)
                return std::nullopt;
            return ToPlace(extent.GetXMax(), extent.GetYMax());
        };
        On([&] {
            UseNewJob(JobHelperC::JUT_MeasJob, history.averaging);
            measured = Measure(L"P", PlaceT{10, 20});
            StoreArea(measured);
            layer = UTL::MakeRef<FeatureLayerC>(Job());
            EXPECT_NEAR(see().value_or(PlaceT{}).east, 10, 0.001);
        });
        On([&] { history.happen(measured); });
        On([&] {
            CVT::UseUtm32();
            const auto seen = see();
            ASSERT_EQ(seen.has_value(), history.seen.has_value());
            EXPECT_NEAR(seen.value_or(PlaceT{}).east, history.seen.value_or(PlaceT{}).east, 0.001);
            layer.Reset();
        });
    }
    CVT::SetActiveTransformationSet({});
}

// Without a coordinate system nobody knows where the GNSS shot is beside the others: the newest system counts.
TEST_F(OutlineTest, AMeanIsOfGnssAndTotalStationShotsTogether)
{
    On([] {
        const auto getMean = [] {
            P mean;
            EXPECT_TRUE(DBCommonFunctionsC::GetPosition(DBCommonFunctionsC::GetMain(L"P", Job()), mean));
            EXPECT_EQ(mean.GetCoordinateClass(), P::CC_Averaged);
            return mean;
        };
        UseNewJob(JobHelperC::JUT_MeasJob, ODM::DbJobC::AV_Average);
        Measure(L"P", PlaceT{10, 20});
        MeasureByGnss(L"P", {13, 26});
        Measure(L"P", PlaceT{10, 20});
        EXPECT_NEAR(getMean().GetEast(), EAST + 11, 0.0001);
        EXPECT_NEAR(getMean().GetNorth(), NORTH + 22, 0.0001);
        EXPECT_NEAR(getMean().GetHeight(), HEIGHT, 0.0001);

        CVT::SetActiveTransformationSet({});
        Measure(L"P", PlaceT{13, 20});
        EXPECT_NEAR(getMean().GetEast(), EAST + 11, 0.0001);
        EXPECT_NEAR(getMean().GetNorth(), NORTH + 20, 0.0001);

        CVT::UseUtm32();
        AppSystemInfoC::GetSubject()->Notify(AppSystemInfoC::NC_ON_COORD_SYS_CHANGED, 0);
        EXPECT_NEAR(getMean().GetEast(), EAST + 11.5, 0.0001);
        EXPECT_NEAR(getMean().GetNorth(), NORTH + 21.5, 0.0001);
    });
}

TEST_F(OutlineTest, TheListOfItsPointsHasTheOneThatCounts)
{
    On([] {
        TestAll([](const PointRefT& measured) {
            StoreArea(measured);
            return []() -> std::optional<PlaceT> {
                DMPointFilterSettingC setting;
                setting.SetPointFilter(DMPointFilterSettingC::PF_IndividualArea);
                setting.SetIndivArea(L"Plot");
                PointListIteratorC points(Job(), setting);
                EXPECT_LE(points.GetItemCount(), 1UL);
                GMP::Point3DC place;
                if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(points.GetCurrentPointRef(), place) ||
                    place.Project(GMP::GetActiveCoordSysDef()->GetSpatialReference(), nullptr) != 0)
                    return std::nullopt;
                return ToPlace(place.GetX(), place.GetY());
            };
        });
    });
}
