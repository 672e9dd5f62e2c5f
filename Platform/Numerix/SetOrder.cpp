#include "Numerix/SetOrder.h"

namespace MAT {
std::vector<ShotT> PlanSet(SetOrderT method, const std::vector<std::size_t>& targets)
{
    using enum SetOrderT;
    std::vector<ShotT> shots;
    for (const auto target : targets) {
        const bool beginsInFace2 = method == Alternating && !shots.empty() && shots.back().isFace2;
        shots.push_back({target, beginsInFace2});
        if (method == Alternating || method == ByTarget)
            shots.push_back({target, !beginsInFace2});
    }
    if (method == Forward || method == Reverse) {
        for (std::size_t i = 0; i < targets.size(); ++i)
            shots.push_back({targets[method == Forward ? i : targets.size() - 1 - i], true});
    }
    return shots;
}
} // namespace MAT
