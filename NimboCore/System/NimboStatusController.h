#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/System.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Obsrecords/InstrumentInfoData.h"

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>

namespace NSC {
// Type, numbers, versions and equipment of the instrument.
class InstrumentInfoStatusC {
public:
    // Every bit of the mask is fitted
    bool isDeviceAvailable(unsigned long ulDevices) const
    {
        return (m_oData.GetDeviceConfig() & ulDevices) == ulDevices;
    }

    // 1 to 4; else none
    std::uint16_t getReflectorlessClass() const { return m_unReflectorlessClass; }

    const std::string& getEquipmentNumber() const { return m_strEquipmentNumber; }
    const std::string& getInstrumentType() const { return m_oData.GetInstrumentType(); }
    const std::string& getInstrumentSerialNum() const { return m_oData.GetInstrumentSerialNum(); }
    const SDI::InstrumentInfoDataC& getData() const { return m_oData; }

private:
    friend class NimboStatusControllerC;
    SDI::InstrumentInfoDataC m_oData;
    std::string m_strEquipmentNumber;
    std::uint16_t m_unReflectorlessClass = 0;
};

// How the instrument is: states to ask for, and subjects that tell their changes. Subjects of things that the sensor
// lacks are null.
class NimboStatusControllerC : public KBX::CommonStatusControllerC {
public:
    static constexpr std::uint16_t NC_CONNECTION_HEARTBEAT = 1, NC_CONNECTION_STATE_CHANGED = 2,
                                   NC_COMMUNICATION_ERROR = 3, NC_REQUEST_ERROR = 4, NC_WRONG_INSTRUMENT = 5,
                                   NC_SYNCALL_FAILED = 6, NC_SYNC_BEFOREDIST_FAILED = 7, NC_INVALID_FW_VERSION = 8;
    static constexpr std::uint32_t SCS_DISCONNECTED = 0;
    static constexpr std::uint32_t SCS_CONNECTED = 1;

    NimboStatusControllerC();

    // Follow the sensor; by the system controller
    void Attach();
    void Detach();

    // (light, mode)
    LightModeT getLightMode(LightT) const;
    SubjectC* getLightModeSubject();

    // 0 face I, 1 face II; (face, 0)
    std::uint16_t getFace() const;
    SubjectC* getFaceSubject();

    // 2 and 4 not usable; (status, 0)
    std::uint16_t getCompensatorStatus() const;
    SubjectC* getCompensatorStatusSubject();

    // Last AUT_… state
    std::uint16_t getAutomationActivity() const { return m_unAutomationState; }

    // True / null without connection supervision. A sensor board is connected once it has all settings.
    bool isSensorConnected() const { return m_bConnected; }
    SubjectC* getSensorConnectionSubject();

    // Event 0 stop requested, 2 and 3 warnings
    SubjectC* getInsturmentEventSubject() { return &m_oInstrumentEventSubject; }

    // Low byte of the event: 3, 4, 5 draw cross (datum x << 16 | y), 6 calibration ended (datum 0 good),
    // 7 key (NimboCore/System/KeyboardDisplayController.h)
    SubjectC* getKdmEventSubject() { return &m_oKdmEventSubject; }

    // Remote-control unit; event not 0 while connected
    SubjectC* getTLKStatusSubject() { return &m_oTLKStatusSubject; }

    // Event 0 no data, else data received
    SubjectC m_oTLKDataSubject;

    // Distance meter's own error number after a failed distance
    std::uint16_t EdmInternError() const;

    // Unchanged on failure
    RetCodeT getInternalTemp(double& dCelsius) const;

    bool isMotOperationTimeExceeded() const;

    // Any battery will do
    void checkIfBatteryIsAllowd() {}

    RetCodeT getInstrumentInfo(InstrumentInfoStatusC&) const;
    void getDefaultInstrumentInfo(SDI::InstrumentInfoDataC&) const;
    bool isDeviceAvailable(unsigned long ulDevices) const;
    void setUseRemoteCommunication(bool bOn) { m_bRemoteCommunication = bOn; }

    // Of the antenna on the instrument, one a second
    unsigned short getPositionHandleLast(unsigned short unType) const override;
    bool getPosition(unsigned short unHandle, SDI::PositionC&, SDI::GPSMeasDataC&) const override;

private:
    void OnAutomation(unsigned short unState, unsigned long);
    void OnConnection(unsigned short unEvent, unsigned long ulState);
    void OnSimulation(unsigned short unEvent, unsigned long ulAttached);
    void AdoptBoard();
    unsigned long GetDevices() const;

    // A sensor board is asked for its devices once for each connection. Until one has answered it might have any, so
    // that no setting is given up.
    mutable std::atomic<unsigned long> m_ulBoardDevices;
    mutable std::atomic<bool> m_bBoardAsked = false;
    std::mutex m_oAdoptionMutex;

    std::atomic<std::uint16_t> m_unAutomationState = 3; // AUT_READY
    std::atomic<bool> m_bConnected, m_bRemoteCommunication = false;
    SubjectC m_oInstrumentEventSubject, m_oKdmEventSubject, m_oTLKStatusSubject;
    OBS::ObserverC m_oAutomationObserver{&NimboStatusControllerC::OnAutomation, this, OBS::UM_DIRECT};
    OBS::ObserverC m_oConnectionObserver{&NimboStatusControllerC::OnConnection, this, OBS::UM_DIRECT};
    OBS::ObserverC m_oSimulationObserver{&NimboStatusControllerC::OnSimulation, this, OBS::UM_DIRECT};
};
} // namespace NSC
