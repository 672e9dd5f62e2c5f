#pragma once

#include "Baselink/System.h"
#include "Baselink/Test/FreshFolders.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/System/MainFirmware.h"
#include "Sensorik/Common/Test/Events.h"
#include "Sensorik/Nimbo/SimulatedSensor.h"

#include <gtest/gtest.h>
#include <thread>

// A layer above the core that tells when it has started.
class UpperLayerFactoryC : public CMN::SubSysFactoryI {
public:
    UpperLayerFactoryC() { CMN::SubSysFactoryContainerC::getInstance()->addSubSysFactory(0, this); }
    ~UpperLayerFactoryC() override { CMN::SubSysFactoryContainerC::getInstance()->removeSubSysFactory(0); }

    BSS::TSK::SysComponentContainerC* createSubSys() override
    {
        if (m_fnOnInit)
            m_fnOnInit();
        return (m_poLayer = std::make_unique<LayerC>(*this)).get();
    }
    BSS::TSK::SysComponentContainerC* getSubSys() override { return m_poLayer.get(); }
    void removeSubSys() override { m_poLayer.reset(); }

    BSS::TSK::SemaphoreC m_oStarted;
    std::function<void()> m_fnOnInit; // the core is there, and not configured yet
    std::function<void()> m_fnOnStop; // while the core still runs

private:
    class LayerC : public BSS::TSK::SysComponentContainerC {
    public:
        explicit LayerC(UpperLayerFactoryC& oFactory) : m_oFactory(oFactory) {}
        RetCodeT start(BSS::TSK::StartModeT) override
        {
            m_oFactory.m_oStarted.signal();
            return RC_OK;
        }
        RetCodeT stop(BSS::TSK::StopModeT) override
        {
            if (m_oFactory.m_fnOnStop)
                m_oFactory.m_fnOnStop();
            return RC_OK;
        }

    private:
        UpperLayerFactoryC& m_oFactory;
    };
    std::unique_ptr<LayerC> m_poLayer;
};

// The firmware while it lives, with a simulated sensor that answers at once. It turns at once, too, unless it is given
// a speed in rad/s.
class RunningFirmwareC {
public:
    explicit RunningFirmwareC(std::function<void()> fnOnInit = {}, double dTurnSpeed = 0)
        : m_oSensor({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, dTurnSpeed})
    {
        m_oFactory.m_fnOnInit = std::move(fnOnInit);
        SEN::setSensor(&m_oSensor);
        m_oThread = std::thread([this] { m_iResult = mainFirmware(); });
        EXPECT_EQ(m_oFactory.m_oStarted.wait(20000), RC_OK) << "the firmware does not start";
    }
    ~RunningFirmwareC()
    {
        Stop();
        SEN::setSensor(nullptr);
    }
    int Stop()
    {
        stopFirmware();
        if (m_oThread.joinable())
            m_oThread.join();
        return m_iResult;
    }

private:
    SEN::SimulatedSensorC m_oSensor;
    UpperLayerFactoryC m_oFactory;
    int m_iResult = -1;
    std::thread m_oThread;
};
