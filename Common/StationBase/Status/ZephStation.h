#pragma once

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"

namespace WBL {
// A GNSS antenna may stand on this instrument; remote: one is in use
bool IsZephStationAvailable();

// Refuses without an attached antenna
class ZephStationExecuteTesterC : public ABL::DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

// Refuses as well without a real-time link
class StatusRealTimeExecuteTesterC : public ZephStationExecuteTesterC {
public:
    bool CanExecute() const override;
};

// Opens a screen of the antenna on the instrument. Menus offer it only where it is available; its command always
// exists, and tells what is missing.
template <class ControllerT, unsigned long Id, unsigned short ListTok, unsigned short MenuTok,
          class TesterT = ABL::DefaultExecuteTesterC>
class ZephStationControllerCommandFactoryC
    : public ABL::ControllerCommandFactoryC<ControllerT, Id, ABL::CT_Controller, ListTok, MenuTok, 0, TesterT> {
public:
    bool IsAvailable() const override { return IsZephStationAvailable(); }
    std::unique_ptr<UTL::CommandI> CreateCommandObject() override { return Create(); }
    bool CanExecute() const override { return ABL::CommandFactoryI::AskTester(Create(), false); }
    bool SilentQueryCanExecute() const override { return ABL::CommandFactoryI::AskTester(Create(), true); }

private:
    static std::unique_ptr<UTL::CommandI> Create()
    {
        auto command = std::make_unique<ABL::ControllerCommandC<ControllerT, Id, TesterT>>();
        command->SetCommandId(Id);
        command->SetCommandType(ABL::CT_Controller);
        return command;
    }
};
} // namespace WBL
