#pragma once

#include "Appframe/Jobs/JobHelper.h"
#include "Common/StationBase/MeasCtrl/ApplicationRun.h"
#include "Common/StationBase/MeasCtrl/MeasuringController.h"
#include "Common/StationBase/SurveyAppl/SurveyConfig.h"
#include "Toolbox/Observer.h"

namespace ABL {
class AutoLogPageC;
class SurveyTabbedDlgC;
} // namespace ABL

namespace WBL {
class WblAutoLogEngineC;
class WblZephCodesDlgC;

// Controller 114, the survey screen: ALL, DIST and REC on pages of the user's choice and on the map. Others open it to
// measure one point, see the modifiers of ABL::SurveyModelC.
class SurveyControllerC : public MeasuringControllerC {
public:
    enum ScreenT : long { CTL_PointAveraging = 1, CTL_SurveyConfig = 3, CTL_RemoteHeight = 4, CTL_PositTelescope = 5 };
    SurveyControllerC();
    ~SurveyControllerC() override;

    SurveyConfigModelC* GetConfig() const { return m_poConfig.Get(); }
    void ShowConfigPanel();

    // Before each store, when the job is prepared: the point belongs to the survey's application record. False: the job
    // refuses. True without a job
    bool PrepareRun(MeasurementC&);

    // Points leave as serial records
    bool IsSerialOutputOn() const { return m_bSerialOutput; }

    void OnInitController() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;

    // Points are recorded while the screen is in front.
    void OnSuspend() override;
    void ContinueMeasurement() override;

    void OnActiveControllerClosed(long id, long code) override;

    void OnF4Pressed() override;
    void OnF5Pressed() override;
    void OnSHF2Pressed() override;
    void OnSHF3Pressed() override;
    void OnSHF4Pressed() override;

    void UpdateDisplay(SurveyStateT) override;
    void SetMeasData(unsigned short handle) override;
    void OnOperationDistEvent(unsigned short event, unsigned long operation) override;
    bool Store() override;
    bool StoreAndCheckAutoClose(bool& stored) override;
    bool StoreResults() override;
    void ProposeNextId() override;
    void OnConfigChanged(unsigned short event, unsigned long record) override;
    void OnContDistMeasConfigChanged() override;
    void OnHorizDistAvailableChanged(bool available) override;
    void OnWMXInstrumentSetupChanged() override;

protected:
    void ShowReadyKeys() override;
    void InitController() override;
    void OnMapSHF4Pressed() override;
    void OnMapSHF5Pressed() override;
    void OnEventArrived(unsigned short event, unsigned long datum) override;

private:
    // Only the survey application offers SETAZ, remote heights, automatic points and averages.
    bool IsSurveyApplication() const;
    bool IsPointAveragingOffered() const;
    bool HasModifier(unsigned long modifier) const;
    ABL::SurveyTabbedDlgC* GetPages() const;

    void ObserveSensors();
    void TakeConfig();
    void PrepareJob();
    void PreparePointId(const ABL::JobIdT& job);
    void PrepareMap();

    // Pages that come and go with the settings
    void UpdateAutoLogPage(bool show);
    void UpdateQuickCodePage(bool show);
    void InsertAutoLogPage(short index);
    void ShowAutoLogMask();
    short RemovePage(const GUI::BaseDialogC*);

    void ShowRemoteKey();
    void ShowRemoteHeight();
    void ShowExitKeys();
    void ShowTwoFaceKeys(bool canMeasure);
    void ShowAveragingKey();

    void HandlePointAveraging();
    void ShowPointAveragingPanel();

    void ShowSetHzAngleDlg();
    void OnSetupClosed();
    void TurnToSelectedPosition();

    UTL::RefPtrC<SurveyConfigModelC> m_poConfig;
    ABL::JobHelperC m_oMeasJob;
    ApplicationRunC m_oRun;

    // The job in which the point ids are counted; none before the first point
    std::optional<ABL::JobIdT> m_oIdsOf;

    // Outlives its page, which is destroyed first
    std::unique_ptr<WblAutoLogEngineC> m_poAutoLog;
    bool m_bRecordingSuspended = false;
    ABL::AutoLogPageC* m_poAutoLogPage = nullptr;
    WblZephCodesDlgC* m_poQuickCodePage = nullptr;

    bool m_bSerialOutput = false;

    // REMOT was pressed while the averages are shown.
    bool m_bRemoteWaits = false;

    // The setup waits for more targets.
    bool m_bSetupOpen = false;

    OBS::ObserverC m_oMapObserver;
    OBS::ObserverC m_oSystemConfigObserver;
    OBS::ObserverC m_oApplicationObserver;
    OBS::ObserverC m_oConfigObserver;
    OBS::MultipleObserverC m_oCodesObserver;
    OBS::MultipleObserverC m_oSensorObserver;
};
} // namespace WBL
