#include "Appframe/Jobs/GridConverter.h"

#include "Obsrecords/Position.h"
#include "Shapecalc/Point3D.h"
#include "Toolbox/Log.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"
#include "Unitswap/Projection.h"

namespace ABL {
namespace {
bool IsLocalGrid(const SDI::CrsC& reference)
{
    return reference.GetSystemKind() == SDI::CrsC::SK_Grid && reference.GetDatumKind() != SDI::CrsC::DK_WGS84;
}

// A transverse Mercator projection of WGS 84 that touches at the origin
std::shared_ptr<const CVT::TransformationSetC> PlaneAbout(const GMP::Point3DC& origin)
{
    CVT::TransverseMercatorPrjParamC parameters;
    parameters.SetLambda0(origin.GetX());
    parameters.SetPhi0(origin.GetY());
    parameters.SetScale0(1);
    const CVT::ProjectionC projection(L"", parameters);
    const auto set = std::make_shared<CVT::TransformationSetC>();
    set->SetKind(CVT::TransformationSetC::TSK_CLASSIC_3D);
    set->SetReferenceEllipsoid(&CVT::WGS84);
    set->SetProjection(&projection);
    return set;
}
} // namespace

bool GridConverterC::Initialize(const GMP::Point3DC& origin)
{
    if (origin.IsEmpty())
        return false;
    const auto& reference = origin.GetSpatialReference();
    const bool isGeographic = reference && reference->GetSystemKind() == SDI::CrsC::SK_Ellipsoidal;
    auto set = CVT::GetActiveTransformationSet();
    if (!set && isGeographic)
        set = PlaneAbout(origin);
    m_oSet = GMP::GeoTransformationSetC(set);
    return true;
}

bool GridConverterC::Convert(SDI::PositionC& position) const
{
    const auto& set = m_oSet.GetTransformationSet();
    if (IsLocalGrid(position.GetCRS()) || !set)
        return IsLocalGrid(position.GetCRS());
    try {
        CVT::ConverterC converter;
        converter.InitializeFromTransformationSet(*set);
        SDI::PositionC local;
        converter.Convert2LocalGridPosition(position, local);
        position = local;
        return true;
    } catch (const CVT::ErrorC& error) {
        UTL_LOG_EXCEPTION(0L, error.what());
        return false;
    }
}

const GMP::GeoTransformationSetC& GridConverterC::GetGeoTransformationSet() const
{
    return m_oSet;
}
} // namespace ABL
