#include "Obsrecords/Position.h"

#include "Obsrecords/Digits.h"

namespace SDI {

unsigned short PositionC::GetNumOfDimensions() const
{
    switch (m_oCRS.GetSystemKind()) {
    case CrsC::SK_Cartesian:
        return 3;
    case CrsC::SK_Ellipsoidal:
    case CrsC::SK_Grid:
        return m_oCRS.GetHeightKind() == CrsC::HK_None ? 2 : 3;
    case CrsC::SK_Vertical:
        return 1;
    default:
        return 0;
    }
}

bool PositionC::CalculateCQ(unsigned short dimensions, double& quality) const
{
    if (dimensions < 1 || dimensions > 3)
        return false;

    const bool plan = dimensions != 1;
    const bool height = dimensions != 2;
    const unsigned long needed = plan * CoordinateQualityC::QS_Position + height * CoordinateQualityC::QS_Ord3;
    const QMatrixC& q = m_oQuality.GetQMatrix();
    const double sum = (plan ? double(q.GetQ11()) + q.GetQ22() : 0.0) + (height ? q.GetQ33() : 0.0);
    if ((m_oQuality.GetStatus() & needed) != needed || !(sum >= 0))
        return false;

    quality = m_oQuality.GetMeanError() * std::sqrt(sum);
    return true;
}

bool PositionC::IsEqual(const PositionC& other) const
{
    return m_oCRS == other.m_oCRS && EqualTo13Digits(m_oCoords.GetOrd1(), other.m_oCoords.GetOrd1()) &&
           EqualTo13Digits(m_oCoords.GetOrd2(), other.m_oCoords.GetOrd2()) &&
           EqualTo13Digits(m_oCoords.GetOrd3(), other.m_oCoords.GetOrd3());
}
} // namespace SDI
