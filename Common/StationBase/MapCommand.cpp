#include "Appframe/Map/MapController.h"
#include "Appframe/Settings/ConfigScreens.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "NimboCore/Sensor/Config.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"

namespace WBL {
// Tells the map where the station is
class MapCommandC : public ABL::MapCommandC {
public:
    MapCommandC() { m_oSetup.Get(); }

    long Execute() override { return 0; }
    StringC GetStationId() const override { return m_oSetup.GetStationId(); }
    SDI::PositionC GetStationPosition() const override { return m_oSetup.GetStationPosition(); }

private:
    WPI::InstrumentSetupC m_oSetup;
};

namespace {
ABL::CommandFactoryC<MapCommandC, CMD::MapCommand, ABL::CT_Plain, ABL::NO_TOKEN, ABL::NO_TOKEN, 0> s_oMapCommand;

ABL::ControllerCommandFactoryC<ABL::ConfigDisplayTabbedControllerC, CMD::DisplaySettings, ABL::CT_Controller,
                               TXT::CONFDisplaySettings, TXT::DisplaySettings, 0, ABL::DefaultExecuteTesterC>
    s_oDisplaySettings;
ABL::ControllerFactoryC<ABL::ConfigDisplayTabbedControllerC, CTR::DisplaySettings> s_oDisplaySettingsController;
} // namespace
} // namespace WBL
