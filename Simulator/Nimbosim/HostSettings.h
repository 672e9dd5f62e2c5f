#pragma once

#include <QString>
#include <span>

// One value of the simulator's settings.
struct HostSettingT {
    enum KindT { Number, Text, YesNo };

    const char* szSection;
    const char* szName;
    KindT eKind;
    const char* szDefault;

    // In the settings dialog; null: not offered there
    const char* szLabel = nullptr;
};

// Every value that the host, the firmware and the sensor layer read.
std::span<const HostSettingT> GetHostSettings();

// Writes the values that are missing with their defaults, so that later readers find a complete store.
void CompleteHostSettings();

unsigned long GetHostNumber(const char* szSection, const char* szName);

// In place of the simulated sensor, from the next start of the firmware on
bool IsSensorBoardChosen();
void ChooseSensorBoard(bool);
