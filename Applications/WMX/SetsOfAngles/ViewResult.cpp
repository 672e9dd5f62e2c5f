#include "Applications/WMX/SetsOfAngles/Screens.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

namespace SOA {
namespace {
enum class CellT { Name, Use, Sum, Residual, Mean, Observed, StdDev };

struct ColumnT {
    CellT cell;
    QuantityT quantity;
    unsigned short header;
    short width;
};
using LayoutsT = std::vector<std::vector<ColumnT>>;

constexpr ColumnT SET{CellT::Name, Q_Hz, T::SetColumn, 45};
constexpr ColumnT POINT{CellT::Name, Q_Hz, T::PointColumn, 72};
constexpr ColumnT USE{CellT::Use, Q_Hz, T::UseColumn, 36};

ColumnT Column(CellT cell, QuantityT quantity)
{
    constexpr unsigned short HEADERS[][3] = {{T::SumHzColumn, T::SumVColumn},
                                             {T::HzResidualColumn, T::VResidualColumn, T::DistResidualColumn},
                                             {T::HzMeanColumn, T::VMeanColumn, T::DistMeanColumn},
                                             {T::HzColumn, T::VColumn, T::DistColumn},
                                             {T::SigmaHzColumn, T::SigmaVColumn, T::SigmaDistColumn}};
    const short width = cell == CellT::Residual ? 90 : 108;
    return {cell, quantity, HEADERS[static_cast<int>(cell) - static_cast<int>(CellT::Sum)][quantity], width};
}

LayoutsT LayOutSets(QuantityT quantity)
{
    if (quantity == Q_Distance)
        return {{SET, USE}};
    return {{SET, USE, Column(CellT::Sum, Q_Hz), Column(CellT::Sum, Q_V)}};
}

LayoutsT LayOutTargets(QuantityT quantity)
{
    using enum CellT;
    if (quantity == Q_Distance)
        return {{POINT, USE, Column(Residual, quantity), Column(Mean, quantity)}, {POINT, Column(Observed, quantity)}};
    return {{POINT, USE, Column(Residual, Q_Hz), Column(Residual, Q_V)},
            {POINT, Column(Mean, Q_Hz), Column(Mean, Q_V)},
            {POINT, Column(Observed, Q_Hz), Column(Observed, Q_V)}};
}

LayoutsT LayOutOneFace()
{
    LayoutsT layouts;
    for (const auto quantity : QUANTITIES)
        layouts.push_back({POINT, Column(CellT::StdDev, quantity), Column(CellT::Mean, quantity)});
    return layouts;
}

// Typing finds the first row that begins so.
class ResultListIteratorC : public GUI::IndexListIteratorC {
public:
    unsigned long GetItemCount() const override { return m_vecNames.size(); }
    const StringC& GetText(unsigned long index) const override { return m_vecNames.at(index); }

    bool Search(const StringC& text, bool isPrefix) override
    {
        const auto found = std::ranges::find_if(m_vecNames, [&](const StringC& name) {
            return UTL::Compare(isPrefix ? name.substr(0, text.size()) : name, text, true) == 0;
        });
        return found != m_vecNames.end() && SetPosition(found - m_vecNames.begin());
    }

    std::vector<StringC> m_vecNames;
};

// A table of the results, whose rows are the sets or the targets of one set
class ViewResultControllerC : public GUI::ControllerC {
public:
    ViewResultControllerC(SetsModelC& model, QuantityT quantity, std::optional<std::size_t> set,
                          const LayoutsT& layouts, const StringC& title)
        : m_oModel(model), m_oRun(model.m_oRun), m_eQuantity(quantity), m_oSet(set), m_oResults(Reduce(m_oRun))
    {
        for (std::size_t row = 0; row < (set ? m_oRun.GetTargets().size() : m_oRun.GetSets().size()); ++row)
            m_oRows.m_vecNames.push_back(set ? m_oRun.GetTargets()[row].pointId : std::to_wstring(row + 1));
        SetTxtApplicationId(APPLICATION);
        SetTitleStr(title);
        m_poDialog = AddDialog(0, std::make_unique<GUI::TableDialogC>(APPLICATION), true);
        m_poDialog->SetHelpTok(T::ViewHelp);
        m_poTable = m_poDialog->AddTable(MakeTable(layouts));
        m_poDialog->SetFunctionKey(F1, TXT::CONT, [this] { Accept() && Close(EC_KEY_CONT); });
        m_poDialog->SetFunctionKey(F4, T::UseKey, [this] { SwitchRow(); });
    }

    ~ViewResultControllerC() override { m_poTable->SetIterator(nullptr); }

protected:
    virtual bool Accept() { return HasUsed(2); }

    virtual void Refresh()
    {
        m_oResults = Reduce(m_oRun);
        m_poTable->Refresh(false);
    }

    bool IsUsed(std::size_t row) const
    {
        return m_oSet ? m_oRun.GetTargets()[row].IsUsed(m_eQuantity) : m_oRun.GetSets()[row][m_eQuantity];
    }

    SetsModelC& m_oModel;
    RunC& m_oRun;
    const QuantityT m_eQuantity;
    ResultListIteratorC m_oRows;
    GUI::TableDialogC* m_poDialog;
    GUI::ListDynCtrlC* m_poTable;

private:
    std::unique_ptr<GUI::ListDynCtrlC> MakeTable(const LayoutsT& layouts)
    {
        std::vector<ColumnT> columns;
        std::vector<GUI::TextT> headers;
        std::vector<std::vector<GUI::ColT>> places;
        for (const auto& layout : layouts) {
            places.emplace_back();
            for (const auto& column : layout) {
                using A = GUI::ListConfigColsC;
                const bool isText = column.cell == CellT::Name || column.cell == CellT::Use;
                places.back().push_back({short(columns.size()), column.width, isText ? A::AL_LEFT : A::AL_RIGHT});
                columns.push_back(column);
                headers.emplace_back(column.header);
            }
        }
        auto table = std::make_unique<GUI::ListDynCtrlC>();
        table->SetCols(headers, places);
        table->SetRows(m_oRows, [this, columns](ResultListIteratorC& rows, GUI::RowC& row) {
            for (short i = 0; const auto& column : columns)
                row.SetCellStr(i++, GetCell(column, rows.GetIndex()));
        });
        return table;
    }

