#include "Common/StationBase/SetupAppl/ZephStationNewPnt.h"

#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Settings/ConnectGsm.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Configurator.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/OnePointLocalisation.h"
#include "Common/StationBase/SetupAppl/SetupMethods.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Common/StationBase/SetupAppl/SetupPosition.h"
#include "Common/StationBase/SetupAppl/SetupStorage.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Settings/UserConfigs.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Lines.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Lines.h"
#include "Screenkit/Locks.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using ABL::CommandFactoryContainerC;
using GpsT = GPM::MeasurementGpsC;
using L = GUI::ComboLineCtrlC;

bool LogsRawData()
{
    CCF::ZephStnRawDataLogConfigC logging;
    return logging.get() == CPI::RC_OK && logging.m_bOn;
}

bool StaysOnAfterMeasuring()
{
    NCF::PowerConfigC power;
    return power.get() == CPI::RC_OK && (!power.isGpsModePowerOffEnabled() || power.getGpsModePowerOffDelay() != 0);
}

void SwitchAntennaOff()
{
    UTL_VERIFY(CommandFactoryContainerC::ExecuteCommand(CMD::ResetGnss) == 0);
}

bool HasLocalSystem()
{
    const int kind = CVT::ActiveCoordSysC().GetKind();
    return kind != CVT::TransformationSetC::TSK_UNDEFINED && kind != CVT::TransformationSetC::TSK_NONE &&
           kind != CVT::TransformationSetC::TSK_WGS84;
}

void Tell(unsigned short token)
{
    GUI::DesktopC::MessageShow(token, 0, GUI::MessageDialogC::MT_Note, true);
}

class ZephStationNewPntDialogC : public GUI::StandardDialogC {
public:
    ZephStationNewPntDialogC(const WPI::InstrumentSetupC& setup, GPM::SurveyModelC& survey, const GpsT& measurement)
        : m_oSurvey(survey),
          m_oMeasurement(measurement),
          m_oEpochsObserver([this](unsigned short, unsigned long) { RefreshControls(); })
    {
        SetTitleTok(TXT::NewStationPoint);
        SetHelpTok(TXT::NoHelpAvailable);
        InsertEmptyLine();
        AddValue(1, L::IC_String, TXT::StationID)->SetString(setup.GetStationId());
        AddValue(2, L::IC_Distance, TXT::InstrumentHt)->SetValueStd(setup.GetInstrumentHeight());
        InsertEmptyLine();
        AddByNumber(LIN::GnssAntennaHeight);
        InsertEmptyLine();
        AddByNumber(LIN::GnssTime);
        AddValue(LIN::RtkPositions, L::IC_Integer, TXT::RTKPositions);
        AddValue(LI_Logged, L::IC_Integer, TXT::MsdPPObs);
        AddByNumber(LIN::GnssQuality);
        AddByNumber(LIN::GnssDilution);
        m_oEpochsObserver.Attach(survey.GetStaticEpochsSubject());
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
        auto* const positions = GUI::GetLine(*this, LIN::RtkPositions);
        positions->SetValueStd(static_cast<double>(m_oSurvey.GetStaticEpochs()));
        positions->SetInvisible((m_oSurvey.GetSurveyModifier() & GPM::SurveyModelC::SM_NoCounts) || !configurator ||
                                !configurator->isRtmeInConfigured() ||
                                m_oMeasurement.GetSurveyState() == GpsT::SS_Ready);
        auto* const logged = GUI::GetLine(*this, LI_Logged);
        const long epochs = ABL::SensorManagerC::GetLoggedEpochs();
        logged->SetValueStd(static_cast<double>(epochs));
        logged->SetInvisible((m_oSurvey.GetSurveyModifier() & GPM::SurveyModelC::SM_NoCounts) || !LogsRawData() ||
                             m_oMeasurement.GetSurveyState() == GpsT::SS_Ready);
    }

private:
    static constexpr long LI_Logged = 249;

    L* AddValue(long id, L::InputControlT kind, int label)
    {
        return GUI::AddLine(*this, {.id = id, .kind = kind, .label = label, .state = L::CS_FocusUnable});
    }

