// The way to the design point, and whether the measured point is near enough
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Common/Veltrak/Setout/SetoutModel.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Shell/WmxInformation.h"
#include "Numerix/Angle.h"
#include "Numerix/Sun.h"
#include "Obsrecords/Position.h"
#include "Unitswap/Unit.h"

namespace VK {
using namespace VAL;
using GMP::VertexC;
using RCL::DoubleC;

namespace {
constexpr double PI = std::numbers::pi;

struct PolarT {
    double distance;

    // NaN without a distance
    double azimuth;
};

PolarT GetPolar(const VertexC& from, const VertexC& to)
{
    const double east = to.GetX() - from.GetX(), north = to.GetY() - from.GetY(), distance = std::hypot(east, north);
    return {distance, distance > 0 ? MAT::AdjustAngle(std::atan2(east, north)) : GMP::GetQuietNAN4Double()};
}

double GetSunAzimuth(const VertexC& place)
{
    const SDI::PositionC position(SDI::LOCAL_GRID, {place.GetY(), place.GetX(), place.GetZ()});
    double azimuth = 0, convergence = 0;
    if (MAT::CalcWGS84SunAzimuth(azimuth, position, Unit::GetMjdNow()) == MAT::RC_OK)
        MAT::CalcMeridianConvergence(convergence, position);
    return MAT::AdjustAngle(azimuth - convergence);
}

// A point of the measurement job. Without one there is no orientation.
void SetOrientationPoint(SetoutModelC& values, const StringC& id)
{
    using ABL::DBCommonFunctionsC;
    GMP::Point3DC point;
    if (auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false); job && !id.empty())
        DBCommonFunctionsC::MapTechPoint2GeoPoint(DBCommonFunctionsC::GetMain(id, job), point);
    values.SetStr(OrientationPointName, id);
    values.SetDouble(OrientationEasting, point.GetX());
    values.SetDouble(OrientationNorthing, point.GetY());
}

// It stays while the reflector is nearly there, or nearly still.
DoubleC GetDirectionOfMovement(const SetoutModelC& values, const VertexC& measured, const VertexC& design)
{
    constexpr double NEAR = 0.5, LEAST_SPEED = 0.1;
    const PolarT step = GetPolar(values.GetPt3D(PreviousPoint), measured);
    const double seconds =
        DelayedForXSeconds(values.GetDouble(MeasTime).GetDbl(), values.GetDouble(PreviousMeasTime).GetDbl());
    const bool isMoving = GetPolar(measured, design).distance > NEAR && step.distance > LEAST_SPEED * seconds;
    return isMoving ? step.azimuth : values.GetDouble(OrientationDirection);
}

DoubleC GetOrientation(const SetoutModelC& values, OrientateT orientation, const VertexC& measured,
                       const VertexC& design)
{
    switch (orientation) {
    case OrientateT::North:
        return 0;
    case OrientateT::Sun:
        return GetSunAzimuth(measured);
    case OrientateT::LastPoint:
    case OrientateT::KnownPoint:
        return GetPolar(measured,
                        {values.GetDouble(OrientationEasting).GetDbl(), values.GetDouble(OrientationNorthing).GetDbl()})
            .azimuth;
    case OrientateT::Movement:
        return GetDirectionOfMovement(values, measured, design);
    case OrientateT::FromInstrument:
        return GetPolar(WmxInformationC::GetInstrumentPosition(), design).azimuth;
    case OrientateT::ToInstrument:
        return GetPolar(design, WmxInformationC::GetInstrumentPosition()).azimuth;
    case OrientateT::Alignment:
        return MAT::AdjustAngle(values.GetDouble(CentrelineTangent).GetDbl() +
                                (values.GetDouble(ChainageIncrement) < 0 ? PI : 0));
    }
    return {};
}

// As the instrument sees it, whichever way the user faces
void GuideFromInstrument(SetoutModelC& values, const VertexC& measured, const VertexC& design)
{
    const VertexC station = WmxInformationC::GetInstrumentPosition();
    const PolarT toPole = GetPolar(station, measured), toDesign = GetPolar(station, design);
    const double turn = MAT::CalcDirectionDifference(toPole.azimuth, toDesign.azimuth);
    values.SetDouble(GuideAngle, turn);
    values.SetDouble(GuideDistance, toDesign.distance - toPole.distance);
    values.SetDouble(GuideDirection, toDesign.azimuth);
    values.SetDouble(GuideAlong, toDesign.distance * std::cos(turn) - toPole.distance);
    values.SetDouble(GuideAcross, toDesign.distance * std::sin(turn));
    values.SetDouble(GuideForward, toPole.distance * std::cos(turn) - toDesign.distance);
    values.SetDouble(GuideSideways, -toPole.distance * std::sin(turn));
}

void GuideFromPole(SetoutModelC& values, OrientateT orientation)
{
    const DoubleC distance = values.GetDouble(DistanceToPoint);
    const double turn = std::remainder(values.GetDouble(RelativeDirection).GetDbl(), 2 * PI);
    const DoubleC along = distance == 0 ? 0 : distance * std::cos(turn),
                  across = distance == 0 ? 0 : distance * std::sin(turn);
    values.SetDouble(GuideAngle, turn);
    values.SetDouble(GuideDistance, distance);
    values.SetDouble(GuideDirection, values.GetDouble(DirectionToPoint));
    values.SetDouble(GuideAlong, along);
    values.SetDouble(GuideAcross, across);
    const bool isAlongRoad = orientation == OrientateT::Alignment;

    // The point to stake of a layer lies abreast of the reflector.
    const bool isAbreast = GetObjectKind(Configs().GetActiveSetoutType()) == ObjectKindT::Layer;
    const DoubleC aside = isAbreast ? 0 : values.GetDouble(DeltaOffset);
    const double sense =
        (isAlongRoad ? values.GetDouble(ChainageIncrement) < 0 : orientation == OrientateT::North) ? -1 : 1;
    values.SetDouble(GuideForward, sense * (isAlongRoad ? values.GetDouble(DeltaChainage) : along));
    values.SetDouble(GuideSideways, sense * (isAlongRoad ? aside : across));
}
} // namespace

