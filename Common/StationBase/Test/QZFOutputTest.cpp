#include "Common/StationBase/MeasCtrl/QZFOutput.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Configurator.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/Config/ConfigOutput.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Obsrecords/Position.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Screenkit/Application.h"
#include "Screenkit/Config.h"
#include "Screenkit/Controller.h"
#include "Unitswap/Unit.h"

#include <fcntl.h>
#include <numbers>
#include <poll.h>
#include <sstream>
#include <unistd.h>

namespace {
using GUI::ConfigC;
using MeasT = SDI::WMXMeasDataC;

class SerialRecords : public TestStationC {
protected:
    void SetUp() override
    {
        SwitchOn();
        m_poModel = new WBL::SurveyModelC;
        m_poModel->SetPointId(L"A1");
        WPI::MeasDataC meas;
        meas.SetHorizontalAngle(std::numbers::pi / 4);
        meas.SetVerticalAngle(std::numbers::pi / 2);
        meas.SetSlopeDistance(12.3456);
        meas.SetReflectorConstant(-0.0344F);
        meas.SetReflectorHeight(1.5F);
        meas.ModifyMeasurementStatus(MeasT::MS_Compensator, 0);
        meas.SetTimeStamp(Unit::GetMjd(2026, 3, 14, 15, 4, 5.25));
        m_poModel->SetMeas(meas);
        m_poModel->SetPosition({SDI::LOCAL_GRID, {4800000.25, -1234.5678, 450.5}});
        WPI::CorrectionC correction;
        correction.SetAtmosphericPPM(12.7F);
        correction.SetHeightReductionPPM(-3);
        m_poModel->SetCorrection(correction);
    }

    std::string Line(long format)
    {
        std::string line;
        On([&] {
            WBL::ConfigQZFOutputModelC settings;
            settings.SetPort(1);
            settings.SetQZFFormat(NCF::QZFOutputConfigItemC::QzfFormatT(format));
            EXPECT_TRUE(settings.SaveData());
            WBL::QZFOutputC output;
            EXPECT_TRUE(output.GetQZFLine(m_poModel.Get(), line));
        });
        return line;
    }

