#pragma once

#include "Common/Veltrak/Wizard/WizardStep.h"

// The last steps of a task: its options, the values of its slope method, and its shifts
namespace VK {
class SlopeDrawCtrlC;

// An end that is missing or lies off the layer becomes that of the layer.
void BringOntoLayer(RCL::ChainageC& begin, RCL::ChainageC& end);

class ObjectWizardDefineDialogC : public ObjectWizardBaseDialogC {
public:
    enum LineIdT : long {
        ID_Line = 3,
        ID_StakeMode,
        ID_UseMinMax,
        ID_ChainageMin,
        ID_ChainageMax,
        ID_LeftLine,
        ID_RightLine,
        ID_ReferenceLine,
        ID_Hinge,
        ID_Centreline,
        ID_ExpandEndSlope,
        ID_Dtm,
        ID_Triangles,
        ID_DtmShift
    };

    ObjectWizardDefineDialogC();

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;
    void FollowChoices() override;

private:
    std::unique_ptr<L> MakeStakeModeLine();
    std::unique_ptr<L> MakeDtmLine();
};

class ObjectWizardDefineControllerC : public ObjectWizardBaseControllerC {
protected:
    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override { return std::make_unique<ObjectWizardDefineDialogC>(); }
    std::unique_ptr<GUI::ControllerC> CreateNextController() override;
    bool IsWizardAtEnd() const override;
    bool IsInputValid() override;
};

// Its lines and its picture are those of the slope method.
class ObjectWizardSlopeDialogC : public ObjectWizardBaseDialogC {
public:
    enum LineIdT : long {
        ID_CutFill = 3,
        ID_RailOverBatter,
        ID_RefOffset,
        ID_RailOverGround,
        ID_Traveller,
        ID_Picture
    };

    ObjectWizardSlopeDialogC();
    void OnInitDialog() override;
    void UpdateData() override;

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;
    void FollowChoices() override;

private:
    const SlopeMethodT m_eMethod;

    // The task gets them only when the input is taken.
    TaskDataC::SlopeT m_oValues;
    bool m_bFill = false;
    SlopeDrawCtrlC* m_poPicture = nullptr;
};

class ObjectWizardSlopeControllerC : public ObjectWizardBaseControllerC {
protected:
    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override { return std::make_unique<ObjectWizardSlopeDialogC>(); }
    std::unique_ptr<GUI::ControllerC> CreateNextController() override;
    bool IsWizardAtEnd() const override;
};

// The same page by itself, while a slope is set out
class ObjectWizardSetoutSlopeControllerC : public ObjectWizardSlopeControllerC {
public:
    bool ConfirmClose(bool) override { return true; }

protected:
    void SetFunctionKeys() override;
};

class ObjectWizardShiftDialogC : public ObjectWizardBaseDialogC {
public:
    enum LineIdT : long { ID_Kind = 3, ID_ChainageBegin, ID_ShiftBegin, ID_ChainageEnd, ID_ShiftEnd, ID_BeforeAfter };

    explicit ObjectWizardShiftDialogC(bool isVertical);
    void UpdateData() override;

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;

    const bool m_bVertical;
    const ShiftT m_eKind;
    ShiftRangeT& m_oRange;
};

class ObjectWizardShiftControllerC : public ObjectWizardBaseControllerC {
public:
    explicit ObjectWizardShiftControllerC(bool isVertical) : m_bVertical(isVertical) {}

protected:
    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override;
    std::unique_ptr<GUI::ControllerC> CreateNextController() override;
    bool IsWizardAtEnd() const override;
    bool IsInputValid() override;

    const bool m_bVertical;
};
} // namespace VK
