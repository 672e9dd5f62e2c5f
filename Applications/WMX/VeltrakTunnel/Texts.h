#pragma once

#include "Applications/WMX/VeltrakTunnel/Ids.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Registry/Messages10130.h"
#include "Registry/Texts10130.h"
#include "Screenkit/Desktop.h"

// The tunnel's texts and messages; for sources, not for headers
namespace VKT {
namespace T = TXT10130;
namespace M = MSG10130;
using VK::L;

inline constexpr VK::OwnTextsT Own{APPL_Tunnel};

// On the message line
inline void Tell(unsigned short token)
{
    GUI::DesktopC::MessageShow(Own.Load(token), GUI::MessageDialogC::MT_Note, true);
}

inline bool IsConfirmed(const ABL::MessageIdT& question)
{
    return ABL::ShowMessage(question) == GUI::MessageDialogC::MBR_Yes;
}

inline std::unique_ptr<L> MakeNoYesLine(unsigned short label, bool& flag)
{
    return GUI::MakeLine(
        {.kind = L::IC_ComboBox, .label = Own(label), .value = &flag, .choices = {{TXT::No, false}, {TXT::Yes, true}}});
}
} // namespace VKT
