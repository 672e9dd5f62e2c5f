#include "Appframe/Jobs/CoordSysMembers.h"
#include "Appframe/Jobs/CoordSysParts.h"
#include "Appframe/Jobs/DbHelpers.h"
#include "Jobstore/DbCoordSystem.h"

namespace ABL {
namespace {
// Both libraries have a class for each kind of parameters, with the same values under nearly the same names.
template <class ToT, class FromT>
ToT CopyProjection(const FromT& from)
{
    ToT to;
    if constexpr (requires { from.GetFalseEasting(); }) {
        to.SetFalseE(from.GetFalseEasting());
        to.SetFalseN(from.GetFalseNorthing());
        to.SetLambda0(from.GetLambda0());
    }
    if constexpr (requires { from.GetPhi0(); })
        to.SetPhi0(from.GetPhi0());
    if constexpr (requires { from.GetPhi1(); }) {
        to.SetPhi1(from.GetPhi1());
        to.SetPhi2(from.GetPhi2());
    }
    if constexpr (requires { from.GetScale0(); })
        to.SetScale0(from.GetScale0());
    if constexpr (requires { from.GetScale(); })
        to.SetScale(from.GetScale());
    if constexpr (requires { from.GetAngle(); }) {
        to.SetAngle(from.GetAngle());
        to.SetAngleChoice(static_cast<int>(from.GetAngleChoice()));
    }
    if constexpr (requires { from.GetRectify(); })
        to.SetRectify(from.GetRectify());
    if constexpr (requires { from.GetZoneWidth(); })
        to.SetZoneWidth(from.GetZoneWidth());
    if constexpr (requires { from.GetZoneNumber(); }) {
        to.SetHemisphere(static_cast<int>(from.GetHemisphere()));
        to.SetZoneNumber(static_cast<int>(from.GetZoneNumber()));
    }
    return to;
}

template <class FromT, class ToT>
bool AssignProjection(const ODM::DbPrjParamC& stored, CVT::ProjectionC& projection)
{
    const auto* const from = dynamic_cast<const FromT*>(&stored);
    if (from)
        projection.SetParameters(CopyProjection<ToT>(*from));
    return from != nullptr;
}

CVT::TransformationControlPointC ToConversion(const ODM::DbTransformationControlPointC& point)
{
    return {point.GetPointId(), static_cast<int>(point.GetCoordinateClass()), point.GetCRS(), point.GetCoords(),
            point.GetQuality()};
}

CVT::ControlPointPairSetC PairsOf(const ODM::DbTransformationC& transformation)
{
    CVT::ControlPointPairSetC pairs;
    for (const auto& stored : ODM::Each(transformation.GetControlPointPairSet())) {
        CVT::ControlPointPairC pair;
        pair.SetSourcePoint(ToConversion(stored->GetSourcePoint()));
        pair.SetDestinationPoint(ToConversion(stored->GetDestinationPoint()));
        pair.SetDestinationResidual(stored->GetDestinationResidual());
        pair.ModifyStatus(static_cast<std::uint32_t>(stored->GetStatus()), 0);
        pairs.AddControlPointPair(pair);
    }
    return pairs;
}

CVT::Helmert3dTrfParamC ToConversion(const ODM::DbHelmert3dTrfParamC& from)
{
    return ToComputed<CVT::Helmert3dTrfParamC>(from);
}

CVT::Helmert2dTrfParamC ToConversion(const ODM::DbHelmert2dTrfParamC& from)
{
    return ToComputed<CVT::Helmert2dTrfParamC>(from);
}

CVT::Approx1dTrfParamC ToConversion(const ODM::DbApprox1dTrfParamC& from)
{
    return ToComputed<CVT::Approx1dTrfParamC>(from);
}

CVT::Hybrid3dTrfParamC ToConversion(const ODM::DbHybrid3dTrfParamC& from)
{
    CVT::Hybrid3dTrfParamC to;
    to.SetHeightKind(from.GetHeightKind());
    if (!from.GetLocationTransformation().IsNull()) {
        const auto location = OdmCvtAssignmentC::OdmTransformation2CvtTransformation(*from.GetLocationTransformation());
        to.SetLocationTransformation(&location);
    }
    if (!from.GetHeightTransformation().IsNull()) {
        const auto height = OdmCvtAssignmentC::OdmTransformation2CvtTransformation(*from.GetHeightTransformation());
        to.SetHeightTransformation(&height);
    }
    return to;
}

template <class FromT>
bool AssignTransformation(const ODM::DbTrfParamC& stored, CVT::TransformationC& transformation)
{
    const auto* const from = dynamic_cast<const FromT*>(&stored);
    if (from)
        transformation.SetParameters(ToConversion(*from));
    return from != nullptr;
}

// One that is missing may come back with the card.
std::string FindPath(const std::string& fileName, CPI::FileTypeT type)
{
    const char* const folder = type == CPI::ftGeoid ? "Geoid" : "Cscs";
    const auto onCard = CDT::FIL::PathMapC::getRoot(1) / folder / std::filesystem::path(fileName).filename();
    return FindModelFile(type, fileName).value_or(onCard.string());
}

// Hands the converted part to the set, when there is one.
template <class RefT, class ConvertT, class SetT>
void Assign(const RefT& part, const ConvertT& convert, const SetT& set)
{
    if (part.IsNull())
        return;
    const auto converted = convert(*part);
    set(&converted);
}
} // namespace

CVT::ProjectionC OdmCvtAssignmentC::OdmProjection2CvtProjection(const ODM::DbProjectionC& stored)
{
    const auto* const parameters = stored.GetProjectionParameters();
    CVT::ProjectionC projection;
    if (!parameters)
        return projection;
    AssignProjection<ODM::DbTransverseMercatorPrjParamC, CVT::TransverseMercatorPrjParamC>(*parameters, projection) ||
        AssignProjection<ODM::DbUtmPrjParamC, CVT::UtmPrjParamC>(*parameters, projection) ||
        AssignProjection<ODM::DbLambertPrjParamC, CVT::LambertPrjParamC>(*parameters, projection) ||
        AssignProjection<ODM::DbObliqueMercatorPrjParamC, CVT::ObliqueMercatorPrjParamC>(*parameters, projection) ||
        AssignProjection<ODM::DbCassiniSoldnerPrjParamC, CVT::CassiniSoldnerPrjParamC>(*parameters, projection) ||
        AssignProjection<ODM::DbMercatorPrjParamC, CVT::MercatorPrjParamC>(*parameters, projection) ||
        AssignProjection<ODM::DbLambert2PrjParamC, CVT::Lambert2PrjParamC>(*parameters, projection) ||
        AssignProjection<ODM::DbPolarStereographicPrjParamC, CVT::PolarStereographicPrjParamC>(*parameters,
                                                                                               projection) ||
        AssignProjection<ODM::DbRectifiedSkewedOrthoPrjParamC, CVT::RectifiedSkewedOrthoPrjParamC>(*parameters,
                                                                                                   projection) ||
        AssignProjection<ODM::DbDoubleStereographicPrjParamC, CVT::DoubleStereographicPrjParamC>(*parameters,
                                                                                                 projection);
    return projection.GetParameters() ? CVT::ProjectionC(stored.GetName(), *projection.GetParameters()) : projection;
}

CVT::TransformationC OdmCvtAssignmentC::OdmTransformation2CvtTransformation(const ODM::DbTransformationC& stored)
{
    CVT::TransformationC transformation;
    const auto* const parameters = stored.GetTransformationParameters();
    if (!parameters)
        return transformation;
    const bool isComputed = AssignTransformation<ODM::DbHelmert3dTrfParamC>(*parameters, transformation) ||
                            AssignTransformation<ODM::DbHelmert2dTrfParamC>(*parameters, transformation) ||
                            AssignTransformation<ODM::DbApprox1dTrfParamC>(*parameters, transformation) ||
                            AssignTransformation<ODM::DbHybrid3dTrfParamC>(*parameters, transformation);
    if (!isComputed)
        transformation.SetParameters(CVT::ForeignTrfParamC(static_cast<int>(parameters->GetKind())));
    return {stored.GetName(), *transformation.GetParameters(), PairsOf(stored)};
}

CVT::TransformationSetC OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(const ODM::DbTransformationSetC& stored)
{
    CVT::TransformationSetC set;
    set.SetName(stored.GetName());
    set.SetKind(static_cast<int>(stored.GetKind()) + 1);
    set.SetResidualDistributionKind(static_cast<int>(stored.GetResidualDistributionKind()));
    Assign(
        stored.GetReferenceEllipsoid(),
        [](const ODM::DbEllipsoidC& e) {
            return CVT::EllipsoidC(e.GetName(), e.GetSemiMajorAxis(), e.GetFlattening());
        },
        [&](const auto* part) { set.SetReferenceEllipsoid(part); });
    Assign(stored.GetProjection(), OdmProjection2CvtProjection, [&](const auto* part) { set.SetProjection(part); });
    Assign(
        stored.GetGeoidModel(),
        [](const ODM::DbGeoidModelC& m) {
            return CVT::GeoidModelC(m.GetName(), FindPath(m.GetFileName(), CPI::ftGeoid),
                                    static_cast<int>(m.GetSystemKind()), static_cast<int>(m.GetDatumKind()));
        },
        [&](const auto* part) { set.SetGeoidModel(part); });
    Assign(
        stored.GetCSCSModel(),
        [](const ODM::DbCSCSModelC& m) {
            return CVT::CSCSModelC(m.GetName(), FindPath(m.GetFileName(), CPI::ftCSCS), m.GetOriginalFileName(),
                                   static_cast<int>(m.GetModelKind()));
        },
        [&](const auto* part) { set.SetCSCSModel(part); });
    Assign(stored.GetDatumTransformation(), OdmTransformation2CvtTransformation,
           [&](const auto* part) { set.SetDatumTransformation(part); });
    Assign(stored.GetProjectedTransformation(), OdmTransformation2CvtTransformation,
           [&](const auto* part) { set.SetProjectedTransformation(part); });
    Assign(stored.GetLocalTransformation(), OdmTransformation2CvtTransformation,
           [&](const auto* part) { set.SetLocalTransformation(part); });
    return set;
}
} // namespace ABL
