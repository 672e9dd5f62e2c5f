#include "Appframe/Shell/PlugIn.h"
#include "Appframe/Shell/SystemState.h"
#include "Applications/WMX/Traverse/AdjustScreens.h"
#include "Applications/WMX/Traverse/ClosingScreens.h"
#include "Applications/WMX/Traverse/FirstBacksight.h"
#include "Applications/WMX/Traverse/InfoScreens.h"
#include "Applications/WMX/Traverse/MeasController.h"
#include "Applications/WMX/Traverse/PointStats.h"
#include "Applications/WMX/Traverse/SetsScreens.h"
#include "Applications/WMX/Traverse/TraverseModel.h"
#include "Common/StationBase/MeasCtrl/BeginPanel.h"
#include "Common/StationBase/MeasCtrl/DistanceMeter.h"

namespace TRA {
namespace {
// Its data job is the control job. It does not remind of the setup in force: every run makes a new one.
class BeginPanelControllerC : public WBL::WMXBeginPanelControllerC {
public:
    BeginPanelControllerC(GUI::ApplicationC* application, ConfigModelC& config)
        : WMXBeginPanelControllerC(application), m_oConfig(config)
    {
        SetTitleTok(APPLICATION, T::BeginTitle);
        ModifyConfig(CI_DataJob, CI_None);
        AddConfigPanelController(std::make_unique<ConfigControllerC>(config));
    }

private:
    ABL::BeginPanelDialogC& Dialog() const { return *static_cast<ABL::BeginPanelDialogC*>(GetDialog(0)); }

    void OnControllerActivated() override
    {
        SetStakeoutJobLastUsed(m_oConfig.m_oControlJob);
        WMXBeginPanelControllerC::OnControllerActivated();
        GetLine(Dialog(), ABL::BeginPanelDialogC::ID_DataJob)->GetTextCtrl()->SetTextTok(T::ControlJob, APPLICATION);
    }

    void OnSHF2Pressed() override
    {
        m_oConfig.m_oControlJob = Dialog().GetStakeoutJobSelection();
        WMXBeginPanelControllerC::OnSHF2Pressed();
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        Dialog().SetStakeoutJobSelection(m_oConfig.m_oControlJob);
        WMXBeginPanelControllerC::OnActiveControllerClosed(id, code);
    }

    bool Activate() override { return WMXBeginPanelControllerC::Activate(true, false); }

    ConfigModelC& m_oConfig;
};

// Carries coordinates from station to station. Each run measures one station, or shows and adjusts what is stored.
// Leads from screen to screen.
class TraverseApplicationC : public GUI::ApplicationC {
    enum ScreenT : long {
        CTL_Begin = 1,
        CTL_Info,
        CTL_Data,
        CTL_Meas,
        CTL_Statistics,
        CTL_Results,
        CTL_CloseAngle,
        CTL_Config,
        CTL_Survey,
        CTL_AddSets,
        CTL_Adjust = 12,
        CTL_FirstBacksight,
        CTL_FirstConfig
    };

    ConfigModelC& Config() const { return m_poModel->GetConfigModel(); }

    void OnInitApplication() override
    {
        SetTxtApplicationId(APPLICATION);
        SetCaptionTok(T::Caption);
        if (!ABL::SystemStateC::ShowBeginPanel(this))
            return Refuse();
        SetFunctionKey(SHF2, TXT::CONF, [this] { ShowConfig(CTL_Config); });
        SetFunctionKey(SHF6, {TXT::QUIT});
        Config().LoadConfigData();
        AddController(CTL_Begin, std::make_unique<BeginPanelControllerC>(this, Config()), true);
    }

    void Refuse()
    {
        constexpr long EC_Refused = -1;
        const auto* const below = GUI::AppMgntC::GetProgramBelow(this);
        ABL::ShowMessage(GUI::AppMgntC::GetProgramBelow(below) ? M::OthersRunning : M::AnotherRunning);
        Close(EC_Refused);
    }

    void Resume() override
    {
        m_poModel->FollowSetup();
        ApplicationC::Resume();
    }

