#pragma once

#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "NimboCore/Settings/ConfigSets.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/Test/RunningFirmware.h"

#include <gmock/gmock.h>

// A new instrument that is still switched off.
class TestInstrumentC : public testing::Test {
protected:
    TestInstrumentC()
    {
        UseFreshFolders();
        OAL::TakeMessages();
    }
    ~TestInstrumentC() override
    {
        Stop();
        BSS::HAL::SimulationC::Instance().AttachRemoteControl(false);
        SetSensorType(60);
    }

    // Again, when it runs. The function is called before the instrument is configured.
    void Start(std::function<void()> fnOnInit = {})
    {
        Stop();
        m_poFirmware = std::make_unique<RunningFirmwareC>(std::move(fnOnInit));
    }
    void Stop() { m_poFirmware.reset(); }

    static void SetSensorType(unsigned short un)
    {
        BSS::HAL::SimulationC::Instance().SetInstrument(un, 0, true, false);
    }
    static void SetOption(const char* szName, bool bFitted)
    {
        BSS::UTI::RegistryC::Instance().SetDword("Configuration", szName, bFitted);
    }
    static NCF::NimboConfiguratorC& Configurator() { return *NMN::NimboSystemAccessorC::getNimboConfigurator(); }
    static void SetProperty(unsigned long ul) { Configurator().getSensorTypeProperties()->setProperty(ul, true); }

    static std::string Path(const std::string& strName) { return "firmware/System/Config/" + strName; }
    static std::string Load(const std::string& strName)
    {
        std::string strBytes;
        BSS::BIO::LoadFile(Path(strName), strBytes);
        return strBytes;
    }
    static void Save(const std::string& strName, std::string_view str) { BSS::BIO::SaveFile(Path(strName), str); }

    template <class Record>
    static Record Get()
    {
        Record oRecord;
        EXPECT_EQ(oRecord.get(), RC_OK);
        return oRecord;
    }

    template <class Record, class F>
    static RetCodeT Change(F fnChange)
    {
        Record oRecord = Get<Record>();
        fnChange(oRecord);
        return oRecord.activate();
    }

private:
    std::unique_ptr<RunningFirmwareC> m_poFirmware;
};
