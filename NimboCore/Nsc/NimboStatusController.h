#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/System.h"
#include "NimboCore/Nsc/NimboSystemController.h"

#include <cstdint>
#include <string>

namespace NSC {
class InstrumentInfoStatusC;
class NimboStatusControllerC;
} // namespace NSC
namespace SDI {
class InstrumentInfoDataC;
}

namespace NSC {
class InstrumentInfoStatusC {
public:
    // Every bit of the mask is set
    bool isDeviceAvailable(unsigned long ulDevices) const;

    // 1 to 4; else none
    std::uint16_t getReflectorlessClass() const;

    const std::string& getEquipmentNumber() const;
    const std::string& getInstrumentType() const;
    const std::string& getInstrumentSerialNum() const;
    const SDI::InstrumentInfoDataC& getData() const;
};
class NimboStatusControllerC : public KBX::CommonStatusControllerC {
public:
    static constexpr std::uint16_t NC_CONNECTION_HEARTBEAT = 1, NC_CONNECTION_STATE_CHANGED = 2,
                                   NC_COMMUNICATION_ERROR = 3, NC_REQUEST_ERROR = 4, NC_WRONG_INSTRUMENT = 5,
                                   NC_SYNCALL_FAILED = 6, NC_SYNC_BEFOREDIST_FAILED = 7, NC_INVALID_FW_VERSION = 8;
    static constexpr std::uint32_t SCS_DISCONNECTED = 0;
    static constexpr std::uint32_t SCS_CONNECTED = 1;

    // (light, mode); 2 above light 4
    LightModeT getLightMode(LightT) const;
    LightModeT getLightMode(int iLight) const;
    SubjectC* getLightModeSubject();

    // 0 face I, 1 face II; (face, 0)
    std::uint16_t getFace() const;
    SubjectC* getFaceSubject();

    // 2 and 4 not usable; (status, 0)
    std::uint16_t getCompensatorStatus() const;
    SubjectC* getCompensatorStatusSubject();

    // Last AUT_… state
    std::uint16_t getAutomationActivity() const;

    // True / null without connection supervision
    bool isSensorConnected() const;
    SubjectC* getSensorConnectionSubject();

    // Event 0 stop requested, 2 and 3 warnings
    SubjectC* getInsturmentEventSubject();

    // Low byte of the event: 3, 4, 5 draw cross (datum x << 16 | y), 6 calibration ended (datum 0 good)
    SubjectC* getKdmEventSubject();

    // remote-control unit; event not 0 while connected (from BSS::HAL::SimulationC)
    SubjectC* getTLKStatusSubject();

    // Event 0 no data, else data received
    SubjectC m_oTLKDataSubject;

    // Distance meter's own error number after a failed distance
    std::uint16_t EdmInternError() const;

    // Unchanged on failure
    RetCodeT getInternalTemp(double& dCelsius) const;

    // Simulator: false; nothing
    bool isMotOperationTimeExceeded() const;
    void checkIfBatteryIsAllowd();

    RetCodeT getInstrumentInfo(InstrumentInfoStatusC&) const;
    void getDefaultInstrumentInfo(SDI::InstrumentInfoDataC&) const;
    bool isDeviceAvailable(unsigned long ulDevices) const;
    void setUseRemoteCommunication(bool);
};
} // namespace NSC
