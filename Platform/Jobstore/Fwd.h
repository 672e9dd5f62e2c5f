#pragma once

#include "Jobstore/DbObject.h"
namespace ODM {
#define ODM_RECORD(X)                                                                                                  \
    class Db##X##C;                                                                                                    \
    using Db##X##RefC = DbRefT<Db##X##C>;                                                                              \
    using Db##X##ExtentC = DbExtentT<Db##X##C>;                                                                        \
    using Db##X##IteratorC = DbIteratorT<Db##X##C>;                                                                    \
    using Db##X##SortCriterionC = DbSortCriterionT<Db##X##C>;                                                          \
    using Db##X##FilterListC = DbFilterListT<Db##X##C>;

// clang-format off
ODM_RECORD(Job)
ODM_RECORD(JobAttachment)
ODM_RECORD(AbstractPoint)
ODM_RECORD(TechnicalPoint)
ODM_RECORD(WMXMeasurement)
ODM_RECORD(WMXInstrumentSetup)
ODM_RECORD(WMXCorrection)
ODM_RECORD(WMXCalibration)
ODM_RECORD(InstrumentInfo)
ODM_RECORD(GpsReferenceStation)
ODM_RECORD(Application)
ODM_RECORD(PointResult)
ODM_RECORD(Feature)
ODM_RECORD(FeatureRelation)
ODM_RECORD(CodeGroup)
ODM_RECORD(CodeDescriptor)
ODM_RECORD(CodeAttributeDescriptor)
ODM_RECORD(CodeInstance)
ODM_RECORD(CodeAttributeInstance)
ODM_RECORD(FreeCode)
ODM_RECORD(TransformationSet)
ODM_RECORD(Transformation)
ODM_RECORD(ControlPointPair)
ODM_RECORD(Ellipsoid)
ODM_RECORD(Projection)
ODM_RECORD(GeoidModel)
ODM_RECORD(CSCSModel)
ODM_RECORD(RoadPathStation)
ODM_RECORD(RoadStationEquation)
ODM_RECORD(RoadStationing)
ODM_RECORD(RoadSuperElevation)

// Sets exist for the records that hang on a parent.
#define ODM_SET(X) using Db##X##SetC = DbSetT<Db##X##C>;
ODM_SET(TechnicalPoint)
ODM_SET(WMXMeasurement)
ODM_SET(PointResult)
ODM_SET(FeatureRelation)
ODM_SET(CodeInstance)
ODM_SET(CodeAttributeDescriptor)
ODM_SET(CodeAttributeInstance)
ODM_SET(ControlPointPair)
#undef ODM_SET
#undef ODM_RECORD
// clang-format on
} // namespace ODM
