#include "Appframe/Shell/ControllerFactory.h"

#include "Toolbox/Log.h"

namespace ABL {
namespace {
using KeyT = std::pair<unsigned short, unsigned short>;

// Never destroyed: libraries unregister at any time while the program ends.
std::map<KeyT, ControllerFactoryI*>& Factories()
{
    static auto& map = *new std::map<KeyT, ControllerFactoryI*>;
    return map;
}
} // namespace

ControllerFactoryI::~ControllerFactoryI() = default;

bool ControllerFactoryI::IsAvailable() const
{
    return true;
}

ControllerFactoryContainerC* ControllerFactoryContainerC::Instance()
{
    static auto* const instance = new ControllerFactoryContainerC;
    return instance;
}

bool ControllerFactoryContainerC::RegisterFactory(unsigned short id, ControllerFactoryI* factory, unsigned short applId)
{
    return UTL_VERIFY(factory && Factories().try_emplace({applId, id}, factory).second);
}

void ControllerFactoryContainerC::UnRegisterFactory(unsigned short id, unsigned short applId,
                                                    const ControllerFactoryI* factory)
{
    const auto found = Factories().find({applId, id});
    if (found != Factories().end() && (!factory || found->second == factory))
        Factories().erase(found);
}

bool ControllerFactoryContainerC::IsAvailable(unsigned short id, unsigned short applId)
{
    const auto found = Factories().find({applId, id});
    return found != Factories().end() && found->second->IsAvailable();
}

std::unique_ptr<GUI::ControllerC>
ControllerFactoryContainerC::CreateController(unsigned short id, unsigned short applId, GUI::ControllerC* parent)
{
    const auto found = Factories().find({applId, id});
    return found == Factories().end() ? nullptr : found->second->CreateController(parent);
}
} // namespace ABL