void SetoutModelC::CalcGuidanceValues()
{
    RoadConfigModelC& settings = *Configs().GetActiveRoadConfigModel();
    const OrientateT orientation = settings.GetOrientate();
    const VertexC measured = GetPt3D(MeasuredPoint);
    const VertexC design(GetDouble(DesignEasting).GetDbl(), GetDouble(DesignNorthing).GetDbl());
    const PolarT way = GetPolar(measured, design);
    if (std::isnan(way.distance))
        return InitValue(OrientationDirection);
    if (orientation == OrientateT::LastPoint || orientation == OrientateT::KnownPoint)
        SetOrientationPoint(*this,
                            orientation == OrientateT::LastPoint ? settings.m_strLastPoint : settings.m_strKnownPoint);
    SetDouble(OrientationDirection, GetOrientation(*this, orientation, measured, design));
    SetDouble(DistanceToPoint, way.distance);
    SetDouble(DirectionToPoint, way.azimuth);
    SetDouble(RelativeDirection, way.azimuth - GetDouble(OrientationDirection));
    if (orientation == OrientateT::FromInstrument || orientation == OrientateT::ToInstrument)
        GuideFromInstrument(*this, measured, design);
    else
        GuideFromPole(*this, orientation);
}

std::vector<StringC> SetoutModelC::CheckTolerance() const
{
    using Q = QualityCheckT;
    const RoadConfigModelC& settings = *Configs().GetActiveRoadConfigModel();
    const Q check = settings.m_eQualityCheck;
    std::vector<StringC> objections;
    const auto object = [&](unsigned short name, const DoubleC& value) {
        objections.push_back(Text(name) + L": " + GUI::EditDistanceCtrlC::Value2String(value.GetDbl(), true));
    };
    const auto checkInPlan = [&](long id, double limit, unsigned short name) {
        const DoubleC ground = GridDistToGroundDist(GetDouble(id));
        if (ground > limit || ground < -limit)
            object(name, ground);
    };
    if (check == Q::ChainageOffsetHeight || check == Q::ChainageOffset) {
        checkInPlan(DeltaChainage, settings.m_dChainageLimit, T::DeltaChainage);
        checkInPlan(DeltaOffset, settings.m_dOffsetLimit, T::DeltaOffset);
    }
    if (check == Q::PositionHeight || check == Q::Position)
        checkInPlan(DistanceToPoint, settings.m_dPositionLimit, T::DistanceToPoint);
    if (check == Q::ChainageOffsetHeight || check == Q::PositionHeight || check == Q::Height) {
        const DoubleC fill = GetDouble(CutFill);
        if (fill > settings.m_dUpperHeightLimit || fill < settings.m_dLowerHeightLimit)
            object(T::DeltaHeight, fill);
    }
    return objections;
}

bool SetoutModelC::IsOutOfTolerance() const
{
    StringC lines;
    for (const StringC& objection : CheckTolerance())
        lines += objection + L"\n";
    return !lines.empty() && ABL::ShowMessage(M::OutOfTolerance, lines) != GUI::MessageDialogC::MBR_OK;
}
} // namespace VK
