#pragma once

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// The card was pulled while its job was open. No point is stored until it is back.
bool IsMeasJobOnMissingCard();
void ShowMissingCardMessage();

// Before storing. False: there is no job or its card is out, and the user has been told.
bool CheckJobIsThere(const ODM::DbDatabaseC* job);
} // namespace ABL
