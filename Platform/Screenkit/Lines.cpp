#include "Screenkit/Lines.h"

namespace GUI {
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

ComboLineCtrlC* GetLine(const StandardDialogC& dialog, long id)
{
    return dynamic_cast<ComboLineCtrlC*>(const_cast<StandardDialogC&>(dialog).Find(id));
}
} // namespace GUI
