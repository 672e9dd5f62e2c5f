#pragma once

#include "Sensorik/Caldora/Jobs.h"
#include "Sensorik/Caldora/Remote.h"
#include "Sensorik/Caldora/Subjects.h"
#include "Sensorik/Common/SensorI.h"

// The automation on the sensor board.
namespace SEN {
class AutCaldoraC : public AutI, CMH::ProxyC<CALDORA::SEN::AutCaldoraC> {
public:
    AutCaldoraC(CMH::CorbaCmdIfC& oBoard, BoardSubjectsC& oSubjects, AUT::JobRunnerC& oJobs)
        : ProxyC(oBoard), m_oSubjects(oSubjects), m_oJobs(oJobs)
    {}

    RetCodeT getRetCode() override { return Remote(&Stub::getRetCode)(); }
    bool spotDetected() override { return Remote(&Stub::spotDetected)(); }
    RetCodeT abortJob() override { return m_oJobs.Abort(Remote(&Stub::abortJob)); }
    RetCodeT setUserSpiral(const AUT_SEARCH_SPIRAL& o) override { return Remote(&Stub::setUserSpiral)(o); }
    RetCodeT setSearchArea(const AUT_SEARCH_AREA& o) override { return Remote(&Stub::setSearchArea)(o); }
    RetCodeT ZS_setRange(int32_t l1, int32_t l2) override { return Remote(&Stub::ZS_setRange)(l1, l2); }
    RetCodeT ZS_enableRange(bool b) override { return Remote(&Stub::ZS_enableRange)(b); }
    RetCodeT setLockStatus(ON_OFF_TYPE e) override { return Remote(&Stub::setLockStatus)(e); }
    RetCodeT setQTKStatus(ON_OFF_TYPE e) override { return Remote(&Stub::setQTKStatus)(e); }
    void handleDeviceEvent(AUT::DeviceIdT e, bool b) override { Remote (&Stub::handleDeviceEvent)(e, b); }
    RetCodeT fineAdjust() override { return m_oJobs.Run(Remote(&Stub::fineAdjust)); }
    RetCodeT fineAdjust(double d1, double d2) override { return m_oJobs.Run(Remote(&Stub::fineAdjust2), d1, d2); }
    RetCodeT fineAdjust(double d1, double d2, int32_t l) override
    {
        return m_oJobs.Run(Remote(&Stub::fineAdjust3), d1, d2, l);
    }
    RetCodeT fineAdjust(double d1, double d2, TMC_MEASURE_PRG e1, TMC_INCLINE_PRG e2, int32_t l) override
    {
        return m_oJobs.Run(Remote(&Stub::fineAdjust4), d1, d2, e1, e2, l);
    }
    RetCodeT callServiceCommand(const std::string& strCommand, std::string& strReply) override
    {
        constexpr std::size_t MAX_REPLY = 255;
        std::string strWhole;
        const RetCodeT lCode = Remote(&Stub::callServiceCommand).Try(strCommand, strWhole).value_or(RC_OK);
        strReply = strWhole.substr(0, MAX_REPLY);
        return lCode;
    }
    RetCodeT search_QTK(uint16_t un) override { return m_oJobs.Run(Remote(&Stub::search_QTK), un); }
    RetCodeT search_QTK_lostLock() override { return m_oJobs.Run(Remote(&Stub::search_QTK_lostLock)); }
    RetCodeT search_ZS_window() override { return m_oJobs.Run(Remote(&Stub::search_ZS_window)); }
    RetCodeT search_ZS_lostLock(uint16_t un) override { return m_oJobs.Run(Remote(&Stub::search_ZS_lostLock), un); }
    RetCodeT search_ZS_next(bool b) override { return m_oJobs.Run(Remote(&Stub::search_ZS_next), b); }
    RetCodeT changeFace(bool b) override { return m_oJobs.Run(Remote(&Stub::changeFace), b); }
    RetCodeT randomPositioningTest() override { return m_oJobs.Run(Remote(&Stub::randomPositioningTest)); }
    RetCodeT makePositioning(double d1, double d2) override
    {
        return m_oJobs.Run(Remote(&Stub::makePositioning), d1, d2);
    }
    RetCodeT lockIn() override { return Remote(&Stub::lockIn)(); }
    RetCodeT lockOut() override { return Remote(&Stub::lockOut)(); }
    RetCodeT setDetents(const AUT_DETENT& o1, const AUT_DETENT& o2, const AUT_DETENT& o3, const AUT_DETENT& o4) override
    {
        return Remote(&Stub::setDetents)(o1, o2, o3, o4);
    }

