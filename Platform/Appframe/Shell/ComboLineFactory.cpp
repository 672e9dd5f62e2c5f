#include "Appframe/Shell/ComboLineFactory.h"

#include "Screenkit/Lines.h"
#include "Toolbox/Log.h"

namespace ABL {
namespace {
using KeyT = std::pair<unsigned long, unsigned short>;

// Created by its first user, as libraries are loaded in any order, and never destroyed
std::map<KeyT, ComboLineFactoryI*>& Factories()
{
    static auto& s_oFactories = *new std::map<KeyT, ComboLineFactoryI*>;
    return s_oFactories;
}
} // namespace

ComboLineFactoryI::ComboLineFactoryI(unsigned short lineId, unsigned short nameTok, long)
    : m_unLineId(lineId), m_unNameTok(nameTok)
{}

ComboLineFactoryContainerC* ComboLineFactoryContainerC::Instance()
{
    static ComboLineFactoryContainerC s_oInstance;
    return &s_oInstance;
}

bool ComboLineFactoryContainerC::RegisterFactory(unsigned short lineId, ComboLineFactoryI* factory, unsigned long appl)
{
    return UTL_VERIFY(factory && Factories().try_emplace({appl, lineId}, factory).second);
}

void ComboLineFactoryContainerC::UnRegisterFactory(unsigned short lineId, unsigned long appl,
                                                   const ComboLineFactoryI* factory)
{
    const auto found = Factories().find({appl, lineId});
    if (found != Factories().end() && (!factory || found->second == factory))
        Factories().erase(found);
}

ComboLineFactoryI* ComboLineFactoryContainerC::GetFactory(unsigned short lineId, unsigned long appl)
{
    const auto found = Factories().find({appl, lineId});
    return found == Factories().end() ? nullptr : found->second;
}

std::unique_ptr<GUI::ComboLineCtrlC>
ComboLineFactoryContainerC::CreateComboLineCtrl(unsigned short lineId, GUI::ModelC* model, unsigned long appl)
{
    ComboLineFactoryI* const factory = GetFactory(lineId, appl);
    auto line = factory && factory->IsAvailable() ? factory->Create() : nullptr;
    auto* const handler = dynamic_cast<GUI::ModelHandlerC*>(line.get());
    if (model && handler && !handler->SetModel(model))
        return nullptr;
    return line;
}

std::vector<ComboLineFactoryContainerC::LineT> ComboLineFactoryContainerC::GetAvailable()
{
    std::vector<LineT> lines;
    for (const auto& [key, factory] : Factories())
        if (factory->GetNameTok() != GUI::TextT::NoToken && factory->IsAvailable())
            lines.push_back({key.second, key.first, factory->GetNameTok()});
    return lines;
}

GUI::ComboLineCtrlC* AddNumberedLine(GUI::StandardDialogC& dialog, unsigned short lineId, GUI::ModelC* model)
{
    return GUI::AddLine(dialog, ComboLineFactoryContainerC::CreateComboLineCtrl(lineId, model), lineId);
}

} // namespace ABL
