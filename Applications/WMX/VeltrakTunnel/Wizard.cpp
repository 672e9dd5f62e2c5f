// The steps of a tunnel task: the road's, and the tunnel shift after them
#include "Applications/WMX/VeltrakTunnel/Methods.h"
#include "Applications/WMX/VeltrakTunnel/Screens.h"
#include "Applications/WMX/VeltrakTunnel/Texts.h"
#include "Common/Veltrak/Wizard/DetailSteps.h"
#include "Common/Veltrak/Wizard/FirstSteps.h"
#include "Common/Veltrak/Wizard/PickSteps.h"
#include "Common/Veltrak/Wizard/VariantStep.h"

namespace VKT {
using VK::NextStepT;
using VK::ShiftT;
using VK::VariantStepC;

namespace {
class TaskObjectWizardStartDlgC : public VK::ObjectWizardStartDialogC {
    static constexpr long ID_ShiftTunnel = 8;

    std::vector<long> GetLineIds() const override
    {
        return {ID_Type, ID_Name, SPACE, ID_ShiftHoriz, ID_ShiftVert, ID_ShiftTunnel};
    }

    std::unique_ptr<L> CreateCtrl(long id) override
    {
        using enum TunnelShiftKindT;
        if (id == ID_ShiftTunnel)
            return MakeChoice(Own(T::TunnelShift), &GetTask().m_oShift.kind,
                              {Own(T::NoShift, None), Own(T::Constant, Constant), Own(T::Linear, Linear)});
        auto line = ObjectWizardStartDialogC::CreateCtrl(id);
        if (id == ID_ShiftHoriz || id == ID_ShiftVert) {
            for (const ShiftT curved : {ShiftT::Smooth, ShiftT::TwoArcs})
                line->GetComboBoxInputCtrl()->RemoveItem(static_cast<long>(curved));
        }
        return line;
    }
};

class TaskObjectWizardShiftDlgC : public VK::ObjectWizardShiftDialogC {
public:
    using ObjectWizardShiftDialogC::ObjectWizardShiftDialogC;

private:
    std::vector<long> GetLineIds() const override
    {
        return {ID_Kind, SPACE, ID_ChainageBegin, ID_ShiftBegin, ID_ChainageEnd, ID_ShiftEnd};
    }

    std::unique_ptr<L> CreateCtrl(long id) override
    {
        if (id != ID_Kind)
            return ObjectWizardShiftDialogC::CreateCtrl(id);
        const unsigned short name = m_eKind == ShiftT::Linear
                                        ? (m_bVertical ? T::LinearVertShift : T::LinearHorizShift)
                                        : (m_bVertical ? T::ConstantVertShift : T::ConstantHorizShift);
        return MakeText(VK::T::ShiftKind, [name] { return Own.Load(name); });
    }
};

class TaskObjectWizardShiftTunnelDlgC : public VK::ObjectWizardBaseDialogC {
public:
    TaskObjectWizardShiftTunnelDlgC() : ObjectWizardBaseDialogC(PANEL_ShiftTunnel)
    {
        VK::BringOntoLayer(m_oShift.chainageBegin, m_oShift.chainageEnd);
    }

private:
    enum : long { ID_Kind = 3, ID_ChainageBegin, ID_ShiftBegin, ID_ChainageEnd, ID_ShiftEnd };

    std::vector<long> GetLineIds() const override
    {
        return {ID_Kind, SPACE, ID_ChainageBegin, ID_ShiftBegin, ID_ChainageEnd, ID_ShiftEnd};
    }

    std::unique_ptr<L> CreateCtrl(long id) override
    {
        const bool isLinear = m_oShift.kind == TunnelShiftKindT::Linear;
        switch (id) {
        case ID_Kind:
            return MakeText(VK::T::ShiftKind,
                            [isLinear] { return Own.Load(isLinear ? T::LinearTunnelShift : T::ConstantTunnelShift); });
        case ID_ChainageBegin:
            return MakeChainage(VK::T::ShiftBeginChainage, m_oShift.chainageBegin);
        case ID_ChainageEnd:
            return MakeChainage(VK::T::ShiftEndChainage, m_oShift.chainageEnd);
        case ID_ShiftBegin:
            return MakeHeight(VK::T::ShiftAtBegin, m_oShift.shiftBegin);
        default:
            return isLinear ? MakeHeight(VK::T::ShiftAtEnd, m_oShift.shiftEnd) : nullptr;
        }
    }

    TunnelShiftT& m_oShift = GetTask().m_oShift;
};

class TaskObjectWizardShiftTunnelCtrlC : public VK::ObjectWizardBaseControllerC {
protected:
    bool IsInputValid() override
    {
        const TunnelShiftT& shift = GetTask().m_oShift;
        for (const RCL::ChainageC& end : {shift.chainageBegin, shift.chainageEnd}) {
            if (FindDistances(*GetTask().GetChainageStringline(), end.GetChainage()).empty()) {
                ABL::ShowMessage(VK::M::ChainageInNoScope);
                return false;
            }
        }
        const bool isValid = shift.chainageBegin.GetChainage() < shift.chainageEnd.GetChainage();
        if (!isValid)
            ABL::ShowMessage(M::RangeReversed);
        return isValid;
    }
};

template <class Step, class Dialog = void, class... Args>
NextStepT StepBefore(NextStepT next, Args... args)
{
    return [=] { return std::make_unique<VariantStepC<Step, Dialog>>(next, args...); };
}

// From the last backwards; the first step has said which shifts there are.
NextStepT GetDefineStep()
{
    const auto& start = GetTask().GetData().start;
    NextStepT next;
    if (GetTask().m_oShift.kind != TunnelShiftKindT::None)
        next = StepBefore<TaskObjectWizardShiftTunnelCtrlC, TaskObjectWizardShiftTunnelDlgC>(next);
    for (const bool isVertical : {true, false}) {
        if ((isVertical ? start.shiftVert : start.shiftHoriz) != ShiftT::None)
            next = StepBefore<VK::ObjectWizardShiftControllerC, TaskObjectWizardShiftDlgC>(next, isVertical);
    }
    return StepBefore<VK::ObjectWizardDefineControllerC>(next);
}

class TaskObjectWizardViewCtrlC : public VK::ObjectWizardViewControllerC {
    std::unique_ptr<GUI::ControllerC> CreateNextController() override
    {
        if (m_oTask.m_eSelectView == VK::ObjectWizardModelC::SelectViewT::Map)
            return StepBefore<VK::ObjectWizardStringlineMapControllerC>(GetDefineStep())();
        return StepBefore<VK::ObjectWizardSelectControllerC>(GetDefineStep())();
    }

    bool IsXSectionPossible() const override
    {
        const auto layer = GetTask().GetTunnelLayer();
        m_oTask.SetSelectedLine(layer->GetCentrelineId(), VK::LineT::Middle);
        layer->CutAtChainage(m_oTask.m_oPlotChainage, *m_oTask.m_poSection);
        const ProfileT profile = layer->BuildProfile(m_oTask.m_oPlotChainage);
        ReportProfileResult(profile.result);
        return bool(profile);
    }
};
} // namespace

std::unique_ptr<GUI::ControllerC> CreateWizard()
{
    return StepBefore<VK::ObjectWizardStartControllerC, TaskObjectWizardStartDlgC>(
        [] { return std::make_unique<TaskObjectWizardViewCtrlC>(); })();
}
} // namespace VKT
