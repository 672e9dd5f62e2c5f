#pragma once

#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Obsrecords/WMXMeasData.h"

#include <array>

namespace WBL {
class SurveyModelC;

// What belongs to a point besides its measurement, as the user sees and types it
struct PointInputT {
    PointInputT() = default;
    explicit PointInputT(const SurveyModelC&);
    bool operator==(const PointInputT&) const = default;

    // Writes all that differs into the model, the pole and the offsets also into the settings in force
    void Put(SurveyModelC&) const;

    // Takes over what has changed from one to the other; the rest stays
    void TakeChanges(const PointInputT& from, const PointInputT& to);

    struct CodeT {
        StringC code;
        long type = 0;
        ODM::DbCodeDescriptorRefC descriptor;
        std::array<StringC, 20> attributes;
        bool operator==(const CodeT&) const = default;
    };
    struct LineworkT {
        ABL::SurveyModelC::LineworkT value = ABL::SurveyModelC::LW_None;
        StringC id;
        bool operator==(const LineworkT&) const = default;
    };
    struct PoleT {
        StringC reflector;
        float height = 0;
        SDI::WMXMeasDataC::DataSourceKindT source = SDI::WMXMeasDataC::DS_None;
        bool operator==(const PoleT&) const = default;
    };
    struct OffsetsT {
        double length = 0;
        double right = 0;
        double up = 0;
        long mode = 0;
        bool operator==(const OffsetsT&) const = default;
    };

    StringC id;
    ABL::IdModeT idMode = ABL::IM_Running;
    CodeT code;
    StringC freeCode;
    std::array<StringC, 4> annotations;
    LineworkT linework;
    ABL::LinesAreasManagerC::StateT open; // the lines and areas that it joins
    PoleT pole;
    OffsetsT offsets;
};
} // namespace WBL
