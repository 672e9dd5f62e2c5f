#pragma once

#include "Toolbox/Text.h"

namespace ODM {
class DbApplicationC;
}

namespace ABL {
// What was said of the point results of a run that goes on, by their lines in the format and their ids: each is read
// only once.
using PointTextsT = std::map<StringC, std::map<unsigned long, StringC>>;

// What a format text says about an application's record: {key} stands for an attribute of its settings or result, the
// lines between {points} and {end} are repeated for every point result with {id}, {E}, {N}, {H}, {role} and its
// attributes. Works inside a transaction.
StringC FormatApplicationLog(const StringC& format, ODM::DbApplicationC& application, PointTextsT* known = nullptr);

// Without a format: when and where, the attributes in words, then the points with their coordinates, role and
// attributes
StringC FormatApplicationLog(ODM::DbApplicationC& application, PointTextsT* known = nullptr);
} // namespace ABL
