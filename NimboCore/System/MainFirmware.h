#pragma once

// Runs the firmware and returns when it has stopped, any number of times in one process. 0: stopped, ended by a panic,
// or tests were run instead; 1: asks for a start anew; −1: a component did not start, the log tells which.
int mainFirmware();
