#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Registry.h"
#include "Baselink/System.h"
#include "Common/Samples/Sample.h"
#include "Screenkit/Keys.h"
#include "Screenkit/Test/QtEnvironment.h"
#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/HostOptions.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Simulator/Nimbosim/InstrumentFace.h"
#include "Simulator/Nimbosim/RunLock.h"
#include "Simulator/Nimbosim/Sandbox.h"
#include "Simulator/Nimbosim/SettingsDialog.h"
#include "Simulator/Nimbosim/TargetDialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QTabWidget>
#include <QTest>
#include <QTreeWidget>
#include <barrier>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

TEST(HostOptions, AcceptsEverySpellingOfASwitch)
{
    const HostOptionsT oOptions = ParseOptions({"autostart", "-AutoStop", "/MULTINST", "PLAY=/tmp/a.keys"});
    EXPECT_TRUE(oOptions.bAutoStart);
    EXPECT_TRUE(oOptions.bAutoStop);
    EXPECT_TRUE(oOptions.bMultInst);
    EXPECT_FALSE(oOptions.bBeepOff);
    EXPECT_EQ(oOptions.strPlay, "/tmp/a.keys");
    EXPECT_EQ(oOptions.strFault, "");
}

TEST(InstrumentFace, DrawnKeyAndPcKeyDoTheSame)
{
    InstrumentFaceC oFace;
    for (const int iScale : {1, 2, 3}) {
        oFace.resize(oFace.minimumSize() * iScale + QSize(17, 5));
        for (const InstrumentKeyT& oKey : GetInstrumentKeys()) {
            if (oKey.iKey == GUI::KEY_SIGN) // the PC has a hyphen
                continue;
            QSignalSpy oSpy(&oFace, &InstrumentFaceC::Key);
            QTest::mouseClick(&oFace, Qt::LeftButton, {}, oFace.ToWidget(oKey.oPlace).center().toPoint());
            QTest::keyClick(&oFace, static_cast<Qt::Key>(oKey.aPcKeys[0] != 0 ? oKey.aPcKeys[0] : oKey.iKey));
            ASSERT_EQ(oSpy.count(), 4) << oKey.szLabel;
            for (int i = 0; i < 4; ++i) {
                EXPECT_EQ(oSpy[i][0].toInt(), oKey.iKey);
                EXPECT_EQ(oSpy[i][1].toBool(), i % 2 == 0);
            }
        }
    }
}

TEST(InstrumentFace, LettersArriveAsCharacters)
{
    InstrumentFaceC oFace;
    QSignalSpy oSpy(&oFace, &InstrumentFaceC::Key);
    QTest::keyClick(&oFace, 'B', Qt::ShiftModifier);
    ASSERT_EQ(oSpy.count(), 4); // held SHIFT around the letter
    EXPECT_EQ(oSpy[0][0].toInt(), GUI::KEY_SHIFT);
    EXPECT_EQ(oSpy[1][0].toInt(), 'B');
    EXPECT_EQ(oSpy[2][0].toInt(), 'B');
}

TEST(InstrumentFace, WhatASequenceDoesLightsForAMoment)
{
    InstrumentFaceC oFace;
    const auto See = [&] { return oFace.grab().toImage(); };
    const QImage oBefore = See();
    const auto AreaOfChange = [&](const QImage& oNow) {
        QRect oArea;
        for (int iY = 0; iY < oNow.height(); ++iY)
            for (int iX = 0; iX < oNow.width(); ++iX)
                if (oNow.pixel(iX, iY) != oBefore.pixel(iX, iY))
                    oArea |= QRect(iX, iY, 1, 1);
        return oArea;
    };
    for (const InstrumentKeyT& oKey : GetInstrumentKeys()) {
        oFace.ShowInput(oKey.iKey, {});
        const QRect oLit = AreaOfChange(See());
        EXPECT_TRUE(oLit.isValid() && oFace.ToWidget(oKey.oPlace).adjusted(-2, -2, 2, 3).contains(oLit))
            << oKey.szLabel;
    }
    See().save("key-lit.png");
    oFace.ShowInput(0, {100, 50});
    const QPoint oTouch = AreaOfChange(See()).center();
    EXPECT_LE((oTouch - QPoint(128, 80)).manhattanLength(), 2) << "the screen begins at 28, 30";
    See().save("touch-lit.png");
    EXPECT_TRUE(QTest::qWaitFor([&] { return See() == oBefore; }));
}

