#include "Common/StationBase/SetupAppl/AdditionalInfo.h"

#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/SetupAppl/SetupMapView.h"
#include "Common/StationBase/SetupAppl/TargetRecords.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

namespace WBL {
namespace {
enum ColumnT : short {
    SLC_ErrorFlag,
    SLC_PointId,
    SLC_Use,
    SLC_DeltaHz,
    SLC_DeltaDist,
    SLC_DeltaHeight,
    SLC_DeltaEast,
    SLC_DeltaNorth
};

// 3D, 2D, 1D, NO, as far as the known point has the coordinates
SetupTargetT::UseT GetNextUse(const SetupTargetT& target)
{
    using T = SetupTargetT;
    const auto dimensions = target.oTargetPosition.GetNumOfDimensions();
    switch (target.eUse) {
    case T::TU_3D:
        return T::TU_2D;
    case T::TU_2D:
        return dimensions == 3 ? T::TU_1D : T::TU_None;
    case T::TU_1D:
        return T::TU_None;
    default:
        return dimensions == 3 ? T::TU_3D : dimensions == 2 ? T::TU_2D : T::TU_1D;
    }
}

StringC MakeColumnHeader(unsigned short tok, const StringC& unit)
{
    return RSC::LoadTxt(0, tok) + (unit.empty() ? L"" : L" [" + unit + L"]");
}

// A residual shows when the last calculation has given it and the target is still used that way.
void FillRow(const SetupModelC& model, const SetupTargetT& target, GUI::RowC& row)
{
    constexpr int WIDTH = 8;
    const bool isCalculated = target.eUseCalculated == SetupTargetT::TU_3D;
    const bool inPlan = target.HasPosition() && (isCalculated || target.eUseCalculated == SetupTargetT::TU_2D);
    const bool inHeight = target.HasHeight() && (isCalculated || target.eUseCalculated == SetupTargetT::TU_1D);
    const bool hasDistance = target.oMeasData.IsHorizontalDistValid();
    const bool hasPlace = inPlan && hasDistance && model.HasPositionResiduals();
    const bool isTransfer = model.menu.method == SetupModelC::ME_OriHeightTransfer && model.HasOrientation();

    bool isMarked = false;
    const auto show = [&](ColumnT column, bool isKnown, const MAT::ResidualT& residual) {
        const auto text = column == SLC_DeltaHz ? GUI::EditAngleCtrlC::Value2String(residual.value, WIDTH, false)
                                                : GUI::EditDistanceCtrlC::Value2String(residual.value, 0.0, WIDTH);
        isMarked |= isKnown && residual.overLimit;
        row.SetCellStr(column, !isKnown ? L"-----" : residual.overLimit ? text + L"*" : text);
    };
    row.SetCellStr(SLC_PointId, target.strPointId);
    row.SetCellStr(SLC_Use, target.GetUseText());
    show(SLC_DeltaHz, inPlan && model.HasHzResiduals(), target.residuals.direction);
    show(SLC_DeltaDist, hasPlace || (inPlan && hasDistance && isTransfer), target.residuals.distance);
    show(SLC_DeltaHeight, inHeight && hasDistance && model.HasHeightResiduals(), target.residuals.height);
    show(SLC_DeltaEast, hasPlace, {target.residuals.east});
    show(SLC_DeltaNorth, hasPlace, {target.residuals.north});
    row.SetCellStr(SLC_ErrorFlag, isMarked ? RSC::LoadTxt(0, TXT::ErrorFlag) : L" ");
}

// The model's targets
class StatusIteratorC : public GUI::IndexListIteratorC {
public:
    explicit StatusIteratorC(SetupModelC& model) : m_oModel(model) {}

    unsigned long GetItemCount() const override { return m_oModel.m_oTargets.size(); }
    const StringC& GetText(unsigned long index) const override { return m_oModel.m_oTargets.at(index).strPointId; }
    unsigned long GetIndex() const override { return m_oModel.m_oInfoCursor; }
    void SetIndex(unsigned long index) override { m_oModel.m_oInfoCursor = index; }
    SetupTargetT& GetTarget() const { return m_oModel.m_oTargets.at(Position()); }

