#include "Appframe/Codes/Codes.h"
#include "Appframe/Data/DMPointEditController.h"
#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/DataManagementPointCtrl.h"
#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Data/PointTexts.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/SetupFit.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Test/TestInstrument.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointRank.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Screenkit/Application.h"
#include "Screenkit/Lines.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"
#include "Unitswap/Converter.h"

#include <filesystem>

namespace {
using namespace GUI;
using ABL::AppSystemInfoC;
using ABL::TransactionManagerC;
using P = SDI::PositionC;
constexpr auto Memory = AppSystemInfoC::DEV_Internal;

// Stands for the survey screen: F1 stores a point where the reflector is.
class SurveyC : public ControllerC {
public:
    SurveyC()
    {
        SetModel(new ABL::SurveyModelC);
        auto dialog = std::make_unique<StandardDialogC>();
        dialog->SetTitleStr(L"Survey screen");
        SetFunctionKey(F1, FKDef(L"ALL"));
        AddDialog(0, std::move(dialog), true);
    }
    void OnF1Pressed() override
    {
        auto* const model = GetModelAs<ABL::SurveyModelC>();
        EXPECT_EQ(model->GetSurveyModifier(), ABL::SurveyModelC::SM_SinglePoint);
        model->SetPointId(L"NEW");
        model->SetPosition(P(SDI::LOCAL_GRID, {7, 7, 7}));
        ABL::MeasResultsC results;
        results.SetModel(model);
        EXPECT_TRUE(results.Store());
        Close(EC_KEY_CONT);
    }
};

class DataScreens : public TestInstrumentC {
protected:
    void SetUp() override
    {
        std::filesystem::remove_all(AppSystemInfoC::GetDatabasePath(Memory, 0));
        TestInstrumentC::SetUp();
        On([this] {
            Create(L"Bridge");
            m_oJob = Create(L"Harbour");
            AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, m_oJob, Memory);
        });
    }

    static ODM::DbDatabaseInfoC Create(const StringC& name)
    {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, Memory);
        ODM::DbDatabaseInfoC job;
        job.SetJobName(name);
        connection.CreateDatabase(job);
        return job;
    }

    static ODM::DbTechnicalPointRefC Add(const StringC& id, long kind, double north, double east)
    {
        auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
        ODM::DbTechnicalPointRefC point;
        TransactionManagerC::RunWrite([&] {
            auto owner = ABL::DBCommonFunctionsC::GetAbstractPoint(id, job);
            if (owner.IsNull()) {
                owner = ODM::DbAbstractPointC::CreateAbstractPoint(job);
                owner->SetPointId(id);
            }
            point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(owner);
            P position(SDI::LOCAL_GRID, {north, east, 0});
            position.SetCoordinateClass(kind);
            point->SetPosition(position);
            return true;
        });
        return point;
    }

    static void ShowMeasurements(const StringC& id)
    {
        ABL::AverageHelperC average(id, AppSystemInfoC::GetMeasJobDatabase(false));
        average.UpdateAverage();
        auto* const model = new ABL::DMPointEditModelC;
        auto screen = std::make_unique<ABL::DMPointEditControllerC>(model);
        model->SetTechnicalPointRef(average.GetAveragePoint());
        model->SetFunctionalityMode(ABL::DFM_Average);
        AppMgntC::ShowController(std::move(screen));
    }

    void Rename(const ODM::DbTechnicalPointRefC& point, const StringC& id)
    {
        On([&] {
            auto* const model = new ABL::DMPointEditModelC;
            auto screen = std::make_unique<ABL::DMPointEditControllerC>(model);
            model->SetTechnicalPointRef(point);
            AppMgntC::ShowController(std::move(screen));
        });
        HostC::Type(id);
        HostC::Press({KEY_F1});
    }

    // A screen with one line, which gets the focus
    template <class LineT>
    LineT* Show(std::unique_ptr<LineT> line)
    {
        auto* const shown = line.get();
        On([&] {
            auto dialog = std::make_unique<StandardDialogC>();
            dialog->SetTitleStr(L"One line");
            AddLine(*dialog, std::move(line), 7);
            auto screen = std::make_unique<ControllerC>();
            screen->AddDialog(0, std::move(dialog), true);
            AppMgntC::ShowController(std::move(screen));
        });
        return shown;
    }

    void ShowData()
    {
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement); });
    }

    static ODM::DbTechnicalPointRefC Measure(const StringC& id, double north, double east)
    {
        const auto model = UTL::MakeRef<ABL::SurveyModelC>();
        ABL::MeasResultsC results;
        results.SetModel(model.Get());
        results.SetPointAveragingAllowed(true);
        model->SetPointId(id);
        model->SetPosition(P(SDI::LOCAL_GRID, {north, east, 0}));
        EXPECT_TRUE(results.Store());
        return results.GetTechPointRef();
    }

    // Of the first line of the job
    static double GetLengthOfLine()
    {
        double length = 0;
        TransactionManagerC::RunRead([&] {
            const auto line = ABL::ReadOutline(ABL::LineListIteratorC(nullptr).GetCurrentFeatureRef(),
                                               AppSystemInfoC::GetMeasJobDatabase(false));
            length = dynamic_cast<GMP::PolycurveC&>(*line).GetLength();
            return true;
        });
        return length;
    }

    static void AddCoordinateSystem(const StringC& name)
    {
        TransactionManagerC::RunWrite([&] {
            ODM::DbTransformationSetRefC set(
                ODM::DbTransformationSetC::CreateTransformationSet(AppSystemInfoC::GetCoordSysDatabase()));
            set->SetName(name);
            set->SetKind(ODM::DbTransformationSetC::TS_OneStep);
            return true;
        });
    }

    static double NorthOf(const StringC& id)
    {
        P position;
        ABL::DBCommonFunctionsC::GetPosition(ABL::DBCommonFunctionsC::GetMain(id, nullptr), position);
        return position.GetNorth();
    }

    ODM::DbDatabaseInfoC m_oJob;
};

TEST_F(DataScreens, APointLineTellsWhatTheUserChooses)
{
    On([] {
        Add(L"1", P::CC_Control, 10, 0);
        Add(L"2", P::CC_Control, 20, 0);
        Add(L"3", P::CC_Control, 30, 0);
    });
    std::unique_ptr<ABL::DataManagementPointCtrlC> made;
    On([&] { made = std::make_unique<ABL::DataManagementPointCtrlC>(nullptr); });
    auto* const line = Show(std::move(made));
    std::vector<unsigned long> heard;
    OBS::ObserverC observer([&](unsigned short event, unsigned long id) {
        if (event == NC_ON_SELECTION_CHANGED)
            heard.push_back(id);
    });
    On([&] {
        observer.Attach(line->GetSubject());
        EXPECT_EQ(line->GetSelectedPointStr(), L"1");
        EXPECT_TRUE(line->SelectedPoint(L"2", false));
        EXPECT_FALSE(line->SelectedPoint(L"9", false));
    });
    EXPECT_TRUE(Screen().Contains(L"2"));
    EXPECT_TRUE(heard.empty());

    HostC::Press({KEY_ENTER});
    EXPECT_EQ(Screen().title, L"Select Point");
    HostC::Press({KEY_DOWN, KEY_F1});
    EXPECT_EQ(Screen().title, L"One line");
    EXPECT_EQ(heard, std::vector{7ul});
    HostC::Press({KEY_ENTER, KEY_UP, KEY_ESC});
    On([&] {
        EXPECT_EQ(line->GetSelectedPointStr(), L"3");
        EXPECT_TRUE(line->IsPointValid());
        observer.Detach();
    });
}

