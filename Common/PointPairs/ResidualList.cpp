#include "Common/PointPairs/ResidualList.h"

#include "Common/PointPairs/PairRows.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Screenkit/TableDialog.h"

namespace PPR {
namespace {
enum ColumnT : short { POINT, EAST, NORTH, HEIGHT };

StringC ResidualText(double residual, bool isUsed, double largest, double limit)
{
    static constexpr const wchar_t* MARKS[] = {L"", L"\xE004", L"\xE005"};
    if (!isUsed)
        return GUI::NO_VALUE;
    return GUI::EditDistanceCtrlC::Value2String(residual, false) +
           MARKS[static_cast<int>(GetMark(residual, largest, limit))];
}

void FillRow(GUI::RowC& row, const PairT& pair, const ResidualsT& largest, const ResidualsT& limits)
{
    const auto& residual = pair.GetDestinationResidual();
    const bool isPlanUsed = pair.GetStatus() & PairT::PS_Position;
    const bool isHeightUsed = pair.GetStatus() & PairT::PS_Height;
    row.SetCellStr(POINT, pair.GetSourcePoint().GetPointId());
    row.SetCellStr(NORTH, ResidualText(residual.GetOrd1(), isPlanUsed, largest.north, limits.north));
    row.SetCellStr(EAST, ResidualText(residual.GetOrd2(), isPlanUsed, largest.east, limits.east));
    row.SetCellStr(HEIGHT, ResidualText(residual.GetOrd3(), isHeightUsed, largest.height, limits.height));
}
} // namespace

ResidualControllerC::ResidualControllerC(const ResidualTextsT& texts, PairListT& list, const ResidualsT& limits)
{
    SetTxtApplicationId(texts.application);
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });

    auto& dialog = *AddDialog(0, std::make_unique<GUI::TableDialogC>(texts.application), true);
    dialog.SetTitleTok(texts.title);
    dialog.SetHelpTok(texts.help);
    auto& table = *dialog.AddTable(std::make_unique<GUI::ListDynCtrlC>());

    const auto withUnit = [&](int token) {
        return GUI::TextT(token).Resolve(texts.application) + L"[" + GUI::UnitDistanceC::GetUnitAbbreviation() + L"]";
    };
    const auto number = [](ColumnT column) { return GUI::ColT{column, 108, GUI::ListConfigColsC::AL_RIGHT}; };
    const GUI::ColT point{POINT, 99};
    const bool isEastFirst = GUI::ConfigC::Instance()->GetFormatGrid() == GUI::ConfigC::EastNorth;
    table.SetCols(
        {texts.pointColumn, withUnit(texts.eastColumn), withUnit(texts.northColumn), withUnit(texts.heightColumn)},
        {{point, number(isEastFirst ? EAST : NORTH), number(isEastFirst ? NORTH : EAST)}, {point, number(HEIGHT)}});

    const LargestResidualsT largest = FindLargestResiduals(list.pairs);
    list.selected = largest.pair;
    table.SetRows(std::make_unique<ControlPointPairListIteratorC>(list),
                  [=](auto& rows, auto& row) { FillRow(row, rows.GetCurrentPair(), largest, limits); });
}
} // namespace PPR
