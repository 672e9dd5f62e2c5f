#include "Unitswap/ConversionPlan.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace CVT {
namespace {
using SDI::CrsC;
using CoordsT = SDI::CoordinatePointC;

constexpr double DEGREES = 180 / std::numbers::pi;
constexpr int MAX_STEPS = 20;

enum TransformationKindT { TK_NONE = 0, TK_HELMERT_3D = 1 };
enum CountryModelKindT { CM_CARTESIAN = 1, CM_GEODETIC = 2, CM_GRID = 3 };

bool IsUsable(const EllipsoidC* ellipsoid)
{
    return ellipsoid && ellipsoid->GetSemiMajorAxis() > 0 && ellipsoid->GetFlattening() >= 0 &&
           ellipsoid->GetFlattening() < 1;
}

bool IsWgs84(const EllipsoidC& ellipsoid)
{
    return ellipsoid.GetSemiMajorAxis() == WGS84.GetSemiMajorAxis() &&
           std::abs(ellipsoid.GetFlattening() - WGS84.GetFlattening()) < 1e-15;
}

// None for a transformation that cannot be computed or doesn't belong here.
std::optional<TransformerC> MakeTransformer(const TransformationC* transformation, bool space)
{
    if (!transformation || transformation->GetTransformationKind() == TK_NONE)
        return TransformerC(TransformationC());
    if ((transformation->GetTransformationKind() == TK_HELMERT_3D) != space)
        return std::nullopt;
    try {
        return TransformerC(*transformation);
    } catch (const ErrorC&) {
        return std::nullopt;
    }
}

const TransformerC& Need(const std::optional<TransformerC>& transformer, int errorKind)
{
    if (!transformer)
        throw ErrorC(errorKind);
    return *transformer;
}

// Whether the transformation of the set leads to orthometric heights.
template <class ParametersT>
bool LeadsToOrthometric(const TransformationC* transformation)
{
    const auto* parameters =
        transformation ? dynamic_cast<const ParametersT*>(transformation->GetParameters()) : nullptr;
    return parameters && parameters->GetHeightKind() == CrsC::HK_Orthometric;
}

CoordsT Add(const CoordsT& a, const CoordsT& b, double factor = 1)
{
    return {a.GetOrd1() + factor * b.GetOrd1(), a.GetOrd2() + factor * b.GetOrd2(), a.GetOrd3() + factor * b.GetOrd3()};
}

CoordsT WithHeight(const CoordsT& coords, double height)
{
    return {coords.GetOrd1(), coords.GetOrd2(), height};
}
} // namespace

CoordsT ToCartesian(const EllipsoidC& ellipsoid, const CoordsT& geodetic)
{
    const double f = ellipsoid.GetFlattening();
    const double e2 = f * (2 - f);
    const double sinLat = std::sin(geodetic.GetOrd1());
    const double cosLat = std::cos(geodetic.GetOrd1());
    const double normal = ellipsoid.GetSemiMajorAxis() / std::sqrt(1 - e2 * sinLat * sinLat);
    const double p = (normal + geodetic.GetOrd3()) * cosLat;
    return {p * std::cos(geodetic.GetOrd2()), p * std::sin(geodetic.GetOrd2()),
            (normal * (1 - e2) + geodetic.GetOrd3()) * sinLat};
}

CoordsT ToGeodetic(const EllipsoidC& ellipsoid, const CoordsT& cartesian)
{
    constexpr double NEAREST = 100'000; // to the centre, where the latitude stops being defined
    const double a = ellipsoid.GetSemiMajorAxis();
    const double f = ellipsoid.GetFlattening();
    const double b = a * (1 - f);
    const double e2 = f * (2 - f);
    const double p = std::hypot(cartesian.GetOrd1(), cartesian.GetOrd2());
    const double z = cartesian.GetOrd3();
    if (!(p + std::abs(z) > NEAREST) || std::isinf(p + z))
        throw ErrorC(ErrorC::EK_NOT_CONVERTIBLE);

    // Bowring's formula, repeated with the better reduced latitude: sine and cosine stand for the angle.
    double sinLat = a * z, cosLat = b * p;
    for (int step = 0; step < 3; ++step) {
        const double reduced = std::sqrt(sinLat * sinLat + cosLat * cosLat);
        const double s = sinLat / reduced, c = cosLat / reduced;
        sinLat = (z + e2 / (1 - e2) * b * s * s * s) * (1 - f);
        cosLat = p - e2 * a * c * c * c;
    }
    sinLat /= 1 - f;
    const double length = std::sqrt(sinLat * sinLat + cosLat * cosLat);
    const double s = sinLat / length, c = cosLat / length;
    return {std::atan2(sinLat, cosLat), std::atan2(cartesian.GetOrd2(), cartesian.GetOrd1()),
            p * c + z * s - a * std::sqrt(1 - e2 * s * s)};
}

