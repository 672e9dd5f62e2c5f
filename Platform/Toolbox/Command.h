#pragma once

#include <memory>

namespace UTL {
// Answers whether a command may run now.
class ExecuteTesterI {
public:
    virtual ~ExecuteTesterI() = default;

    // Shows its reason to the user unless messages are disabled.
    virtual bool CanExecute() const = 0;

    void SetCommandId(unsigned long ulId) { m_ulCommandId = ulId; }
    unsigned long GetCommandId() const { return m_ulCommandId; }
    void SetMessagesDisabled(bool bDisabled) { m_bMessagesDisabled = bDisabled; }
    bool MessagesDisabled() const { return m_bMessagesDisabled; }

private:
    unsigned long m_ulCommandId = 0;
    bool m_bMessagesDisabled = false;
};

// Something the user can start. Made for each use and let go afterwards.
class CommandI {
public:
    virtual ~CommandI() = default;

    // 0 = done; query commands answer a value (1 = yes).
    virtual long Execute() = 0;

    // Asks a new tester; true without one.
    virtual bool CanExecute();
    virtual std::unique_ptr<ExecuteTesterI> CreateExecuteTester() { return nullptr; }

    void SetCommandId(unsigned long ulId) { m_ulCommandId = ulId; }
    unsigned long GetCommandId() const { return m_ulCommandId; }

    // 0 plain, 1 controller, 2 application, 3 function
    void SetCommandType(unsigned short unType) { m_unCommandType = unType; }
    unsigned short GetCommandType() const { return m_unCommandType; }

private:
    unsigned long m_ulCommandId = 0;
    unsigned short m_unCommandType = 0;
};
} // namespace UTL
