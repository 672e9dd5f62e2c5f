#include "Common/Veltrak/Measuring/LineFactory.h"

#include "Common/Veltrak/Shell/Configuration.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"

namespace VK {
ValueLineC::ValueLineC(const DefinitionT& definition)
    : ComboLineFactoryI(static_cast<unsigned short>(definition.valueId), definition.nameTok), m_oDefinition(definition)
{
    ABL::ComboLineFactoryContainerC::RegisterFactory(GetLineId(), this, definition.applId);
}

ValueLineC::~ValueLineC()
{
    ABL::ComboLineFactoryContainerC::UnRegisterFactory(GetLineId(), m_oDefinition.applId, this);
}

bool ValueLineC::IsAvailable() const
{
    return GUI::AppMgntC::IsAppRunning(CMD::Engineering) && Configs().GetActiveSetoutModel();
}

std::unique_ptr<GUI::ComboLineCtrlC> ValueLineC::Create()
{
    const auto& [applId, valueId, kind, name, caption] = m_oDefinition;
    return IsAvailable() ? std::make_unique<RoadComboLineC>(kind, valueId, GUI::TextT(caption, applId)) : nullptr;
}
} // namespace VK
