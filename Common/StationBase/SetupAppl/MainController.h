#pragma once

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Measuring/PointId.h"
#include "Common/StationBase/Config/Corrections.h"
#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/StandardDialog.h"
#include "Toolbox/Observer.h"

namespace ABL {
class DataManagementPointCtrlC;
class DMSettingsC;
} // namespace ABL
namespace WBL {
class SetupConfigModelC;
class SetupModelC;
} // namespace WBL

namespace WBL {
// Points that can be a station or a backsight: those with coordinates, each id once
ABL::DMSettingsC GetKnownPointSettings();

// Method, station and instrument height
class MainDialogC : public GUI::StandardDialogC {
public:
    explicit MainDialogC(SetupModelC&);

    void OnDialogActivated() override;

    // After something was open above
    void ReadAgain();

    // Takes the lines into the model and puts station and instrument height into force. False: the user was told, and
    // the setup in force has not changed
    bool ApplyInput();

private:
    enum LineT : long {
        LI_Method = 1,
        LI_CoordSource,
        LI_NewId,
        LI_Point,
        LI_RetainedId,
        LI_InstrumentHeight,
        LI_Job,
        LI_HeightSource,
        LI_StationHeight,
        LI_Fixpoints,
        LI_Scale
    };

    void AddMethods();
    void AddCoordSources();
    void AddStation();
    void AddTargets();

    // Unless the user has typed others
    void ShowFormerSetup();

    void OnLineChanged(unsigned short event, unsigned long line);

    // Shows the lines that the method and the source of the coordinates ask for
    void UpdateLayout();
    void RefreshScale();
    void RefreshPointIdKey();
    void SelectJob();
    void OnCoordSourceChanged();
    void OpenFixpointJob();
    void ListPoints();
    void TakePoint();

    // Where the known points come from, if they are needed; else the user is told
    bool HasFixpoints();

    bool ChoosePlaceOfPoint();
    bool ApplyPoint(WPI::InstrumentSetupC&);
    bool ApplyRetained(const WPI::InstrumentSetupC&);
    bool ApplyNewId();
    void ApplyFixpoints(WPI::InstrumentSetupC&);
    StringC GetStationId() const;
    bool Refuse(unsigned long message, LineT line);
    LineT GetStationIdLine() const;
    GUI::ComboLineCtrlC& Line(LineT) const;

    SetupModelC& m_oModel;
    ABL::DataManagementPointCtrlC* m_poPoint = nullptr;
    ABL::JobComboBoxC* m_poJobs = nullptr;

    // Ids of new stations
    UTL::RefPtrC<ABL::PointIdModelC> m_poIds;
    ABL::IdGeneratorC m_oIdGenerator;

    OBS::MultipleObserverC m_oLineObserver;
    OBS::ObserverC m_oConfigObserver;
};

class MainControllerC : public GUI::ControllerC {
public:
    MainControllerC(SetupModelC*, SetupConfigModelC*);

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;
    bool ConfirmClose(bool byUser) override;
    void Resume() override;

private:
    void Continue();
    void ShowCorrections(long child, CorrectionsControllerC::PageT);
    void ShowConfig();
    void AskForOpenSetup();
    void ContinueOpenSetup();

    SetupModelC& m_oModel;
    SetupConfigModelC& m_oConfig;
    MainDialogC* m_poDialog;
    bool m_bFirstActivation = true;
};
} // namespace WBL