// Whoever opens a measuring screen without a setup leaves a station at the origin.
TEST_F(DataScreens, APointLineProposesNoStationThatWasLeftIdle)
{
    On([] {
        Add(L"1", P::CC_Reference, 0, 0);
        Add(L"2", P::CC_Control, 20, 0);
        Add(L"3", P::CC_Control, 30, 0);
        Add(L"4", P::CC_Reference, 0, 0);
        ABL::DataManagementPointCtrlC line(nullptr);
        EXPECT_EQ(line.GetSelectedPointStr(), L"2");
        EXPECT_TRUE(line.Advance());
        EXPECT_FALSE(line.Advance());
        EXPECT_EQ(line.GetSelectedPointStr(), L"3");
        EXPECT_TRUE(line.SelectedPoint(L"1", false)) << "it can be chosen";
        line.MoveToEnd();
        EXPECT_EQ(line.GetSelectedPointStr(), L"3");
        line.Propose();
        EXPECT_EQ(line.GetSelectedPointStr(), L"2");
    });
}

TEST_F(DataScreens, ATypedIdIsThatPointOrNone)
{
    On([] {
        for (const auto* const id : {L"007", L"20", L"205", L"C", L"C7"})
            Add(id, P::CC_Control, 10, 0);
        TransactionManagerC::RunWrite([] {
            ABL::DBCommonFunctionsC::GetMain(L"C7", nullptr)->SetPosition(P());
            return true;
        });
    });
    ABL::DMSettingsC settings;
    settings.GetPointFilterSettings().SetNoNonePoints(true);
    std::unique_ptr<ABL::DataManagementPointCtrlC> made;
    On([&] { made = std::make_unique<ABL::DataManagementPointCtrlC>(nullptr, settings); });
    auto* const line = Show(std::move(made));
    std::vector<StringC> seen;
    OBS::ObserverC observer([&](unsigned short, unsigned long) { seen.push_back(line->GetSelectedPointStr()); });
    On([&] {
        observer.Attach(line->GetSubject());
        line->GetDialog()->SetFunctionKey(FunctionKeyI::F1, L"CALC",
                                          [&] { seen.push_back(L"CALC " + line->GetSelectedPointStr()); });
    });

    const struct {
        const wchar_t* typed;
        const wchar_t* refusal;
    } refused[]{{L"2051", L"There is no point 2051 in Harbour"},
                {L"2", L"There is no point 2 in Harbour"},
                {L"7", L"There is no point 7 in Harbour"},
                {L"ZZ", L"There is no point ZZ in Harbour"},
                {L"C7", L"Point C7 cannot be used here"}};
    for (const auto& [typed, refusal] : refused) {
        HostC::Type(typed);
        for (const unsigned short key : {KEY_F1, KEY_DOWN, KEY_ENTER}) {
            HostC::Press({key});
            EXPECT_EQ(Screen().message, refusal);
            EXPECT_TRUE(Screen().Contains(typed));
        }
        HostC::Press({KEY_ESC});
        EXPECT_EQ(Screen().title, L"One line");
        EXPECT_TRUE(Screen().Contains(L"007"));
    }
    EXPECT_TRUE(seen.empty());

    // Whoever follows the line knows of the point before the key uses it
    HostC::Type(L"c");
    HostC::Press({KEY_F1, KEY_RIGHT, KEY_F1});
    EXPECT_EQ(seen, (std::vector<StringC>{L"C", L"CALC C", L"007", L"CALC 007"}));
    On([&] { observer.Detach(); });
}

// They stay when the station is corrected that the application has measured from.
TEST_F(DataScreens, TypedCoordinatesAreNoLongerThoseOfAnApplication)
{
    ODM::DbTechnicalPointRefC point;
    const auto getSource = [&] {
        long source = 0;
        On([&] {
            TransactionManagerC::RunRead([&] {
                source = point->GetPosition().GetCoordinateSourcePos();
                return true;
            });
        });
        return source;
    };
    On([&] {
        point = Add(L"CD1", P::CC_Control, 10, 20);
        TransactionManagerC::RunWrite([&] {
            auto position = point->GetPosition();
            position.SetCoordinateSourcePos(P::CS_SetsOfAngles);
            point->SetPosition(position);
            return true;
        });
    });
    ShowData();
    HostC::Press({KEY_F3, KEY_F1});
    EXPECT_EQ(getSource(), P::CS_SetsOfAngles);
    HostC::Press({KEY_F3, KEY_DOWN, KEY_DOWN});
    HostC::Type(L"15");
    HostC::Press({KEY_F1});
    On([] { EXPECT_EQ(NorthOf(L"CD1"), 15); });
    EXPECT_EQ(getSource(), P::CS_None);
}

TEST_F(DataScreens, AnEditedPointFollowsItsCorrectionsAboveBesideWhatWasTyped)
{
    ODM::DbTechnicalPointRefC point;
    On([&] { point = Add(L"CD1", P::CC_Control, 10, 20); });
    const auto changeAbove = [&](const std::function<void()>& change) {
        On([] {
            AppMgntC::ShowController(std::make_unique<ABL::DataManagementControllerC>(), ApplicationC::FIRST_PROGRAM);
        });
        On([&] { TransactionManagerC::RunWrite([&] { return change(), true; }); });
        HostC::Press({KEY_ESC});
    };
    ShowData();
    HostC::Press({KEY_F3, KEY_DOWN, KEY_DOWN, KEY_DOWN});
    HostC::Type(L"7");
    HostC::Press({KEY_ENTER});
    changeAbove([&] {
        auto position = point->GetPosition();
        position.SetCoords({10, 25, 0});
        point->SetPosition(position);
        point->GetAbstractPoint()->SetPointId(L"CD2");
    });
    EXPECT_TRUE(Screen().Contains(L"CD2") && Screen().Contains(L"25.000 m") && Screen().Contains(L"7.000 m"));
    HostC::Press({KEY_F1});
    On([&] {
        TransactionManagerC::RunRead([&] {
            EXPECT_EQ(point->GetPosition().GetCoords(), P(SDI::LOCAL_GRID, {10, 25, 7}).GetCoords());
            EXPECT_EQ(point->GetAbstractPoint()->GetPointId(), L"CD2");
            return true;
        });
    });

    HostC::Press({KEY_F3});
    changeAbove([&] { point->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0); });
    EXPECT_TRUE(Screen().Contains(L"CD2 has been deleted meanwhile"));
    HostC::Press({KEY_F4});
    EXPECT_EQ(Screen().title, L"Data: Harbour");
}

// Two corners were measured as 11, and one of them again.
TEST_F(DataScreens, AnIdIsCorrectedForOneMeasurementOrForAllOfThem)
{
    std::vector<ODM::DbTechnicalPointRefC> corners;
    const auto expect = [this](const std::map<StringC, double>& places) {
        On([&] {
            for (const auto& [id, north] : places)
                EXPECT_EQ(NorthOf(id), north) << UTL::ToUtf8(id);
        });
    };
    On([&] { corners = {Measure(L"11", 10, 0), Measure(L"11", 30, 0)}; });
    Rename(corners[1], L"12");
    EXPECT_TRUE(Screen().Contains(L"11 is also the id of"));
    EXPECT_TRUE(Screen().Contains(L"20.000 m away"));
    HostC::SaveScreenshot("rename-all.png");
    HostC::Press({KEY_ESC});
    EXPECT_EQ(Screen().title, L"Edit Point");
    expect({{L"11", 20}});
    HostC::Press({KEY_F1, KEY_F4});
    expect({{L"11", 10}, {L"12", 30}});

    On([&] { corners.push_back(Measure(L"12", 32, 0)); });
    Rename(corners[2], L"13");
    HostC::Press({KEY_F2});
    expect({{L"12", 0}, {L"13", 31}});

    // The mean is that of all
    ODM::DbTechnicalPointRefC mean;
    On([&] { mean = ABL::DBCommonFunctionsC::GetMain(L"13", nullptr); });
    Rename(mean, L"14");
    expect({{L"11", 10}, {L"13", 0}, {L"14", 31}});
}

