#include "Applications/Common/Trellan/Road/Equations.h"

#include <algorithm>
#include <cmath>

namespace VKE {
namespace {
// What a file's decimals can hide
constexpr double SAME = 2e-6;

bool IsAtMost(double a, double b)
{
    return a <= b + SAME;
}

bool BeginsWithin(double back, const StationEquationT& other)
{
    return IsAtMost(other.back, back) && IsAtMost(back, std::max(other.back, other.ahead));
}
} // namespace

void StationEquationListC::Add(double ahead, double internal)
{
    m_aEquations.push_back({ahead, internal, NAN});
    LandXmlToMqX::UpdateBack(m_aEquations);
}

// False: these back chainages do not follow one another along the road
bool StationEquationListC::UpdateInternalStations()
{
    auto updated = m_aEquations;
    double jumps = 0;
    for (auto& equation : updated) {
        equation.internal = equation.back - jumps;
        jumps = equation.ahead - equation.internal;
    }
    if (!std::ranges::is_sorted(updated, {}, &StationEquationT::internal))
        return false;
    m_aEquations = updated;
    return true;
}

bool StationEquationListC::Insert(double back, double ahead)
{
    const auto overlaps = [=](const StationEquationT& other) {
        return BeginsWithin(back, other) || (back < other.back && IsAtMost(other.back, ahead));
    };
    if (std::ranges::any_of(m_aEquations, overlaps))
        return false;
    const auto before = std::find_if(m_aEquations.rbegin(), m_aEquations.rend(),
                                     [=](const StationEquationT& other) { return other.back < back; });
    const auto inserted = m_aEquations.insert(before.base(), {ahead, back, back});
    if (UpdateInternalStations())
        return true;
    m_aEquations.erase(inserted);
    return false;
}

bool StationEquationListC::Replace(std::size_t index, double back, double ahead)
{
    StationEquationListC changed = *this;
    changed.Remove(index);
    if (!changed.Insert(back, ahead))
        return false;
    *this = changed;
    return true;
}

// An equation whose back chainage no longer exists keeps its place on the road.
void StationEquationListC::Remove(std::size_t index)
{
    if (index >= m_aEquations.size())
        return;
    m_aEquations.erase(m_aEquations.begin() + static_cast<long>(index));
    if (!UpdateInternalStations())
        LandXmlToMqX::UpdateBack(m_aEquations);
}

bool StationEquationListC::RemoveOverlaps()
{
    const std::size_t count = m_aEquations.size();
    for (std::size_t i = 1; i < m_aEquations.size();) {
        const auto covers = [&](const StationEquationT& earlier) {
            return BeginsWithin(m_aEquations[i].back, earlier);
        };
        if (std::any_of(m_aEquations.begin(), m_aEquations.begin() + static_cast<long>(i), covers))
            Remove(i);
        else
            ++i;
    }
    return m_aEquations.size() != count;
}

double StationEquationListC::GetChainageAhead(double internal) const
{
    const auto last = std::find_if(m_aEquations.rbegin(), m_aEquations.rend(),
                                   [=](const StationEquationT& each) { return IsAtMost(each.internal, internal); });
    return last == m_aEquations.rend() ? internal : internal - last->internal + last->ahead;
}

std::vector<StationEquationListC::ZoneT> StationEquationListC::FindZones(double chainage) const
{
    std::vector<ZoneT> zones;
    if (m_aEquations.empty() || IsAtMost(chainage, m_aEquations[0].back))
        zones.push_back({nullptr, chainage});
    for (std::size_t i = 0; i < m_aEquations.size(); ++i) {
        const auto& equation = m_aEquations[i];
        const bool isLast = i + 1 == m_aEquations.size();
        if (IsAtMost(equation.ahead, chainage) && (isLast || IsAtMost(chainage, m_aEquations[i + 1].back)))
            zones.push_back({&equation, chainage - equation.ahead + equation.internal});
    }
    return zones;
}
} // namespace VKE
