#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/WMX/Traverse/Job.h"
#include "Registry/Lines.h"
#include "Registry/Messages.h"
#include "Registry/Messages10080.h"
#include "Registry/Texts.h"
#include "Registry/Texts10080.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Lines.h"
#include "Screenkit/Opener.h"
#include "Screenkit/TableDialog.h"

// What the screens of the traverse are made of.
namespace TRA {
class TraverseModelC;

namespace T = TXT10080;
namespace M = MSG10080;
using ABL::IsConfirmed;
using GUI::Choice;
using L = GUI::ComboLineCtrlC;

// A screen is made anew each time that it opens, and reads the job then.
using ControllerPtrT = std::unique_ptr<GUI::ControllerC>;

// A question that is answered by one of these keys. FK_NONE: ESC, or the instrument is being switched off
struct AnswerKeyT {
    FncKeys key;
    unsigned short token;
};
FncKeys Ask(const ABL::MsgDefC& question, const std::vector<AnswerKeyT>&);

// Asks for the memory card until it is there. False: the user has given up
bool WaitForCard();

// Without unit, for tables
StringC AngleText(double radians);
StringC DistanceText(double metres);

// Between two azimuths, with the sign that it has between them as they are shown
double GetShownTurn(double radians);

// Lines that only show what their function gives; NaN is no value.
L* AddText(GUI::StandardDialogC&, int label, std::function<StringC()>);
L* AddNumber(GUI::StandardDialogC&, int label, L::InputControlT, std::function<double()>);

L* AddSwitch(GUI::StandardDialogC&, long id, int label, bool&, unsigned short line = LIN::NoYes);

// The misclosure of position and height with its accuracies. F3 changes between length and direction, and north and
// east. The page puts its own lines above.
class MisclosurePageC : public GUI::StandardDialogC {
public:
    void RefreshControls() override;

protected:
    MisclosurePageC(bool& displayNE, unsigned short help);
    void AddMisclosureLines(const std::function<std::optional<AdjustResults>()>&);

private:
    bool& m_bDisplayNE;
    std::vector<L*> m_vecPolar;
    std::vector<L*> m_vecNorthEast;
};

// Known and measured azimuth, and their difference
void AddAngleLines(GUI::StandardDialogC&, const std::function<double()>& knownAzimuth,
                   const std::function<std::optional<AdjustResults>()>&);

// The rows that a function reads in a transaction. A row has a `key`.
template <class RowT>
class RowsC : public GUI::RowListIteratorC<RowT> {
public:
    explicit RowsC(std::function<std::vector<RowT>()> read) : m_fnRead(std::move(read)) { Fill(); }

private:
    void Fill() final
    {
        Read([this] {
            for (auto& row : m_fnRead())
                this->AppendRowData(std::make_unique<RowT>(std::move(row)));
        });
    }
    const StringC& GetKey(const RowT& row) const override { return row.key; }

    const std::function<std::vector<RowT>()> m_fnRead;
};

// Gives the dialog a table of rows that stay with their owner. The cells of a row are in the order of the headers.
template <class RowT>
GUI::ListDynCtrlC* AddRows(GUI::TableDialogC& dialog, RowsC<RowT>& rows, const std::vector<GUI::TextT>& headers,
                           const std::vector<std::vector<GUI::ColT>>& layouts,
                           std::type_identity_t<std::function<std::vector<StringC>(const RowT&)>> cells)
{
    auto table = std::make_unique<GUI::ListDynCtrlC>();
    table->SetCols(headers, layouts);
    table->SetRows(rows, [cells](RowsC<RowT>& current, GUI::RowC& row) {
        short column = 0;
        for (const auto& text : cells(*current.GetRowData()))
            row.SetCellStr(column++, text);
    });
    return dialog.AddTable(std::move(table));
}
inline constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;

// The list of the known points; once it has closed with CONT, GetChosenPoint answers.
ControllerPtrT MakeKnownPointList(const TraverseModelC&);
PointRefT GetChosenPoint(const GUI::ControllerC& list);
} // namespace TRA