TEST_F(DataScreens, AStationThatNobodyHasSetUpKeepsItsIdWhenACornerOfThatIdIsCorrected)
{
    ODM::DbTechnicalPointRefC corner;
    On([&] {
        Add(L"1", P::CC_Reference, 0, 0);
        corner = Measure(L"1", 10, 0);
    });
    Rename(corner, L"101");
    On([] {
        EXPECT_EQ(NorthOf(L"1"), 0);
        EXPECT_EQ(NorthOf(L"101"), 10);
    });
}

TEST_F(DataScreens, APointCanBeMeasuredWhereItIsChosen)
{
    const ABL::ControllerFactoryC<SurveyC, CTR::Survey> factory;
    On([] { Add(L"1", P::CC_Control, 10, 0); });
    ABL::DataManagementPointCtrlC* line = nullptr;
    On([&] {
        auto dialog = std::make_unique<StandardDialogC>();
        AddLine(*dialog, {.id = 1, .label = L"Other"});
        auto made = std::make_unique<ABL::DataManagementPointCtrlC>(nullptr);
        line = made.get();
        AddLine(*dialog, std::move(made), 2);
        dialog->SetFunctionKey(FunctionKeyI::F5, FKDef(L"OWN"));
        line->SurveyOnF5(dialog.get(), ABL::SurveyModelC::SM_SinglePoint, true);
        auto screen = std::make_unique<ControllerC>();
        screen->AddDialog(0, std::move(dialog), true);
        AppMgntC::ShowController(std::move(screen));
    });
    EXPECT_EQ(Screen().keys[FunctionKeyI::F5], L"OWN");
    HostC::Press({KEY_DOWN});
    EXPECT_EQ(Screen().keys[FunctionKeyI::F5], L"SURVY");
    HostC::Press({KEY_F5});
    EXPECT_EQ(Screen().title, L"Survey screen");
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"NEW"));
    On([&] { EXPECT_EQ(line->GetSelectedPointStr(), L"NEW"); });
    HostC::Press({KEY_UP});
    EXPECT_EQ(Screen().keys[FunctionKeyI::F5], L"OWN");
}

TEST_F(DataScreens, AJobLineChoosesAndMakesJobs)
{
    std::unique_ptr<ComboLineCtrlC> made;
    On([&] {
        made = std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_ComboBoxDyn);
        made->SetInputCtrl(std::make_unique<ABL::JobComboBoxC>(), ComboLineCtrlC::IC_ComboBoxDyn);
    });
    auto* const line = Show(std::move(made));
    EXPECT_TRUE(Screen().Contains(L"Harbour"));
    HostC::Press({KEY_LEFT});
    EXPECT_TRUE(Screen().Contains(L"Bridge"));
    On([&] {
        auto& box = dynamic_cast<ABL::JobComboBoxC&>(*line->GetInputCtrl());
        EXPECT_TRUE(box.ValidateActivate() && box.Activate());
        EXPECT_EQ(AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(), L"Bridge");
    });

    // A look at the other device changes nothing.
    HostC::Press({KEY_ENTER, KEY_F6});
    EXPECT_EQ(Screen().title, L"Jobs (CF Card)");
    HostC::Press({KEY_ESC});
    EXPECT_TRUE(Screen().Contains(L"Bridge"));

    // A name that is taken is refused, another one becomes the choice.
    HostC::Press({KEY_ENTER, KEY_F2});
    EXPECT_EQ(Screen().title, L"New Job");
    HostC::Type(L"harbour");
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().modal);
    HostC::Press({KEY_F4});
    HostC::Type(L"Tunnel");
    HostC::Press({KEY_F1, KEY_F1});
    EXPECT_EQ(Screen().title, L"One line");
    EXPECT_TRUE(Screen().Contains(L"Tunnel"));

    // The measurement job can be renamed.
    HostC::Press({KEY_ENTER, KEY_UP, KEY_UP, KEY_UP, KEY_F3});
    HostC::Type(L"Arch");
    HostC::Press({KEY_F1, KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Arch"));
    On([] { EXPECT_EQ(AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(), L"Arch"); });

    // The measurement job cannot be deleted, others can.
    HostC::Press({KEY_ENTER, KEY_UP, KEY_UP, KEY_UP, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"in use"));
    HostC::Press({KEY_F4, KEY_DOWN, KEY_F4, KEY_F6, KEY_ESC});
    On([] {
        EXPECT_TRUE(ABL::JobHelperC::DoesExist(L"Arch", Memory));
        EXPECT_FALSE(ABL::JobHelperC::DoesExist(L"Harbour", Memory));
    });
}

TEST_F(DataScreens, OfTerrainModelsNoneCanBeChosen)
{
    std::unique_ptr<ComboLineCtrlC> made;
    On([&] {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, Memory);
        ODM::DbDatabaseInfoC ground;
        ground.SetJobName(L"Ground");
        ground.SetSubKind(7);
        connection.CreateDatabase(ground);
        EXPECT_TRUE(AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_DTMJob, ground, Memory));
        made = std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_ComboBoxDyn);
        made->SetInputCtrl(std::make_unique<ABL::DTMJobComboBoxC>(), ComboLineCtrlC::IC_ComboBoxDyn);
    });
    auto* const line = Show(std::move(made));
    EXPECT_TRUE(Screen().Contains(L"Ground"));
    HostC::Press({KEY_LEFT});
    EXPECT_TRUE(Screen().Contains(L"<None>"));
    On([&] {
        auto& box = dynamic_cast<ABL::DTMJobComboBoxC&>(*line->GetInputCtrl());
        EXPECT_TRUE(box.ValidateActivate() && box.Activate());
        EXPECT_EQ(AppSystemInfoC::GetDTMJobDatabase(false), nullptr);
        AppSystemInfoC::Release(true);
        EXPECT_EQ(AppSystemInfoC::GetDTMJobDbInfo(), nullptr) << "also the next time";
    });
}

TEST_F(DataScreens, ANewJobTakesTheCoordinateSystemInForce)
{
    On([] {
        auto* const systems = AppSystemInfoC::GetCoordSysDatabase();
        TransactionManagerC::RunWrite([systems] {
            for (auto former : ODM::DbTransformationSetExtentC(systems).SetupIterator())
                former.DeleteObject();
            ODM::DbTransformationSetRefC set(ODM::DbTransformationSetC::CreateTransformationSet(systems));
            set->SetName(L"Zone 3");
            set->SetKind(ODM::DbTransformationSetC::TS_OneStep);
            return AppSystemInfoC::SetCurrentTransformationSet(*set, false);
        });
        AppMgntC::ShowController(std::make_unique<ABL::JobManagementControllerC>(Memory, 0, false));
    });
    HostC::Press({KEY_F2});
    HostC::Type(L"Tunnel");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().message, L"Coord System: Zone 3");
    HostC::Press({KEY_F1});
    On([] {
        EXPECT_EQ(AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(), L"Tunnel");
        TransactionManagerC::RunRead([] {
            const ODM::DbTransformationSetExtentC sets(AppSystemInfoC::GetMeasJobDatabase(false));
            EXPECT_EQ(sets.GetCount(), 1u);
            EXPECT_EQ(sets.SetupIterator().GetElement()->GetName(), L"Zone 3");
            return true;
        });
    });
}