TEST(Target, KeepsTheFullPrecisionOfItsAngles)
{
    ASSERT_EQ(SEN::ChangeScene("target -0.0001 100.1234 12.3456"), "");
    auto& oStore = BSS::UTI::RegistryC::Instance();
    EXPECT_NEAR(oStore.GetDouble("Settings", "fHzAngle"), 6.283183736384, 1e-11);
    EXPECT_NEAR(oStore.GetDouble("Settings", "fVAngle"), 1.572734689462, 1e-11);
    EXPECT_NEAR(oStore.GetDouble("Settings", "fSlopeDist"), 12.3456, 1e-9);
    EXPECT_NE(SEN::ChangeScene("target 0 100 -1"), "");
    EXPECT_NEAR(oStore.GetDouble("Settings", "fSlopeDist"), 12.3456, 1e-9);
}

TEST(TargetDialog, PlacesMovesAndRemovesWhatStandsInTheField)
{
    ASSERT_EQ(SEN::ChangeScene("tube 350 99 -1.5 2 5 60"), "");
    ASSERT_EQ(SEN::ChangeScene("prism B7 45 97.5 35"), "");
    TargetDialogC oDialog(nullptr);
    oDialog.show();
    auto& oList = *oDialog.findChild<QTreeWidget*>();
    const auto Input = [&](int iRow) {
        return oDialog.findChild<QTabWidget*>()->currentWidget()->findChildren<QDoubleSpinBox*>().at(iRow);
    };
    const auto Placed = [] { return SEN::ToText(SEN::ReadScene().oField); };
    const auto Click = [&](const QString& strButton) {
        for (auto* poButton : oDialog.findChildren<QPushButton*>())
            if (poButton->text() == strButton)
                poButton->click();
        return Placed();
    };
    ASSERT_EQ(oList.topLevelItemCount(), 2);
    oList.setCurrentItem(oList.topLevelItem(1));
    Input(4)->setValue(6.5);
    EXPECT_EQ(Click("Place"), "prism B7 45 97.5 35; tube 350 99 -1.5 2 6.5 60");

    oList.setCurrentItem(oList.topLevelItem(0));
    oDialog.findChild<QLineEdit*>("prism name")->setText("B8");
    Input(0)->setValue(120.0001);
    QTest::keyClick(Input(0), Qt::Key_Return);
    EXPECT_EQ(Placed(), "prism B7 45 97.5 35; prism B8 120.0001 97.5 35; tube 350 99 -1.5 2 6.5 60");
    EXPECT_EQ(oList.topLevelItem(1)->text(0), "B8");
    QApplication::processEvents();
    oDialog.grab().save("target-dialog.png");

    oList.setCurrentItem(oList.topLevelItem(0));
    EXPECT_EQ(Click("Remove"), "prism B8 120.0001 97.5 35; tube 350 99 -1.5 2 6.5 60");
}

TEST(TargetDialog, WhatIsTypedReplacesTheNumber)
{
    ASSERT_TRUE(SEN::WriteField({}));
    ASSERT_EQ(SEN::ChangeScene("target 45 97.5 35"), "");
    TargetDialogC oDialog(nullptr);
    const auto Aim = [&](const std::vector<const char*>& vszTexts) {
        oDialog.Open();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&oDialog));
        QApplication::processEvents();
        for (const char* const szText : vszTexts) {
            QTest::keyClicks(QApplication::focusWidget(), szText);
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
            QApplication::processEvents();
        }
        oDialog.close();
    };
    auto& oStore = BSS::UTI::RegistryC::Instance();
    Aim({"12", "88,25", "7.5"});
    EXPECT_NEAR(oStore.GetDouble("Settings", "fHzAngle"), 0.188495559, 1e-9); // 12 gon
    EXPECT_NEAR(oStore.GetDouble("Settings", "fVAngle"), 1.386227758, 1e-9);
    EXPECT_EQ(oStore.GetDouble("Settings", "fSlopeDist"), 7.5);

    Aim({"100"}); // the next opening begins at Hz again
    EXPECT_NEAR(oStore.GetDouble("Settings", "fHzAngle"), 1.570796327, 1e-9);
    EXPECT_EQ(oStore.GetDouble("Settings", "fSlopeDist"), 7.5);
}

