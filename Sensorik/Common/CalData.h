#pragma once

#include "Sensorik/Common/SensorI.h"

#include <cstdint>

namespace ICD {
// One block of the calibration-data store; derive, hold the fields, write and read them.
class CalDataC {
public:
    CalDataC(std::uint32_t ulVersion, std::uint32_t ulSize, SEN::IcdI::SubIdT eSubId)
        : m_ulVersion(ulVersion), m_ulSize(ulSize), m_eSubId(eSubId)
    {}
    virtual ~CalDataC() = default;
    std::uint32_t getVersion() const { return m_ulVersion; }
    void setVersion(std::uint32_t ulVersion) { m_ulVersion = ulVersion; }

    // Header (16 bytes) and data.
    std::uint32_t getSize() const { return m_ulSize; }

    SEN::IcdI::SubIdT getSubId() const { return m_eSubId; }

protected:
    friend class CalDataControllerC;

    // Exactly getSize() - 16 bytes, with the BSS::BIO out… functions.
    virtual void writeData(std::uint8_t*& pCursor) const = 0;

    virtual void readData(const std::uint8_t*& pCursor) = 0;

private:
    std::uint32_t m_ulVersion, m_ulSize;
    SEN::IcdI::SubIdT m_eSubId;
};
} // namespace ICD
