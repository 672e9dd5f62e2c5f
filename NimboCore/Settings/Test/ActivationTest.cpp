#include "Baselink/Debug.h"
#include "NimboCore/Ports/NimboCLYObjectFactory.h"
#include "NimboCore/Sensor/ConfStorage.h"
#include "NimboCore/Settings/Test/Golden.h"
#include "NimboCore/Settings/Test/TestInstrument.h"

#include <sstream>

namespace {
using namespace NCF;
using M = SDI::WMXMeasDataC;
using testing::HasSubstr;

// What the sensor has been told, each call as "name values;".
std::string s_strTold, s_strFailing;

template <class... T>
RetCodeT Told(const char* szCall, T... values)
{
    std::ostringstream oText;
    oText << szCall;
    ((oText << ' ' << +values), ...);
    s_strTold += oText.str() + ';';
    return oText.str() == s_strFailing ? CPI::RC_TIME_OUT : RC_OK;
}

// A sensor with every device, which only listens.
struct ListenerC : SEN::SensorI {
    struct TmcC : SEN::TmcI, SEN::TmcConfigI, SEN::TmcAdjustI {
        SEN::TmcConfigI& getConfig() override { return *this; }
        SEN::TmcAdjustI& getSensorAdjust() override { return *this; }
        void updateCoordinate() override { Told("update"); }
        RetCodeT adjSet(double a, double b, double c, double d, double e) override
        {
            return Told("errors", a * 65536, b * 65536, c * 65536, d * 65536, e * 65536);
        }
        RetCodeT setLaserPlummetIntensity(uint16_t un) override { return Told("plummet", un); }
        RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE& o) override { return o = {7, 0, 0, 0}, RC_OK; }
        RetCodeT setAtmCorr(const TMC_ATMOS_TEMPERATURE& o) override
        {
            return Told("weather", o.dLambda, o.dPressure, o.dDryTemperature, o.dWetTemperature);
        }
        RetCodeT getDistPpm(TMC_PPM_CORR& o) override { return o = {10, 20, 30, 40}, RC_OK; }
        RetCodeT setDistPpm(const TMC_PPM_CORR& o) override { return Told("ppm", o.dPpmI, o.dPpmA, o.dPpmR, o.dPpmP); }
        RetCodeT setGeomProjection(const TMC_GEOM_PROJECTION& o) override
        {
            return Told("projection", o.dProjectionSpace, o.dProjectionScale);
        }
        RetCodeT setRefractiveCorr(const TMC_REFRACTION& o) override
        {
            return Told("refraction", o.eRefOn, o.dRefractiveScale);
        }
        RetCodeT setAngleHzOffset(double d) override { return Told("Hz offset", d); }
        RetCodeT setDeltaAzimut(double d) override { return Told("azimuth", d); }
        RetCodeT setStation(const TMC_STATION& o) override
        {
            return Told("station", o.dE0 - 500000, o.dN0 - 4800000, o.dH0, o.dHi);
        }
        RetCodeT setOrientationFace(TMC_FACE_DEF e) override { return Told("orientation face", e); }
        RetCodeT setPrismCorr(double d) override { return Told("constant", d); }
        RetCodeT setPrismType(TMC_AIM_TYPE e) override { return Told("prism", e); }
        RetCodeT setAbsDistAcc(double d) override { return Told("metres", d); }
        RetCodeT setRelDistAcc(double d) override { return Told("plus ppm", d); }
        RetCodeT setEdmMode(EDM_MODE e) override { return Told("program", e); }
        RetCodeT setAvgCounterLimit(uint16_t un) override { return Told("average", un); }
        RetCodeT setHeight(const TMC_HEIGHT& o) override { return Told("height", o.dHr); }
        RetCodeT setAngSwitch(const TMC_ANG_SWITCH& o) override
        {
            return Told("switches", o.eInclineCorr, o.eCollimationCorr);
        }
        RetCodeT setAngleFaceDef(TMC_FACE_DEF e) override { return Told("face", e); }
        RetCodeT setOffsetMode(TMC_OFFSET_MODE e) override { return Told("offset mode", e); }
        RetCodeT setOffsetDist(const TMC_OFFSETDIST& o) override
        {
            return Told("offset", o.dLengthVal, o.dCrossVal, o.dHeightVal);
        }
    } oTmc;
    struct EdmC : SEN::EdmI {
        bool bTolvik = false;
        bool isTolvikAvailable() override { return bTolvik; }
        RetCodeT getDevice(Device_TypeT& o) override { return o.eSensorType = 1, RC_OK; }
        bool isAvailableQGL() override { return true; }
        RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE e) override { return Told("guide light", e); }
        RetCodeT setIntensReticleIll(uint8_t uc) override { return Told("reticle", uc); }
    } oEdm;
    struct AtaC : SEN::AtaI, SEN::AtaMeasureI, SEN::ZsMeasureI, SEN::SensorAdjustI {
        bool bFitted = true;
        SEN::AtaMeasureI& getAtaMeas() override { return *this; }
        SEN::ZsMeasureI& getZSMeas() override { return *this; }
        SEN::SensorAdjustI& getSensorAdjust() override { return *this; }
        bool isSensorAvailable() override { return bFitted; }
        RetCodeT setTargetType(ATA_PRISM e) override { return Told("target", e); }
        RetCodeT setFoggyConditions(bool b) override { return Told("fog", b); }
        RetCodeT setQuarnMode(bool b) override { return Told("quarn", b); }
        RetCodeT setFOV(uint16_t un) override { return Told("view", un); }
        RetCodeT setCollimation(const ATA::CollimationT& a, const ATA::CollimationT& b) override
        {
            return Told("collimation", a.dHz, a.dV, b.dHz, b.dV);
        }
    } oAta;
    struct AutC : SEN::AutI, SEN::MotI {
        RetCodeT setQTKStatus(ON_OFF_TYPE e) override { return Told("aim", e); }
        RetCodeT setLockStatus(ON_OFF_TYPE e) override { return Told("lock", e); }
        RetCodeT setPredictionDuration(uint8_t uc) override { return Told("prediction", uc); }
        RetCodeT setUserSpiral(const AUT_SEARCH_SPIRAL& o) override { return Told("window", o.dRangeHz); }
        RetCodeT setSearchArea(const AUT_SEARCH_AREA& o) override
        {
            return Told("area", o.dCenterHz, o.dRangeHz, o.bEnabled);
        }
        RetCodeT ZS_setRange(int32_t lMin, int32_t lMax) override { return Told("range", lMin, lMax); }
        RetCodeT setDetents(const AUT_DETENT& a, const AUT_DETENT& b, const AUT_DETENT& c, const AUT_DETENT& d) override
        {
            for (const AUT_DETENT& o : {a, b, c, d})
                o.bActive ? Told("detent", o.dPositiveDetent, o.dNegativeDetent) : Told("free");
            return RC_OK;
        }
    } oAut;
    struct ServiceC : SEN::QrxI, SEN::QRX::MotI, SEN::QRX::AutI {
        unsigned uiGear = 1;
        std::string strAnswer;
        RetCodeT getGearVersion(MOT_GEAR& e) override { return e = MOT_GEAR(uiGear), RC_OK; }
        RetCodeT setServiceMode(const std::string& str) override { return Told(str.c_str()); }
        RetCodeT getServiceModeResult(std::string& str) override { return str = strAnswer, RC_OK; }
        SEN::QRX::MotI* getQrxMot() override { return this; }
        SEN::QRX::AutI* getQrxAut() override { return this; }
        SEN::QRX::EdmI* getQrxEdm() override { return nullptr; }
        SEN::QRX::AngI* getQrxAng() override { return nullptr; }
        SEN::QRX::AtaI* getQrxAta() override { return nullptr; }
        SEN::QRX::AtaSensorI* getQrxAtaSensor() override { return nullptr; }
        SEN::QRX::ZSSensorI* getQrxZSSensor() override { return nullptr; }
        SEN::QRX::TmcI* getQrxTmc() override { return nullptr; }
        SEN::QRX::TmcConfigI* getQrxTmcConfig() override { return nullptr; }
        SEN::QRX::TmcAdjustI* getQrxTmcAdjust() override { return nullptr; }
        SEN::QRX::DistanceI* getQrxDistance() override { return nullptr; }
    } oService;
    SEN::AngI oAng;
    SEN::CentralServicesI oCentralServices;
    std::uint16_t unId = 1;

    std::uint16_t getId() const override { return unId; }
    SEN::TmcI& getTmc() override { return oTmc; }
    SEN::EdmI& getEdm() override { return oEdm; }
    SEN::AngI& getAng() override { return oAng; }
    SEN::AtaI& getAta() override { return oAta; }
    SEN::MotI& getMot() override { return oAut; }
    SEN::AutI& getAut() override { return oAut; }
    SEN::CentralServicesI& getCentralServices() override { return oCentralServices; }
    SEN::QrxI* getQrx() override { return &oService; }
};

