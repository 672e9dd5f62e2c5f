#include "Screenkit/Application.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"
#include "Screenkit/Lines.h"
#include "Screenkit/StandardDialog.h"

#include <benchmark/benchmark.h>

// Limits: a full repaint of a screen with ten lines under 2 ms, a key to its finished picture under 10 ms.
namespace {
using L = GUI::ComboLineCtrlC;

class TenLinesC : public GUI::StandardDialogC {
public:
    TenLinesC()
    {
        SetTitleStr(L"Survey: Site West");
        AddLine(*this, {.id = 0, .kind = L::IC_String, .label = L"Point ID"});
        AddLine(*this, {.id = 1, .kind = L::IC_Distance, .label = L"Reflector Height"});
        AddLine(*this, {.id = 2, .kind = L::IC_AngleHz, .label = L"Hz"});
        AddLine(*this, {.id = 3, .kind = L::IC_AngleV, .label = L"V"});
        for (long l = 4; l < 10; ++l)
            AddLine(*this, {.id = l, .kind = L::IC_Distance, .label = L"Distance " + std::to_wstring(l)});
        for (long l = 1; l < 10; ++l)
            GetLine(*this, l)->SetValueStd(1.2345 * static_cast<double>(l));
        SetFunctionKey(F1, L"ALL", [] {});
        SetFunctionKey(F2, L"DIST", [] {});
        SetFunctionKey(F3, L"REC", [] {});
    }
};

// A running screen with these lines
class ScreenC {
public:
    ScreenC()
    {
        m_oTask.start(BSS::TSK::SM_NORMAL);
        m_oTask.Call([] {
            for (short s = 0; s < 5; ++s)
                GUI::DesktopC::IconStatusSet(s, static_cast<unsigned short>(s < 2 ? 1 + 10 * s : 18));
            auto poApplication = std::make_unique<GUI::SingleDialogAppC>();
            poApplication->SetCaptionStr(L"Survey");
            poApplication->SetDialog(std::make_unique<TenLinesC>());
            GUI::AppMgntC::SetActiveApp(std::move(poApplication));
            return 0;
        });
        GUI::HostC::WaitIdle();
    }
    ~ScreenC()
    {
        m_oTask.stop(BSS::TSK::PM_NORMAL);
        m_oTask.waitForStop(BSS::TSK::PM_NORMAL);
    }

private:
    GUI::DesktopTaskC m_oTask;
};

void FullRepaint(benchmark::State& oState)
{
    const ScreenC oScreen;
    for (auto _ : oState) {
        GUI::SubSystemC::LocalScreenRefresh();
        GUI::HostC::WaitIdle();
    }
}
BENCHMARK(FullRepaint)->Unit(benchmark::kMicrosecond)->UseRealTime();

void KeyToPicture(benchmark::State& oState)
{
    const ScreenC oScreen;
    bool bDown = true;
    for (auto _ : oState) {
        GUI::HostC::Press({bDown ? GUI::KEY_DOWN : GUI::KEY_UP});
        bDown = !bDown;
    }
}
BENCHMARK(KeyToPicture)->Unit(benchmark::kMicrosecond)->UseRealTime();
} // namespace
