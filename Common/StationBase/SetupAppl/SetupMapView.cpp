#include "Common/StationBase/SetupAppl/SetupMapView.h"

#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Numerix/Measurement.h"
#include "Registry/Texts.h"
#include "Shapecalc/Line.h"

#include <cmath>

namespace WBL {
namespace {
using GMP::Point3DC;
using GMP::RefCountPtrC;

constexpr long DLG_Map = 4;
constexpr unsigned short ICON_Station = 254;
constexpr unsigned short ICON_Target = 230;
constexpr GUI::ColorT BLACK{0, 0, 1};
constexpr GUI::ColorT GREY{8, 8, 1};

class TouchArrowFitRC : public UTL::CommandI {
public:
    explicit TouchArrowFitRC(ABL::MapDialogC& map) : m_oMap(map) {}
    long Execute() override
    {
        m_oMap.Fit();
        return 0;
    }

private:
    ABL::MapDialogC& m_oMap;
};

RefCountPtrC<GUI::LineSymbolC> MakeLine(GUI::ColorT colour)
{
    const RefCountPtrC<GUI::LineSymbolC> line(new GUI::LineSymbolC);
    line->SetColor(colour);
    return line;
}

RefCountPtrC<GUI::LineSymbolC> MakeArrow(GUI::ColorT colour)
{
    constexpr short OPEN_HEAD = 2;
    constexpr short AT_END = 3;
    const RefCountPtrC<GUI::ArrowDefC> head(new GUI::ArrowDefC);
    head->SetStyle(OPEN_HEAD);
    const auto line = MakeLine(colour);
    line->SetArrow(head, AT_END);
    return line;
}

Point3DC ToMap(const SDI::PositionC& position)
{
    return {position.GetEast(), position.GetNorth(), 0};
}
} // namespace

SetupMapViewControllerC::SetupMapViewControllerC(SetupModelC* model)
    : MapControllerC(DLG_Map, model->m_oMeasJobHelper.GetDatabase()),
      m_oModel(*model),
      m_oLayer(*GetMapDialog()->GetGraphicsLayer())
{
    constexpr short ICON_Fit = 2;
    constexpr short SMALL = 1;
    SetModel(model);
    HideMapFunctionKeys();
    SetMapFunctionKey(SHF4, {TXT::FITR});
    SetMapFunctionKey(SHF5, {TXT::RFRSH});

    auto& map = *GetMapDialog();
    map.ConfigTouchIcon1(ICON_Fit, std::make_unique<TouchArrowFitRC>(map));
    map.GetFeatureLayer()->SetVisible(false);
    const auto points = map.GetSurveyPointLayer();
    points->SetSymbolColor({8, 0, 0});
    points->SetTextColor({8, 15, 0});
    points->SetInvTextColor({8, 0, 0});
    points->SetIconType(SMALL);
    points->SetSelectable(false);

    // Until the result is set, the job has this station where the former one stood.
    points->GetFilterSetting()->SetCoordinateClass(
        static_cast<ODM::CoordClassMaskT>(ODM::CCF_WithCoordinates & ~ODM::CCF_StationReference));
}

// Before the page shows, which is when the view is fitted
void SetupMapViewControllerC::OnControllerActivated()
{
    Rebuild();
    MapControllerC::OnControllerActivated();
}

void SetupMapViewControllerC::OnTabActivated()
{
    Rebuild();
    MapControllerC::OnTabActivated();
}

void SetupMapViewControllerC::Rebuild()
{
    m_oLayer.RemoveAllElements();
    if (m_oModel.menu.method == SetupModelC::ME_LocalResection) {
        const double axis = 1.5 * m_oModel.result.localBase;
        m_oLayer.AddElement(new GMP::LineC({0, 0, 0}, {0, axis, 0}), MakeArrow(GREY));
        m_oLayer.AddElement(new GMP::LineC({0, 0, 0}, {axis, 0, 0}), MakeArrow(GREY));
    }
    const double rayLength = GetRayLength();
    for (const auto& target : m_oModel.m_oTargets) {
        if (target.eUse != SetupTargetT::TU_None)
            AddTarget(target, rayLength);
    }
    const bool showsIds = ABL::MapConfigC::Instance()->GetSurveyPointConfig()->GetTextItemVisibility(0);
    AddPoint(ToMap(m_oModel.result.position), ICON_Station,
             showsIds ? m_oModel.m_oInstrumentSetup.GetStationId() : StringC());
    if (std::exchange(m_bFitPending, false))
        GetMapDialog()->SetInitialRect();
    RefreshMap();
}

// Half way between the nearest and the farthest target
double SetupMapViewControllerC::GetRayLength() const
{
    constexpr double STANDARD = 10;
    std::vector<double> distances;
    for (const auto& target : m_oModel.m_oTargets) {
        const auto& known = target.oTargetPosition;
        if (target.eUse != SetupTargetT::TU_None && known.GetNumOfDimensions() >= 2)
            distances.push_back(std::hypot(known.GetEast() - m_oModel.result.position.GetEast(),
                                           known.GetNorth() - m_oModel.result.position.GetNorth()));
    }
    const double mean = distances.empty() ? 0 : (std::ranges::min(distances) + std::ranges::max(distances)) / 2;
    return mean > 0.01 ? mean : STANDARD;
}

void SetupMapViewControllerC::AddTarget(const SetupTargetT& target, double rayLength)
{
    constexpr unsigned long DASHED = 0x0F0F0F0F;
    const auto meas = MAT::ReduceToPoint(target.oMeasData);
    const double azimuth = MAT::GetFaceOne(meas).horizontal + m_oModel.GetOrientationChange();
    const auto station = ToMap(m_oModel.result.position);
    const auto at = [&](double distance) {
        return Point3DC(station.GetX() + distance * std::sin(azimuth), station.GetY() + distance * std::cos(azimuth),
                        0);
    };
    const auto distance = MAT::GetHorizontalDistance(meas);
    const auto from = distance ? station : at(0.3 * rayLength);
    const auto to = at(distance.value_or(rayLength));
    const auto arrow = MakeArrow(BLACK);
    if (!distance) {
        m_oLayer.AddElement(new GMP::LineC(station, from), MakeLine(BLACK));
        arrow->SetLinePattern(DASHED);
    }
    m_oLayer.AddElement(new GMP::LineC(from, to), arrow);
    const auto text =
        target.oTechPoint.IsNull() ? StringC() : GetMapDialog()->GetSurveyPointLayer()->GetPointText(target.oTechPoint);
    AddPoint(to, ICON_Target, text.empty() ? target.strPointId : text);
}

void SetupMapViewControllerC::AddPoint(const Point3DC& place, unsigned short icon, const StringC& label)
{
    const RefCountPtrC<GUI::PointSymbolIconC> symbol(new GUI::PointSymbolIconC);
    symbol->SetBitmap(icon);
    m_oLayer.AddElement(new Point3DC(place), symbol);
    const RefCountPtrC<GUI::TextSymbolC> text(new GUI::TextSymbolC);
    text->SetTextStr(label);
    text->SetOffset(8, -15);
    m_oLayer.AddElement(new Point3DC(place), text);
}

void SetupMapViewControllerC::OnMapSHF4Pressed()
{
    GetMapDialog()->Fit();
}

// The setup alone, with room for the labels
void SetupMapViewControllerC::GetApplicationDataExtent(GMP::EnvelopeC& extent)
{
    bool incomplete = false;
    if (!m_oLayer.GetExtent(extent, incomplete))
        return;
    const double x = 0.15 * extent.GetWidth();
    const double y = 0.15 * extent.GetHeight();
    extent.SetCoords(extent.GetXMin() - x, extent.GetYMin() - y, extent.GetXMax() + x, extent.GetYMax() + y);
}
} // namespace WBL
