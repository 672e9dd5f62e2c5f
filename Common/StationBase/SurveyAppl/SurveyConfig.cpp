#include "Common/StationBase/SurveyAppl/SurveyConfig.h"

#include "Appframe/Codes/ZephCodes.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Measuring/Survey.h"
#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/Config/ConfigDistMeas.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"
#include "Screenkit/Lines.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using L = GUI::ComboLineCtrlC;
using S = ABL::AutoPntsConfigModelC;
using MeasT = SDI::WMXMeasDataC;

// Intervals by hundredths of a second
const std::vector<GUI::ChoiceT> INTERVALS = {{TXT::Seconds0_1, 10},  {TXT::Seconds0_2, 20},  {TXT::Seconds0_5, 50},
                                             {TXT::Seconds1, 100},   {TXT::Seconds2, 200},   {TXT::Seconds3, 300},
                                             {TXT::Seconds4, 400},   {TXT::Seconds5, 500},   {TXT::Seconds6, 600},
                                             {TXT::Seconds10, 1000}, {TXT::Seconds15, 1500}, {TXT::Seconds20, 2000},
                                             {TXT::Seconds30, 3000}, {TXT::Seconds60, 6000}};

// When points are recorded. What the two lines below the rule mean depends on it.
class AutoPointsPageC : public GUI::StandardDialogC {
    enum LineT : long { ID_On = 1, ID_Rule, ID_First, ID_Second, ID_Mode };

public:
    explicit AutoPointsPageC(SurveyConfigModelC& model) : m_oModel(model)
    {
        SetHelpTok(TXT::AutoLogHelp);
        GUI::AddLine(
            *this,
            {.id = ID_On, .kind = L::IC_ComboBox, .label = TXT::LogAutoPts, .choices = {{TXT::No, 0}, {TXT::Yes, 1}}});
        GUI::AddLine(*this, {.id = ID_Rule,
                             .kind = L::IC_ComboBox,
                             .label = TXT::LogBy,
                             .choices = {{TXT::Time, S::ALC_Time},
                                         {TXT::Distance, S::ALC_Distance},
                                         {TXT::HeightDiff, S::ALC_Height},
                                         {TXT::DistOrHt, S::ALC_DistOrHeight},
                                         {TXT::StopGo, S::ALC_StopAndGo},
                                         {TXT::UserDecides, S::ALC_User}}});
        GUI::AddLine(*this, {.id = ID_First, .kind = L::IC_Distance});
        GUI::AddLine(*this, {.id = ID_Second, .kind = L::IC_Distance});
        InsertEmptyLine();
        GUI::AddLine(*this, {.id = ID_Mode, .kind = L::IC_ComboBox, .label = TXT::EDMMode});
        SetFunctionKey(F3, TXT::DMASK,
                       [] { GUI::AppMgntC::ShowController(std::make_unique<ABL::EditAutoMaskControllerC>()); });
        m_oOnObserver.Attach(Line(ID_On).GetSubject());
        m_oRuleObserver.Attach(Line(ID_Rule).GetSubject());
    }

    void RefreshControls() override
    {
        Line(ID_On).SetSelectedId(m_oModel.IsAutoLogAvailable());
        Line(ID_Rule).SetSelectedId(m_oModel.GetAutoLogCondition());
        auto& modes = *Line(ID_Mode).GetComboBoxInputCtrl();
        modes.SetEmpty();
        modes.AddItemTok(TXT::Tracking, 0, MeasT::EM_Tracking);
        ConfigDistMeasModelC meter;
        if (CCF::HasProperty(CCF::PROP_SYNC_TRACKING) && meter.LoadData() &&
            meter.GetData()->GetEDMKind() == MeasT::EK_IR)
            modes.AddItemTok(TXT::Pacetrack, 0, MeasT::EM_SyncTracking);
        modes.SetSelectedId(m_oModel.GetAutoPtEDMMode());
        ShowRule();
        EnableLines();
    }

    void UpdateData() override
    {
        const double first = Line(ID_First).GetValueStd();
        const double second = Line(ID_Second).GetValueStd();
        const long rule = Line(ID_Rule).GetSelectedId();
        m_oModel.SetAutoLogCondition(rule);
        m_oModel.SetAutoPtEdmMode(static_cast<MeasT::EDMModeT>(Line(ID_Mode).GetSelectedId()));
        if (rule == S::ALC_Time && Line(ID_First).GetSelectedId() > 0)
            m_oModel.SetAutoLogTimeDiff(Line(ID_First).GetSelectedId() * 10);
        if (rule == S::ALC_Distance || rule == S::ALC_DistOrHeight)
            m_oModel.SetAutoLogDistDiff(first);
        if (rule == S::ALC_Height || rule == S::ALC_DistOrHeight)
            m_oModel.SetAutoLogHeightDiff(rule == S::ALC_Height ? first : second);
        if (rule == S::ALC_StopAndGo) {
            m_oModel.SetAutoLogStationaryLimit(first);
            m_oModel.SetAutoLogStationaryTime(std::lround(second * 1000));
        }
        m_oModel.SetAutoLogAvailable(Line(ID_On).GetSelectedId() == 1);
    }

private:
    L& Line(long id) const { return *GUI::GetLine(*this, id); }

