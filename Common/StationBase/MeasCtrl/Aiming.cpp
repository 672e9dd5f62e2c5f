#include "Common/StationBase/MeasCtrl/Aiming.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Map/MapController.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Common/StationBase/MeasCtrl/PositTelescope.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Numerix/Angle.h"
#include "Shapecalc/Line.h"
#include "Toolbox/Log.h"

#include <numbers>

namespace WBL {
namespace {
double GetAzimuthCorrection()
{
    WPI::InstrumentSetupC setup;
    UTL_VERIFY(setup.Get());
    return setup.GetDeltaAzimuthCorrection();
}
} // namespace

double ConvertAz2Hz(double azimuth)
{
    return MAT::AdjustAngle(azimuth - GetAzimuthCorrection());
}

double ConvertHz2Az(double hz, double v)
{
    return MAT::AdjustAngle(hz + GetAzimuthCorrection() + (v > std::numbers::pi ? std::numbers::pi : 0));
}

double ConvertVAngle2Face1(double v)
{
    return v >= std::numbers::pi ? 2 * std::numbers::pi - v : v;
}

CirclesT GetCircles(double azimuth, double zenith)
{
    CirclesT circles{ConvertAz2Hz(azimuth), zenith};
    MeasurementC::Conv2Face(MeasurementC::GetFace(), circles.hz, circles.v);
    return circles;
}

CirclesT GetOrientedCircles(const WPI::MeasDataC& meas)
{
    const bool isFace2 = meas.GetFaceKind() == SDI::WMXMeasDataC::FK_Face2;
    return {MAT::AdjustAngle(meas.GetAzimuth() + (isFace2 ? std::numbers::pi : 0)), meas.GetVerticalAngle()};
}

void ShowTelescopeLine(ABL::MapDialogC& map, const SurveyModelC& model, unsigned long id)
{
    GMP::Point3DC from;
    GMP::EnvelopeC seen;
    const bool isShown = map.GetMapView()->GetPositioningState() && model.GetMeas().IsHorizontalAngleValid() &&
                         ABL::DBCommonFunctionsC::MapPosition2GeoPoint(model.GetSetup().GetStationPosition(), from) &&
                         map.GetMapView()->GetVisibleExtent(seen) && seen.Contains({from.GetX(), from.GetY()});
    if (isShown) {
        const double length = 2 * (seen.GetWidth() + seen.GetHeight()), azimuth = model.GetMeas().GetAzimuth();
        const GMP::Point3DC to(from.GetX() + length * std::sin(azimuth), from.GetY() + length * std::cos(azimuth), 0);
        map.GetTrackLayer()->SetTrackingObject(id, UTL::MakeRef<GMP::LineC>(from, to),
                                               UTL::MakeRef<GUI::LineSymbolC>());
    }
    map.GetTrackLayer()->ShowTrackingObject(id, isShown);
}

std::unique_ptr<GUI::ControllerC> MakeTurnTo(const SurveyModelC& model, const SDI::PositionC& target, bool withV)
{
    const auto sight = CalcSight(model.GetSetup().GetStationPosition(), target, model.GetSetup().GetInstrumentHeight(),
                                 model.GetConfig().GetReflectorHeight());
    const bool hasV = sight.code == MAT::RC_POSITION_HEIGHT;
    if (!hasV && sight.code != MAT::RC_POSITION)
        return nullptr;
    const auto [hz, v] = GetCircles(sight.azimuth, hasV ? sight.zenith : std::numbers::pi / 2);
    auto turn = std::make_unique<PositTelescopeControllerC>();
    if (withV && hasV)
        turn->SetDirection(hz, v);
    else
        turn->SetDirection(hz);
    return turn;
}

bool CanMeasurePrismInTwoFaces(const SurveyModelC& model)
{
    using MeasT = SDI::WMXMeasDataC;
    const auto mode = model.GetConfig().GetEDMMode();
    return model.GetConfig().GetEDMKind() == MeasT::EK_IR &&
           (mode == MeasT::EM_Standard || mode == MeasT::EM_Fast || mode == MeasT::EM_Precise);
}
} // namespace WBL