TEST_F(DataScreens, AnExistingPointIsReplacedOnlyWhenTheUserAgrees)
{
    On([] {
        Add(L"1", P::CC_Control, 10, 0);
        auto screen = std::make_unique<ABL::DMPointNewControllerC>();
        ODM::DbAbstractPointC point;
        point.SetPointId(L"1");
        screen->GetModel()->SetAbstractPoint(point);
        screen->GetModel()->SetPosForNew(P(SDI::LOCAL_GRID, {55, 5, 0}));
        screen->GetModel()->SetAllowOverwritting(true);
        AppMgntC::ShowController(std::move(screen));
    });
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Point 1 exists already. Replace it?"));
    HostC::Press({KEY_F4});
    EXPECT_EQ(Screen().title, L"New Point");
    On([] { EXPECT_EQ(NorthOf(L"1"), 10); });
    HostC::Press({KEY_F1, KEY_F6});
    EXPECT_NE(Screen().title, L"New Point");
    On([] {
        EXPECT_EQ(NorthOf(L"1"), 55);
        EXPECT_EQ(ABL::PointListIteratorC(nullptr).GetItemCount(), 1u);
    });
}

TEST_F(DataScreens, CoordLeadsToTheFirstCoordinate)
{
    On([] { AppMgntC::ShowController(std::make_unique<ABL::DMPointNewControllerC>()); });
    HostC::Press({KEY_DOWN, KEY_F2});
    HostC::Type(L"47.3");
    HostC::Press({KEY_ENTER});
    EXPECT_TRUE(Screen().Contains(L"47°30'00.00000\""));
    HostC::Press({KEY_F2, KEY_F2});
    HostC::Type(L"12");
    HostC::Press({KEY_ENTER, KEY_DOWN});
    HostC::Type(L"34");
    HostC::Press({KEY_ENTER, KEY_DOWN});
    HostC::Type(L"56");
    HostC::Press({KEY_ENTER});
    for (const auto* const typed : {L"12.000 m", L"34.000 m", L"56.000 m"})
        EXPECT_TRUE(Screen().Contains(typed)) << UTL::ToUtf8(typed);
}

TEST_F(DataScreens, CoordSaysWhenThereIsNoCoordinateSystemToConvertWith)
{
    On([] { Add(L"CP1", P::CC_Control, 10, 20); });
    ShowData();
    for (const auto& [key, title] : {std::pair(KEY_F3, L"Edit Point"), {KEY_F2, L"New Point"}}) {
        HostC::Press({key, KEY_DOWN});
        EXPECT_EQ(Screen().title, title);
        HostC::Type(L"25");
        HostC::Press({KEY_ENTER, KEY_DOWN});
        HostC::Type(L"15");
        HostC::Press({KEY_F2});
        EXPECT_TRUE(Screen().Contains(L"cannot be converted"));
        HostC::Press({KEY_ENTER});
        EXPECT_TRUE(Screen().Contains(L"25.000 m") && Screen().Contains(L"15.000 m"));
        HostC::Press({KEY_ESC, KEY_F6});
    }
}

TEST_F(DataScreens, AWholeFilteredListCanBeTaken)
{
    std::vector<StringC> taken;
    On([&] {
        Add(L"1", P::CC_Control, 1, 1);
        Add(L"2", P::CC_Measured, 2, 2);
        Add(L"3", P::CC_Control, 3, 3);
        ABL::DMSettingsC settings;
        settings.SetFunctionalityMode(ABL::DFM_SelectList);
        settings.GetPointFilterSettings().SetCoordinateClass(ODM::CCF_Control);
        class TakerC : public ABL::DataManagementControllerC {
        public:
            TakerC(const ABL::DMSettingsC& settings, std::vector<StringC>& taken)
                : DataManagementControllerC(nullptr, nullptr, nullptr, nullptr, settings), m_oTaken(taken)
            {}
            void OnControllerClosed(long code) override
            {
                auto& points = *GetModel()->GetPointListIterator();
                points.Reset(false);
                for (bool more = code == EC_KEY_CONT && !points.IsEmpty(); more; more = points.Advance())
                    m_oTaken.push_back(points.GetElementStr());
            }

        private:
            std::vector<StringC>& m_oTaken;
        };
        AppMgntC::ShowController(std::make_unique<TakerC>(settings, taken));
    });
    EXPECT_EQ(Screen().message, L"CONT takes all points of the list.");
    HostC::Press({KEY_F1});
    EXPECT_EQ(taken, (std::vector<StringC>{L"1", L"3"}));
}

TEST_F(DataScreens, AFilterCanBeTakenBack)
{
    On([] {
        Add(L"PILLAR", P::CC_Control, 1, 1);
        Add(L"KERB", P::CC_Measured, 2, 2);
        AppMgntC::ShowController(std::make_unique<ABL::DataManagementControllerC>());
    });
    const auto choose = [](const StringC& filter) {
        HostC::Press({KEY_SHIFT, KEY_F5, KEY_DOWN});
        HostC::Type(filter);
        HostC::Press({KEY_F1});
    };
    choose(L"Cla");
    EXPECT_TRUE(Screen().Contains(L"PILLAR"));
    EXPECT_FALSE(Screen().Contains(L"KERB"));
    EXPECT_TRUE(Screen().Contains(L"Points (1 filtered)"));
    choose(L"All");
    EXPECT_TRUE(Screen().Contains(L"KERB"));
}

// A field of three corners gets back its measured shape when a wrong one is taken out.
TEST_F(DataScreens, AnAreaIsEditedInTheData)
{
    On([] {
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartArea);
        const auto model = UTL::MakeRef<ABL::SurveyModelC>();
        ABL::MeasResultsC results;
        results.SetModel(model.Get());
        const double corners[][2] = {{0, 0}, {0, 100}, {500, 500}, {100, 100}, {100, 0}};
        for (int i = 0; i < 5; ++i) {
            model->SetPointId(std::to_wstring(i + 1));
            model->SetPosition(P(SDI::LOCAL_GRID, {corners[i][0], corners[i][1], 0}));
            EXPECT_TRUE(results.Store());
        }
        AppMgntC::ShowController(std::make_unique<ABL::DataManagementControllerC>(nullptr, nullptr, nullptr, nullptr,
                                                                                  ABL::DMSettingsC(), true));
    });
    HostC::Press({KEY_F6});
    if (const char* const folder = std::getenv("PICTURES"))
        HostC::SaveScreenshot(folder + std::string("/areas.png"));
    HostC::Press({KEY_F3, KEY_DOWN, KEY_DOWN, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"10000.00 m²"));
    if (const char* const folder = std::getenv("PICTURES"))
        HostC::SaveScreenshot(folder + std::string("/area.png"));
    HostC::Press({KEY_F1, KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"10000.00 m²"));
    EXPECT_FALSE(Screen().Contains(L"500.000"));
}

