#include "Appframe/Measuring/MeasurementGps.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Measuring/IdWatch.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Settings/ConnectGsm.h"
#include "Appframe/Settings/GnssLimits.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Configurator.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Hardware.h"
#include "Baselink/Resources.h"
#include "Baselink/System.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Registry/Messages.h"
#include "Registry/Messages10085.h"
#include "Registry/Texts.h"
#include "Registry/Texts10085.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Drawing/GnssIcons.h"

#include <cmath>
#include <cstring>
#include <numbers>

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

ABL::FunctionCommandFactoryC<ChangeSurveyMode, CMD::ChangeSurveyMode, TXT::FUNCWMXSurveyGPSSurvey,
                             TXT::SurveyByStationOrAntenna, 0, ChangeSurveyModeExecTester>
    s_oCommand;

// The mean of the epochs at one point. Their errors are taken to be correlated: the quality is their mean one.
class OccupationC {
public:
    long GetEpochs() const { return m_lEpochs; }
    const SDI::PositionC& GetMean() const { return m_oMean.position; }
    const SDI::GPSMeasDataC& GetMeasurement() const { return m_oMean.measurement; }

    // False: it has been counted
    bool Add(const EpochT& epoch)
    {
        if (m_lEpochs == 0) {
            m_oMean = epoch;
            m_lEpochs = 1;
            return true;
        }
        auto& measurement = m_oMean.measurement;
        const auto duration = epoch.measurement.GetTime().absDiff(measurement.GetTime());
        if (duration == measurement.GetOccupationTime())
            return false;
        measurement.SetOccupationTime(duration);
        ++m_lEpochs;

        constexpr double TURN = 2 * std::numbers::pi;
        auto& mean = m_oMean.position.GetCoords();
        const auto& next = epoch.position.GetCoords();
        const double toEast = std::remainder(next.GetOrd2() - mean.GetOrd2(), TURN);
        mean = {Mix(mean.GetOrd1(), next.GetOrd1()), std::remainder(mean.GetOrd2() + Mix(0.0, toEast), TURN),
                Mix(mean.GetOrd3(), next.GetOrd3())};

        auto quality = m_oMean.position.GetQuality();
        const auto &a = quality.GetQMatrix(), &b = epoch.position.GetQuality().GetQMatrix();
        quality.SetQMatrix({Mix(a.GetQ11(), b.GetQ11()), Mix(a.GetQ12(), b.GetQ12()), Mix(a.GetQ13(), b.GetQ13()),
                            Mix(a.GetQ22(), b.GetQ22()), Mix(a.GetQ23(), b.GetQ23()), Mix(a.GetQ33(), b.GetQ33())});
        m_oMean.position.SetQuality(quality);
        return true;
    }

private:
    template <class T>
    T Mix(T mean, T next) const
    {
        return mean + (next - mean) / static_cast<T>(m_lEpochs);
    }

    EpochT m_oMean;
    long m_lEpochs = 0;
};

// Of the point whose corrections the antenna gets, 0 when the job does not know it. Inside a transaction.
unsigned long GetReferenceStationRecord(ODM::DbDatabaseC& job)
{
    const StringC id = GetReferenceStation();
    const auto point = id.empty() ? ODM::DbTechnicalPointRefC() : ABL::DBCommonFunctionsC::GetMain(id, &job);
    if (point.IsNull())
        return 0;
    for (const auto& station : ODM::DbGpsReferenceStationExtentC(&job).SetupIterator()) {
        if (station->GetStationPoint() == point)
            return station.GetUniqueId();
    }
    const ODM::DbGpsReferenceStationRefC station(ODM::DbGpsReferenceStationC::CreateGpsReferenceStation(&job));
    station->SetStationPoint(point);
    return station.GetUniqueId();
}

