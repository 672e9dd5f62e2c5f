#pragma once

// Runs the firmware; 0 stopped, or tests were run instead; 1 stopped for a reboot (chosen)
int mainFirmware();
