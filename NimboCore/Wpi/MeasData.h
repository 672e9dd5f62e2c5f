#pragma once

#include "Baselink/ReturnCode.h"
#include "Obsrecords/WMXMeasData.h"

namespace WPI {
class MeasDataC;
}

namespace WPI {
class MeasDataC : public SDI::WMXMeasDataC {
public:
    // A new object: 0
    RetCodeT getRetCode() const;

    bool isAngleAvailable() const;
    bool isInclineAvailable() const;
    bool isQTKAvailable() const;
    bool isEDMAvailable() const;

    // False only after a distance that failed, see getRetCode(); true with angles alone
    bool isSlopeDistanceValid() const;

    void setSensors(bool bAngle, bool bIncline, bool bQtk, bool bEdm);
    double GetAzimuth() const;
    double GetAngleRight() const;
    unsigned short GetAveragedDistCount() const;
    double GetAveragedDistStdDev() const;
};
} // namespace WPI