class Activation : public TestInstrumentC {
protected:
    Activation()
    {
        Start();
        m_poSimulated = &SEN::getSensor();
        SEN::setSensor(&m_oSensor);
        s_strTold = s_strFailing = "";
    }
    ~Activation() override { SEN::setSensor(m_poSimulated); }

    static std::string Heard() { return std::exchange(s_strTold, {}); }

    template <class Record, class F>
    static std::string Sent(F fnChange)
    {
        EXPECT_EQ(Change<Record>(fnChange), RC_OK);
        return Heard();
    }

    template <class Record>
    static std::string SentOf(const char* szGolden)
    {
        Record oRecord;
        const std::string strBytes = Golden(szGolden);
        CCF::RecordStreamC oStream(reinterpret_cast<const unsigned char*>(strBytes.data()), strBytes.size());
        oRecord.Fields(oStream);
        EXPECT_EQ(oRecord.activate(), RC_OK);
        return Heard();
    }

    ListenerC m_oSensor;
    SEN::SensorI* m_poSimulated;
};

TEST_F(Activation, SendsEachRecordsValuesToTheSensor)
{
    EXPECT_EQ(SentOf<CalibrationConfigC>("calibration.hex"), "collimation 0.25 0.5 -0.25 -0.5;errors 4 5 3 1 2;");
    EXPECT_EQ(SentOf<CorrectionConfigC>("correction.hex"),
              "ppm 4.5 1.5 3.5 40;projection 50000 0.9996;refraction 0 0.14;update;");
    EXPECT_THAT(Sent<CorrectionConfigC>([](auto& o) { o.ModifyCorrectionFlag(2, 0); }),
                testing::StartsWith("weather 7 950 25 18;ppm 4.5 20 3.5 40;"));
    EXPECT_EQ(SentOf<InstrumentSetupConfigC>("setup.hex"),
              "Hz offset 1.25;azimuth 0.5;station 100.25 200.5 432.75 1.625;orientation face 1;update;");
    EXPECT_EQ(Get<CCF::ZephStnAntennaConfigC>().m_strName, CCF::wszZEPHSTATION);
    EXPECT_EQ(SentOf<LightsConfigC>("lights.hex"), "guide light 2;reticle 20;plummet 30;");
    EXPECT_EQ(SentOf<PrismSearchConfigC>("prism-search.hex"), "prediction 4;window 0;area 1 0.5 1;range 5 120;");
    EXPECT_THAT(Sent<PrismSearchConfigC>([](auto& o) { o.setDefault(); }), HasSubstr("range 0 400;"));
    EXPECT_EQ(SentOf<OffsetConfigC>("offset.hex"), "offset mode 2;offset 1 -0.5 0.25;update;");
}

