#pragma once

#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/Message.h"

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// The card was pulled while its job was open, or another one is in. No point is stored until it is back.
bool IsMeasJobOnMissingCard();
MsgDefC GetMissingCardMessage();
void ShowMissingCardMessage();

// Before storing. False: there is no job or its card is out, and the user has been told.
bool CheckJobIsThere(const ODM::DbDatabaseC* job);

// Before storing into the measurement job. False: its card is out, or the one that is in does not have it, and the user
// has been told. True without a measurement job
bool CheckMeasJobIsThere();

// An error of a job in a box of this kind and number; that its card is out, or another one in, as before storing
void TellJobError(const ODM::DbErrorC&, GUI::MessageDialogC::MessageTypeT, unsigned long number);

// Refuses without a memory card.
class MemoryCardExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};
} // namespace ABL