    UTL::RefPtrC<WBL::SurveyModelC> m_poModel;
};

TEST_F(SerialRecords, AreWrittenInEightFormats)
{
    const char* const lines[] = {
        "110001+000000A1 21.332+05000000 22.332+10000000 31..00+00012346 51....+0009-034 81..00-01234568 "
        "82..00+00000250 83..00+00450500 87..10+00001500 \r\n",
        "*110002+00000000000000A1 21.332+0000000005000000 22.332+0000000010000000 31..00+0000000000012346 "
        "51....+000000000009-034 87..10+0000000000001500 \r\n",
        "*110003+00000000000000A1 81..00-0000000001234568 82..00+0000004800000250 83..00+0000000000450500 "
        "87..10+0000000000001500 \r\n",
        "A1,4800000.250,-1234.568,450.500,14.03.2026,15:04:05.250\r\n",
        "A1,-1234.568,4800000.250,450.500,14.03.2026,15:04:05.250\r\n",
        "$GPGGA,150405.250000,4800000.2500,N,-1234.5678,E,1,05,1.0,450.5000,M,0.0,M,0.0,0001*99\r\n",
        "110007+000000A1 21.332+05000000 22.332+10000000 31..00+00012346 51....+0009-034 \r\n",
        "*110008+00000000000000A1 21.332+0000000005000000 22.332+0000000010000000 31..00+0000000000012346 "
        "51....+000000000009-034 \r\n"};
    for (long format = 0; format < 8; ++format)
        EXPECT_EQ(Line(format), lines[format]) << format;
}

TEST_F(SerialRecords, SayNothingOfWhatThePointDoesNotHave)
{
    On([this] { m_poModel->SetPosition({}); });
    EXPECT_EQ(Line(0).substr(64), "51....+0009-034 87..10+00001500 \r\n");
    EXPECT_EQ(Line(3), "A1,,,,14.03.2026,15:04:05.250\r\n");
    On([this] { m_poModel->SetPosition({SDI::CrsC(3, 1, 0), {10, 20, 0}}); });
    EXPECT_EQ(Line(4), "A1,20.000,10.000,,14.03.2026,15:04:05.250\r\n");
    EXPECT_EQ(Line(2).substr(25), "81..00+0000000000020000 82..00+0000000000010000 87..10+0000000000001500 \r\n");
}

TEST_F(SerialRecords, KeepTheEndOfLongIdsAndCountAnewAfterChangedSettings)
{
    m_poModel->SetPointId(L"ABCDEFGHIJ");
    EXPECT_EQ(Line(6).substr(0, 16), "110001+CDEFGHIJ ");
    std::unique_ptr<WBL::QZFOutputC> output;
    std::string line;
    On([&] { output = std::make_unique<WBL::QZFOutputC>(); });
    On([&] { output->GetQZFLine(m_poModel.Get(), line); });
    EXPECT_EQ(line.substr(0, 6), "110002");
    On([] {
        WBL::ConfigQZFOutputModelC settings;
        settings.SetPort(1);
        settings.SaveData();
    });
    On([&] { output->GetQZFLine(m_poModel.Get(), line); });
    EXPECT_EQ(line.substr(0, 6), "110001");
    On([&] { output.reset(); });
}

TEST_F(SerialRecords, StayTrueInEveryUnit)
{
    On([this] {
        auto meas = m_poModel->GetMeas();
        meas.SetVerticalAngle(std::numbers::pi / 2 - 1e-7);
        meas.SetTimeStamp(Unit::GetMjd(2026, 3, 14, 15, 4, 5.005));
        m_poModel->SetMeas(meas);
        ConfigC::Instance()->SetUnitAngle(GUI::UnitAngleC::DegMinSec);
        ConfigC::Instance()->SetUnitDistance(GUI::UnitDistanceC::Kilometre);
    });
    EXPECT_EQ(Line(6).substr(16, 48), "21.334+04500000 22.334+09000000 31..00+00012346 ");
    EXPECT_TRUE(Line(3).ends_with(",15:04:05.005\r\n"));
    On([] {
        ConfigC::Instance()->SetUnitAngle(GUI::UnitAngleC::Mil);
        ConfigC::Instance()->SetUnitDistance(GUI::UnitDistanceC::USFoot);
        ConfigC::Instance()->SetDecimalPlacesDistance(4);
    });
    EXPECT_EQ(Line(6).substr(16, 48), "21.335+08000000 22.335+15999999 31..07+00405039 ");
}

// Far from the origin the feet differ by metres.
TEST_F(SerialRecords, HaveTheUsersFeetAndEnoughFigures)
{
    using DistanceT = GUI::UnitDistanceC;
    On([this] { m_poModel->SetPosition({SDI::LOCAL_GRID, {5250000, 350000.123, 400}}); });
    for (const auto unit : {DistanceT::Metre, DistanceT::IntFoot, DistanceT::IntFootInch, DistanceT::USFoot,
                            DistanceT::USFootInch, DistanceT::Kilometre, DistanceT::USMile})
    {
        SCOPED_TRACE(unit);
        On([=] { ConfigC::Instance()->SetUnitDistance(unit); });
        const double inWords = (DistanceT::IsMetric(unit) ? 1 : DistanceT::GetFoot(unit)) / 1000;
        const auto words = Line(2);
        EXPECT_NEAR(std::stod(words.substr(words.find(" 82..") + 7)) * inWords, 5250000, 0.001) << words;
        for (const long format : {3, 5}) {
            const auto record = Line(format);
            const auto north = record.substr(record.find(',', format == 5 ? 7 : 0) + 1);
            EXPECT_NEAR(std::stod(north) * DistanceT::GetMetres(unit), 5250000, 0.001) << record;
        }
    }
}

TEST_F(SerialRecords, HaveBothAnglesOfTheFaceThatWasMeasured)
{
    On([this] {
        auto meas = m_poModel->GetMeas();
        meas.SetHorizontalAngle(std::numbers::pi * 5 / 4);
        meas.SetVerticalAngle(std::numbers::pi * 3 / 2);
        meas.SetFaceKind(MeasT::FK_Face2);
        m_poModel->SetMeas(meas);
    });
    EXPECT_EQ(Line(6).substr(16, 32), "21.332+25000000 22.332+30000000 ");
}

// The survey screen with a receiver on a pseudo-terminal at its port
class SerialReceiver : public TestMeasuringC {
protected:
    static constexpr unsigned char PORT = 1;

    void SetUp() override
    {
        ASSERT_TRUE(m_iTerminal >= 0 && grantpt(m_iTerminal) == 0 && unlockpt(m_iTerminal) == 0);
        BSS::UTI::RegistryC::Instance().SetString("Ports", "Port1",
                                                  m_strTarget.empty() ? ptsname(m_iTerminal) : m_strTarget);
        TestMeasuringC::SetUp();
        SetStation(1000, 2000, 500, 1.5F);
    }

