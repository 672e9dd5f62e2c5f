#include "Appframe/Measuring/AutoLog.h"

#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Sensor.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Lines.h"

namespace ABL {
namespace {
using L = GUI::ComboLineCtrlC;
constexpr short MASK_Auto = 3;
constexpr unsigned long REFRESH_MS = 500;

// Measurements do not come to the millisecond: so far beside its time one still counts.
constexpr double EARLY_MS = 50;
constexpr double LATE_MS = 300;
enum LineIdT : long { ID_Count = 1001, ID_Distance, ID_Height };

double PlanDistance(const SDI::PositionC& a, const SDI::PositionC& b)
{
    return std::hypot(a.GetNorth() - b.GetNorth(), a.GetEast() - b.GetEast());
}

double HeightDifference(const SDI::PositionC& a, const SDI::PositionC& b)
{
    const bool hasHeights = a.GetNumOfDimensions() == 3 && b.GetNumOfDimensions() == 3;
    return hasHeights ? std::abs(a.GetHeight() - b.GetHeight()) : 0;
}

// Where the points beside the recorded ones lie.
class OffsetControllerC : public GUI::ControllerC {
public:
    OffsetControllerC(AutoLogOffsetModelC& offset, const AutoLogOffsetModelC& other) : m_oOther(other)
    {
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        dialog->SetTitleTok(TXT::OffsetPoints);
        GUI::AddLine(*dialog, {.id = 1,
                               .kind = L::IC_ComboBox,
                               .label = TXT::LogOffsetPoints,
                               .value = {[&offset] { return offset.IsOffsetEnabled(); },
                                         [&offset](bool on) { offset.SetOffsetEnabled(on); }},
                               .choices = {{TXT::No, 0}, {TXT::Yes, 1}}});
        GUI::AddLine(*dialog, {.id = 2,
                               .kind = L::IC_Distance,
                               .label = TXT::CrossOffset,
                               .value = {[&offset] { return offset.GetCrossOffset(); },
                                         [&offset](double value) { offset.SetCrossOffset(value); }},
                               .min = -100,
                               .max = 100});
        GUI::AddLine(*dialog, {.id = 3,
                               .kind = L::IC_Distance,
                               .label = TXT::HeightOffset,
                               .value = {[&offset] { return offset.GetHeightOffset(); },
                                         [&offset](double value) { offset.SetHeightOffset(value); }},
                               .min = -100,
                               .max = 100});
        GUI::AddLine(*dialog, {.id = ID_Prefix,
                               .label = TXT::IDPrefix,
                               .value = {[&offset] { return offset.GetIdPrefix(); },
                                         [&offset](const StringC& prefix) { offset.SetIdPrefix(prefix); }},
                               .maxChars = 4});
        AddDialog(0, std::move(dialog), true);
        SetFunctionKey(F1, {TXT::CONT});
    }

