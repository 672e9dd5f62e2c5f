#pragma once

#include "Toolbox/Text.h"

#include <optional>

namespace DXF {
struct SettingsT {
    enum class UnitT { Metre, IntFoot, UsFoot, Millimetre };
    static constexpr unsigned short MAX_PREFIX = 6;

    // The ids are these and a running number.
    StringC m_strPointPrefix = L"Pt_";
    StringC m_strLinePrefix = L"Line_";
    StringC m_strBlockPrefix = L"Blk_";

    UnitT m_eUnit = UnitT::Metre;

    // The vertices of lines become job points.
    bool m_bVertexPoints = false;

    // Colour 7, white on a drawing's dark ground
    bool m_bWhiteAsBlack = true;

    // Metres; a height within a millimetre of it is none
    double m_dNoHeight = -9999.999;

    // Metres: that of one drawing, in place of the unit for all
    std::optional<double> m_dOwnUnit{};

    // Metres
    double GetUnit() const;
};
} // namespace DXF
