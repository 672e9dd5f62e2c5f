#pragma once

#include "Proofkit/TestController.h"

#include <QString>
#include <functional>

// Follows the built-in tests that the firmware runs in place of itself.
class TestRunC : public PRF::TestListenerI {
public:
    using ReportT = std::function<void(const QString&)>;

    // Asks for the tests; the next start of the firmware runs them. The report is called in the firmware's thread.
    explicit TestRunC(ReportT);

    void OnStart(const std::string& strTest) override;
    void OnResult(const std::string& strTest, bool bPassed, const std::string& strMessage) override;

    QString GetTotals() const;

private:
    ReportT m_oReport;
    int m_iPassed = 0;
    int m_iFailed = 0;
};
