#pragma once

#include "Baselink/Config.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// A file of the folder Golden, which is written by hand from the formats' descriptions. In a ".hex" file each word is
// a byte, "00*n" are n zeros, and "#" begins a comment.
std::string Golden(const std::string& strName);

struct GoldenRecordT {
    const char* szFile;
    std::function<std::unique_ptr<CCF::ConfigBaseC>()> fnNew;
};

// One for each record of the two sets.
const std::vector<GoldenRecordT>& GoldenRecords();
