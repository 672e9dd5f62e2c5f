#pragma once

#include "Appframe/CommandFactory.h"
#include "Appframe/ExecuteTester.h"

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

// Opens a screen of the antenna on the instrument
template <class ControllerT, unsigned long Id, unsigned short ListTok, unsigned short MenuTok,
          class TesterT = ABL::DefaultExecuteTesterC>
class ZephStationControllerCommandFactoryC
    : public ABL::ControllerCommandFactoryC<ControllerT, Id, ABL::CT_Controller, ListTok, MenuTok, 0, TesterT> {
public:
    bool IsAvailable() const override { return IsZephStationAvailable(); }
};
} // namespace WBL
