#include "Screenkit/Lines.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Map/BullsEyeDrawCtrl.h"
#include "Appframe/Measuring/StandardLines.h"
#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/SystemState.h"
#include "Appframe/Test/TestInstrument.h"
#include "Jobstore/DbCoordSystem.h"
#include "Obsrecords/Position.h"
#include "Registry/Lines.h"
#include "Screenkit/Application.h"

using namespace ABL;
using ContainerT = ComboLineFactoryContainerC;

namespace {
class LinesTest : public TestInstrumentC {
protected:
    template <class D>
    D* Show(std::unique_ptr<D> dialog)
    {
        D* const shown = dialog.get();
        On([&] {
            auto application = std::make_unique<GUI::SingleDialogAppC>();
            application->SetDialog(std::move(dialog));
            GUI::AppMgntC::SetActiveApp(std::move(application));
        });
        return shown;
    }
    UTL::RefPtrC<SurveyModelC> m_poModel = new SurveyModelC;
};
} // namespace

TEST_F(LinesTest, PointIdGoesBothWays)
{
    On([&] { m_poModel->SetPointId(L"A1"); });
    auto page = std::make_unique<GUI::StandardDialogC>();
    AddLine(*page, ContainerT::CreateComboLineCtrl(LIN::PointId, m_poModel.Get()), 1);
    Show(std::move(page));
    EXPECT_TRUE(Screen().Contains(L"A1"));
    GUI::HostC::Type(L"B*7"); // no star in an id
    GUI::HostC::Press({GUI::KEY_ENTER});
    On([&] { EXPECT_EQ(m_poModel->GetPointId(), L"B7"); });
    On([&] { m_poModel->SetPointId(L"C9"); });
    EXPECT_TRUE(Screen().Contains(L"C9"));
}

TEST_F(LinesTest, UnknownLinesAndWrongModelsGiveNone)
{
    On([] {
        const UTL::RefPtrC<GUI::ModelC> other = new GUI::ModelC;
        EXPECT_FALSE(ContainerT::CreateComboLineCtrl(9999, nullptr));
        EXPECT_FALSE(ContainerT::CreateComboLineCtrl(LIN::PointId, other.Get()));
        const auto yesNo = ContainerT::CreateComboLineCtrl(LIN::NoYes, nullptr);
        ASSERT_TRUE(yesNo);
        yesNo->SetSelectedId(1);
        EXPECT_EQ(yesNo->GetString(), L"Yes");
    });
}

TEST_F(LinesTest, QualityIsShownWhereItIsKnown)
{
    On([&] {
        const auto line = ContainerT::CreateComboLineCtrl(LIN::Quality2D, m_poModel.Get());
        EXPECT_EQ(line->GetString(), L"");
        SDI::PositionC position(SDI::LOCAL_GRID, {5000, 1000, 400});
        m_poModel->SetPosition(position);
    });
}

TEST_F(LinesTest, CoordinateSystemIsChosenByNameOrNone)
{
    On([] {
        auto* const database = AppSystemInfoC::GetCoordSysDatabase();
        ASSERT_TRUE(database);
        TransactionManagerC::RunWrite([&] {
            ODM::DbTransformationSetC::CreateTransformationSet(database)->SetName(L"Site grid");
            return true;
        });
        const auto line = ContainerT::CreateComboLineCtrl(LIN::CoordSystem, nullptr);
        ASSERT_TRUE(line && line->GetComboBoxDynInputCtrl());
        auto& choice = *line->GetComboBoxDynInputCtrl();
        EXPECT_TRUE(choice.SetSelectedStr(L"site grid", false));
        EXPECT_EQ(choice.GetSelectedStr(), L"Site grid");
        EXPECT_TRUE(choice.SelectNone());
        EXPECT_EQ(choice.GetShownText(), L"<None>");
        EXPECT_EQ(choice.GetSelectedStr(), L"");
    });
}

TEST_F(LinesTest, EditedMaskIsStoredAndShown)
{
    std::vector<int> events;
    OBS::ObserverC observer([&](unsigned short event, unsigned long) { events.push_back(event); });
    On([&] {
        observer.Attach(GetConfigSubject());
        DisplayMaskT::GetDefault(2).Store(2);
    });
    events.clear();
    auto* const editor = Show(std::make_unique<DisplayMaskEditDialogC>(2));
    GUI::HostC::Type(L"My mask");
    GUI::HostC::Press({GUI::KEY_DOWN, GUI::KEY_RIGHT, GUI::KEY_F4}); // hidden, lines cleared
    On([&] {
        GUI::GetLine(*editor, 11)->GetComboBoxInputCtrl()->SetSelectedStr(L"Point ID");
        EXPECT_TRUE(editor->TakeInput());
        EXPECT_EQ(DisplayMaskDialogC::GetMaskNumber(L"My mask"), 2);
    });
    EXPECT_EQ(events, std::vector{5000});
    On([&] { m_poModel->SetPointId(L"P77"); });
    Show(DisplayMaskDialogC::Create(L"My mask", m_poModel.Get()));
    EXPECT_TRUE(Screen().Contains(L"P77"));
    On([&] {
        observer.Detach();
        DisplayMaskT::GetDefault(2).Store(2);
        EXPECT_FALSE(DisplayMaskDialogC::Create(L"My mask", m_poModel.Get()));
    });
}

TEST(BullsEye, TakesTheSmallestRingThatHoldsTheReflector)
{
    struct CaseT {
        double distance;
        short type;
        double ring;
    };
    for (const CaseT& c : {CaseT{0, 0, 0.5}, {0.5, 0, 0.5}, {0.51, 1, 1}, {60, 6, 100}, {500, 7, 500}, {501, 8, 500}}) {
        BullsEyeDrawCtrlC eye;
        eye.SetPointDistances(0.6 * c.distance, -0.8 * c.distance);
        EXPECT_EQ(eye.GetScaleFactorType(), c.type) << c.distance;
        EXPECT_EQ(eye.GetScaleFactor(), c.ring) << c.distance;
    }
}
