#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"

namespace GTK {
namespace {
using GMP::SegmentC;

bool IsCurve(const SegmentC& element)
{
    return AsArc(element) || element.GetGeometryType() == SegmentC::GT_PARABOLA2;
}

TYPE_DesignPointT GetKindOfJoint(const SegmentC& before, const SegmentC& after)
{
    if (IsCurve(after))
        return DP_JOINT_TO_ARC;
    if (!IsLine(after))
        return DP_NONE;
    return IsLine(before) ? DP_PROFILE_ANGLE : IsCurve(before) ? DP_ARC_TO_LINE : DP_NONE;
}

TYPE_DesignPointT GetKindOn(const SegmentC& element)
{
    return IsLine(element) ? DP_ON_LINE : AsArc(element) ? DP_ON_ARC : IsCurve(element) ? DP_ON_PARABOLA : DP_NONE;
}
} // namespace

void GtkReference3DC::SetStartChainage(double chainage)
{
    GtkReference2DC::SetStartChainage(chainage);
    m_oProfile.SetStartChainage(GetProfileStartChainage());
}

double GtkReference3DC::GetProfileStartChainage() const
{
    return GetStartChainage() + (m_oProfile.IsEmpty() ? 0 : m_oProfile.GetStartPoint()->GetX());
}

bool GtkReference3DC::Build3DFromPolyline(const GMP::Polyline3DC& source, const ToLocalT& toLocal)
{
    GtkReference2DC profile(ReferenceTypeT::Line2D, true);
    if (!profile.BuildFromPolyline(*source.GetVerticalAlignment()) || !BuildFromPolyline(source, toLocal))
        return false;
    m_oProfile = profile;
    SetStartChainage(0);
    return true;
}

bool GtkReference3DC::BuildFrom2DWithHeights(const GtkReference2DC& source)
{
    if (source.As3D())
        return false;
    CopyFromReference(source);
    if (!source.Is3DPoints())
        return true;
    for (std::size_t i = 0; i < m_aSegments.size(); ++i)
        m_oProfile.AddSegment(GMP::LineC({m_adStarts[i], m_aSegments[i]->GetFromPoint().GetZ()},
                                         {m_adStarts[i + 1], m_aSegments[i]->GetToPoint().GetZ()}));
    return true;
}

void GtkReference3DC::CopyFromReference(const GtkReference2DC& source)
{
    m_oProfile = source.As3D() ? source.As3D()->m_oProfile : GtkReference2DC(ReferenceTypeT::Line2D, true);
    GtkReference2DC::operator=(source);
    m_eType = IsArea() ? ReferenceTypeT::Area3D : ReferenceTypeT::Line3D;
    SetStartChainage(GetStartChainage());
}

void GtkReference3DC::Clear()
{
    GtkReference2DC::Clear();
    m_oProfile.Clear();
}

// A chainage within the tolerance of an element counts as on it, also in the crack between two.
std::optional<double> GtkReference3DC::GetHeightAtChainage(double chainage) const
{
    const double x = chainage - GetStartChainage();
    GMP::Point3DC point;
    const auto findOn = [&](std::size_t index) {
        const SegmentC& element = *m_oProfile.m_aSegments[index];
        const double from = element.GetFromPoint().GetX(), to = element.GetToPoint().GetX();
        const double within = std::max(from, std::min(x, to));
        return IsSame(x, within) && element.ComputePointAlongCurve(within - from, 0, point, GMP::PT_X_AXIS) == 0;
    };
    for (const double near : {x, x - TOLERANCE, x + TOLERANCE})
        if (std::isfinite(x) && m_oProfile.m_oIndex.VisitAtX(near, findOn))
            return point.GetY();
    return std::nullopt;
}

GtkReference3DC::ProfilePointT GtkReference3DC::ClassifyProfilePoint(double chainage) const
{
    const auto& elements = m_oProfile.m_aSegments;
    if (elements.empty())
        return {};
    const double x = chainage - GetStartChainage();
    const double first = m_oProfile.GetStartPoint()->GetX(), last = m_oProfile.GetEndPoint()->GetX();
    if (IsSame(x, first))
        return {DP_BEGIN, elements.front()};
    if (IsSame(x, last))
        return {DP_END, elements.back()};
    if (!(x > first && x < last))
        return {};
    const auto found = std::ranges::partition_point(elements, [x](const SegmentPtrT& element) {
        return element->GetToPoint().GetX() < x && !IsSame(x, element->GetToPoint().GetX());
    });
    if (IsSame(x, (*found)->GetToPoint().GetX()) && found + 1 != elements.end())
        return {GetKindOfJoint(**found, *found[1]), found[1]};
    return {GetKindOn(**found), *found};
}
} // namespace GTK