// Corner 3 lies at N 60 E 40. A lamp was measured as 3 as well, before a wrong corner was taken out of the area.
TEST_F(DataScreens, AnEditedAreaKeepsItsOwnCornerWhenTwoPointsOfOneIdAreParted)
{
    ODM::DbTechnicalPointRefC lamp;
    On([&] {
        TransactionManagerC::RunWrite([] {
            AppSystemInfoC::GetMeasJobDatabase(false)->GetJobObject()->SetAveragingMode(ODM::DbJobC::AV_Off);
            return true;
        });
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartArea);
        Measure(L"1", 0, 0);
        Measure(L"2", 0, 40);
        Measure(L"WRONG", 30, 90);
        Measure(L"3", 60, 40);
        Measure(L"4", 60, 0);
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::CloseArea);
        lamp = Measure(L"3", 60, 80);
    });
    ShowData();
    HostC::Press({KEY_F6, KEY_F3, KEY_DOWN, KEY_DOWN, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"3600.00 m²"));
    HostC::Press({KEY_F1});
    Rename(lamp, L"LAMP");
    HostC::Press({KEY_F4});
    ShowData();
    HostC::Press({KEY_F6, KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"2400.00 m²"));
}

TEST_F(DataScreens, ANewPointTakesItsCodeFromTheCodeList)
{
    On([] {
        auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
        TransactionManagerC::RunWrite([job] {
            for (const auto* const id : {L"POLE", L"TREE"}) {
                ODM::DbCodeDescriptorRefC code(ODM::DbCodeDescriptorC::CreateCodeDescriptor(job));
                code->SetCodeId(id);
                code->SetDescription(L"From the code list");
                code->SetIntendedUse(ODM::DbCodeDescriptorC::IU_PointCode);
                ODM::DbCodeAttributeDescriptorRefC attribute(
                    ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job));
                attribute->SetCodeDescriptor(code);
                attribute->SetAttrDescrName(StringC(id) + L" height");
                attribute->SetMandatory(true);
            }
            return true;
        });
        auto screen = std::make_unique<ABL::DMPointNewControllerC>();
        screen->GetModel()->SetPosForNew(P(SDI::LOCAL_GRID, {55, 5, 0}));
        AppMgntC::ShowController(std::move(screen));
    });
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"<None>"));
    HostC::Type(L"TREES");
    HostC::Press({KEY_ENTER});
    EXPECT_EQ(Screen().message, L"There is no code TREES");
    HostC::Press({KEY_ESC});
    HostC::Type(L"TREE");
    HostC::Press({KEY_ENTER});
    EXPECT_TRUE(Screen().Contains(L"TREE height"));
    if (const char* const folder = std::getenv("PICTURES"))
        HostC::SaveScreenshot(folder + std::string("/code.png"));

    // The attribute must be there.
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"New Point");
    HostC::Type(L"12");
    HostC::Press({KEY_F1});
    EXPECT_NE(Screen().title, L"New Point");
    On([] {
        const auto point = ABL::PointListIteratorC(nullptr).GetCurrentPointRef();
        TransactionManagerC::RunRead([&] {
            const auto code = ABL::CodesStoreC::GetCodeInstance(point);
            EXPECT_EQ(code->GetDescriptor()->GetCodeId(), L"TREE");
            EXPECT_EQ(ABL::CodesStoreC::GetAttributeValues(code), std::vector<StringC>{L"12"});
            return true;
        });
    });
}

TEST_F(DataScreens, ABadMeasurementIsTakenOutOfTheMean)
{
    On([] {
        Add(L"1", P::CC_Measured, 10, 0);
        Add(L"1", P::CC_Measured, 12, 0);
        Add(L"1", P::CC_Measured, 26, 0);
        ShowMeasurements(L"1");
        EXPECT_EQ(NorthOf(L"1"), 16);
    });
    EXPECT_TRUE(Screen().Contains(L"10.000"));
    HostC::Press({KEY_DOWN, KEY_DOWN, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"15.000"));
    On([] { EXPECT_EQ(NorthOf(L"1"), 16); });
    HostC::Press({KEY_F1});
    On([] { EXPECT_EQ(NorthOf(L"1"), 11); });
}

TEST_F(DataScreens, MeasurementsInGridAndInWgs84AreNotCompared)
{
    On([] {
        Add(L"1", P::CC_Measured, 10, 20);
        const auto byAntenna = Add(L"1", P::CC_Measured, 0, 0);
        TransactionManagerC::RunWrite([&] {
            P position(SDI::WGS84_GEODETIC, {0.8, 0.2, 450});
            position.SetCoordinateClass(P::CC_Measured);
            byAntenna->SetPosition(position);
            return true;
        });
        ShowMeasurements(L"1");
    });
    EXPECT_TRUE(Screen().Contains(L"-----"));
    EXPECT_TRUE(Screen().Contains(L"0.000"));
    HostC::Press({KEY_DOWN, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"-----"));
}

TEST_F(DataScreens, OfTwoMeasurementsTheOneInUseCounts)
{
    On([] {
        Measure(L"1", 10, 0);
        Measure(L"1", 11, 0);
    });
    ShowData();
    HostC::Press({KEY_F3, KEY_F6, KEY_F6, KEY_DOWN, KEY_F4, KEY_UP, KEY_F4});
    EXPECT_EQ(Screen().message, L"The mean needs at least one measurement.");
    HostC::Press({KEY_ESC});
    EXPECT_TRUE(Screen().Contains(L"has not been stored"));
    HostC::Press({KEY_F4, KEY_F1});
    On([] { EXPECT_EQ(NorthOf(L"1"), 10); });

    HostC::Press({KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"Delete point 1 (MEAS ")) << "and when it was measured";
    HostC::Press({KEY_F4});
}

TEST_F(DataScreens, ALineFollowsAPointThatIsCorrected)
{
    On([] {
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartLine);
        for (const int north : {0, 10}) {
            const auto point = Add(std::to_wstring(north), P::CC_Control, north, 0);
            TransactionManagerC::RunWrite([&] {
                return ABL::MeasResultsC::AddPointToOpenLines(point, AppSystemInfoC::GetMeasJobDatabase(false), false);
            });
        }
    });
    ShowData();
    HostC::Press({KEY_F3, KEY_DOWN});
    HostC::Type(L"24");
    HostC::Press({KEY_F1});
    On([] { EXPECT_DOUBLE_EQ(GetLengthOfLine(), 26); });
}

TEST_F(DataScreens, AfterAnEditASearchBeginsAnew)
{
    On([] {
        Add(L"A", P::CC_Control, 1, 0);
        Add(L"B", P::CC_Control, 2, 0);
    });
    ShowData();
    HostC::Type(L"b");
    HostC::Press({KEY_F3, KEY_ESC});
    HostC::Type(L"a");
    HostC::Press({KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"1.000 m"));
}

TEST_F(DataScreens, AClosedLineTakesNoMorePoints)
{
    const auto pointsOfLine = [] {
        ABL::DMPointFilterSettingC filter;
        filter.SetPointFilter(filter.PF_IndividualLine);
        filter.SetIndivLine(ABL::LineListIteratorC(nullptr).GetElementStr());
        return ABL::PointListIteratorC(nullptr, filter).GetItemCount();
    };
    On([] {
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartLine);
        Measure(L"1", 0, 0);
        Measure(L"2", 10, 0);
    });
    ShowData();
    HostC::Press({KEY_F6, KEY_F2});
    EXPECT_EQ(Screen().keys[FunctionKeyI::F2], L"OPEN");
    On([&] {
        Measure(L"3", 20, 0);
        EXPECT_EQ(pointsOfLine(), 2u);
    });
    HostC::Press({KEY_F2});
    On([&] {
        Measure(L"4", 30, 0);
        EXPECT_EQ(pointsOfLine(), 3u);
    });
}

