#pragma once

#include "Sensorik/Common/SensorI.h"

#include <cstdint>

namespace ICD {
class CalDataC;
}

namespace ICD {
// One calibration-data block; derive, hold the fields, write and read them
class CalDataC {
public:
    CalDataC(std::uint32_t ulVersion, std::uint32_t ulSize, SEN::IcdI::SubIdT eSubId);
    virtual ~CalDataC() = default;
    std::uint32_t getVersion() const;
    void setVersion(std::uint32_t);

    // Header (16 bytes) + data
    std::uint32_t getSize() const;

    SEN::IcdI::SubIdT getSubId() const;

protected:
    friend class CalDataControllerC;

    // Exactly getSize() - 16 bytes, with the BSS::BIO out… functions
    virtual void writeData(std::uint8_t*& pCursor) const = 0;

    virtual void readData(const std::uint8_t*& pCursor) = 0;
};
} // namespace ICD
