#pragma once

// Runs the firmware and returns when it has stopped, any number of times in one process. 0: stopped, could not start,
// or tests were run instead; 1: asks for a start anew.
int mainFirmware();
