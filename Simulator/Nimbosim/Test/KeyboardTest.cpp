#include "Screenkit/Controls/IdComboBox.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Lines.h"
#include "Screenkit/MenuDialog.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TableDialog.h"
#include "Screenkit/Test/TestDesktop.h"
#include "Simulator/Nimbosim/InstrumentFace.h"

#include <QKeyEvent>
#include <QTest>

using L = GUI::ComboLineCtrlC;

namespace {
// What a PC's keyboard types: all of ASCII, and letters of other alphabets
const std::wstring CHARACTERS = [] {
    std::wstring strAll;
    for (wchar_t c = L' '; c < 0x7F; ++c)
        strAll += c;
    return strAll + L"äßÉñαΩЖя";
}();

class IdsC : public GUI::IndexListIteratorC {
public:
    explicit IdsC(std::vector<StringC> vecIds) : m_vecIds(std::move(vecIds)) {}
    unsigned long GetItemCount() const override { return m_vecIds.size(); }
    const StringC& GetText(unsigned long ulIndex) const override { return m_vecIds[ulIndex]; }

private:
    const std::vector<StringC> m_vecIds;
};

// The window's keyboard, joined to a screen
class Keyboard : public TestDesktopC {
protected:
    Keyboard()
    {
        m_oFace.resize(m_oFace.minimumSize());
        QObject::connect(&m_oFace, &InstrumentFaceC::Key, [](int iKey, bool bPressed, bool bClicked) {
            GUI::HostC::Key(static_cast<unsigned short>(iKey), bPressed, bClicked);
            GUI::HostC::WaitIdle();
        });
    }

    void Send(QEvent::Type eType, int iKey, const QString& strText = {}, Qt::KeyboardModifiers oModifiers = {},
              bool bAutoRepeat = false, quint64 ullTime = 0)
    {
        QKeyEvent oEvent(eType, iKey, oModifiers, strText, bAutoRepeat);
        oEvent.setTimestamp(ullTime);
        QApplication::sendEvent(&m_oFace, &oEvent);
    }
    void Press(int iKey, const QString& strText = {})
    {
        Send(QEvent::KeyPress, iKey, strText);
        Send(QEvent::KeyRelease, iKey, strText);
    }
    void Type(const StringC& strText)
    {
        for (const QChar c : QString::fromStdWString(strText))
            Press(c.toUpper().unicode(), c);
    }
    void Hold(int iKey, const QString& strText = {})
    {
        Send(QEvent::KeyPress, iKey, strText);
        for (int i = 1; i <= 5; ++i) {
            // As Qt tells it on X11, where it takes some repetitions for new presses
            const bool bRecognised = i % 2 == 0;
            Send(QEvent::KeyRelease, iKey, strText, {}, bRecognised, i);
            Send(QEvent::KeyPress, iKey, strText, {}, bRecognised, i);
        }
        Send(QEvent::KeyRelease, iKey, strText);
    }
    QPoint GetPlace(unsigned short unKey) const
    {
        const auto oKeys = GetInstrumentKeys();
        const auto itKey = std::ranges::find(oKeys, unKey, &InstrumentKeyT::iKey);
        return m_oFace.ToWidget(itKey->oPlace).center().toPoint();
    }
    void DoubleClick(unsigned short unKey)
    {
        QTest::mouseClick(&m_oFace, Qt::LeftButton, {}, GetPlace(unKey));
        QTest::mouseDClick(&m_oFace, Qt::LeftButton, {}, GetPlace(unKey)); // only its second press
        QTest::mouseRelease(&m_oFace, Qt::LeftButton, {}, GetPlace(unKey));
    }
    void HoldMouse(unsigned short unKey, const std::function<bool()>& fnIsMet)
    {
        const QPoint oPlace = GetPlace(unKey);
        QTest::mousePress(&m_oFace, Qt::LeftButton, {}, oPlace);
        EXPECT_TRUE(QTest::qWaitFor(fnIsMet, 20000));
        QTest::mouseRelease(&m_oFace, Qt::LeftButton, {}, oPlace);
    }

    InstrumentFaceC m_oFace;
};

struct NamesT {
    StringC strName = L"SITE";
    StringC strId = L"1";
    double dNumber = 0;
};

class NamesC : public GUI::StandardDialogC {
public:
    explicit NamesC(NamesT& oNames)
    {
        SetTitleStr(L"Names");
        AddLine(*this, {.id = 1, .kind = L::IC_String, .label = L"Name", .value = &oNames.strName})
            ->GetStringInputCtrl()
            ->SetAllowedCharsDef(GUI::EditCtrlC::AC_RecordName);
        AddLine(*this, {.id = 2, .kind = L::IC_String, .label = L"Point ID", .value = &oNames.strId})
            ->GetStringInputCtrl()
            ->SetAllowedCharsDef(GUI::EditCtrlC::AC_PointId);
        AddLine(*this, {.id = 3, .kind = L::IC_Float, .label = L"Number", .value = &oNames.dNumber});
        SetFunctionKey(F1, L"CONT", [this] {
            ++m_iTaken;
            TakeInput();
        });
        SetFunctionKey(SHF2, L"MORE", [this] { ++m_iMore; });
    }
    int m_iTaken = 0;
    int m_iMore = 0;
};
} // namespace

