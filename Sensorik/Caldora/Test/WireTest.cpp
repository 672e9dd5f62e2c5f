#include "Sensorik/Caldora/Test/TestBoard.h"

namespace {
using testing::HasSubstr;

TEST_F(Board, ReadsTheMeasurementRecordWhereverItBegins)
{
    for (const char* szBytes : {"layouts.OK + layouts.MEASUREMENT, shifted=True", "layouts.MEASUREMENT_4_OFF"}) {
        m_oServer(std::string("raw('Tmc.getMeasurement', ") + szBytes + ")");
        CMH::MeasurementT o{};
        ASSERT_EQ(m_oSensor.getTmc().getMeasurement(false, 0xFFFF, o), RC_OK) << szBytes;
        const CMH::MeasurementT oWritten{7,
                                         {true, static_cast<RetCodeT>(0x80000009), 1.25, 1.5, false, true, 1},
                                         {3, 0.001, 0.002, true, false},
                                         {true, 1000, 2000, 300},
                                         {1.75, 0.5, 4, 5},
                                         {true, false, 11, 35, 2.5, 34, 12, 13, 0.25},
                                         {2, false},
                                         {true, 0.1, 0.2, 0.3},
                                         {0.003, 2}};
        EXPECT_EQ(Words(o), Words(oWritten)) << szBytes;
    }
}

TEST_F(Board, ReadsRecordsAsTheyAreLaidOut)
{
    m_oServer("raw('QrxTmc.getAllCoord', layouts.ALL_COORD)");
    std::int32_t al[3];
    TMC_DISTANCE oDistance;
    TMC_COORDINATE oCoordinate;
    TMC_RAW_MEASURE oRaw;
    TMC_QTK aoQtk[2];
    ASSERT_EQ(Qrx().getQrxTmc()->getAllCoord(9, al[0], al[1], al[2], oDistance, oCoordinate, oRaw, aoQtk[0], aoQtk[1],
                                             true, TMC_INCLINE_PRG(5)),
              RC_OK);
    EXPECT_EQ(Words(al) + Words(oDistance), " -1 -2 -3 1 2 3 4 5 6 7 8 1 9 10 11 12 13 14 15 16 17 18 19 20 0 21 22");
    EXPECT_EQ(Words(oCoordinate) + Words(aoQtk), " 31 32 33 34 35 36 37 38 61 62 63 64 61 62 63 64");
    EXPECT_EQ(Words(oRaw), " 41 42 43 44 45 46 47 48 49 50 51 52 53 54 55");

    m_oServer("raw('Edm.getDevice', layouts.OK + layouts.DEVICE, shifted=True)");
    Device_TypeT oDevice;
    ASSERT_EQ(m_oSensor.getEdm().getDevice(oDevice), RC_OK);
    EXPECT_EQ(Words(oDevice), Words(Device_TypeT{4, true, false, true, 21, 22, 0.78, 0.66, 23, 24, 25}));

    m_oServer("raw('QrxTmcAdjust.getInclineTempDrift', layouts.OK + layouts.DRIFT, shifted=True)");
    TMC_INCLINE_DRIFT oDrift;
    ASSERT_EQ(Qrx().getQrxTmcAdjust()->getInclineTempDrift(oDrift), RC_OK);
    EXPECT_EQ(oDrift.dQ_TempDriftFact, 1);
    EXPECT_EQ(oDrift.dL_TempDriftFact, 2);
}

TEST_F(Board, SendsOnlyWhatGoesIn)
{
    std::string strText;
    m_oServer("raw('QrxEdm.receive', layouts.OK + layouts.text(b'G\\xE4'))");
    EXPECT_EQ(Qrx().getQrxEdm()->receive(strText, 0x0102, 0x03040506), RC_OK);
    EXPECT_EQ(strText, "G\xE4");
    EXPECT_EQ(m_oServer("struct.unpack('<HxxI', bodies['QrxEdm.receive'])"), "(258, 50595078)");

    std::int16_t nError = 0;
    m_oServer("raw('QrxZSSensor.readErrorChanel', struct.pack('<ih', 0, -7))");
    EXPECT_EQ(Qrx().getQrxZSSensor()->readErrorChanel(nError, true), RC_OK);
    EXPECT_EQ(nError, -7);
    EXPECT_EQ(m_oServer("bodies['QrxZSSensor.readErrorChanel'].hex()"), "01");

    GENERIC_DATA oData{2, "ab"};
    m_oServer("raw('QrxAng.execGeneric', struct.pack('<iHxx', 0, 3) + layouts.text(b'xyz'))");
    EXPECT_EQ(Qrx().getQrxAng()->execGeneric(9, oData), RC_OK);
    EXPECT_EQ(Words(oData), " 3 xyz");
    EXPECT_EQ(m_oServer("bodies['QrxAng.execGeneric'].hex()"), "0900020003000000616200");

    EXPECT_EQ(m_oSensor.getRemoteSensorLoader()->transfer({0x8000, 3, "\1\xFF\3"}), RC_OK);
    EXPECT_EQ(m_oServer("len(bodies['Lob.transfer']), bodies['Lob.transfer'] == layouts.TRANSFER"), "(10246, True)");
}

TEST_F(Board, WaitsForNoAnswerToDetachAndShutDown)
{
    EventsC{m_oSensor.getTmc().getFaceSubject()};
    m_oSensor.stop(BSS::TSK::PM_REBOOT);
    m_oServer("wait('Csv.shutDown 1'), wait('TmcFaceSubject.detach')");
    EXPECT_EQ(m_oServer("sorted(oneways)"), "['Csv.shutDown', 'TmcFaceSubject.detach']");
}

TEST_F(Board, CarriesCalibrationBlocksWithTheirSizes)
{
    SEN::IcdI& oStore = *m_oSensor.getIcd();
    const SEN::IcdI::SubIdT eId{9};
    EXPECT_EQ(oStore.WriteCalData(eId, {'a', 'b'}, 3), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(oStore.WriteCalData(eId, {'a', 'b'}, 2), RC_OK);
    EXPECT_EQ(Heard(), "Icd.WriteCalData 9 ab 2");

    std::vector<std::uint8_t> vecBlock;
    std::uint16_t unSize = 0;
    for (const char* szBad :
         {"answer('Icd.ReadCalData', 0, 'abc', 4)", "raw('Icd.ReadCalData', struct.pack('<iI', 0, 1 << 30))"})
    {
        m_oServer(szBad);
        EXPECT_NE(oStore.ReadCalData(eId, vecBlock, unSize), RC_OK) << szBad;
        EXPECT_TRUE(vecBlock.empty() && unSize == 0);
    }
    m_oServer("answer('Icd.ReadCalData', 0, 'a\\0\\xFF', 3)");
    EXPECT_EQ(oStore.ReadCalData(eId, vecBlock, unSize), RC_OK);
    EXPECT_EQ(Words(vecBlock) + Words(unSize), " 97 0 255 3");
}

TEST_F(Board, RefusesMeasurementsThatCannotBe)
{
    for (const char* szMember : {"8:d:nan", "16:d:inf", "8:d:7", "104:d:nan", "104:d:-1", "104:d:1e6", "64:d:-inf",
                                 "80:f:nan", "26:H:2", "28:H:5", "88:H:1", "90:H:8", "144:H:3"})
    {
        m_oServer(std::string("raw('Tmc.getMeasurement', layouts.OK + layouts.placed(layouts.MEASUREMENT, '") +
                  szMember + "'), shifted=True)");
        CMH::MeasurementT o{};
        EXPECT_EQ(m_oSensor.getTmc().getMeasurement(false, 5, o), CPI::RC_FAILED) << szMember;
        EXPECT_EQ(Words(o), Words(CMH::MeasurementT{})) << szMember;
    }
    m_oServer("raw('Tmc.getMeasurement', layouts.MEASUREMENT_4_OFF[:100])");
    CMH::MeasurementT o{};
    EXPECT_EQ(m_oSensor.getTmc().getMeasurement(false, 5, o), CPI::RC_NOT_AVAILABLE) << "cut off";
    EXPECT_FALSE(o.Ang.bValid);
}

TEST_F(Board, RefusesCountsAndNumbersThatCannotBe)
{
    m_oServer("answer('QrxAng.readValueSet', 0, 1, 0, 76), answer('QrxZSSensor.getDist', 0, *[1] * 20, 21), "
              "answer('QrxZSSensor.getDistAndSignal', 0, 1, 1, 1, 1, 5), answer('Edm.getModeQGL', 0, 2), "
              "answer('QrxTmcDist.getEdmMode', 0, 4), answer('Tmc.getLightMode', 3), answer('Tmc.getFace', 2), "
              "answer('TmcDistance.getEdmResult', 1, nan), answer('Csv.getBoardTemperature', 77, nan)");
    ANG_LONG_DATA oSet{};
    std::uint16_t un = 0;
    ATA_ZS_DIST_ST oDistances{};
    ATA_ZS_DISTSIG_ST oSignals{};
    ON_OFF_TYPE eOn = OFF;
    EDM_MODE eMode{};
    double d = 0;
    EXPECT_EQ(Qrx().getQrxAng()->readValueSet({}, 0, un, oSet), CPI::RC_FAILED);
    EXPECT_EQ(Qrx().getQrxZSSensor()->getDist(oDistances), CPI::RC_FAILED);
    EXPECT_EQ(Qrx().getQrxZSSensor()->getDistAndSignal(oSignals), CPI::RC_FAILED);
    EXPECT_EQ(m_oSensor.getEdm().getModeQGL(eOn), CPI::RC_FAILED);
    EXPECT_EQ(Qrx().getQrxDistance()->getEdmMode(eMode), CPI::RC_FAILED);
    EXPECT_EQ(m_oSensor.getTmc().getLightMode(TMC::LIGHT_GUIDE), TMC::LM_NOT_AVAILABLE);
    EXPECT_EQ(m_oSensor.getTmc().getFace(), 0);
    EXPECT_FALSE(m_oSensor.getTmc().getDistance().getEdmResult(d));
    EXPECT_EQ(m_oSensor.getCentralServices().getBoardTemperature(d), 77) << "its own reason";
    EXPECT_TRUE(un == 0 && oDistances.unNumber == 0 && oSignals.unNumber == 0 && eOn == OFF && eMode == 0 && d == 0);

    Heard();
    EXPECT_EQ(Qrx().getQrxAng()->putValueSet({}, {0, 76, {}}), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(m_oSensor.getRemoteSensorLoader()->transfer({0, 10241, {}}), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(Qrx().getQrxEdm()->send(std::string("a\0b", 3)), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(Heard(), "");
}

TEST_F(Board, AnswersCallbacksByTheContract)
{
    EventsC oKey(m_oSensor.getCentralServices().getTriggerKeySubject());
    EXPECT_EQ(m_oServer("{call('notify', struct.pack('<IHxxI', cookie, 5, 5)) for cookie in (0, 12, 0xDEADBEEF)}"),
              "{'0'}");
    EXPECT_EQ(m_oServer("call('notif', b''), call('notify', b'\\1')"), "('BAD_OPERATION', 'MARSHAL')");
    EXPECT_EQ(m_oServer("call('_is_a', layouts.text(b'IDL:NIMBO/SEN/CallBackCaldoraC:1.0'))"), "1");
    EXPECT_EQ(m_oServer("call('_is_a', layouts.text(b'IDL:CALDORA/SEN/IcdCaldoraC:1.0'))"), "0");
    m_oServer("notify('CsvTriggerKeySubject', 1, 0x80000002)");
    EXPECT_EQ(oKey.Next(), EventT(1, static_cast<RetCodeT>(0x80000002)));
    EXPECT_EQ(m_oServer("socket.socket().connect_ex(('127.0.0.2', int(sys.argv[2]))) != 0"), "True")
        << "one address only";
}

TEST_F(Board, WritesLogLinesOnlyToPlainChannels)
{
    for (const char* szBad :
         {"b'Angle\\0text\\0', kind=2", "b'Angle\\0text', 200", "b'Angle', 200", "b''", "b'Angle\\0text\\0', 10",
          "b'a' * 41 + b'\\0\\0'", "b'Angle\\0' + b'a' * 256 + b'\\0'", "b'../Angle\\0text\\0'", "b'\\0text\\0'"})
        EXPECT_EQ(m_oServer(std::string("log(") + szBad + ")"), "2000002") << szBad;
    EXPECT_EQ(m_oServer("log(b'Angle\\0%s one\\nline\\n\\0'), log(b'a' * 40 + b'\\0' + b'a' * 255 + b'\\0')"),
              "('0', '0')");
    EXPECT_EQ(m_oServer("[log(b'C%d\\0\\0' % n) for n in range(99)].count('0')"), "30");

    std::string strFolder;
    ASSERT_TRUE(CDT::FIL::PathMapC::getPath(2, CPI::ftDebugLog, strFolder));
    std::ifstream oLog(strFolder + "Angle.log");
    const std::string strLog{std::istreambuf_iterator<char>(oLog), {}};
    EXPECT_THAT(strLog, HasSubstr(" %s one line\n"));
    EXPECT_EQ(std::ranges::count(strLog, '\n'), 1);
}
} // namespace