    // The one before it becomes current.
    bool Delete() override
    {
        const auto index = Position();
        if (!RemoveTarget(m_oModel, index))
            return false;
        SetIndex(index > 0 ? index - 1 : 0);
        return true;
    }

private:
    SetupModelC& m_oModel;
};

class StatusTableDialogC : public GUI::TableDialogC {
public:
    explicit StatusTableDialogC(SetupModelC& model) : m_poList(AddTable(std::make_unique<GUI::ListDynCtrlC>()))
    {
        SetHelpTok(TXT::AdditionalInfoHelp);
        m_poTargets = m_poList->SetRows(std::make_unique<StatusIteratorC>(model), [&model](auto& targets, auto& row) {
            FillRow(model, targets.GetTarget(), row);
        });
        SetFunctionKey(F3, TXT::USE, [this] { ChangeUse(); });
        SetFunctionKey(F4, TXT::REMOV, [this] { Remove(); });
    }

    void OnDialogActivated() override
    {
        SetColumns();
        m_poTargets->Reset(false);
        m_poList->Refresh(true);
        TableDialogC::OnDialogActivated();
    }

private:
    void SetColumns()
    {
        constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
        const auto length = GUI::UnitDistanceC::GetUnitAbbreviation();
        std::vector<std::vector<GUI::ColT>> layouts;
        for (const short residual : {SLC_DeltaHz, SLC_DeltaDist, SLC_DeltaHeight, SLC_DeltaEast, SLC_DeltaNorth})
            layouts.push_back({{SLC_ErrorFlag, 24}, {SLC_PointId, 144}, {SLC_Use, 36, RIGHT}, {residual, 81, RIGHT}});
        m_poList->SetCols({TXT::ErrorFlag, TXT::PointID, TXT::Use,
                           MakeColumnHeader(TXT::DeltaHz, GUI::UnitAngleC::GetUnitAbbreviation()),
                           MakeColumnHeader(TXT::DeltaDist, length), MakeColumnHeader(TXT::DeltaHeight, length),
                           MakeColumnHeader(TXT::DeltaEast, length), MakeColumnHeader(TXT::DeltaNorth, length)},
                          layouts);
    }

    void ChangeUse()
    {
        if (m_poTargets->IsEmpty())
            return;
        auto& target = m_poTargets->GetTarget();
        target.eUse = GetNextUse(target);
        m_poList->Refresh(false);
    }

    void Remove()
    {
        if (!m_poTargets->IsEmpty() && ABL::ShowMessage(MSG::AskRemoveTarget) == ABL::AnswerT::MBR_Yes)
            m_poList->DeleteSelectedItem();
    }

    GUI::ListDynCtrlC* const m_poList;
    StatusIteratorC* m_poTargets = nullptr;
};
} // namespace

bool CheckRoomForTarget(const SetupModelC& model)
{
    if (model.m_oTargets.size() < SetupModelC::MAX_TARGETS)
        return true;
    ABL::ShowMessage(MSG::TooManyTargets);
    return false;
}

AdditionalInfoTabbedControllerC::AdditionalInfoTabbedControllerC(SetupModelC* model)
{
    SetModel(model);
    SetTitleTok(TXT::AdditionalInformation);
    SetFunctionKey(F1, TXT::RECLC, [this] { Close(SetupModelC::EC_KEY_CALC); });
    SetFunctionKey(SHF5, TXT::SURVY, [this, model] {
        if (CheckRoomForTarget(*model))
            Close(SetupModelC::EC_KEY_SURV);
    });
    AddPage(std::make_unique<StatusTableDialogC>(*model), 0, TXT::Status);
    AddPage(std::make_unique<SetupMapViewControllerC>(model), 0, TXT::Plot);
}
} // namespace WBL
