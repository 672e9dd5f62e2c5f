#include "Screenkit/Progress.h"

#include "Baselink/Resources.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"

namespace GUI {
namespace {
using ClockT = std::chrono::steady_clock;
constexpr auto INTERVAL = std::chrono::milliseconds(200);
} // namespace

ProgressC::ProgressC(const StringC& what, std::size_t steps, bool canStop)
    : m_strWhat(what), m_unSteps(steps), m_bCanStop(canStop), m_oNextShown(ClockT::now() + INTERVAL)
{}

ProgressC::~ProgressC()
{
    if (m_bShown)
        DesktopC::MessageShow(StringC(), MessageDialogC::MT_Note, false);
}

bool ProgressC::Step()
{
    ++m_unDone;
    m_bStopped = m_bStopped || (m_bCanStop && DesktopC::IsESCPending());
    if (!m_bStopped && ClockT::now() >= m_oNextShown)
        Show();
    return !m_bStopped;
}

void ProgressC::Show()
{
    const auto percent = static_cast<long>(100 * m_unDone / std::max(m_unSteps, m_unDone));
    const auto format = RSC::LoadTxt(0, m_bCanStop ? TXT::ProgressWithStop : TXT::Progress);
    DesktopC::MessageShow(UTL::Format(format, m_strWhat, percent), MessageDialogC::MT_Note, false);
    m_bShown = true;
    m_oNextShown = ClockT::now() + INTERVAL;
}
} // namespace GUI
