#pragma once

#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/StandardDialog.h"

#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

// Most dialogs are a table of lines, and are written as one:
//     AddLine(*this, { .id = 2, .kind = L::IC_Distance, .label = 486, .value = &model.range, .min = 0, .max = 10000 });
namespace GUI {
inline constexpr double NoBound = std::numeric_limits<double>::quiet_NaN();

struct ChoiceT {
    int tok;
    long id;
    unsigned long appl = TextT::OfDialog;
};

// The entry of an enumeration's value
template <class Enum>
ChoiceT Choice(int token, Enum value)
{
    return {token, static_cast<long>(value)};
}

// None is blank in a line that may be empty, and dashes in others. Leaves alone what the user is typing
void ShowValue(ComboLineCtrlC&, std::optional<double>);

// Text, number that may be missing, or flag; combo boxes: the entry's id, also as flag or enumeration
template <class V>
void ShowInLine(ComboLineCtrlC& line, const V& value)
{
    if constexpr (std::is_convertible_v<const V&, StringC>)
        line.SetString(value);
    else if constexpr (requires { value.has_value(); })
        ShowValue(line, value);
    else if (line.GetComboBoxInputCtrl())
        line.SetSelectedId(static_cast<long>(value));
    else
        line.SetValueStd(static_cast<double>(value));
}

// A quiet NaN or 0 when the line is empty
template <class V>
void TakeFromLine(const ComboLineCtrlC& line, V& value)
{
    if constexpr (std::is_convertible_v<const V&, StringC>) {
        value = line.GetString();
    } else if (line.GetInputControlType() == ComboLineCtrlC::IC_ComboBox) {
        value = static_cast<V>(std::max(line.GetSelectedId(), 0L));
    } else {
        const double number = line.GetValueStd();
        if constexpr (std::is_floating_point_v<V>)
            value = static_cast<V>(number);
        else
            value = static_cast<V>(std::isnan(number) ? 0 : std::llround(number));
    }
}

// Where the value of a line lives: &model.range, or a getter and a setter; for a line that only shows, the getter
struct ValueT {
    // Empty: the dialog's own RefreshControls and UpdateData know
    std::function<void(ComboLineCtrlC&)> load;
    std::function<void(ComboLineCtrlC&)> store;

    ValueT() = default;
    template <class V>
    ValueT(V* field)
        : load([=](auto& line) { ShowInLine(line, *field); }), store([=](auto& line) { TakeFromLine(line, *field); })
    {}
    template <class G, class S>
    ValueT(G get, S set)
        : load([=](auto& line) { ShowInLine(line, get()); }), store([=](auto& line) {
              auto value = get();
              TakeFromLine(line, value);
              set(value);
          })
    {}
    template <class G>
    requires std::is_invocable_v<const G&> ValueT(G get) : load([=](auto& line) { ShowInLine(line, get()); }) {}
};

struct LineT {
    // -1: nobody looks it up
    long id = -1;

    ComboLineCtrlC::InputControlT kind = ComboLineCtrlC::IC_String;
    TextT label{};

    // Instead of the label while horizontal angles are bearings; none: always the label
    TextT bearingLabel{};

    ValueT value{};
    BaseCtrlC::CtrlStateT state = BaseCtrlC::CS_ReadWrite;

    // Combo boxes
    std::vector<ChoiceT> choices{};

    // Standard units
    double min = NoBound;
    double max = NoBound;

    // -1: the user's
    short decimals = -1;

    // 0: the input's own
    unsigned short maxChars = 0;

    bool emptyAllowed = false;
    bool startsEmpty = false;
    bool visible = true;
};

std::unique_ptr<ComboLineCtrlC> MakeLine(const LineT&);

// Null when refused
ComboLineCtrlC* AddLine(StandardDialogC&, const LineT&);

// A line of another class or by number; none: null
ComboLineCtrlC* AddLine(StandardDialogC&, std::unique_ptr<ComboLineCtrlC>, long id);

// Entries without an application of their own have the label's.
ComboLineCtrlC* AddChoice(StandardDialogC&, long id, const TextT& label, ValueT, std::vector<ChoiceT> choices);

// A line that only shows: with each refresh what its getter answers, else what its owner puts there
enum class MissingT { Blank, Dashes };
ComboLineCtrlC* AddOutput(StandardDialogC&, ComboLineCtrlC::InputControlT, const TextT& label, ValueT = {},
                          MissingT = MissingT::Blank);

// The user may change it; else it is grey.
void Enable(ComboLineCtrlC*, bool);

// Null when absent
ComboLineCtrlC* GetLine(const StandardDialogC&, long id);
} // namespace GUI
