#pragma once

#include "Baselink/Configurator.h"
#include "Baselink/Interface.h"
#include "Baselink/SensorTypeProperties.h"

// A configurator with the platform's own sets and ports, for tests of what needs one.
class TestPortsC : public CCF::ITF::CommonInterfControllerC {
public:
    using CommonInterfControllerC::CommonInterfControllerC;
    void createPortController() override
    {
        struct PortControllerC : CCF::ITF::CommonPortControllerC {
            void setupPorts() override
            {
                for (unsigned char uc = 0; uc < 3; ++uc)
                    addPort(std::make_unique<CCF::ITF::RealSerialPortDataC>(uc));
                addPort(std::make_unique<CCF::ITF::NetPortDataC>(0));
            }
            void enablePorts() override
            {
                for (unsigned char uc = 0; uc < 4; ++uc)
                    enablePort(uc, 0);
            }
        };
        setPortController(std::make_unique<PortControllerC>());
    }
};

template <class SystemSet = CCF::SYS::CommonSystemConfigSetC, class UserSet = CCF::USR::CommonUserConfigSetC>
class TestConfiguratorC : public CCF::CommonConfiguratorC {
public:
    CCF::ITF::CommonInterfControllerC* getCommonInterfaceController() override { return &m_oPorts; }
    void getCommonConfigSet(CCF::USR::CommonUserConfigSetC*& po) override { po = &m_oUser; }
    void getCommonConfigSet(CCF::SYS::CommonSystemConfigSetC*& po) override { po = &m_oSystem; }
    CCF::SensorTypePropertiesC* getSensorTypeProperties() override { return &m_oProperties; }
    RetCodeT getActiveConfigSetProxy(CCF::ConfigSetPtrT& po) override
    {
        po = new CCF::CommonConfigSetProxyC(&m_oSystem, &m_oUser, true);
        return RC_OK;
    }
    RetCodeT createConfigSetProxy(CCF::ConfigSetPtrT& po) override
    {
        po = new CCF::CommonConfigSetProxyC(new SystemSet, new UserSet, false);
        return RC_OK;
    }
    void getFirmwareVersion(CCF::CommonVersionC&) override {}

    SystemSet m_oSystem;
    UserSet m_oUser;
    CCF::SensorTypePropertiesC m_oProperties;
    TestPortsC m_oPorts{getCommandTask()};
};
