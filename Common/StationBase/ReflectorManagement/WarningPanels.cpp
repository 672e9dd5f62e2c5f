#include "Common/StationBase/ReflectorManagement/WarningPanels.h"

#include "Registry/Texts.h"
#include "Screenkit/Controls/TextCtrl.h"

namespace WBL {
ReflectorWarningC::ReflectorWarningC(unsigned short helpTok, const StringC& heading,
                                     std::initializer_list<StringC> lines)
{
    SetFunctionKey(F4, {TXT::OK});
    SetCaptionStr(L"MANAGE");
    SetTitleStr(L"Warning");
    SetHelpTok(helpTok);
    AddCtrlFix(std::make_unique<GUI::TextCtrlC>(heading));
    InsertHorizontalLineSeparatorFix();
    InsertEmptyLineHalfFix();
    for (const auto& line : lines) {
        if (line.empty())
            InsertEmptyLineHalfFix();
        else
            AddCtrlFix(std::make_unique<GUI::TextCtrlC>(line));
    }
}

void ReflectorWarningC::OnF4Pressed()
{
    Close(EC_KEY_CONT);
}

WarningPanel065C::WarningPanel065C(const StringC& name)
    : ReflectorWarningC(TXT::NoHelpAvailable, L"Warning:  065",
                        {L"The reflector name \"" + name + L"\"", L"", L"already exists or may be a reserved name.",
                         L"", L"Press OK and choose a different name."})
{}

WarningPanel066C::WarningPanel066C()
    : ReflectorWarningC(TXT::NoHelpAvailable, L"Warning:  066",
                        {L"No reflector name entered.", L"", L"Please press OK and complete input."})
{}

WarningPanel068C::WarningPanel068C(const StringC& name)
    : ReflectorWarningC(TXT::NoHelpAvailable, L"Warning:  068",
                        {L"\"" + name + L"\"", L"", L"is a reserved reflector.", L"", L"And can't be deleted!"})
{}

WarningPanel069C::WarningPanel069C()
    : ReflectorWarningC(TXT::NoHelpAvailable, L"Informatiom:  069",
                        {L"It is possible to create", L"any more reflector.", L"", L"", L"You must first delete an",
                         L"exisiting reflector before you", L"can create a new one."})
{}
} // namespace WBL
