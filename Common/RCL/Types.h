#pragma once

namespace RCL {
// Which alignment of a stringline a value belongs to. The profile has the distance along the plan as x, the height as
// y.
enum AlignmentT { ALIGNMENT_HZ = 0, ALIGNMENT_VT = 1 };

// How a base point was found: square to the plan, or square to the profile. In cross sections: nearest by offset, or
// by offset and height.
enum BaseProjT { BASE_PROJ_HZ = 0, BASE_PROJ_VT = 1 };

// Where a position lies relative to the connected pieces (paths) of an alignment
enum ExtStatusT {
    EXT_NONE = 0,
    EXT_ON_PATH = 1,
    EXT_START = 2, // before the first path
    EXT_GAP = 3,   // on the straight line between two paths
    EXT_END = 4    // after the last path
};

// The kind of an element. The curves with four values count on by their spiral sub-type.
enum SegmentTypeT {
    SEG_NONE = 0,
    SEG_LINE = 1,
    SEG_ARC = 2,
    SEG_CLOTHOID_0 = 3,
    SEG_CLOTHOID_1,
    SEG_CLOTHOID_2,
    SEG_CLOTHOID_3,
    SEG_CUBIC_PARABOLA_0 = 7,
    SEG_CUBIC_PARABOLA_1,
    SEG_CUBIC_PARABOLA_2,
    SEG_CUBIC_PARABOLA_3,
    SEG_MULTIPOINT = 11,
    SEG_VERTICAL_PARABOLA = 12,
    SEG_BLOSS_0 = 13,
    SEG_BLOSS_1,
    SEG_BLOSS_2,
    SEG_BLOSS_3,
    SEG_UNKNOWN = 1000,
    SEG_CORNER = 1001 // outside the joint of two elements
};

// Bits that a stringline must have to be counted
enum StringlinePropertyT { SLP_ALL = 0, SLP_IN_LAYER_SURFACE = 1, SLP_3D_GEOMETRY = 2 };

// Lengths along a stringline
enum MetricValueKindT {
    METRIC_RUNNING_CHAINAGE = 0, // the station as if there were no station equations
    METRIC_HZ_DISTANCE = 1,      // along the plan, gaps left out
    METRIC_VT_DISTANCE = 2       // running chainage less the start chainage, gaps counted
};
} // namespace RCL