    ~SerialReceiver() override
    {
        BSS::UTI::RegistryC::Instance().SetString("Ports", "Port1", "");
        close(m_iTerminal);
    }

    static void SwitchOutputOn(long format, bool withProtocol)
    {
        Do([=] {
            WBL::ConfigQZFOutputModelC settings;
            settings.SetInterface(true);
            settings.SetPort(PORT);
            settings.SetProtokol(withProtocol);
            settings.SetQZFFormat(NCF::QZFOutputConfigItemC::QzfFormatT(format));
            EXPECT_TRUE(settings.SaveData());
        });
    }

    void OpenSurvey()
    {
        Do([this] {
            auto survey = ABL::ControllerFactoryContainerC::CreateController(CTR::Survey);
            m_poModel = survey->GetModelAs<WBL::SurveyModelC>();
            GUI::AppMgntC::ShowController(std::move(survey));
        });
    }

    // By way of the begin panel
    static void StartAutomaticPoints()
    {
        using namespace GUI;
        Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
        HostC::Press({KEY_F1, KEY_F6, KEY_F6, KEY_F6, KEY_F6});
        ASSERT_TRUE(Shows(L"AUTO1"));
        HostC::Press({KEY_F1});
        ASSERT_TRUE(Shows(L"AUTO2"));
    }

    // Of the next point
    StringC PointId() const
    {
        return Do([this] { return m_poModel->GetPointId(); });
    }

    // Without its end
    std::string Receive() const
    {
        std::string line;
        pollfd terminal{m_iTerminal, POLLIN, 0};
        for (char c = 0; !line.ends_with("\r\n"); line += c) {
            if (poll(&terminal, 1, PATIENCE_MS) != 1 || read(m_iTerminal, &c, 1) != 1)
                return "no end: " + line;
        }
        return line.substr(0, line.size() - 2);
    }

    void Answer(std::string_view text) const
    {
        EXPECT_EQ(write(m_iTerminal, text.data(), text.size()), std::ssize(text));
    }

    // As a receiver reads a record: by the numbers of the words, in gon and metres
    static std::map<int, double> Read(long format, std::string line)
    {
        std::map<int, double> values;
        if (format < 3 || format > 5) {
            const bool isWide = line.starts_with('*');
            const std::size_t width = isWide ? 24 : 16;
            for (std::size_t at = isWide; at + width <= line.size(); at += width) {
                const std::map<char, double> units{{'0', 1e-3}, {'2', 1e-5}, {'6', 1e-4}};
                const int index = std::stoi(line.substr(at, 2));
                values[index] = std::stod(line.substr(at + 6, width - 7)) *
                                (index == 11 || index == 51 ? 1 : units.at(line[at + 5]));
            }
            values.erase(51);
            return values;
        }
        std::vector<std::string> fields;
        std::istringstream stream(line);
        for (std::string field; std::getline(stream, field, ',');)
            fields.push_back(field);
        const auto number = [&](std::size_t field) { return std::stod(fields.at(field)); };
        if (format == 5)
            return {{82, number(2)}, {81, number(4)}, {83, number(9)}};
        return {{11, number(0)}, {82, number(format == 3 ? 1 : 2)}, {81, number(format == 3 ? 2 : 1)}, {83, number(3)}};
    }

    // In place of the terminal
    std::string m_strTarget;

    int m_iTerminal = posix_openpt(O_RDWR | O_NOCTTY);
    WBL::SurveyModelC* m_poModel = nullptr;
};

TEST_F(SerialReceiver, ReadsTheStoredPointInEachFormat)
{
    constexpr std::size_t VALUES[] = {8, 5, 5, 4, 4, 3, 4, 4};
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.7F, MeasT::DS_Entered); });
    OpenSurvey();
    for (long format = 0; format < 8; ++format) {
        SCOPED_TRACE(format);
        SwitchOutputOn(format, true);
        const double hz = 10.5 + 50 * format;
        Aim(hz, 95, 123.456);
        GUI::HostC::Press({GUI::KEY_F1});
        const auto line = Receive();
        Answer("?\r\n");
        const auto point = WaitForPoint(format + 1);
        const std::map<int, double> stored{{11, std::stod(point.id)},
                                           {21, hz},
                                           {22, 95},
                                           {31, 123.456},
                                           {81, point.position.GetEast()},
                                           {82, point.position.GetNorth()},
                                           {83, point.position.GetHeight()},
                                           {87, 1.7}};
        const auto values = Read(format, line);
        EXPECT_EQ(values.size(), VALUES[format]) << line;
        for (const auto& [index, value] : values)
            EXPECT_NEAR(value, stored.at(index), index == 21 || index == 22 ? 2e-5 : 0.00051) << line;
        ASSERT_TRUE(Until([&] { return m_poModel->GetPointId() != point.id; }));
        ASSERT_FALSE(Screen().modal) << Failure().message();
    }
}

