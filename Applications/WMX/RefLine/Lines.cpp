#include "Applications/WMX/RefLine/Lines.h"

#include "Screenkit/Opener.h"

namespace REF {
StringC Text(unsigned short token)
{
    return GUI::TextT(token).Resolve(APPLICATION);
}

std::vector<GUI::ChoiceT> NoOrYes()
{
    return {Choice(T::No, YesNoT::No), Choice(T::Yes, YesNoT::Yes)};
}

L* AddInput(GUI::StandardDialogC& page, long id, int label, GUI::ValueT value, double limit)
{
    return AddLine(
        page,
        {.id = id, .kind = L::IC_Distance, .label = {label, APPLICATION}, .value = value, .min = -limit, .max = limit});
}

L* AddOutput(GUI::StandardDialogC& page, long id, int label, std::function<ValueC()> get)
{
    L* const line = GUI::AddOutput(page, L::IC_Distance, {label, APPLICATION}, std::move(get), GUI::MissingT::Dashes);
    line->SetId(id);
    return line;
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

void ShowConfigKey(GUI::ControllerC& screen, long id, ConfigModelC& config)
{
    screen.SetFunctionKey(GUI::ControllerC::SHF2, {T::CONF, APPLICATION}, [&screen, id, &config] {
        GUI::Open(screen, id, std::make_unique<ConfigControllerC>(config));
    });
}
} // namespace REF
