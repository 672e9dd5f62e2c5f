#include "NimboCore/System/NimboSystemController.h"

#include "Baselink/Debug.h"
#include "Baselink/Time.h"
#include "NimboCore/Sensor/ImageController.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/System/KeyboardDisplayController.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/SensorJobs.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"

#include <atomic>
#include <cmath>

namespace NSC {

namespace {
SEN::AutI& Automation()
{
    return SEN::getSensor().getAut();
}

CIO::BEE::CommonBeepControllerC& Beeper()
{
    return NIO::NioControllerC::getInstance().getBeepController();
}

unsigned long Datum(RetCodeT lCode)
{
    return static_cast<unsigned long>(lCode);
}

RetCodeT Search(NimboSystemControllerC::SearchModeT eMode)
{
    switch (eMode) {
    case NimboSystemControllerC::SM_QTK:
        return Automation().search_QTK(0);
    case NimboSystemControllerC::SM_ZS_WINDOW:
        return Automation().search_ZS_window();
    case NimboSystemControllerC::SM_ZS_CLOCKWISE:
        return Automation().search_ZS_next(true);
    case NimboSystemControllerC::SM_QTK_LOST_LOCK:
        return Automation().search_QTK_lostLock();
    case NimboSystemControllerC::SM_ZS_LOST_LOCK:
        return Automation().search_ZS_lostLock(0);
    case NimboSystemControllerC::SM_ZS_ANTICLOCKWISE:
        return Automation().search_ZS_next(false);
    }
    return CPI::RC_INVALID_VALUE;
}

// The crosses of the touch-screen calibration, in screen pixels. Each stays until the screen is touched; the
// calibration fails when one of them was missed.
struct CrossT {
    unsigned short unKind;
    long lX, lY;

    bool IsHit(unsigned long ulTouch) const
    {
        constexpr double TOLERANCE = 20;
        return std::hypot(static_cast<long>(ulTouch >> 16) - lX, static_cast<long>(ulTouch & 0xFFFF) - lY) <= TOLERANCE;
    }
};
constexpr CrossT CROSSES[] = {{3, 290, 80}, {4, 30, 180}, {5, 160, 170}};
} // namespace

struct NimboSystemControllerC::PartsT {
    explicit PartsT(NimboSystemControllerC& oOwner)
        : oTouchObserver(
              [this, &oOwner](unsigned short unEvent, unsigned long ulTouch) {
                  if ((unEvent & 0xFF) != NIO::KDM::SD_TOUCH || uiNextCross == 0)
                      return;
                  if (!CROSSES[uiNextCross - 1].IsHit(ulTouch))
                      bCrossMissed = true;
                  oOwner.ShowNextCross();
              },
              OBS::UM_DIRECT)
    {
        oTouchObserver.Attach(oStatus.getKdmEventSubject());
    }

