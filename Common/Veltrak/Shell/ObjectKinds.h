#pragma once

#include "Common/Veltrak/Shell/Ids.h"

namespace VK {
// All that sets the texts and records of one kind of object apart from the others. A text that there is not is
// GUI::TextT::NoToken.
struct ObjectInfoT {
    ObjectKindT kind;

    // In the records of a run
    unsigned long application;

    // Three letters, by which the stored tasks are found
    const char* taskRole;
    unsigned short taskName;

    unsigned short stakeTitle, checkTitle, changeTitle, tasksTitle, pickTitle;
    unsigned short generalHelp, stakeHelp, infoHelp, plotHelp, defineHelp;
};

const ObjectInfoT& GetObjectInfo(long setoutType);
} // namespace VK
