#pragma once

#include "Sensorik/Caldora/Remote.h"
#include "Sensorik/Caldora/Subjects.h"
#include "Sensorik/Common/SensorI.h"

// Calibration store, loader, central services and debug console of the sensor board.
namespace SEN {
class IcdCaldoraC : public IcdI, CMH::ProxyC<CALDORA::SEN::IcdCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT ReadCalData(SubIdT eId, std::vector<uint8_t>& vecBlock, uint16_t& unSize) override
    {
        std::vector<uint8_t> vecRead;
        uint16_t unRead = 0;
        if (const RetCodeT lCode = Remote(&Stub::ReadCalData)(eId, vecRead, unRead); lCode != RC_OK)
            return lCode;
        if (unRead != vecRead.size())
            return CPI::RC_FAILED;
        vecBlock = std::move(vecRead);
        unSize = unRead;
        return RC_OK;
    }
    RetCodeT WriteCalData(SubIdT eId, const std::vector<uint8_t>& vecBlock, uint16_t unSize) override
    {
        return unSize == vecBlock.size() ? Remote(&Stub::WriteCalData)(eId, vecBlock, unSize) : CPI::RC_INVALID_VALUE;
    }
    RetCodeT GetCalDataSize(SubIdT e, uint16_t& un) override { return Remote(&Stub::GetCalDataSize)(e, un); }
};

class RemoteSensorLoaderCaldoraC : public RemoteSensorLoaderI, CMH::ProxyC<CALDORA::SEN::RemoteSensorLoaderCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT getSensorFWVersion(uint16_t& un1, uint16_t& un2, uint16_t& un3) override
    {
        return Remote(&Stub::getSensorFWVersion)(un1, un2, un3);
    }
    RetCodeT getSensorBootVersion(uint16_t& un1, uint16_t& un2, uint16_t& un3) override
    {
        return Remote(&Stub::getSensorBootVersion)(un1, un2, un3);
    }
    RetCodeT openTransfer(uint32_t ul) override { return Remote(&Stub::openTransfer)(ul); }
    RetCodeT transfer(const LOB::TransferDataT& o) override { return Remote(&Stub::transfer)(o); }
    void closeTransfer() override { Remote (&Stub::closeTransfer)(); }
    RetCodeT erase() override { return Remote(&Stub::erase)(); }
    RetCodeT resetFirmwareRecoveryFlag() override { return Remote(&Stub::resetFirmwareRecoveryFlag)(); }
};

class CentralServicesCaldoraC : public CentralServicesI, CMH::ProxyC<CALDORA::SEN::CentralServicesCaldoraC> {
public:
    CentralServicesCaldoraC(CMH::CorbaCmdIfC& oBoard, BoardSubjectsC& oSubjects)
        : ProxyC(oBoard), m_oSubjects(oSubjects)
    {}

    void shutDown(uint16_t un) override { Remote (&Stub::shutDown)(un); }
    RetCodeT getInclinationTemperature(double& d) override { return Remote(&Stub::getInclinationTemperature)(d); }
    RetCodeT getBoardTemperature(double& d) override { return Remote(&Stub::getBoardTemperature)(d); }
    RetCodeT switchDeviceOn(DEVICE_TYPE_ID e, bool b) override { return Remote(&Stub::switchDeviceOn)(e, b); }
    RetCodeT uploadEfiFw(bool b) override { return Remote(&Stub::uploadEfiFw)(b); }
    RetCodeT getSensorActivityCounter(uint32_t& ul) override { return Remote(&Stub::getSensorActivityCounter)(ul); }
    RetCodeT getIDLVersion(uint32_t& ul) override { return Remote(&Stub::getIDLVersion)(ul); }

    static constexpr uint32_t IDL_VERSION = 4;
    RetCodeT checkSensorVersion() override
    {
        uint32_t ulVersion = 0;
        return getIDLVersion(ulVersion) == RC_OK && ulVersion == IDL_VERSION ? RC_OK : CPI::RC_FAILED;
    }

    BSS::TSK::SubjectC* getTriggerKeySubject() override { return &m_oSubjects.m_oTriggerKey; }

private:
    BoardSubjectsC& m_oSubjects;
};

class DbgCaldoraC : public DbgI, CMH::ProxyC<CALDORA::SEN::DbgCaldoraC> {
public:
    using ProxyC::ProxyC;

    bool interpretLine(const std::string& str) override { return Remote(&Stub::interpretLine)(str); }
};
} // namespace SEN
