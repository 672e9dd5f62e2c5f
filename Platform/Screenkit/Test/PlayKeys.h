#pragma once

#include "Screenkit/Host.h"
#include "Toolbox/Observer.h"

#include <fstream>
#include <future>
#include <gtest/gtest.h>
#include <string>

// A key sequence in the middle of a test, which may be empty; ends the test when it fails.
inline void PlayKeys(const std::string& lines)
{
    if (lines.empty())
        return;
    const std::string file = "way.keys";
    std::ofstream(file) << lines << '\n';
    std::promise<void> ended;
    OBS::ObserverC end([&](unsigned short, unsigned long) { ended.set_value(); }, OBS::UM_DIRECT);
    end.Attach(GUI::HostC::GetMacroSubject());
    if (!GUI::HostC::Play(file, true))
        throw std::runtime_error("This cannot be played: " + lines);
    ended.get_future().wait();
    if (GUI::HostC::GetPlayResult().exitCode != 0)
        throw std::runtime_error(GUI::HostC::GetPlayResult().message);
}
