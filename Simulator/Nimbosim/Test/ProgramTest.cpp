#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Registry.h"
#include "Simulator/Nimbosim/DataFolders.h"

#include <QCoreApplication>
#include <QFile>
#include <QProcess>
#include <QTest>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {
constexpr int PATIENCE = 120000; // ms

// The program itself, playing these lines unattended.
class RunC {
public:
    explicit RunC(const std::string& strLines, const QStringList& oSwitches = {})
    {
        static int s_iRuns = 0;
        const std::string strFile = "run-" + std::to_string(++s_iRuns) + ".keys";
        std::ofstream(strFile) << strLines;
        m_oProcess.start(QCoreApplication::applicationDirPath() + "/nimbosim",
                         QStringList{"AUTOSTART", "AUTOSTOP", "BEEPOFF", "PLAY=" + QString::fromStdString(strFile)} +
                             oSwitches);
    }

    // −1: it has crashed or does not end
    int GetExitCode()
    {
        const bool bEnded = m_oProcess.waitForFinished(PATIENCE) && m_oProcess.exitStatus() == QProcess::NormalExit;
        return bEnded ? m_oProcess.exitCode() : -1;
    }

    std::string GetOutput() { return m_oProcess.readAllStandardOutput().toStdString(); }
    std::string GetErrors() { return m_oProcess.readAllStandardError().toStdString(); }

private:
    QProcess m_oProcess;
};
} // namespace

TEST(Program, AFailedExpectationNamesItsLineAndShowsTheScreen)
{
    RunC oRun("# first\nexpect 60000 Main Menu\nexpect 100 Tunnel\n");
    EXPECT_EQ(oRun.GetExitCode(), 3);
    EXPECT_THAT(oRun.GetErrors(), testing::AllOf(HasSubstr(".keys:3: the instrument was expected to show \"Tunnel\""),
                                                 HasSubstr("title: Main Menu")));
}

TEST(Program, AnImpossibleTargetEndsTheRun)
{
    RunC oRun("target 0 100 -5\n");
    EXPECT_EQ(oRun.GetExitCode(), 1);
    EXPECT_THAT(oRun.GetErrors(), HasSubstr(".keys:1: the target cannot be set"));
}

TEST(Program, WhatCannotBePlayedEndsTheRunWithTheReason)
{
    std::ofstream("empty.keys") << "# later\n";
    for (const auto& [szSwitch, szReason] :
         {std::pair("PLAY=gone.keys", "gone.keys cannot be played. It is not there."),
          std::pair("PLAY=/tmp", "It is a folder."), std::pair("PLAY=empty.keys", "It holds no line."),
          std::pair("PLAY=", "needs the file"), std::pair("AUTOSTPO", "There is no switch \"AUTOSTPO\"")})
    {
        RunC oRun("press CE\n", {szSwitch});
        EXPECT_EQ(oRun.GetExitCode(), 1) << szSwitch;
        EXPECT_THAT(oRun.GetErrors(), HasSubstr(szReason));
    }
}

// Measures at once in a new job, as a prism stands there.
std::string Open(const std::string& strJob)
{
    return "prism P1 45 97.5 35\ntarget 45 97.5\ntap Survey\npress ENTER F2\ntype " + strJob +
           "\npress F1 F1 F1\nexpect 60000 Survey: " + strJob + '\n';
}

TEST(Program, TheLastMeasurementIsStoredBeforeTheEnd)
{
    ASSERT_TRUE(PrepareDataFolders().isEmpty());
    for (const auto& [szJob, szKeys, bTwoFaces] : {std::tuple("Quay", "F1", false), {"Pier", "SHIFT F4", true}}) {
        RunC oDay(Open(szJob) + "press " + szKeys + '\n');
        EXPECT_EQ(oDay.GetExitCode(), 0) << oDay.GetErrors();
        RunC oNext("tap Manage\ntap Data\nexpect 60000 Points (2)\n");
        EXPECT_EQ(oNext.GetExitCode(), 0) << oNext.GetErrors();
        std::string strJob;
        ASSERT_TRUE(BSS::BIO::LoadFile(CDT::FIL::PathMapC::getRoot(1) / "Job" / (szJob + std::string(".job")), strJob));
        EXPECT_EQ(strJob.find("_DeltaSlopeDist") != std::string::npos, bTwoFaces) << "between the faces";
    }
}

