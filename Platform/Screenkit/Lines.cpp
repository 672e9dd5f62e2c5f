#include "Screenkit/Lines.h"

#include <utility>

namespace GUI {
void ShowValue(ComboLineCtrlC& line, std::optional<double> value)
{
    constexpr double BLANK = std::numeric_limits<double>::quiet_NaN();
    constexpr double DASHES = std::numeric_limits<double>::infinity();
    if (!line.IsEditing())
        line.SetValueStd(value.value_or(line.GetEmptyAllowed() ? BLANK : DASHES));
}

std::unique_ptr<ComboLineCtrlC> MakeLine(const LineT& declared)
{
    auto line = std::make_unique<ComboLineCtrlC>(declared.kind);
    line->SetId(declared.id);
    line->GetTextCtrl()->SetTextTok(static_cast<unsigned short>(declared.label.tok), declared.label.appl);
    if (declared.label.tok == TextT::NoToken)
        line->GetTextCtrl()->SetTextStr(declared.label.text);
    line->SetBearingLabel(declared.bearingLabel);
    line->Bind(declared.value.load, declared.value.store);
    if (auto* const choice = line->GetComboBoxInputCtrl())
        for (const ChoiceT& entry : declared.choices)
            choice->AddItemTok(static_cast<unsigned short>(entry.tok), entry.appl, entry.id);
    if (auto* const number = line->GetNumberInputCtrl()) {
        number->SetRangeStd(declared.min, declared.max);
        number->SetDecimalPlaces(declared.decimals);
    }
    if (auto* const text = line->GetStringInputCtrl(); text && declared.maxChars > 0)
        text->SetCharsCountMax(declared.maxChars);
    if (declared.startsEmpty)
        line->SetEmpty();
    line->SetEmptyAllowed(declared.emptyAllowed);
    line->SetCtrlState(declared.state);
    line->SetInvisible(!declared.visible);
    return line;
}

ComboLineCtrlC* AddLine(StandardDialogC& dialog, const LineT& declared)
{
    return dialog.AddCtrl(MakeLine(declared));
}

ComboLineCtrlC* AddLine(StandardDialogC& dialog, std::unique_ptr<ComboLineCtrlC> line, long id)
{
    if (!line)
        return nullptr;
    line->SetId(id);
    return dialog.AddCtrl(std::move(line));
}

ComboLineCtrlC* AddChoice(StandardDialogC& dialog, long id, const TextT& label, ValueT value,
                          std::vector<ChoiceT> choices)
{
    for (auto& choice : choices)
        if (choice.appl == TextT::OfDialog)
            choice.appl = label.appl;
    return AddLine(dialog, {.id = id,
                            .kind = ComboLineCtrlC::IC_ComboBox,
                            .label = label,
                            .value = std::move(value),
                            .choices = std::move(choices)});
}

ComboLineCtrlC* AddOutput(StandardDialogC& dialog, ComboLineCtrlC::InputControlT kind, const TextT& label, ValueT value,
                          MissingT missing)
{
    return AddLine(dialog, {.kind = kind,
                            .label = label,
                            .value = std::move(value),
                            .state = BaseCtrlC::CS_FocusUnable,
                            .emptyAllowed = missing == MissingT::Blank,
                            .startsEmpty = true});
}

void Enable(ComboLineCtrlC* line, bool isEnabled)
{
    line->SetCtrlState(isEnabled ? BaseCtrlC::CS_ReadWrite : BaseCtrlC::CS_Disabled);
}

ComboLineCtrlC* GetLine(const StandardDialogC& dialog, long id)
{
    return dynamic_cast<ComboLineCtrlC*>(const_cast<StandardDialogC&>(dialog).Find(id));
}
} // namespace GUI