TEST_F(SerialReceiver, ThatStaysSilentCostsNoStoredPoint)
{
    SwitchOutputOn(6, true);
    OpenSurvey();
    GUI::HostC::Press({GUI::KEY_F1});
    Receive();
    EXPECT_EQ(Points().size(), 1U) << "safe in the job while the answer is awaited";
    EXPECT_TRUE(Shows(L"did not acknowledge"));
    GUI::HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(Shows(L"stored"));
}

TEST_F(SerialReceiver, IsAwaitedWhileTheNextIdIsTyped)
{
    SwitchOutputOn(6, true);
    OpenSurvey();
    const auto id = PointId();
    GUI::HostC::Press({GUI::KEY_F1});
    Receive();
    GUI::HostC::Press({L'P', L'7', GUI::KEY_ENTER});
    Answer("?\r\n");
    EXPECT_TRUE(Until([this] { return m_poModel->GetPointId() == L"P7"; }));
    EXPECT_EQ(WaitForPoint(1).id, id);
}

TEST_F(SerialReceiver, IsAwaitedWhileTheNextPointIsAskedFor)
{
    SwitchOutputOn(6, true);
    OpenSurvey();
    GUI::HostC::Press({GUI::KEY_F1});
    Receive();
    Aim(100, 100, 50);
    GUI::HostC::Press({GUI::KEY_F1});
    Answer("?\r\n");
    Receive();
    Answer("?\r\n");
    EXPECT_TRUE(Until([] { return ReadPoints().size() == 2; }));
}

class SerialReceiverAlone : public SerialReceiver {
protected:
    SerialReceiverAlone() { m_bWithJob = false; }
};

TEST_F(SerialReceiverAlone, GetsAPointAgainUntilItHasTakenIt)
{
    OpenSurvey();
    EXPECT_EQ(Screen().keys[0] + Screen().keys[2], L"") << "neither ALL nor REC with no place for the point";
    SwitchOutputOn(3, true);
    const auto id = PointId();
    GUI::HostC::Press({GUI::KEY_F1});
    const auto first = Read(3, Receive());
    Answer("\x15\r\n"); // NAK
    ASSERT_TRUE(Shows(L"did not acknowledge"));
    GUI::HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(PointId(), id);

    GUI::HostC::Press({GUI::KEY_F3});
    EXPECT_EQ(Read(3, Receive()), first);
    Answer("?\r\n");
    ASSERT_TRUE(Until([&] { return m_poModel->GetPointId() != id; }));
}

TEST_F(SerialReceiverAlone, LetsTheSurveyBeginButNoSetup)
{
    const auto isRefused = [](auto key) {
        GUI::HostC::Press({key});
        const bool asksForAJob = Screen().Contains(L"Choose a job first.");
        GUI::HostC::Press({GUI::KEY_ENTER});
        return asksForAJob && !Screen().modal && Screen().Contains(L"Add. Constant");
    };
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    EXPECT_TRUE(isRefused(GUI::KEY_F1)) << "no place for the points";
    SwitchOutputOn(3, false);
    EXPECT_TRUE(isRefused(GUI::KEY_F3));
    GUI::HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Screen().keys[0] == L"ALL") << Failure().message();
    GUI::HostC::Press({GUI::KEY_F1});
    EXPECT_NEAR(Read(3, Receive()).at(82), 2100, 0.00051);
}

