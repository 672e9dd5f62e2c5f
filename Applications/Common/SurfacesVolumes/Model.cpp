#include "Applications/Common/SurfacesVolumes/Model.h"

#include "Appframe/Jobs/MissingCard.h"
#include "Applications/Common/SurfacesVolumes/Records.h"
#include "Jobstore/DbFilter.h"
#include "Registry/Messages.h"
#include "Screenkit/HourGlas.h"

namespace SUV {
namespace {
constexpr unsigned long ARCHIVE = 16003;

void Compute(VolumeC& volume, const TRI::TriangulationC& triangulation, double area)
{
    const bool isStockpile = volume.method == MethodT::Stockpile;
    const auto parts = isStockpile ? TRI::CutFillT() : triangulation.GetCutFill(volume.referenceHeight);
    volume.cut = parts.below;
    volume.fill = parts.above;
    volume.total = isStockpile ? triangulation.GetVolumeToBoundaryBase() : parts.GetNet();
    volume.averageThickness = std::abs(volume.total / area);
}

ODM::DbApplicationRefC CreateVolumeRecord(ODM::DbDatabaseC& job, const StringC& surface, const VolumeC& volume,
                                          const TRI::StatisticsT& statistics)
{
    auto& application = CreateRecord(job, VOLUME_TYPE);
    VolumeAppResultsAccessorC record(application);
    record.DTMEngineVersion = ENGINE_VERSION;
    record.Method = Text(GetMethodText(volume.method));
    record.SurfaceName1 = surface;
    if (volume.method == MethodT::ToPoint)
        record.RefPointID = volume.refPointId;
    if (volume.method != MethodT::Stockpile)
        record.ReferenceHeight = volume.referenceHeight;
    record.VolumeCut = volume.cut;
    record.VolumeFill = volume.fill;
    record.VolumeTotal = volume.total;
    record.Area2DTotal = statistics.m_dArea2D;
    record.Area3DTotal = statistics.m_dArea3D;
    record.Perimeter2D = statistics.m_dPerimeter2D;
    record.Perimeter3D = statistics.m_dPerimeter3D;
    record.AverageThickness = volume.averageThickness;
    return &application;
}
} // namespace

unsigned short GetMethodText(MethodT method)
{
    return method == MethodT::Stockpile  ? T::Stockpile
           : method == MethodT::ToHeight ? T::SurfaceToHeight
                                         : T::SurfaceToPoint;
}

// --- The surfaces

void SurfaceManagerC::LoadSurfaces()
{
    std::vector<SurfaceC> surfaces;
    const auto read = [&](ODM::DbDatabaseC& job) {
        for (const auto& record : ODM::DbApplicationExtentC(&job).Select(ODM::DbApplTypeFilterC(SURFACE_TYPE)))
            surfaces.emplace_back(*record);
    };
    if (GetJob() && !ReadJob(read))
        surfaces.clear();
    m_vecSurfaces = std::move(surfaces);
    SelectLastUsed();
}

void SurfaceManagerC::SelectLastUsed()
{
    const long used = FindSurface(m_strLastSurfaceName);
    m_lCurrent = used >= 0 ? used : std::ssize(m_vecSurfaces) - 1;
}

bool SurfaceManagerC::HasTriangulatedSurface() const
{
    return std::ranges::any_of(m_vecSurfaces, &SurfaceInfoT::isTriangulationValid, &SurfaceC::GetInfo);
}

long SurfaceManagerC::FindSurface(const StringC& name) const
{
    const auto found = std::ranges::find_if(
        m_vecSurfaces, [&](const auto& surface) { return UTL::Compare(surface.GetName(), name, true) == 0; });
    return found == m_vecSurfaces.end() ? -1 : found - m_vecSurfaces.begin();
}

bool SurfaceManagerC::CreateSurface(const StringC& name)
{
    std::optional<SurfaceC> surface;
    if (!WriteJob([&](auto& job) { surface = SurfaceC::Create(job, name); }))
        return false;
    m_vecSurfaces.push_back(std::move(*surface));
    SelectSurface(std::ssize(m_vecSurfaces) - 1);
    return true;
}

bool SurfaceManagerC::DeleteCurrentSurface()
{
    if (!GetCurrentSurface().DeleteRecords())
        return false;
    m_vecSurfaces.erase(m_vecSurfaces.begin() + m_lCurrent);
    m_strLastSurfaceName.clear();
    SelectLastUsed();
    return true;
}

void SurfaceManagerC::SelectSurface(long index)
{
    m_strLastSurfaceName = m_vecSurfaces.at(index).GetName();
    m_lCurrent = index;
}

// --- Settings

SurVolConfigModelC::SurVolConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(1);
    SetAppName(T::Caption);
    SetAppVersion(GetVersion());
}

