#pragma once

namespace GUI {
// Ends every message box that is open, without an answer. Those who wait for them go on after the present handler.
void AbortOpenMessages();
} // namespace GUI