    BSS::TSK::SubjectC* getAutEventSubject() override { return &m_oSubjects.m_oAutEvent; }

private:
    BoardSubjectsC& m_oSubjects;
    AUT::JobRunnerC& m_oJobs;
};
} // namespace SEN

namespace SEN::QRX {
class AutCaldoraC : public AutI, CMH::ProxyC<CALDORA::SEN::QRX::AutCaldoraC> {
public:
    AutCaldoraC(CMH::CorbaCmdIfC& oBoard, AUT::JobRunnerC& oJobs) : ProxyC(oBoard), m_oJobs(oJobs) {}

    RetCodeT ZS_searchNext(int32_t l, bool b) override { return m_oJobs.Run(Remote(&Stub::ZS_searchNext), l, b); }
    RetCodeT ZS_searchWindow() override { return m_oJobs.Run(Remote(&Stub::ZS_searchWindow)); }
    RetCodeT ZS_searchLostLock(uint16_t un) override { return m_oJobs.Run(Remote(&Stub::ZS_searchLostLock), un); }
    RetCodeT search(double d1, double d2) override { return m_oJobs.Run(Remote(&Stub::search), d1, d2); }
    RetCodeT searchLostLock() override { return m_oJobs.Run(Remote(&Stub::searchLostLock)); }
    RetCodeT getUserSpiral(AUT_SEARCH_SPIRAL& o) override { return Remote(&Stub::getUserSpiral)(o); }
    RetCodeT getSearchArea(AUT_SEARCH_AREA& o) override { return Remote(&Stub::getSearchArea)(o); }
    RetCodeT readGearTestData(int32_t l1, int32_t& l2, AUT_GEAR_TEST_DATA& o) override
    {
        return Remote(&Stub::readGearTestData)(l1, l2, o);
    }
    RetCodeT setServiceMode(const std::string& str) override
    {
        if (str.starts_with('_'))
            return Remote(&Stub::setServiceMode2)(str.substr(1));
        return m_oJobs.Run(Remote(&Stub::setServiceMode), str);
    }
    RetCodeT getServiceModeResult(std::string& strReply) override
    {
        constexpr std::size_t MAX_REPLY = 1023;
        std::string strWhole;
        const RetCodeT lCode = Remote(&Stub::getServiceModeResult)(strWhole);
        strReply = strWhole.substr(0, MAX_REPLY);
        return lCode;
    }
    RetCodeT init(INIT_MODE e) override { return Remote(&Stub::init)(e); }
    RetCodeT stop(STOP_MODE e) override { return Remote(&Stub::stop)(e); }
    RetCodeT makePositioning(double d1, double d2, AUT_POSMODE e1, AUT_QTKMODE e2) override
    {
        return m_oJobs.Run(Remote(&Stub::makePositioning), d1, d2, e1, e2);
    }
    RetCodeT fastPositioning(double d1, double d2, double d3, AUT_QTKMODE e) override
    {
        return m_oJobs.Run(Remote(&Stub::fastPositioning), d1, d2, d3, e);
    }
    RetCodeT quickPosit(const MOT_COM_PAIR& o, double d) override
    {
        return m_oJobs.Run(Remote(&Stub::quickPosit), o, d);
    }
    RetCodeT changeFace(AUT_POSMODE e1, AUT_QTKMODE e2) override
    {
        return m_oJobs.Run(Remote(&Stub::changeFace), e1, e2);
    }
    RetCodeT setTol(const AUT_POSTOL& o) override { return Remote(&Stub::setTol)(o); }
    RetCodeT lockIn() override { return Remote(&Stub::lockIn)(); }
    RetCodeT lockOut() override { return Remote(&Stub::lockOut)(); }
    RetCodeT getLockStatus(ON_OFF_TYPE& e) override { return Remote(&Stub::getLockStatus)(e); }
    RetCodeT getQTKStatus(ON_OFF_TYPE& e) override { return Remote(&Stub::getQTKStatus)(e); }
    RetCodeT readTol(AUT_POSTOL& o) override { return Remote(&Stub::readTol)(o); }
    RetCodeT getFineAdjustMode(AUT_ADJMODE& e) override { return Remote(&Stub::getFineAdjustMode)(e); }
    RetCodeT setFineAdjustMode(AUT_ADJMODE e) override { return Remote(&Stub::setFineAdjustMode)(e); }
    RetCodeT setTimeout(const AUT_TIMEOUT& o) override { return Remote(&Stub::setTimeout)(o); }
    RetCodeT readTimeout(AUT_TIMEOUT& o) override { return Remote(&Stub::readTimeout)(o); }
    RetCodeT setDetents(const AUT_DETENT& o1, const AUT_DETENT& o2, const AUT_DETENT& o3, const AUT_DETENT& o4) override
    {
        return Remote(&Stub::setDetents)(o1, o2, o3, o4);
    }
    RetCodeT getDetents(AUT_DETENT& o1, AUT_DETENT& o2, AUT_DETENT& o3, AUT_DETENT& o4) override
    {
        return Remote(&Stub::getDetents)(o1, o2, o3, o4);
    }
    RetCodeT enableDetents(bool b1, bool b2, bool b3, bool b4) override
    {
        return Remote(&Stub::enableDetents)(b1, b2, b3, b4);
    }
    RetCodeT getDevice(AUT_DEVTYPE& e) override { return Remote(&Stub::getDevice)(e); }
    RetCodeT doCalibScan(AUT_CALIBSCAN_TYPE e, AUT_CALPAR& o) override { return Remote(&Stub::doCalibScan)(e, o); }
    RetCodeT startCalibScan(AUT_CALIBSCAN_TYPE e) override { return Remote(&Stub::startCalibScan)(e); }
    RetCodeT startControllerCalib(bool b) override { return Remote(&Stub::startControllerCalib)(b); }
    RetCodeT startGearTest(bool b) override { return Remote(&Stub::startGearTest)(b); }
    RetCodeT getJobProgress(int16_t& n) override { return Remote(&Stub::getJobProgress)(n); }
    RetCodeT getCalibScanResult(AUT_CALPAR& o) override { return Remote(&Stub::getCalibScanResult)(o); }
    RetCodeT getGearTestResult() override { return Remote(&Stub::getGearTestResult)(); }
    RetCodeT getControllerCalibResult() override { return Remote(&Stub::getControllerCalibResult)(); }
    RetCodeT abortJob() override { return m_oJobs.Abort(Remote(&Stub::abortJob)); }
    RetCodeT startCalibration(AUT_CALIB_ID e, bool b) override { return Remote(&Stub::startCalibration)(e, b); }
    RetCodeT getCalibResult(AUT_RESULT_ID e, double& d, int32_t& l) override
    {
        return Remote(&Stub::getCalibResult)(e, d, l);
    }
    RetCodeT measurePoint(bool b1, bool b2, uint16_t un, bool b3, double d1, double d2, bool b4, double d3, double d4,
                          double& d5, double& d6, double& d7, double& d8, double& d9, double& d10) override
    {
        return Remote(&Stub::measurePoint)(b1, b2, un, b3, d1, d2, b4, d3, d4, d5, d6, d7, d8, d9, d10);
    }
    RetCodeT setInfoMode(int32_t l) override { return Remote(&Stub::setInfoMode)(l); }

