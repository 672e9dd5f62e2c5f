#pragma once

#include <string_view>

namespace UTL {
// The order in which people look for ids: numbers by their value, so 2 before 10 and A2 before A10; letters ignoring
// case. <0, 0, >0; 0: no difference but case and leading zeros. The second form takes UTF-8. Jobs are indexed in this
// order: another one needs a new version of their files.
int CompareIds(std::wstring_view, std::wstring_view);
int CompareIds(std::string_view, std::string_view);

// The same for sorting: ids that differ at all are never equal.
bool IsIdBefore(std::wstring_view, std::wstring_view);
} // namespace UTL
