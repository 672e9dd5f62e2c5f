#include "Applications/Common/Trellan/Alignment/Alignment.h"
#include "Screenkit/Lines.h"

namespace VKE {
namespace {
using L = GUI::ComboLineCtrlC;

class EquationEditionControllerC : public EditorC<GUI::ControllerC> {
public:
    // Without an index a new one
    EquationEditionControllerC(VKEditorModelC& model, std::optional<std::size_t> index)
        : m_oModel(model),
          m_oIndex(index),
          m_oPage(*AddDialog(0, std::make_unique<GUI::StandardDialogC>(APPLICATION), true))
    {
        SetTitleTok(T::EquationsTitle);
        m_oPage.SetHelpTok(T::EquationHelp);
        if (index)
            m_oEquation = model.GetRoad().equations.Get()[*index];
        m_oPage.InsertEmptyLine();
        AddChainage(1, T::ChainageBack, m_oEquation.back);
        AddChainage(2, T::ChainageAhead, m_oEquation.ahead);
    }

    double GetBack() const { return m_oEquation.back; }

private:
    void AddChainage(long id, unsigned short label, double& value)
    {
        AddLine(
            m_oPage,
            {.id = id, .kind = L::IC_Distance, .label = label, .value = &value, .min = -MAX_LENGTH, .max = MAX_LENGTH})
            ->GetDistanceInputCtrl()
            ->SetDistanceDisplayFormat(m_oModel.GetConfig().chainageFormat);
    }

    bool IsChanged() const override { return m_oPage.IsChangedByUser(); }

    void OnF1Pressed() override
    {
        if (!m_oPage.TakeInput())
            return;
        const double back = m_oEquation.back, ahead = m_oEquation.ahead;
        if (GTK::IsSame(back, ahead))
            return void(ABL::ShowMessage(M::EquationWithoutJump));
        const auto edit = [&](RoadT& road) {
            const bool fits =
                m_oIndex ? road.equations.Replace(*m_oIndex, back, ahead) : road.equations.Insert(back, ahead);
            if (!fits)
                ABL::ShowMessage(M::EquationOverlaps);
            return fits;
        };
        if (m_oModel.Change(edit))
            Close(EC_KEY_CONT);
    }

    VKEditorModelC& m_oModel;
    const std::optional<std::size_t> m_oIndex;
    GUI::StandardDialogC& m_oPage;
    StationEquationT m_oEquation{NAN, NAN, NAN};
};

class EquationControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    explicit EquationControllerC(VKEditorModelC& model) : OpenerC(APPLICATION), m_oModel(model)
    {
        SetTitleTok(T::EquationsTitle);
        m_poList = AddDialog(
            0,
            ListPageC::Make(T::EquationsHelp, m_oRows, {T::BackColumn, T::AheadColumn}, {{{0, 150}, {1, 150, RIGHT}}}),
            true);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(F2, TXT::NEW, [this] { Edit(std::nullopt); });
        m_poList->SetRowKey(F3, TXT::EDIT, [this](std::size_t index) { Edit(index); });
        m_poList->SetRowKey(F4, TXT::DEL, [this](std::size_t index) { Delete(index); });
    }

private:
    const std::vector<StationEquationT>& GetEquations() const { return m_oModel.GetRoad().equations.Get(); }

    RowsC::CellsT GetCells(std::size_t index) const
    {
        return {m_oModel.FormatShownChainage(GetEquations()[index].back),
                m_oModel.FormatShownChainage(GetEquations()[index].ahead)};
    }

    void Edit(std::optional<std::size_t> index)
    {
        Open(std::make_unique<EquationEditionControllerC>(m_oModel, index), [this](auto& editor, long code) {
            if (code == EC_KEY_CONT)
                m_oRows.Search(m_oModel.FormatShownChainage(editor.GetBack()), false);
            m_poList->Select(m_oRows.GetCurrent());
        });
    }

    void Delete(std::size_t index)
    {
        const auto cells = GetCells(index);
        if (IsYes(ABL::ShowMessage(M::AskDeleteEquation, cells[0], cells[1])))
            m_oModel.Change([&](RoadT& road) { return road.equations.Remove(index), true; });
        m_poList->Select(index);
    }

    VKEditorModelC& m_oModel;
    RowsC m_oRows{[this] { return GetEquations().size(); }, [this](std::size_t index) { return GetCells(index); }};
    ListPageC* m_poList;
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeEquationController(VKEditorModelC& model)
{
    return std::make_unique<EquationControllerC>(model);
}
} // namespace VKE