TEST_F(Activation, SendsOnlyTheMeasurementSettingsThatHaveChanged)
{
    const auto Meas = [](auto fn) { return Sent<MeasurementConfigC>(fn); };
    EXPECT_EQ(Meas([](auto&) {}), "");
    EXPECT_EQ(Meas([](auto& o) { o.m_fReflectorHeight = 2; }), "height 2;update;");
    EXPECT_EQ(Meas([](auto& o) { o.m_unAveragedDistCountMax = 3; }), "average 3;update;");
    EXPECT_EQ(Meas([](auto& o) { o.m_bCompensator = false; }), "switches 0 1;face 0;update;");
    EXPECT_EQ(Meas([](auto& o) { o.m_eLowVisMode = M::LV_On; }), "quarn 0;fog 1;update;");
    EXPECT_EQ(Meas([](auto& o) { o.m_eLowVisMode = M::LV_ShortRange; }), "fog 0;quarn 1;update;");
    EXPECT_THAT(Meas([](auto& o) { o.m_eTargetViewMode = M::TV_On; }), HasSubstr("view 5;prediction 3;window 0;"));
    EXPECT_EQ(Meas([](auto& o) { o.m_eTargetViewMode = M::TV_AlwaysOn; }), "");
    EXPECT_THAT(Meas([](auto& o) { o.m_eQTKMode = M::AM_Lock; }),
                HasSubstr("aim 1;lock 1;view 0;prediction 3;window 0.06283"));
    EXPECT_THAT(Meas([](auto& o) { o.m_eEDMMode = M::EM_Fast; }),
                HasSubstr("metres 0.005;plus ppm 2;program 2;weather"));
    EXPECT_EQ(Get<CorrectionConfigC>().GetAtmosphericPPM(), 20);

    Meas([](MeasurementConfigC& o) {
        o.m_vecReflectors.emplace_back(L"Mine", M::RK_UserTape, 0.5f, RT_Tape, L"Ann");
        o.m_strReflector = L"Mine";
        o.m_eReflectorKind = M::RK_UserTape;
    });
    EXPECT_EQ(Meas([](auto& o) { o.m_vecReflectors.back().SetConstant(0.25f); }),
              "constant 0.25;prism 8;target 1;update;");
}

