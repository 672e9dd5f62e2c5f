#include "Screenkit/Controller.h"
#include "Screenkit/Lines.h"
#include "Screenkit/MessageDialog.h"
#include "Screenkit/TabbedController.h"
#include "Screenkit/Test/TestDesktop.h"

#include <gmock/gmock.h>

// While somebody types the next point's id, something opens or closes by itself, as after a measured point.
using namespace GUI;
using testing::ElementsAre;

namespace {
using EventsT = std::vector<std::string>;

struct ChangeT {
    const char* name;
    const wchar_t* shows;
    void (*make)(ControllerC& survey, TabbedDialogC& pages);
};

struct WayT {
    const char* name;
    std::vector<unsigned short> begin;
    unsigned short end;

    // After "507" between them, into a field that holds 12
    const wchar_t* value;
};

std::unique_ptr<StandardDialogC> MakePage(const StringC& title, EventsT& events)
{
    auto page = std::make_unique<StandardDialogC>();
    page->SetTitleStr(title);
    AddLine(*page, {.id = 1, .label = title + L" id"})->SetString(L"12");
    AddLine(*page, {.id = 2, .label = title + L" code", .emptyAllowed = true});
    page->SetFunctionKey(FunctionKeyI::F1, L"GO", [&events, title] { events.push_back("F1 in " + UTL::ToUtf8(title)); });
    return page;
}

class Typing : public TestDesktopC, public testing::WithParamInterface<std::tuple<ChangeT, WayT>> {
protected:
    Typing()
    {
        auto survey = std::make_unique<ControllerC>();
        m_poSurvey = survey.get();
        m_poPages = survey->AddDialog(0, std::make_unique<TabbedDialogC>(), true);
        for (const StringC title : {L"Survey", L"Code"})
            m_poPages->AddPage(MakePage(title, m_astrEvents), title);
        survey->AddDialog(1, MakePage(L"Results", m_astrEvents));
        auto results = std::make_unique<ControllerC>();
        results->AddDialog(0, MakePage(L"Results", m_astrEvents), true);
        survey->AddController(2, std::move(results));
        m_poLine = GetLine(static_cast<StandardDialogC&>(*m_poPages->GetDialogAtTabIndex(0)), 1);
        m_oTaken.Attach(m_poLine->GetSubject());
        On([&] { AppMgntC::ShowController(std::move(survey), 77); });
    }

    ControllerC* m_poSurvey;
    TabbedDialogC* m_poPages;
    ComboLineCtrlC* m_poLine;
    StringC m_strTaken;
    EventsT m_astrEvents;
    OBS::ObserverC m_oTaken{[this](unsigned short event, unsigned long) {
        if (event == NC_ON_EDIT_END)
            m_strTaken = m_poLine->GetString();
    }};
};

const ChangeT CHANGES[] = {
    {"Screen", L"Results", [](auto& survey, auto&) { survey.SetActiveController(2); }},
    {"Dialog", L"Results", [](auto& survey, auto&) { survey.SetActiveDialog(1); }},
    {"Page", L"Code code", [](auto&, auto& pages) { pages.SelectPage(1); }},
    {"Program", L"Another",
     [](auto&, auto&) {
         auto program = std::make_unique<SingleDialogAppC>();
         program->SetDialog(std::make_unique<BaseDialogC>())->SetTitleStr(L"Another");
         AppMgntC::SetActiveApp(std::move(program));
     }},
    {"Question", L"Average?",
     [](auto&, auto&) {
         MessageDialogC question;
         question.SetMessageStr(L"Average?");
         question.SetResultMask(MessageDialogC::MBR_Yes | MessageDialogC::MBR_No);
         question.Execute();
     }},
    {"Input", L"Reason",
     [](auto&, auto&) {
         StandardDialogModalC input;
         input.SetTitleStr(L"Reason");
         input.Execute();
     }},
    {"EndOfTheScreen", L"Main Menu", [](auto& survey, auto&) { survey.Close(FunctionKeyI::EC_KEY_CONT); }},
    {"EndOfItsDialog", L"Main Menu", [](auto&, auto& pages) { pages.Close(FunctionKeyI::EC_KEY_CONT); }},
    {"EndOfTheProgram", L"Main Menu",
     [](auto& survey, auto&) { survey.GetApplication()->Close(FunctionKeyI::EC_KEY_CONT); }},
};

const WayT WAYS[] = {
    {"Digits", {L'4'}, KEY_ENTER, L"4507"},
    {"EnterFirst", {KEY_ENTER}, KEY_DOWN, L"12507"},
    {"GivenUp", {L'4'}, KEY_ESC, L"12"},
    {"NextPoint", {L'4'}, KEY_F1, L"4507"}, // that key was not meant for what comes
};
} // namespace

TEST_P(Typing, IsNotInterrupted)
{
    const auto& [change, way] = GetParam();
    for (const auto key : way.begin)
        HostC::Press({key});
    Start([&, make = change.make] { make(*m_poSurvey, *m_poPages); });
    HostC::Type(L"507");
    EXPECT_FALSE(Screen().Contains(change.shows));
    HostC::Press({way.end});
    EXPECT_TRUE(HostC::WaitFor([shows = change.shows](const auto& screen) { return screen.Contains(shows); }));
    if (Screen().modal)
        HostC::Press({KEY_F4});
    EXPECT_EQ(m_strTaken, way.value);
    EXPECT_THAT(m_astrEvents, ElementsAre());
}

INSTANTIATE_TEST_SUITE_P(, Typing, testing::Combine(testing::ValuesIn(CHANGES), testing::ValuesIn(WAYS)),
                         [](const auto& info) {
                             return std::string(std::get<0>(info.param).name) + std::get<1>(info.param).name;
                         });
