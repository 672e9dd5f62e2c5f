#include "Toolbox/Command.h"

namespace UTL {
bool CommandI::CanExecute()
{
    const auto poTester = CreateExecuteTester();
    if (!poTester)
        return true;
    poTester->SetCommandId(m_ulCommandId);
    return poTester->CanExecute();
}
} // namespace UTL
