// The define screen of the tunnel's methods
#include "Common/Veltrak/Define/Define.h"

#include "Applications/WMX/VeltrakTunnel/Screens.h"
#include "Applications/WMX/VeltrakTunnel/Settings.h"
#include "Applications/WMX/VeltrakTunnel/Task.h"
#include "Applications/WMX/VeltrakTunnel/Texts.h"
#include "Common/Veltrak/Shell/Configuration.h"

namespace VKT {
namespace {
JumboModeT GetJumboMode()
{
    return VK::Configs().GetActiveSetoutType() == ST_StakeFace ? GetSettings().m_eJumboMode : JumboModeT::None;
}

class TunnelDefineDialogC : public VK::DefineDialogC {
public:
    using DefineDialogC::DefineDialogC;

    void RefreshControls() override
    {
        m_oJumbo.tolerance = std::min(m_oJumbo.tolerance, GetLargestTolerance());
        DefineDialogC::RefreshControls();
        VK::EnableLine(*this, ID_Shift, GetTask().HasDesignProfile());
        for (const long id : {ID_Reference, ID_Tolerance})
            VK::EnableLine(*this, id, m_oJumbo.isChecked);
        if (L* const line = GetLine(*this, ID_Tolerance))
            line->GetNumberInputCtrl()->SetRangeStd(LEAST_TOLERANCE, GetLargestTolerance());
    }

private:
    enum : long { ID_Shift = 5, ID_Distance, ID_Check, ID_Reference, ID_Tolerance, ID_Note, ID_Carried, ID_Centreline };
    static constexpr double LEAST_TOLERANCE = 0.001, LONGEST = 100;

    double GetLargestTolerance() const { return std::max(m_oJumbo.reference / 10, LEAST_TOLERANCE); }

    std::vector<long> GetCtrlIds() const override
    {
        std::vector<long> ids{ID_Layer, ID_Centreline, HALF_LINE, ID_Shift, HALF_LINE};
        if (GetJumboMode() == JumboModeT::AlongAxis)
            ids.insert(ids.end(), {ID_Distance, ID_Check, ID_Reference, ID_Tolerance});
        if (GetJumboMode() == JumboModeT::AtAngles)
            ids.insert(ids.end(), {ID_Note, ID_Carried});
        return ids;
    }

    static std::unique_ptr<L> MakeLength(unsigned short label, double& value, double min = 0)
    {
        return GUI::MakeLine(
            {.kind = L::IC_Distance, .label = Own(label), .value = &value, .min = min, .max = LONGEST});
    }

    static std::unique_ptr<L> MakeCentrelineLine()
    {
        auto line = GUI::MakeLine({.label = VK::T::LayerCentreline, .state = L::CS_FocusUnable});
        line->Bind(
            [](L& shown) {
                const auto centreline = GetTask().GetChainageStringline();
                shown.SetString(centreline ? centreline->GetStringlineName() : StringC());
            },
            {});
        return line;
    }

    static std::unique_ptr<GUI::BaseCtrlC> MakeNote()
    {
        auto note = std::make_unique<GUI::TextCtrlC>();
        note->SetTextStr(Own.Load(T::JumboOffsetsNote));
        return note;
    }

    std::unique_ptr<GUI::BaseCtrlC> CreateCtrl(long id) override
    {
        switch (id) {
        case ID_Centreline:
            return MakeCentrelineLine();
        case ID_Shift:
            return MakeLength(T::TunnelShift, GetTask().m_oShift.shiftBegin, -LONGEST);
        case ID_Distance:
            return MakeLength(T::JumboDistance, m_oJumbo.distance);
        case ID_Check:
            return MakeNoYesLine(T::JumboCheck, m_oJumbo.isChecked);
        case ID_Reference:
            return MakeLength(T::JumboReference, m_oJumbo.reference);
        case ID_Tolerance:
            return MakeLength(T::JumboTolerance, m_oJumbo.tolerance);
        case ID_Note:
            return MakeNote();
        case ID_Carried:
            return GUI::MakeLine({.kind = L::IC_ComboBox,
                                  .value = &m_oJumbo.isCarriedToFace,
                                  .choices = {Own(T::AtFace, false), Own(T::AtDefinedChainage, true)}});
        default:
            return DefineDialogC::CreateCtrl(id);
        }
    }

    JumboT& m_oJumbo = GetTask().m_oJumbo;
};

class TunnelDefineControllerC : public VK::DefineControllerC {
    std::unique_ptr<VK::DefineDialogC> CreateDlg() override
    {
        return std::make_unique<TunnelDefineDialogC>(*m_poElements);
    }
    bool IsInputComplete() const override { return GetTask().GetChainageInfo().IsValid(); }
    bool IsDefChainageUsed() const override { return false; }
    bool IsIntersectLayerAvailable() const override { return false; }

    // The shift holds for the whole of the layer that is chosen now.
    void OnInputConfirmed() override
    {
        TaskObjectWizardModelC& task = GetTask();
        const bool isShifted = task.m_oShift.shiftBegin != 0 && task.HasDesignProfile();
        task.m_oShift.kind = isShifted ? TunnelShiftKindT::Constant : TunnelShiftKindT::None;
        task.m_oShift.chainageBegin = task.GetChainageInfo().GetChainageMin();
        task.m_oShift.chainageEnd = task.GetChainageInfo().GetChainageMax();
        task.SetSelectedLine(task.GetSelectedLayer()->GetCentrelineId(), VK::LineT::Middle);
        if (GetJumboMode() != JumboModeT::None)
            task.StoreJumboSettings();
        DefineControllerC::OnInputConfirmed();
    }
};
} // namespace

std::unique_ptr<GUI::ControllerC> CreateDefineScreen()
{
    return std::make_unique<TunnelDefineControllerC>();
}
} // namespace VKT