TEST_F(Keyboard, NamesAndIdsGetWhatIsTyped)
{
    const StringC strLetters = L"ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    const StringC strSmall = L"abcdefghijklmnopqrstuvwxyz";
    NamesT oNames;
    Show(std::make_unique<NamesC>(oNames));
    Type(L"_" + CHARACTERS);
    Press(Qt::Key_Down);
    Type(L"_" + CHARACTERS);
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.strName, L"_ #()+-.0123456789" + strLetters + L"_" + strSmall + L"äßÉñαΩЖя");
    EXPECT_EQ(oNames.strId, L"_ #()+,-./0123456789" + strLetters + L"_" + strSmall + L"äßÉñαΩЖя");
}

TEST_F(Keyboard, EachCharacterBeginsAName)
{
    NamesT oNames;
    Show(std::make_unique<NamesC>(oNames));
    for (const wchar_t c : StringC(L"-.#äΩЖ7")) {
        Type({c, L'1'});
        Press(Qt::Key_F1);
        EXPECT_EQ(oNames.strName, StringC({c, L'1'}));
    }
}

TEST_F(Keyboard, AnIdIsFoundByWhatIsTyped)
{
    // Beside each id the one that was found when its sign got lost
    std::vector<StringC> vecIds{L"P1"};
    for (const wchar_t c : CHARACTERS)
        if (c != L' ' && !(c >= L'a' && c <= L'z')) // ids differ in more than their case
            vecIds.push_back({L'P', c, L'1'});
    auto poIds = std::make_unique<IdsC>(vecIds);
    GUI::IdComboBoxC* poChoice = nullptr;
    auto poDialog = std::make_unique<GUI::StandardDialogC>();
    On([&] {
        auto poBox =
            std::make_unique<GUI::IdComboBoxC>(poIds.get(), nullptr, [](const StringC& strId) { return strId; });
        poChoice = poBox.get();
        auto poLine = std::make_unique<L>(L::IC_None);
        poLine->SetInputCtrl(std::move(poBox), L::IC_ComboBoxDyn);
        GUI::AddLine(*poDialog, std::move(poLine), 1);
    });
    Show(std::move(poDialog));
    for (const StringC& strId : vecIds) {
        Type(strId);
        Press(Qt::Key_Return);
        EXPECT_EQ(poChoice->GetSelectedStr(), strId);
    }

    GUI::ListDynCtrlC* poTable = nullptr;
    auto poList = std::make_unique<GUI::TableDialogC>();
    On([&] {
        poTable = poList->AddTable(std::make_unique<GUI::ListDynCtrlC>());
        poTable->SetCols({L"ID"}, {{{0, 100}}});
        poTable->SetRows(std::make_unique<IdsC>(vecIds),
                         [](IdsC& oRows, GUI::RowC& oRow) { oRow.SetCellStr(0, oRows.GetElementStr()); });
    });
    Show(std::move(poList));
    for (const StringC& strId : vecIds) {
        Type(strId);
        EXPECT_EQ(poTable->GetSelectedStr(), strId);
        Press(Qt::Key_Up); // ends the search
    }
}

TEST_F(Keyboard, ANumberTakesItsFiguresWithPointOrCommaAndSign)
{
    NamesT oNames;
    Show(std::make_unique<NamesC>(oNames));
    Press(Qt::Key_Down);
    Press(Qt::Key_Down);
    for (const wchar_t c : CHARACTERS) {
        const bool bFigure = c >= L'0' && c <= L'9';
        const double dExpected = bFigure ? 105 + 10 * (c - L'0') : c == L',' || c == L'.' ? 1.5 : c == L'-' ? -15 : 15;
        Type({L'1', c, L'5'});
        Press(Qt::Key_F1);
        EXPECT_EQ(oNames.dNumber, dExpected) << UTL::ToUtf8({&c, 1});
    }
}

TEST_F(Keyboard, AHeldKeyActsOnceUnlessItTypesOrMoves)
{
    NamesT oNames;
    auto* const poNames = Show(std::make_unique<NamesC>(oNames));
    Hold(Qt::Key_F1);
    EXPECT_EQ(poNames->m_iTaken, 1);
    Press(Qt::Key_F1);
    EXPECT_EQ(poNames->m_iTaken, 2);
    HoldMouse(GUI::KEY_F1, [&] { return poNames->m_iTaken == 3; });

    Hold(Qt::Key_A, "a");
    Hold(Qt::Key_Minus, "-");
    Type(L"bc");
    Hold(Qt::Key_Left);
    Press(Qt::Key_Right);
    Type(L"d");
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.strName, L"aaaaaa---d---bc");

    Press(Qt::Key_Return);
    Hold(Qt::Key_Backspace);
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.strName, L"aaaaaa---");
    Press(Qt::Key_Return);
    HoldMouse(GUI::KEY_CE, [] { return !GUI::HostC::GetScreen().Contains(L"aaa"); });

    // Neither ± nor a hyphen flickers
    Press(Qt::Key_Escape);
    Press(Qt::Key_Down);
    Press(Qt::Key_Down);
    Type(L"15");
    Hold(Qt::Key_Minus, "-");
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.dNumber, -15);
}

