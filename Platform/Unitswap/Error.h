#pragma once

#include <exception>
#include <string>

namespace CVT {
class ErrorC;
}

namespace CVT {
class ErrorC : public std::exception {
public:
    enum KindT {
        EK_NONE = 0,
        EK_NO_SET = 10,
        EK_INCOMPLETE_SET = 11,
        EK_NOT_CONVERTIBLE = 12,
        EK_PROJECTION = 20,
        EK_OUTSIDE_PROJECTION = 21,
        EK_DATUM = 30,
        EK_PROJECTED = 40,
        EK_DETERMINATION = 50,
        EK_TOO_FEW_PAIRS = 51,
        EK_DESTINATION_POINT = 52,
        EK_SOURCE_POINT = 53,
        EK_PAIR_GEOID = 54,
        EK_PAIR_CSCS = 55,
        EK_GEOID_FILE = 60,
        EK_NO_GEOID = 61,
        EK_CSCS_FILE = 70,
        EK_NO_CSCS = 71
    };
    explicit ErrorC(int kind, const std::wstring& text = {});
    int GetKind() const;

    // Text for messages: the point id for kinds 52 to 55
    const std::wstring& what_t() const;

    const char* what() const noexcept override;
};
} // namespace CVT
