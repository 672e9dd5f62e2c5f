#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/RefPlane/Lines.h"
#include "Applications/WMX/RefPlane/Screens.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbFeature.h"
#include "Registry/Messages10035.h"
#include "Registry/Texts.h"
#include "Registry/Texts10035.h"
#include "Screenkit/Controls/ManagedComboBox.h"
#include "Screenkit/Opener.h"

namespace REP {
namespace {
namespace T = TXT10035;
using L = GUI::ComboLineCtrlC;

StringC GetOffsetText(OffsetDefKindT kind)
{
    return RSC::LoadTxt(APPLICATION, kind == OffsetDefKindT::ByPoint   ? T::ByPoint
                                     : kind == OffsetDefKindT::ByValue ? T::ByValue
                                                                       : T::NoOffset);
}

StringC GetCoordTypeText(CoordTypeT type)
{
    return RSC::LoadTxt(APPLICATION, type == CoordTypeT::Plane ? T::PlaneCoords : T::GridCoords);
}

class ChooseTaskAndPlaneDialogC : public GUI::StandardDialogC {
public:
    explicit ChooseTaskAndPlaneDialogC(RefPlaneModelC& model)
        : StandardDialogC(APPLICATION),
          m_oModel(model),
          m_oChoice(model.GetChoice()),
          m_oPlanes(ODM::DbFeatureC::FT_Plane, &model.GetJob())
    {
        SetTitleTok(T::ChooseTitle);
        SetHelpTok(T::ChooseHelp);
        SetColonPosLong(135);
        AddLine(*this, {.kind = L::IC_ComboBox,
                        .label = T::Task,
                        .value = &m_oChoice.task,
                        .choices = {{T::MeasureTask, long(TaskT::Measure)}, {T::ScanTask, long(TaskT::Scan)}}});
        InsertEmptyLineHalf();
        auto* const planeDef = AddLine(
            *this, {.kind = L::IC_ComboBox,
                    .label = T::PlaneToUse,
                    .value = &m_oChoice.planeDef,
                    .choices = {{T::NewPlane, long(PlaneDefKindT::New)}, {T::FromJob, long(PlaneDefKindT::FromJob)}}});
        InsertEmptyLineHalf();
        m_poPlane = AddLine(*this, {.kind = L::IC_ComboBoxDyn, .label = T::PlaneId});
        m_poPlane->SetInputCtrl(
            std::make_unique<GUI::ManagedComboBoxC>(&m_oPlanes, [this] { return MakePlaneList(m_oModel, m_oPlanes); }),
            L::IC_ComboBoxDyn);
        m_poPlane->GetComboBoxDynInputCtrl()->SetSelectedStr(m_oChoice.planeName, false);
        m_oFit.emplace(*this);
        m_poOffset = AddOutput(*this, L::IC_String, T::OffsetSummary);
        m_poCoordType = AddOutput(*this, L::IC_String, T::CoordSummary);
        m_oObserver.Attach(planeDef->GetSubject());
        m_oObserver.Attach(m_poPlane->GetSubject());
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        ShowPlane();
    }

    // The model takes the choice. None: the screen stays
    std::optional<long> CheckSelection()
    {
        UpdateData();
        const bool isNew = m_oChoice.planeDef == PlaneDefKindT::New;
        if (!isNew && m_oPlanes.IsEmpty() && ABL::ShowMessage(MSG10035::AskNewPlane) != ABL::AnswerT::MBR_Yes) {
            SetFocusCtrl(m_poPlane);
            return {};
        }
        m_oModel.SetChoice(m_oChoice);
        if (isNew || m_oPlanes.IsEmpty())
            return EC_NewPlane;
        if (m_oModel.LoadPlane(m_oPlanes.GetCurrentFeatureRef()))
            return EC_KEY_CONT;
        if (m_oModel.GetDefinition().feature.IsNull())
            return {};
        ABL::ShowMessage(MSG10035::PlaneUnusable);
        return EC_MendPlane;
    }

private:
    void OnChoice()
    {
        UpdateData();
        ShowPlane();
    }

    void ShowPlane()
    {
        const bool isNew = m_oChoice.planeDef == PlaneDefKindT::New;
        m_oFit->SetInvisible(isNew);
        for (L* const line : {m_poPlane, m_poOffset, m_poCoordType})
            line->SetInvisible(isNew);
        const auto plane = PlaneDefinitionT::LoadFromFeature(m_oPlanes.GetCurrentFeatureRef(), m_oModel.GetJob());
        m_poOffset->SetString(plane ? GetOffsetText(plane->offsetKind) : StringC());
        m_poCoordType->SetString(plane ? GetCoordTypeText(plane->coordType) : StringC());
        if (!plane)
            return m_oFit->Show({}, {});
        auto deviations = plane->CalcPlane().deviations;
        if (deviations)
            deviations->largest = std::abs(deviations->largest);
        m_oFit->Show(plane->GetUsedPlaces().size(), deviations);
    }

    RefPlaneModelC& m_oModel;
    ChoiceT m_oChoice;
    ABL::GenericFeatureListIteratorC m_oPlanes;
    L* m_poPlane;
    std::optional<FitLinesC> m_oFit;
    L* m_poOffset;
    L* m_poCoordType;
    OBS::MultipleObserverC m_oObserver{&ChooseTaskAndPlaneDialogC::OnChoice, this};
};

class ChooseTaskAndPlaneControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    explicit ChooseTaskAndPlaneControllerC(RefPlaneModelC& model) : OpenerC(APPLICATION)
    {
        auto* const dialog = AddDialog(0, std::make_unique<ChooseTaskAndPlaneDialogC>(model), true);
        SetFunctionKey(F1, TXT::CONT, [this, dialog] {
            if (const auto code = dialog->CheckSelection())
                Close(*code);
        });
        SetFunctionKey(SHF2, TXT::CONF,
                       [this, &model] { Open(std::make_unique<ConfigControllerC>(model.GetSettings())); });
    }
};
} // namespace

ScreenT MakeChooseScreen(RefPlaneModelC& model)
{
    return std::make_unique<ChooseTaskAndPlaneControllerC>(model);
}
} // namespace REP
