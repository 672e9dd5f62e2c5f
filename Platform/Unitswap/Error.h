#pragma once

#include <exception>
#include <string>

namespace CVT {

// A coordinate conversion or determination that is not possible.
class ErrorC : public std::exception {
public:
    enum KindT {
        EK_NONE = 0,
        EK_NO_SET = 10,          // no transformation set between WGS 84 and the local system
        EK_INCOMPLETE_SET = 11,  // the set lacks ellipsoid or projection
        EK_NOT_CONVERTIBLE = 12, // the position is empty or has only a height
        EK_PROJECTION = 20,      // parameters refused
        EK_OUTSIDE_PROJECTION = 21,
        EK_DATUM = 30,     // datum transformation of the wrong kind
        EK_PROJECTED = 40, // projected transformation of the wrong kind
        EK_DETERMINATION = 50,
        EK_TOO_FEW_PAIRS = 51,
        EK_DESTINATION_POINT = 52,
        EK_SOURCE_POINT = 53,
        EK_PAIR_GEOID = 54,
        EK_PAIR_CSCS = 55,
        EK_PAIR_ORTHOMETRIC = 56, // its local height is of this kind, the system's are of the other one, and nothing
        EK_PAIR_ELLIPSOIDAL = 57, // tells the undulation between them
        EK_GEOID_FILE = 60,       // cannot be opened or is damaged
        EK_NO_GEOID = 61,         // the point lies outside the geoid model, or the model is missing
        EK_CSCS_FILE = 70,
        EK_NO_CSCS = 71
    };
    explicit ErrorC(int kind, const std::wstring& text = {});
    int GetKind() const { return m_iKind; }

    // Text for messages: the point id for kinds 52 to 57.
    const std::wstring& what_t() const { return m_strText; }
    const char* what() const noexcept override { return m_strWhat.c_str(); }

private:
    int m_iKind;
    std::wstring m_strText;
    std::string m_strWhat;
};
} // namespace CVT
