#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/System.h"
#include "Baselink/Task.h"
#include "Sensorik/Common/SensorTypes.h"

#include <cstdint>
#include <string>

namespace NSC {
class NimboStatusControllerC;
class NimboSystemControllerC;
class VelocityControlC;
struct CalibrationT;
} // namespace NSC

namespace NSC {
using BSS::TSK::SubjectC;

// 0 laser pointer, 1 guide light, 2 laser guide, 3 reticle, 4 laser plummet; 0 off, 1 on, 2 not available
using LightT = TMC::LightT;
using LightModeT = TMC::LightModeT;

struct CalibrationT {
    double dTime, dTemperature, dHzCollimation, dTiltingAxis, dVIndex, dCompLongitudinal, dCompTransversal, dQtkHz1,
        dQtkV1, dQtkHz2, dQtkV2;
};

class NimboSystemControllerC : public KBX::CommonSystemControllerC {
public:
    enum SearchModeT {
        SM_QTK = 0,
        SM_ZS_WINDOW = 1,
        SM_ZS_CLOCKWISE = 2,
        SM_QTK_LOST_LOCK = 3,
        SM_ZS_LOST_LOCK = 4,
        SM_ZS_ANTICLOCKWISE = 5
    };
    NimboStatusControllerC* getNimboStatusController();

    // Remote field controller: (1, port << 16 | flag) detected, (0, port << 16) not attached in time
    SubjectC& getSubject();

    RetCodeT startSearch(SearchModeT);
    RetCodeT retrySearch(SearchModeT);
    RetCodeT stopSearch();
    RetCodeT startFineAdjust();

    // Id of the current search or fine adjustment; 0 without automation
    std::uint16_t getSearchId();

    // (search id, return code) at the end
    SubjectC* getSearchSubject();
    SubjectC* getFineAdjustSubject();

    RetCodeT startPositioning(double dHz, double dV);
    RetCodeT stopPositioning();
    RetCodeT startChangeFace(bool bOption);

    // (0, return code) at the end, 0 = reached
    SubjectC* getPositioningSubject();
    SubjectC* getChangeFaceSubject();

    void startRandomPositioningTest();
    void stopRandomPositioningTest();
    RetCodeT lockIn();
    RetCodeT lockOut();

    // (automation state AUT_…, 0); null without automation
    SubjectC* getAutEventSubject();

    // rad/s
    RetCodeT setVelocity(double dHorizontal, double dVertical);
    RetCodeT stopVelocityControl();

    RetCodeT setLightMode(LightT, LightModeT);
    RetCodeT setLightMode(int iLight, int iMode);
    void beepNormal();
    void beepLong();
    void beepInfo();
    void beepAlarm();
    void beepNormalLoud();

    // Test values arrive like distances; stopped by the distance operation
    RetCodeT startSignal();
    RetCodeT startFrequency();

    // Percent or hertz; false and 0 without a value
    bool getEdmResult(double& dValue);

    // After the last fine adjustment
    RetCodeT getAngelWithQTK(double& dHz, double& dV, double& dIncline1, double& dIncline2);

    RetCodeT startNewCalibration(bool bWithQtk);
    RetCodeT doCalibrationMeas();

    // (0, return code) after each doCalibrationMeas
    SubjectC* getCalibrationMeasSubject();

    // RC_INVALID_VALUE: no data yet
    RetCodeT getCalibrationMeas(CalibrationT&);

    // keyboard/display 1 or 2
    RetCodeT startTouchCalibration(int iDevice);
    RetCodeT stopTouchCalibration(int iDevice);

    RetCodeT callServiceCommand(const std::string& command, std::string& reply);
    RetCodeT doRunIn();
};

// Stops velocity control when it goes
class VelocityControlC {
public:
    ~VelocityControlC();
    void setVelocity(double dHorizontal, double dVertical);
    void release();
};
} // namespace NSC
