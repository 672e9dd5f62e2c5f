#include "Applications/Common/COGO/Shift/ShiftModel.h"

#include "Appframe/Measuring/FreeId.h"
#include "Numerix/GridPoint.h"
#include "Registry/Commands.h"

namespace COG {
StringC IdentifierT::ComposePointId(StringC id) const
{
    return ABL::AddAffix(id, isAdded ? text : StringC(), isInFront);
}

// A distance on the ground or the ellipsoid is brought into the grid where the points are.
auto ShiftRotateScaleModelC::CalcShiftByAzimuth() -> ShiftT
{
    ShiftT shift{.height = m_oTransformation.height, .azimuth = m_dAzimuth, .distance = m_dDistance};
    const auto kind = GetConfigModel().GetKind();
    Try([&] {
        PositionC from;
        MAT::WriteGridPoint(from, 0, 0);
        if (kind != MAT::DK_GRID)
            from = m_oPointList.GetCentre();
        const auto to = CalcTraverse(from, m_dAzimuth, m_dDistance, 0, kind);
        shift.east = to.GetEast() - from.GetEast();
        shift.north = to.GetNorth() - from.GetNorth();
        return true;
    });
    return shift;
}

auto ShiftRotateScaleModelC::CalcShiftByPoints() -> ShiftT
{
    const auto inverse = Try([this] {
                             return CalcInverse(GetPosition(m_oFrom), GetPosition(m_oTo), GetConfigModel().GetKind());
                         }).value_or(InverseT());
    const auto when = [](bool isValid, double value) { return isValid ? value : NAN; };
    return {when(inverse.hasPosition, inverse.diffEasting), when(inverse.hasPosition, inverse.diffNorthing),
            when(inverse.hasHeight, inverse.diffHeight), when(inverse.HasBearing(), inverse.bearing),
            when(inverse.hasPosition, inverse.horizDist)};
}

auto ShiftRotateScaleModelC::CalculateShift() -> ShiftT
{
    auto& t = m_oTransformation;
    if (m_eShiftMethod == ShiftMethodT::Entered)
        return {t.east, t.north, t.height};
    const auto shift = m_eShiftMethod == ShiftMethodT::ByAzimuth ? CalcShiftByAzimuth() : CalcShiftByPoints();
    t.east = OrZero(shift.east);
    t.north = OrZero(shift.north);
    if (m_eShiftMethod == ShiftMethodT::ByPoints) {
        t.height = OrZero(shift.height);
        m_dAzimuth = OrZero(shift.azimuth);
        m_dDistance = OrZero(shift.distance);
    }
    return shift;
}

double ShiftRotateScaleModelC::CalculateRotation()
{
    if (m_eRotationMethod == MethodT::Computed)
        m_oTransformation.rotation = m_dNewAzimuth - m_dExistingAzimuth;
    return m_oTransformation.rotation;
}

double ShiftRotateScaleModelC::CalculateScale()
{
    if (m_eScaleMethod == MethodT::Computed)
        m_oTransformation.scale =
            m_dExistingDistance == 0 || m_dNewDistance == 0 ? 1 : m_dNewDistance / m_dExistingDistance;
    return m_oTransformation.scale;
}

MemoryC ShiftRotateScaleModelC::GetMemory()
{
    return {CMD::CogoShiftRotateScale, 0, [this](ABL::FieldsC& field) {
                field.As<std::int16_t>(m_eShiftMethod, {.min = 0, .max = 2});
                field.As<std::int16_t>(m_eRotationMethod, {.min = 0, .max = 1});
                field.As<std::int16_t>(m_eScaleMethod, {.min = 0, .max = 1});
                field(m_oIdentifier.isAdded);
                field(m_oIdentifier.isInFront);
                field(m_oIdentifier.text);
            }};
}
} // namespace COG
