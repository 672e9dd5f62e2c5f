#include "Appframe/Start/Component.h"

#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/AverageHelper.h"
#include "Appframe/Settings/BluetoothConnectionState.h"
#include "Appframe/Settings/ConfigScreens.h"
#include "Appframe/Settings/DisplaySettings.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/SystemState.h"
#include "Appframe/Start/MainMenu.h"
#include "Baselink/Configurator.h"
#include "Baselink/Hardware.h"
#include "Baselink/Loader.h"
#include "Baselink/System.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Screenkit/Config.h"
#include "Screenkit/Desktop.h"

namespace ABL {
namespace {
// A mean of GNSS and total-station measurements lies in the grid.
void RenewMeansWithGnss(unsigned short event, unsigned long)
{
    auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job || event != AppSystemInfoC::NC_ON_COORD_SYS_CHANGED)
        return;
    TransactionManagerC::RunWrite([&] {
        std::set<StringC> ids;
        for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(
                 ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted) &&
                 ODM::DbTechPointInstrumentGroupFilterC(SDI::PositionC::IG_Gnss)))
        {
            if (const auto owner = point->GetAbstractPoint(); !owner.IsNull())
                ids.insert(owner->GetPointId());
        }
        for (const auto& id : ids)
            AverageHelperC::WriteAverages(id, job);
        return true;
    });
}
} // namespace

// Repeat the system's news for the screens; the start screen follows the system's start.
struct ApplicationTaskC::ObserversT {
    ObserversT()
    {
        if (auto* const configurator = CCF::CommonConfiguratorC::c_poInstance)
            m_oRecords.Attach(configurator->getNewConfigSubject());
        m_oFormats.Attach(GUI::ConfigC::Instance()->GetSubject());
        GUI::DesktopC::SetFixKeyCommand(KEY_Programs, GraphicalMainMenuC::CreateProgramsCommand());
        m_oSuspended.Attach(GUI::AppMgntC::GetSuspendedSubject());
        m_oResuming.Attach(GUI::AppMgntC::GetResumingSubject());
        m_oCoordSystem.Attach(AppSystemInfoC::GetSubject());
        m_oStart.Attach(GetSystemStartSubject());
        m_oDamage.Attach(ODM::DbConnectionC::GetDamageSubject());
        m_oClosed.Attach(GUI::AppMgntC::GetAppCloseSubject());
        if (auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController())
            m_oCard.Attach(hardware->getMemDeviceController().getSubject());
        UseUnitsOfSet();
        UseDisplaySettings();
    }

    // The user's units, formats and time zone belong to the configuration set.
    static void UseUnitsOfSet()
    {
        UnitsFormatsModelC units;
        if (units.LoadConfigData())
            units.Apply();
        UseTimeZoneOfSet();
    }

    // A mere screen that was open while another configuration set was chosen above it would write the values of its own
    // into that one.
    void RenewScreen(unsigned short number)
    {
        const auto before = m_mapSets.extract(number);
        auto* const screen = GUI::AppMgntC::GetApplication(number);
        auto* const command = CommandFactoryContainerC::GetFactory(number);
        if (before.empty() || before.mapped() == AppSystemInfoC::GetCurrentConfigurationSet() || !screen || !command ||
            screen->IsProgram())
            return;
        screen->Close(GUI::FunctionKeyI::EC_KEY_ESC);
        command->Execute();
    }

    // In force when they were suspended, by number
    std::map<unsigned short, StringC> m_mapSets;

    static constexpr short KEY_Programs = 0;
    OBS::ObserverC m_oRecords{[](unsigned short record, unsigned long) {
        if (record == CCF::CommonConfiguratorC::WHOLE_SET)
            UseUnitsOfSet();
        if (record == DisplayT::ID)
            UseDisplaySettings();
        GetConfigSubject()->Notify(record, record);
    }};
    OBS::ObserverC m_oFormats{
        [](unsigned short, unsigned long) { GetConfigSubject()->Notify(CE_Formats, CE_Formats); }};
    OBS::ObserverC m_oDamage{[](unsigned short, unsigned long) { TellOfDamagedJobs(); }};
    OBS::ObserverC m_oSuspended{[this](unsigned short number, unsigned long) {
        m_mapSets[number] = AppSystemInfoC::GetCurrentConfigurationSet();
    }};
    OBS::ObserverC m_oResuming{[this](unsigned short number, unsigned long) { RenewScreen(number); }};
    OBS::ObserverC m_oClosed{[](unsigned short, unsigned long) { EmptyLogsOfJobs(); }};
    OBS::ObserverC m_oCard{[](unsigned short, unsigned long) { AppSystemInfoC::FollowCard(); }};
    OBS::ObserverC m_oCoordSystem{RenewMeansWithGnss, OBS::UM_IMMEDIATE};
    OBS::ObserverC m_oStart{[](unsigned short, unsigned long) {
        TellOfDamagedJobs(); // the measurement job is open by now
        GraphicalMainMenuC::ShowStartScreen();
    }};
};

ComponentC::ComponentC() = default;

ApplicationTaskC::ApplicationTaskC() = default;

ApplicationTaskC::~ApplicationTaskC() = default;

void ApplicationTaskC::OnTaskStart()
{
    DesktopTaskC::OnTaskStart();
    SystemStateC::SetApplShutDownActive(false);
    LOD::APP::AppLoadManagerC::getInstance()->loadApplications();
    CommonIconStatusC::Instance();
    BluetoothConnectionStateC::Instance();
    AppSystemInfoC::GetCurrentTransformationSet(); // brings that of the job into force
    m_poObservers = std::make_unique<ObserversT>();
    GUI::AppMgntC::SetActiveApp(std::make_unique<GraphicalMainMenuC>());
}

void ApplicationTaskC::OnTaskEnd()
{
    SystemStateC::SetApplShutDownActive(true);
    if (auto* const handler = GUI::SubSystemC::GetStopFirmwareHandler())
        handler->PrepareForStop();
    m_poObservers.reset();
    CommonIconStatusC::Cleanup();
    BluetoothConnectionStateC::Cleanup();
    MenuStateC::Cleanup();
    GraphicalMainMenuC::SetupApplCmd(nullptr);
    DesktopTaskC::OnTaskEnd();

    // Screens may use their job to the end.
    AppSystemInfoC::Release(true);
    LinesAreasManagerC::Cleanup();
}

PresentationMgrTaskC::PresentationMgrTaskC() = default;

void PresentationMgrTaskC::OnTaskStart()
{
    SubSystemC::OnTaskStart();
}

void PresentationMgrTaskC::OnTaskEnd()
{
    SubSystemC::OnTaskEnd();
}
} // namespace ABL