ConversionPlanC::ConversionPlanC(const TransformationSetC& set)
    : m_oSet(set), m_oDatum(TransformerC(TransformationC())), m_oProjected(m_oDatum), m_oLocal(m_oDatum)
{
    const int kind = m_oSet.GetKind();
    if (kind == TransformationSetC::TSK_ONE_STEP)
        m_pEllipsoid = &WGS84;
    else if (IsUsable(m_oSet.GetReferenceEllipsoid()))
        m_pEllipsoid = m_oSet.GetReferenceEllipsoid();
    if (m_pEllipsoid && m_oSet.GetProjection())
        m_oProjection.emplace(*m_oSet.GetProjection(), *m_pEllipsoid);

    const TransformationC* const datum = m_oSet.GetDatumTransformation();
    const TransformationC* const projected = m_oSet.GetProjectedTransformation();
    if (kind != TransformationSetC::TSK_ONE_STEP) {
        m_oDatum = MakeTransformer(datum, true);
        m_bDatumStep = (datum && datum->GetParameters()) || (m_pEllipsoid && !IsWgs84(*m_pEllipsoid));
    }
    if (kind != TransformationSetC::TSK_CLASSIC_3D)
        m_oProjected = MakeTransformer(projected, false);

    if (const GeoidModelC* model = m_oSet.GetGeoidModel()) {
        m_poGeoid = std::make_unique<LazyGridC>(model->GetFileName(), ErrorC::EK_GEOID_FILE);
        m_oGeoidPlace.local = model->GetDatumKind() != CrsC::DK_WGS84;
        m_oGeoidPlace.grid = m_oGeoidPlace.local && model->GetSystemKind() == CrsC::SK_Grid;
    } else if (kind == TransformationSetC::TSK_CLASSIC_3D) {
        if (LeadsToOrthometric<Helmert3dTrfParamC>(datum))
            m_eEllipsoidHeight = m_eGridHeight = CrsC::HK_Orthometric;
    } else if (LeadsToOrthometric<Hybrid3dTrfParamC>(projected) || LeadsToOrthometric<Approx1dTrfParamC>(projected)) {
        m_eGridHeight = CrsC::HK_Orthometric;
    }
    if (const CSCSModelC* model = m_oSet.GetCSCSModel()) {
        m_poCountryModel = std::make_unique<LazyGridC>(model->GetFileName(), ErrorC::EK_CSCS_FILE);
        m_bDatumStep |= model->GetModelKind() == CM_CARTESIAN;
    }

    if (const TransformationC* local = m_oSet.GetLocalTransformation()) {
        m_oLocal = MakeTransformer(local, false);
        if (m_oLocal)
            m_oDistribution = ResidualDistributionC(*local, *m_oLocal, m_oSet.GetResidualDistributionKind());
    } else if (const auto* determined = kind == TransformationSetC::TSK_CLASSIC_3D ? datum : projected;
               determined && m_oSet.GetResidualDistributionKind() != 0)
    {
        m_oGridDistribution = DistributeInGrid(*determined);
    }
}

ResidualDistributionC ConversionPlanC::DistributeInGrid(const TransformationC& determined) const
{
    std::vector<ResidualDistributionC::ControlT> controls;
    for (unsigned i = 0; i < determined.GetNumberControlPointPairs(); ++i) {
        const ControlPointPairC& pair = determined.GetControlPointPair(i);
        const TransformationControlPointC &source = pair.GetSourcePoint(), &target = pair.GetDestinationPoint();
        CoordsT place = Add(target.GetCoordinatePoint(), pair.GetDestinationResidual());
        try {
            if (target.GetCoordinateReferenceSystem().GetSystemKind() != CrsC::SK_Grid)
                place = Move(Read(SDI::PositionC(source.GetCoordinateReferenceSystem(), source.GetCoordinatePoint())),
                             {true, true})
                            .coords;
        } catch (const ErrorC&) {
            continue; // without a place its residual cannot be spread
        }
        controls.push_back({place.GetOrd1(), place.GetOrd2(), pair.GetDestinationResidual(), pair.GetStatus()});
    }
    return {controls, m_oSet.GetResidualDistributionKind()};
}

