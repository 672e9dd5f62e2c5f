#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/System.h"
#include "Baselink/Task.h"
#include "Sensorik/Common/SensorTypes.h"

#include <cstdint>
#include <string>

namespace NSC {
class NimboStatusControllerC;
using BSS::TSK::SubjectC;

using LightT = TMC::LightT;
using LightModeT = TMC::LightModeT;

// A determination of the instrument errors: modified Julian date, °C, radians.
struct CalibrationT {
    double dTime, dTemperature, dHzCollimation, dTiltingAxis, dVIndex, dCompLongitudinal, dCompTransversal, dQtkHz1,
        dQtkV1, dQtkHz2, dQtkV2;
};

// What the instrument does beside measuring: searches, turns, lights, beeps, tests, adjustment. Every start returns at
// once and reports through its subject; it ends the job that runs.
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
    NimboSystemControllerC();
    ~NimboSystemControllerC() override;

    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

    KBX::CommonStatusControllerC* getCommonStatusController() override;
    NimboStatusControllerC* getNimboStatusController();
    KBX::PinControllerC* getPinController() override;

    // Remote field controller: (1, port << 16 | flag) detected, (0, port << 16) not attached in time
    SubjectC& getSubject();

    RetCodeT startSearch(SearchModeT);
    RetCodeT retrySearch(SearchModeT);
    RetCodeT startFineAdjust();

    // Returns when the sensor has stopped; the search reports RC_STOPPED
    RetCodeT stopSearch();

    // Id of the current search, fine adjustment or turn; 0 before the first
    std::uint16_t getSearchId();

    // (search id, return code) at the end
    SubjectC* getSearchSubject();
    SubjectC* getFineAdjustSubject();

    // Oriented circle reading and zenith angle. When the turn succeeds, the caller keeps the simulated telescope in
    // step
    RetCodeT startPositioning(double dHz, double dV);
    RetCodeT startChangeFace(bool bOption);

    // Returns when the sensor has stopped; the turn reports RC_STOPPED, as it does when a search takes its place.
    RetCodeT stopPositioning();

    // (search id, return code) at the end, 0 = reached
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

    // Determination of the instrument errors: start, then one measurement in each face
    RetCodeT startNewCalibration(bool bWithQtk);
    RetCodeT doCalibrationMeas();

    // (0, return code) after each doCalibrationMeas
    SubjectC* getCalibrationMeasSubject();

    // RC_INVALID_VALUE: no data yet
    RetCodeT getCalibrationMeas(CalibrationT&);

    // Keyboard/display 1 or 2; the crosses and the end go to the status controller's keyboard-display subject
    RetCodeT startTouchCalibration(int iDevice);
    RetCodeT stopTouchCalibration(int iDevice);

    // The reply is empty on failure
    RetCodeT callServiceCommand(const std::string& command, std::string& reply);
    RetCodeT doRunIn();

private:
    struct PartsT;
    void StartJob(SubjectC&, std::function<RetCodeT()>);
    void ShowNextCross();

    std::unique_ptr<PartsT> m_poParts;
};

// Stops velocity control when it goes.
class VelocityControlC {
public:
    VelocityControlC() = default;
    ~VelocityControlC();
    VelocityControlC(const VelocityControlC&) = delete;
    VelocityControlC& operator=(const VelocityControlC&) = delete;
    void setVelocity(double dHorizontal, double dVertical);
    void release();
};
} // namespace NSC