    StringC GetCell(const ColumnT& column, std::size_t row) const
    {
        constexpr std::size_t MAX_NAME = 7;
        if (column.cell == CellT::Use)
            return Text(IsUsed(row) ? TXT::Yes : TXT::No);
        if (column.cell != CellT::Name) {
            const bool isReading = column.cell == CellT::Mean || column.cell == CellT::Observed;
            return (isReading ? ReadingText : ValueText)(column.quantity,
                                                         IsUsed(row) ? GetValue(column, row) : std::nullopt);
        }
        const auto& name = m_oRows.GetText(row);
        return name.size() > MAX_NAME ? name.substr(0, MAX_NAME - 1) + Text(T::CutMark) : name;
    }

    std::optional<double> GetValue(const ColumnT& column, std::size_t row) const
    {
        switch (column.cell) {
        case CellT::Sum:
            return m_oResults.sets[row].sum[column.quantity];
        case CellT::Residual:
            return m_oResults.GetResidual(m_oRun, column.quantity, row, *m_oSet);
        case CellT::Mean:
            return m_oResults.targets[row].mean[column.quantity];
        case CellT::StdDev:
            return m_oResults.targets[row].stdDev[column.quantity];
        default:
            return m_oRun.GetTargets()[row].observations[*m_oSet].GetMean()[column.quantity];
        }
    }

    // False: fewer rows are in use, and the user has been told
    bool HasUsed(std::size_t count) const
    {
        if ((m_oSet ? m_oRun.CountTargets(m_eQuantity) : m_oRun.CountSets(m_eQuantity)) >= count)
            return true;
        const auto word = Text(m_oSet ? T::TargetsWord : T::SetsWord);
        ABL::ShowMessage(M::TooFewUsed, word, word);
        return false;
    }

    void SwitchRow()
    {
        const auto row = m_oRows.GetIndex();
        if (m_oSet && m_eQuantity == Q_Distance && !m_oRun.GetTargets()[row].hasDistances)
            return void(ABL::ShowMessage(M::TargetWithoutDistance));
        if (IsUsed(row) && !HasUsed(3))
            return;
        m_oSet ? m_oRun.SwitchTarget(row, m_eQuantity) : m_oRun.SwitchSet(row, m_eQuantity);
        Refresh();
    }

    // None: the rows are the sets
    const std::optional<std::size_t> m_oSet;
    ResultsT m_oResults;
};

class SetsViewC : public ViewResultControllerC {
    static constexpr long CTL_Targets = 1;

public:
    SetsViewC(SetsModelC& model, QuantityT quantity)
        : ViewResultControllerC(model, quantity, std::nullopt, LayOutSets(quantity),
                                Text(quantity == Q_Distance ? T::DistanceSetsTitle : T::AngleSetsTitle))
    {
        m_poDialog->SetFunctionKey(F3, TXT::EDIT, [this] { ShowTargets(); });
        m_oRowObserver.Attach(m_poTable->GetSubject());
        EnableEdit();
    }

private:
    void OnControllerActivated() override
    {
        ViewResultControllerC::OnControllerActivated();
        ShowNote(Text(m_eQuantity == Q_Distance ? T::DistanceSetsHint : T::AngleSetsHint));
    }

    void ShowTargets()
    {
        const auto set = m_oRows.GetIndex();
        GUI::Open(*this, CTL_Targets,
                  std::make_unique<ViewResultControllerC>(m_oModel, m_eQuantity, set, LayOutTargets(m_eQuantity),
                                                          UTL::Format(Text(T::ResidualsTitle), set + 1)));
    }

    void OnActiveControllerClosed(long, long) override { Refresh(); }

    void Refresh() override
    {
        ViewResultControllerC::Refresh();
        EnableEdit();
    }

    void EnableEdit() { m_poDialog->EnableFunctionKey(F3, IsUsed(m_oRows.GetIndex())); }

    OBS::ObserverC m_oRowObserver{&SetsViewC::EnableEdit, this};
};

class OneFaceViewC : public ViewResultControllerC {
public:
    explicit OneFaceViewC(SetsModelC& model)
        : ViewResultControllerC(model, Q_Hz, 0, LayOutOneFace(), Text(T::OneFaceTitle))
    {
        m_poDialog->HideFunctionKey(F4);
        m_poDialog->SetHelpTok(T::OneFaceHelp);
    }

private:
    void OnControllerActivated() override
    {
        ViewResultControllerC::OnControllerActivated();
        ShowNote(Text(T::StoreHint));
    }

    bool Accept() override
    {
        const bool isStored = m_oModel.StoreResults({Q_Hz, Q_V, Q_Distance});
        if (isStored)
            m_oModel.m_eMenuItem = MI_Compute;
        return isStored;
    }

    bool ConfirmClose(bool byUser) override { return !byUser || !IsConfirmed(M::AskStore) || Accept(); }
};
} // namespace

ControllerPtrT MakeSetsView(SetsModelC& model, QuantityT quantity)
{
    return std::make_unique<SetsViewC>(model, quantity);
}

ControllerPtrT MakeOneFaceView(SetsModelC& model)
{
    return std::make_unique<OneFaceViewC>(model);
}
} // namespace SOA
