#include "Applications/WMX/Traverse/SetsScreens.h"

#include "Applications/WMX/Traverse/MapView.h"
#include "Applications/WMX/Traverse/TraverseModel.h"
#include "Applications/WMX/Traverse/UpdateProcessor.h"
#include "Screenkit/Controls/VerticalAngle.h"

namespace TRA {
namespace {
constexpr long DLG_Main = 1;

StringC YesNo(bool isSo)
{
    return Text(isSo ? T::Yes : T::No);
}

struct SetRowDataC : StoredSetT {
    StringC key;
};

class SetsControllerC : public GUI::ControllerC {
public:
    SetsControllerC(TraverseModelC& model, std::size_t station, const ResultRefT& point)
        : m_oModel(model), m_unStation(station), m_oPoint(point), m_oRows([this] { return ReadRows(); })
    {
        SetTxtApplicationId(APPLICATION);
        SetFunctionKey(F1, {TXT::CONT});
        SetFunctionKey(F3, T::UseSetKey, [this] { ToggleUse(); });
        Read([&] {
            SetTitleStr(UTL::Format(Text(T::SetsTitle), GetPointId(point)));
            EnableFunctionKey(F3, point->GetRoleName() != ROLE::Backsight && !m_oRows.IsEmpty());
        });
        std::vector<std::vector<GUI::ColT>> layouts;
        for (const short value : {2, 5, 8}) {
            for (const short other : {value + 1, value + 2})
                layouts.push_back({{0, 36}, {1, 36, RIGHT}, {value, 108, RIGHT}, {other, 108, RIGHT}});
        }
        auto& dialog = *AddDialog(DLG_Main, std::make_unique<GUI::TableDialogC>(APPLICATION), true);
        dialog.SetHelpTok(T::SetsHelp);
        m_poTable = AddRows(dialog, m_oRows,
                            {T::Set, T::SetUse, T::HzAverage, T::HzResidual, T::HzSpread, T::VAverage, T::VResidual,
                             T::VSpread, T::DistAverage, T::DistResidual, T::DistSpread},
                            layouts, [this](const auto& row) { return GetCells(row); });
        ShowSpreads(model.GetConfigModel().m_bShowSpreads);
    }

private:
    std::vector<SetRowDataC> ReadRows() const
    {
        std::vector<SetRowDataC> rows;
        for (const auto& set : ReadSets(m_oModel.m_oTraverse, m_oPoint))
            rows.push_back({set, std::to_wstring(set.number)});
        return rows;
    }

    std::vector<StoredSetT> GetSets()
    {
        std::vector<StoredSetT> sets;
        for (unsigned long index = 0; index < m_oRows.GetItemCount(); ++index)
            sets.push_back(*m_oRows.GetRowData(index));
        return sets;
    }

    std::vector<SetT> GetUsed()
    {
        std::vector<SetT> used;
        for (const auto& set : GetSets()) {
            if (set.isUsed)
                used.push_back(set.values);
        }
        return used;
    }

    std::vector<StringC> GetCells(const SetRowDataC& row)
    {
        const auto& [value, spread] = row.values;
        const auto residual = CalcResidual(value, MeanOfSets(GetUsed()).value_or(StatisticsT()).mean);
        const auto orNone = [](bool isThere, const StringC& text) { return isThere ? text : L"----"; };
        const bool hasDistance = value.dist > 0;
        return {row.key,
                YesNo(row.isUsed),
                AngleText(value.hz),
                orNone(row.isUsed, AngleText(residual.hz)),
                AngleText(spread.hz),
                GUI::VerticalAngleText(value.v, false),
                orNone(row.isUsed, AngleText(residual.v)),
                AngleText(spread.v),
                orNone(hasDistance, DistanceText(value.dist)),
                orNone(hasDistance && row.isUsed, DistanceText(residual.dist)),
                orNone(hasDistance, DistanceText(spread.dist))};
    }

    // The layouts come in pairs: with residuals, with spreads.
    void ShowSpreads(bool isOn)
    {
        constexpr short LAYOUTS = 6;
        const short shown = std::max<short>(m_poTable->GetConfig(), 0);
        m_oModel.GetConfigModel().m_bShowSpreads = isOn;
        for (short layout = 0; layout < LAYOUTS; ++layout)
            layout % 2 == isOn ? m_poTable->EnableColConfig(layout) : m_poTable->DisableColConfig(layout);
        m_poTable->SetConfig(static_cast<short>(shown - shown % 2 + isOn));
        SetFunctionKey(F4, isOn ? T::ResidualsKey : T::SpreadsKey, [=, this] { ShowSpreads(!isOn); });
    }

    void ToggleUse()
    {
        auto& row = *m_oRows.GetRowData();
        if (row.isUsed && GetUsed().size() == 1)
            return void(ABL::ShowMessage(M::OnlySet));
        row.isUsed = !row.isUsed;
        m_poTable->Refresh(false);
    }

