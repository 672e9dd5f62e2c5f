#include "Sensorik/Caldora/SensorCaldora.h"

#include "Sensorik/Caldora/AngCaldora.h"
#include "Sensorik/Caldora/AtaCaldora.h"
#include "Sensorik/Caldora/AutCaldora.h"
#include "Sensorik/Caldora/CommandHandler.h"
#include "Sensorik/Caldora/EdmCaldora.h"
#include "Sensorik/Caldora/MotCaldora.h"
#include "Sensorik/Caldora/ServicesCaldora.h"
#include "Sensorik/Caldora/TmcCaldora.h"

#include <cstdio>

namespace SEN {

struct SensorCaldoraC::PartsT : QrxI {
    QRX::MotI* getQrxMot() override { return &oQrxMot; }
    QRX::AutI* getQrxAut() override { return &oQrxAut; }
    QRX::EdmI* getQrxEdm() override { return &oQrxEdm; }
    QRX::AngI* getQrxAng() override { return &oQrxAng; }
    QRX::AtaI* getQrxAta() override { return &oQrxAta; }
    QRX::AtaSensorI* getQrxAtaSensor() override { return &oQrxAtaSensor; }
    QRX::ZSSensorI* getQrxZSSensor() override { return &oQrxZSSensor; }
    QRX::TmcI* getQrxTmc() override { return &oQrxTmc; }
    QRX::TmcConfigI* getQrxTmcConfig() override { return &oQrxTmcConfig; }
    QRX::TmcAdjustI* getQrxTmcAdjust() override { return &oQrxTmcAdjust; }
    QRX::DistanceI* getQrxDistance() override { return &oQrxDistance; }

    // Nobody waits any longer for a board that is gone, or reads what it has measured.
    void EndWork(RetCodeT lCode)
    {
        oCache.clear();
        oJobs.End(lCode);
        oMeasFinished.tell(lCode);
    }

    CMH::CommandHandlerControllerC oConnection{[this] { oTmc.resumeAngles(); },
                                               [this](RetCodeT lCode) { EndWork(lCode); }};
    CMH::CorbaCmdIfC& oBoard = oConnection.getBoard();
    BoardSubjectsC& oSubjects = oConnection.getSubjects();
    AUT::JobRunnerC oJobs{oSubjects.m_oAutCmdResult};
    CMH::ResultObserverC oMeasFinished{oSubjects.m_oMeasFinished};
    TMC::MeasCacheC oCache;

    TmcCaldoraC oTmc{oBoard, oSubjects, oCache};
    EdmCaldoraC oEdm{oBoard};
    AngCaldoraC oAng{oBoard, oSubjects};
    AtaCaldoraC oAta{oBoard};
    MotCaldoraC oMot{oBoard, oJobs};
    AutCaldoraC oAut{oBoard, oSubjects, oJobs};
    CentralServicesCaldoraC oCentralServices{oBoard, oSubjects};
    RemoteSensorLoaderCaldoraC oRemoteSensorLoader{oBoard};
    EdmLoaderCaldoraC oEdmLoader{oBoard};
    IcdCaldoraC oIcd{oBoard};
    DbgCaldoraC oDbg{oBoard};
    LOB::CaldoraFWLoaderC oFirmwareLoader{oRemoteSensorLoader};

    QRX::MotCaldoraC oQrxMot{oBoard, oJobs};
    QRX::AutCaldoraC oQrxAut{oBoard, oJobs};
    QRX::EdmCaldoraC oQrxEdm{oBoard};
    QRX::AngCaldoraC oQrxAng{oBoard};
    QRX::AtaCaldoraC oQrxAta{oBoard};
    QRX::AtaSensorCaldoraC oQrxAtaSensor{oBoard};
    QRX::ZSSensorCaldoraC oQrxZSSensor{oBoard};
    QRX::TmcCaldoraC oQrxTmc{oBoard, oMeasFinished};
    QRX::TmcConfigCaldoraC oQrxTmcConfig{oBoard, oCache};
    QRX::TmcAdjustCaldoraC oQrxTmcAdjust{oBoard};
    QRX::DistanceCaldoraC oQrxDistance{oBoard, oCache};
};

SensorCaldoraC::SensorCaldoraC() : m_poParts(std::make_unique<PartsT>())
{
    addComponent(&m_poParts->oConnection);
    addComponent(&m_poParts->oFirmwareLoader);
}

SensorCaldoraC::~SensorCaldoraC()
{
    SensorCaldoraC::stop(BSS::TSK::PM_NORMAL);
    removeComponent(&m_poParts->oFirmwareLoader);
    removeComponent(&m_poParts->oConnection);
}

RetCodeT SensorCaldoraC::start(BSS::TSK::StartModeT eMode)
{
    if (const RetCodeT lCode = SensorI::start(eMode); lCode != RC_OK)
        return lCode;
    std::uint32_t ulVersion = 0;
    if (getCentralServices().getIDLVersion(ulVersion) != RC_OK)
        ulVersion = 0;
    if (ulVersion != CentralServicesCaldoraC::IDL_VERSION) {
        std::printf("Corba interface not actual!\n");
        std::printf("Sensorboard Version    : %u\n", ulVersion);
        std::printf("Processorboard Version : %u\n", CentralServicesCaldoraC::IDL_VERSION);
    }
    return RC_OK;
}

RetCodeT SensorCaldoraC::stop(BSS::TSK::StopModeT eMode)
{
    getCentralServices().shutDown(eMode);
    return SensorI::stop(eMode);
}

TmcI& SensorCaldoraC::getTmc()
{
    return m_poParts->oTmc;
}
EdmI& SensorCaldoraC::getEdm()
{
    return m_poParts->oEdm;
}
AngI& SensorCaldoraC::getAng()
{
    return m_poParts->oAng;
}
AtaI& SensorCaldoraC::getAta()
{
    return m_poParts->oAta;
}
MotI& SensorCaldoraC::getMot()
{
    return m_poParts->oMot;
}
AutI& SensorCaldoraC::getAut()
{
    return m_poParts->oAut;
}
CentralServicesI& SensorCaldoraC::getCentralServices()
{
    return m_poParts->oCentralServices;
}
RemoteSensorLoaderI* SensorCaldoraC::getRemoteSensorLoader()
{
    return &m_poParts->oRemoteSensorLoader;
}
EdmLoaderI* SensorCaldoraC::getEdmLoader()
{
    return &m_poParts->oEdmLoader;
}
IcdI* SensorCaldoraC::getIcd()
{
    return &m_poParts->oIcd;
}
DbgI* SensorCaldoraC::getDbg()
{
    return &m_poParts->oDbg;
}
LOB::CaldoraFWLoaderC& SensorCaldoraC::getFirmwareLoader()
{
    return m_poParts->oFirmwareLoader;
}
QrxI* SensorCaldoraC::getQrx()
{
    return m_poParts.get();
}
BSS::TSK::SubjectC* SensorCaldoraC::getConnectionSubject()
{
    return &m_poParts->oConnection.getConnectionSubject();
}

} // namespace SEN

extern "C" SEN::SensorI* createInstance()
{
    return new SEN::SensorCaldoraC;
}