TEST_F(DataScreens, TheMapFollowsTheFilterOfTheList)
{
    On([] {
        Add(L"KERB", P::CC_Control, 0, 0);
        Add(L"POLE", P::CC_Control, 10, 10);
        Add(L"TREE", P::CC_Control, 20, 0);
    });
    ShowData();
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"TREE"));
    HostC::Press({KEY_F6, KEY_SHIFT, KEY_F5, KEY_DOWN});
    HostC::Type(L"ID");
    HostC::Press({KEY_DOWN});
    HostC::Type(L"K*");
    HostC::Press({KEY_F1, KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"KERB"));
    EXPECT_FALSE(Screen().Contains(L"TREE"));

    HostC::Press({KEY_F6, KEY_SHIFT, KEY_F5, KEY_DOWN, KEY_DOWN});
    HostC::Type(L"T*");
    HostC::Press({KEY_F1, KEY_F6});
    EXPECT_FALSE(Screen().Contains(L"KERB"));
    EXPECT_TRUE(Screen().Contains(L"TREE"));
}

TEST_F(DataScreens, TheCoordinateSystemBelongsToItsJob)
{
    const auto inForce = [] {
        const auto* const set = AppSystemInfoC::GetCurrentTransformationSet();
        EXPECT_EQ(set != nullptr, CVT::GetActiveTransformationSet() != nullptr);
        return set ? set->GetName() : StringC();
    };
    const auto showList = [this] {
        On([] { AppMgntC::ShowController(ABL::ControllerFactoryContainerC::CreateController(CTR::CoordSystems)); });
    };
    On([] { AddCoordinateSystem(L"Quarry"); });
    showList();
    HostC::Type(L"Q");
    HostC::Press({KEY_F1});
    On([&] {
        EXPECT_EQ(inForce(), L"Quarry");
        AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, Create(L"Tunnel"), Memory);
        EXPECT_EQ(inForce(), L"");
        AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, m_oJob, Memory);
        EXPECT_EQ(inForce(), L"Quarry");
    });

    showList();
    HostC::Press({KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"is in use"));
    HostC::Press({KEY_F4});
    HostC::Type(L"<");
    HostC::Press({KEY_F1});
    On([&] { EXPECT_EQ(inForce(), L""); });

    showList();
    HostC::Type(L"Q");
    HostC::Press({KEY_F4, KEY_F6, KEY_ESC});
    showList();
    EXPECT_FALSE(Screen().Contains(L"Quarry"));
}

TEST_F(DataScreens, ACodeOfAnotherJobIsStoredByItsName)
{
    On([] {
        const auto model = UTL::MakeRef<ABL::SurveyModelC>();
        constexpr auto Use = ODM::DbCodeDescriptorC::IU_PointCode;
        model->SetCodeValue(L"TREE", Use);
        model->SetCodeDescriptorRef(ABL::DBCommonFunctionsC::GetCode(L"TREE", Use, true, nullptr, true));
        AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, Create(L"Tunnel"), Memory);

        ABL::MeasResultsC results;
        results.SetModel(model.Get());
        model->SetPointId(L"1");
        ASSERT_TRUE(results.Store());
        EXPECT_TRUE(
            TransactionManagerC::RunRead([&] { return ABL::GetCodeText(results.GetTechPointRef()) == L"TREE"; }));
    });
}
TEST_F(DataScreens, ALineRunsThroughTheMeanOfItsPoints)
{
    const auto use = [](const ODM::DbTechnicalPointRefC& point, bool isUsed) {
        TransactionManagerC::RunWrite([&] {
            ODM::SetUsed(*point, isUsed);
            ABL::AverageHelperC::WriteAverages(L"2", AppSystemInfoC::GetMeasJobDatabase(false));
            return true;
        });
    };
    const auto setMode = [](long mode) {
        TransactionManagerC::RunWrite([&] {
            auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
            job->GetJobObject()->SetAveragingMode(mode);
            ABL::AverageHelperC::WriteAverages(job);
            return true;
        });
    };
    On([&] {
        setMode(ODM::DbJobC::AV_Average);
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartLine);
        Measure(L"1", 0, 0);
        const auto first = Measure(L"2", 0, 100);
        const auto second = Measure(L"2", 0, 101);
        use(second, true);
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 100.5);
        use(first, false);
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 101);
        use(first, true);
        use(second, false);
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 100);
        setMode(ODM::DbJobC::AV_Off);
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 100) << "left out stays left out";
        setMode(ODM::DbJobC::AV_Average);
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 100);
        use(second, true);
        setMode(ODM::DbJobC::AV_Off);
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 101) << "the newest counts";
    });
}

TEST_F(DataScreens, ACornerGoesWithItsPointAfterAQuestion)
{
    StringC line;
    On([&] {
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartLine);
        Measure(L"1", 0, 0);
        Measure(L"2", 30, 40);
        Measure(L"3", 0, 80);
        Measure(L"4", 0, 100);
        line = ABL::LineListIteratorC(nullptr).GetElementStr();
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 120);
    });
    ShowData();
    HostC::Press({KEY_DOWN, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"Delete point 2, also as a corner of " + line + L"?"));
    HostC::Press({KEY_F4});
    On([&] { EXPECT_DOUBLE_EQ(GetLengthOfLine(), 120); });
    HostC::Press({KEY_F4, KEY_F6});
    On([&] {
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 100);

        // Another position of the id takes the corner over, and so does one that replaces it.
        Add(L"4", P::CC_Control, 0, 110);
    });
    ShowData();
    HostC::Press({KEY_DOWN, KEY_DOWN, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"Delete point 4 (MEAS)?"));
    HostC::Press({KEY_F6});
    On([&] {
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 110);
        TransactionManagerC::RunWrite([] {
            P position(SDI::LOCAL_GRID, {0, 125, 0});
            position.SetCoordinateClass(P::CC_Control);
            return !ABL::WriteNewPoint(AppSystemInfoC::GetMeasJobDatabase(false), L"4", position).IsNull();
        });
        EXPECT_DOUBLE_EQ(GetLengthOfLine(), 125);
    });
}

// Half a circle with radius 10 from a drawing, and the kerb that was measured on from its end at E 20
TEST_F(DataScreens, ACornerGoesWithItsPointAlsoBehindAnArc)
{
    constexpr double ARC = 31.4159;
    On([&] {
        TransactionManagerC::RunWrite([] {
            GMP::CircularArcC arc;
            EXPECT_EQ(arc.Create({0, 0}, {20, 0}, {10, 0}, true, 0.001), 0);
            const auto line = GMP::MakeRef<GMP::Polyline2DC>();
            line->AddSegment(arc);
            auto* const feature = ODM::DbFeatureC::CreateFeature(AppSystemInfoC::GetMeasJobDatabase(false));
            feature->SetFeatureId(L"Kerb");
            feature->SetGeometry(line);
            return true;
        });
        ABL::LinesAreasManagerC::Instance()->Continue(ABL::LineListIteratorC(nullptr).GetCurrentFeatureRef());
        Measure(L"1", 40, 20);
        Measure(L"2", 40, 50);
        Measure(L"3", 0, 50);
        EXPECT_NEAR(GetLengthOfLine(), ARC + 110, 0.0001);
    });
    const std::pair<const wchar_t*, double> steps[] = {{L"2", 90}, {L"1", 30}, {L"3", 0}};
    for (const auto& [id, straight] : steps) {
        ShowData();
        HostC::Type(id);
        HostC::Press({KEY_F4});
        EXPECT_TRUE(Screen().Contains(L"Delete point " + StringC(id) + L", also as a corner of Kerb?"));
        HostC::Press({KEY_F6});
        On([&] { EXPECT_NEAR(GetLengthOfLine(), ARC + straight, 0.0001); });
    }
}

