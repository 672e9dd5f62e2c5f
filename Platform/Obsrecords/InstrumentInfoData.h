#pragma once

#include <cstdint>
#include <string>

namespace SDI {
class InstrumentInfoDataC;
class VersionInfoC;
} // namespace SDI

namespace SDI {

class InstrumentInfoDataC {
public:
    enum DeviceConfigT : std::uint32_t {
        DC_Reflectorless = 4,
        DC_Motorised = 8,
        DC_TargetRecognition = 16,
        DC_Accessory58 = 64,
        DC_FastSearch = 2048
    };

    // Empty texts, numbers 0
    InstrumentInfoDataC();

    const std::string& GetInstrumentType() const;
    void SetInstrumentType(const std::string&);
    const std::string& GetInstrumentName() const;
    void SetInstrumentName(const std::string&);
    const std::string& GetInstrumentFamily() const;
    void SetInstrumentFamily(const std::string&);
    const std::string& GetInstrumentSerialNum() const;
    void SetInstrumentSerialNum(const std::string&);
    const std::string& GetEDMSerialNum() const;
    void SetEDMSerialNum(const std::string&);
    double GetAngleAccuracy() const;
    void SetAngleAccuracy(double);
    const VersionInfoC& GetInstrumentFwVersion() const;
    void SetInstrumentFwVersion(const VersionInfoC&);
    const VersionInfoC& GetQTKFwVersion() const;
    void SetQTKFwVersion(const VersionInfoC&);
    const VersionInfoC& GetEDMFwVersion() const;
    void SetEDMFwVersion(const VersionInfoC&);
    const VersionInfoC& GetFastSearchFwVersion() const;
    void SetFastSearchFwVersion(const VersionInfoC&);
    unsigned long GetDeviceConfig() const;
    void SetDeviceConfig(unsigned long);

    // Every member
    bool IsEqual(const InstrumentInfoDataC& other) const;
};
} // namespace SDI
