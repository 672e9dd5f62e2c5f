#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Map/MapLayers.h"
#include "Appframe/Test/Histories.h"
#include "Appframe/Test/TestInstrument.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"

using namespace ABL;
using namespace Histories;

namespace {
class OutlineTest : public TestInstrumentC {};

void Write(const std::function<void()>& change)
{
    EXPECT_TRUE(TransactionManagerC::RunWrite([&] { return change(), true; }));
}

void StoreLine(const GMP::SegmentC& segment)
{
    const auto line = GMP::MakeRef<GMP::Polyline2DC>();
    line->AddSegment(segment);
    Write([&] { ODM::DbFeatureC::CreateFeature(Job())->SetGeometry(line); });
}

// A half circle from the origin northwards
void StoreArcThrough(const PointRefT& point)
{
    GMP::Point3DC middle;
    GMP::CircularArcC arc;
    Write([&] { EXPECT_TRUE(DBCommonFunctionsC::MapTechPoint2GeoPoint(point, middle)); });
    EXPECT_EQ(arc.Create({EAST, NORTH}, middle, {EAST, NORTH + 140}), 0);
    StoreLine(arc);
}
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

// All run through P, to which the drawn one and the ramp come in half a circle. Told are each element's length and
// where it ends.
TEST_F(OutlineTest, OnlyAMeasuredLineLosesACornerWithItsPoint)
{
    const auto draw = [](const StringC& name, const GMP::SegmentC& first, const GMP::SegmentC& second,
                         bool isMeasured) {
        Write([&] {
            const auto line = GMP::MakeRef<GMP::Polyline2DC>();
            line->AddSegment(first);
            line->AddSegment(second);
            auto* const feature = ODM::DbFeatureC::CreateFeature(Job());
            feature->SetFeatureId(name);
            feature->SetGeometry(line);
            feature->ModifyStatus(isMeasured ? +ODM::DbFeatureC::FS_VertexPoints : 0, 0);
        });
    };
    const auto see = [](const StringC& name) {
        StringC seen;
        TransactionManagerC::RunRead([&] {
            const auto feature = DBCommonFunctionsC::CheckIfFeatureExistsRef(name, Job(), false);
            const auto line = ReadOutline(feature, Job()).Cast<GMP::Polyline2DC>();
            for (unsigned i = 0; line && i < line->GetSegmentCount(); ++i) {
                const auto& element = (*line->GetPath(0))[i];
                seen += UTL::Format(L"%.2f to %.0f ", element.GetLength(), element.GetToPoint().GetX() - EAST);
            }
            return true;
        });
        return seen;
    };
    const StringC kerb = L"20.00 to 20 10.00 to 30 ", arc = L"31.42 to 20 10.00 to 30 ", withoutP = L"30.00 to 30 ";
    const struct {
        const char* name;
        std::function<void(const PointRefT&)> happen;
        StringC measured, drawn;
    } cases[] = {
        {"left out", LeaveOut, kerb, arc},
        {"renamed", [&](auto& p) { Write([&] { p->GetAbstractPoint()->SetPointId(L"Q"); }); }, kerb, arc},
        {"typed",
         [](auto&) {
             Type(L"P", {24, 0});
         },
         L"24.00 to 24 6.00 to 30 ", L"37.70 to 24 6.00 to 30 "},
        {"given up by a program",
         [&](auto& p) { Write([&] { p->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0); }); }, withoutP, arc},
        {"only a height", [&](auto& p) { Write([&] {
                                             p->SetPosition({SDI::LOCAL_HEIGHT, {0, 0, HEIGHT}});
                                         }); },
         withoutP, arc},
        {"in no coordinate system",
         [](auto&) {
             MeasureByGnss(L"P", {20, 0});
             CVT::SetActiveTransformationSet({});
         },
         L"", L""},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        On([&] {
            UseNewJob(JobHelperC::JUT_MeasJob, ODM::DbJobC::AV_Off);
            const auto measured = Measure(L"P", PlaceT{20, 0});
            const GMP::Point3DC a(EAST, NORTH, HEIGHT), b(EAST + 30, NORTH, HEIGHT);
            GMP::Point3DC p;
            EXPECT_TRUE(DBCommonFunctionsC::MapTechPoint2GeoPoint(measured, p));
            GMP::CircularArcC half;
            EXPECT_EQ(half.Create(a, p, {EAST + 10, NORTH}, true, 0.001), 0);
            draw(L"Kerb", GMP::LineC(a, p), GMP::LineC(p, b), true);
            draw(L"Arc", half, GMP::LineC(p, b), false);
            draw(L"Ramp", half, GMP::LineC(p, b), true);
            row.happen(measured);
            EXPECT_EQ(see(L"Kerb"), row.measured);
            EXPECT_EQ(see(L"Arc"), row.drawn);
            EXPECT_EQ(see(L"Ramp"), row.measured == withoutP ? withoutP : row.drawn);
        });
    }
    CVT::SetActiveTransformationSet({});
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

// It reads only the lines that have changed, and learns of each step when the handler has returned.
TEST_F(OutlineTest, TheMapFollowsPointsAndLinesThatChange)
{
    constexpr unsigned long DELETED = 1;
    UTL::RefPtrC<FeatureLayerC> layer;
    PointRefT again;
    const auto plot = [] { return DBCommonFunctionsC::CheckIfFeatureExistsRef(L"Plot", Job(), false); };
    On([&] {
        UseNewJob(JobHelperC::JUT_MeasJob, ODM::DbJobC::AV_Off);
        StoreArea(Measure(L"P", PlaceT{10, 20}));
        layer = UTL::MakeRef<FeatureLayerC>(Job());
    });
    ODM::DbFeatureRefC area;
    const struct {
        const char* name;
        std::function<void()> change;
        double east; // of what is farthest there; 0: nothing is seen
    } steps[] = {
        {"as it was", [] {}, 10},
        {"the corner measured again",
         [&] {
             again = Measure(L"P", PlaceT{30, 20});
         },
         30},
        {"that record renamed alone",
         [&] { Write([&] { again->SetAbstractPoint(DBCommonFunctionsC::OpenAbstractPoint(L"Z", Job())); }); }, 10},
        {"the point renamed",
         [&] { Write([&] { DBCommonFunctionsC::GetMain(L"P", Job())->GetAbstractPoint()->SetPointId(L"Q"); }); }, 10},
        {"measured under its new name",
         [&] {
             Measure(L"Q", PlaceT{40, 20});
         },
         40},
        {"the area deleted",
         [&] {
             Write([&] {
                 area = plot();
                 area->ModifyStatus(DELETED, 0);
             });
         },
         0},
        {"the area back", [&] { Write([&] { area->ModifyStatus(0, DELETED); }); }, 40},
        {"another line",
         [&] {
             StoreLine(GMP::LineC({EAST, NORTH, 0}, {EAST + 60, NORTH + 1, 0}));
         },
         60},
        {"an arc through a third point",
         [&] {
             StoreArcThrough(Measure(L"R", PlaceT{70, 70}));
         },
         70},
        {"that point corrected",
         [&] {
             Type(L"R", {80, 70});
         },
         80},
    };
    for (const auto& step : steps) {
        On(step.change);
        On([&] {
            GMP::EnvelopeC extent;
            bool isIncomplete = false;
            EXPECT_EQ(layer->GetExtent(extent, isIncomplete), step.east != 0) << step.name;
            if (step.east != 0) {
                EXPECT_NEAR(extent.GetXMax() - EAST, step.east, 0.001) << step.name;
            }
        });
    }
    On([&] { layer.Reset(); });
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