    void OnF1Pressed() override
    {
        bool isChanged = false;
        const auto sets = GetSets();
        Read([&] { isChanged = !std::ranges::equal(sets, ReadRows(), {}, &StoredSetT::isUsed, &StoredSetT::isUsed); });
        if (isChanged)
            m_oModel.EditStations([&] { ApplySetSelection(m_oModel.m_oTraverse, m_unStation, m_oPoint, sets); });
        Close(EC_KEY_CONT);
    }

    TraverseModelC& m_oModel;
    const std::size_t m_unStation;
    const ResultRefT m_oPoint;
    RowsC<SetRowDataC> m_oRows;
    GUI::ListDynCtrlC* m_poTable;
};

class AddSetsNbControllerC : public GUI::ControllerC {
public:
    AddSetsNbControllerC(TraverseModelC& model, const std::vector<std::size_t>& foresights)
    {
        SetTxtApplicationId(APPLICATION);
        SetTitleTok(T::AddCountTitle);
        auto* const dialog = AddDialog(DLG_Main, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
        dialog->SetHelpTok(T::AddCountHelp);
        for (int line = 0; line < 3; ++line)
            dialog->InsertEmptyLine();
        AddLine(*dialog, {.id = 1,
                          .kind = L::IC_Integer,
                          .label = T::AddCount,
                          .value = &m_sCount,
                          .min = 1,
                          .max = static_cast<double>(MAX_SETS - model.m_oSeries.GetMaxMeasSetNb())});
        SetFunctionKey(F1, TXT::CONT, [this, dialog, foresights, &model] {
            if (!dialog->TakeInput())
                return;
            model.m_oSeries.AddSets(foresights, m_sCount);
            Close(EC_KEY_CONT);
        });
    }

private:
    short m_sCount = 1;
};

struct AddSetsRowDataC {
    StringC key;
    bool isMarked = true;
};

class AddSetsControllerC : public MapViewControllerC {
    static constexpr long CTL_Number = 11;

public:
    explicit AddSetsControllerC(TraverseModelC& model)
        : MapViewControllerC(model, T::AddCountTitle), m_oRows([this] { return ReadRows(); })
    {
        auto* const page = AddPage(std::make_unique<GUI::TableDialogC>(APPLICATION), T::PointsTab);
        page->SetHelpTok(T::AddSetsHelp);
        auto* const table = AddRows(*page, m_oRows, {T::ForesightId, T::AddUse}, {{{0, 216}, {1, 45, RIGHT}}},
                                    [](const auto& row) -> std::vector<StringC> {
                                        return {row.key, YesNo(row.isMarked)};
                                    });
        page->SetFunctionKey(F3, T::UseTargetKey, [this, table] {
            if (auto* const row = m_oRows.GetRowData())
                row->isMarked = !row->isMarked;
            table->Refresh(false);
        });
    }

private:
    std::vector<AddSetsRowDataC> ReadRows()
    {
        const auto station = ReadStations(m_oModel.m_oTraverse).back();
        SetTitleStr(UTL::Format(Text(T::AddSetsTitle), GetPointId(station.GetPoint())));
        std::vector<AddSetsRowDataC> rows;
        for (const auto& target : station.targets)
            rows.push_back({GetPointId(target)});
        return rows;
    }

    void OnControllerActivated() override
    {
        MapViewControllerC::OnControllerActivated();
        if (m_oModel.GetConfigModel().m_bAskNextStep)
            ABL::ShowMessage(M::MarkTargets);
    }

    void OnF1Pressed() override
    {
        std::vector<std::size_t> foresights;
        for (unsigned long index = 0; index < m_oRows.GetItemCount(); ++index) {
            if (m_oRows.GetRowData(index)->isMarked)
                foresights.push_back(index + 1);
        }
        if (foresights.empty())
            return GetPages().ShowMsgTok(T::MarkOneTarget);
        GUI::Open(*this, CTL_Number, std::make_unique<AddSetsNbControllerC>(m_oModel, foresights));
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        if (id == CTL_Number && code == EC_KEY_CONT)
            Close(code);
        else
            MapViewControllerC::OnActiveControllerClosed(id, code);
    }

    RowsC<AddSetsRowDataC> m_oRows;
};
} // namespace

ControllerPtrT MakeSetsScreen(TraverseModelC& model, std::size_t station, const ResultRefT& point)
{
    return std::make_unique<SetsControllerC>(model, station, point);
}

ControllerPtrT MakeAddSetsScreen(TraverseModelC& model)
{
    if (model.m_oSeries.GetMaxMeasSetNb() >= MAX_SETS) {
        ABL::ShowMessage(M::NoSetsLeft);
        return nullptr;
    }
    if (model.GetConfigModel().m_bMultipleForesights)
        return std::make_unique<AddSetsControllerC>(model);
    return std::make_unique<AddSetsNbControllerC>(model, std::vector<std::size_t>{1});
}
} // namespace TRA