    RetCodeT ZS_findOffset(double& d1, double& d2) override
    {
        return m_oJobs.RunAndFetch(Remote(&Stub::runZS_findOffset), Remote(&Stub::getZS_findOffsetResult), d1, d2);
    }
    RetCodeT ZS_checkSignal(int16_t& n1, int16_t& n2) override
    {
        return m_oJobs.RunAndFetch(Remote(&Stub::runZS_checkSignal), Remote(&Stub::getZS_checkSignalResult), n1, n2);
    }

    RetCodeT startMakePositioning(double dHz, double dV, AUT_POSMODE eMode, AUT_QTKMODE eQtk) override
    {
        return m_oJobs.Start(Remote(&Stub::makePositioning), dHz, dV, eMode, eQtk);
    }
    RetCodeT startChangeFace(AUT_POSMODE eMode, AUT_QTKMODE eQtk) override
    {
        return m_oJobs.Start(Remote(&Stub::changeFace), eMode, eQtk);
    }
    RetCodeT startSearch(double dHz, double dV) override { return m_oJobs.Start(Remote(&Stub::search), dHz, dV); }
    RetCodeT startFineAdjust(double dHz, double dV) override
    {
        return m_oJobs.Start(Remote(&Stub::fineAdjust6), dHz, dV);
    }
    RetCodeT waitForJobResult(uint32_t ulMilliseconds) override { return m_oJobs.Wait(ulMilliseconds); }

private:
    AUT::JobRunnerC& m_oJobs;
};
} // namespace SEN::QRX
