#pragma once

#include "Jobstore/DbCode.h"
#include "Toolbox/Text.h"

#include <vector>

namespace ABL {
// A code of the measurement job's list; null: it is only typed
struct ListedCodeT {
    StringC id;
    long use = 0;
    ODM::DbCodeDescriptorRefC descriptor{};
};

// The list has another code in place of the former one: all survey models that have it go along. Places: where each
// attribute stood before; 0: it is new
void ReplaceCode(const ListedCodeT& former, const ListedCodeT& now, const std::vector<long>& places);
} // namespace ABL
