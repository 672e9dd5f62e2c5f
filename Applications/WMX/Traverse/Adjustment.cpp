#include "Applications/WMX/Traverse/Adjustment.h"

#include "Numerix/Angle.h"

namespace TRA {
namespace {
using enum ResultKindT;

constexpr double NO_LENGTH = 1e-6;

// Coordinates in the millions leave nanometres of rounding, which are no error.
std::optional<long> ToAccuracy(double error, double distance)
{
    if (distance <= 0 || error <= NO_LENGTH)
        return std::nullopt;
    return static_cast<long>(distance / error);
}

bool HasHeights(const AdjustModelC& model)
{
    return model.start.coord->height && model.end.coord->height;
}

// Over the legs that carry the coordinates on
template <class F>
double Sum(const AdjustModelC& model, const F& value)
{
    double sum = 0;
    for (const auto& leg : model.legs)
        sum += leg.IsCarrying() ? value(leg) : 0;
    return sum;
}

double GetTotalDistance(const AdjustModelC& model)
{
    return Sum(model, [](const auto& leg) { return *leg.length; });
}

const TraverseLegC* FindLeg(const AdjustModelC& model, TRA_LegTypeT type)
{
    const auto leg = std::ranges::find(model.legs, type, &TraverseLegC::type);
    return leg == model.legs.end() ? nullptr : &*leg;
}

// The leg whose azimuth is known; null: none
const TraverseLegC* FindEndDirection(const AdjustModelC& model)
{
    return model.endAzimuth ? FindLeg(model, model.isInternalReference ? LEG_CLOSING : LEG_CLOSE_ANGLE) : nullptr;
}

TRA_AdjustErrorT CheckModel(const AdjustModelC& model)
{
    if (!model.start.coord || !model.end.coord)
        return ADJ_ERR_NO_POSITION;
    const auto lacksLength = [](const auto& leg) { return leg.IsCarrying() && !(leg.length > NO_LENGTH); };
    if (model.legs.empty() || std::ranges::any_of(model.legs, lacksLength))
        return ADJ_ERR_NO_LEGS;
    if (model.legs.front().type != LEG_TRAVERSE)
        return ADJ_ERR_FIRST_LEG;
    return FindLeg(model, LEG_CLOSING) ? ADJ_ERR_NONE : ADJ_ERR_NO_CLOSING_LEG;
}

// Goes from station to station. Observe gives angle and length of a leg from the leg and its station's back azimuth.
template <class F>
void Traverse(AdjustModelC& model, ResultKindT kind, const F& observe)
{
    PointCoordC station, next = *model.start.coord;
    double back = 0, nextBack = model.startAzimuth;
    for (auto& leg : model.legs) {
        if (leg.IsMain())
            std::tie(station, back) = std::pair(next, nextBack);
        const auto [angle, length] = observe(leg, back);
        const double azimuth = MAT::AdjustAngle(back + angle);
        auto& values = leg.results[kind] = {.angle = MAT::AdjustAngle(angle), .azimuth = azimuth};
        if (!length || leg.type == LEG_CLOSE_ANGLE)
            continue;
        values.length = length;
        values.point = {station.north + *length * std::cos(azimuth), station.east + *length * std::sin(azimuth)};
        if (HasHeights(model)) {
            values.heightDiff = leg.heightDiff;
            values.point->height = *station.height + leg.heightDiff;
        }
        if (leg.IsCarrying())
            std::tie(next, nextBack) = std::pair(*values.point, azimuth + std::numbers::pi);
    }
    auto& results = model.results[kind] =
        CalcMisclosure(*FindLeg(model, LEG_CLOSING)->results[kind].point, *model.end.coord, GetTotalDistance(model));
    if (const auto* const direction = FindEndDirection(model))
        results->angularMisclosure = MAT::CalcDirectionDifference(*model.endAzimuth, *direction->results[kind].azimuth);
}

void BalanceAngles(AdjustModelC& model)
{
    const auto measured = *model.results[Unadjusted];
    if (model.methods.angle == BalanceMethodT::None || !measured.angularMisclosure)
        return;
    const auto angles = static_cast<double>(std::ranges::count_if(model.legs, &TraverseLegC::IsMain));
    Traverse(model, Balanced, [&](const TraverseLegC& leg, double) {
        const double share = model.methods.angle == BalanceMethodT::Equal
                                 ? (leg.IsMain() ? 1 / angles : 0)
                                 : (leg.IsCarrying() ? *leg.length / measured.totalDistance : 0);
        return std::pair(leg.angle - share * *measured.angularMisclosure, leg.length);
    });
}

ResultKindT GetLatestKind(const AdjustModelC& model)
{
    return model.results[Adjusted] ? Adjusted : model.results[Balanced] ? Balanced : Unadjusted;
}

void AdjustPositions(AdjustModelC& model)
{
    if (model.methods.position == PositionMethodT::None)
        return;
    const auto kind = GetLatestKind(model);
    const auto before = *model.results[kind];
    const auto latitude = [=](const TraverseLegC& leg) { return *leg.length * std::cos(*leg.results[kind].azimuth); };
    const auto departure = [=](const TraverseLegC& leg) { return *leg.length * std::sin(*leg.results[kind].azimuth); };
    const double latitudes = Sum(model, [&](const auto& leg) { return std::abs(latitude(leg)); });
    const double departures = Sum(model, [&](const auto& leg) { return std::abs(departure(leg)); });

    // Across a straight line the transit rule has nothing to go by.
    const auto share = [&](const TraverseLegC& leg, double component, double components) {
        const bool isTransit = model.methods.position == PositionMethodT::Transit && components > NO_LENGTH;
        return isTransit ? std::abs(component) / components : *leg.length / before.totalDistance;
    };
    Traverse(model, Adjusted, [&](const TraverseLegC& leg, double back) {
        if (!leg.IsCarrying())
            return std::pair(*leg.results[kind].angle, leg.length);
        const double north = latitude(leg) - share(leg, latitude(leg), latitudes) * before.northError;
        const double east = departure(leg) - share(leg, departure(leg), departures) * before.eastError;
        return std::pair(std::atan2(east, north) - back, std::optional(std::hypot(north, east)));
    });
}

void AdjustHeights(AdjustModelC& model)
{
    if (model.methods.height == BalanceMethodT::None || !HasHeights(model))
        return;
    const auto kind = GetLatestKind(model);
    auto results = *model.results[kind];
    const double legs = Sum(model, [](const auto&) { return 1.0; });
    double station = 0, next = *model.start.coord->height;
    for (auto& leg : model.legs) {
        if (leg.IsMain())
            station = next;
        auto& values = leg.results[Adjusted];
        values.point = leg.results[kind].point;
        if (!values.point)
            continue;
        const double share =
            model.methods.height == BalanceMethodT::Equal ? 1 / legs : *leg.length / results.totalDistance;
        values.heightDiff = leg.heightDiff - (leg.IsCarrying() ? share * *results.heightError : 0);
        values.point->height = station + *values.heightDiff;
        if (leg.IsCarrying())
            next = *values.point->height;
    }
    results.heightError = next - *model.end.coord->height;
    model.results[Adjusted] = results;
}
} // namespace

double AdjustResults::GetLengthOfError() const
{
    return std::hypot(northError, eastError);
}

double AdjustResults::GetDirectionOfError() const
{
    return GetLengthOfError() > NO_LENGTH ? MAT::AdjustAngle(std::atan2(eastError, northError)) : 0;
}

std::optional<long> AdjustResults::Get2DAccuracy() const
{
    return ToAccuracy(GetLengthOfError(), totalDistance);
}

std::optional<long> AdjustResults::Get1DAccuracy() const
{
    return ToAccuracy(std::abs(heightError.value_or(0)), totalDistance);
}

AdjustResults CalcMisclosure(const PointCoordC& computed, const PointCoordC& known, double totalDistance)
{
    AdjustResults results{.northError = computed.north - known.north,
                          .eastError = computed.east - known.east,
                          .totalDistance = totalDistance};
    if (computed.height && known.height)
        results.heightError = *computed.height - *known.height;
    return results;
}

TRA_AdjustErrorT Adjust(AdjustModelC& model)
{
    model.results = {};
    for (auto& leg : model.legs)
        leg.results = {};
    if (const auto error = CheckModel(model); error != ADJ_ERR_NONE)
        return error;
    Traverse(model, Unadjusted, [](const TraverseLegC& leg, double) { return std::pair(leg.angle, leg.length); });
    BalanceAngles(model);
    AdjustPositions(model);
    AdjustHeights(model);
    return GetLatestKind(model) == Unadjusted ? ADJ_ERR_NO_METHOD : ADJ_ERR_NONE;
}
} // namespace TRA