TEST_F(Keyboard, ARecordingPlaysWhatWasTypedAndHeld)
{
    NamesT oNames;
    auto* const poNames = Show(std::make_unique<NamesC>(oNames));
    ASSERT_TRUE(GUI::HostC::StartRecording("typed.keys"));
    Type(L"P-1,é#Ω");
    Hold(Qt::Key_0, "0");
    Press(Qt::Key_Down);
    Type(L"A,7-");
    Press(Qt::Key_Down);
    Type(L"2,5-");
    Hold(Qt::Key_F1);
    GUI::HostC::StopRecording();
    Press(Qt::Key_Up);
    Press(Qt::Key_Up);
    const NamesT oTyped = std::exchange(oNames, {});
    EXPECT_EQ(oTyped.strName, L"P-1é#Ω000000");

    ASSERT_TRUE(GUI::HostC::Play("typed.keys", true));
    ASSERT_TRUE(QTest::qWaitFor([] { return !GUI::HostC::IsPlaying(); }, 20000));
    EXPECT_EQ(oNames.strName, oTyped.strName);
    EXPECT_EQ(oNames.strId, L"A,7-");
    EXPECT_EQ(oNames.dNumber, -2.5);
    EXPECT_EQ(poNames->m_iTaken, 2);
}

// The digit that chooses in a menu is not typed on the screen that opens.
TEST_F(Keyboard, AHeldOrTwiceClickedKeyEndsWithItsScreen)
{
    class MenuC : public GUI::MenuDialogC {
    public:
        explicit MenuC(std::function<void()> fnOpen) : m_fnOpen(std::move(fnOpen))
        {
            SetTitleStr(L"Menu");
            AddItemStr(L"Names", 1);
        }
        void OnSelectionDone() override { m_fnOpen(); }

    private:
        const std::function<void()> m_fnOpen;
    };
    NamesT oNames;
    Show(std::make_unique<MenuC>([&] {
        auto poApplication = std::make_unique<GUI::SingleDialogAppC>();
        poApplication->SetDialog(std::make_unique<NamesC>(oNames));
        GUI::AppMgntC::SetActiveApp(std::move(poApplication));
    }));
    Hold(Qt::Key_1, "1");
    EXPECT_EQ(Screen().title, L"Names");
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.strName, L"SITE");
    Hold(Qt::Key_Escape);
    EXPECT_EQ(Screen().title, L"Menu");

    DoubleClick('1');
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.strName, L"SITE");
    DoubleClick(GUI::KEY_DOWN); // where it stays, both count
    DoubleClick('1');
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.dNumber, 11);
    DoubleClick(GUI::KEY_ESC);
    EXPECT_EQ(Screen().title, L"Menu");
}

TEST_F(Keyboard, AccentsJoinTheirLetterAndLeaveShiftOff)
{
    NamesT oNames;
    auto* const poNames = Show(std::make_unique<NamesC>(oNames));
    Press(Qt::Key_Dead_Acute);
    Type(L"e");
    Send(QEvent::KeyPress, Qt::Key_Shift, {}, Qt::ShiftModifier);
    Send(QEvent::KeyPress, Qt::Key_Dead_Diaeresis, {}, Qt::ShiftModifier);
    Send(QEvent::KeyRelease, Qt::Key_Shift);
    Send(QEvent::KeyRelease, Qt::Key_Dead_Diaeresis);
    EXPECT_FALSE(Screen().shift);
    Type(L"u");
    Press(Qt::Key_Dead_Acute);
    Type(L"αk");
    Press(Qt::Key_F1);
    EXPECT_EQ(oNames.strName, L"éüάk");

    // Shift and Alt choose the layout, Shift and a click another window. SHIFT alone still stays on for one key
    Send(QEvent::KeyPress, Qt::Key_Shift, {}, Qt::ShiftModifier);
    Send(QEvent::KeyPress, Qt::Key_Alt, {}, Qt::ShiftModifier | Qt::AltModifier);
    Send(QEvent::KeyRelease, Qt::Key_Alt, {}, Qt::ShiftModifier);
    Send(QEvent::KeyRelease, Qt::Key_Shift);
    EXPECT_FALSE(Screen().shift);
    Press(0); // a key that Qt does not know is none of the instrument's
    EXPECT_EQ(poNames->m_iTaken, 1);
    Press(Qt::Key_Shift);
    EXPECT_TRUE(Screen().shift);
    Press(Qt::Key_F2);
    EXPECT_EQ(poNames->m_iMore, 1);
    EXPECT_FALSE(Screen().shift);
}
