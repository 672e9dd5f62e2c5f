#include "Common/StationBase/Config/TouchCalibration.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "Common/StationBase/MeasCtrl/PositTelescope.h"
#include "NimboCore/System/KeyboardDisplayController.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Screenkit/Drawing/Draw.h"

#include <sstream>

namespace WBL {
using NMN::NimboSystemAccessorC;

// The instruction and one cross, over all of the screen but its message line and keys
class CalibrationCrossCtrlC : public GUI::DrawCtrlC {
public:
    CalibrationCrossCtrlC()
    {
        SetFrame(false);
        SetSize(0, 0, 320, 203);
    }

    void ShowCross(short x, short y, bool isLast)
    {
        m_oCross = {x, y};
        m_bLast = isLast;
        Draw();
    }

    void Draw() override
    {
        constexpr short ARM = 10;
        BeginDraw();
        Clear();
        if (m_oCross) {
            const auto [x, y] = *m_oCross;
            DrawInstruction(RSC::LoadTxt(0, m_bLast ? TXT::TouchTheCrossToVerify : TXT::TouchTheCross));
            Line(x - ARM, y, x + ARM, y, BLACK);
            Line(x, y - ARM, x, y + ARM, BLACK);
        }
        EndDraw();
    }

    // The firmware judges the touch.
    bool OnMouseClick(bool, bool penDown, const GUI::PointT& point) override
    {
        if (auto* const status = NimboSystemAccessorC::getNimboStatusController(); status && penDown)
            status->getKdmEventSubject()->Notify(NIO::KDM::SD_TOUCH,
                                                 static_cast<unsigned long>(point.x << 16 | point.y));
        return false;
    }

private:
    static constexpr short FONT = 2;
    static constexpr GUI::ColorT BLACK{};

    void DrawInstruction(const StringC& text)
    {
        const short left = GetWidth() / 10;
        short top = 50;
        StringC line;
        std::wistringstream words(text);
        for (StringC word; words >> word;) {
            if (!line.empty() && TextWidth(line + L" " + word, FONT) > GetWidth() * 3 / 4) {
                Text(left, top, std::exchange(line, {}), BLACK, FONT);
                top += GUI::TextCtrlC::GetMaxCharacterHeight(FONT);
            }
            line += line.empty() ? word : L" " + word;
        }
        Text(left, top, line, BLACK, FONT);
    }

    std::optional<GUI::PointT> m_oCross;
    bool m_bLast = false;
};

namespace {
constexpr long CTL_ChangeFace = 1;

// Low bytes of the keyboard's events
constexpr unsigned char FIRST_CROSS = 3, LAST_CROSS = 5;

ABL::ControllerFactoryC<ConfDisplayCalibrationControllerWblC, CTR::TouchCalibration> s_oController;
} // namespace

ConfDisplayCalibrationControllerWblC::ConfDisplayCalibrationControllerWblC()
    : ConfDisplayCalibrationControllerWblC(CCF::KeyboardDisplayConfigC().getNumberOfAvailableKDMs())
{}

ConfDisplayCalibrationControllerWblC::ConfDisplayCalibrationControllerWblC(short screens) : m_nScreens(screens)
{
    auto* const dialog = AddDialog(0, std::make_unique<GUI::StandardDialogC>(), true);
    dialog->SetTitleTok(TXT::TouchScreen);
    m_poCross = dialog->AddCtrl(std::make_unique<CalibrationCrossCtrlC>());
}

void ConfDisplayCalibrationControllerWblC::OnControllerActivated()
{
    ControllerC::OnControllerActivated();
    if (auto* const status = NimboSystemAccessorC::getNimboStatusController())
        m_oKeyboardObserver.Attach(status->getKdmEventSubject());
    Start(m_iFirstScreen);
}

void ConfDisplayCalibrationControllerWblC::OnControllerClosed(long code)
{
    m_oKeyboardObserver.Detach();
    if (auto* const system = NimboSystemAccessorC::getNimboSystemController())
        system->stopTouchCalibration(m_iScreen);
    ControllerC::OnControllerClosed(code);
}

void ConfDisplayCalibrationControllerWblC::Start(int screen)
{
    m_iScreen = screen;
    if (auto* const system = NimboSystemAccessorC::getNimboSystemController())
        system->startTouchCalibration(screen);
}

void ConfDisplayCalibrationControllerWblC::OnKeyboardEvent(unsigned short event, unsigned long datum)
{
    const unsigned char kind = event & 0xFF;
    if (kind >= FIRST_CROSS && kind <= LAST_CROSS)
        m_poCross->ShowCross(static_cast<short>(datum >> 16), static_cast<short>(datum & 0xFFFF), kind == LAST_CROSS);
    else if (kind == NIO::KDM::SD_TOUCH_CAL_END && datum == 0)
        OnCalibrated();
    else if (kind == NIO::KDM::SD_TOUCH_CAL_END)
        OnFailed();
}

void ConfDisplayCalibrationControllerWblC::OnFailed()
{
    if (ABL::ShowMessage(MSG::CalibrationFailed) == ABL::AnswerT::MBR_Retry)
        Start(m_iScreen);
    else
        Close(EC_KEY_ESC);
}

void ConfDisplayCalibrationControllerWblC::OnCalibrated()
{
    const bool hasAnother = m_nScreens == 2 && m_iScreen == m_iFirstScreen;
    if (!hasAnother || ABL::ShowMessage(MSG::CalibrateSecondScreen) != ABL::AnswerT::MBR_OK) {
        Close(EC_KEY_CONT);
    } else if (IsFitted(NSC::DEV_MOTORS)) {
        DestroyController(CTL_ChangeFace);
        AddController(CTL_ChangeFace, std::make_unique<ChangeFaceControllerC>())->EnableCompensatorOff(true);
        SetActiveController(CTL_ChangeFace);
    } else {
        Start(3 - m_iScreen);
    }
}

// The other screen faces the user now.
void ConfDisplayCalibrationControllerWblC::OnActiveControllerClosed(long, long)
{
    Start(3 - m_iScreen);
}
} // namespace WBL
