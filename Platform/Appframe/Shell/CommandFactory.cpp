#include "Appframe/Shell/CommandFactory.h"

#include "Appframe/Shell/StartApplication.h"
#include "Screenkit/HourGlas.h"
#include "Toolbox/Log.h"

namespace ABL {
namespace {
// Never destroyed: libraries unregister at any time while the program ends.
std::map<unsigned long, CommandFactoryI*>& Factories()
{
    static auto& map = *new std::map<unsigned long, CommandFactoryI*>;
    return map;
}
} // namespace

CommandFactoryI::CommandFactoryI(unsigned long commandId, unsigned short listTok, unsigned short menuTok,
                                 unsigned long applId, unsigned long commandType)
    : m_ulCommandId(commandId),
      m_unListTok(listTok),
      m_unMenuTok(menuTok),
      m_ulApplId(applId),
      m_ulCommandType(commandType)
{}

CommandFactoryI::~CommandFactoryI() = default;

unsigned short CommandFactoryI::GetListTok() const
{
    return m_unListTok;
}

unsigned short CommandFactoryI::GetMenuTok() const
{
    return m_unMenuTok;
}

unsigned long CommandFactoryI::GetApplId() const
{
    return m_ulApplId;
}

unsigned long CommandFactoryI::GetCommandType() const
{
    return m_ulCommandType;
}

bool CommandFactoryI::IsAvailable() const
{
    return true;
}

unsigned long CommandFactoryI::GetCommandId() const
{
    return m_ulCommandId;
}

long CommandFactoryI::Execute()
{
    const auto command = CreateCommandObject();
    return command ? command->Execute() : 0;
}

bool CommandFactoryI::AskTester(std::unique_ptr<UTL::CommandI> command, bool silent)
{
    if (!command)
        return false;
    const auto tester = command->CreateExecuteTester();
    if (!tester)
        return true;
    tester->SetCommandId(command->GetCommandId());
    tester->SetMessagesDisabled(silent);
    return tester->CanExecute();
}

CommandFactoryContainerC* CommandFactoryContainerC::Instance()
{
    static auto* const instance = new CommandFactoryContainerC;
    return instance;
}

bool CommandFactoryContainerC::RegisterFactory(unsigned long id, CommandFactoryI* factory)
{
    const bool isTaken = factory && !Factories().try_emplace(id, factory).second;
    if (isTaken)
        UTL_LOG(UTL::LL_ASSERT, "Two commands have the number %lu: the second one is left out\n", id);
    return factory && !isTaken;
}

void CommandFactoryContainerC::UnRegisterFactory(unsigned long id, const CommandFactoryI* factory)
{
    const auto found = Factories().find(id);
    if (found != Factories().end() && (!factory || found->second == factory))
        Factories().erase(found);
}

CommandFactoryI* CommandFactoryContainerC::GetFactory(unsigned long id)
{
    const auto found = Factories().find(id);
    return found == Factories().end() ? nullptr : found->second;
}

std::unique_ptr<UTL::CommandI> CommandFactoryContainerC::CreateCommandObject(unsigned long id)
{
    auto* const factory = GetFactory(id);
    return factory ? factory->CreateCommandObject() : nullptr;
}

long CommandFactoryContainerC::ExecuteCommand(unsigned long id)
{
    auto* const factory = GetFactory(id);
    return factory ? factory->Execute() : 0;
}

unsigned short CommandFactoryContainerC::GetMenuTok(unsigned long id)
{
    const auto* const factory = GetFactory(id);
    return factory ? factory->GetMenuTok() : NO_TOKEN;
}

void RunController(const std::function<std::unique_ptr<GUI::ControllerC>()>& create, unsigned long commandId)
{
    const auto* const present = GUI::AppMgntC::GetActiveApp();
    const auto caption = present ? present->GetCaptionStr() : StringC();
    GUI::AppMgntC::SetActiveApp(commandId, [&]() -> std::unique_ptr<GUI::ApplicationC> {
        auto controller = create();
        if (!controller)
            return nullptr;
        auto application = std::make_unique<GUI::SingleControllerAppC>();
        application->SetCaptionStr(caption);
        application->SetController(std::move(controller));
        return application;
    });
}

void RunApplication(const std::function<std::unique_ptr<GUI::ApplicationC>()>& create, unsigned long commandId)
{
    const GUI::HourGlasC busy;
    AppLoadSyncHandlerC::StartingApp(commandId);
    GUI::AppMgntC::SetActiveApp(commandId, create);
}
} // namespace ABL
