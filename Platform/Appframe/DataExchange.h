#pragma once

#include "Toolbox/Text.h"

#include <type_traits>

namespace ABL {
class DataExchangeC;
}

namespace ABL {
// Named values handed to a screen of another application; a mix-in of its model
class DataExchangeC {
public:
    virtual ~DataExchangeC() = default;
    template <class T>
    requires std::is_arithmetic_v<T>
    void SetValue(const char* key, T);

    // False and output unchanged when the key was never set
    template <class T>
    requires std::is_arithmetic_v<T>
    bool GetValue(const char* key, T&) const;

    void SetString(const char* key, const StringC&);
    bool GetString(const char* key, StringC&) const;
};
} // namespace ABL