// The antenna has no number of its own: it is part of the instrument. Inside a transaction.
ODM::DbInstrumentInfoRefC GetReceiverRecord(ODM::DbDatabaseC& job)
{
    SDI::InstrumentInfoDataC receiver;
    receiver.SetInstrumentFamily("GNSS");
    receiver.SetInstrumentType("Antenna");
    unsigned long serial = 0;
    auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController();
    if (hardware && hardware->getNvRamController().getSerialNo(serial) == CPI::RC_OK)
        receiver.SetInstrumentSerialNum(std::to_string(serial));
    for (const auto& known : ODM::DbInstrumentInfoExtentC(&job).SetupIterator()) {
        if (known->GetInstrumentInfoData() == receiver)
            return known;
    }
    const ODM::DbInstrumentInfoRefC record(ODM::DbInstrumentInfoC::CreateInstrumentInfo(&job));
    record->SetInstrumentInfoData(receiver);
    record->SetInstrumentGroup(SDI::PositionC::IG_Gnss);
    return record;
}

class GnssResultsC : public ABL::MeasResultsC {
public:
    std::optional<SDI::GPSMeasDataC> m_oMeasurement;

private:
    bool StoreMeasData(ODM::DbTechnicalPointC* point, bool) override
    {
        if (!m_oMeasurement)
            return true;
        m_oMeasurement->SetReferenceStationId(
            GetReferenceStationRecord(*ABL::AppSystemInfoC::GetMeasJobDatabase(true)));
        point->SetGPSMeasData(*m_oMeasurement);
        return true;
    }
};

CCF::OccupationConfigC LoadOccupationSettings()
{
    CCF::OccupationConfigC settings;
    return settings.get() == CPI::RC_OK ? settings : CCF::OccupationConfigC();
}

// None: nothing is logged
template <class RecordT>
std::optional<unsigned long> LoadLoggingInterval()
{
    RecordT logging;
    return logging.get() == CPI::RC_OK && logging.m_bOn ? std::optional(logging.m_ulIntervalMs) : std::nullopt;
}

// Qualities are kept with seven digits.
bool IsWithin(const SDI::PositionC& position, double limit)
{
    return GetQuality(position) <= limit * (1 + 1e-6);
}

bool IsLongEnough(const OccupationC& occupation)
{
    const auto settings = LoadOccupationSettings();
    if (!settings.m_bAutoStop)
        return false;
    const auto limits = LimitsT::Load();
    return settings.m_lStopCriterion == SC_Quality ? IsWithin(occupation.GetMean(), limits.stopQuality)
                                                   : occupation.GetEpochs() >= limits.stopPositions;
}

// None: the user has been told why
std::optional<EpochT> RequireEpoch()
{
    if (!MeasurementGpsC::CheckMeasEngine())
        return std::nullopt;
    auto epoch = EpochT::GetLast();
    if (!epoch)
        ABL::ShowMessage(MSG10085::NoPosition);
    return epoch;
}

void Tell(unsigned short token)
{
    GUI::DesktopC::MessageShow(token, GNSS_SURVEY, GUI::MessageDialogC::MT_Note, true);
}

void Initialise()
{
    if (RequireEpoch())
        Tell(TXT10085::Initialised);
}

constexpr unsigned long KEY_SurveyMode = 3;

bool IsGnssSurveyChosen()
{
    bool isChosen = false;
    CPI::TemporaryArchiveC archive(GNSS_SURVEY, KEY_SurveyMode);
    if (archive.Load())
        archive >> isChosen;
    return isChosen;
}
} // namespace

std::optional<EpochT> EpochT::GetLast()
{
    constexpr unsigned short USER_POSITION = 1;
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    const auto* const status = system ? system->getCommonStatusController() : nullptr;
    EpochT epoch;
    if (status && status->getPosition(status->getPositionHandleLast(USER_POSITION), epoch.position, epoch.measurement))
        return epoch;
    return std::nullopt;
}

double GetQuality(const SDI::PositionC& position)
{
    double quality = std::nan("");
    position.CalculateCQ(3, quality);
    return quality;
}

StringC GetReferenceStation()
{
    using BSS::HAL::GnssAntennaC;
    const auto fix = GnssAntennaC::IsAttached() ? GnssAntennaC::GetFix() : std::nullopt;
    return fix ? UTL::FromUtf8(fix->strReference) : StringC();
}

SurveyModelC::SurveyModelC(ABL::SurveyModelC* decorated) : SurveyModelDecoratorC(decorated) {}

