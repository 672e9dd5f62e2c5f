#include "Appframe/Jobs/CoordSysParts.h"

#include "Unitswap/Error.h"
#include "Unitswap/GridModel.h"

#include <set>
#include <sstream>

namespace ABL {
namespace {
using SDI::CrsC;

// Kind, name and two numbers: of an ellipsoid its axis and 1 / flattening, of a UTM zone its number and 1 for south
constexpr const char* STANDARD_PARTS =
#include "coordinate-systems.inc"
    ;

// System memory, internal memory, card
constexpr unsigned short MEMORIES[] = {2, 0, 1};

template <class RecordT>
void CollectNames(const ODM::DbDatabaseC* systems, const char* kind, std::set<std::pair<std::string, StringC>>& names)
{
    for (const auto& record : ODM::DbExtentT<RecordT>(systems).SetupIterator())
        names.emplace(kind, record->GetName());
}

void AddPart(ODM::DbDatabaseC* systems, const std::string& kind, const StringC& name, double first, double second)
{
    if (kind == "ellipsoid") {
        auto* const ellipsoid = ODM::DbEllipsoidC::CreateEllipsoid(systems);
        ellipsoid->SetName(name);
        ellipsoid->SetSemiMajorAxis(first);
        ellipsoid->SetFlattening(1 / second);
    } else if (kind == "utm") {
        ODM::DbUtmPrjParamC zone;
        zone.SetZoneNumber(std::lround(first));
        zone.SetHemisphere(std::lround(second));
        auto* const projection = ODM::DbProjectionC::CreateProjection(systems);
        projection->SetName(name);
        projection->SetProjectionParameters(zone);
    } else if (kind == "no-shift") {
        ODM::DbHelmert3dTrfParamC none;
        none.SetModelKind(1);
        none.SetHeightKind(CrsC::HK_Ellipsoidal);
        none.SetScale(1);
        auto* const transformation = ODM::DbTransformationC::CreateTransformation(systems);
        transformation->SetName(name);
        transformation->SetTransformationParameters(none);
    }
}

std::vector<std::filesystem::path> ListModelFiles(CPI::FileTypeT type)
{
    std::vector<std::filesystem::path> files;
    for (const unsigned short memory : MEMORIES) {
        std::string folder;
        std::error_code error;
        if (!CDT::FIL::PathMapC::getPath(memory, type, folder))
            continue;
        for (const auto& entry : std::filesystem::directory_iterator(folder, error))
            if (entry.is_regular_file(error) && !entry.path().filename().string().starts_with('.'))
                files.push_back(entry.path());
    }
    std::ranges::stable_sort(files, {}, [](const auto& file) { return file.filename(); });
    return files;
}

// A file does not say what its positions are: a grid that fits on the globe as degrees is taken for one in degrees.
bool IsInDegrees(const CVT::GridModelC& grid)
{
    const auto reach = [](double origin, double step, unsigned count) {
        return std::max(std::abs(origin), std::abs(origin + step * (count - 1)));
    };
    return reach(grid.GetOrigin().GetOrd1(), grid.GetStep().GetOrd1(), grid.GetRows()) <= 90 &&
           reach(grid.GetOrigin().GetOrd2(), grid.GetStep().GetOrd2(), grid.GetCols()) <= 360;
}

// A model on WGS 84 is kept with the system kind of a grid.
void Describe(ODM::DbGeoidModelC& model, const CVT::GridModelC& grid)
{
    const bool isGlobal = IsInDegrees(grid) && grid.GetEllipsoid().GetSemiMajorAxis() == CVT::WGS84.GetSemiMajorAxis();
    model.SetDatumKind(isGlobal ? CrsC::DK_WGS84 : CrsC::DK_Local);
    model.SetSystemKind(IsInDegrees(grid) && !isGlobal ? CrsC::SK_Ellipsoidal : CrsC::SK_Grid);
}

void Describe(ODM::DbCSCSModelC& model, const CVT::GridModelC& grid)
{
    model.SetModelKind(grid.GetValueCount() == 3 ? CrsC::SK_Cartesian
                       : IsInDegrees(grid)       ? CrsC::SK_Ellipsoidal
                                                 : CrsC::SK_Grid);
}

// A damaged file is listed without a kind, so that the user can be told about it, and is read again next time.
template <class RecordT>
void Register(ODM::DbDatabaseC* systems, CPI::FileTypeT type, RecordT* (*create)(ODM::DbDatabaseC*, const RecordT*),
              long (RecordT::*getKind)() const)
{
    std::map<std::string, RecordT*> known;
    for (const auto& record : ODM::DbExtentT<RecordT>(systems).SetupIterator())
        known[record->GetFileName()] = record.Ptr();
    for (const auto& file : ListModelFiles(type)) {
        RecordT*& record = known[file.filename().string()];
        if (!record) {
            record = create(systems, nullptr);
            record->SetName(UTL::FromUtf8(file.stem().string()));
            record->SetFileName(file.filename().string());
            record->SetOriginalFileName(file.filename().string());
        }
        try {
            if ((record->*getKind)() == CrsC::SK_None)
                Describe(*record, *CVT::GridModelC::Load(file.string(), CVT::ErrorC::EK_NONE));
        } catch (const CVT::ErrorC&) {
            continue;
        }
    }
}
} // namespace

void ProvideStandardParts()
{
    auto* const systems = AppSystemInfoC::GetCoordSysDatabase();
    TransactionManagerC::RunWrite([systems] {
        std::set<std::pair<std::string, StringC>> known;
        CollectNames<ODM::DbEllipsoidC>(systems, "ellipsoid", known);
        CollectNames<ODM::DbProjectionC>(systems, "utm", known);
        CollectNames<ODM::DbTransformationC>(systems, "no-shift", known);
        std::istringstream table(STANDARD_PARTS);
        table.imbue(std::locale::classic());
        std::string kind, name;
        std::getline(table, name); // the headings
        for (double first = 0, second = 0; std::getline(table >> kind >> std::ws, name, '\t') >> first >> second;)
            if (!known.contains({kind, UTL::FromUtf8(name)}))
                AddPart(systems, kind, UTL::FromUtf8(name), first, second);
        return true;
    });
}

void RegisterModelFiles()
{
    auto* const systems = AppSystemInfoC::GetCoordSysDatabase();
    TransactionManagerC::RunWrite([systems] {
        Register(systems, CPI::ftGeoid, &ODM::DbGeoidModelC::CreateGeoidModel, &ODM::DbGeoidModelC::GetSystemKind);
        Register(systems, CPI::ftCSCS, &ODM::DbCSCSModelC::CreateCSCSModel, &ODM::DbCSCSModelC::GetModelKind);
        return true;
    });
}

std::optional<std::string> FindModelFile(CPI::FileTypeT type, const std::string& fileName)
{
    for (const auto& file : ListModelFiles(type))
        if (file.filename() == std::filesystem::path(fileName).filename())
            return file.string();
    return std::nullopt;
}
} // namespace ABL
