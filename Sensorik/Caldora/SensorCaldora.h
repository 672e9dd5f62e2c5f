#pragma once

#include "Sensorik/Caldora/FWLoader.h"
#include "Sensorik/Common/SensorI.h"

#include <memory>

namespace SEN {
// The sensor board: every operation goes to a server on this computer, which may come and go. Settings, in the section
// "SensorBoard": Port, CallbackPort, and the TimeLimit of a call in milliseconds.
class SensorCaldoraC : public SensorI {
public:
    SensorCaldoraC();
    ~SensorCaldoraC() override;

    std::uint16_t getId() const override { return 2; }
    TmcI& getTmc() override;
    EdmI& getEdm() override;
    AngI& getAng() override;
    AtaI& getAta() override;
    MotI& getMot() override;
    AutI& getAut() override;
    CentralServicesI& getCentralServices() override;
    QrxI* getQrx() override;
    RemoteSensorLoaderI* getRemoteSensorLoader() override;
    EdmLoaderI* getEdmLoader() override;
    IcdI* getIcd() override;
    DbgI* getDbg() override;
    BSS::TSK::SubjectC* getConnectionSubject() override;
    LOB::CaldoraFWLoaderC& getFirmwareLoader();

    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

private:
    struct PartsT;
    std::unique_ptr<PartsT> m_poParts;
};
} // namespace SEN
