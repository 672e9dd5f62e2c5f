#pragma once

#include "Alignbridge/RoadDocument.h"
#include "Applications/Common/Trellan/Road/Road.h"

// A road file is a subset of LandXML with one alignment.
namespace VKE {
using LandXmlToMqX::FileFaultC;

struct RoadFileT {
    RoadT road;

    // Written by another program: it may hold more than the road.
    bool isForeign = true;

    // What it holds for the road or beside it, and the editor does not read: "other alignments (2), Cant"
    StringC leftOut{};
};

// The first alignment of the file that has a plan. Throws FileFaultC.
RoadFileT ReadRoadFile(const std::filesystem::path&);

// In metres, as a whole; false leaves the old file. So does a FileFaultC, for an element that would not come back from
// it as it is.
bool WriteRoadFile(const RoadT&, const std::filesystem::path&);
} // namespace VKE
