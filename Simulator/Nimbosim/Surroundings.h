#pragma once

#include <string>
#include <vector>

// What the window changes around the instrument and on it, as lines of a key sequence (docs/simulator.md).

// The answer is empty, or tells why nothing has changed.
std::string ChangeSurroundings(const std::string& strLine);

// The same for what the user does: a recording has it, too.
std::string ChangeByUser(const std::string& strLine);

// The lines that bring what is measured to where it is now: a recording begins with them.
std::vector<std::string> DescribeSurroundings();
