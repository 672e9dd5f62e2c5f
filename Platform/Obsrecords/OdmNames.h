#pragma once

#include "Obsrecords/Position.h"
#include "Obsrecords/WMXCorrectionData.h"
#include "Obsrecords/WMXSetupData.h"

#include <cstddef>
#include <string>

// The same types under the names of the configuration records.
namespace ODM {
using PositionC = SDI::PositionC;
using UndulationMementoC = SDI::UndulationMementoC;
using WMXSetupDataC = SDI::WMXSetupDataC;
using WMXCorrectionDataC = SDI::WMXCorrectionDataC;
using WMXCalibrationDataC = SDI::WMXCalibrationDataC;

// A text of at most N characters; a longer one is refused and leaves it as it was.
template <std::size_t N>
class WStringC {
public:
    WStringC() = default;
    WStringC(const std::wstring& text) { Set(text); }

    bool Set(const std::wstring& text)
    {
        if (text.size() > N)
            return false;
        m_strText = text;
        return true;
    }

    const std::wstring& Get() const { return m_strText; }
    operator const std::wstring&() const { return m_strText; }
    bool IsEmpty() const { return m_strText.empty(); }
    bool operator==(const WStringC&) const = default;

private:
    std::wstring m_strText;
};
} // namespace ODM