TEST(Dialogs, TabGoesInReadingOrder)
{
    ASSERT_TRUE(BSS::HAL::GnssAntennaC::SetFixText("47.4 9.6 452.1 0.012 BASE"));
    ASSERT_TRUE(SEN::WriteField({}));
    TargetDialogC oTarget(nullptr);
    SettingsDialogC oSettings(nullptr, false);
    for (const auto& [poDialog, iStops] : {std::pair<QDialog*, int>(&oTarget, 22), {&oSettings, 10}}) {
        poDialog->show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(poDialog));
        std::vector<QWidget*> vpoStops{QApplication::focusWidget()};
        const auto GetPlace = [&](QWidget* po) { return QRect(po->mapTo(poDialog, QPoint()), po->size()); };
        while (true) {
            QTest::keyClick(vpoStops.back(), Qt::Key_Tab);
            QWidget* const poNext = QApplication::focusWidget();
            if (poNext == vpoStops.front())
                break;
            const QRect oFrom = GetPlace(vpoStops.back());
            const QRect oTo = GetPlace(poNext);
            EXPECT_TRUE(oTo.top() > oFrom.top() || oTo.left() > oFrom.right())
                << vpoStops.size() << ": from " << oFrom.top() << " to " << oTo.top();
            vpoStops.push_back(poNext);
            ASSERT_LT(vpoStops.size(), 100U);
        }
        EXPECT_GE(vpoStops.size(), iStops) << poDialog->windowTitle().toStdString();
        poDialog->hide();
    }
}

TEST(TargetDialog, GivesTheAntennaItsPosition)
{
    using BSS::HAL::GnssAntennaC;
    ASSERT_TRUE(GnssAntennaC::SetFixText("47.4 9.6 452.1 0.012 BASE"));
    TargetDialogC oDialog(nullptr);
    oDialog.show();
    const auto oBoxes = oDialog.findChildren<QGroupBox*>();
    auto& oBox = **std::ranges::find(oBoxes, true, &QGroupBox::isCheckable);
    const auto Apply = [&] {
        oDialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Apply)->click();
        return GnssAntennaC::GetFix();
    };
    QApplication::processEvents();
    oDialog.grab().save("target-dialog-gnss.png");
    oBox.findChildren<QDoubleSpinBox*>().at(0)->setValue(-33.1234567891);
    const auto ooMoved = Apply();
    ASSERT_TRUE(ooMoved);
    EXPECT_NEAR(ooMoved->dLatitude, -33.1234567891, 1e-10);
    EXPECT_NEAR(ooMoved->dHeight, 452.1, 1e-9);
    EXPECT_EQ(ooMoved->strReference, "BASE");
    oBox.setChecked(false);
    EXPECT_FALSE(Apply());
}

void AddJobWithAPoint(const wchar_t* szName)
{
    SMP::CardC(CDT::FIL::PathMapC::getRoot(1)).AddJob(szName, 0, [](ODM::DbDatabaseC& oJob) {
        SMP::AddControlPoint(oJob, L"P1", 2000, 1000, 100);
    });
}