TEST_F(Activation, TellsTheAccuracyOfTheDistanceMeter)
{
    struct {
        bool bTolvik;
        int iKind, iMode;
        const char* szTold;
    } const aCases[] = {{true, 2, 6, "metres 0.003;plus ppm 1.5;"},
                        {true, 2, 7, "metres 0.0006;plus ppm 1;"},
                        {true, 2, 5, "metres 0.001;plus ppm 1.5;"},
                        {false, 2, 7, "metres 0.002;plus ppm 2;"},
                        {true, 3, 3, "metres 0.005;plus ppm 3;"},
                        {true, 3, 2, "metres 0.002;plus ppm 2;"},
                        {false, 3, 3, "metres 0.003;plus ppm 2;"},
                        {true, 4, 1, "metres 0.005;plus ppm 2;"},
                        {false, 0, 1, ""}};
    for (const auto& oCase : aCases) {
        MeasurementConfigC o;
        m_oSensor.oEdm.bTolvik = oCase.bTolvik;
        o.m_eEDMKind = M::EDMKindT(oCase.iKind);
        o.m_eEDMMode = M::EDMModeT(oCase.iMode);
        EXPECT_EQ(o.updateDistAccValues(), oCase.iKind != 0);
        EXPECT_EQ(Heard(), oCase.szTold);
    }
}

TEST_F(Activation, ThatFailsHalfWayBringsTheOldValuesBackIntoTheSensor)
{
    s_strFailing = "height 2";
    EXPECT_EQ(Change<MeasurementConfigC>([](auto& o) { o.m_eEDMMode = M::EM_Fast, o.m_fReflectorHeight = 2; }),
              CPI::RC_TIME_OUT);
    EXPECT_THAT(Heard(), testing::ContainsRegex("program 2;.*height 2;.*program 1;.*height 0;"));
    EXPECT_EQ(Get<MeasurementConfigC>().m_eEDMMode, M::EM_Standard);

    s_strFailing = "guide light 1";
    EXPECT_EQ(Change<LightsConfigC>([](auto& o) { o.m_ulGuideLight = 1; }), CPI::RC_FAILED);
    EXPECT_EQ(Heard(), "guide light 1;reticle 50;plummet 50;guide light 3;reticle 50;plummet 50;");
    EXPECT_EQ(Change<MeasurementConfigC>([](auto& o) { o.m_eReflectorKind = M::RK_Reflectorless; }),
              CPI::RC_INVALID_VALUE);
}