void SurVolModelC::LoadApplConfig()
{
    m_poConfig->LoadConfigData();
    StringC name;
    short method = 0, folder = 0;
    if (CPI::ConfigSetArchiveC archive(ARCHIVE, 0); archive.Load())
        archive >> name >> method >> folder;
    m_oSurfaces.m_strLastSurfaceName = name;
    const bool isMethod = MethodT{method} == MethodT::ToHeight || MethodT{method} == MethodT::ToPoint;
    m_oVolume.method = isMethod ? MethodT{method} : MethodT::Stockpile;
    m_eDxfFolder = DxfFolderT{folder} == DxfFolderT::Root ? DxfFolderT::Root : DxfFolderT::Data;
}

bool SurVolModelC::StoreApplConfig() const
{
    CPI::ConfigSetArchiveC archive(ARCHIVE, 0, 1);
    archive << m_oSurfaces.m_strLastSurfaceName.substr(0, MAX_SURFACE_NAME) << static_cast<short>(m_oVolume.method)
            << static_cast<short>(m_eDxfFolder);
    return archive.Store();
}

SurVolModelC::FollowedT SurVolModelC::ReadAnew()
{
    if (!GetJob() || ABL::IsMeasJobOnMissingCard())
        return FollowedT::Same;
    if (m_oSurfaces.GetSurfaces().empty()) {
        m_oSurfaces.LoadSurfaces();
        return FollowedT::Same;
    }
    const auto former = GetSurface();
    m_oSurfaces.LoadSurfaces();
    if (m_oSurfaces.FindSurface(former.GetName()) < 0) {
        ABL::ShowMessage(MSG::DeletedMeanwhile, former.GetName());
        return FollowedT::Gone;
    }
    if (!former.HasPointsLoaded())
        return FollowedT::Same;
    if (!GetSurface().LoadPoints())
        return FollowedT::Gone;
    return GetSurface().GetNodes() == former.GetNodes() ? FollowedT::Same : FollowedT::Moved;
}

// --- Computing

// When loading has taken points out or lost the boundary, the user looks at what is left first.
bool SurVolModelC::Triangulate()
{
    const GUI::HourGlasC busy;
    auto& surface = GetSurface();
    const auto count = [&] { return std::pair(surface.GetInfo().surfacePoints, surface.GetInfo().boundaryPoints); };
    if (const auto before = count(); !surface.LoadPoints() || count() != before)
        return false;
    auto triangulation = surface.Triangulate();
    ODM::DbApplicationRefC record;
    const auto findRecord = [&](auto& job) { record = surface.GetApplication(job); };
    if (!triangulation || !surface.StoreTriangulation(triangulation->GetStatistics(), findRecord))
        return false;
    m_oTriangulation = std::move(triangulation);
    if (const auto duplicates = m_oTriangulation->GetNumberOfDuplicates())
        ABL::ShowMessage(M::Duplicates, std::to_wstring(duplicates));
    if (const auto outside = m_oTriangulation->GetNumberOutside())
        ABL::ShowMessage(M::Outside, std::to_wstring(outside));
    if (surface.HasMixedHeights())
        ABL::ShowMessage(M::MixedHeights);
    m_poConfig->GenerateLogfile(GetJob(), record);
    return true;
}

bool SurVolModelC::ComputeVolume()
{
    const GUI::HourGlasC busy;
    auto& surface = GetSurface();
    if (!surface.LoadPoints() || !surface.GetInfo().isTriangulationValid)
        return false;
    auto triangulation = surface.Triangulate();
    if (!triangulation)
        return false;
    const auto statistics = triangulation->GetStatistics();
    const bool isChanged = statistics != surface.GetInfo().statistics;
    Compute(m_oVolume, *triangulation, statistics.m_dArea2D);
    ODM::DbApplicationRefC record;
    const auto create = [&](auto& job) { record = CreateVolumeRecord(job, surface.GetName(), m_oVolume, statistics); };
    if (!surface.StoreTriangulation(statistics, create))
        return false;
    m_oTriangulation = std::move(triangulation);
    if (isChanged)
        ABL::ShowMessage(M::PointsChanged);
    m_poConfig->GenerateLogfile(GetJob(), record);
    return true;
}
} // namespace SUV
