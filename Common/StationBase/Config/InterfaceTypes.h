#pragma once

#include "Appframe/Settings/InterfaceModels.h"

#include <span>

// The uses of a port that this instrument knows.
namespace WBL {
enum NIT_InterfaceType : short {
    NIT_QzfOutput = 1,
    NIT_Quorix = 2,
    NIT_Tlk = 3,
    NIT_ExportJob = 4,
    NIT_RealTime = 5,
    NIT_Internet = 6,
    NIT_Instrument = 7,
    NIT_ZephAntenna = 8,

    // The antenna on the instrument; only a row of the status screen, without settings
    NIT_ZephStation = 9,

    // In no list; it has a screen of its own
    NIT_PositionOutput = 10
};

struct InterfaceTypeT {
    NIT_InterfaceType type;

    // Id of its record, and number of its screen
    unsigned short record, controller;

    // In the list, and in messages
    unsigned short name, conflictName;

    bool (*isOffered)();
    UTL::RefPtrC<ABL::InterfaceModelC> (*createModel)();

    // An empty set is the active one
    UTL::RefPtrC<ABL::InterfaceModelC> Load(const CCF::ConfigSetPtrT&) const;

    // False: it is still on
    bool SwitchOff(const CCF::ConfigSetPtrT&) const;
};

// In the order of the list
std::span<const InterfaceTypeT> GetInterfaceTypes();

// Null for the antenna on the instrument
const InterfaceTypeT* FindInterfaceType(short type);

// The interfaces that are on the port
std::vector<const InterfaceTypeT*> GetPortUsers(unsigned char port, const CCF::ConfigSetPtrT&);

// The editions without accessories
bool HasFewInterfaces();

// Both tell or ask the user
bool MaySwitchOffRemoteCommands();
bool MaySwitchOffRemoteControl();
} // namespace WBL
