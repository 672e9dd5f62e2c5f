#pragma once

namespace STO {
struct ValueC;
}

// The reference line copies it field by field into its own value type
namespace STO {
struct ValueC {
    bool valid = false;
    double value = 0;
};
} // namespace STO
