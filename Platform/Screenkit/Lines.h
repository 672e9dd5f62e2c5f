#pragma once

#include "Screenkit/BaseCtrl.h"
#include "Screenkit/ComboLine.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TextCtrl.h"

#include <functional>
#include <limits>
#include <memory>
#include <vector>

namespace GUI {
class StandardDialogC;
struct ChoiceT;
struct LineT;
struct ValueT;
} // namespace GUI
namespace GUI {
inline constexpr double NoBound = std::numeric_limits<double>::quiet_NaN();
struct ChoiceT {
    int tok;
    long id;
    unsigned long appl = TextT::OfDialog;
};

// Text, number or flag; combo boxes: the entry's id, also as flag or enumeration
template <class V>
void ShowInLine(ComboLineCtrlC&, const V&);

// A quiet NaN or 0 when the line is empty
template <class V>
void TakeFromLine(const ComboLineCtrlC&, V&);

// Where the value of a line lives: &model.range, or a getter and a setter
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
};

struct LineT {
    // Widget id
    long id = 0;

    ComboLineCtrlC::InputControlT kind = ComboLineCtrlC::IC_String;
    TextT label;

    // Instead of the label while horizontal angles are bearings; none: always the label
    TextT bearingLabel{};

    ValueT value{};
    BaseCtrlC::CtrlStateT state = BaseCtrlC::CS_ReadWrite;

    // Combo boxes
    std::vector<ChoiceT> choices{};

    // Standard units
    double min = NoBound;
    double max = NoBound;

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

// Null when absent
ComboLineCtrlC* GetLine(const StandardDialogC&, long id);
} // namespace GUI