    void AddByNumber(unsigned short line)
    {
        GUI::AddLine(*this, ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(line, &m_oSurvey), line);
    }

    GPM::SurveyModelC& m_oSurvey;
    const GpsT& m_oMeasurement;
    OBS::ObserverC m_oEpochsObserver;
};
} // namespace

std::unique_ptr<GUI::ControllerC> CreateNewStationPointController(SetupModelC* model)
{
    return std::make_unique<ZephStationNewPntControllerC>(model);
}

bool ZephStationMeasurementC::StartOccupation()
{
    constexpr unsigned long MINUTE_MS = 60000;
    NCF::PowerConfigC power;
    if (!LogsRawData() || power.get() != CPI::RC_OK)
        return SetupMeasurmentGPSC::StartOccupation();
    const unsigned long delay = power.getGpsModePowerOffDelay() * MINUTE_MS;
    return StartOccupation(delay, power.isGpsModePowerOffEnabled() && delay != 0);
}

void ZephStationMeasurementC::OnOccupationDone()
{
    SetupMeasurmentGPSC::OnOccupationDone();
    if (LogsRawData() && !ABL::SensorManagerC::IsZephStationActivated())
        SwitchAntennaOff();
}

ZephStationNewPntControllerC::ZephStationNewPntControllerC(SetupModelC* model,
                                                           std::unique_ptr<ZephStationMeasurementC> measurement)
    : m_oModel(*model),
      m_poSurvey(new GPM::SurveyModelC),
      m_poLocalisation(new OnePointLocalisationModelC),
      m_poMeasurement(std::move(measurement)),
      m_oUpdateObserver([this](unsigned short, unsigned long) { OnStateChanged(); }),
      m_oStoreObserver([this](unsigned short, unsigned long) { Store(); })
{
    SetModel(model);
    SDI::GPSAntHeightC antennaHeight;
    antennaHeight.SetHeight(model->m_oInstrumentSetup.GetInstrumentHeight(), false);
    m_poSurvey->SetStaticAntHeight(antennaHeight);
    m_poMeasurement->SetSurveyModel(m_poSurvey.Get());
    m_poMeasurement->SetUpdateSubject(&m_oUpdateSubject);
    m_poMeasurement->GetConnectGsm()->SetControledFk(this, SHF3);
    m_poMeasurement->GetConnectGsm()->UseRealTimeConfigForPort();
    m_poMeasurement->GetMeasResults()->SetPointAveragingAllowed(true);
    if (const auto* const method = FindSetupMethod(model->menu.method))
        m_poMeasurement->GetMeasResults()->SetApplicationSource(GetCoordinateSource(method->code));
    m_oUpdateObserver.Attach(&m_oUpdateSubject);
    m_oStoreObserver.Attach(&m_oStoreSubject);
    AddDialog(DLG_NewStationPnt,
              std::make_unique<ZephStationNewPntDialogC>(model->m_oInstrumentSetup, *m_poSurvey, *m_poMeasurement),
              true);
}

ZephStationNewPntControllerC::~ZephStationNewPntControllerC() = default;

void ZephStationNewPntControllerC::Open(ChildT id, std::unique_ptr<GUI::ControllerC> child)
{
    DestroyController(id);
    AddController(id, std::move(child));
    SetActiveController(id);
}

void ZephStationNewPntControllerC::OnControllerActivated()
{
    UpdateDisplay();
    ControllerC::OnControllerActivated();
    CheckCoordSystem();
}

// Without a local system the user defines one by this point or chooses one.
void ZephStationNewPntControllerC::CheckCoordSystem()
{
    if (HasLocalSystem())
        return m_poMeasurement->ActivateMeasurement();
    if (GUI::LockCoordSysCmdExecuteC::IsLocked()) {
        ABL::ShowMessage(MSG::NotPossibleNow);
        return void(Close(EC_KEY_ESC));
    }
    GUI::MessageDialogC question;
    ABL::MsgDefC(MSG::NoGnssCoordSystem, 0).ApplyTo(question);
    question.SetFunctionKey(F5, {TXT::LOCAL});
    if (CCF::HasProperty(CCF::PROP_COORD_SYSTEMS))
        question.SetFunctionKey(F6, {TXT::CSYS});
    question.Execute();
    if (question.GetResultAsFK() == F5) {
        m_poLocalisation->m_strStationID = m_oModel.m_oInstrumentSetup.GetStationId();
        Open(CTL_OnePntLocal, std::make_unique<OnePointLocalisationControllerC>(m_poLocalisation.Get()));
    } else if (question.GetResultAsFK() == F6) {
        Open(CTL_CrdSysMan, ABL::ControllerFactoryContainerC::CreateController(CTR::CoordSystems));
    } else {
        Close(EC_KEY_ESC);
    }
}

