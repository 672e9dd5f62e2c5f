#include "Common/Converters/Run.h"

#include "Jobstore/PendingSize.h"

namespace EXP {
namespace {
constexpr unsigned long READ_AT_ONCE = 50;
constexpr unsigned long UNITS_TO_FILE = 500;
constexpr unsigned long UNITS_TO_JOB = 100;
} // namespace

void RunC::CheckFreeSpace()
{
    m_ulUnits = 0;
    if (m_oHost.getFreeSpace() < MIN_FREE_KB * 1024 + ODM::GetPendingSize())
        throw FailureT{FailureT::NoSpace};
}

void RunC::BeginReading()
{
    m_fnBeforeCommit = nullptr;
    Begin();
}

void RunC::BeginWriting(std::function<void()> beforeCommit)
{
    m_fnBeforeCommit = std::move(beforeCommit);
    Begin();
}

void RunC::Begin()
{
    m_ulSteps = 0;
    m_oTransaction.Begin(bool(m_fnBeforeCommit), !m_fnBeforeCommit);
}

void RunC::End()
{
    if (m_oTransaction.Is_active() && m_fnBeforeCommit) {
        if (!m_oHost.isDeviceThere()) {
            m_oTransaction.Abort();
            throw FailureT{FailureT::File};
        }
        m_fnBeforeCommit();
        m_oTransaction.Commit();
    }
    m_oTransaction.Abort();
}

void RunC::Step()
{
    const bool isWriting = bool(m_fnBeforeCommit);
    if (m_ulUnits > (isWriting ? UNITS_TO_JOB : UNITS_TO_FILE)) {
        if (isWriting)
            m_oTransaction.Checkpoint();
        CheckFreeSpace();
    }
    const bool isEsc = m_oHost.isEscPending();
    if (!isEsc && (isWriting || ++m_ulSteps <= READ_AT_ONCE))
        return;
    const bool wasReading = !isWriting && m_oTransaction.Is_active();
    if (wasReading)
        End();
    if (isEsc && m_oHost.confirmStop()) {
        End();
        throw FailureT{FailureT::Cancelled};
    }
    if (wasReading)
        Begin();
}

void RunC::SetProgress(std::uint64_t done, std::uint64_t total)
{
    const auto percent = static_cast<long>(done < total ? done * 100 / total : 100);
    if (percent > m_lProgress)
        m_oHost.showProgress(m_lProgress = percent);
}
} // namespace EXP
