#include "Appframe/Measuring/SensorManager.h"
#include "Common/StationBase/Status/VersionText.h"
#include "Common/StationBase/Status/ZephStation.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Registry/Commands.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

namespace WBL {
// The antenna on the instrument and its software
class ZephAntennaInfoModelC : public GUI::ModelC {
public:
    StringC type;
    StringC engine;
    StringC engineBoot;

    void Load()
    {
        const auto text = [](const SDI::VersionInfoC& version) {
            return version.isEmpty() ? StringC() : GnssVersionText(version);
        };
        NCF::NimboVersionC versions;
        if (auto* const configurator = NMN::NimboSystemAccessorC::getNimboConfigurator())
            configurator->getVersion(versions);
        type = L"OMB";
        engine = text(versions.m_aoEntries[3]);
        engineBoot = text(versions.m_aoEntries[4]);
    }
};

class ZephAntennaInfoDialogC : public GUI::StandardDialogC {
public:
    explicit ZephAntennaInfoDialogC(ZephAntennaInfoModelC& model)
    {
        constexpr auto Display = GUI::BaseCtrlC::CS_FocusUnable;
        SetCaptionTok(TXT::STATUS);
        SetTitleTok(TXT::ZephAntennaInformation);
        SetHelpTok(TXT::NoHelpAvailable);
        AddLine(*this, {.id = 1, .label = TXT::Type, .value = &model.type, .state = Display});
        InsertEmptyLine();
        AddLine(*this, {.id = 2, .label = TXT::MeasEngine, .value = &model.engine, .state = Display});
        AddLine(*this, {.id = 3, .label = TXT::MeasEngBoot, .value = &model.engineBoot, .state = Display});
    }
};

class ZephAntennaInfoControllerC : public GUI::ControllerC {
public:
    ZephAntennaInfoControllerC()
    {
        SetModel(new ZephAntennaInfoModelC);
        AddDialog(0, std::make_unique<ZephAntennaInfoDialogC>(*GetModelAs<ZephAntennaInfoModelC>()), true);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    }

    void OnControllerActivated() override
    {
        m_oSensorManager.ActivateStatusMode();
        GetModelAs<ZephAntennaInfoModelC>()->Load();
        ControllerC::OnControllerActivated();
    }

    void OnControllerClosed(long code) override
    {
        m_oSensorManager.Deactivate();
        ControllerC::OnControllerClosed(code);
    }

private:
    ABL::SensorManagerC m_oSensorManager{1};
};

namespace {
ZephStationControllerCommandFactoryC<ZephAntennaInfoControllerC, CMD::ZephAntennaInfo, TXT::STATZephAntennaSystemInfo,
                                     TXT::ZephAntennaSystemInfo, ZephStationExecuteTesterC>
    s_oCommand;
}
} // namespace WBL
