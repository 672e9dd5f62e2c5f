#pragma once

#include "Baselink/ReturnCode.h"
#include "Obsrecords/WMXMeasData.h"

namespace TMC {
struct TMC_INTERFACE_MEASURMENT_DATA;
}

namespace WPI {
// One measurement: the values, and what the sensor says of them.
class MeasDataC : public SDI::WMXMeasDataC {
public:
    MeasDataC() = default;

    // With reflector kind and name of the measurement collection and the time of now
    explicit MeasDataC(const TMC::TMC_INTERFACE_MEASURMENT_DATA&);

    // Of the distance, else of the angles; a new object: 0
    RetCodeT getRetCode() const { return m_lRetCode; }

    bool isAngleAvailable() const { return m_bAngle; }
    bool isInclineAvailable() const { return m_bIncline; }
    bool isQTKAvailable() const { return m_bQtk; }
    bool isEDMAvailable() const { return m_bEdm; }

    // False only after a distance that failed, see getRetCode(); true with angles alone
    bool isSlopeDistanceValid() const { return !m_bDistanceFailed; }

    void setSensors(bool bAngle, bool bIncline, bool bQtk, bool bEdm);

    // Oriented direction in [0, 2π), turned by π in face II; the plain horizontal angle when the setup cannot be read
    double GetAzimuth() const;
    double GetAngleRight() const;

    unsigned short GetAveragedDistCount() const { return m_unAveragedCount; }

    // Metres
    double GetAveragedDistStdDev() const { return m_dAveragedStdDev; }

private:
    void TakeAngles(const TMC::TMC_INTERFACE_MEASURMENT_DATA&);
    void TakeDistance(const TMC::TMC_INTERFACE_MEASURMENT_DATA&);

    RetCodeT m_lRetCode = RC_OK;
    bool m_bAngle = false, m_bIncline = false, m_bQtk = false, m_bEdm = false, m_bDistanceFailed = false;
    unsigned short m_unAveragedCount = 0;
    double m_dAveragedStdDev = 0;
};
} // namespace WPI
