#include "Applications/WMX/SetsOfAngles/Config.h"

#include "Appframe/Settings/DisplayMask.h"
#include "Applications/WMX/SetsOfAngles/Screens.h"

namespace SOA {
namespace {
constexpr double MAX_TOLERANCES[] = {0.15707963267948966, 0.15707963267948966, 100};

L::CtrlStateT StateOf(bool isEditable)
{
    return isEditable ? L::CS_ReadWrite : L::CS_Disabled;
}

class ConfigParameterDialogC : public GUI::StandardDialogC {
    enum LineIdT : long { ID_Order = 1, ID_Mask = 2, ID_StopFor = 3, ID_Monitoring = 5, ID_Retry = 6 };

public:
    explicit ConfigParameterDialogC(SetsModelC& model) : StandardDialogC(APPLICATION), m_oModel(model)
    {
        using enum MAT::SetOrderT;
        auto& config = model.GetConfigModel();
        SetHelpTok(T::ConfigHelp);
        AddChoice(*this, ID_Order, T::MeasureMethod, &config.m_eOrder,
                  {Choice(T::OrderAlternating, Alternating), Choice(T::OrderByTarget, ByTarget),
                   Choice(T::OrderForward, Forward), Choice(T::OrderReverse, Reverse),
                   Choice(T::OrderOneFace, OneFace)});
        AddLine(*this, std::make_unique<ABL::DisplayMaskCtrlC>(&config), ID_Mask);
        InsertEmptyLineHalf();
        m_oStopFor.AddTo(*this, config, ID_StopFor);
        AddChoice(*this, ID_Retry, T::Remeasure, &config.m_eRetry,
                  {Choice(T::Never, RetryT::None), Choice(TXT::Automatic, RetryT::Automatic),
                   Choice(TXT::Manual, RetryT::Manual)});
        InsertEmptyLineHalf();
        AddSwitch(*this, ID_Monitoring, T::Monitoring, &config.m_bMonitoring)->SetCtrlState(StateOf(HasMotors()));
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        for (const long id : {ID_Order, ID_Mask})
            GetLine(*this, id)->SetCtrlState(StateOf(m_oModel.m_oRun.IsLearning()));
        m_oStopFor.Follow();
    }

    void UpdateData() override
    {
        StandardDialogC::UpdateData();
        m_oStopFor.Store(m_oModel.GetConfigModel());
    }

private:
    SetsModelC& m_oModel;
    StopForLinesC m_oStopFor;
};

class ConfigDialogC : public GUI::StandardDialogC {
    enum LineIdT : long { ID_Check = 1, ID_FirstTolerance };

public:
    explicit ConfigDialogC(SetsModelC& model) : StandardDialogC(APPLICATION), m_oRun(model.m_oRun)
    {
        constexpr int LABELS[] = {T::HzTolerance, T::VTolerance, T::DistTolerance};
        auto& config = model.GetConfigModel();
        SetHelpTok(T::ConfigHelp);
        m_oObserver.Attach(AddSwitch(*this, ID_Check, T::UseTolerances, &config.m_bCheckTolerances)->GetSubject());
        InsertEmptyLine();
        for (const auto quantity : QUANTITIES)
            AddLine(*this, {.id = ID_FirstTolerance + long{quantity},
                            .kind = LineKindOf(quantity),
                            .label = LABELS[quantity],
                            .value = &config.m_adTolerances[quantity],
                            .min = 0,
                            .max = MAX_TOLERANCES[quantity]});
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        GetLine(*this, ID_Check)->SetCtrlState(StateOf(m_oRun.IsLearning()));
        FollowCheck();
    }

private:
    void FollowCheck()
    {
        const bool isEditable = m_oRun.IsLearning() && GetLine(*this, ID_Check)->GetSelectedId() != 0;
        for (const long quantity : QUANTITIES)
            GetLine(*this, ID_FirstTolerance + quantity)->SetCtrlState(StateOf(isEditable));
    }

