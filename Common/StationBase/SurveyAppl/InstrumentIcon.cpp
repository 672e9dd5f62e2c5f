#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Obsrecords/GPSMeasData.h"
#include "Obsrecords/Position.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/Desktop.h"

// Command 988: where a total station measures together with a GNSS antenna, one icon tells of the sensor that the
// survey uses now.
namespace {
using SDI::PositionC;

constexpr short ICON_Instrument = 13;
enum SurveyScreenT : long { CTL_Gnss = 3, CTL_Station = 4 };

// 0 nothing, 1 no position, 2 to 5 better and better ones; 7 locked, 8 searching, 9 ready, 10 not connected
unsigned short GetStationPicture()
{
    const auto command = ABL::CommandFactoryContainerC::CreateCommandObject(CMD::ChildrenCommand);
    auto* const station = dynamic_cast<ABL::ChildrenCommandC*>(command.get());
    if (!station || !station->IsSensorConnected())
        return 10;
    switch (WBL::SensorSupervisorC::Instance()->GetAutState()) {
    case NSC::AUT_LOCKED_IN:
        return 7;
    case NSC::AUT_RELOCKING:
    case NSC::AUT_PREDICTION:
    case NSC::AUT_QTK_SEARCHING:
    case NSC::AUT_ZS_SEARCHING:
        return 8;
    case NSC::AUT_READY:
        return 9;
    default:
        return 2;
    }
}

unsigned short GetGnssPicture(const PositionC& position)
{
    const auto kind = position.GetCoordinateSubClass();
    const auto trust = position.GetCoordinateClass();
    if (kind == PositionC::CSC_None || (trust != PositionC::CC_Navigated && trust != PositionC::CC_Measured))
        return 1;
    if (trust == PositionC::CC_Navigated || kind == PositionC::CSC_GnssCode)
        return 5;
    return kind == PositionC::CSC_GnssPhase ? 4 : kind == PositionC::CSC_GnssMixed ? 3 : 1;
}

class InstrumentIconUpdateCmdC : public UTL::CommandI {
public:
    long Execute() override
    {
        if (!CCF::HasProperty(CCF::PROP_REMOTE))
            return 0;
        const auto* const active = GUI::AppMgntC::GetActiveApp();
        const long screen = active && active->GetType() == CMD::Survey ? active->GetActiveControllerID() : -1;
        if (screen != CTL_Gnss)
            GUI::DesktopC::IconStatusSet(ICON_Instrument, screen == CTL_Station ? GetStationPicture() : 0);
        else
            ShowGnss();
        return 0;
    }

private:
    static void ShowGnss()
    {
        auto* const configurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
        if (configurator && configurator->hasSharedPortCompetition())
            return GUI::DesktopC::IconStatusSet(ICON_Instrument, 1);
        auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
        const auto* const status = system ? system->getCommonStatusController() : nullptr;
        if (!status)
            return;
        PositionC position;
        SDI::GPSMeasDataC measurement;
        const bool isKnown = status->getPosition(status->getPositionHandleLast(1), position, measurement);
        GUI::DesktopC::IconStatusSet(ICON_Instrument, isKnown ? GetGnssPicture(position) : 1);
    }
};
const ABL::CommandFactoryC<InstrumentIconUpdateCmdC, CMD::InstrumentIconUpdate, ABL::CT_Plain, ABL::NO_TOKEN,
                           ABL::NO_TOKEN, 0>
    s_oIcon;
} // namespace
