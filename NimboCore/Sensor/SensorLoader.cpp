#include "NimboCore/Sensor/SensorLoader.h"

#include "Baselink/Debug.h"
#include "Baselink/Loader.h"
#include "Baselink/Registry.h"
#include "Sensorik/Common/SensorI.h"
#include "Toolbox/Log.h"

namespace SEN {

namespace {
// While no layer is loaded: every operation answers that nothing is behind it.
class NoSensorC : public SensorI {
public:
    std::uint16_t getId() const override { return 0; }
    TmcI& getTmc() override { return m_oTmc; }
    EdmI& getEdm() override { return m_oEdm; }
    AngI& getAng() override { return m_oAng; }
    AtaI& getAta() override { return m_oAta; }
    MotI& getMot() override { return m_oMot; }
    AutI& getAut() override { return m_oAut; }
    CentralServicesI& getCentralServices() override { return m_oCentralServices; }

private:
    TmcI m_oTmc;
    EdmI m_oEdm;
    AngI m_oAng;
    AtaI m_oAta;
    MotI m_oMot;
    AutI m_oAut;
    CentralServicesI m_oCentralServices;
};

std::unique_ptr<SensorI> s_poLoaded;
std::atomic<SensorI*> s_poActive = nullptr;
std::atomic<bool> s_bForTest = false;
} // namespace

bool loadSensor()
{
    if (s_bForTest || s_poLoaded)
        return true;
    const std::string strLayer = BSS::UTI::RegistryC::Instance().GetString("Settings", "SensorType");
    const auto oLibrary = LOD::LibraryC::Load(strLayer == "Caldora" ? "Orvasten" : "Quillmar");
    if (!oLibrary)
        UTL_LOG(UTL::LL_ASSERT, "The sensor layer cannot be loaded: %s\n", oLibrary.GetError().c_str());
    if (auto* pfnCreate = oLibrary ? oLibrary.Symbol<SensorI*()>("createInstance") : nullptr)
        s_poLoaded.reset(pfnCreate());
    s_poActive = s_poLoaded.get();
    if (!s_poLoaded)
        PANIC("m_pActiveInterface!=NULL");
    return s_poLoaded != nullptr;
}

SensorI& getSensor()
{
    static NoSensorC s_oNone;
    SensorI* poActive = s_poActive;
    return poActive ? *poActive : s_oNone;
}

bool isSensorBoard()
{
    constexpr std::uint16_t SENSOR_BOARD = 2;
    return getSensor().getId() == SENSOR_BOARD;
}

RmiI* getRemoteInstrument()
{
    return getSensor().getRmi();
}

void releaseSensor()
{
    if (!s_bForTest)
        s_poActive = nullptr;
    s_poLoaded.reset();
}

void setSensor(SensorI* poSensor)
{
    s_bForTest = poSensor != nullptr;
    s_poActive = poSensor ? poSensor : s_poLoaded.get();
}

} // namespace SEN
