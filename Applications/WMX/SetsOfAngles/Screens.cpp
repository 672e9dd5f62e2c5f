#include "Applications/WMX/SetsOfAngles/Screens.h"

#include "Appframe/Map/MapDrawing.h"
#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Controls/VerticalAngle.h"

#include <numbers>

namespace SOA {
namespace {
std::optional<double> GetHorizontalDistance(const ValuesT& values)
{
    return values[Q_Distance] ? std::optional(std::sin(*values[Q_V]) * *values[Q_Distance]) : std::nullopt;
}

// For the directions without a distance
double GetMiddleLength(const RunC& run)
{
    constexpr double WITHOUT_DISTANCES = 100;
    std::vector<double> lengths;
    for (const auto& target : run.GetTargets()) {
        if (const auto length = GetHorizontalDistance(target.observations.front().GetMean()); length > 0.01)
            lengths.push_back(*length);
    }
    return lengths.empty() ? WITHOUT_DISTANCES : (std::ranges::min(lengths) + std::ranges::max(lengths)) / 2;
}
} // namespace

StringC Text(unsigned short token)
{
    return GUI::TextT(token).Resolve(APPLICATION);
}

L::InputControlT LineKindOf(QuantityT quantity)
{
    return quantity == Q_Distance ? L::IC_Distance : L::IC_Angle;
}

// A direction just short of the full circle reads 0.
StringC ValueText(QuantityT quantity, std::optional<double> value)
{
    if (quantity == Q_Distance)
        return GUI::EditDistanceCtrlC::Value2String(value.value_or(NAN), true);
    const auto text = [](double angle) { return GUI::EditAngleCtrlC::Value2String(angle, 0, true); };
    const auto shown = text(value.value_or(NAN));
    return shown == text(2 * std::numbers::pi) ? text(0) : shown;
}

StringC ReadingText(QuantityT quantity, std::optional<double> value)
{
    return quantity == Q_V ? GUI::VerticalAngleText(value.value_or(NAN), true) : ValueText(quantity, value);
}

L* AddValue(GUI::StandardDialogC& dialog, long id, int label, L::InputControlT kind,
            std::function<std::optional<double>()> get)
{
    L* const line = GUI::AddOutput(dialog, kind, label, std::move(get));
    line->SetId(id);
    return line;
}

L* AddSwitch(GUI::StandardDialogC& dialog, long id, int label, GUI::ValueT value)
{
    return AddChoice(dialog, id, label, std::move(value), {{TXT::No, false}, {TXT::Yes, true}});
}

void DrawTargets(ABL::MapDialogC& map, const RunC& run)
{
    constexpr double SOLID_PART = 0.3;
    WPI::InstrumentSetupC setup;
    if (!setup.Get())
        return;
    ABL::SubdueJobPoints(*map.GetSurveyPointLayer());
    map.GetFeatureLayer()->SetSelectable(false);
    auto& layer = *map.GetGraphicsLayer();
    layer.RemoveAllElements();
    if (run.GetSets().empty())
        return;
    const auto station = setup.GetStationPosition();
    const double middle = GetMiddleLength(run);
    for (const auto& target : run.GetTargets()) {
        const auto values = target.observations.front().GetMean();
        if (!values[Q_Hz])
            continue;
        const auto at = [&, azimuth = WBL::ConvertHz2Az(*values[Q_Hz], values[Q_V].value_or(0))](double length) {
            return GMP::Point3DC(station.GetEast() + length * std::sin(azimuth),
                                 station.GetNorth() + length * std::cos(azimuth), 0);
        };
        const auto length = GetHorizontalDistance(values);
        const auto end = at(length.value_or(middle));
        if (length) {
            ABL::DrawLine(layer, at(0), end, {.hasArrow = true});
        } else {
            ABL::DrawLine(layer, at(0), at(SOLID_PART * middle));
            ABL::DrawLine(layer, at(SOLID_PART * middle), end, {.hasArrow = true, .isDashed = true});
        }

        // Beside a point of the job its id stands already.
        ABL::DrawPoint(layer, end, length ? StringC() : target.pointId);
    }
}
} // namespace SOA