TEST_F(DataScreens, TypedCoordinatesLeaveThePointItsCode)
{
    const auto codeOf = [](const StringC& id) {
        StringC code;
        TransactionManagerC::RunRead([&] {
            const auto instance = ABL::CodesStoreC::GetCodeInstance(ABL::DBCommonFunctionsC::GetMain(id, nullptr));
            code = instance.IsNull() ? L"" : instance->GetDescriptor()->GetCodeId();
            return true;
        });
        return code;
    };
    const auto type = [this](const StringC& lastCode) {
        On([&] {
            auto screen = std::make_unique<ABL::DMPointNewControllerC>();
            ODM::DbAbstractPointC point;
            point.SetPointId(L"1");
            screen->GetModel()->SetAbstractPoint(point);
            screen->GetModel()->SetPosForNew(P(SDI::LOCAL_GRID, {55, 5, 0}));
            screen->GetModel()->SetAllowOverwritting(true);
            screen->GetModel()->SetDefaultCode(lastCode);
            AppMgntC::ShowController(std::move(screen));
        });
    };
    On([] {
        const auto point = Add(L"1", P::CC_Measured, 10, 0);
        TransactionManagerC::RunWrite([&] {
            constexpr auto Use = ODM::DbCodeDescriptorC::IU_PointCode;
            return ABL::CodesStoreC(point).Store(ABL::DBCommonFunctionsC::GetCode(L"TREE", Use, true, nullptr, false));
        });
    });
    for (const auto* const lastCode : {L"", L"POLE"}) {
        type(lastCode);
        HostC::Press({KEY_F1});
        if (Screen().modal)
            HostC::Press({KEY_F6}); // the first typed point is replaced
        On([&] {
            EXPECT_EQ(NorthOf(L"1"), 55);
            EXPECT_EQ(codeOf(L"1"), L"TREE");
        });
    }
    type(L"");
    HostC::Press({KEY_F6});
    HostC::Type(L"WELL");
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Point 1 has the code TREE. Replace it?"));
    HostC::Press({KEY_F6, KEY_F6});
    On([&] { EXPECT_EQ(codeOf(L"1"), L"WELL"); });
}

TEST_F(DataScreens, WithoutAveragingThereIsNoMean)
{
    const auto setMode = [](long mode) {
        HostC::Press({KEY_F3, KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_DOWN});
        for (long i = 0; i < mode; ++i)
            HostC::Press({KEY_RIGHT});
        HostC::Press({KEY_F1});
    };
    On([] {
        Measure(L"1", 10, 0);
        Measure(L"1", 10.02, 0);
        EXPECT_DOUBLE_EQ(NorthOf(L"1"), 10.01);
        AppMgntC::ShowController(std::make_unique<ABL::JobManagementControllerC>(Memory, 0, false));
    });
    setMode(2);
    On([] {
        EXPECT_DOUBLE_EQ(NorthOf(L"1"), 10.02);
        Measure(L"1", 10.06, 0);
        EXPECT_DOUBLE_EQ(NorthOf(L"1"), 10.06);
    });
    setMode(1);
    On([] { EXPECT_NEAR(NorthOf(L"1"), 10.0266667, 1e-6); });
}

TEST_F(DataScreens, AMeanStaysAsLongAsItsMeasurements)
{
    On([] {
        Measure(L"1", 10, 0);
        Measure(L"1", 10.02, 0);
    });
    ShowData();
    HostC::Press({KEY_DOWN, KEY_DOWN, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"1 (AVGE) follows from the measurements"));
    HostC::Press({KEY_F4, KEY_UP, KEY_F4, KEY_F6});
    EXPECT_FALSE(Screen().Contains(L"AVGE"));
    On([] { EXPECT_DOUBLE_EQ(NorthOf(L"1"), 10); });
}

TEST_F(DataScreens, TheExactIdGoesBeforeOneThatDiffersInCase)
{
    On([] {
        Add(L"P1", P::CC_Control, 1, 0);
        Add(L"p1", P::CC_Control, 2, 0);
        Add(L"P2", P::CC_Control, 3, 0);
        ABL::PointListIteratorC points(nullptr);
        for (const auto& [typed, north] : std::map<StringC, double>{{L"p1", 2}, {L"P1", 1}, {L"p2", 3}}) {
            for (const bool nearest : {true, false}) {
                EXPECT_TRUE(points.Search(typed, nearest));
                P position;
                EXPECT_TRUE(ABL::DBCommonFunctionsC::GetPosition(points.GetCurrentPointRef(), position));
                EXPECT_EQ(position.GetNorth(), north) << UTL::ToUtf8(typed);
            }
        }
    });
}

TEST_F(DataScreens, ThePointsOfASetupAreMovedAndDeletedOnlyAfterAQuestion)
{
    On([] {
        const auto station = Add(L"S", P::CC_Reference, 0, 0);
        const auto backsight = Add(L"B", P::CC_Control, 100, 0);
        TransactionManagerC::RunWrite([&] {
            const ODM::DbWMXInstrumentSetupRefC setup(
                ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(AppSystemInfoC::GetMeasJobDatabase(false)));
            setup->SetStationTechPoint(station);
            SDI::WMXSetupDataC data;
            data.SetSetupMethod(SDI::WMXSetupDataC::SM_SetAzimuth);
            setup->SetWMXSetupData(data);
            backsight->ModifyStatus(ODM::DbTechnicalPointC::TPS_SetupPoint, 0);
            return true;
        });
    });
    ShowData();
    HostC::Press({KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"A station setup uses point B."));
    HostC::Press({KEY_F4, KEY_F3, KEY_DOWN});
    HostC::Type(L"24");
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"A station setup uses point B and"));
    HostC::Press({KEY_F4, KEY_ESC, KEY_F6});
    On([] {
        auto screen = std::make_unique<ABL::DMPointNewControllerC>();
        ODM::DbAbstractPointC point;
        point.SetPointId(L"S");
        screen->GetModel()->SetAbstractPoint(point);
        screen->GetModel()->SetPosForNew(P(SDI::LOCAL_GRID, {55, 5, 0}));
        AppMgntC::ShowController(std::move(screen));
    });
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"The setup of S does not fit the coordinates"));
    EXPECT_TRUE(Screen().Contains(L"55.227 m"));
    const auto getStation = [] {
        const auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
        return ODM::DbWMXInstrumentSetupExtentC(job).SetupIterator().GetElement()->GetStationTechPoint()->GetPosition();
    };
    On([&] {
        TransactionManagerC::RunRead([&] {
            EXPECT_EQ(getStation().GetNorth(), 0);
            return true;
        });
    });
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"What was measured from S fits again"));
    On([&] {
        TransactionManagerC::RunRead([&] {
            EXPECT_EQ(getStation().GetNorth(), 55);
            return true;
        });
    });
}

TEST_F(DataScreens, APointOfASetupThatIsReplacedByItselfBringsNoQuestion)
{
    On([] {
        const auto target = Add(L"B", P::CC_Control, 100, 0);
        TransactionManagerC::RunWrite([&] {
            target->ModifyStatus(ODM::DbTechnicalPointC::TPS_SetupPoint, 0);
            return true;
        });
        auto screen = std::make_unique<ABL::DMPointNewControllerC>();
        ODM::DbAbstractPointC point;
        point.SetPointId(L"B");
        screen->GetModel()->SetAbstractPoint(point);
        screen->GetModel()->SetAllowOverwritting(true);
        screen->GetModel()->SetPosForNew(P(SDI::LOCAL_GRID, {100, 0, 0}));
        AppMgntC::ShowController(std::move(screen));
    });
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Point B exists already. Replace it?"));
    HostC::Press({KEY_F6});
    EXPECT_FALSE(Screen().modal) << UTL::ToUtf8(Screen().Describe());
}