    NimboStatusControllerC oStatus;
    KBX::PinControllerC oPin;
    SubjectC oSubject, oSearchSubject, oFineAdjustSubject, oPositioningSubject, oChangeFaceSubject, oCalibrationSubject;
    std::atomic<std::uint16_t> unSearchId = 0;
    std::atomic<bool> bCalibrationWithQtk = false;
    std::atomic<unsigned> uiNextCross = 0; // 0: no calibration runs
    std::atomic<bool> bCrossMissed = false;
    SensorJobsC oJobs{[] { Automation().abortJob(); }};
    OBS::ObserverC oTouchObserver;
};

NimboSystemControllerC::NimboSystemControllerC() : m_poParts(std::make_unique<PartsT>(*this)) {}

NimboSystemControllerC::~NimboSystemControllerC() = default;

RetCodeT NimboSystemControllerC::start(BSS::TSK::StartModeT eMode)
{
    m_poParts->oStatus.Attach();
    return m_poParts->oJobs.Start(eMode);
}

RetCodeT NimboSystemControllerC::stop(BSS::TSK::StopModeT eMode)
{
    m_poParts->uiNextCross = 0;
    m_poParts->oJobs.Stop(eMode);
    m_poParts->oStatus.Detach();
    return RC_OK;
}

KBX::CommonStatusControllerC* NimboSystemControllerC::getCommonStatusController()
{
    return &m_poParts->oStatus;
}
NimboStatusControllerC* NimboSystemControllerC::getNimboStatusController()
{
    return &m_poParts->oStatus;
}
KBX::PinControllerC* NimboSystemControllerC::getPinController()
{
    return &m_poParts->oPin;
}
SubjectC& NimboSystemControllerC::getSubject()
{
    return m_poParts->oSubject;
}

// --- Search

void NimboSystemControllerC::StartJob(SubjectC& oSubject, std::function<RetCodeT()> fnJob)
{
    std::uint16_t unId = m_poParts->unSearchId + 1;
    if (unId == 0)
        unId = 1;
    m_poParts->unSearchId = unId;
    m_poParts->oJobs.Run(std::move(fnJob), [&oSubject, unId](RetCodeT lCode, bool bAborted) {
        oSubject.Notify(unId, Datum(bAborted ? CPI::RC_STOPPED : lCode));
    });
}

RetCodeT NimboSystemControllerC::startSearch(SearchModeT eMode)
{
    if (eMode < SM_QTK || eMode > SM_ZS_ANTICLOCKWISE)
        return CPI::RC_INVALID_VALUE;
    StartJob(m_poParts->oSearchSubject, [eMode] { return Search(eMode); });
    return RC_OK;
}

RetCodeT NimboSystemControllerC::retrySearch(SearchModeT eMode)
{
    return startSearch(eMode);
}

RetCodeT NimboSystemControllerC::startFineAdjust()
{
    StartJob(m_poParts->oFineAdjustSubject, [] { return Automation().fineAdjust(); });
    return RC_OK;
}

RetCodeT NimboSystemControllerC::stopSearch()
{
    m_poParts->oJobs.Abort();
    return RC_OK;
}

std::uint16_t NimboSystemControllerC::getSearchId()
{
    return m_poParts->unSearchId;
}
SubjectC* NimboSystemControllerC::getSearchSubject()
{
    return &m_poParts->oSearchSubject;
}
SubjectC* NimboSystemControllerC::getFineAdjustSubject()
{
    return &m_poParts->oFineAdjustSubject;
}

// --- Turning

RetCodeT NimboSystemControllerC::startPositioning(double dHz, double dV)
{
    StartJob(m_poParts->oPositioningSubject, [=] { return Automation().makePositioning(dHz, dV); });
    return RC_OK;
}

RetCodeT NimboSystemControllerC::startChangeFace(bool bOption)
{
    StartJob(m_poParts->oChangeFaceSubject, [=] { return Automation().changeFace(bOption); });
    return RC_OK;
}

RetCodeT NimboSystemControllerC::stopPositioning()
{
    m_poParts->oJobs.Abort();
    return RC_OK;
}

SubjectC* NimboSystemControllerC::getPositioningSubject()
{
    return &m_poParts->oPositioningSubject;
}
SubjectC* NimboSystemControllerC::getChangeFaceSubject()
{
    return &m_poParts->oChangeFaceSubject;
}

void NimboSystemControllerC::startRandomPositioningTest()
{
    m_poParts->oJobs.Run([] { return Automation().randomPositioningTest(); }, [](RetCodeT, bool) {});
}

void NimboSystemControllerC::stopRandomPositioningTest()
{
    m_poParts->oJobs.Abort();
}

RetCodeT NimboSystemControllerC::lockIn()
{
    return Automation().lockIn();
}
RetCodeT NimboSystemControllerC::lockOut()
{
    return Automation().lockOut();
}
SubjectC* NimboSystemControllerC::getAutEventSubject()
{
    return Automation().getAutEventSubject();
}

RetCodeT NimboSystemControllerC::setVelocity(double dHorizontal, double dVertical)
{
    return SEN::getSensor().getMot().setVelocity(dHorizontal, dVertical);
}

RetCodeT NimboSystemControllerC::stopVelocityControl()
{
    return SEN::getSensor().getMot().stopVelocityControl();
}

VelocityControlC::~VelocityControlC()
{
    release();
}

void VelocityControlC::setVelocity(double dHorizontal, double dVertical)
{
    if (auto* poSystem = NMN::NimboSystemAccessorC::getNimboSystemController())
        poSystem->setVelocity(dHorizontal, dVertical);
}

void VelocityControlC::release()
{
    if (auto* poSystem = NMN::NimboSystemAccessorC::getNimboSystemController())
        poSystem->stopVelocityControl();
}

// --- Lights and beeps

RetCodeT NimboSystemControllerC::setLightMode(LightT eLight, LightModeT eMode)
{
    return SEN::getSensor().getTmc().setLightMode(eLight, eMode);
}

void NimboSystemControllerC::beepNormal()
{
    Beeper().beepNormal();
}
void NimboSystemControllerC::beepLong()
{
    Beeper().beepLong();
}
void NimboSystemControllerC::beepInfo()
{
    Beeper().beepInfo();
}
void NimboSystemControllerC::beepAlarm()
{
    Beeper().beepAlarm();
}
void NimboSystemControllerC::beepNormalLoud()
{
    Beeper().beepNormalLoud();
}

// --- Tests of the distance meter

RetCodeT NimboSystemControllerC::startSignal()
{
    return SEN::getSensor().getTmc().getDistance().startSignal();
}
RetCodeT NimboSystemControllerC::startFrequency()
{
    return SEN::getSensor().getTmc().getDistance().startFrequency();
}

bool NimboSystemControllerC::getEdmResult(double& dValue)
{
    dValue = 0;
    return SEN::getSensor().getTmc().getDistance().getEdmResult(dValue);
}

RetCodeT NimboSystemControllerC::getAngelWithQTK(double& dHz, double& dV, double& dIncline1, double& dIncline2)
{
    return SEN::getSensor().getTmc().MeasAngleOfAim(dHz, dV, dIncline1, dIncline2);
}

// --- Determination of the instrument errors

RetCodeT NimboSystemControllerC::startNewCalibration(bool bWithQtk)
{
    m_poParts->bCalibrationWithQtk = bWithQtk;
    const RetCodeT lCode = SEN::getSensor().getTmc().getSensorAdjust().adjInit();
    return lCode != RC_OK || !bWithQtk ? lCode : SEN::getSensor().getAta().getSensorAdjust().init();
}

RetCodeT NimboSystemControllerC::doCalibrationMeas()
{
    const auto Measure = [bWithQtk = m_poParts->bCalibrationWithQtk.load()] {
        bool bComplete = false;
        const RetCodeT lCode = SEN::getSensor().getTmc().getSensorAdjust().adjMeasurePoint(bComplete);
        return lCode != RC_OK || !bWithQtk ? lCode
                                           : SEN::getSensor().getAta().getSensorAdjust().measurePoint(bComplete);
    };
    m_poParts->oJobs.Run(Measure, [this](RetCodeT lCode, bool bAborted) {
        m_poParts->oCalibrationSubject.Notify(0, Datum(bAborted ? CPI::RC_STOPPED : lCode));
    });
    return RC_OK;
}

SubjectC* NimboSystemControllerC::getCalibrationMeasSubject()
{
    return &m_poParts->oCalibrationSubject;
}

RetCodeT NimboSystemControllerC::getCalibrationMeas(CalibrationT& oResult)
{
    CalibrationT o{};
    if (const RetCodeT lCode = SEN::getSensor().getTmc().getSensorAdjust().adjGet(
            o.dHzCollimation, o.dTiltingAxis, o.dVIndex, o.dCompLongitudinal, o.dCompTransversal);
        lCode != RC_OK)
        return lCode;
    if (m_poParts->bCalibrationWithQtk) {
        ATA::CollimationT oFirst{}, oSecond{};
        if (const RetCodeT lCode = SEN::getSensor().getAta().getSensorAdjust().getCollimation(oFirst, oSecond);
            lCode != RC_OK)
            return lCode;
        o.dQtkHz1 = oFirst.dHz;
        o.dQtkV1 = oFirst.dV;
        o.dQtkHz2 = oSecond.dHz;
        o.dQtkV2 = oSecond.dV;
    }
    BSS::TIM::ModJulC oNow;
    oNow.setFromLocalTime();
    o.dTime = oNow.m_dMjd;
    m_poParts->oStatus.getInternalTemp(o.dTemperature);
    oResult = o;
    return RC_OK;
}

// --- Touch screen

RetCodeT NimboSystemControllerC::startTouchCalibration(int iDevice)
{
    if (iDevice != 1 && iDevice != 2)
        return CPI::RC_INVALID_VALUE;
    m_poParts->uiNextCross = 0;
    m_poParts->bCrossMissed = false;
    ShowNextCross();
    return RC_OK;
}

RetCodeT NimboSystemControllerC::stopTouchCalibration(int)
{
    m_poParts->uiNextCross = 0;
    return RC_OK;
}

void NimboSystemControllerC::ShowNextCross()
{
    const unsigned uiCross = m_poParts->uiNextCross++;
    SubjectC* poSubject = m_poParts->oStatus.getKdmEventSubject();
    if (uiCross < std::size(CROSSES)) {
        const CrossT& oCross = CROSSES[uiCross];
        poSubject->Notify(oCross.unKind, static_cast<unsigned long>(oCross.lX << 16 | oCross.lY));
    } else {
        m_poParts->uiNextCross = 0;
        poSubject->Notify(NIO::KDM::SD_TOUCH_CAL_END, m_poParts->bCrossMissed ? 1 : 0);
    }
}

// --- Service

RetCodeT NimboSystemControllerC::callServiceCommand(const std::string& strCommand, std::string& strReply)
{
    strReply.clear();
    if (strCommand.starts_with("jpg") || strCommand.starts_with("jpeg"))
        return IMG::Capture(strCommand, strReply);
    return Automation().callServiceCommand(strCommand, strReply);
}

RetCodeT NimboSystemControllerC::doRunIn()
{
    BSS::DBG::DbgLogFileC("MotProduction").logPrintf("Run-in of the motors\n");
    return SEN::getSensor().getMot().doRunIn();
}

} // namespace NSC
