#pragma once

#include "Toolbox/VersionInfo.h"

#include <cstdint>
#include <string>

namespace SDI {

// Type, serial numbers, firmware versions and equipment of an instrument. Texts are cut to 32 characters.
class InstrumentInfoDataC {
public:
    enum DeviceConfigT : std::uint32_t {
        DC_Reflectorless = 4,
        DC_Motorised = 8,
        DC_TargetRecognition = 16,
        DC_Accessory58 = 64,
        DC_FastSearch = 2048
    };

    const std::string& GetInstrumentType() const { return m_strInstrumentType; }
    void SetInstrumentType(const std::string& text) { m_strInstrumentType = text.substr(0, 32); }
    const std::string& GetInstrumentName() const { return m_strInstrumentName; }
    void SetInstrumentName(const std::string& text) { m_strInstrumentName = text.substr(0, 32); }
    const std::string& GetInstrumentFamily() const { return m_strInstrumentFamily; }
    void SetInstrumentFamily(const std::string& text) { m_strInstrumentFamily = text.substr(0, 32); }
    const std::string& GetInstrumentSerialNum() const { return m_strInstrumentSerialNum; }
    void SetInstrumentSerialNum(const std::string& text) { m_strInstrumentSerialNum = text.substr(0, 32); }
    const std::string& GetEDMSerialNum() const { return m_strEDMSerialNum; }
    void SetEDMSerialNum(const std::string& text) { m_strEDMSerialNum = text.substr(0, 32); }
    double GetAngleAccuracy() const { return m_dAngleAccuracy; }
    void SetAngleAccuracy(double value) { m_dAngleAccuracy = value; }
    const VersionInfoC& GetInstrumentFwVersion() const { return m_oInstrumentFwVersion; }
    void SetInstrumentFwVersion(const VersionInfoC& value) { m_oInstrumentFwVersion = value; }
    const VersionInfoC& GetQTKFwVersion() const { return m_oQTKFwVersion; }
    void SetQTKFwVersion(const VersionInfoC& value) { m_oQTKFwVersion = value; }
    const VersionInfoC& GetEDMFwVersion() const { return m_oEDMFwVersion; }
    void SetEDMFwVersion(const VersionInfoC& value) { m_oEDMFwVersion = value; }
    const VersionInfoC& GetFastSearchFwVersion() const { return m_oFastSearchFwVersion; }
    void SetFastSearchFwVersion(const VersionInfoC& value) { m_oFastSearchFwVersion = value; }
    unsigned long GetDeviceConfig() const { return m_ulDeviceConfig; }
    void SetDeviceConfig(unsigned long value) { m_ulDeviceConfig = value; }

    // Every member.
    bool IsEqual(const InstrumentInfoDataC& other) const { return *this == other; }
    bool operator==(const InstrumentInfoDataC&) const = default;

private:
    std::string m_strInstrumentType;
    std::string m_strInstrumentName;
    std::string m_strInstrumentFamily;
    std::string m_strInstrumentSerialNum;
    std::string m_strEDMSerialNum;
    double m_dAngleAccuracy = 0;
    VersionInfoC m_oInstrumentFwVersion;
    VersionInfoC m_oQTKFwVersion;
    VersionInfoC m_oEDMFwVersion;
    VersionInfoC m_oFastSearchFwVersion;
    unsigned long m_ulDeviceConfig = 0;
};
} // namespace SDI