// Without a coordinate system it has no place in the grid.
TEST_F(DataScreens, APointInWgs84IsChangedAndDeleted)
{
    On([] {
        const auto point = Add(L"G", P::CC_Control, 0, 0);
        TransactionManagerC::RunWrite([&] {
            P position(SDI::WGS84_GEODETIC, {0.8, 0.2, 450});
            position.SetCoordinateClass(P::CC_Control);
            point->SetPosition(position);
            return true;
        });
    });
    ShowData();
    HostC::Press({KEY_F3, KEY_DOWN, KEY_DOWN, KEY_DOWN});
    HostC::Type(L"451");
    HostC::Press({KEY_F1});
    P position;
    On([&] { ABL::DBCommonFunctionsC::GetPosition(ABL::DBCommonFunctionsC::GetMain(L"G", nullptr), position); });
    EXPECT_EQ(position.GetHeight(), 451);
    HostC::Press({KEY_F4, KEY_F6});
    On([] { EXPECT_TRUE(ABL::DBCommonFunctionsC::GetMain(L"G", nullptr).IsNull()); });
}

// S was corrected before, and the user has left what was measured there where it was. The setup in force cannot turn
// now.
TEST_F(DataScreens, WhatTurnsBesideItsStationIsNotSaidToFit)
{
    Start([] {
        auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
        const auto station = Add(L"S", P::CC_Reference, 10, 0);
        Add(L"S", P::CC_Control, 10, 0.3);
        const auto sight = Add(L"B", P::CC_None, 110, 0);
        Add(L"B", P::CC_Control, 110, 5);
        TransactionManagerC::RunWrite([&] {
            const ODM::DbWMXInstrumentSetupRefC setup(ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(job));
            setup->SetStationTechPoint(station);
            setup->SetBackSideTechPoint(sight);
            const ODM::DbWMXMeasurementRefC measurement(ODM::DbWMXMeasurementC::CreateWMXMeasurement(job));
            measurement->SetWMXInstrumentSetup(setup);
            measurement->SetResultTechPoint(sight);
            return true;
        });
        ABL::SetSetupFollower([](const auto&, const auto&) { return false; });
        ABL::SetupFitC fit(job, L"B");
        EXPECT_TRUE(fit.Apply());
        ABL::SetSetupFollower({});
        fit.Tell();
    });
    EXPECT_TRUE(Screen().Contains(L"What was measured from S has moved"));
    HostC::Press({KEY_F4});
}

// The station stands on the mean of two measurements, of which one is bad.
TEST_F(DataScreens, WhatStandsOnABadMeasurementMovesWithItsPointAfterAQuestion)
{
    On([] {
        for (const auto* const id : {L"M", L"N"}) {
            Measure(id, 10, 0);
            Measure(id, 10.4, 0);
            const auto station = Add(id, P::CC_Reference, 10.2, 0);
            TransactionManagerC::RunWrite([&] {
                ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(AppSystemInfoC::GetMeasJobDatabase(false))
                    ->SetStationTechPoint(station);
                return true;
            });
        }
    });
    const auto expectStationOn = [this](const StringC& id, double north) {
        On([&] {
            TransactionManagerC::RunRead([&] {
                const auto filter =
                    ODM::DbTechPointIdFilterC(id) && ODM::DbTechPointCoordinateClassFilterC(ODM::CCF_StationReference);
                const ODM::DbTechnicalPointExtentC points(AppSystemInfoC::GetMeasJobDatabase(false));
                EXPECT_NEAR(points.Select(filter).GetElement()->GetPosition().GetNorth(), north, 1e-9);
                return true;
            });
        });
    };
    const auto agree = [&](const StringC& id) {
        EXPECT_TRUE(Screen().Contains(L"The setup of " + id + L" does not fit the coordinates"));
        expectStationOn(id, 10.2);
        HostC::Press({KEY_F6});
        EXPECT_TRUE(Screen().Contains(L"What was measured from " + id + L" fits again"));
        HostC::Press({KEY_F4});
    };
    const auto useOrLeaveOut = [] { HostC::Press({KEY_F3, KEY_F6, KEY_F6, KEY_DOWN, KEY_F4, KEY_F1}); };
    ShowData();
    HostC::Type(L"N");
    useOrLeaveOut();
    agree(L"N");
    expectStationOn(L"N", 10);
    useOrLeaveOut();
    EXPECT_FALSE(Screen().modal) << "in use again it scatters";

    HostC::Type(L"M");
    HostC::Press({KEY_UP, KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"Delete point M (MEAS "));
    HostC::Press({KEY_F6});
    agree(L"M");
    double left = 0;
    On([&] { left = NorthOf(L"M"); });
    expectStationOn(L"M", left);
}

TEST_F(DataScreens, ACodeIsInUseWhileItsLineIsThere)
{
    On([] {
        ABL::CodeConfigSetC codes;
        codes.SetLastStoredLineCode(L"KERB");
        EXPECT_TRUE(codes.SaveTempConfig());
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartLine);
        Measure(L"1", 0, 0);
    });
    const auto deleteCode = [] { HostC::Press({KEY_SHIFT, KEY_F4, KEY_F4}); };
    StringC line;
    On([&] { line = ABL::LineListIteratorC(nullptr).GetElementStr(); });
    ShowData();
    deleteCode();
    EXPECT_TRUE(Screen().Contains(L"The code KERB is in use (line " + line + L")"));
    HostC::Press({KEY_F4, KEY_ESC, KEY_F6, KEY_F4, KEY_F6});
    deleteCode();
    EXPECT_TRUE(Screen().Contains(L"Delete code KERB?"));
}

TEST_F(DataScreens, AnAreaWhoseSidesCrossIsNotStored)
{
    On([] {
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::StartArea);
        Measure(L"1", 0, 0);
        Measure(L"2", 0, 10);
        Measure(L"3", 10, 10);
        Measure(L"4", 10, 0);
    });
    ShowData();
    HostC::Press({KEY_F6, KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"100.00 m²"));
    HostC::Press({KEY_DOWN, KEY_F2});
    EXPECT_TRUE(Screen().Contains(L"The sides cross"));
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"The sides of the area cross."));
}

// A gate of 10 m by 10 m below half a circle, as an office program draws it
TEST_F(DataScreens, AnArcBelongsToTheSizeOfItsArea)
{
    On([] {
        TransactionManagerC::RunWrite([] {
            const GMP::Point3DC a(0, 0), b(10, 0), c(10, 10), d(0, 10);
            GMP::CircularArcC top;
            EXPECT_EQ(top.Create(c, d, {5, 10}, false, 0.001), 0);
            const auto area = GMP::MakeRef<GMP::Area2DC>();
            area->AddSegment(GMP::LineC(a, b));
            area->AddSegment(GMP::LineC(b, c));
            area->AddSegment(top);
            area->AddSegment(GMP::LineC(d, a));
            auto* const feature = ODM::DbFeatureC::CreateFeature(AppSystemInfoC::GetMeasJobDatabase(false));
            feature->SetFeatureId(L"Gate");
            feature->SetGeometry(area);
            return true;
        });
    });
    ShowData();
    HostC::Press({KEY_F6, KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"139.27 m²"));
    HostC::Press({KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"89.27 m²"));
    HostC::Press({KEY_F1, KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"89.27 m²"));
}

TEST_F(DataScreens, WithoutAStationThereIsNoRadius)
{
    On([] { Add(L"1", P::CC_Control, 1, 1); });
    ShowData();
    HostC::Press({KEY_SHIFT, KEY_F5, KEY_DOWN});
    HostC::Type(L"Radius");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().message, L"No station is set.");
}
} // namespace