TEST_F(SerialReceiverAlone, ComesAndGoesWithTheConfigurationSet)
{
    auto& sets = *CCF::CommonConfiguratorC::c_poInstance;
    const auto first = sets.getActiveUserConfigSet();
    Do([&] { EXPECT_EQ(sets.createUserConfigSet(L"Silent", first), RC_OK); });
    SwitchOutputOn(3, false);
    Do([&] { sets.activateUserConfigSet(L"Silent"); });
    OpenSurvey();
    EXPECT_EQ(Screen().keys[0], L"");
    Do([&] { sets.activateUserConfigSet(first); });
    ASSERT_EQ(Screen().keys[0], L"ALL");
    GUI::HostC::Press({GUI::KEY_F1});
    EXPECT_NEAR(Read(3, Receive()).at(82), 2100, 0.00051);
    Do([&] { sets.activateUserConfigSet(L"Silent"); });
    EXPECT_EQ(Screen().keys[0], L"");
}

TEST_F(SerialReceiver, GetsAutomaticPointsInPlaceOfAJobInTheInternalMemory)
{
    SwitchOutputOn(3, true); // no answer is awaited all the same
    StartAutomaticPoints();
    EXPECT_EQ(Receive().substr(0, 31), "AUTO1,2100.000,1000.000,501.500");
    Aim(100, 100, 50);
    ASSERT_TRUE(Shows(L"AUTO3"));
    EXPECT_TRUE(Receive().starts_with("AUTO2,"));
    EXPECT_TRUE(Points().empty());
}

class SerialReceiverWithCard : public SerialReceiverAlone {
protected:
    static constexpr auto CARD = ABL::AppSystemInfoC::DEV_Card;

    void SetUp() override
    {
        SerialReceiverAlone::SetUp();
        Do([] { MakeTestJob(L"Site", CARD); });
    }

    static void InsertCard(bool isInserted) { BSS::HAL::SimulationC::Instance().InsertCard(isInserted); }
};

TEST_F(SerialReceiverWithCard, ReplacesAJobThatIsGoneOnceThatWasSaid)
{
    SwitchOutputOn(3, false);
    const std::filesystem::path jobs = ABL::AppSystemInfoC::GetDatabasePath(CARD, 0);
    InsertCard(false);
    std::filesystem::remove_all(jobs);
    InsertCard(true);
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    GUI::HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"Site cannot be opened."));
    GUI::HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(Screen().keys[0], L"ALL");
}

TEST_F(SerialReceiverWithCard, GetsAutomaticPointsWhileTheCardIsOut)
{
    StartAutomaticPoints();
    InsertCard(false);
    Aim(0, 100, 110);
    ASSERT_TRUE(Shows(L"No memory card"));
    GUI::HostC::Press({GUI::KEY_ENTER});
    SwitchOutputOn(3, false);
    GUI::HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(Receive().substr(0, 31), "AUTO2,2110.000,1000.000,501.500");

    InsertCard(true);
    Aim(0, 100, 120);
    ExpectAt(WaitForPoint(2), 1000, 2120, 501.5);
    GUI::HostC::Press({GUI::KEY_F1});
}

TEST_F(SerialReceiverWithCard, APointWaitsUntilTheCardIsBack)
{
    OpenSurvey();
    const auto id = PointId();
    Aim(0, 100, 110);
    InsertCard(false);
    GUI::HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"No memory card"));
    GUI::HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(PointId(), id);
    EXPECT_TRUE(Points().empty());

    InsertCard(true);
    GUI::HostC::Press({GUI::KEY_F3});
    ExpectAt(WaitForPoint(1), 1000, 2110, 501.5);
}

class SerialFullDisk : public SerialReceiverAlone {
protected:
    SerialFullDisk() { m_strTarget = "file:/dev/full"; }
};

TEST_F(SerialFullDisk, IsToldAlsoWithoutTheProtocol)
{
    SwitchOutputOn(3, false);
    OpenSurvey();
    const auto id = PointId();
    GUI::HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"did not acknowledge"));
    GUI::HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(PointId(), id);
}

TEST_F(SerialRecords, OtherInterfacesKeepTheirSwitchAndPort)
{
    On([] {
        WBL::ConfigTLKOutputModelC unit;
        ASSERT_TRUE(unit.LoadData());
        EXPECT_FALSE(unit.GetInterface());
        unit.SetInterface(true);
        unit.SetPort(1);
        EXPECT_TRUE(unit.SaveData());
        WBL::ConfigTLKOutputModelC again;
        EXPECT_TRUE(again.LoadData() && again.GetInterface());
        WPI::MeasConfigC config;
        config.Get();
        EXPECT_EQ(config.GetQTKMode(), MeasT::AM_Lock) << "a remote-control unit needs the lock";
    });
}
} // namespace
