#pragma once

#include "Toolbox/Text.h"

namespace ODM {
class DbApplicationC;
}

namespace ABL {
// What a format text says about an application's record: {key} stands for an attribute of its settings or result, the
// lines between {points} and {end} are repeated for every point result with {id}, {E}, {N}, {H}, {role} and its
// attributes. Works inside a transaction.
StringC FormatApplicationLog(const StringC& format, ODM::DbApplicationC& application);

// Without a format: when and where, the attributes in words, then the points with their coordinates, role and
// attributes
StringC FormatApplicationLog(ODM::DbApplicationC& application);
} // namespace ABL
