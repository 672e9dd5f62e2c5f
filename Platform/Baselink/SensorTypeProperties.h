#pragma once

#include <map>
#include <mutex>

namespace CCF::ITF {
class CommonInterfControllerC;
}

namespace CCF {
// What kind of instrument this is and can do.
class SensorTypePropertiesC {
public:
    virtual ~SensorTypePropertiesC();

    // 4095 = none.
    unsigned short getSensorType() const { return m_unSensorType; }
    void setSensorType(unsigned short unSensorType) { m_unSensorType = unSensorType; }

    // Options by number; some numbers answer one of the queries below.
    virtual bool hasProperty(unsigned long ulProperty) const;

    // Overrides the table, for the simulation and for tests.
    void setProperty(unsigned long ulProperty, bool);

    // The port is enabled; before there are ports, any of the nine.
    virtual bool isPortAvailable(unsigned char ucPort) const;
    void connect(ITF::CommonInterfControllerC*);
    void disconnect(ITF::CommonInterfControllerC*);

    // Worked from a field controller: an option that no simulated instrument has by itself.
    static constexpr unsigned long FIELD_CONTROLLER = 3000;
    virtual bool hasOstrelFeatures() const;

    virtual bool hasQT44RoboticsFeatures() const;
    virtual bool hasRoboticsFeatures() const;
    virtual bool isColorDisplay() const;
    virtual bool hasPps() const;
    virtual bool hasEventInput() const;
    virtual bool hasEthernet() const;
    virtual bool hasExtendedZod() const;
    virtual unsigned long getDefConfigId() const;

    // False by default.
    virtual bool isInternetInterfaceAvailable() const;
    virtual bool isLockModeAvailable() const;
    virtual bool hasLockModeWithZephAntenna() const;
    virtual bool hasEDM() const;
    virtual bool useZephStationCnfg() const;
    virtual bool isEdmPreciseAvailable() const;
    virtual bool isAutomaticPrismSearchAvailable() const;
    virtual bool isEdmAndQtkConfigShared() const;
    virtual bool hasResectionHelmert() const;
    virtual bool hasLocalResection() const;
    virtual bool hasKnownBacksightSetup() const;
    virtual bool hasHeightAndOriTransferSetup() const;
    virtual bool hasResectionSetup() const;
    virtual bool hasGpsRtkInterface() const;
    virtual bool hasExportJobInterface() const;
    virtual bool hasQuorixModeInterface() const;
    virtual bool hasTlkModeInterface() const;
    virtual bool hasQzfOutputInterface() const;
    virtual bool hasEasyDeviceConfig() const;
    virtual bool hasFixPointJob() const;
    virtual bool isMgtReflectorsAvailable() const;

private:
    unsigned short m_unSensorType = 4095;
    ITF::CommonInterfControllerC* m_poInterfController = nullptr;
    mutable std::mutex m_oMutex;
    std::map<unsigned long, bool> m_mapOverrides;
};

// Asks the configurator's properties, or a default object before the firmware runs.
bool HasProperty(unsigned long ulProperty);
} // namespace CCF

// Same answer as CCF::HasProperty
namespace CPI {
using SensorTypePropertyT = unsigned long;
bool HasProperty(SensorTypePropertyT);
} // namespace CPI