    void OnF1Pressed() override
    {
        const auto prefix = GUI::GetLine(static_cast<GUI::StandardDialogC&>(*GetDialog(0)), ID_Prefix)->GetString();
        if (prefix == m_oOther.GetIdPrefix())
            ShowMessage(MSG::NameTaken, prefix);
        else if (GetDialog(0)->TakeInput())
            Close(EC_KEY_CONT);
    }

private:
    static constexpr long ID_Prefix = 4;
    const AutoLogOffsetModelC& m_oOther;
};
} // namespace

OBS::SubjectC* AutoPntsConfigModelC::GetSubject()
{
    return &m_oSubject;
}

bool AutoPntsConfigModelC::IsAutoLogAvailable() const
{
    return m_bAvailable;
}

void AutoPntsConfigModelC::SetAutoLogAvailable(bool available)
{
    if (available == m_bAvailable)
        return;
    m_bAvailable = available;
    m_oSubject.Notify(NC_ON_AUTO_LOG_AVAILABLE_CHANGED, 0);
}

long AutoPntsConfigModelC::GetAutoLogCondition() const
{
    return m_lCondition;
}

void AutoPntsConfigModelC::SetAutoLogCondition(long condition)
{
    m_lCondition = condition;
}

long AutoPntsConfigModelC::GetAutoLogTimeDiff() const
{
    return m_lTimeDiff;
}

void AutoPntsConfigModelC::SetAutoLogTimeDiff(long ms)
{
    m_lTimeDiff = ms;
}

double AutoPntsConfigModelC::GetAutoLogDistDiff() const
{
    return m_dDistDiff;
}

void AutoPntsConfigModelC::SetAutoLogDistDiff(double difference)
{
    m_dDistDiff = difference;
}

double AutoPntsConfigModelC::GetAutoLogHeightDiff() const
{
    return m_dHeightDiff;
}

void AutoPntsConfigModelC::SetAutoLogHeightDiff(double difference)
{
    m_dHeightDiff = difference;
}

double AutoPntsConfigModelC::GetAutoLogStationaryLimit() const
{
    return m_dStationaryLimit;
}

void AutoPntsConfigModelC::SetAutoLogStationaryLimit(double limit)
{
    m_dStationaryLimit = limit;
}

long AutoPntsConfigModelC::GetAutoLogStationaryTime() const
{
    return m_lStationaryTime;
}

void AutoPntsConfigModelC::SetAutoLogStationaryTime(long ms)
{
    m_lStationaryTime = ms;
}

long AutoPntsConfigModelC::GetAutoLogStoreKind() const
{
    return m_lStoreKind;
}

bool AutoLogOffsetModelC::IsOffsetEnabled() const
{
    return m_bEnabled;
}

void AutoLogOffsetModelC::SetOffsetEnabled(bool on)
{
    m_bEnabled = on;
}

double AutoLogOffsetModelC::GetCrossOffset() const
{
    return m_dCrossOffset;
}

void AutoLogOffsetModelC::SetCrossOffset(double offset)
{
    m_dCrossOffset = offset;
}

double AutoLogOffsetModelC::GetHeightOffset() const
{
    return m_dHeightOffset;
}

void AutoLogOffsetModelC::SetHeightOffset(double offset)
{
    m_dHeightOffset = offset;
}

const StringC& AutoLogOffsetModelC::GetIdPrefix() const
{
    return m_strIdPrefix;
}

void AutoLogOffsetModelC::SetIdPrefix(const StringC& prefix)
{
    m_strIdPrefix = prefix;
}

StringC AutoLogOffsetModelC::MakePointId(const StringC& recorded) const
{
    return AddAffix(recorded, m_strIdPrefix, true);
}

SurveyModelC* AutoLogModelC::GetPointDescModel() const
{
    return m_poPointDescModel.Get();
}

bool AutoLogModelC::SetPointDescModel(SurveyModelC* model)
{
    m_poPointDescModel = model;
    return true;
}

void AutoLogModelC::SetOffsetConfigMode(bool on)
{
    m_bOffsetConfigMode = on;
}

bool AutoLogModelC::IsOffsetConfigMode() const
{
    return m_bOffsetConfigMode;
}

AutoLogRecorderI::~AutoLogRecorderI() = default;

AutoLogEngineC::AutoLogEngineC()
    : m_oMeasObserver([this](unsigned short event, unsigned long data) { OnDistanceEvent(event, data); })
{
    m_aoOffsetModel[0].SetIdPrefix(L"OS1_");
    m_aoOffsetModel[1].SetIdPrefix(L"OS2_");
}

AutoLogEngineC::~AutoLogEngineC() = default;

bool AutoLogEngineC::IsRunning() const
{
    return m_bRunning;
}

bool AutoLogEngineC::Start(bool restart)
{
    if (m_bRunning || !m_oMeasObserver.Attach(GetMeasSubject()))
        return false;
    m_bRunning = true;
    m_bPlaceStored = false;
    m_dPlaceTime = GetCurrentTime();
    if (restart)
        return true;
    m_oLastStored.reset();
    for (const auto& recorder : m_apoRecorder) {
        if (recorder)
            recorder->Restart();
    }
    return true;
}

void AutoLogEngineC::Stop(bool)
{
    m_oMeasObserver.Detach();
    m_bRunning = false;
    m_bStoreNext = false;
}

void AutoLogEngineC::StoreNextPosition()
{
    m_bStoreNext = m_bRunning;
}

void AutoLogEngineC::ShowOffsetPanel(long offsetType)
{
    if (offsetType == 0 || offsetType == 1)
        GUI::AppMgntC::ShowController(
            std::make_unique<OffsetControllerC>(m_aoOffsetModel[offsetType], m_aoOffsetModel[1 - offsetType]));
}

bool AutoLogEngineC::Store(unsigned short)
{
    // Points by time keep their beat, however long each takes; after a gap or a point out of turn it begins anew.
    const auto* const settings = dynamic_cast<AutoPntsConfigModelC*>(m_oConfigModelHandler.GetModel());
    const double now = GetCurrentTime();
    const double beat = m_dLastStoreTime + (settings ? settings->GetAutoLogTimeDiff() : 0);
    const bool isInBeat = m_oLastStored && now >= beat - EARLY_MS && now <= beat + LATE_MS;
    m_dLastStoreTime = isInBeat ? beat : now;
    m_oLastStored = m_oCurrentPosition;
    const auto* const model = m_oAutoLogModelHandler.GetModelAs<AutoLogModelC>();
    if (auto* const points = model ? model->GetPointDescModel() : nullptr)
        points->SetAutoStoredPointsCount(points->GetAutoStoredPointsCount() + 1);
    return true;
}

bool AutoLogEngineC::HasStopped(const AutoPntsConfigModelC& settings)
{
    const double now = GetCurrentTime();
    if (PlanDistance(m_oCurrentPosition, m_oPlace) > settings.GetAutoLogStationaryLimit()) {
        m_oPlace = m_oCurrentPosition;
        m_dPlaceTime = now;
        m_bPlaceStored = false;
    }
    const bool isDue = !m_bPlaceStored && now - m_dPlaceTime >= settings.GetAutoLogStationaryTime();
    m_bPlaceStored = m_bPlaceStored || isDue;
    return isDue;
}

bool AutoLogEngineC::IsDue(const AutoPntsConfigModelC& settings)
{
    using S = AutoPntsConfigModelC;
    const long condition = settings.GetAutoLogCondition();
    if (condition == S::ALC_User)
        return false;
    if (condition == S::ALC_StopAndGo)
        return HasStopped(settings);
    if (!m_oLastStored)
        return true;
    if (condition == S::ALC_Time)
        return GetCurrentTime() - m_dLastStoreTime >= settings.GetAutoLogTimeDiff() - EARLY_MS;
    const bool isFar = condition != S::ALC_Height && GetDistFromLast() >= settings.GetAutoLogDistDiff();
    const bool isHigh = condition != S::ALC_Distance && GetHeightFromLast() >= settings.GetAutoLogHeightDiff();
    return isFar || isHigh;
}

void AutoLogEngineC::OnNewMeasurement(unsigned short measHandle)
{
    const auto* const settings = dynamic_cast<AutoPntsConfigModelC*>(m_oConfigModelHandler.GetModel());
    if (!m_bRunning || !settings || !GetPosition(measHandle, m_oCurrentPosition))
        return;
    const bool isDue = IsDue(*settings);
    if (std::exchange(m_bStoreNext, false) || isDue)
        Store(measHandle);
}

bool AutoLogEngineC::GetPosition(unsigned short measHandle, SDI::PositionC& position)
{
    return CPI::Sensor()->GetPosition(measHandle, position);
}

double AutoLogEngineC::GetDistFromLast() const
{
    return m_oLastStored ? PlanDistance(m_oCurrentPosition, *m_oLastStored) : 0;
}

double AutoLogEngineC::GetHeightFromLast() const
{
    return m_oLastStored ? HeightDifference(m_oCurrentPosition, *m_oLastStored) : 0;
}

AutoLogPageC::AutoLogPageC(AutoLogEngineC* engine, AutoLogModelC* model, SurveyModelC* surveyModel)
    : m_poEngine(engine), m_poModel(model), m_poSurveyModel(surveyModel)
{
    auto* const points = model && model->GetPointDescModel() ? model->GetPointDescModel() : surveyModel;
    for (long id = 1; const auto& [line, application] : DisplayMaskT::Load(MASK_Auto).lines) {
        if (line > 1)
            GUI::AddLine(*this, ComboLineFactoryContainerC::CreateComboLineCtrl(line, points, application), id);
        ++id;
    }
    GUI::AddLine(*this,
                 {.id = ID_Count,
                  .kind = L::IC_Integer,
                  .label = TXT::PointsStored,
                  .value = {[points] { return static_cast<long>(points->GetAutoStoredPointsCount()); }, [](long) {}},
                  .state = L::CS_FocusUnable});
    GUI::AddLine(*this, {.id = ID_Distance,
                         .kind = L::IC_Distance,
                         .label = TXT::Distance,
                         .value = {[engine] { return engine->GetDistFromLast(); }, [](double) {}},
                         .state = L::CS_FocusUnable});
    GUI::AddLine(*this, {.id = ID_Height,
                         .kind = L::IC_Distance,
                         .label = TXT::HeightDiff,
                         .value = {[engine] { return engine->GetHeightFromLast(); }, [](double) {}},
                         .state = L::CS_FocusUnable});
    ShowKeys();
}

void AutoLogPageC::ShowKeys()
{
    const bool hasOffsets = m_poModel && m_poModel->IsOffsetConfigMode();
    SetFunctionKey(F1, {m_poEngine->IsRunning() ? TXT::STOP : TXT::START});
    SetFunctionKey(F3, {TXT::REC}, [this] { m_poEngine->StoreNextPosition(); });
    EnableFunctionKey(F3, m_poEngine->IsRunning());
    if (!hasOffsets)
        return;
    SetFunctionKey(F2, TXT::OFFS1, [this] { m_poEngine->ShowOffsetPanel(0); });
    SetFunctionKey(F5, TXT::OFFS2, [this] { m_poEngine->ShowOffsetPanel(1); });
}

void AutoLogPageC::OnDialogActivated()
{
    StandardDialogC::OnDialogActivated();
    SetTimer(REFRESH_MS, REFRESH_MS);
    ShowKeys();
}

void AutoLogPageC::OnTimer()
{
    for (const long id : {ID_Count, ID_Distance, ID_Height})
        GUI::GetLine(*this, id)->Load();
    const bool showsStop = GetFunctionKey(F1).label == TXT::STOP;
    if (showsStop != m_poEngine->IsRunning())
        ShowKeys();
}

void AutoLogPageC::OnF1Pressed()
{
    if (m_poEngine->IsRunning())
        m_poEngine->Stop(false);
    else
        m_poEngine->Start(false);
    ShowKeys();
}
} // namespace ABL
