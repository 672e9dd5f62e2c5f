#pragma once

#include <memory>

namespace UTL {
class CommandI;
class ExecuteTesterI;
} // namespace UTL

namespace UTL {
// May this command run now?
class ExecuteTesterI {
public:
    virtual ~ExecuteTesterI() = default;

    // Shows its reason to the user unless messages are disabled
    virtual bool CanExecute() const = 0;

    void SetCommandId(unsigned long);
    unsigned long GetCommandId() const;

    // False at first
    void SetMessagesDisabled(bool);
    bool MessagesDisabled() const;
};
class CommandI {
public:
    virtual ~CommandI() = default;

    // 0 = done; query commands answer a value (1 = yes)
    virtual long Execute() = 0;

    // Default: asks a new tester; true without one
    virtual bool CanExecute();

    // Default: none
    virtual std::unique_ptr<ExecuteTesterI> CreateExecuteTester();

    void SetCommandId(unsigned long);
    unsigned long GetCommandId() const;
    void SetCommandType(unsigned short);
    unsigned short GetCommandType() const;

    // Types: 0 plain, 1 controller, 2 application, 3 function
};
} // namespace UTL
