#include "Appframe/Measuring/MeasurementGps.h"

#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Settings/ConnectGsm.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Configurator.h"
#include "Registry/Messages.h"

namespace GPM {
namespace {
struct UserPositionT {
    SDI::PositionC position;
    SDI::GPSMeasDataC measurement;
    OBS::SubjectC changed;
};

UserPositionT& UserPosition()
{
    static UserPositionT s_oPosition;
    return s_oPosition;
}

std::unique_ptr<SetupMeasurmentGPSC> s_poSetupMeasurement;

ABL::ControllerFactoryC<ABL::SurveyBaseControllerGpsC, 123> s_oController;
ABL::FunctionCommandFactoryC<ChangeSurveyMode, 46, 9130, 9130, 0, ChangeSurveyModeExecTester> s_oCommand;
} // namespace

SurveyModelC::SurveyModelC(ABL::SurveyModelC* decorated) : SurveyModelDecoratorC(decorated) {}

void SurveyModelC::LoadSurveyModifierFromConfig() {}

void SurveyModelC::Restore() {}

MeasurementGpsC::MeasurementGpsC()
    : m_poResults(std::make_unique<ABL::MeasResultsC>()),
      m_poIds(std::make_unique<ABL::IdGeneratorC>(ABL::IdGeneratorC::TC_Survey)),
      m_poPhone(std::make_unique<ABL::ConnectGsmC>())
{}

MeasurementGpsC::~MeasurementGpsC() = default;

bool MeasurementGpsC::IsMeasEngineAttached()
{
    auto* const configurator = CCF::CommonConfiguratorC::c_poInstance;
    return configurator && configurator->getMeasEngController();
}

bool MeasurementGpsC::CheckMeasEngine()
{
    const bool isAttached = IsMeasEngineAttached();
    if (!isAttached)
        ABL::ShowMessage(MSG::NoAntenna);
    return isAttached;
}

void MeasurementGpsC::ActivateMeasurement() {}

void MeasurementGpsC::DeactivateMeasurement() {}

void MeasurementGpsC::SetSurveyModel(SurveyModelC* model)
{
    m_poModel = model;
    m_poResults->SetModel(model);
    m_poIds->SetPointIdModel(model);
}

bool MeasurementGpsC::StartOccupation()
{
    CheckMeasEngine();
    return false;
}

bool MeasurementGpsC::StartOccupation(unsigned long, bool)
{
    return StartOccupation();
}

void MeasurementGpsC::StopOccupation() {}

void MeasurementGpsC::AbortOccupation()
{
    SetSurveyState(SS_Ready);
}

bool MeasurementGpsC::Store()
{
    return false;
}

void MeasurementGpsC::SaveCanceledPointToMdb() {}

void MeasurementGpsC::CloseSurvey() {}

bool MeasurementGpsC::HandleEndSurvey()
{
    return false;
}

bool MeasurementGpsC::CheckCQLimit()
{
    return true;
}

void MeasurementGpsC::ShowMsgLine() {}

long MeasurementGpsC::GetLoggingKind() const
{
    return 1;
}

void MeasurementGpsC::OnMeasDataUpdate() {}

void MeasurementGpsC::OnOccupationDone() {}

void MeasurementGpsC::OnTimerTick() {}

void MeasurementGpsC::OnConfigChanged() {}

void MeasurementGpsC::OnRefStationData() {}

void MeasurementGpsC::OnExtAsciiData() {}

void MeasurementGpsC::OnPosStateChanged(bool) {}

void MeasurementGpsC::HandlePointAveraging() {}

void MeasurementGpsC::InitAmbKinematic() {}

void MeasurementGpsC::InitAmbStatic() {}

void MeasurementGpsC::InitAmbKnownPnt(const SDI::PositionC&, unsigned long) {}

void MeasurementGpsC::SetSurveyState(SurveyStateT state)
{
    m_eState = state;
    UpdateDisplay(state);
}

bool MeasurementGpsC::CheckCompleteReferenceData()
{
    return false;
}

ABL::MeasResultsC* MeasurementGpsC::GetMeasResults()
{
    return m_poResults.get();
}

ABL::IdGeneratorC* MeasurementGpsC::GetIdGenerator()
{
    return m_poIds.get();
}

ABL::ConnectGsmC* MeasurementGpsC::GetConnectGsm()
{
    return m_poPhone.get();
}

ODM::DbApplicationRefC MeasurementGpsC::CreateApplication(const char*, long, long, long)
{
    return {};
}

SetupMeasurmentGPSC* SetupMeasurmentGPSC::GetInstance()
{
    if (!s_poSetupMeasurement)
        s_poSetupMeasurement = std::make_unique<SetupMeasurmentGPSC>();
    return s_poSetupMeasurement.get();
}

void SetupMeasurmentGPSC::ClearInstance()
{
    if (s_poSetupMeasurement && s_poSetupMeasurement->m_bClearance)
        s_poSetupMeasurement.reset();
}

void SetupMeasurmentGPSC::UpdateDisplay(SurveyStateT state)
{
    if (m_poUpdateSubject)
        m_poUpdateSubject->Notify(static_cast<unsigned short>(state));
}

void InitMenuPanelControllerC::OnControllerActivated()
{
    MeasurementGpsC::CheckMeasEngine();
    Close(EC_KEY_ESC);
}

void GpsPositionHelperC::Start()
{
    m_oObserver.Attach(UserPosition().changed);
}

long GpsPositionHelperC::GetUserPosition(unsigned short, unsigned long, SDI::PositionC& position,
                                         SDI::GPSMeasDataC& measurement) const
{
    position = UserPosition().position;
    measurement = UserPosition().measurement;
    return position.GetNumOfDimensions() > 0;
}

void GpsPositionHelperC::Publish(const SDI::PositionC& position, const SDI::GPSMeasDataC& measurement)
{
    UserPosition().position = position;
    UserPosition().measurement = measurement;
    UserPosition().changed.Notify();
}

void ChangeSurveyMode() {}

bool ChangeSurveyModeExecTester::CanExecute() const
{
    return MessagesDisabled() ? MeasurementGpsC::IsMeasEngineAttached() : MeasurementGpsC::CheckMeasEngine();
}
} // namespace GPM

namespace ABL {
SurveyBaseControllerGpsC::SurveyBaseControllerGpsC(GUI::ControllerC* parent) : MapControllerC(-1, nullptr, parent) {}

void SurveyBaseControllerGpsC::UpdateDisplay(SurveyStateT) {}

void SurveyBaseControllerGpsC::OnControllerActivated()
{
    CheckMeasEngine();
    Close(EC_KEY_ESC);
}
} // namespace ABL
