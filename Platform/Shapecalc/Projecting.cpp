#include "Obsrecords/Position.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"
#include "Toolbox/Angles.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"
#include "Unitswap/Projection.h"

namespace GMP {
namespace {
constexpr int ELLIPSOIDAL = SDI::CrsC::SK_Ellipsoidal;

// Brings coordinates from one reference into another by way of positions.
class ProjectorC {
public:
    ProjectorC(const SpatialReferenceC& source, const SpatialReferenceC& target, const GeoTransformationSetC* set)
        : m_rSource(source), m_rTarget(target)
    {
        if (!set)
            m_oConverter = CVT::ActiveCoordSysC();
        else if (set->GetTransformationSet())
            m_oConverter.InitializeFromTransformationSet(*set->GetTransformationSet());
    }

    ResultT Apply(VertexC& vertex) const
    try {
        SDI::PositionC position = MakePosition(vertex);
        if (!Convert(position))
            return E_REFERENCE;
        double height = MatchHeight(position);
        double first = position.GetCoords().GetOrd1(), second = position.GetCoords().GetOrd2();
        if (const CVT::MapProjectionC* projection = m_rTarget.GetMapProjection())
            projection->Forward(first, second, first, second);
        if (!std::isfinite(first) || !std::isfinite(second))
            return E_CONVERSION;
        if (std::isnan(vertex.GetZ()))
            height = GetQuietNAN4Double();
        if (position.GetCRS().GetSystemKind() == SDI::CrsC::SK_Cartesian)
            vertex.SetCoords(first, second, position.GetCoords().GetOrd3());
        else
            vertex.SetCoords(second, first, height);
        return 0;
    } catch (const CVT::ErrorC&) {
        return E_CONVERSION;
    }

private:
    SDI::PositionC MakePosition(const VertexC& vertex) const
    {
        const bool bHeight = !std::isnan(vertex.GetZ());
        const int known = m_rSource.GetHeightKind() != 0 ? m_rSource.GetHeightKind() : m_rTarget.GetHeightKind();
        const int heightKind = !bHeight ? 0 : known != 0 ? known : 1;
        double first = vertex.GetY(), second = vertex.GetX();
        int system = m_rSource.GetSystemKind();
        if (const CVT::MapProjectionC* projection = m_rSource.GetMapProjection()) {
            projection->Inverse(first, second, first, second);
            system = ELLIPSOIDAL;
        } else if (system == SDI::CrsC::SK_Cartesian) {
            std::swap(first, second);
        }
        return {SDI::CrsC(static_cast<long>(system), m_rSource.GetDatumKind(), heightKind),
                SDI::CoordinatePointC(first, second, bHeight ? vertex.GetZ() : 0)};
    }

    // False when there is no such system.
    bool Convert(SDI::PositionC& position) const
    {
        const int system = m_rTarget.GetMapProjection() ? ELLIPSOIDAL : m_rTarget.GetSystemKind();
        const bool bLocal = m_rTarget.GetDatumKind() != 0;
        if (system == SDI::CrsC::SK_Cartesian && bLocal)
            m_oConverter.Convert2LocalCartesianPosition(position, position);
        else if (system == SDI::CrsC::SK_Cartesian)
            m_oConverter.Convert2WGS84CartesianPosition(position, position);
        else if (system == ELLIPSOIDAL && bLocal)
            m_oConverter.Convert2LocalEllipsoidalPosition(position, position);
        else if (system == ELLIPSOIDAL)
            m_oConverter.Convert2WGS84EllipsoidalPosition(position, position);
        else if (system == SDI::CrsC::SK_Grid && bLocal)
            m_oConverter.Convert2LocalGridPosition(position, position);
        else
            return false;
        return true;
    }

    // The height in the target's kind. Where nothing tells the undulation, local heights stay what they are.
    double MatchHeight(SDI::PositionC& position) const
    {
        try {
            if (m_rTarget.GetHeightKind() == SDI::CrsC::HK_Orthometric)
                std::ignore = m_oConverter.Transform2OrthoHgt(position);
            else if (m_rTarget.GetHeightKind() == SDI::CrsC::HK_Ellipsoidal)
                std::ignore = m_oConverter.Transform2EllipsHgt(position);
        } catch (const CVT::ErrorC&) {
            return GetQuietNAN4Double(); // outside the geoid model
        }
        return position.GetHeight();
    }

    const SpatialReferenceC& m_rSource;
    const SpatialReferenceC& m_rTarget;
    CVT::ConverterC m_oConverter;
};
} // namespace

ResultT GeometryC::Project(const SpatialReferencePtrT& target, const GeoTransformationSetC* set)
{
    if (!target)
        return 0;
    const SpatialReferencePtrT source = m_poReference, wanted = target;
    if (source && !source->IsEqual(*wanted) && !IsEmpty()) {
        const ProjectorC projector(*source, *wanted, set);
        PointMapC map;
        map.apply = [&](VertexC& vertex) { return projector.Apply(vertex); };
        if (const ResultT result = Remap(map); result != 0)
            return result;
    }
    SetSpatialReference(wanted);
    return 0;
}

ProjectedCoordinateSystemC::ProjectedCoordinateSystemC(const CVT::ProjectionC& projection,
                                                       const CVT::EllipsoidC& ellipsoid, int datumKind, int heightKind)
    : SpatialReferenceC(SDI::CrsC::SK_Grid, datumKind, heightKind,
                        std::make_shared<CVT::MapProjectionC>(projection, ellipsoid))
{}

GeoTransformationSetC::GeoTransformationSetC(std::shared_ptr<const CVT::TransformationSetC> set)
    : m_poSet(std::move(set)),
      m_poTarget(new UnknownCoordinateSystemC(SDI::CrsC::SK_Grid, SDI::CrsC::DK_Local, SDI::CrsC::HK_Orthometric))
{}

const std::wstring& GeoTransformationSetC::GetName() const
{
    static const std::wstring strNone;
    return m_poSet ? m_poSet->GetName() : strNone;
}

RefCountPtrC<CoordSysDefI> GetActiveCoordSysDef()
{
    class ActiveC : public CoordSysDefI {
    public:
        const SpatialReferencePtrT& GetSpatialReference() const override { return m_oSet.GetTargetSpatialReference(); }
        const GeoTransformationSetC& GetGeoTransformationSet() const override { return m_oSet; }

    private:
        GeoTransformationSetC m_oSet{CVT::GetActiveTransformationSet()};
    };
    return new ActiveC;
}

RefCountPtrC<ProjectedCoordinateSystemC> ProjectionHelperC::CreateProjectedCoordinateSystem(const EnvelopeC& geographic)
{
    constexpr double WIDEST = 12 * UTL::DEGREE;
    const double longitude = geographic.IsEmpty() ? 0 : geographic.GetXCenter();
    const double latitude = geographic.IsEmpty() ? 0 : geographic.GetYCenter();
    CVT::TransverseMercatorPrjParamC transverse;
    transverse.SetLambda0(longitude);
    transverse.SetPhi0(latitude);
    transverse.SetScale0(1);
    CVT::MercatorPrjParamC mercator; // keeps small shapes everywhere
    mercator.SetLambda0(longitude);
    const bool bWide = geographic.GetWidth() > WIDEST;
    const CVT::ProjectionC projection = bWide ? CVT::ProjectionC(L"", mercator) : CVT::ProjectionC(L"", transverse);
    return new ProjectedCoordinateSystemC(projection, CVT::WGS84, SDI::CrsC::DK_WGS84, SDI::CrsC::HK_Ellipsoidal);
}
} // namespace GMP
