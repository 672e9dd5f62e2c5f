#include "Applications/WMX/RefLine/Lines.h"

#include "Screenkit/Desktop.h"

namespace REF {
StringC Text(unsigned short token)
{
    return GUI::TextT(token).Resolve(APPLICATION);
}

void ShowNote(const StringC& text)
{
    GUI::DesktopC::MessageShow(text, GUI::MessageDialogC::MT_Note, true);
}

std::vector<GUI::ChoiceT> NoOrYes()
{
    return {Choice(T::No, YesNoT::No), Choice(T::Yes, YesNoT::Yes)};
}

L* AddChoice(GUI::StandardDialogC& page, long id, int label, GUI::ValueT value, std::vector<GUI::ChoiceT> choices)
{
    for (auto& choice : choices)
        choice.appl = APPLICATION;
    return AddLine(
        page, {.id = id, .kind = L::IC_ComboBox, .label = {label, APPLICATION}, .value = value, .choices = choices});
}

L* AddInput(GUI::StandardDialogC& page, long id, int label, GUI::ValueT value, double limit)
{
    return AddLine(
        page,
        {.id = id, .kind = L::IC_Distance, .label = {label, APPLICATION}, .value = value, .min = -limit, .max = limit});
}

L* AddOutput(GUI::StandardDialogC& page, long id, int label, std::function<ValueC()> get, L::InputControlT kind)
{
    auto* const line =
        AddLine(page, {.id = id, .kind = kind, .label = {label, APPLICATION}, .state = L::CS_FocusUnable});
    line->Bind([get = std::move(get)](L& shown) { ShowValue(shown, get()); }, {});
    return line;
}

void ShowValue(L& line, ValueC value)
{
    if (!line.IsEditing())
        line.SetValueStd(value.value_or(line.GetEmptyAllowed() ? NAN : INFINITY));
}

L* AsChainage(L* line, ChainageFormatT format)
{
    line->GetDistanceInputCtrl()->SetDistanceDisplayFormat(format);
    return line;
}

bool IsEntered(unsigned short event, L& line)
{
    if (event != GUI::NC_ON_EDIT_END || !line.GetChangedByUser())
        return false;
    line.SetChangedByUser(false);
    return true;
}

void Enable(L* line, bool isEnabled)
{
    line->SetCtrlState(isEnabled ? L::CS_ReadWrite : L::CS_Disabled);
}

void Open(GUI::ControllerC& screen, long id, std::unique_ptr<GUI::ControllerC> child)
{
    screen.DestroyController(id);
    if (screen.AddController(id, std::move(child)))
        screen.SetActiveController(id);
}

void ShowConfigKey(GUI::ControllerC& screen, long id, ConfigModelC& config)
{
    screen.SetFunctionKey(GUI::ControllerC::SHF2, {T::CONF, APPLICATION},
                          [&screen, id, &config] { Open(screen, id, std::make_unique<ConfigControllerC>(config)); });
}
} // namespace REF
