#include "Common/Converters/JobReader.h"

#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/DbHelpers.h"
#include "Common/Converters/Text.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Polycurve.h"
#include "Unitswap/Error.h"

#include <numbers>

namespace EXP {
namespace {
using GMP::Point3DC;
using SDI::CrsC;
using SDI::PositionC;

constexpr double TOLERANCE = 0.001;

std::optional<StringC> GetText(const ODM::DbVariantC& value)
{
    using V = ODM::DbVariantC;
    switch (value.GetValueType()) {
    case V::VT_Char:
    case V::VT_UChar:
        return UTL::AsciiToUnicode(std::string(1, static_cast<char>(value.GetLongVal())));
    case V::VT_Short:
    case V::VT_UShort:
    case V::VT_Long:
    case V::VT_ULong:
        return std::to_wstring(value.GetLongVal());
    case V::VT_Float:
    case V::VT_Double:
        return UTL::AsciiToUnicode(Fixed(value.GetDoubleVal()));
    case V::VT_WString:
        return value.GetWStringVal();
    case V::VT_ASCIIString:
        return DecodeText(value.GetASCIIStringVal());
    case V::VT_Boolean:
        return value.GetBooleanVal() ? L"true" : L"false";
    default:
        return std::nullopt;
    }
}

CodeT ReadCode(const ODM::DbCodeInstanceC& instance)
{
    const auto& descriptor = *instance.GetDescriptor();
    CodeT code{.id = descriptor.GetCodeId(),
               .description = descriptor.GetDescription(),
               .linework = descriptor.GetStringableFlag(),
               .editTime = instance.GetLastEditTime()};
    if (!descriptor.GetCodeGroup().IsNull())
        code.group = descriptor.GetCodeGroup()->GetName();
    for (const auto& attribute : ODM::Each(instance.GetCodeAttributeInstanceSet())) {
        const auto& named = attribute->GetCodeAttributeDescriptor();
        if (const auto value = GetText(attribute->GetAttributeValue()))
            code.attributes.push_back({named.IsNull() ? StringC() : named->GetAttrDescrName(), *value});
    }
    return code;
}

using ConversionT = void (CVT::ConverterC::*)(const PositionC&, PositionC&) const;

// Outside the geoid model a position keeps its place in plan. Told is the geoid or CSCS file that is missing.
std::optional<PositionC> Convert(const CVT::ConverterC& converter, ConversionT conversion, PositionC position,
                                 StringC& missingFile)
{
    if (position.GetCoordinateClass() == PositionC::CC_None || position.GetNumOfDimensions() < 2)
        return std::nullopt;
    try {
        if (conversion)
            (converter.*conversion)(position, position);
    } catch (const CVT::ErrorC& error) {
        if (error.GetKind() == CVT::ErrorC::EK_GEOID_FILE || error.GetKind() == CVT::ErrorC::EK_CSCS_FILE)
            missingFile = error.what_t();
        if (error.GetKind() != CVT::ErrorC::EK_NO_GEOID || conversion != &CVT::ConverterC::Convert2LocalGridPosition ||
            position.GetCRS().GetSystemKind() != CrsC::SK_Grid)
            return std::nullopt;
        position.GetCRS().SetHeightKind(CrsC::HK_None);
    }
    return std::isfinite(position.GetNorth() + position.GetEast()) ? std::optional(position) : std::nullopt;
}

Point3DC GetPointAt(const GMP::SegmentC& segment, double along)
{
    Point3DC point;
    segment.ComputePointAlongCurve(along, 0, point);
    return point;
}

// Between the ends; so many that their chords stay within the tolerance of a transition curve
GMP::Point3DCollectionC GetInnerPoints(const GMP::SegmentC& segment)
{
    GMP::Point3DCollectionC points;
    if (const auto* const curve = dynamic_cast<const GMP::MultipointCurveC*>(&segment)) {
        for (unsigned i = 0; i < curve->GetPointCount(); ++i)
            curve->GetPoint(i, points.emplace_back());
        return points;
    }
    const double radius = std::fmin(std::abs(segment.GetFromRadius()), std::abs(segment.GetToRadius()));
    const double chords = std::min(std::ceil(segment.GetLength() / std::sqrt(8 * radius * TOLERANCE)), 1000.0);
    for (int i = 1; i < chords; ++i)
        points.push_back(GetPointAt(segment, segment.GetLength() * i / chords));
    return points;
}

// A full circle has no chord, which readers of arcs need: it becomes two halves.
void AddArc(const GMP::CircularArcC& arc, FeatureT::PathT& path)
{
    PieceT piece{PieceT::KindT::Arc,        arc.GetFromPoint(),   arc.GetToPoint(),         arc.GetTurn(),
                 std::abs(arc.GetRadius()), arc.GetCenterPoint(), arc.GetMidPoint().GetID()};
    const double chord = std::hypot(piece.to.GetX() - piece.from.GetX(), piece.to.GetY() - piece.from.GetY());
    if (chord < TOLERANCE && arc.GetCentralAngle() > std::numbers::pi) {
        piece.turn /= 2;
        piece.midPoint = 0;
        path.push_back(piece);
        piece.from = path.back().to = GetPointAt(arc, arc.GetLength() / 2);
    }
    path.push_back(piece);
}

void AddSegment(const GMP::SegmentC& segment, FeatureT::PathT& path)
{
    if (const auto* const arc = dynamic_cast<const GMP::CircularArcC*>(&segment))
        return AddArc(*arc, path);
    const bool isLine = segment.GetGeometryType() == GMP::SegmentC::GT_LINE;
    auto points = isLine ? GMP::Point3DCollectionC() : GetInnerPoints(segment);
    points.push_back(segment.GetToPoint());
    GMP::VertexC from = segment.GetFromPoint();
    for (const GMP::VertexC& to : points) {
        path.push_back({isLine ? PieceT::KindT::Line : PieceT::KindT::Irregular, from, to});
        from = to;
    }
}

double GetLength(const PieceT& piece)
{
    return piece.kind == PieceT::KindT::Arc
               ? piece.radius * std::abs(piece.turn)
               : std::hypot(piece.to.GetX() - piece.from.GetX(), piece.to.GetY() - piece.from.GetY());
}

void TakeHeights(const GMP::Polyline2DC& profile, FeatureT& feature)
{
    double distance = 0;
    const auto take = [&](GMP::VertexC& vertex) {
        if (Point3DC point; profile.ComputePointAlongCurve(distance, 0, point, GMP::PT_X_AXIS) == 0)
            vertex.SetZ(point.GetY());
        else if (std::abs(distance - profile.GetToPoint().GetX()) < 10 * TOLERANCE)
            vertex.SetZ(profile.GetToPoint().GetY());
    };
    for (auto& path : feature.paths) {
        for (auto& piece : path) {
            take(piece.from);
            distance += GetLength(piece);
            take(piece.to);
        }
    }
}
} // namespace

CodesT ReadCodes(const ODM::DbCodeInstanceSetC* set)
{
    CodesT codes;
    for (const auto& instance : ODM::Each(set)) {
        if (!instance->GetDescriptor().IsNull())
            codes.push_back(ReadCode(*instance));
    }
    return codes;
}

StringC ReadPointId(const ODM::DbTechnicalPointRefC& point)
{
    return point.IsNull() || point->GetAbstractPoint().IsNull() ? StringC() : point->GetAbstractPoint()->GetPointId();
}

unsigned long FeatureT::GetPieceCount() const
{
    unsigned long count = 0;
    for (const auto& path : paths)
        count += path.size();
    return count;
}

double FeatureT::GetArea() const
{
    double area = 0;
    for (const auto& ring : paths) {
        const double x = ring.front().from.GetX(), y = ring.front().from.GetY();
        double twice = 0;
        for (const auto& piece : ring)
            twice += (piece.from.GetX() - x) * (piece.to.GetY() - y) - (piece.to.GetX() - x) * (piece.from.GetY() - y) +
                     piece.radius * piece.radius * (piece.turn - std::sin(piece.turn));
        area += std::abs(twice) / (&ring == &paths.front() ? 2 : -2);
    }
    return std::max(area, 0.0);
}

ODM::DbTransformationSetRefC GetJobTrfSet(const ODM::DbDatabaseC& job)
{
    const auto set = ODM::DbTransformationSetExtentC(&job).SetupIterator().GetElement();
    return set.IsNull() || set->GetKind() == ODM::DbTransformationSetC::TS_None ? ODM::DbTransformationSetRefC() : set;
}

// A system that cannot be used converts nothing; local points need none.
JobReaderC::JobReaderC(ODM::DbDatabaseC& job) : m_oJob(job)
{
    try {
        if (const auto set = GetJobTrfSet(job); !set.IsNull())
            m_oConverter.InitializeFromTransformationSet(ABL::OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(*set));
    } catch (const CVT::ErrorC&) {
        m_oConverter = {};
    }
}

std::optional<PositionC> JobReaderC::ToGrid(const PositionC& position) const
{
    const bool isGrid = position.GetCRS().GetSystemKind() == CrsC::SK_Grid;
    return Convert(m_oConverter, isGrid ? nullptr : &CVT::ConverterC::Convert2LocalGridPosition, position,
                   m_strMissingFile);
}

std::optional<PositionC> JobReaderC::ToWgs84(const PositionC& position) const
{
    const auto& crs = position.GetCRS();
    const bool isWgs84 = crs.GetSystemKind() == CrsC::SK_Ellipsoidal && crs.GetDatumKind() == CrsC::DK_WGS84;
    return Convert(m_oConverter, isWgs84 ? nullptr : &CVT::ConverterC::Convert2WGS84EllipsoidalPosition, position,
                   m_strMissingFile);
}

std::optional<PositionC> JobReaderC::ToWgs84Cartesian(const PositionC& position) const
{
    return Convert(m_oConverter, &CVT::ConverterC::Convert2WGS84CartesianPosition, position, m_strMissingFile);
}

std::optional<GMP::VertexC> JobReaderC::GetPlace(const PositionC& position) const
{
    const auto grid = ToGrid(position);
    if (!grid)
        return std::nullopt;
    return GMP::VertexC(grid->GetEast(), grid->GetNorth(), grid->GetNumOfDimensions() == 3 ? grid->GetHeight() : NAN);
}

std::optional<FeatureT> JobReaderC::ReadFeature(const ODM::DbFeatureRefC& record) const
{
    const auto toGrid = [this](const PositionC& position) {
        const auto place = GetPlace(position);
        return place ? std::optional(Point3DC(*place)) : std::nullopt;
    };
    const auto geometry = ABL::ReadOutline(record, &m_oJob, toGrid).Cast<GMP::PolycurveC>();
    if (!geometry || geometry->IsEmpty())
        return std::nullopt;
    FeatureT feature{record->GetFeatureId(), geometry->GetGeometryType() == GMP::GeometryBaseC::GT_AREA2D,
                     record->GetDisplayAttributes(), ReadCodes(record->GetCodeInstanceSet())};
    for (unsigned p = 0; p < geometry->GetPathCount(); ++p) {
        const GMP::PathC& stored = *geometry->GetPath(p);
        FeatureT::PathT path;
        for (unsigned i = 0; i < stored.GetSegmentCount(); ++i)
            AddSegment(stored[i], path);
        if (!path.empty())
            feature.paths.push_back(std::move(path));
    }
    if (const auto inSpace = geometry.Cast<GMP::Polyline3DC>(); inSpace && !inSpace->GetVerticalAlignment()->IsEmpty())
        TakeHeights(*inSpace->GetVerticalAlignment(), feature);
    return feature;
}
} // namespace EXP
