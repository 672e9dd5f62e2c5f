#pragma once

#include "Simulator/Nimbosim/FirmwareThread.h"
#include "Simulator/Nimbosim/HostOptions.h"
#include "Simulator/Nimbosim/Preparation.h"
#include "Toolbox/Observer.h"

#include <QFileDialog>
#include <QMainWindow>
#include <QTimer>
#include <functional>
#include <memory>
#include <optional>

class DebugOutputC;
class InstrumentFaceC;
class QLabel;
class SandboxC;
class TargetDialogC;
class TestRunC;

// The instrument's face with the simulator's menus.
class MainWindowC : public QMainWindow {
    Q_OBJECT
public:
    explicit MainWindowC(const HostOptionsT&, const PreparationC& = {});
    ~MainWindowC() override;

    // One of the project's, or one with prepared data, is a show: it plays on data of its own, from OFF. These stay in
    // force until the instrument is off for good, something else is played, or the show fails.
    void PlayFile(const QString& strFile);

protected:
    bool event(QEvent*) override;
    void closeEvent(QCloseEvent*) override;

private:
    using NextT = std::function<void()>;

    void FitToDisplay();
    void ShowTarget();
    void MakeMenus();
    void ConnectFirmware();
    bool MayUse(bool bPressed);
    bool MayAnswer();
    void OnKey(int iKey, bool bPressed, bool bClicked = false);
    void OnPicture(const QImage&);
    void OnHostMessage(unsigned short unMessage, unsigned long ulData);
    void OnFirmwareEnded(int iResult);
    void OnHardware(unsigned short unEvent, unsigned long ulData);
    void OnPlayingEnded(unsigned short unEvent, unsigned long ulData);
    void OnStaysOn(unsigned short unEvent, unsigned long ulData);

    void StartFirmware();
    void RequestStop(const NextT&, bool bAsked = false);
    void StopAtOnce();
    void StopNow(bool bDone);
    void FollowCardSetting();
    void SwitchSensor();
    QString ChooseSequence(QFileDialog::AcceptMode);
    void Play(const QString& strFile);
    void PrepareAndPlay(const QString& strFile);
    void FailToPlay(int iExitCode, const QString& strMessage, const QString& strDetails = {});

    // Whose data are in force
    void Show(const QString& strFile);
    void LeaveShow(const NextT&);
    void AskToSwitchOff(bool bAllowed, const NextT& fnWhenOff);
    void AskToKeep(const QStringList& oJobs, const NextT&);
    void BringBackData(const NextT&);
    void FollowData();

    void ShowState();
    void StartRecording();
    void TakeScreenshot();
    void RunTests();

    // In a box, or on standard error when nobody sits in front
    void Tell(const QString& strMessage, const QString& strDetails = {});

    const HostOptionsT m_oOptions;
    InstrumentFaceC* m_poFace;
    DebugOutputC* m_poDebugOutput;
    TargetDialogC* m_poTarget = nullptr;
    std::unique_ptr<TestRunC> m_poTestRun;
    QLabel* m_poState;
    QAction* m_poCard = nullptr;
    std::unique_ptr<SandboxC> m_poSandbox;
    FirmwareThreadC m_oFirmware;

    QString m_strSequenceFolder;
    QString m_strSequence; // chosen last
    QString m_strPendingPlay;
    QString m_strPlayed;
    QString m_strRecorded;
    PreparationC m_oPreparation;
    bool m_bStarting = false;
    NextT m_fnWhenOff; // asked to switch off
    QTimer m_oStopping;
    std::optional<QString> m_ostrUnfinished; // what the screen held when it was stopped in the middle of something
    std::optional<bool> m_oCardSetting;
    int m_iExitCode = 0;

    OBS::ObserverC m_oHostMessages{&MainWindowC::OnHostMessage, this};
    OBS::ObserverC m_oHardware{&MainWindowC::OnHardware, this};
    OBS::ObserverC m_oPlayingEnded{&MainWindowC::OnPlayingEnded, this};
    OBS::ObserverC m_oStaysOn{&MainWindowC::OnStaysOn, this};
};
