#include "Appframe/Settings/SettingsPage.h"

#include "Registry/Texts.h"

namespace ABL {
SettingsPageC::SettingsPageC(GUI::ModelC& model) : m_oModel(model)
{
    SetCaptionTok(TXT::CONFIGURE);
}

SettingsPageC::L* SettingsPageC::Add(const GUI::LineT& declared, RuleT rule)
{
    auto* const line = GUI::AddLine(*this, GUI::MakeLine(declared), std::ssize(m_vecRows) + 1);
    m_vecRows.push_back({line, declared.state, std::move(rule)});
    m_oLineObserver.Attach(line->GetSubject());
    return line;
}

SettingsPageC::L* SettingsPageC::AddChoice(const GUI::TextT& label, GUI::ValueT value, const EntriesT& entries,
                                           RuleT rule)
{
    value.load = [load = std::move(value.load)](L& line) {
        line.GetComboBoxInputCtrl()->ClearSelection();
        load(line);
    };
    auto* const line =
        Add({.kind = L::IC_ComboBox, .label = label, .value = std::move(value), .emptyAllowed = true}, std::move(rule));
    Offer(*line, entries);
    return line;
}

SettingsPageC::L* SettingsPageC::AddSlider(const GUI::TextT& label, std::function<long()> get,
                                           std::function<void(long)> set, long min, long max, RuleT rule)
{
    GUI::ValueT value;
    value.load = [=](L& line) { line.GetSliderInputCtrl()->SetValues(get(), min, max); };
    value.store = [=](L& line) { set(line.GetSliderInputCtrl()->GetValue()); };
    auto* const line = Add({.kind = L::IC_Slider, .label = label, .value = std::move(value)}, std::move(rule));
    line->GetSliderInputCtrl()->ShowValue(0, 0, true);
    return line;
}

GUI::TextCtrlC* SettingsPageC::AddText(const GUI::TextT& text)
{
    return AddCtrl(std::make_unique<GUI::TextCtrlC>(text));
}

void SettingsPageC::Offer(L& line, const EntriesT& entries)
{
    auto& list = *line.GetComboBoxInputCtrl();
    list.SetEmpty();
    for (const auto& entry : entries) {
        if (entry.isOffered)
            list.AddItemStr(entry.text.Resolve(line), entry.id);
    }
    list.ClearSelection();
}

void SettingsPageC::RefreshControls()
{
    StandardDialogC::RefreshControls();
    for (const auto& [line, state, rule] : m_vecRows) {
        if (rule.enabled)
            line->SetCtrlState(rule.enabled() ? state : L::CS_Disabled);
        if (rule.visible)
            line->SetInvisible(!rule.visible());
    }
}

void SettingsPageC::UpdateData()
{
    m_oModel.Modified();
}

void SettingsPageC::OnLineEvent(unsigned short event, unsigned long id)
{
    if (event != GUI::NC_ON_SELECTION_CHANGED && event != GUI::NC_ON_EDIT_END && event != GUI::NC_ON_SLIDER_MOVED)
        return;
    const auto& row = m_vecRows.at(id - 1);
    row.line->Store();
    m_oModel.Modified();
    if (row.rule.changed)
        row.rule.changed();
    RefreshControls();
}
} // namespace ABL
