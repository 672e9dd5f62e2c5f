#pragma once

#include "Baselink/Config.h"

namespace GPM {
// The stop criterion of CCF::OccupationConfigC
enum StopCriterionT : long { SC_Positions = 0, SC_Quality = 1 };

// When an occupation has lasted long enough, and how good a point must be; kept in the configuration set
struct LimitsT {
    static constexpr long MAX_POSITIONS = 9999;
    static constexpr double MIN_QUALITY = 0.001, MAX_QUALITY = 100;

    long stopPositions = 5;
    double stopQuality = 0.02;
    bool checksQuality = false;
    double maxQuality = 0.05;

    // Empty: the active set
    static LimitsT Load(const CCF::ConfigSetPtrT& = {});
    bool Store(const CCF::ConfigSetPtrT& = {}) const;
};
} // namespace GPM
