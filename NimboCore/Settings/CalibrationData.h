#pragma once

#include "Baselink/Time.h"
#include "Sensorik/Common/CalData.h"

#include <array>
#include <cmath>
#include <mutex>

namespace ICD {
class CalDataControllerC;
}

// Two blocks of the calibration store, kept in memory.
namespace NCF::CAL {
// Null takes it back.
void setCalDataController(ICD::CalDataControllerC*);
bool hasCalDataController();

// Held by whoever uses a block.
std::recursive_mutex& getCalDataMutex();

// Loading a block that the store lacks saves it as it is in memory. A damaged one is reset, the user is told, and the
// store's code is answered. Saving and resetting answer RC_MISSING when the store cannot be written.
class BlockC : public ICD::CalDataC {
protected:
    using CalDataC::CalDataC;
    RetCodeT Load(const char* szWhat);
    RetCodeT Save() const;
    virtual RetCodeT Reset() = 0;
};

class CountryBlockC : public BlockC {
public:
    CountryBlockC() : BlockC(1, 28, SEN::IcdI::SubIdT(10)) {}
    RetCodeT loadCalData() { return Load("The country block of"); }
    RetCodeT saveCalData() const { return Save(); }
    RetCodeT resetCalData() { return Reset(); }

    std::uint32_t m_ulCountryCode = 0;
    double m_dHeight = 0.1462; // metres

private:
    RetCodeT Reset() override;
    void writeData(std::uint8_t*&) const override;
    void readData(const std::uint8_t*&) override;
};

// One instrument error, and when and how it was determined: °C, radians.
struct CalibrationInfoC {
    CalibrationInfoC() { m_Date.setFromLocalTime(); }

    BSS::TIM::ModJulC m_Date;
    double m_dTemperature = HUGE_VAL, m_dStdDev = 0, m_dError = 0;
};

class HistoryBlockC : public BlockC {
public:
    HistoryBlockC() : BlockC(3, 336, SEN::IcdI::SubIdT(9)) {}
    RetCodeT loadCalHistory() { return Load("The block of instrument errors of"); }
    RetCodeT saveCalHistory() const { return Save(); }
    RetCodeT resetCalHistory() { return Reset(); }

    double m_dCreationTime = 0;

    // In the order of SDI::WMXCalibrationDataC
    std::array<CalibrationInfoC, 7> m_aoErrors;

    // Hz and V of the two collimations of target recognition
    std::array<double, 4> m_adCollimation{};

private:
    RetCodeT Reset() override;
    void writeData(std::uint8_t*&) const override;
    void readData(const std::uint8_t*&) override;
};

// Made with their defaults at the first call.
CountryBlockC& getCalDataObject();
HistoryBlockC& getCalHistoryObject();
void removeCalDataObject();
void removeCalHistoryObject();

// As a file keeps it; a number that is none is local time.
BSS::TIM::TimeBaseT ToTimeBase(std::uint8_t);
} // namespace NCF::CAL
