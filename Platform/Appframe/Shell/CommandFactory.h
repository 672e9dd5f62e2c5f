#pragma once

#include "Appframe/Shell/Ids.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Toolbox/Command.h"

#include <memory>
#include <vector>

namespace ABL {
class CommandFactoryI {
public:
    CommandFactoryI(unsigned long commandId, unsigned short listTok, unsigned short menuTok, unsigned long applId,
                    unsigned long commandType);
    virtual ~CommandFactoryI();

    // Entry in command lists ("FUNC …", "CONF …")
    virtual unsigned short GetListTok() const;

    // Menu entry and title; toggles compute it at the moment of asking
    virtual unsigned short GetMenuTok() const;

    // Text application of both tokens
    virtual unsigned long GetApplId() const;

    // CommandTypeT
    virtual unsigned long GetCommandType() const;

    // Null unless IsAvailable()
    virtual std::unique_ptr<UTL::CommandI> CreateCommandObject() = 0;

    // Creates the command, runs it, returns its result; 0 without a command
    virtual long Execute();

    // Does this instrument have it at all; default true
    virtual bool IsAvailable() const;

    // May it run now; the tester may show why not
    virtual bool CanExecute() const = 0;

    // The same without messages (greying of menu entries)
    virtual bool SilentQueryCanExecute() const = 0;

    unsigned long GetCommandId() const;

protected:
    // Asks a new tester of the command; true without a tester, false without a command
    static bool AskTester(std::unique_ptr<UTL::CommandI> command, bool silent);

private:
    unsigned long m_ulCommandId;
    unsigned short m_unListTok;
    unsigned short m_unMenuTok;
    unsigned long m_ulApplId;
    unsigned long m_ulCommandType;
};

class CommandFactoryContainerC {
public:
    static CommandFactoryContainerC* Instance();

    // Not owned; false when the id is taken: the first stays
    static bool RegisterFactory(unsigned long id, CommandFactoryI* factory);

    // With a factory: only when it is the registered one
    static void UnRegisterFactory(unsigned long id, const CommandFactoryI* factory = nullptr);

    // Null when unknown
    static CommandFactoryI* GetFactory(unsigned long id);

    // Null when unknown or not available
    static std::unique_ptr<UTL::CommandI> CreateCommandObject(unsigned long id);

    // factory->Execute(); 0 when unknown. Asks no tester.
    static long ExecuteCommand(unsigned long id);

    // NO_TOKEN when unknown
    static unsigned short GetMenuTok(unsigned long id);
};

// Opens the controller in an application of its own whose type is the command id.
void RunController(const std::function<std::unique_ptr<GUI::ControllerC>()>& create, unsigned long commandId);

// Makes the application the active one, with the command id as its type.
void RunApplication(const std::function<std::unique_ptr<GUI::ApplicationC>()>& create, unsigned long commandId);

// What the factories create; each answers its TesterT from CreateExecuteTester.
template <class ControllerT, unsigned long Id, class TesterT>
class ControllerCommandC : public UTL::CommandI {
public:
    long Execute() override
    {
        RunController([] { return std::make_unique<ControllerT>(); }, Id);
        return 0;
    }
    std::unique_ptr<UTL::ExecuteTesterI> CreateExecuteTester() override { return std::make_unique<TesterT>(); }
};
template <void (*Function)(), unsigned long Id, class TesterT>
class FunctionCommandC : public UTL::CommandI {
public:
    long Execute() override
    {
        Function();
        return 0;
    }
    std::unique_ptr<UTL::ExecuteTesterI> CreateExecuteTester() override { return std::make_unique<TesterT>(); }
};
template <class ApplicationT, unsigned long Id, class TesterT>
class ApplicationCommandC : public UTL::CommandI {
public:
    ApplicationCommandC() { SetCommandType(CT_Application); }
    long Execute() override
    {
        RunApplication([] { return std::make_unique<ApplicationT>(); }, Id);
        return 0;
    }
    std::unique_ptr<UTL::ExecuteTesterI> CreateExecuteTester() override { return std::make_unique<TesterT>(); }
};

// One static object per registration; the constructor registers, the destructor unregisters.
template <class CommandT, unsigned long Id, unsigned long Type, unsigned short ListTok, unsigned short MenuTok,
          unsigned long ApplId>
class CommandFactoryC : public CommandFactoryI {
public:
    CommandFactoryC() : CommandFactoryI(Id, ListTok, MenuTok, ApplId, Type)
    {
        CommandFactoryContainerC::RegisterFactory(Id, this);
    }
    ~CommandFactoryC() override { CommandFactoryContainerC::UnRegisterFactory(Id, this); }

    std::unique_ptr<UTL::CommandI> CreateCommandObject() override { return IsAvailable() ? Create() : nullptr; }

    // Ask the tester of a new command
    bool CanExecute() const override { return IsAvailable() && AskTester(Create(), false); }
    bool SilentQueryCanExecute() const override { return IsAvailable() && AskTester(Create(), true); }

private:
    static std::unique_ptr<UTL::CommandI> Create()
    {
        auto command = std::make_unique<CommandT>();
        command->SetCommandId(Id);
        if (command->GetCommandType() == CT_Plain)
            command->SetCommandType(Type);
        return command;
    }
};
template <class ControllerT, unsigned long Id, unsigned long Type, unsigned short ListTok, unsigned short MenuTok,
          unsigned long ApplId, class TesterT>
class ControllerCommandFactoryC
    : public CommandFactoryC<ControllerCommandC<ControllerT, Id, TesterT>, Id, Type, ListTok, MenuTok, ApplId> {};
template <void (*Function)(), unsigned long Id, unsigned short ListTok, unsigned short MenuTok, unsigned long ApplId,
          class TesterT>
class FunctionCommandFactoryC
    : public CommandFactoryC<FunctionCommandC<Function, Id, TesterT>, Id, CT_Function, ListTok, MenuTok, ApplId> {};
template <class ApplicationT, unsigned long Id, unsigned long Type, unsigned short ListTok, unsigned short MenuTok,
          unsigned long ApplId, class TesterT>
class ApplicationCommandFactoryC
    : public CommandFactoryC<ApplicationCommandC<ApplicationT, Id, TesterT>, Id, Type, ListTok, MenuTok, ApplId> {};
} // namespace ABL