std::shared_ptr<const GridModelC> ConversionPlanC::LazyGridC::Get() const
{
    const std::lock_guard lock(m_oMutex);
    if (!m_pGrid)
        m_pGrid = GridModelC::Load(m_strPath, m_iErrorKind);
    return m_pGrid;
}

void ConversionPlanC::Convert(const SDI::PositionC& source, SDI::PositionC& target, CrsC::SystemKindT system,
                              CrsC::DatumKindT datum) const
{
    const CrsC& crs = source.GetCRS();
    const bool local = datum != CrsC::DK_WGS84;
    if (crs.GetSystemKind() == system && (crs.GetDatumKind() != CrsC::DK_WGS84) == local) {
        target = source;
        return;
    }

    PointT point = Read(source);
    const PointT start = point;
    const SDI::UndulationMementoC& memento = source.GetUndulationMemento();
    std::optional<ErrorC> outsideGeoid;
    // The height in the kind; as it was when that is not possible. The undulation is that of the start where the geoid
    // model knows it, which saves the way back.
    const auto turnHeight = [&](CrsC::HeightKindT kind) {
        try {
            const PointT& where = start.place == m_oGeoidPlace ? start : point;
            if (const std::optional<double> height = TurnHeight(point, kind, where, memento)) {
                point.coords.SetOrd3(*height);
                point.kind = kind;
            }
        } catch (const ErrorC& error) {
            if (error.GetKind() != ErrorC::EK_NO_GEOID)
                throw;
            outsideGeoid = error;
        }
    };

    const PlaceT goal{system == CrsC::SK_Grid, local};
    const bool passes = point.kind == CrsC::HK_None || (goal.grid && KeepsCartesian(point.kind));
    if (!passes && point.kind != GetCarriedKind(point.place))
        turnHeight(GetCarriedKind(point.place));
    point = Move(point, goal);
    if (m_poGeoid && goal == PlaceT{true, true} && point.kind == CrsC::HK_Ellipsoidal && !outsideGeoid) {
        turnHeight(CrsC::HK_Orthometric);
        if (outsideGeoid) {
            point.coords.SetOrd3(start.coords.GetOrd3());
            point.kind = start.kind;
        }
    }
    Write(source, point, system, target);
    if (outsideGeoid)
        throw *outsideGeoid;
}

void ConversionPlanC::ConvertToMathGrid(const SDI::PositionC& source, SDI::PositionC& target) const
{
    SDI::PositionC result;
    Convert(source, result, CrsC::SK_Grid, CrsC::DK_Local);
    const bool hasHeight = result.GetCRS().GetHeightKind() != CrsC::HK_None;
    double x = 0, y = 0, z = 0;
    Need(m_oLocal, ErrorC::EK_PROJECTED).ApplyForward(result.GetNorth(), result.GetEast(), result.GetHeight(), x, y, z);
    m_oDistribution.Correct(result.GetNorth(), result.GetEast(), x, y, z);
    result.SetCoords(CoordsT(x, y, hasHeight ? z : 0));
    target = result;
}

bool ConversionPlanC::TransformHeight(SDI::PositionC& position, CrsC::HeightKindT kind) const
{
    const CrsC& crs = position.GetCRS();
    if (crs.GetHeightKind() == kind)
        return true;
    if (crs.GetHeightKind() == CrsC::HK_None || crs.GetSystemKind() == CrsC::SK_None ||
        crs.GetSystemKind() == CrsC::SK_Cartesian)
        return false;

    const SDI::UndulationMementoC& memento = position.GetUndulationMemento();
    std::optional<double> height;
    if (crs.GetSystemKind() == CrsC::SK_Vertical) {
        if (memento.IsValid())
            height = position.GetHeight() + (kind == CrsC::HK_Orthometric ? -1.0 : 1.0) * memento.GetUndulation();
    } else {
        const PointT point = Read(position);
        height = TurnHeight(point, kind, point, memento);
    }
    if (!height)
        return false;
    position.GetCoords().SetOrd3(*height);
    position.GetCRS().SetHeightKind(kind);
    return true;
}