    void OnApplicationClosed(long) override
    {
        if (m_poModel->m_oTraverse.job) {
            m_poModel->FillSurveyPointArray();
            if (m_poModel->m_bStationStored)
                m_poModel->StoreSurveyPointResults();
            if (m_bStoreResultsOnClose)
                m_poModel->GenerateLogfile();
            Config().StoreConfigData();
        }
        m_poModel->UnlockSetup();
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        const bool isDone = code == EC_KEY_CONT;
        if (id == CTL_Statistics || ((id == CTL_Meas || id == CTL_FirstBacksight) && !isDone))
            m_poModel->SetMeasCompleted(true);
        if (code == EC_KEY_QUIT)
            return void(Close(code));
        switch (id) {
        case CTL_Begin:
            return isDone ? Begin() : void(Close(code));
        case CTL_Info:
            return isDone ? Continue() : BackToBegin();
        case CTL_Config:
            return m_poModel->OpenControlJob();
        case CTL_FirstConfig:
            m_poModel->OpenControlJob();
            return isDone ? BeginStation() : ShowInfo();
        case CTL_CloseAngle:
            return isDone ? BeginStation() : ShowInfo();
        case CTL_FirstBacksight:
            return isDone ? ShowMeas(nullptr) : ShowInfo();
        case CTL_Meas:
            return isDone ? ShowStatistics() : OnMeasLeft();
        case CTL_Statistics:
            return code == EC_AddSets ? AddSets() : isDone ? ShowResultsOrNextStep() : DiscardStation();
        case CTL_AddSets:
            return isDone ? MeasureAddedSets() : ShowStatistics();
        case CTL_Results:
            return isDone ? AskNextStep() : ShowStatistics();
        case CTL_Survey:
            m_poModel->FillSurveyPointArray();
            m_poModel->StoreSurveyPointResults();
            [[fallthrough]];
        default:
            AskNextStep();
        }
    }

    // --- Before the station

    // The panel may have chosen another configuration set.
    void Begin()
    {
        Config().LoadConfigData();
        if (!m_poModel->OpenJobs())
            return BackToBegin();
        m_poModel->LockSetup();
        ShowInfo();
    }

    void BackToBegin()
    {
        Config().StoreConfigData();
        for (long id = CTL_Info; id <= CTL_FirstConfig; ++id)
            DestroyController(id);
        m_poModel->CloseJobs();
        m_poModel->UnlockSetup();
        SetActiveController(CTL_Begin);
    }

    void ShowInfo()
    {
        m_poModel->InitLearningState();
        Config().m_bParamsEditable = true;
        GUI::Open(*this, CTL_Info, MakeInfoScreen(*m_poModel));
    }

    void ShowConfig(ScreenT id) { GUI::Open(*this, id, std::make_unique<ConfigControllerC>(Config())); }

    void Continue()
    {
        ABL::TellIfNotStored(Config().StoreConfigData());
        if (m_poModel->GetState() == StateT::Closed)
            GUI::Open(*this, CTL_CloseAngle, MakeCloseAngleScreen(*m_poModel));
        else if (Config().m_bAskNextStep && m_poModel->GetStations().empty())
            ShowConfig(CTL_FirstConfig);
        else
            BeginStation();
    }

    // --- The station

    void BeginStation()
    {
        const auto closeAngle = m_poModel->m_oMeasured.closeAngle;
        m_poModel->InitLearningState();
        m_poModel->m_oMeasured.closeAngle = closeAngle;
        Config().m_bParamsEditable = false;
        TellInterruption();
        const bool isFirst = m_poModel->GetStations().empty();
        auto station = isFirst ? nullptr : NewStationC::Create(*m_poModel);
        if ((!isFirst && !station) || !m_poModel->SetMeasCompleted(false))
            ShowInfo();
        else if (isFirst)
            GUI::Open(*this, CTL_FirstBacksight, MakeFirstBacksightScreen(*m_poModel));
        else
            ShowMeas(std::move(station));
    }

