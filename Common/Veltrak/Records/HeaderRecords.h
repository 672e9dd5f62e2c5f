#pragma once

#include "Common/Veltrak/Records/Record.h"

// What a run worked with, in the settings of its application record
namespace VK {
struct DbHeaderAccessorBaseC : RecordC {
    using RecordC::RecordC;
    const char* GetAccessorName() const override { return "RoadHeaderBase"; }

    TextT DtmJobName{this, "_DTM_JobName"};
    TextT ProjectName{this, "_ProjectName"};
    TextT RoadJobName{this, "_RoadJobName"};
    TextT TunnelJobName{this, "_TunnelJobName"};
    TextT RailJobName{this, "_RailJobName"};
};

struct DbHeaderAccessorC : DbHeaderAccessorBaseC {
    using DbHeaderAccessorBaseC::DbHeaderAccessorBaseC;
    const char* GetAccessorName() const override { return "VKHeader"; }

    AsciiT SetoutType{this, "_TaskType"};
    TextT LayerName{this, "_LayerName"};
};

struct DbCrownHeaderAccessorC : DbHeaderAccessorC {
    using DbHeaderAccessorC::DbHeaderAccessorC;
    const char* GetAccessorName() const override { return "VKCrownHeader"; }

    TextT LeftStringlineName{this, "_LStrlineName"};
    TextT RightStringlineName{this, "_RStrlineName"};
    TextT MiddleStringlineName{this, "_MStrlineName"};
    TextT CrownTask{this, "_CrownTask"};
};

struct DbDTMHeaderAccessorC : DbHeaderAccessorC {
    explicit DbDTMHeaderAccessorC(ODM::DbGenericResultC* result = nullptr) : DbHeaderAccessorC(result)
    {
        LeaveOut(RoadJobName);
    }

    const char* GetAccessorName() const override { return "VKDTMHeader"; }

    TextT DtmJob{this, "_DTMJobName"};
    TextT DtmTask{this, "_DTMTask"};
};

struct DbLayerHeaderAccessorC : DbHeaderAccessorC {
    using DbHeaderAccessorC::DbHeaderAccessorC;
    const char* GetAccessorName() const override { return "VKLayerHeader"; }

    TextT LayerTask{this, "_LayerTask"};
    TextT LeftStringlineName{this, "_LStrlineName"};
    TextT RightStringlineName{this, "_RStrlineName"};
};

struct DbSlopeHeaderAccessorC : DbHeaderAccessorC {
    using DbHeaderAccessorC::DbHeaderAccessorC;
    const char* GetAccessorName() const override { return "VKSlopeHeader"; }

    TextT SecondLineName{this, "_2ndLineName"};
    TextT HingeName{this, "_HingeName"};
    TextT SlopeTask{this, "_SlopeTask"};
};

struct DbStringlineHeaderAccessorC : DbHeaderAccessorC {
    using DbHeaderAccessorC::DbHeaderAccessorC;
    const char* GetAccessorName() const override { return "VKStringlineHeader"; }

    TextT StringlineName{this, "_StringlineName"};
    TextT StringlineTask{this, "_StringlineTask"};
};

struct DbXSlopeHeaderAccessorC : DbHeaderAccessorC {
    using DbHeaderAccessorC::DbHeaderAccessorC;
    const char* GetAccessorName() const override { return "VKXSlopeHeader"; }

    TextT LeftStringlineName{this, "_LStrlineName"};
    TextT RightStringlineName{this, "_RStrlineName"};
    TextT XSlopeTask{this, "_XSlopeTask"};
};
} // namespace VK