TEST(Program, ALastMeasurementThatFailsIsTold)
{
    const std::string strMeasure = Open("Mole") + "target 120 97.5\npress F1\n";
    RunC oRun(strMeasure);
    EXPECT_EQ(oRun.GetExitCode(), 1);
    EXPECT_THAT(oRun.GetErrors(), HasSubstr("No prism was found"));
    RunC oWanted("prism P1 45 97.5 35\ntarget 120 97.5\ntap Survey\npress F1 F1\nexpect 60000 No prism was found\n");
    EXPECT_EQ(oWanted.GetExitCode(), 0) << oWanted.GetErrors();

    RunC oAverage("tap Configure\ntap EDM & QTK Settings\npress LEFT DOWN LEFT\nexpect 60000 Avg Max #Dist\n"
                  "press F1 ESC\nexpect 60000 Main Menu\n" +
                  Open("Sluice") + "press F1\n");
    EXPECT_EQ(oAverage.GetExitCode(), 1);
    EXPECT_THAT(oAverage.GetErrors(), HasSubstr("No point was stored"));
}

TEST(Program, ALastKeyWhoseValueIsRefusedIsTold)
{
    RunC oRun(Open("Weir") + "press DOWN\ntype 12345\npress F1\n");
    EXPECT_EQ(oRun.GetExitCode(), 1);
    EXPECT_THAT(oRun.GetErrors(), HasSubstr("Allowed: "));
    RunC oWanted("prism P1 45 97.5 35\ntarget 45 97.5\ntap Survey\npress F1 DOWN\ntype 12345\npress F1\n"
                 "expect 60000 Allowed: \n");
    EXPECT_EQ(oWanted.GetExitCode(), 0) << oWanted.GetErrors();
}

TEST(Program, AllSamplesHaveRoomOnAnEmptyCard)
{
    for (const bool bEmpty : {true, false}) {
        RunC oRun("expect 60000 Main Menu\n", {"SAMPLES"});
        EXPECT_EQ(oRun.GetExitCode(), 0) << oRun.GetErrors();
        const std::string strOutput = oRun.GetOutput();
        EXPECT_THAT(strOutput, HasSubstr("Sample site: " + std::string(bEmpty ? "laid" : "left out")));
        EXPECT_THAT(strOutput, testing::Not(HasSubstr(bEmpty ? "left out" : "laid on")));
    }
}

TEST(Program, RunsASecondTimeOnlyWhenAskedTo)
{
    RunC oFirst("shot first\nexpect 300000 until it is ended\n");
    ASSERT_TRUE(QTest::qWaitFor([] { return QFile::exists(GetScreenshotFolder() + "/first.png"); }, PATIENCE));

    RunC oSecond("");
    EXPECT_EQ(oSecond.GetExitCode(), 1);
    EXPECT_THAT(oSecond.GetErrors(), HasSubstr("runs already"));
    EXPECT_EQ(RunC("expect 60000 Main Menu\n", {"MULTINST"}).GetExitCode(), 0);
}

TEST(Program, SetsADamagedSettingsFileAsideAndStarts)
{
    const std::filesystem::path oFile = BSS::UTI::RegistryC::Instance().GetFile();
    std::filesystem::create_directories(oFile.parent_path());
    std::ofstream(oFile) << "[Soft\x01\xFF";

    RunC oRun("expect 60000 Main Menu\n");
    EXPECT_EQ(oRun.GetExitCode(), 0);
    EXPECT_THAT(oRun.GetErrors(), HasSubstr("is damaged"));
    EXPECT_TRUE(std::filesystem::exists(oFile.string() + ".damaged"));
}