    void TellInterruption()
    {
        bool isCompleted = true;
        StringC station;
        Read([&] {
            isCompleted = SettingsRecordC(m_poModel->m_oTraverse.record).MeasCompleted.Get();
            station = FindInterruptedStation(m_poModel->m_oTraverse);
        });
        if (!isCompleted)
            station.empty() ? ABL::ShowMessage(M::Interrupted) : ABL::ShowMessage(M::StationCounts, station);
    }

    void ShowMeas(std::unique_ptr<NewStationC> station)
    {
        GUI::Open(*this, CTL_Meas, MakeMeasScreen(*m_poModel, std::move(station)));
    }

    void OnMeasLeft()
    {
        if (m_poModel->m_bStationStored) {
            m_poModel->GiveUpAddedSets();
            ShowStatistics();
        } else if (m_poModel->m_oMeasured.closeAngle) {
            GUI::Open(*this, CTL_CloseAngle, MakeCloseAngleScreen(*m_poModel));
        } else {
            ShowInfo();
        }
    }

    void ShowStatistics()
    {
        m_bStoreResultsOnClose = false;
        GUI::Open(*this, CTL_Statistics, MakePointStatsScreen(*m_poModel, m_poModel->GetStations().size() - 1, false));
    }

    void DiscardStation()
    {
        Write([this] { DeleteLastStation(m_poModel->m_oTraverse); }) ? BeginStation() : ShowStatistics();
    }

    void AddSets()
    {
        auto screen = MakeAddSetsScreen(*m_poModel);
        screen ? void(GUI::Open(*this, CTL_AddSets, std::move(screen))) : ShowStatistics();
    }

    void MeasureAddedSets() { m_poModel->SetMeasCompleted(false) ? ShowMeas(nullptr) : OnMeasLeft(); }

    // --- After the station

    void ShowResultsOrNextStep()
    {
        if (m_poModel->GetState() == StateT::Open)
            return AskNextStep();
        m_bStoreResultsOnClose = true;
        GUI::Open(*this, CTL_Results, MakeResultsScreen(*m_poModel, true));
    }

    // Of an open traverse, or of one that is closed with or without its angle
    void AskNextStep()
    {
        const auto state = m_poModel->GetState();
        std::vector<AnswerKeyT> keys{{F2, T::BackKey}, {F3, T::SurveyKey}, {F6, TXT::QUIT}};
        keys.push_back(state == StateT::Open ? AnswerKeyT{F5, TXT::DATA} : AnswerKeyT{F4, T::AdjustKey});
        if (state != StateT::ClosedWithAngle)
            keys.push_back({F1, state == StateT::Open ? T::MoveKey : T::CloseAngleKey});
        const auto question = state == StateT::Open     ? M::StationDone
                              : state == StateT::Closed ? M::AngleOpen
                                                        : M::AngleClosed;
        switch (Ask(ABL::MsgDefC(question), keys)) {
        case F1:
        case F6:
            return void(Close(state == StateT::Open ? EC_KEY_CONT : EC_KEY_QUIT));
        case F3:
            return void(GUI::Open(*this, CTL_Survey, m_poModel->CreateSurveyController()));
        case F4:
            return void(GUI::Open(*this, CTL_Adjust, MakeAdjustParamScreen(*m_poModel)));
        case F5:
            return void(GUI::Open(*this, CTL_Data, MakeDataScreen(*m_poModel, false)));
        default:
            state == StateT::Open ? ShowStatistics()
                                  : void(GUI::Open(*this, CTL_Results, MakeResultsScreen(*m_poModel, false)));
        }
    }

    const UTL::RefPtrC<TraverseModelC> m_poModel = UTL::MakeRef<TraverseModelC>();

    // The log file gets the results, once.
    bool m_bStoreResultsOnClose = false;
};

ABL::PlugInC<TraverseApplicationC, APPLICATION, WBL::DistanceMeterTesterC> s_oPlugIn(GetVersion());
} // namespace
} // namespace TRA

extern "C" unsigned long Start10080(int a, int b)
{
    return TRA::s_oPlugIn.Start(a, b);
}