void SurveyModelC::LoadSurveyModifierFromConfig()
{
    SetSurveyModifier((GetSurveyModifier() & ~SM_AutoStore) |
                      (LoadOccupationSettings().m_bAutoStore ? SM_AutoStore : 0));
}

void SurveyModelC::Restore()
{
    SurveyModelDecoratorC::Restore();
    SetOccupation(0, 0);
}

void SurveyModelC::SetStaticAntHeight(const SDI::GPSAntHeightC& height)
{
    m_oAntennaHeight = height;
    m_oOccupationSubject.Notify(NC_ON_VALUE_CHANGED);
}

void SurveyModelC::SetOccupation(long epochs, long seconds)
{
    m_lEpochs = epochs;
    m_lSeconds = seconds;
    m_oEpochsSubject.Notify(NC_ON_VALUE_CHANGED);
    m_oOccupationSubject.Notify(NC_ON_VALUE_CHANGED);
}

struct MeasurementGpsC::PartsT {
    explicit PartsT(MeasurementGpsC& owner)
        : ticks([this, &owner](unsigned short, unsigned long) {
              ShowIcons();
              owner.OnTimerTick();
          })
    {}

    // Unless a total station's screen is measuring above this one
    void ShowIcons()
    {
        auto* const configurator = CCF::CommonConfiguratorC::c_poInstance;
        if (!sensor.IsActivatedLast() && ABL::SensorManagerC::IsActivated(0))
            return HideIcons();
        showsIcons = true;
        GUI::ShowGnssIcons(GUI::GnssIconsT{.hasPosition = EpochT::GetLast().has_value(),
                                           .hasRealTimeLink = configurator && configurator->isRtmeInConfigured(),
                                           .isLogging = ABL::SensorManagerC::GetLoggedEpochs() > 0});
    }

    void HideIcons()
    {
        if (std::exchange(showsIcons, false))
            GUI::ShowGnssIcons({});
    }

    GnssResultsC results;
    ABL::IdGeneratorC ids{ABL::IdGeneratorC::TC_Survey};
    ABL::IdWatchC idWatch{[this] { return &ids; }};
    ABL::ConnectGsmC phone;
    ABL::SensorManagerC sensor{1};
    OccupationC occupation;
    GUI::TimerC timer;
    OBS::ObserverC ticks;
    bool showsIcons = false;
};

MeasurementGpsC::MeasurementGpsC() : m_poParts(std::make_unique<PartsT>(*this)) {}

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

void MeasurementGpsC::ActivateMeasurement()
{
    // Often enough to miss no epoch
    constexpr unsigned long LOOK_MS = 250;
    m_poParts->sensor.Activate();
    m_poParts->idWatch.Attach();
    m_poParts->ticks.Attach(m_poParts->timer.GetSubject());
    m_poParts->timer.SetTimerMs(LOOK_MS, LOOK_MS);
    m_poParts->ShowIcons();
    OnTimerTick();
    if (m_eState == SS_Ready && LoadOccupationSettings().m_bAutoOccupy && EpochT::GetLast())
        StartOccupation();
}

void MeasurementGpsC::DeactivateMeasurement()
{
    m_poParts->timer.KillTimer();
    m_poParts->ticks.Detach();
    m_poParts->sensor.Deactivate();
    m_poParts->idWatch.Detach();
    m_poParts->HideIcons();
}

void MeasurementGpsC::SetSurveyModel(SurveyModelC* model)
{
    m_poModel = model;
    m_poParts->results.SetModel(model);
    m_poParts->ids.SetPointIdModel(model);
}

void MeasurementGpsC::OnTimerTick()
{
    if (!m_poModel)
        return;
    if (m_eState == SS_Occupied) {
        if (ABL::SensorManagerC::IsBackGroundLogging())
            m_poModel->GetStaticEpochsSubject()->Notify(); // raw data are still counted
        return;
    }
    const auto epoch = EpochT::GetLast();
    if (m_eState == SS_Ready)
        return ShowPosition(epoch ? epoch->position : SDI::PositionC());
    if (m_poParts->occupation.GetEpochs() == 0)
        return; // a derived class occupies in its own way
    if (epoch)
        return AddEpoch(*epoch);
    AbortOccupation();
    ABL::ShowMessage(MSG10085::PositionLost);
}