TEST(RunLock, OnlyALivingProgramHoldsIt)
{
    std::ofstream("killed.lock") << ::getpid();
    for (const char* const szFile : {"new.lock", "killed.lock"}) {
        for (const char* const szTime : {"first", "after it has ended"}) {
            SCOPED_TRACE(testing::Message() << szFile << ", " << szTime);
            const RunLockC oLock(szFile);
            EXPECT_FALSE(oLock.IsHeldByAnother());
            EXPECT_TRUE(RunLockC(szFile).IsHeldByAnother());
            EXPECT_TRUE(RunLockC(szFile).IsHeldByAnother()) << "the second one's end takes nothing away";
        }
    }
    EXPECT_FALSE(RunLockC("/proc/none/new.lock").IsHeldByAnother());
}

TEST(RunLock, OfProgramsThatStartTogetherOneHoldsIt)
{
    for (int iRound = 0; iRound < 50; ++iRound) {
        std::filesystem::remove("together.lock");
        std::atomic<int> iHolders = 0;
        std::barrier oTogether(4);
        const auto fnStart = [&] {
            oTogether.arrive_and_wait();
            const RunLockC oLock("together.lock");
            iHolders += !oLock.IsHeldByAnother();
            oTogether.arrive_and_wait();
        };
        {
            std::array<std::jthread, 4> oPrograms;
            std::ranges::generate(oPrograms, [&] { return std::jthread(fnStart); });
        }
        ASSERT_EQ(iHolders, 1);
    }
}

TEST(Sandbox, KeepsTheUsersWorkWhenTheProgramWasKilled)
{
    ASSERT_TRUE(PrepareDataFolders().isEmpty());
    const pid_t iProgram = ::fork();
    if (iProgram == 0) {
        const SandboxC oShow;
        AddJobWithAPoint(L"Shown");
        oShow.GoOn();
        AddJobWithAPoint(L"Bridge");
        AddJobWithAPoint(L"Damaged");
        std::ofstream(CDT::FIL::PathMapC::getRoot(1) / "Job" / "Damaged.job") << "what is left";
        ::_exit(0);
    }
    ASSERT_EQ(::waitpid(iProgram, nullptr, 0), iProgram);

    SandboxC::ClearLeft();
    const std::string strMessage = OAL::TakeMessages();
    EXPECT_THAT(strMessage, testing::AllOf(testing::HasSubstr("Bridge"), testing::HasSubstr("Damaged")));
    const std::filesystem::path oJobs = CDT::FIL::PathMapC::getRoot(1) / "Job";
    std::string strDamaged;
    EXPECT_TRUE(BSS::BIO::LoadFile(oJobs / "Damaged.job", strDamaged));
    EXPECT_EQ(strDamaged, "what is left") << "in doubt it is his";
    EXPECT_TRUE(std::filesystem::exists(oJobs / "Bridge.job"));
    EXPECT_FALSE(std::filesystem::exists(oJobs / "Shown.job"));
    SandboxC::ClearLeft();
    EXPECT_EQ(OAL::TakeMessages(), "");
}

TEST(SettingsDialog, SaysWhatEachInstrumentHasAndFitsIt)
{
    SettingsDialogC oDialog(nullptr, false);
    auto* const poInstruments = oDialog.findChild<QComboBox*>();
    for (const char* const szText : {"60: 0.5\u2033, motors, target recognition", "64: 7\u2033, turned by hand",
                                     "167: 0.5\u2033, no distance meter", "27: GNSS controller"})
        EXPECT_GE(poInstruments->findText(szText), 0) << szText;
    EXPECT_TRUE(oDialog.findChild<QCheckBox*>("HWOptionMotor")->isChecked());
    poInstruments->setCurrentIndex(poInstruments->findData(64));
    oDialog.findChild<QCheckBox*>("InternalMemory")->setChecked(false);
    oDialog.accept();
    EXPECT_EQ(GetHostNumber("Configuration", "SensorType"), 64U);
    EXPECT_EQ(GetHostNumber("Configuration", "HWOptionMotor"), 0U);
    EXPECT_EQ(GetHostNumber("Configuration", "HWOptionQTK"), 0U);
    EXPECT_EQ(GetHostNumber("Configuration", "InternalMemory"), 0U);
}
