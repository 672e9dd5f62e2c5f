#include "Applications/Common/Trellan/Screens/CheckedList.h"

#include "Registry/Texts.h"

namespace VKE {
CheckedListC::CheckedListC(VKEditorModelC& model, const ABL::MessageIdT& nothingFound)
    : MapViewControllerC(model, true), m_oNothingFound(nothingFound)
{
    m_oCheckObserver.Attach(&m_oCheckRequest);
}

void CheckedListC::AddList(unsigned short tab, unsigned short help, unsigned short secondColumn)
{
    m_poList = &AddPage(ListPageC::Make(help, m_oRows, {T::Chainage, secondColumn}, {{{0, 135}, {1, 126}}}), tab);
    m_poList->SetFunctionKey(F5, T::CHECK, [this] { Check(); });
}

bool CheckedListC::Check()
{
    const auto findings = FindFaults();
    if (findings.empty())
        ABL::ShowMessage(m_oNothingFound);
    for (const auto& [row, message, maySkip] : findings) {
        const FncKeys key = Ask(message, {{F1, TXT::EDIT}, {F4, maySkip ? T::SKIP : GUI::TextT()}, {F6, TXT::ABORT}});
        if (key == F1)
            m_poList->Select(row);
        if (key != F4)
            return false;
    }
    return true;
}
} // namespace VKE