void MeasurementGpsC::AddEpoch(const EpochT& epoch)
{
    auto& occupation = m_poParts->occupation;
    if (!occupation.Add(epoch))
        return;
    ShowPosition(occupation.GetMean());
    m_poModel->SetOccupation(
        occupation.GetEpochs(),
        static_cast<long>(occupation.GetMeasurement().GetOccupationTime().getAsMilliseconds() / 1000));
    if (IsLongEnough(occupation))
        OnOccupationDone();
}

void MeasurementGpsC::ShowPosition(const SDI::PositionC& antenna)
{
    auto ground = antenna;
    const bool isKnown = antenna.GetNumOfDimensions() > 0;
    if (isKnown)
        ground.GetCoords().SetOrd3(antenna.GetHeight() - m_poModel->GetStaticAntHeight().GetHeight());
    if (ground == m_poModel->GetPosition())
        return;
    const bool wasKnown = m_poModel->GetPosition().GetNumOfDimensions() > 0;
    m_poModel->SetPosition(ground);
    if (isKnown != wasKnown)
        OnPosStateChanged(isKnown);
}

bool MeasurementGpsC::StartOccupation()
{
    return StartOccupation(0, false);
}

bool MeasurementGpsC::StartOccupation(unsigned long powerOffDelayMs, bool powerOff)
{
    if (!m_poModel || m_eState != SS_Ready)
        return false;
    const auto epoch = RequireEpoch();
    if (!epoch)
        return false;
    m_poModel->LoadSurveyModifierFromConfig();
    m_poModel->SetOccupyTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    const auto interval = GetLoggingKind() == 1 ? LoadLoggingInterval<CCF::RawDataLogConfigC>()
                                                : LoadLoggingInterval<CCF::ZephStnRawDataLogConfigC>();
    if (interval)
        ABL::SensorManagerC::StartLogging(*interval, powerOff ? powerOffDelayMs : 0);
    SetSurveyState(SS_Occupying);
    AddEpoch(*epoch);
    return true;
}

// A position that was lost just now counts as well.
void MeasurementGpsC::StopOccupation()
{
    OnTimerTick();
    if (m_eState == SS_Occupying)
        OnOccupationDone();
}

void MeasurementGpsC::OnOccupationDone()
{
    SetSurveyState(SS_Occupied);
}

void MeasurementGpsC::AbortOccupation()
{
    SetSurveyState(SS_Ready);
}

bool MeasurementGpsC::Store()
{
    const auto& occupation = m_poParts->occupation;
    if (m_eState != SS_Occupied || occupation.GetEpochs() == 0)
        return false;
    if (!CheckCQLimit()) {
        AbortOccupation();
        return false;
    }
    ShowPosition(occupation.GetMean()); // the antenna height may have been corrected
    m_poParts->results.m_oMeasurement = occupation.GetMeasurement();
    m_poParts->results.m_oMeasurement->SetAntHeight(m_poModel->GetStaticAntHeight());
    return true;
}

void MeasurementGpsC::SaveCanceledPointToMdb()
{
    AbortOccupation();
}

bool MeasurementGpsC::HandleEndSurvey()
{
    const bool isSingle = m_poModel && (m_poModel->GetSurveyModifier() & SurveyModelC::SM_SinglePoint);
    if (isSingle)
        CloseSurvey();
    return isSingle;
}

bool MeasurementGpsC::CheckCQLimit()
{
    const auto limits = LimitsT::Load();
    if (!limits.checksQuality || IsWithin(m_poParts->occupation.GetMean(), limits.maxQuality))
        return true;
    ABL::ShowMessage(MSG10085::QualityOverLimit);
    return false;
}

void MeasurementGpsC::InitAmbKinematic()
{
    Initialise();
}

void MeasurementGpsC::InitAmbStatic()
{
    Initialise();
}

void MeasurementGpsC::InitAmbKnownPnt(const SDI::PositionC&, unsigned long)
{
    Initialise();
}

bool MeasurementGpsC::KeepsUser() const
{
    if (m_eState == SS_Occupying)
        ABL::ShowNote(RSC::LoadTxt(GNSS_SURVEY, TXT10085::StopEnds));
    return m_eState == SS_Occupying;
}

