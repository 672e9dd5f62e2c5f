#pragma once

#include "Toolbox/Observer.h"
#include "Toolbox/VersionInfo.h"

#include <cstdint>
#include <string_view>

namespace BMR {
SDI::VersionInfoC GetVersion();

// Horizontal distances, metres
struct OperationRangeT {
    std::uint16_t min = 10;
    std::uint16_t max = 250;
};

// The settings of the link. The rover changes them; there is no screen for them.
class WmxConfigModelC {
public:
    // From the card's "qelb.ini" and the configuration set
    void Load();

    // All but `autoTracking` and `subPixel`, which only the file sets
    bool Store() const;

    // The file's first 256 bytes count: lines like "AutoTracking=true". What they don't name keeps its default.
    void ReadIniFile(std::string_view text);

    // Notifies when one of these is set.
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    OperationRangeT GetOperationRange() const { return m_oRange; }
    void SetOperationRange(OperationRangeT);

    // Metres
    double GetReflectorHeight() const { return m_dReflectorHeight; }
    void SetReflectorHeight(double);

    bool logging = false;

    // Tracking starts by itself when a prism is in sight.
    bool autoTracking = false;

    // The target recognition's finer mode
    bool subPixel = true;

private:
    OperationRangeT m_oRange;
    double m_dReflectorHeight = 0;
    OBS::SubjectC m_oSubject;
};
} // namespace BMR
