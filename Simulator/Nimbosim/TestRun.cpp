#include "Simulator/Nimbosim/TestRun.h"

TestRunC::TestRunC(ReportT oReport) : m_oReport(std::move(oReport))
{
    PRF::TestControllerC::Instance().Request(this);
}

void TestRunC::OnStart(const std::string& strTest)
{
    m_oReport("Running " + QString::fromStdString(strTest));
}

void TestRunC::OnResult(const std::string& strTest, bool bPassed, const std::string& strMessage)
{
    ++(bPassed ? m_iPassed : m_iFailed);
    const QString strName = QString::fromStdString(strTest);
    m_oReport(bPassed ? "Passed " + strName : "FAILED " + strName + ": " + QString::fromStdString(strMessage));
}

QString TestRunC::GetTotals() const
{
    return QString("%1 passed, %2 failed").arg(m_iPassed).arg(m_iFailed);
}