double ConversionPlanC::GetGridScaleFactor(double north, double east) const
{
    const MapProjectionC& projection = NeedProjection();
    const TransformerC& transformer = Need(m_oProjected, ErrorC::EK_PROJECTED);
    double x = 0, y = 0, z = 0;
    transformer.ApplyBackward(north, east, 0, x, y, z);
    const CoordsT grid = RemoveCountryShift(CM_GRID, CoordsT(x, y, 0));
    return transformer.GetPlaneScale() * projection.GetPosScaleFactor(true, grid.GetOrd1(), grid.GetOrd2());
}

bool ConversionPlanC::HasLocalSystem() const
{
    const int kind = m_oSet.GetKind();
    return kind == TransformationSetC::TSK_CLASSIC_3D || kind == TransformationSetC::TSK_ONE_STEP ||
           kind == TransformationSetC::TSK_TWO_STEP;
}

const EllipsoidC& ConversionPlanC::GetEllipsoidOf(bool local) const
{
    if (!local)
        return WGS84;
    if (!HasLocalSystem())
        throw ErrorC(ErrorC::EK_NO_SET);
    if (!m_pEllipsoid)
        throw ErrorC(ErrorC::EK_INCOMPLETE_SET);
    return *m_pEllipsoid;
}

const MapProjectionC& ConversionPlanC::NeedProjection() const
{
    GetEllipsoidOf(true);
    if (!m_oProjection)
        throw ErrorC(ErrorC::EK_INCOMPLETE_SET);
    return *m_oProjection;
}

CrsC::HeightKindT ConversionPlanC::GetCarriedKind(PlaceT place) const
{
    if (!place.local)
        return CrsC::HK_Ellipsoidal;
    return place.grid ? m_eGridHeight : m_eEllipsoidHeight;
}

bool ConversionPlanC::KeepsCartesian(HeightKindT kind) const
{
    const TransformationC* const datum = m_oSet.GetDatumTransformation();
    return kind == CrsC::HK_Orthometric && m_oSet.GetKind() == TransformationSetC::TSK_CLASSIC_3D &&
           !(datum && datum->GetParameters());
}

ConversionPlanC::PointT ConversionPlanC::Read(const SDI::PositionC& source) const
{
    const CrsC& crs = source.GetCRS();
    PointT point{.place = {crs.GetSystemKind() == CrsC::SK_Grid, crs.GetDatumKind() != CrsC::DK_WGS84},
                 .coords = source.GetCoords(),
                 .kind = crs.GetHeightKind()};
    if (crs.GetSystemKind() == CrsC::SK_Cartesian) {
        point.coords = ToGeodetic(GetEllipsoidOf(point.place.local), point.coords);
        // Callers leave out the height kind of cartesian positions; one made from a plan position lies on the
        // ellipsoid.
        if (point.kind == CrsC::HK_None && std::abs(point.coords.GetOrd3()) > 1e-4)
            point.kind = CrsC::HK_Ellipsoidal;
    } else if ((crs.GetSystemKind() != CrsC::SK_Ellipsoidal && !(point.place == PlaceT{true, true})) ||
               !std::isfinite(point.coords.GetOrd1()) || !std::isfinite(point.coords.GetOrd2()))
    {
        throw ErrorC(ErrorC::EK_NOT_CONVERTIBLE);
    }
    if (point.kind == CrsC::HK_None || !std::isfinite(point.coords.GetOrd3())) {
        point.kind = CrsC::HK_None;
        point.coords.SetOrd3(0);
    }
    return point;
}

void ConversionPlanC::Write(const SDI::PositionC& source, const PointT& point, CrsC::SystemKindT system,
                            SDI::PositionC& target) const
{
    SDI::PositionC result = source;
    const CoordsT coords = WithHeight(point.coords, point.kind == CrsC::HK_None ? 0 : point.coords.GetOrd3());
    result.SetCoords(system == CrsC::SK_Cartesian ? ToCartesian(GetEllipsoidOf(point.place.local), coords) : coords);
    result.SetCRS(CrsC(system, point.place.local ? CrsC::DK_Local : CrsC::DK_WGS84, point.kind));
    target = result;
}