void ZephStationNewPntControllerC::OnControllerClosed(long code)
{
    ControllerC::OnControllerClosed(code);
    if (m_poMeasurement->GetSurveyState() == GpsT::SS_Occupying)
        m_poMeasurement->AbortOccupation();
    if (m_poMeasurement->GetConnectGsm()->IsConnected())
        m_poMeasurement->GetConnectGsm()->Disconnect();
    m_poMeasurement->DeactivateMeasurement();
    if (code == EC_KEY_QUIT)
        m_poMeasurement->StopLogging();
}

bool ZephStationNewPntControllerC::ConfirmClose(bool byUser)
{
    const auto state = m_poMeasurement->GetSurveyState();
    if (!byUser || state == GpsT::SS_Ready)
        return true;
    if (m_poMeasurement->KeepsUser())
        return false;
    if (ABL::ShowMessage(MSG::AskStoreBeforeLeaving) == ABL::AnswerT::MBR_Yes) {
        // Storing ends this screen in its own way, after this refusal.
        m_oStoreSubject.Notify(0, 0);
        return false;
    }
    m_poMeasurement->SetSurveyState(GpsT::SS_Ready);
    m_poMeasurement->SaveCanceledPointToMdb();
    return true;
}

void ZephStationNewPntControllerC::OnActiveControllerClosed(long id, long code)
{
    const bool isConfirmed = code == EC_KEY_CONT;
    if (id == CTL_Corrections && isConfirmed) {
        Close(EC_KEY_CONT);
    } else if (id == CTL_PointAvg) {
        m_poMeasurement->GetMeasResults()->GetAveraging().OnEditorClosed();
        UpdateDisplay();
        Continue();
    } else if (id == CTL_InitRTME && isConfirmed) {
        m_poMeasurement->InitAmbStatic(); // the only way that its menu offers
    } else if (id == CTL_OnePntLocal && isConfirmed) {
        m_poMeasurement->ActivateMeasurement();
    } else if (id == CTL_CrdSysMan && isConfirmed) {
        CheckCoordSystem();
    } else if (id == CTL_OnePntLocal || id == CTL_CrdSysMan) {
        Close(EC_KEY_ESC);
    }
}

// --- Keys

void ZephStationNewPntControllerC::UpdateDisplay()
{
    const auto state = m_poMeasurement->GetSurveyState();
    const bool isReady = state == GpsT::SS_Ready;
    SetFunctionKey(F1, {isReady ? TXT::OCUPY : state == GpsT::SS_Occupying ? TXT::STOP : TXT::STORE});
    auto& averaging = m_poMeasurement->GetMeasResults()->GetAveraging();
    SetFunctionKey(SHF2, averaging.GetKeyTok(), [this, &averaging] { averaging.ShowEditor(*this, CTL_PointAvg); });
    m_poMeasurement->GetConnectGsm()->UpdateFunktionKeys();
    if (CommandFactoryContainerC::ExecuteCommand(CMD::RealTimePredictionCheck) != 0) {
        SetFunctionKey(SHF4, {TXT::INIT}, [this] {
            auto menu = std::make_unique<GPM::InitMenuPanelControllerC>();
            menu->DisableInitMode(1);
            menu->DisableInitMode(3);
            Open(CTL_InitRTME, std::move(menu));
        });
        EnableFunctionKey(SHF4, isReady);
    } else {
        HideFunctionKey(SHF4);
    }
    GetDialog(DLG_NewStationPnt)->RefreshControls();
}

