#pragma once

#include "Simulator/Nimbosim/FirmwareThread.h"
#include "Simulator/Nimbosim/HostOptions.h"
#include "Simulator/Nimbosim/Preparation.h"
#include "Toolbox/Observer.h"

#include <QFileDialog>
#include <QMainWindow>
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

    // One of the project's, or one with prepared data, plays on data of its own and asks to switch off first.
    void PlayFile(const QString& strFile);

protected:
    void closeEvent(QCloseEvent*) override;

private:
    enum class AfterStopT { Stay, Close, Start, Show };

    void FitToDisplay();
    void ShowTarget();
    void MakeMenus();
    void ConnectFirmware();
    void OnKey(int iKey, bool bPressed);
    void OnPicture(const QImage&);
    void OnHostMessage(unsigned short unMessage, unsigned long ulData);
    void OnFirmwareEnded(int iResult);
    void OnHardware(unsigned short unEvent, unsigned long ulData);
    void OnPlayingEnded(unsigned short unEvent, unsigned long ulData);

    void StartFirmware();
    void RequestStop(AfterStopT);
    void FollowCardSetting();
    void SwitchSensor(bool bSensorBoard);
    void ShowMacro(const QString& strFile = {});
    void Play(const QString& strFile);
    void PrepareAndPlay(const QString& strFile);
    void Show(const QString& strFile);
    void LeaveSandbox();
    QString ChooseSequence(QFileDialog::AcceptMode);
    void FailToPlay(const QString& strMessage);
    void StartRecording();
    void TakeScreenshot();
    void RunTests();

    // In a box, or on standard error when nobody sits in front
    void Tell(const QString& strMessage, const QString& strDetails = {});
    void TellWhyItStopped(const QString& strMessage);

    const HostOptionsT m_oOptions;
    InstrumentFaceC* m_poFace;
    DebugOutputC* m_poDebugOutput;
    TargetDialogC* m_poTarget = nullptr;
    std::unique_ptr<TestRunC> m_poTestRun;
    QLabel* m_poMacro;
    QAction* m_poCard = nullptr;
    QAction* m_poSensorBoard = nullptr;
    std::unique_ptr<SandboxC> m_poSandbox;
    FirmwareThreadC m_oFirmware;

    QString m_strSequenceFolder;
    QString m_strShow;
    QString m_strPendingPlay;
    PreparationC m_oPreparation;
    bool m_bPlaying = false;
    bool m_bStarting = false;
    AfterStopT m_eAfterStop = AfterStopT::Stay;
    std::optional<bool> m_oCardSetting;
    int m_iExitCode = 0;

    OBS::ObserverC m_oHostMessages{&MainWindowC::OnHostMessage, this};
    OBS::ObserverC m_oHardware{&MainWindowC::OnHardware, this};
    OBS::ObserverC m_oPlayingEnded{&MainWindowC::OnPlayingEnded, this};
};
