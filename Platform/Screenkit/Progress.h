#pragma once

#include "Screenkit/HourGlas.h"
#include "Toolbox/Text.h"

#include <chrono>
#include <cstddef>

namespace GUI {
// Long work in the screen thread. The busy sign shows at once; when the work lasts, the message line says how far it
// is.
class ProgressC {
public:
    // Work that must not be left half done cannot be stopped
    ProgressC(const StringC& what, std::size_t steps, bool canStop = true);
    ~ProgressC();

    // Counts a step. False: the user has pressed ESC
    bool Step();

private:
    void Show();

    const HourGlasC m_oBusy;
    const StringC m_strWhat;
    const std::size_t m_unSteps;
    const bool m_bCanStop;
    std::size_t m_unDone = 0;
    std::chrono::steady_clock::time_point m_oNextShown;
    bool m_bShown = false;
    bool m_bStopped = false;
};
} // namespace GUI
