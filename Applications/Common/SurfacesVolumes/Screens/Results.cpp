#include "Applications/Common/SurfacesVolumes/Screens/Screens.h"

namespace SUV {
namespace {
// The summary, the details and the map with the triangles, of what has just been computed. When points have moved
// meanwhile, it is computed again; false: the user returns to the step before.
class ResultsC : public PagesC {
public:
    ResultsC(SurVolModelC& model, unsigned short title, unsigned short summaryHelp, unsigned short detailsHelp,
             bool (*compute)(SurVolModelC&))
        : PagesC(model, title),
          m_oSummary(AddLines(T::SummaryTab, summaryHelp)),
          m_oDetails(AddLines(T::DetailsTab, detailsHelp)),
          m_fnCompute(compute)
    {
        AddMapPage(true);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        m_oObserver.Attach(model.m_oRead);
    }

    GUI::StandardDialogC& m_oSummary;
    GUI::StandardDialogC& m_oDetails;

private:
    GUI::StandardDialogC& AddLines(unsigned short tab, unsigned short help)
    {
        auto* const page = AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), APPLICATION, tab);
        page->SetHelpTok(help);
        return *page;
    }

    void Follow(unsigned short followed, unsigned long)
    {
        if (SurVolModelC::FollowedT{followed} == SurVolModelC::FollowedT::Moved)
            Close(m_fnCompute(m_oModel) ? EC_Again : EC_KEY_ESC);
    }

    bool (*const m_fnCompute)(SurVolModelC&);
    OBS::ObserverC m_oObserver{&ResultsC::Follow, this, OBS::UM_IMMEDIATE};
};

void AddHeights(GUI::StandardDialogC& page, const TRI::StatisticsT& statistics)
{
    AddValue(page, L::IC_Distance, T::MinHeight, statistics.m_dMinZ);
    AddValue(page, L::IC_Distance, T::MaxHeight, statistics.m_dMaxZ);
    page.InsertEmptyLine();
}

void AddVolume(GUI::StandardDialogC& page, unsigned short label, double volume)
{
    constexpr double LARGEST = 1e9;
    AddValue(page, L::IC_Volume, label, volume)->GetNumberInputCtrl()->SetRangeStd(-LARGEST, LARGEST);
}

void AddVolumeSummary(GUI::StandardDialogC& page, const SurfaceInfoT& surface, const VolumeC& volume)
{
    const bool isStockpile = volume.method == MethodT::Stockpile, isToPoint = volume.method == MethodT::ToPoint;
    AddValue(page, L::IC_String, isStockpile ? T::SurfaceName : T::FromSurface, surface.name);
    if (isToPoint)
        AddValue(page, L::IC_String, T::RefPoint, volume.refPointId);
    if (isStockpile)
        page.InsertEmptyLine();
    else
        AddValue(page, L::IC_Distance, isToPoint ? T::RefPointHeight : T::ToHeight, volume.referenceHeight);
    if (!isToPoint)
        page.InsertEmptyLine();
    AddValue(page, L::IC_Area, T::Area, surface.statistics.m_dArea2D);
    if (!isStockpile) {
        AddVolume(page, T::Cut, volume.cut);
        AddVolume(page, T::Fill, volume.fill);
    }
    AddVolume(page, T::Volume, volume.total);
}
} // namespace

ScreenT MakeTriangulationResults(SurVolModelC& model)
{
    auto screen = std::make_unique<ResultsC>(model, T::TriangulationTitle, T::TriangulationSummaryHelp,
                                             T::TriangulationDetailsHelp, [](auto& m) { return m.Triangulate(); });
    screen->SetFunctionKey(FncKeys::F4, GUI::TextT(T::DxfKey, APPLICATION),
                           [&model, &results = *screen] { results.Open(MakeStoreDxfScreen(model)); });
    const auto& surface = model.GetSurface().GetInfo();

    auto& summary = screen->m_oSummary;
    AddValue(summary, L::IC_String, T::SurfaceName, surface.name);
    summary.InsertEmptyLine();
    AddValue(summary, L::IC_Area, T::Area, surface.statistics.m_dArea2D);
    AddValue(summary, L::IC_Integer, T::Triangles, surface.statistics.m_ulTriangles);
    summary.InsertEmptyLine();
    AddValue(summary, L::IC_Integer, T::SurfacePoints, surface.surfacePoints);
    AddValue(summary, L::IC_Integer, T::BoundaryPoints, surface.boundaryPoints);

    auto& details = screen->m_oDetails;
    AddValue(details, L::IC_Integer, T::Nodes, model.m_oTriangulation.value().GetNumberOfNodes());
    details.InsertEmptyLine();
    AddHeights(details, surface.statistics);
    AddValue(details, L::IC_Distance, T::LongestSide, surface.statistics.m_dMaxSide2D);
    AddValue(details, L::IC_Area, T::Area3D, surface.statistics.m_dArea3D);
    return screen;
}

ScreenT MakeVolumeResults(SurVolModelC& model)
{
    // The height of its reference point may be another, too.
    const auto help = model.m_oVolume.method == MethodT::Stockpile ? T::StockpileSummaryHelp : T::VolumeSummaryHelp;
    auto screen =
        std::make_unique<ResultsC>(model, T::VolumeTitle, help, T::VolumeDetailsHelp, [](auto&) { return false; });
    const auto& surface = model.GetSurface().GetInfo();
    AddVolumeSummary(screen->m_oSummary, surface, model.m_oVolume);

    auto& details = screen->m_oDetails;
    AddHeights(details, surface.statistics);
    AddValue(details, L::IC_Distance, T::AverageThickness, model.m_oVolume.averageThickness);
    details.InsertEmptyLine();
    AddValue(details, L::IC_Distance, T::Perimeter, surface.statistics.m_dPerimeter2D);
    return screen;
}
} // namespace SUV
