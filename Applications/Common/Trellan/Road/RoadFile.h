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
};

// The first alignment of the file. Throws FileFaultC.
RoadFileT ReadRoadFile(const std::filesystem::path&);

// In metres, as a whole; false leaves the old file. So does a FileFaultC, for an element that would not come back from
// it as it is.
bool WriteRoadFile(const RoadT&, const std::filesystem::path&);
} // namespace VKE
