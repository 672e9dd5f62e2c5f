// The steps of the road's wizard, with the checks of a track
#include "Applications/WMX/VeltrakRail/Task.h"
#include "Applications/WMX/VeltrakRail/Texts.h"
#include "Common/Veltrak/Wizard/DetailSteps.h"
#include "Common/Veltrak/Wizard/FirstSteps.h"
#include "Common/Veltrak/Wizard/PickSteps.h"
#include "Common/Veltrak/Wizard/VariantStep.h"

namespace VKR {
namespace {
using StepT = std::unique_ptr<GUI::ControllerC>;
using VK::ShiftT;

// A track is shifted sideways only as a whole.
class TaskObjectWizardStartDlgC : public VK::ObjectWizardStartDialogC {
    std::unique_ptr<L> CreateCtrl(long lineId) override
    {
        auto line = ObjectWizardStartDialogC::CreateCtrl(lineId);
        if (lineId == ID_ShiftHoriz) {
            for (const ShiftT kind : {ShiftT::Linear, ShiftT::Smooth, ShiftT::TwoArcs})
                line->GetComboBoxInputCtrl()->RemoveItem(static_cast<long>(kind));
        }
        return line;
    }
};

class TaskObjectWizardViewDlgC : public VK::ObjectWizardViewDialogC {
    std::unique_ptr<L> CreateCtrl(long lineId) override
    {
        auto line = ObjectWizardViewDialogC::CreateCtrl(lineId);
        if (lineId == ID_Layer)
            line->GetTextCtrl()->SetTextStr(Own.Load(T::TrackLayer));
        return line;
    }
};

bool IsOnTrack(RCL::ChainageC chainage, const ABL::MessageIdT& otherwise)
{
    const bool isOn = GetTask().GetTrackLayer()->GetChainageAlongCentreline(chainage);
    if (!isOn)
        ABL::ShowMessage(otherwise);
    return isOn;
}

class TaskObjectWizardViewCtrlC : public VK::ObjectWizardViewControllerC {
protected:
    bool IsInputValid() override
    {
        if (!GetTask().GetTrackLayer()->CheckStatusTrack(RailLayerC::TT_Invalid))
            return ObjectWizardViewControllerC::IsInputValid();
        ABL::ShowMessage(M::InvalidTrack);
        return false;
    }

    bool IsXSectionPossible() const override
    {
        RailLayerC& layer = *GetTask().GetTrackLayer();
        if (!IsOnTrack(m_oTask.m_oPlotChainage, VK::M::NoLineHere))
            return false;
        m_oTask.m_poSection->SetEmpty();
        layer.CutAtChainage(m_oTask.m_oPlotChainage, *m_oTask.m_poSection);
        if (layer.GetStringlineCount(RCL::SLP_3D_GEOMETRY) < layer.GetStringlineCount() &&
            layer.CheckStatusTrack(layer.TT_TwoRails) && !layer.CheckStatusTrack(layer.TT_ChainageLine))
            ABL::ShowMessage(VK::M::LinesWithoutHeights);
        return true;
    }
};

class TaskObjectWizardShiftCtrlC : public VK::ObjectWizardShiftControllerC {
public:
    using ObjectWizardShiftControllerC::ObjectWizardShiftControllerC;

protected:
    bool IsInputValid() override
    {
        const VK::ShiftRangeT& range = m_bVertical ? m_oTask.GetData().vert : m_oTask.GetData().horiz;
        return ObjectWizardShiftControllerC::IsInputValid() && IsOnTrack(range.chainageBegin, M::ShiftBeginsOffTrack) &&
               IsOnTrack(range.chainageEnd, M::ShiftEndsOffTrack);
    }
};

// The vertical one, or the first that the task has
VK::NextStepT FindShiftStep(bool isVertical)
{
    const auto& task = GetTask().GetData().start;
    if ((isVertical ? task.shiftVert : task.shiftHoriz) == ShiftT::None)
        return isVertical ? nullptr : FindShiftStep(true);
    return [isVertical] {
        return std::make_unique<VK::VariantStepC<TaskObjectWizardShiftCtrlC>>(
            isVertical ? nullptr : FindShiftStep(true), isVertical);
    };
}

StepT CreateDefineStep()
{
    return std::make_unique<VK::VariantStepC<VK::ObjectWizardDefineControllerC>>(FindShiftStep(false));
}

StepT CreateShowStep()
{
    if (GetTask().m_eSelectView == VK::ObjectWizardModelC::SelectViewT::Map)
        return std::make_unique<VK::VariantStepC<VK::ObjectWizardStringlineMapControllerC>>(CreateDefineStep);
    return std::make_unique<VK::VariantStepC<VK::ObjectWizardSelectControllerC>>(CreateDefineStep);
}

StepT CreateViewStep()
{
    return std::make_unique<VK::VariantStepC<TaskObjectWizardViewCtrlC, TaskObjectWizardViewDlgC>>(CreateShowStep);
}
} // namespace

StepT CreateWizard()
{
    return std::make_unique<VK::VariantStepC<VK::ObjectWizardStartControllerC, TaskObjectWizardStartDlgC>>(
        CreateViewStep);
}
} // namespace VKR
