#pragma once

#include "Toolbox/Text.h"

#include <functional>
#include <optional>

namespace SOA {
class SetsModelC;

// Asks about one set after the other in which targets are missing, as long as there is one: these go from all sets, or
// the last set goes. The question says what NO does. False: NO
bool EndIncompleteSets(SetsModelC&, const std::function<std::optional<std::size_t>()>& findSet,
                       const std::function<StringC()>& describeNo);
} // namespace SOA