TEST_F(Activation, LeavesOutWhatIsNotFitted)
{
    m_oSensor.oAta.bFitted = false;
    EXPECT_EQ(SentOf<PrismSearchConfigC>("prism-search.hex"), "");
    EXPECT_EQ(SentOf<CalibrationConfigC>("calibration.hex"), "errors 4 5 3 1 2;");
    Sent<MeasurementConfigC>([](auto& o) { o.m_eQTKMode = M::AM_Lock, o.m_eEDMMode = M::EM_Precise; });
    EXPECT_TRUE(Get<MeasurementConfigC>().m_eQTKMode == M::AM_Off &&
                Get<MeasurementConfigC>().m_eEDMMode == M::EM_Standard);
    EXPECT_EQ(Change<MeasurementConfigC>([](auto& o) { o.m_eQTKMode = M::AM_On; }), CPI::RC_INVALID_VALUE);
}

TEST_F(Activation, SetsTheDetentsOfTheAccessories)
{
    const auto Use = [](unsigned long ul) {
        return Sent<AccessoriesConfigC>([=](auto& o) { o.m_bHzUse = false, o.m_ulVUse = ul; });
    };
    EXPECT_EQ(SentOf<AccessoriesConfigC>("accessories.hex"), "detent 1.25 0.25;free;detent 2.25 0.5;detent 2.5 0.75;");
    EXPECT_EQ(Use(2), "free;free;detent 2.5 0.75;free;");
    EXPECT_EQ(Use(0), "free;free;free;free;");
    SetProperty(1067); // 55 to 344 gon
    EXPECT_EQ(Use(2), "free;free;detent 2.25 0.863938;free;");
    EXPECT_EQ(Use(0), "free;free;detent 5.40354 0.863938;free;");
    EXPECT_NEAR(Get<AccessoriesConfigC>().m_dEyepieceEnd, 5.403539, 1e-6);
}

TEST_F(Activation, SetsHowLoudTheBeepsAre)
{
    using namespace CIO::BEE;
    const auto oThread = std::this_thread::get_id(); // the start ends with a beep of its own
    CommonBeepControllerC::SetSound([=](unsigned short unKind, unsigned short unMode) {
        if (std::this_thread::get_id() == oThread)
            Told("beep", unKind, unMode);
    });
    const auto BeepAll = [] {
        for (const auto eKind : {BT_KEY, BT_ALARM, BT_SECTOR_1})
            CommonBeepControllerC().beep(eKind);
        return Heard();
    };
    EXPECT_EQ(SentOf<BeepsConfigC>("beeps.hex"), "beep 1 2;");
    EXPECT_EQ(BeepAll(), "beep 4 2;beep 5 2;");
    TMC::BeepSettingsT oSector;
    TMC::getConfStorage()->getBeepSettings(oSector);
    EXPECT_TRUE(oSector.bSectorBeep && oSector.dSectorAngle == 0.5);
    Sent<BeepsConfigC>([](auto& o) { o.m_ulWarningBeeps = 5, o.m_ulKeyBeeps = 1; });
    EXPECT_EQ(BeepAll(), "beep 0 1;");
    CommonBeepControllerC::SetSound({});
}

TEST_F(Activation, GoesThroughTheSyncManagerOnAFieldController)
{
    struct OnBoardC : SyncManagerI {
        ~OnBoardC() override { Told("gone"); }
        RetCodeT syncPrismSearchConfig(PrismSearchConfigC*) override { return Told("sync"); }
    };
    auto& oProxy = static_cast<SNC::SyncManagerProxyC&>(*Configurator().getSyncManager());
    EXPECT_EQ(oProxy.syncBeforeDistMeas(), RC_OK);
    oProxy.setTarget(std::make_unique<OnBoardC>());
    EXPECT_THAT(Sent<PrismSearchConfigC>([](auto&) {}), testing::Not(HasSubstr("sync")));
    SetProperty(CCF::SensorTypePropertiesC::FIELD_CONTROLLER);
    EXPECT_EQ(Sent<PrismSearchConfigC>([](auto&) {}), "sync;");
    EXPECT_EQ(InstrumentSetupConfigC().activate(), CPI::RC_NOT_UNDONE) << "this manager refuses it";
    oProxy.setTarget(nullptr);
    EXPECT_EQ(Heard(), "gone;");
}