    void EnableLines()
    {
        const bool isOn = Line(ID_On).GetSelectedId() == 1;
        for (const long id : {ID_Rule, ID_First, ID_Second, ID_Mode})
            Line(id).SetCtrlState(isOn ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
        EnableFunctionKey(F3, isOn);
    }

    void ShowDistance(long id, int label, double value, double min = 0.005, double max = 10000)
    {
        auto& line = Line(id);
        line.SetInputInputControlType(L::IC_Distance);
        line.GetTextCtrl()->SetTextTok(static_cast<unsigned short>(label), 0);
        line.GetDistanceInputCtrl()->SetRangeStd(min, max);
        line.SetValueStd(value);
        line.SetInvisible(false);
    }

    void ShowInterval()
    {
        auto& line = Line(ID_First);
        line.SetInputInputControlType(L::IC_ComboBox);
        line.GetTextCtrl()->SetTextTok(TXT::LogEvery, 0);
        for (const auto& [token, id, application] : INTERVALS) {
            if (id != 10 || !CCF::HasProperty(CCF::PROP_REMOTE))
                line.GetComboBoxInputCtrl()->AddItemTok(static_cast<unsigned short>(token), 0, id);
        }
        line.SetSelectedId(m_oModel.GetAutoLogTimeDiff() / 10);
        line.SetInvisible(false);
    }

    void ShowStopTime()
    {
        auto& line = Line(ID_Second);
        line.SetInputInputControlType(L::IC_Value);
        line.GetTextCtrl()->SetTextTok(TXT::StopTime, 0);
        line.GetValueInputCtrl()->SetGenericUnit(L"sec");
        line.GetValueInputCtrl()->SetDecimalPlaces(0);
        line.GetValueInputCtrl()->SetRange(1, 600);
        line.SetValueStd(m_oModel.GetAutoLogStationaryTime() / 1000.0);
        line.SetInvisible(false);
    }

    void ShowRule()
    {
        Line(ID_First).SetInvisible(true);
        Line(ID_Second).SetInvisible(true);
        switch (Line(ID_Rule).GetSelectedId()) {
        case S::ALC_Time:
            return ShowInterval();
        case S::ALC_Distance:
            return ShowDistance(ID_First, TXT::LogEvery, m_oModel.GetAutoLogDistDiff());
        case S::ALC_Height:
            return ShowDistance(ID_First, TXT::LogEvery, m_oModel.GetAutoLogHeightDiff());
        case S::ALC_DistOrHeight:
            ShowDistance(ID_First, TXT::MinDistance, m_oModel.GetAutoLogDistDiff());
            return ShowDistance(ID_Second, TXT::MinHeight, m_oModel.GetAutoLogHeightDiff());
        case S::ALC_StopAndGo:
            ShowDistance(ID_First, TXT::StopPosition, m_oModel.GetAutoLogStationaryLimit(), 0.001, 10);
            return ShowStopTime();
        default:
            return;
        }
    }

    SurveyConfigModelC& m_oModel;
    OBS::ObserverC m_oOnObserver{[this](unsigned short code, unsigned long) {
        if (code == GUI::NC_ON_SELECTION_CHANGED)
            EnableLines();
    }};
    OBS::ObserverC m_oRuleObserver{[this](unsigned short code, unsigned long) {
        if (code == GUI::NC_ON_SELECTION_CHANGED)
            ShowRule();
    }};
};

class RemotePointPageC : public GUI::StandardDialogC {
    enum LineT : long { ID_On = 1, ID_Tolerance, ID_Mask };

public:
    explicit RemotePointPageC(SurveyConfigModelC& model)
    {
        SetHelpTok(TXT::RemotePointHelp);
        InsertEmptyLine();
        GUI::AddLine(*this, {.id = ID_On,
                             .kind = L::IC_ComboBox,
                             .label = TXT::UseRemotePt,
                             .value = {[&model] { return model.IsRemoteHeightAvailable(); },
                                       [&model](bool on) { model.SetRemoteHeightAvailable(on); }},
                             .choices = {{TXT::No, 0}, {TXT::Yes, 1}}});
        InsertEmptyLine();
        GUI::AddLine(*this, {.id = ID_Tolerance,
                             .kind = L::IC_Distance,
                             .label = TXT::HzDistTol,
                             .value = {[&model] { return model.GetRemoteHeightHzDistTol(); },
                                       [&model](double tolerance) { model.SetRemoteHeightHzDistTol(tolerance); }},
                             .min = 0.001,
                             .max = 100});
        GUI::AddLine(*this, std::make_unique<ABL::DisplayMaskCtrlC>(&model), ID_Mask);
        m_oOnObserver.Attach(GUI::GetLine(*this, ID_On)->GetSubject());
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        EnableLines();
    }

private:
    void EnableLines()
    {
        const bool isOn = GUI::GetLine(*this, ID_On)->GetSelectedId() == 1;
        for (const long id : {ID_Tolerance, ID_Mask})
            GUI::GetLine(*this, id)->SetCtrlState(isOn ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
    }

    OBS::ObserverC m_oOnObserver{[this](unsigned short code, unsigned long) {
        if (code == GUI::NC_ON_SELECTION_CHANGED)
            EnableLines();
    }};
};

const ABL::ControllerFactoryC<SurveyConfigControllerC, CTR::SurveySettings> s_oSurveyConfig;
} // namespace

SurveyConfigModelC::SurveyConfigModelC() = default;

SurveyConfigModelC::~SurveyConfigModelC() = default;

bool SurveyConfigModelC::LoadConfigData()
{
    const bool wasRemote = m_bRemoteHeight;
    const bool wasAuto = m_bAvailable;
    const bool isLoaded = AppConfigModelC::LoadConfigData();
    m_bMeasJob = ABL::AppSystemInfoC::GetMeasJobDatabase(false) != nullptr;
    if (m_bRemoteHeight != wasRemote)
        GetSubject()->Notify(NC_ON_REMOTE_HEIGHT_AVAILABLE_CHANGED, 0);
    if (m_bAvailable != wasAuto)
        GetSubject()->Notify(NC_ON_AUTO_LOG_AVAILABLE_CHANGED, 0);
    return isLoaded;
}

void SurveyConfigModelC::SetDefaults()
{
    m_bAvailable = true;
    m_lCondition = ALC_Distance;
    m_lTimeDiff = 200;
    m_dDistDiff = 2.3;
    m_dHeightDiff = 2.3;
    m_dStationaryLimit = 0.05;
    m_lStationaryTime = 1000;
    m_lStoreKind = 0;
    m_bRemoteHeight = false;
    m_dRemoteTolerance = 0.2;
    m_eAutoMode = MeasT::EM_Tracking;
}

void SurveyConfigModelC::Fields(ABL::FieldsC& field)
{
    field.DisplayMask();
    field(m_bAvailable);
    field(m_lCondition);
    field(m_lTimeDiff);
    field(m_dDistDiff);
    field(m_dHeightDiff);
    field(m_dStationaryLimit);
    field(m_lStationaryTime);
    field.Reserved(m_lStoreKind);
    field(m_bRemoteHeight);
    field(m_dRemoteTolerance);
    field(m_eAutoMode, {.since = 3});

    // The instrument may have been set to another way of tracking meanwhile.
    WPI::MeasConfigC meter;
    if (field.IsReading() && meter.Get() &&
        (meter.GetEDMMode() == MeasT::EM_Tracking || meter.GetEDMMode() == MeasT::EM_SyncTracking))
        m_eAutoMode = meter.GetEDMMode();
}

void SurveyConfigModelC::SetRemoteHeightAvailable(bool available)
{
    if (std::exchange(m_bRemoteHeight, available) != available)
        GetSubject()->Notify(NC_ON_REMOTE_HEIGHT_AVAILABLE_CHANGED, 0);
}

ABL::ZephCodesConfigModelC* SurveyConfigModelC::GetZephCodesConfigModel()
{
    if (!m_poQuickCodes)
        m_poQuickCodes = new ABL::ZephCodesConfigModelC;
    m_poQuickCodes->LoadData();
    return m_poQuickCodes.Get();
}

SurveyConfigControllerC::SurveyConfigControllerC(SurveyConfigModelC* given)
{
    constexpr unsigned long KEY = 115;
    constexpr unsigned long VERSION = 3;
    auto* const model = given ? given : new SurveyConfigModelC;
    model->SetConfigKey(KEY);
    model->SetConfigVersionNumber(VERSION);
    SetModel(model);
    if (!model->IsConfigLoaded())
        LoadConfigData();
    GetTabbedDialog()->SetTitleTok(TXT::Configuration);
    m_poQuickCodes = model->GetZephCodesConfigModel();
    AddPage(std::make_unique<ABL::ZephCodesConfigPageControllerC>(m_poQuickCodes), 0, TXT::QuickCodes);
    AddPage(std::make_unique<AutoPointsPageC>(*model), 0, TXT::AutoPoints);
    AddPage(std::make_unique<RemotePointPageC>(*model), 0, TXT::RemotePt);
    HideFunctionKey(F5);
    HideFunctionKey(SHF5);
}

bool SurveyConfigControllerC::StoreConfigData()
{
    return UTL_VERIFY(m_poQuickCodes->SaveData()) && AppConfigControllerC::StoreConfigData();
}

} // namespace WBL