ConversionPlanC::PointT ConversionPlanC::Move(const PointT& point, PlaceT to) const
{
    if (point.place == to)
        return point;
    const PointT geodetic = point.place.grid ? Unproject(point) : point;
    const PointT there = geodetic.place.local == to.local ? geodetic
                         : to.local                       ? ToLocalDatum(geodetic)
                                                          : ToWgs84Datum(geodetic);
    return to.grid ? Project(there) : there;
}

ConversionPlanC::PointT ConversionPlanC::Project(const PointT& point) const
{
    const TransformerC& transformer = Need(m_oProjected, ErrorC::EK_PROJECTED);
    const CoordsT geodetic = AddCountryShift(CM_GEODETIC, point.coords);
    double north = 0, east = 0;
    NeedProjection().Forward(geodetic.GetOrd1(), geodetic.GetOrd2(), north, east);
    const CoordsT grid = AddCountryShift(CM_GRID, CoordsT(north, east, point.coords.GetOrd3()));
    double height = 0;
    transformer.ApplyForward(grid.GetOrd1(), grid.GetOrd2(), grid.GetOrd3(), north, east, height);
    m_oGridDistribution.Correct(north, east, north, east, height);

    const bool carried = point.kind == m_eEllipsoidHeight;
    return {.place = {true, true},
            .coords = {north, east, carried ? height : point.coords.GetOrd3()},
            .kind = carried ? m_eGridHeight : point.kind};
}

ConversionPlanC::PointT ConversionPlanC::Unproject(const PointT& point) const
{
    double x = point.coords.GetOrd1(), y = point.coords.GetOrd2(), height = point.coords.GetOrd3();
    m_oGridDistribution.Restore(x, y, height);
    Need(m_oProjected, ErrorC::EK_PROJECTED).ApplyBackward(x, y, height, x, y, height);
    const CoordsT grid = RemoveCountryShift(CM_GRID, CoordsT(x, y, 0));
    double lat = 0, lon = 0;
    NeedProjection().Inverse(grid.GetOrd1(), grid.GetOrd2(), lat, lon);

    const bool carried = point.kind == m_eGridHeight;
    return {.place = {false, true},
            .coords = RemoveCountryShift(CM_GEODETIC, CoordsT(lat, lon, carried ? height : point.coords.GetOrd3())),
            .kind = carried ? m_eEllipsoidHeight : point.kind};
}

ConversionPlanC::PointT ConversionPlanC::ToLocalDatum(const PointT& point) const
{
    const CoordsT coords = ToLocalDatum(point.coords);
    if (point.kind == CrsC::HK_Ellipsoidal)
        return {.place = {false, true}, .coords = coords, .kind = m_eEllipsoidHeight};
    if (KeepsCartesian(point.kind))
        return {.place = {false, true}, .coords = coords, .kind = point.kind};
    return {.place = {false, true}, .coords = WithHeight(coords, point.coords.GetOrd3()), .kind = point.kind};
}

ConversionPlanC::PointT ConversionPlanC::ToWgs84Datum(const PointT& point) const
{
    if (point.kind == m_eEllipsoidHeight)
        return {.place = {false, false}, .coords = ToWgs84Datum(point.coords), .kind = CrsC::HK_Ellipsoidal};
    if (KeepsCartesian(point.kind))
        return {.place = {false, false}, .coords = ToWgs84Datum(point.coords), .kind = point.kind};

    // The height passes as it is: find the plan position that leads here with that height on WGS 84.
    const double height = point.coords.GetOrd3();
    CoordsT local = point.coords;
    CoordsT coords = ToWgs84Datum(local);
    for (int step = 0; step < MAX_STEPS && std::abs(coords.GetOrd3() - height) > 1e-6; ++step) {
        local.SetOrd3(local.GetOrd3() - (coords.GetOrd3() - height));
        coords = ToWgs84Datum(local);
    }
    return {.place = {false, false}, .coords = WithHeight(coords, height), .kind = point.kind};
}

CoordsT ConversionPlanC::ToLocalDatum(const CoordsT& geodetic) const
{
    const EllipsoidC& ellipsoid = GetEllipsoidOf(true);
    const TransformerC& transformer = Need(m_oDatum, ErrorC::EK_DATUM);
    if (!m_bDatumStep)
        return geodetic;
    const CoordsT from = ToCartesian(WGS84, geodetic);
    double x = 0, y = 0, z = 0;
    transformer.ApplyForward(from.GetOrd1(), from.GetOrd2(), from.GetOrd3(), x, y, z);
    return ToGeodetic(ellipsoid, AddCountryShift(CM_CARTESIAN, CoordsT(x, y, z)));
}

