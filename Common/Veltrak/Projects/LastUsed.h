#pragma once

#include "Toolbox/Ids.h"
#include "Toolbox/Text.h"

namespace VK {
// Stored
enum class SortOrderT { ByName = 1, ByLastUse = 2 };

// A project or a task in its list. Times are modified Julian dates; never used is 0.
struct LastUsedItemC {
    StringC name;
    double lastUsed = 0;
    double creationTime = 0;
};

struct LastUsedItemSortPredicateC {
    SortOrderT order;

    bool operator()(const LastUsedItemC& a, const LastUsedItemC& b) const
    {
        return order == SortOrderT::ByName ? UTL::CompareIds(a.name, b.name) < 0 : a.lastUsed > b.lastUsed;
    }
};
} // namespace VK
