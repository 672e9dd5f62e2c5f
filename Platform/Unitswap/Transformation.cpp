#include "Unitswap/Transformation.h"

#include "Unitswap/Error.h"

namespace CVT {
namespace {
std::shared_ptr<const TransformationC> Copy(const TransformationC* transformation)
{
    return transformation ? std::make_shared<TransformationC>(*transformation) : nullptr;
}

// A scale that was never set counts as 1.
double GetUsedScale(double scale)
{
    return scale == 0 ? 1 : scale;
}
// No transformation, an empty one, or one of the kind.
bool IsOneOf(const TransformationC* transformation, int kind)
{
    return !transformation || transformation->GetTransformationKind() == 0 ||
           transformation->GetTransformationKind() == kind;
}
} // namespace

void Hybrid3dTrfParamC::SetLocationTransformation(const TransformationC* value)
{
    m_pLocation = Copy(value);
}

void Hybrid3dTrfParamC::SetHeightTransformation(const TransformationC* value)
{
    m_pHeight = Copy(value);
}

TransformerC::TransformerC(const TransformationC& transformation)
{
    Add(&transformation);
}

void TransformerC::Add(const TransformationC* transformation)
{
    const TrfParamC* const parameters = transformation ? transformation->GetParameters() : nullptr;
    if (!parameters)
        return;

    if (const auto* p = dynamic_cast<const Hybrid3dTrfParamC*>(parameters)) {
        if (!IsOneOf(p->GetLocationTransformation(), 2) || !IsOneOf(p->GetHeightTransformation(), 4))
            throw ErrorC(ErrorC::EK_PROJECTED);
        Add(p->GetLocationTransformation());
        Add(p->GetHeightTransformation());
    } else if (const auto* p = dynamic_cast<const Helmert2dTrfParamC*>(parameters)) {
        const double scale = GetUsedScale(p->GetScale());
        m_oPlane = {.m_dOrgX = p->GetModelKind() == TrfParamC::ABOUT_CENTROID ? p->GetRotOrgX() : 0,
                    .m_dOrgY = p->GetModelKind() == TrfParamC::ABOUT_CENTROID ? p->GetRotOrgY() : 0,
                    .m_dShiftX = p->GetShiftDX(),
                    .m_dShiftY = p->GetShiftDY(),
                    .m_dCos = scale * std::cos(p->GetRotation()),
                    .m_dSin = scale * std::sin(p->GetRotation())};
    } else if (const auto* p = dynamic_cast<const Approx1dTrfParamC*>(parameters)) {
        m_oLevel = {p->GetParA(), p->GetParB(), p->GetParC(), p->GetX0(), p->GetY0()};
    } else if (const auto* p = dynamic_cast<const Helmert3dTrfParamC*>(parameters)) {
        m_bSpace = true;
        m_oSpace.m_adShift = {p->GetShiftDX(), p->GetShiftDY(), p->GetShiftDZ()};
        if (p->GetModelKind() == TrfParamC::ABOUT_CENTROID)
            m_oSpace.m_adOrigin = {p->GetRotOrgX(), p->GetRotOrgY(), p->GetRotOrgZ()};
        m_oSpace.m_dScale = GetUsedScale(p->GetScale());
        // Rz·Ry·Rx
        const double cx = std::cos(p->GetRotX()), sx = std::sin(p->GetRotX());
        const double cy = std::cos(p->GetRotY()), sy = std::sin(p->GetRotY());
        const double cz = std::cos(p->GetRotZ()), sz = std::sin(p->GetRotZ());
        m_oSpace.m_aadTurn = {{{cz * cy, cz * sy * sx + sz * cx, sz * sx - cz * sy * cx},
                               {-sz * cy, cz * cx - sz * sy * sx, sz * sy * cx + cz * sx},
                               {sy, -cy * sx, cy * cx}}};
    } else {
        throw ErrorC(ErrorC::EK_PROJECTED);
    }
}

void TransformerC::ApplyForward(double x, double y, double z, double& outX, double& outY, double& outZ) const
{
    if (m_bSpace) {
        const auto& [origin, shift, turn, scale] = m_oSpace;
        const double p[] = {x - origin[0], y - origin[1], z - origin[2]};
        double* const out[] = {&outX, &outY, &outZ};
        for (int i = 0; i < 3; ++i)
            *out[i] = origin[i] + shift[i] + scale * (turn[i][0] * p[0] + turn[i][1] * p[1] + turn[i][2] * p[2]);
        return;
    }
    const auto& [orgX, orgY, shiftX, shiftY, cos, sin] = m_oPlane;
    outZ = z + m_oLevel.At(x, y);
    outX = orgX + shiftX + cos * (x - orgX) - sin * (y - orgY);
    outY = orgY + shiftY + sin * (x - orgX) + cos * (y - orgY);
}

void TransformerC::ApplyBackward(double x, double y, double z, double& outX, double& outY, double& outZ) const
{
    if (m_bSpace) {
        const auto& [origin, shift, turn, scale] = m_oSpace;
        const double p[] = {x - origin[0] - shift[0], y - origin[1] - shift[1], z - origin[2] - shift[2]};
        double* const out[] = {&outX, &outY, &outZ};
        for (int i = 0; i < 3; ++i)
            *out[i] = origin[i] + (turn[0][i] * p[0] + turn[1][i] * p[1] + turn[2][i] * p[2]) / scale;
        return;
    }
    const auto& [orgX, orgY, shiftX, shiftY, cos, sin] = m_oPlane;
    const double dx = x - orgX - shiftX;
    const double dy = y - orgY - shiftY;
    const double square = cos * cos + sin * sin;
    outX = orgX + (cos * dx + sin * dy) / square;
    outY = orgY + (cos * dy - sin * dx) / square;
    outZ = z - m_oLevel.At(outX, outY);
}
} // namespace CVT