void MeasurementGpsC::SetSurveyState(SurveyStateT state)
{
    m_eState = state;
    m_poParts->sensor.SetMeasurementState(state == SS_Occupying);
    if (state != SS_Occupying && !ABL::SensorManagerC::IsBackGroundLogging())
        ABL::SensorManagerC::StopLogging();
    if (state == SS_Ready) {
        m_poParts->occupation = {};
        if (m_poModel)
            m_poModel->SetOccupation(0, 0);
    }
    UpdateDisplay(state);
}

ABL::MeasResultsC* MeasurementGpsC::GetMeasResults()
{
    return &m_poParts->results;
}

ABL::IdGeneratorC* MeasurementGpsC::GetIdGenerator()
{
    return &m_poParts->ids;
}

ABL::ConnectGsmC* MeasurementGpsC::GetConnectGsm()
{
    return &m_poParts->phone;
}

ODM::DbApplicationRefC MeasurementGpsC::CreateApplication(const char* name, long domain, long number, long version)
{
    using RecordT = ODM::DbApplicationC;
    auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
    ODM::DbApplicationRefC application;
    const auto write = [&] {
        const std::wstring wideName(name, name + std::strlen(name));
        const RecordT prototype(wideName.c_str(), static_cast<RecordT::ApplDomainKindT>(domain), number);
        application = RecordT::CreateApplication(job, &prototype);
        const double now = GUI::EditTimeCtrlC::GetActualTime();
        application->SetVersion(version);
        application->SetCreationTime(now);
        application->SetModificationTime(now);
        application->ModifyApplInfoFlag(RecordT::AI_Incomplete, 0);
        application->SetInstrumentInfo(GetReceiverRecord(*job));
        return true;
    };
    return job && ABL::WriteToJob(write) ? application : ODM::DbApplicationRefC();
}

void SetupMeasurmentGPSC::StopLogging()
{
    ABL::SensorManagerC::StopLogging();
}

void SetupMeasurmentGPSC::UpdateDisplay(SurveyStateT state)
{
    if (m_poUpdateSubject)
        m_poUpdateSubject->Notify(static_cast<unsigned short>(state));
}

void GpsPositionHelperC::Start()
{
    constexpr unsigned long LOOK_MS = 500;
    m_oObserver.Attach(UserPosition().changed);
    m_oTicks.Attach(m_oTimer.GetSubject());
    m_oTimer.SetTimerMs(LOOK_MS, LOOK_MS);
    AskAntenna();
}

void GpsPositionHelperC::Stop()
{
    m_oTimer.KillTimer();
    m_oTicks.Detach();
    m_oObserver.Detach();
}

// An antenna that was taken off has lost its position.
void GpsPositionHelperC::AskAntenna()
{
    const bool wasAttached = std::exchange(m_bAttached, MeasurementGpsC::IsMeasEngineAttached());
    if (!wasAttached && !m_bAttached)
        return;
    const auto epoch = EpochT::GetLast().value_or(EpochT());
    if (epoch.position != UserPosition().position || epoch.measurement != UserPosition().measurement)
        Publish(epoch.position, epoch.measurement);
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

void ChangeSurveyMode()
{
    const bool isChosen = !IsGnssSurveyChosen();
    CPI::TemporaryArchiveC archive(GNSS_SURVEY, KEY_SurveyMode, 1);
    archive << isChosen;
    archive.Store();
    Tell(isChosen ? TXT10085::SurveyByAntenna : TXT10085::SurveyByStation);
}

unsigned long GetSurveyCommand()
{
    const bool isUsable =
        MeasurementGpsC::IsMeasEngineAttached() && ABL::CommandFactoryContainerC::GetFactory(GNSS_SURVEY);
    return isUsable && IsGnssSurveyChosen() ? GNSS_SURVEY : CMD::Survey;
}

bool ChangeSurveyModeExecTester::CanExecute() const
{
    return MessagesDisabled() ? MeasurementGpsC::IsMeasEngineAttached() : MeasurementGpsC::CheckMeasEngine();
}
} // namespace GPM
