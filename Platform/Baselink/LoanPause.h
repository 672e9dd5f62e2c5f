#pragma once

#include <memory>

namespace CCF {
// Gives back all that applications have borrowed with a LoanC, for a while: every setting is the user's, and what he
// changes stays his. For the application manager, when something opens above a program.
class LoanPauseC {
public:
    LoanPauseC();

    // Loans that have not been resumed have ended.
    ~LoanPauseC();
    LoanPauseC(const LoanPauseC&) = delete;
    LoanPauseC& operator=(const LoanPauseC&) = delete;

    // Borrows again, with the values that the applications had set. What was given back meanwhile stays so.
    void Resume();

private:
    struct PausedT;
    const std::unique_ptr<PausedT> m_poPaused;
};
} // namespace CCF
