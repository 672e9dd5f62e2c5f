#include "Baselink/Debug.h"
#include "Sensorik/Caldora/Test/TestBoard.h"

#include <future>

namespace {
using testing::HasSubstr;

// --- Connection

TEST_F(NoBoardYet, AnswersDefaultsUntilTheServerComes)
{
    EventsC oKey(m_oSensor.getCentralServices().getTriggerKeySubject());
    testing::internal::CaptureStdout();
    SwitchOn();
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Corba interface not actual!\nSensorboard Version    : 0\nProcessorboard Version : 4\n");
    std::string strReply = "old";
    EXPECT_EQ(m_oSensor.getTmc().startAngle(), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(m_oSensor.getAut().changeFace(false), CPI::RC_NOT_AVAILABLE);
    EXPECT_FALSE(m_oSensor.getMot().isMotorized());
    EXPECT_EQ(Qrx().getQrxTmc()->getLightMode(TMC::LIGHT_GUIDE), TMC::LM_NOT_AVAILABLE);
    EXPECT_EQ(m_oSensor.getAut().callServiceCommand("x", strReply), RC_OK);
    EXPECT_EQ(strReply, "");

    for (int i = 0; i < 2; ++i) {
        m_oServer.Start();
        ASSERT_EQ(NextChange(), CONNECTED);
        EXPECT_THAT(Heard(), HasSubstr("Tmc.startAngle"));
        m_oServer("notify('CsvTriggerKeySubject', 1, 0)");
        EXPECT_EQ(oKey.Next(), EventT(1, 0));
        m_oServer.Kill();
        ASSERT_EQ(NextChange(), LOST);
    }
}

TEST_F(NoBoardYet, NeedsEveryObject)
{
    m_oServer.Start("del objects['Echo']");
    SwitchOn();
    EXPECT_EQ(m_oSensor.getTmc().startDist(), CPI::RC_NOT_AVAILABLE);
    m_oServer("objects.update(layouts.OBJECTS)");
    EXPECT_EQ(NextChange(), CONNECTED);
}

TEST_F(NoBoardYet, ChecksTheVersionAndGoesOn)
{
    m_oServer.Start("answer('Csv.getIDLVersion', 0, 5)");
    testing::internal::CaptureStdout();
    SwitchOn();
    EXPECT_THAT(testing::internal::GetCapturedStdout(), HasSubstr("Sensorboard Version    : 5\n"));
    EXPECT_THAT(Heard(), testing::EndsWith("Lob.resetFirmwareRecoveryFlag;Csv.getIDLVersion"));
    for (const auto& [szAnswer, lCode] : {std::pair("0, 3", CPI::RC_FAILED), {"1, 4", CPI::RC_FAILED}, {"0, 4", RC_OK}})
    {
        m_oServer(std::string("answer('Csv.getIDLVersion', ") + szAnswer + ")");
        EXPECT_EQ(m_oSensor.getCentralServices().checkSensorVersion(), lCode) << szAnswer;
    }
}

TEST_F(NoBoardYet, TellsWhenItsPortIsInUse)
{
    m_oServer.m_oCallbackPort.Occupy();
    std::string strPanic;
    BSS::DBG::SetPanicHandler([&](const char* szMessage) { strPanic = szMessage; });
    EXPECT_EQ(m_oSensor.init(BSS::TSK::SM_NORMAL), CPI::RC_FAILED);
    BSS::DBG::SetPanicHandler({});
    EXPECT_THAT(strPanic, HasSubstr("Orb could not be init"));
    EXPECT_THAT(OAL::TakeMessages(),
                HasSubstr(std::to_string(m_oServer.m_oCallbackPort.Number()) + " of this computer is in use"));

    BoardServerC oOther;
    oOther.Announce();
    oOther.Start();
    SwitchOn();
    EXPECT_EQ(NextChange(), CONNECTED);
}

TEST_F(NoBoardYet, TakesASilentServerForLost)
{
    m_oServer.Announce(1000);
    m_oServer.Start();
    SwitchOn();
    ASSERT_EQ(NextChange(), CONNECTED);
    m_oServer("talking.clear()");
    EXPECT_EQ(m_oSensor.getTmc().startDist(), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(NextChange(), LOST);
}

TEST_F(NoBoardYet, IsNotWaitedForAtTheStartWhenItStaysSilent)
{
    m_oServer.Announce(9000);
    m_oServer.Start("talking.clear()");
    const auto oBegin = std::chrono::steady_clock::now();
    SwitchOn();
    EXPECT_LT(std::chrono::steady_clock::now() - oBegin, std::chrono::seconds(7));
    m_oServer("talking.set()");
    EXPECT_EQ(NextChange(), CONNECTED);
}

TEST_F(NoBoardYet, RunsItsMotorsInForLongerThanOtherCalls)
{
    m_oServer.Announce(4000);
    m_oServer.Start("on('Mot.doRunIn', lambda: time.sleep(6) or (0,))");
    SwitchOn();
    ASSERT_EQ(NextChange(), CONNECTED);
    EXPECT_EQ(m_oSensor.getMot().doRunIn(), RC_OK);
    EXPECT_EQ(m_oSensor.getTmc().startDist(), RC_OK);
}

TEST_F(Board, IsLostWhenItsHeartbeatFails)
{
    m_oServer("answer('Csv.getSensorActivityCounter', 1)");
    EXPECT_EQ(NextChange(), LOST);
}

TEST_F(Board, IsLostAlsoWhenAnotherIsThereAtOnce)
{
    // The one that comes publishes its objects in a table.
    for (const char* const szEnd : {"forwarding.set() or hang_up()", "hang_up()"}) {
        m_oServer(szEnd);
        EXPECT_EQ(m_oSensor.getTmc().startDist(), CPI::RC_NOT_AVAILABLE) << szEnd;
        EXPECT_EQ(NextChange(), LOST) << szEnd;
        EXPECT_EQ(NextChange(), CONNECTED) << szEnd;
        EXPECT_THAT(Heard(), testing::Not(HasSubstr("startDist"))) << szEnd;
    }
}

TEST_F(Board, OutlivesAServerThatSpeaksNoGiop)
{
    m_oServer("[line.sendall(b'nonsense' * 99) for line in lines] and None");
    EXPECT_EQ(m_oSensor.getTmc().startDist(), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(NextChange(), LOST);
    m_oServer("socket.create_connection(('127.0.0.1', int(sys.argv[2]))).sendall(b'GIOP\\1\\0\\1\\0' + b'\\xFF' * 99)");
    EXPECT_EQ(NextChange(), CONNECTED);
}

TEST_F(Board, TellsEachSubjectUntilItsLastObserverLeaves)
{
    SEN::TmcI& oTmc = m_oSensor.getTmc();
    const std::pair<std::string, OBS::SubjectC*> aSubjects[] = {
        {"PasswordSubject", m_oSensor.getAng().getPasswordSubject()},
        {"TmcLightSubject", oTmc.getLightSubject()},
        {"TmcFaceSubject", oTmc.getFaceSubject()},
        {"TmcIncStateSubject", oTmc.getInclienStateSubject()},
        {"TmcDistSubject", oTmc.getDistSubject()},
        {"TmcMeasSubject", oTmc.getMeasSubject()},
        {"AutEventSubject", m_oSensor.getAut().getAutEventSubject()}};
    for (const auto& [strKey, poSubject] : aSubjects) {
        {
            EventsC oStaying(poSubject);
            EventsC{poSubject};
            oTmc.startIncline(); // behind a detach that may have been sent
            m_oServer("notify('" + strKey + "', 3, 4)");
            EXPECT_EQ(oStaying.Next({}), EventT(3, 4)) << strKey;
        }
        m_oServer("wait('" + strKey + ".detach')");
    }
}

TEST_F(Board, IsAskedOnceForARecord)
{
    const auto Fetches = [&](bool bRunning, std::uint16_t unHandle) {
        Heard();
        CMH::MeasurementT o{};
        EXPECT_EQ(m_oSensor.getTmc().getMeasurement(bRunning, unHandle, o), RC_OK);
        EXPECT_EQ(o.eCaller, unHandle);
        return Heard().find("getMeasurement") != std::string::npos;
    };
    m_oServer("on('Tmc.getMeasurement', lambda running, handle: (0, handle))");
    for (std::uint16_t un = 1; un <= 9; ++un)
        EXPECT_TRUE(Fetches(false, un));
    EXPECT_FALSE(Fetches(false, 2));
    EXPECT_TRUE(Fetches(false, 1));
    EXPECT_TRUE(Fetches(true, 9));
    EXPECT_TRUE(Fetches(true, 0xFFFF) && Fetches(true, 0xFFFF));

    m_oSensor.getTmc().updateCoordinate();
    EXPECT_TRUE(Fetches(true, 9));
    m_oSensor.getTmc().stopDist(true);
    EXPECT_TRUE(Fetches(true, 9));
    m_oSensor.getTmc().getDistance().setHandDist(5);
    EXPECT_TRUE(Fetches(true, 9));
    m_oServer("hang_up()");
    ASSERT_EQ(NextChange(), LOST);
    ASSERT_EQ(NextChange(), CONNECTED);
    EXPECT_TRUE(Fetches(true, 9));
}

// --- The long measurement

TEST_F(Board, MeasuresLongByNotification)
{
    const auto Measure = [&](std::uint32_t ulWait, const std::string& strEnd) {
        if (!strEnd.empty())
            m_oServer("ends('QrxTmc.startGetAllCoord', " + strEnd + ", 'TmcMeasFinishedSubject')");
        std::int32_t al[3]{};
        TMC_DISTANCE oDistance;
        TMC_COORDINATE oCoordinate;
        TMC_RAW_MEASURE oRaw;
        TMC_QTK aoQtk[2];
        const RetCodeT lCode = Qrx().getQrxTmc()->getAllCoord(ulWait, al[0], al[1], al[2], oDistance, oCoordinate, oRaw,
                                                              aoQtk[0], aoQtk[1], true, TMC_INCLINE_PRG(5));
        return Heard() + " =" + Words(lCode) + Words(al);
    };
    m_oServer("answer('QrxTmc.getAllCoord', 10, 11, 12, 13), answer('QrxTmc.getTMCMeasData', 20, 21, 22, 23)");
    EXPECT_EQ(Measure(100, ""), "QrxTmc.getAllCoord 100 1 5 = 10 11 12 13");
    m_oServer("notify('TmcMeasFinishedSubject', 0, 0), answer('QrxTmc.startGetAllCoord', 99)");
    EXPECT_EQ(Measure(101, ""), "QrxTmc.startGetAllCoord 101 5;QrxTmc.getAllCoord 1 1 5 = 10 11 12 13");
    EXPECT_EQ(Measure(101, "0x2000006"), "QrxTmc.startGetAllCoord 101 5;QrxTmc.getAllCoord 1 1 5 = 10 11 12 13");
    EXPECT_EQ(Measure(101, "0x2000008"), "QrxTmc.startGetAllCoord 101 5 = 33554440 0 0 0");
    EXPECT_EQ(Measure(101, "7"), "QrxTmc.startGetAllCoord 101 5;QrxTmc.getTMCMeasData = 20 21 22 23");
}

// --- Jobs

class Jobs : public Board {
protected:
    // Running on the server when it returns.
    std::future<RetCodeT> Turn()
    {
        Heard();
        auto oTurn = std::async(std::launch::async, [this] { return m_oSensor.getAut().changeFace(true); });
        m_oServer("wait('Aut.changeFace')");
        return oTurn;
    }
    void End(int iCode) { m_oServer("notify('AutCmdResultSubject', 0, " + std::to_string(iCode) + ")"); }
};

TEST_F(Jobs, AnswerWhatTheBoardTellsAtTheirEnd)
{
    m_oServer("[ends(f'{key}.{name}', 0xA5E00006) for key in ('Aut', 'QrxAut') for name in OPERATIONS[objects[key]]] "
              "and None");
    SEN::AutI& o = m_oSensor.getAut();
    SEN::QRX::AutI& q = *Qrx().getQrxAut();
    const RetCodeT alCodes[] = {o.fineAdjust(),
                                o.fineAdjust(1, 2),
                                o.fineAdjust(1, 2, 3),
                                o.fineAdjust(1, 2, {}, {}, 3),
                                o.search_QTK(0),
                                o.search_QTK_lostLock(),
                                o.search_ZS_window(),
                                o.search_ZS_lostLock(0),
                                o.search_ZS_next(true),
                                o.changeFace(true),
                                o.randomPositioningTest(),
                                o.makePositioning(1, 2),
                                q.ZS_searchNext(1, true),
                                q.ZS_searchWindow(),
                                q.ZS_searchLostLock(0),
                                q.search(1, 2),
                                q.searchLostLock(),
                                q.setServiceMode("A"),
                                q.makePositioning(1, 2, {}, {}),
                                q.fastPositioning(1, 2, 3, {}),
                                q.quickPosit({}, 1),
                                q.changeFace({}, {})};
    EXPECT_THAT(alCodes, testing::Each(static_cast<RetCodeT>(0xA5E00006))) << "each was told before its answer";
}

TEST_F(Jobs, RunOneAtATimeAndForgetWhatCameLate)
{
    End(5);
    auto oTurn = Turn();
    auto oNext = std::async(std::launch::async, [this] { return m_oSensor.getAut().fineAdjust(); });
    EXPECT_EQ(m_oSensor.getAut().lockOut(), RC_OK);
    EXPECT_EQ(oTurn.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
    EXPECT_EQ(Heard(), "Aut.changeFace 1;Aut.lockOut");
    End(6);
    EXPECT_EQ(oTurn.get(), 6);
    m_oServer("wait('Aut.fineAdjust')");
    End(7);
    EXPECT_EQ(oNext.get(), 7);
}

TEST_F(Jobs, EndByAbortLossAndStop)
{
    auto oTurn = Turn();
    EXPECT_EQ(m_oSensor.getAut().abortJob(), RC_OK);
    EXPECT_EQ(oTurn.get(), CPI::RC_STOPPED) << "although the board tells no end";

    oTurn = Turn();
    m_oServer("ends('QrxAut.abortJob', 0x2000008)");
    EXPECT_EQ(Qrx().getQrxAut()->abortJob(), RC_OK);
    EXPECT_EQ(oTurn.get(), CPI::RC_STOPPED);

    oTurn = Turn();
    m_oSensor.getTmc().startIncline();
    m_oServer.Kill();
    EXPECT_NE(oTurn.get(), RC_OK);
    ASSERT_EQ(NextChange(), LOST);

    m_oServer.Start();
    ASSERT_EQ(NextChange(), CONNECTED);
    oTurn = Turn();
    m_oSensor.stop(BSS::TSK::PM_NORMAL);
    EXPECT_NE(oTurn.get(), RC_OK);
}

TEST_F(Jobs, CanBeStartedAndWaitedFor)
{
    SEN::QRX::AutI& o = *Qrx().getQrxAut();
    End(5);
    EXPECT_EQ(o.startMakePositioning(1, 2, AUT_POSMODE(3), AUT_QTKMODE(4)), RC_OK);
    EXPECT_EQ(o.waitForJobResult(10), CPI::RC_TIME_OUT);
    EXPECT_EQ(o.startChangeFace(AUT_POSMODE(5), AUT_QTKMODE(6)), RC_OK);
    EXPECT_EQ(o.startSearch(7, 8), RC_OK);
    EXPECT_EQ(o.startFineAdjust(9, 10), RC_OK);
    End(6);
    EXPECT_EQ(o.waitForJobResult(10), 6);
    EXPECT_EQ(Heard(),
              "QrxAut.makePositioning 1 2 3 4;QrxAut.changeFace 5 6;QrxAut.search 7 8;QrxAut.fineAdjust6 9 10");
}

TEST_F(Jobs, InPairsFetchTheirValuesWhateverTheirEnd)
{
    SEN::QRX::AutI& o = *Qrx().getQrxAut();
    double ad[2]{};
    m_oServer("ends('QrxAut.runZS_findOffset', 5), answer('QrxAut.getZS_findOffsetResult', 6, 1, 2)");
    EXPECT_EQ(o.ZS_findOffset(ad[0], ad[1]), 5);
    EXPECT_EQ(Heard() + Words(ad), "QrxAut.runZS_findOffset;QrxAut.getZS_findOffsetResult 1 2");
    m_oServer("ends('QrxAut.runZS_findOffset', 0)");
    EXPECT_EQ(o.ZS_findOffset(ad[0], ad[1]), 6);
    Heard();

    std::int16_t an[2]{};
    m_oServer("answer('QrxAut.runZS_checkSignal', 7), answer('QrxAut.getZS_checkSignalResult', 0, -3, 4)");
    EXPECT_EQ(o.ZS_checkSignal(an[0], an[1]), 7);
    EXPECT_EQ(Heard() + Words(an), "QrxAut.runZS_checkSignal;QrxAut.getZS_checkSignalResult -3 4");
    m_oServer("raw('QrxAut.runZS_checkSignal', b'1')");
    EXPECT_EQ(o.ZS_checkSignal(an[0], an[1]), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(Heard(), "QrxAut.runZS_checkSignal");
}

TEST_F(Board, TakesServiceTexts)
{
    EXPECT_EQ(Qrx().getQrxAut()->setServiceMode("_A_B"), RC_OK);
    EXPECT_EQ(Heard(), "QrxAut.setServiceMode2 A_B");
    m_oServer("answer('Aut.callServiceCommand', 0, 'a' * 300), answer('QrxAut.getServiceModeResult', 0, 'b' * 2000)");
    std::string strReply;
    EXPECT_EQ(m_oSensor.getAut().callServiceCommand("x", strReply), RC_OK);
    EXPECT_EQ(strReply, std::string(255, 'a'));
    EXPECT_EQ(Qrx().getQrxAut()->getServiceModeResult(strReply), RC_OK);
    EXPECT_EQ(strReply, std::string(1023, 'b'));
}
} // namespace
