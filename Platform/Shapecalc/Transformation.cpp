#include "Shapecalc/Transformation.h"

#include "Shapecalc/Point3D.h"

namespace GMP {
namespace {
using MatrixT = double[9];

// Missing heights are no hindrance to turning in plan.
VertexC Turn(const MatrixT& m, bool plane, const VertexC& v)
{
    const double x = v.GetX(), y = v.GetY(), z = v.GetZ();
    VertexC turned = v;
    if (plane)
        turned.SetCoords(m[0] * x + m[1] * y, m[3] * x + m[4] * y, z);
    else
        turned.SetCoords(m[0] * x + m[1] * y + m[2] * z, m[3] * x + m[4] * y + m[5] * z,
                         m[6] * x + m[7] * y + m[8] * z);
    return turned;
}

bool IsComplete(const VertexC& v, bool plane)
{
    return !std::isnan(v.GetX()) && !std::isnan(v.GetY()) && (plane || !std::isnan(v.GetZ()));
}

void Take(Point3DC& out, const VertexC& v)
{
    out.SetCoords(v.GetX(), v.GetY(), v.GetZ());
    out.SetID(v.GetID());
}

VertexC Shifted(const VertexC& v, double x, double y, double z)
{
    VertexC shifted = v;
    shifted.SetCoords(v.GetX() + x, v.GetY() + y, v.GetZ() + z);
    return shifted;
}
} // namespace

void RotationC::GetRotationMatrix(double (&m)[9]) const
{
    const double cx = std::cos(m_dX), sx = std::sin(m_dX), cy = std::cos(m_dY), sy = std::sin(m_dY);
    const double cz = std::cos(m_dZ), sz = std::sin(m_dZ);
    const double about[9] = {cz * cy,
                             cz * sy * sx + sz * cx,
                             -cz * sy * cx + sz * sx,
                             -sz * cy,
                             -sz * sy * sx + cz * cx,
                             sz * sy * cx + cz * sx,
                             sy,
                             -cy * sx,
                             cy * cx};
    std::copy(std::begin(about), std::end(about), m);
}

ResultT RotationC::Rotate(unsigned count, const Point3DC* in, Point3DC* out, const Point3DC* centre) const
{
    const bool bPlane = IsPlane();
    VertexC middle = centre ? centre->GetVertex() : VertexC(0, 0, 0);
    if (!IsComplete(middle, bPlane) || !std::all_of(in, in + count, [&](auto& p) { return IsComplete(p, bPlane); }))
        return E_EMPTY;
    if (bPlane)
        middle.SetZ(0);
    MatrixT matrix;
    GetRotationMatrix(matrix);
    const double x = middle.GetX(), y = middle.GetY(), z = middle.GetZ();
    for (unsigned i = 0; i < count; ++i)
        Take(out[i], Shifted(Turn(matrix, bPlane, Shifted(in[i], -x, -y, -z)), x, y, z));
    return 0;
}

ResultT TransformationC::Transform(unsigned count, const Point3DC* in, Point3DC* out) const
{
    if (const ResultT result = m_oRotation.Rotate(count, in, out); result != 0)
        return result;
    const TranslationC& t = m_oTranslation;
    const ScaleC& s = m_oScale;
    for (Point3DC* p = out; p != out + count; ++p)
        p->SetCoords((p->GetX() + t.GetX()) * s.GetX(), (p->GetY() + t.GetY()) * s.GetY(),
                     (p->GetZ() + t.GetZ()) * s.GetZ());
    return 0;
}

ResultT TransformationC::TransformInverse(unsigned count, const Point3DC* in, Point3DC* out) const
{
    const bool bPlane = m_oRotation.IsPlane();
    const TranslationC& t = m_oTranslation;
    const ScaleC& s = m_oScale;
    if (s.GetX() == 0 || s.GetY() == 0 || s.GetZ() == 0)
        return E_DEGENERATE;
    if (!std::all_of(in, in + count, [&](auto& p) { return IsComplete(p, bPlane); }))
        return E_EMPTY;
    MatrixT m;
    m_oRotation.GetRotationMatrix(m);
    const MatrixT back = {m[0], m[3], m[6], m[1], m[4], m[7], m[2], m[5], m[8]};
    for (unsigned i = 0; i < count; ++i) {
        VertexC v = in[i];
        v.SetCoords(v.GetX() / s.GetX() - t.GetX(), v.GetY() / s.GetY() - t.GetY(), v.GetZ() / s.GetZ() - t.GetZ());
        Take(out[i], Turn(back, bPlane, v));
    }
    return 0;
}
} // namespace GMP
