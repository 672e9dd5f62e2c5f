#pragma once

#include "Obsrecords/WMXSetupData.h"
#include "Screenkit/Controller.h"

#include <memory>
#include <span>

namespace WBL {
class SetupModelC;

// One way to make a station setup. A method is offered when the instrument has its property and its screens exist.
struct SetupMethodT {
    // SetupModelC::MethodT
    long id;
    unsigned short nameTok;

    // 0: every instrument has it
    unsigned long property;

    // As stored with the setup
    SDI::WMXSetupDataC::SetupMethodT code;

    // SetupControllerC::ChildT
    long child;

    // Measures a list of targets
    bool hasTargets;
    std::unique_ptr<GUI::ControllerC> (*create)(SetupModelC*);

    bool IsOffered() const;
};

// In the order of the menu
std::span<const SetupMethodT> GetSetupMethods();

// Null: unknown
const SetupMethodT* FindSetupMethod(long id);
const SetupMethodT* FindSetupMethod(SDI::WMXSetupDataC::SetupMethodT code);

// Their backsight is their only target.
bool IsOrientedWithOnePoint(SDI::WMXSetupDataC::SetupMethodT);

// Measures the station's position with the GNSS antenna; closes with 1 when it is in the model
std::unique_ptr<GUI::ControllerC> CreateNewStationPointController(SetupModelC*);
} // namespace WBL
