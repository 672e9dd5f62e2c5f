#include "Applications/Common/COGO/Area/Choose.h"

#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Applications/Common/COGO/Area/Divide.h"
#include "Registry/Controllers.h"
#include "Registry/Lines.h"
#include "Registry/Messages.h"
#include "Registry/Messages10020.h"

namespace COG {
namespace {
using L = GUI::ComboLineCtrlC;
enum : long { ID_AreaToUse = 1, ID_Area, ID_NewId };

void CloseLinesAndAreas()
{
    ABL::LinesAreasManagerC::CloseAllAreas();
    ABL::LinesAreasManagerC::CloseAllLines();
}
} // namespace

AreaDivChooseControllerC::AreaDivChooseControllerC() : ScreenC(T::ChooseAreaTitle)
{
    SetModel(m_poModel.Get());
    SetFunctionKey(F1, {TXT::CONT});
    m_poPage = AddPage(std::make_unique<FieldPageC>(T::ChooseAreaHelp, [this] { return GetFields(); }), APPLICATION,
                       T::AreaTab);
}

FieldsT AreaDivChooseControllerC::GetFields()
{
    const FieldsT source{
        Choice(ID_AreaToUse, T::AreaToUse, m_poModel->m_eChooseAreaMethod, {T::ExistingArea, T::SurveyNewArea}, 1),
        Gap()};
    if (IsNewArea())
        return source + FieldsT{NewId(ID_NewId, TXT::AreaID, m_strNewId)};
    return source +
           FieldsT{Own(ID_Area, [this] { return MakeAreaLine(); }),
                   Shown(L::IC_Integer, T::AreaPoints, m_oParcel.feature.IsNull() ? NAN : 1.0 * m_oParcel.points),
                   Shown(L::IC_Area, T::AreaSize, m_oParcel.area), ShownDistance(T::Perimeter, m_oParcel.perimeter)};
}

std::unique_ptr<L> AreaDivChooseControllerC::MakeAreaLine()
{
    auto line = ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(LIN::Area, nullptr);
    auto& areas = dynamic_cast<ABL::AreaListIteratorC&>(*line->GetComboBoxDynInputCtrl()->GetIterator());
    line->GetTextCtrl()->SetTextTok(TXT::AreaID, 0);
    line->SetEmptyAllowed(true); // CONT offers to survey one
    areas.GoToUniqueId(m_oParcel.feature.GetUniqueId());
    line->Bind({}, [this, &areas](L&) { m_oParcel = ReadParcel(areas.GetCurrentFeatureRef()); });
    line->Store();
    return line;
}

void AreaDivChooseControllerC::OnInitController()
{
    m_poModel->GetMemory().Load();
    m_oAreaIds.GenerateFirstPointId();
    m_strNewId = m_oAreaIds.GetPointIdModel()->GetPointId();
    ScreenC::OnInitController();
}

void AreaDivChooseControllerC::OnControllerClosed(long code)
{
    ABL::LinesAreasManagerC::Instance()->CloseArea(std::exchange(m_oOpenArea, {}));
    m_poModel->GetMemory().Store();
    ScreenC::OnControllerClosed(code);
}

void AreaDivChooseControllerC::Resume()
{
    ScreenC::Resume();
    m_oParcel = ReadAgain(m_oParcel);
    m_poPage->Rebuild();
}

void AreaDivChooseControllerC::OnF1Pressed()
{
    if (GetTabbedDialog()->TakeInput())
        IsNewArea() ? BeginNewArea() : TakeArea();
}

bool AreaDivChooseControllerC::CheckParcel() const
{
    if (m_oParcel.points >= 3 && m_oParcel.isInGrid)
        return true;
    ABL::ShowMessage(m_oParcel.points < 3 ? MSG10020::AreaTooFewPoints : MSG10020::AreaNotInGrid);
    return false;
}

void AreaDivChooseControllerC::TakeArea()
{
    if (m_oParcel.feature.IsNull()) {
        if (ABL::ShowMessage(MSG10020::AskSurveyArea) != ABL::AnswerT::MBR_Yes)
            return;
        m_poModel->m_eChooseAreaMethod = AreaDivisionModelC::ChooseAreaMethodT::New;
        m_poPage->Rebuild();
        m_poPage->SetFocus(ID_NewId);
    } else if (CheckParcel()) {
        CloseLinesAndAreas();
        OpenDivision();
    } else
        m_poPage->SetFocus(ID_Area);
}

void AreaDivChooseControllerC::BeginNewArea()
{
    auto& id = *m_oAreaIds.GetPointIdModel();
    const auto typed = UTL::Trim(m_strNewId);
    if (typed.empty())
        ABL::ShowMessage(MSG::InputMissing, LoadText(TXT::AreaID));
    if (typed.empty() || !ABL::DBCommonFunctionsC::CheckIfFeatureExistsRef(typed, GetJob(), true).IsNull())
        return void(m_poPage->SetFocus(ID_NewId));
    id.SetPointId(typed);
    m_oAreaIds.GenerateNextPointIdBeforeStore();
    const auto area = CreateNewFeatureArea(typed);
    if (area.IsNull())
        return;
    m_oAreaIds.GenerateNextPointIdAfterStore();
    m_strNewId = id.GetPointId();
    m_oParcel = {area};
    m_poPage->Rebuild();
    CloseLinesAndAreas();
    OpenSurvey();
}

// The area takes points exactly as long as this runs.
void AreaDivChooseControllerC::OpenSurvey()
{
    using S = ABL::SurveyModelC;
    auto survey = ABL::ControllerFactoryContainerC::CreateController(CTR::Survey);
    auto* const model = survey ? survey->GetModelAs<S>() : nullptr;
    if (!model)
        return;
    model->SetSurveyModifier(GetConfig().m_bSurveyModifier ? S::SM_TwoFaces : 0UL);
    model->SetSurveyExitFunctionKeyOnF4({TXT::DONE}, EC_KEY_CONT);
    ABL::LinesAreasManagerC::Instance()->OpenArea(m_oOpenArea = m_oParcel.feature);
    Open(std::move(survey), [this](auto&, long code) {
        ABL::LinesAreasManagerC::Instance()->CloseArea(std::exchange(m_oOpenArea, {}));
        if (code == EC_KEY_CONT)
            OpenAreaData();
    });
}

void AreaDivChooseControllerC::OpenAreaData()
{
    auto areas = std::make_unique<ABL::AreaListIteratorC>(GetJob());
    if (!areas->GoToUniqueId(m_oParcel.feature.GetUniqueId()))
        return void(ABL::ShowMessage(MSG10020::AreaTooFewPoints)); // it has been deleted meanwhile
    const auto data = UTL::MakeRef<ABL::DataManagementModelC>();
    data->SetAreaListIterator(std::move(areas));
    auto screen = ABL::ControllerFactoryContainerC::CreateController(CTR::AreaManagement);
    screen->SetModel(data.Get());
    Open(std::move(screen), [this](auto&, long code) {
        m_oParcel = ReadParcel(m_oParcel.feature);
        if (code == EC_KEY_ESC)
            OpenSurvey();
        else if (code == EC_KEY_CONT)
            CheckParcel() ? OpenDivision() : OpenAreaData();
    });
}

void AreaDivChooseControllerC::OpenDivision()
{
    m_poModel->SetParcel(m_oParcel);
    Open(std::make_unique<AreaDivDivideControllerC>(*m_poModel), [this](auto&, long code) {
        if (code == EC_KEY_ESC && IsNewArea())
            OpenAreaData();
    });
}
} // namespace COG
