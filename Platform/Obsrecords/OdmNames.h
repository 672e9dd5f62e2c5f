#pragma once

#include "Obsrecords/Position.h"
#include "Obsrecords/WMXCorrectionData.h"
#include "Obsrecords/WMXSetupData.h"

#include <cstddef>
#include <string>

namespace ODM {
using PositionC = SDI::PositionC;
using UndulationMementoC = SDI::UndulationMementoC;
using WMXSetupDataC = SDI::WMXSetupDataC;
using WMXCorrectionDataC = SDI::WMXCorrectionDataC;
using WMXCalibrationDataC = SDI::WMXCalibrationDataC;

// A text of at most N characters
template <std::size_t N>
class WStringC {
public:
    WStringC();
    WStringC(const std::wstring& text);

    // False and unchanged when longer than N
    bool Set(const std::wstring& text);

    const std::wstring& Get() const;
    operator const std::wstring&() const;
    bool IsEmpty() const;
    bool operator==(const WStringC&) const;
};
} // namespace ODM
