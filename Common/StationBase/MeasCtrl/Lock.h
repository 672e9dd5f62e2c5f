#pragma once

namespace WBL {
// The telescope follows a prism, also one that it has lost a moment ago.
bool IsFollowing();

// Lets go of the prism, and tells the measuring screens
void EndLock();
} // namespace WBL