CoordsT ConversionPlanC::ToWgs84Datum(const CoordsT& geodetic) const
{
    const EllipsoidC& ellipsoid = GetEllipsoidOf(true);
    const TransformerC& transformer = Need(m_oDatum, ErrorC::EK_DATUM);
    if (!m_bDatumStep)
        return geodetic;
    const CoordsT from = RemoveCountryShift(CM_CARTESIAN, ToCartesian(ellipsoid, geodetic));
    double x = 0, y = 0, z = 0;
    transformer.ApplyBackward(from.GetOrd1(), from.GetOrd2(), from.GetOrd3(), x, y, z);
    return ToGeodetic(WGS84, CoordsT(x, y, z));
}

std::optional<double> ConversionPlanC::TurnHeight(const PointT& point, HeightKindT kind, const PointT& where,
                                                  const SDI::UndulationMementoC& memento) const
{
    if (point.kind == kind)
        return point.coords.GetOrd3();
    if (point.kind == CrsC::HK_None)
        return std::nullopt;
    const std::optional<double> undulation = GetUndulation(where, memento);
    if (!undulation)
        return std::nullopt;
    return point.coords.GetOrd3() + (kind == CrsC::HK_Orthometric ? -*undulation : *undulation);
}

std::optional<double> ConversionPlanC::GetUndulation(const PointT& point, const SDI::UndulationMementoC& memento) const
{
    if (!m_poGeoid || (point.place != m_oGeoidPlace && !HasLocalSystem()))
        return memento.IsValid() ? std::optional<double>(memento.GetUndulation()) : std::nullopt;

    const PointT there = Move({.place = point.place, .coords = WithHeight(point.coords, 0)}, m_oGeoidPlace);
    const double unit = m_oGeoidPlace.grid ? 1 : DEGREES;
    const auto values = m_poGeoid->Get()->Interpolate(there.coords.GetOrd1() * unit, there.coords.GetOrd2() * unit);
    if (!values)
        throw ErrorC(ErrorC::EK_NO_GEOID);
    return (*values)[0];
}

CoordsT ConversionPlanC::GetCountryShift(const CoordsT& coords) const
{
    const int kind = m_oSet.GetCSCSModel()->GetModelKind();
    const std::shared_ptr<const GridModelC> grid = m_poCountryModel->Get();
    if (grid->GetValueCount() != (kind == CM_CARTESIAN ? 3 : 2))
        throw ErrorC(ErrorC::EK_CSCS_FILE);
    const CoordsT place = kind == CM_CARTESIAN ? ToGeodetic(GetEllipsoidOf(true), coords) : coords;
    const double unit = kind == CM_GRID ? 1 : DEGREES;
    const auto values = grid->Interpolate(place.GetOrd1() * unit, place.GetOrd2() * unit);
    if (!values)
        throw ErrorC(ErrorC::EK_NO_CSCS);
    const double shiftUnit = kind == CM_GEODETIC ? DEGREES : 1;
    return {(*values)[0] / shiftUnit, (*values)[1] / shiftUnit, (*values)[2]};
}

CoordsT ConversionPlanC::AddCountryShift(int modelKind, const CoordsT& coords) const
{
    if (!m_poCountryModel || m_oSet.GetCSCSModel()->GetModelKind() != modelKind)
        return coords;
    return Add(coords, GetCountryShift(coords));
}

CoordsT ConversionPlanC::RemoveCountryShift(int modelKind, const CoordsT& coords) const
{
    if (!m_poCountryModel || m_oSet.GetCSCSModel()->GetModelKind() != modelKind)
        return coords;
    const double enough = modelKind == CM_GEODETIC ? 1e-14 : 1e-8;
    CoordsT result = coords;
    for (int step = 0; step < MAX_STEPS; ++step) {
        const CoordsT next = Add(coords, GetCountryShift(result), -1);
        const CoordsT change = Add(next, result, -1);
        result = next;
        if (std::abs(change.GetOrd1()) + std::abs(change.GetOrd2()) + std::abs(change.GetOrd3()) < enough)
            break;
    }
    return result;
}
} // namespace CVT
