#pragma once

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Test/Changes.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPointRecords.h"
#include "Screenkit/Test/PlayKeys.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

// Four points, the line FRONT through two and the area LOT through all are corrected, made anew, or come back from the
// office, while a program works with them.
namespace PlanChanges {
inline constexpr const wchar_t* IDS[] = {L"K1", L"K2", L"K3", L"K4"};
inline constexpr double PLACES[][3] = {{-10, 20, 0}, {10, 20, 0}, {10, 40, 0}, {-10, 40, 0}};

inline GMP::RefCountPtrC<GMP::PolycurveC> Join(GMP::RefCountPtrC<GMP::PolycurveC> line,
                                               const std::vector<GMP::Point3DC>& points)
{
    for (std::size_t i = 1; i < points.size(); ++i)
        line->AddSegment(GMP::LineC(points[i - 1], points[i]));
    return line;
}

inline void AddFeature(ODM::DbDatabaseC& job, const wchar_t* name, const GMP::RefCountPtrC<GMP::PolycurveC>& geometry)
{
    auto* const feature = ODM::DbFeatureC::CreateFeature(&job);
    feature->SetFeatureId(name);
    feature->SetGeometry(geometry);
    feature->ModifyStatus(ODM::DbFeatureC::FS_VertexPoints, 0);
}

// Moved north by so much; none: line and area are gone
inline void WritePlan(ODM::DbDatabaseC& job, std::optional<double> by)
{
    constexpr unsigned long DELETED = 1;
    for (const auto& feature : ODM::DbFeatureExtentC(&job).SetupIterator())
        feature->ModifyStatus(DELETED, 0);
    if (!by)
        return;
    for (const auto* const id : IDS)
        for (const auto& point : ODM::DbTechnicalPointExtentC(&job).Select(ODM::DbTechPointIdFilterC(id)))
            point->ModifyStatus(DELETED, 0);
    std::vector<GMP::Point3DC> corners;
    for (std::size_t i = 0; i < std::size(IDS); ++i) {
        const auto& [east, north, height] = PLACES[i];
        const auto point = SMP::AddControlPoint(job, IDS[i], east, north + *by, height);
        ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(point, corners.emplace_back());
    }
    AddFeature(job, L"FRONT",
               Join(UTL::MakeRef<GMP::Polyline2DC>(corners[0].GetSpatialReference()), {corners[0], corners[1]}));
    corners.push_back(corners.front());
    AddFeature(job, L"LOT", Join(UTL::MakeRef<GMP::Area2DC>(corners[0].GetSpatialReference()), corners));
}

inline void Correct(ODM::DbDatabaseC& job, double by)
{
    for (std::size_t i = 0; i < std::size(IDS); ++i) {
        for (const auto& point : ODM::DbTechnicalPointExtentC(&job).Select(ODM::DbTechPointIdFilterC(IDS[i]) &&
                                                                           ODM::DbTechPointStatusFilterC(0, 1)))
        {
            auto position = point->GetPosition();
            position.SetCoords({PLACES[i][1] + by, PLACES[i][0], PLACES[i][2]});
            point->SetPosition(position);
        }
    }
}

inline ODM::DbTechnicalPointRefC FindPoint(ODM::DbDatabaseC& job, const StringC& id)
{
    return ODM::DbTechnicalPointExtentC(&job)
        .Select(ODM::DbTechPointIdFilterC(id) && ODM::DbTechPointStatusFilterC(0, 1))
        .GetElement();
}

inline void DeletePoint(ODM::DbDatabaseC& job, const StringC& id)
{
    if (const auto point = FindPoint(job, id); !point.IsNull())
        point->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
}

struct WorkT {
    const char* name;
    unsigned long program;

    // To the screen that shows the value, which has that label
    std::string keys;
    const wchar_t* label;

    // When it is gone
    const wchar_t *source, *choice;

    // Lead to the value once more when it was given up
    std::vector<unsigned short> again{GUI::KEY_F1};

    // What it stands on beside line and area, made anew from the points or gone
    void (*write)(ODM::DbDatabaseC&, bool isThere) = [](auto&, bool) {};

    // That value in the point stored last, and the key that stores it
    double (*stored)() = nullptr;
    unsigned short store = GUI::KEY_F3;
};

// NaN: nothing is stored
inline double ReadStored(const char* key)
{
    ODM::DbVariantC value(ODM::DbVariantC::VT_Double, double{NAN});
    ABL::TransactionManagerC::RunRead([&] {
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        const auto last = ODM::DbPointResultExtentC(job).SetupIterator({ODM::SO_Descending, 0}).GetElement();
        for (const auto* const record :
             last.IsNull() ? std::vector<ODM::DbGenericResultC*>() : ODM::GetRecordsOf(*last))
            record->GetVariant(key, value);
        return true;
    });
    return value.GetNumber<double>();
}

class PlanChangesC : public TestChangesC<>, public testing::WithParamInterface<WorkT> {
protected:
    void SetUp() override
    {
        TestChangesC::SetUp();
        Do([] { MakeTestJob(L"Plan", ABL::AppSystemInfoC::DEV_Card); });
        Aim(0, 100, 10);
        Change(GetProgram(), [](auto& job) { Write(job, 0); });
    }

    static void Write(ODM::DbDatabaseC& job, std::optional<double> by)
    {
        WritePlan(job, by);
        GetParam().write(job, by.has_value());
    }

    static void Begin()
    {
        GUI::DesktopC::Post([] { ABL::CommandFactoryContainerC::ExecuteCommand(GetParam().program); });
        GUI::HostC::WaitIdle(PATIENCE_MS);
        PlayKeys(GetParam().keys);
    }

    // A result that was given up is asked for again.
    static double See()
    {
        const auto screen = GUI::HostC::GetScreen();
        const auto text = TestScreen::ValueOf(screen, GetParam().label);
        wchar_t* end = nullptr;
        const double value = std::wcstod(text.c_str(), &end);
        const bool isAimed = GetParam().stored && value == 0; // at the plane, without a distance
        if (end != text.c_str() && !isAimed)
            return value;
        for (const auto key : GetParam().again) {
            if (!screen.modal) {
                GUI::HostC::Key(key, true);
                GUI::HostC::Key(key, false);
            }
        }
        return NAN;
    }

    static ProgramT GetProgram()
    {
        return {.name = GetParam().name,
                .begin = Begin,
                .see = See,
                .write = Write,
                .correct = Correct,
                .source = GetParam().source,
                .choice = GetParam().choice,
                .job = L"Plan",
                .stored = GetParam().stored,
                .store = GetParam().store};
    }
};
} // namespace PlanChanges