    const RunC& m_oRun;
    OBS::ObserverC m_oObserver{&ConfigDialogC::FollowCheck, this};
};

class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit ConfigControllerC(SetsModelC& model) : m_oRun(model.m_oRun), m_oConfig(model.GetConfigModel())
    {
        SetModel(&m_oConfig);
        SetTxtApplicationId(APPLICATION);
        SetTitleTok(0, TXT::Configuration);
        AddPage(std::make_unique<ConfigParameterDialogC>(model), APPLICATION, T::ParametersTab);
        AddPage(std::make_unique<ConfigDialogC>(model), APPLICATION, T::TolerancesTab);
        auto* const log = AddPage(std::make_unique<ABL::AppConfigLogPageC>(&m_oConfig), APPLICATION, T::LogTab);
        log->SetDefaultLogFile(L"Sets.txt");
        log->SetDefaultFormatFile(L"Sets.frt");
    }

private:
    void OnF1Pressed() override
    {
        AppConfigControllerC::OnF1Pressed();
        if (!IsOpen() && m_oConfig.m_eOrder == MAT::SetOrderT::OneFace)
            ABL::ShowMessage(M::OneFaceWarning);
    }

    // DEFLT leaves what is fixed.
    void OnF5Pressed() override
    {
        const RunSettingsT fixed = m_oConfig;
        const auto mask = m_oConfig.GetDisplayMask();
        AppConfigControllerC::OnF5Pressed();
        if (m_oRun.IsLearning())
            return;
        static_cast<RunSettingsT&>(m_oConfig) = fixed;
        m_oConfig.SetDisplayMask(mask);
        GetTabbedDialog()->RefreshControls();
    }

    const RunC& m_oRun;
    ConfigModelC& m_oConfig;
};
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0, 0, 0, 1);
}

ConfigModelC::ConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(1);
    SetConfigVersionNumber(4);
    SetAppName(T::Caption);
    SetAppVersion(GetVersion());
}

void ConfigModelC::SetFixedDefaults()
{
    m_bMonitoring = m_bMonitoring && HasMotors();
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    field.DisplayMask();
    field.As<short>(m_bCheckTolerances);

    // The archive counts the orders from 0.
    short order = static_cast<short>(static_cast<short>(m_eOrder) - 1);
    field.As<double>(order, {.min = 0, .max = 4});
    m_eOrder = static_cast<MAT::SetOrderT>(order + 1);
    for (const auto quantity : QUANTITIES)
        field(m_adTolerances[quantity], {.min = 0, .max = MAX_TOLERANCES[quantity]});

    // The log settings follow once more behind the last field, as those of every application.
    auto isLogged = IsLogFileGenEnabled();
    auto logFile = GetLogFileName(), formatFile = GetFormatFileName();
    field(isLogged);
    field(logFile);
    field(formatFile);
    SetLogFileGen(isLogged);
    SetLogFileName(logFile);
    SetFormatFileName(formatFile);

    field.As<short>(m_eStopFor, {.min = 0, .max = 2});
    field.As<short>(m_eTimeOut, {.min = 0, .max = 4});
    field(m_bMonitoring);
    field.As<short>(m_eRetry, {.since = 3, .min = 0, .max = 2});
    field(m_dInterval, {.since = 4, .min = MIN_INTERVAL, .max = MAX_INTERVAL});
}

void StopForLinesC::AddTo(GUI::StandardDialogC& dialog, ConfigModelC& config, long firstId)
{
    using enum TimeOutT;
    m_poStopFor = AddChoice(dialog, firstId, T::StopFor, &config.m_eStopFor,
                            {Choice(T::StopForAll, StopForT::All), Choice(T::StopForTolerances, StopForT::Tolerances),
                             Choice(T::Never, StopForT::Never)});
    m_poTimeOut = AddChoice(dialog, firstId + 1, T::TimeOut, &config.m_eTimeOut,
                            {Choice(T::NoTimeOut, None), Choice(T::TimeOut1, Seconds1), Choice(T::TimeOut5, Seconds5),
                             Choice(T::TimeOut10, Seconds10), Choice(T::TimeOut60, Seconds60)});
    m_oObserver.Attach(m_poStopFor->GetSubject());
}

void StopForLinesC::Follow()
{
    const bool stops = m_poStopFor->GetSelectedId() != static_cast<long>(StopForT::Never);
    if (!stops)
        m_poTimeOut->SetSelectedId(static_cast<long>(TimeOutT::None));
    m_poTimeOut->SetCtrlState(StateOf(stops));
}

void StopForLinesC::Store(ConfigModelC& config) const
{
    GUI::TakeFromLine(*m_poTimeOut, config.m_eTimeOut);
}

ControllerPtrT MakeConfigScreen(SetsModelC& model)
{
    return std::make_unique<ConfigControllerC>(model);
}
} // namespace SOA
