#include "Common/StationBase/SetupAppl/SetupResults.h"

#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Common/StationBase/SetupAppl/AdditionalInfo.h"
#include "Common/StationBase/SetupAppl/ResultsDialogs.h"
#include "Common/StationBase/SetupAppl/SetupApp.h"
#include "Common/StationBase/SetupAppl/SetupConfig.h"
#include "Common/StationBase/SetupAppl/SetupHelper.h"
#include "Common/StationBase/SetupAppl/SetupMapView.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Common/StationBase/SetupAppl/SetupPosition.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
constexpr long CTL_Corrections = 209;
} // namespace

ResultsTabbedControllerC::ResultsTabbedControllerC(SetupModelC* model) : m_oModel(*model)
{
    SetModel(model);
    SetSurveyModel(model);
    m_poCoords = AddPage(std::make_unique<ResultsStationCoordsDialogC>(*model), 0, TXT::StnCoords);
    if (model->menu.method != SetupModelC::ME_LocalResection)
        m_poSigma = AddPage(std::make_unique<ResultsSigmaDialogC>(*model), 0, TXT::Sigma);
    m_nCodePage = GetTabbedDialog()->GetPageCount();
    AddPage(m_oCodes.CreateCodesController(model->records.station), 0, TXT::StnCode);
    m_poMap = AddPage(std::make_unique<SetupMapViewControllerC>(model), 0, TXT::Plot);
}

void ResultsTabbedControllerC::OnControllerActivated()
{
    ActivateMeasurement();
    Refresh();
    TabbedControllerC::OnControllerActivated();
}

void ResultsTabbedControllerC::OnControllerClosed(long code)
{
    DeactivateMeasurement(code);
    TabbedControllerC::OnControllerClosed(code);
}

void ResultsTabbedControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_Corrections && code == EC_KEY_CONT)
        Close(SetupModelC::EC_KEY_SET);
}

// The station may have been renamed above.
void ResultsTabbedControllerC::Resume()
{
    TabbedControllerC::Resume();
    m_poCoords->RefreshControls();
}

void ResultsTabbedControllerC::Refresh()
{
    m_poCoords->ShowResult();
    if (m_poSigma)
        m_poSigma->ShowResult(ReadSetupSettings().bUseScale);
    m_poMap->Rebuild();
    UpdateTitle();
    UpdateKeys();
}

void ResultsTabbedControllerC::UpdateTitle()
{
    if (m_oModel.menu.method == SetupModelC::ME_LocalResection)
        SetTitleTok(TXT::Results);
    else if (m_oModel.menu.method == SetupModelC::ME_HelmertResection)
        SetTitleTok(TXT::ResultsHelmert);
    else
        SetTitleTok(m_oModel.result.weighting == MAT::WM_ROBUST ? TXT::ResultsRobust : TXT::ResultsLeastSquares);
}

void ResultsTabbedControllerC::UpdateKeys()
{
    ResetFunctionKeys();
    SetFunctionKey(F1, TXT::SET, [this] { Set(); });
    EnableFunctionKey(F1, m_oModel.result.kind != SetupModelC::RK_NULL);
    if (m_oModel.menu.method == SetupModelC::ME_LocalResection)
        return;
    if (m_oModel.menu.method != SetupModelC::ME_HelmertResection) {
        SetFunctionKey(F3, m_oModel.result.weighting == MAT::WM_ROBUST ? TXT::LSQRS : TXT::ROBST,
                       [this] { ToggleWeighting(); });
        EnableFunctionKey(F3, m_oModel.CountTargets(true, false) > 2);
    }
    SetFunctionKey(F4, TXT::INFO, [this] { Close(SetupModelC::EC_KEY_INFO); });
    if (m_oModel.menu.fixpoints == SetupModelC::FP_AllNow)
        SetFunctionKey(F5, TXT::SURVY, [this] {
            if (CheckRoomForTarget(m_oModel))
                Close(SetupModelC::EC_KEY_SURV);
        });
    else
        SetFunctionKey(F5, TXT::DONE, [this] { LeaveOpen(); });
    SetFunctionKey(SHF2, ReadSetupSettings().bUseScale ? TXT::ThreeParametersKey : TXT::FourParametersKey,
                   [this] { ToggleScale(); });
    EnableFunctionKey(SHF2, !SetupModelC::IsScaleComputed());
    if (m_oModel.result.state == 2)
        SetFunctionKey(SHF5, TXT::OTHER, [this] { ToggleSolution(); });
}

// A scale that follows from the station's position is computed anew, or entered first.
void ResultsTabbedControllerC::Set()
{
    if (!CheckStationCode())
        return;
    m_oModel.result.scaleSetAs = m_poSigma ? m_poSigma->GetScaleSetAs() : long{SetupModelC::PK_None};
    const bool isResection =
        m_oModel.menu.method == SetupModelC::ME_Resection || m_oModel.menu.method == SetupModelC::ME_HelmertResection;
    if (!isResection || ComputeGeometricPpm(m_oModel.result.position)) {
        Close(SetupModelC::EC_KEY_SET);
        return;
    }
    if (!GetController(CTL_Corrections))
        AddController(CTL_Corrections, ABL::ControllerFactoryContainerC::CreateController(CTR::Corrections));
    SetActiveController(CTL_Corrections);
}

void ResultsTabbedControllerC::LeaveOpen()
{
    if (!CheckStationCode() || !ABL::TransactionManagerC::RunWrite([this] { return StoreStationCode(); }))
        return;
    if (!(m_oModel.m_oInstrumentSetup.GetSetupStatus() & SDI::WMXSetupDataC::SS_Complete))
        ABL::ShowMessage(MSG::SetupUnfinished);
    Close(EC_KEY_CONT);
}

bool ResultsTabbedControllerC::CheckStationCode()
{
    if (!m_oCodes.ChangedByUser())
        return true;
    if (!m_oCodes.CheckAndStore()) {
        GetTabbedDialog()->SelectPage(m_nCodePage);
        return false;
    }
    m_bStoresCode = m_oCodes.CheckMissmatch(m_oModel.m_oInstrumentSetup.GetStationId());
    return true;
}

bool ResultsTabbedControllerC::StoreStationCode()
{
    return !m_bStoresCode || m_oCodes.Store(m_oModel.records.station);
}

void ResultsTabbedControllerC::ToggleWeighting()
{
    m_oModel.result.weighting = m_oModel.result.weighting == MAT::WM_ROBUST ? MAT::WM_LEAST_SQUARES : MAT::WM_ROBUST;
    m_oModel.Calculate(true);
    Refresh();
}

// The choice is one of the application's settings, and stays.
void ResultsTabbedControllerC::ToggleScale()
{
    const auto* const application = dynamic_cast<SetupAppC*>(GetApplication());
    const UTL::RefPtrC<SetupConfigModelC> config(application ? application->GetConfigModel() : new SetupConfigModelC);
    SetupConfigControllerC settings(nullptr, config.Get());
    settings.LoadConfigData();
    config->bUseScale = !config->bUseScale;
    UTL_VERIFY(settings.StoreConfigData());
    m_oModel.Calculate(false);
    Refresh();
}

void ResultsTabbedControllerC::ToggleSolution()
{
    m_oModel.result.prefersFirst = !m_oModel.result.prefersFirst;
    m_oModel.Calculate(false);
    Refresh();
}
} // namespace WBL