void ZephStationNewPntControllerC::OnStateChanged()
{
    UpdateDisplay();
    if (m_poMeasurement->GetSurveyState() == GpsT::SS_Occupied &&
        (m_poSurvey->GetSurveyModifier() & GPM::SurveyModelC::SM_AutoStore))
        Store();
}

void ZephStationNewPntControllerC::OnF1Pressed()
{
    const auto state = m_poMeasurement->GetSurveyState();
    if (state == GpsT::SS_Occupied)
        return Store();
    if (state == GpsT::SS_Ready) {
        m_poMeasurement->StartOccupation();
        return;
    }
    const bool isLogging = ABL::SensorManagerC::GetLoggedEpochs() > 0;
    const bool goesOn = isLogging && StaysOnAfterMeasuring();
    if (goesOn)
        ABL::SensorManagerC::KeepLoggingInBackground();
    m_poMeasurement->StopOccupation();
    if (m_poMeasurement->GetSurveyState() != GpsT::SS_Occupied)
        return m_poMeasurement->StopLogging(); // the position was lost
    if (goesOn)
        return Tell(TXT::RawLoggingGoesOn);
    if (!isLogging)
        return;
    Tell(TXT::RawLoggingStopped);
    SwitchAntennaOff();
}

void ZephStationNewPntControllerC::OnSHF3Pressed()
{
    auto* const phone = m_poMeasurement->GetConnectGsm();
    phone->IsConnected() ? phone->Disconnect() : phone->Connect();
}

// --- From the point to the station

void ZephStationNewPntControllerC::Store()
{
    auto* const results = m_poMeasurement->GetMeasResults();
    m_poSurvey->SetPointId(m_oModel.m_oInstrumentSetup.GetStationId());
    results->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    if (!m_poMeasurement->Store() || !results->Store())
        return;
    results->GetAveraging().Report(*this, CTL_PointAvg);
    m_poMeasurement->SetSurveyState(GpsT::SS_Ready);
    if (GetActiveControllerID() != CTL_PointAvg)
        Continue();
}

void ZephStationNewPntControllerC::Continue()
{
    auto* const results = m_poMeasurement->GetMeasResults();
    const auto& average = results->GetAveraging().GetHelper().GetAveragePoint();
    const auto point = results->GetAveraging().GetState() != ABL::AveragingT::Off && !average.IsNull()
                           ? average
                           : results->GetTechPointRef();
    SDI::PositionC position;
    const bool isRead = !point.IsNull() && ABL::TransactionManagerC::RunRead([&] {
        position = point->GetPosition();
        return !(point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted);
    });
    if (!isRead)
        return;
    if (position.GetCRS().GetHeightKind() == SDI::CrsC::HK_None) {
        position.GetCoords().SetOrd3(0);
        position.GetCRS().SetHeightKind(SDI::CrsC::HK_Ellipsoidal);
    }
    if ((!HasLocalSystem() && !Localise(position)) || !SetStation(position, point))
        return;
    if (!ComputeGeometricPpm(m_oModel.m_oInstrumentSetup.GetStationPosition()))
        Open(CTL_Corrections, ABL::ControllerFactoryContainerC::CreateController(CTR::Corrections));
    else if (m_poMeasurement->CheckCompleteReferenceData())
        Close(EC_KEY_CONT);
}

bool ZephStationNewPntControllerC::Localise(const SDI::PositionC& position)
{
    return m_poLocalisation->SetSourcePoint(position, m_oModel.m_oInstrumentSetup.GetStationId()) &&
           m_poLocalisation->DetermineTransformation() && m_poLocalisation->StoreCoordinateSystem();
}

bool ZephStationNewPntControllerC::SetStation(SDI::PositionC position, const ODM::DbTechnicalPointRefC& point)
{
    auto& setup = m_oModel.m_oInstrumentSetup;
    if (!ConvertToLocalGrid(position) || position.GetNumOfDimensions() < 3 || !UTL_VERIFY(setup.Get()))
        return false;
    m_oModel.station.point = point;
    m_oModel.station.isHeightMissing = false;
    setup.SetStationPosition(position);
    return UTL_VERIFY(ActivateRemoteWmxIntrumentSetup(&setup));
}
} // namespace WBL