TEST_F(Activation, SwitchesMotorAssistanceByTheGear)
{
    const auto Assist = [&](bool bOn, unsigned uiGear) {
        m_oSensor.oService.uiGear = uiGear;
        EXPECT_EQ(MeasurementConfigC::setMotorAssistance(bOn, {0.5, 2}), RC_OK);
        return Heard();
    };
    EXPECT_EQ(Assist(true, 1), "MOTSLIPCLUTCH:0.500000,2.000000,200,1700;");
    EXPECT_EQ(Assist(true, 2), "MOTSLIPCLUTCH:0.500000,2.000000,0,700;");
    EXPECT_EQ(Assist(false, 2), "MOTSLIPCLUTCH:0.500000,2.000000,0,0;");
    EXPECT_EQ(Assist(true, 3), "");
    m_oSensor.oService.uiGear = 10;
    BSS::DBG::SetPanicHandler([](const char* szMessage) { ADD_FAILURE() << szMessage; });
    EXPECT_EQ(MeasurementConfigC::setMotorAssistance(true, {0.5, 2}), CPI::RC_FAILED) << "it has no slip clutch";
    BSS::DBG::SetPanicHandler({});

    SlipClutchParamC oParam;
    bool bActive = false;
    m_oSensor.oService.strAnswer = "0.5,2.5,200";
    EXPECT_FALSE(MeasurementConfigC::getCurrentMotorSlipClutchParam(oParam, bActive));
    m_oSensor.oService.strAnswer += ",1700";
    EXPECT_TRUE(MeasurementConfigC::getCurrentMotorSlipClutchParam(oParam, bActive) && bActive &&
                oParam.dParam2 == 2.5);
}

TEST(OnBoardUserInterface, IsLoadedOnlyForASensorThatHasOne)
{
    ListenerC oSensor;
    SEN::setSensor(&oSensor);
    std::string strPanic;
    BSS::DBG::SetPanicHandler([&](const char* szMessage) { strPanic = szMessage; });
    NimboCLYObjectFactoryC oFactory;
    EXPECT_EQ(oFactory.init(BSS::TSK::SM_NORMAL), RC_OK);
    EXPECT_FALSE(oFactory.createSyncManager() || oFactory.createZephStationController());
    oSensor.unId = 3;
    EXPECT_NE(oFactory.init(BSS::TSK::SM_NORMAL), RC_OK);
    EXPECT_THAT(strPanic, HasSubstr("m_hNimboCLYDll != 0"));
    BSS::DBG::SetPanicHandler({});
    SEN::setSensor(nullptr);
}

TEST(OnBoardUserInterface, MakesItsObjectsUntilItIsUnloaded)
{
    ListenerC oSensor;
    oSensor.unId = 3;
    SEN::setSensor(&oSensor);
    LOD::LibraryC::SetFolder(ON_BOARD_FOLDER);
    NimboCLYObjectFactoryC oFactory;
    EXPECT_EQ(oFactory.init(BSS::TSK::SM_NORMAL), RC_OK);
    LOD::LibraryC::SetFolder({});
    SEN::setSensor(nullptr);

    SNC::SyncManagerProxyC oProxy;
    oProxy.setTarget(oFactory.createSyncManager());
    EXPECT_EQ(oProxy.syncAll(), CPI::RC_TIME_OUT);
    oProxy.setTarget(nullptr);
    EXPECT_EQ(oProxy.syncAll(), RC_OK);
    auto poAntenna = oFactory.createZephStationController();
    EXPECT_TRUE(poAntenna && poAntenna->setMode(ITF::GPS_OFF) == CPI::RC_STOPPED);
    poAntenna.reset();

    EXPECT_EQ(oFactory.cleanup(BSS::TSK::PM_NORMAL), RC_OK);
    EXPECT_FALSE(oFactory.createSyncManager());
}
} // namespace
