#pragma once

#include "Jobstore/DbObject.h"

// Every record class DbXC has a reference, extent, iterator, sort criterion and filter list of its kind.
namespace ODM {
// clang-format off
#define ODM_RECORDS(DO) \
    DO(Job) \
    DO(JobAttachment) \
    DO(AbstractPoint) \
    DO(TechnicalPoint) \
    DO(WMXMeasurement) \
    DO(WMXInstrumentSetup) \
    DO(WMXCorrection) \
    DO(WMXCalibration) \
    DO(InstrumentInfo) \
    DO(GpsReferenceStation) \
    DO(Application) \
    DO(PointResult) \
    DO(Feature) \
    DO(FeatureRelation) \
    DO(CodeGroup) \
    DO(CodeDescriptor) \
    DO(CodeAttributeDescriptor) \
    DO(CodeInstance) \
    DO(CodeAttributeInstance) \
    DO(FreeCode) \
    DO(TransformationSet) \
    DO(Transformation) \
    DO(ControlPointPair) \
    DO(Ellipsoid) \
    DO(Projection) \
    DO(GeoidModel) \
    DO(CSCSModel) \
    DO(RoadPathStation) \
    DO(RoadStationEquation) \
    DO(RoadStationing) \
    DO(RoadSuperElevation)

enum DbKindT : std::uint8_t {
    DK_None,
#define ODM_KIND(X) DK_##X,
    ODM_RECORDS(ODM_KIND)
#undef ODM_KIND
    DK_Count
};

#define ODM_RECORD(X) \
    class Db##X##C; \
    template <> struct DbKindOfT<Db##X##C> { static constexpr DbKindT value = DK_##X; }; \
    using Db##X##RefC = DbRefT<Db##X##C>; \
    using Db##X##ExtentC = DbExtentT<Db##X##C>; \
    using Db##X##IteratorC = DbIteratorT<Db##X##C>; \
    using Db##X##SortCriterionC = DbSortCriterionT<Db##X##C>; \
    using Db##X##FilterListC = DbFilterListT<Db##X##C>;
ODM_RECORDS(ODM_RECORD)
#undef ODM_RECORD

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
// clang-format on
} // namespace ODM
