#include "Common/StationBase/SetupAppl/OnePointLocalisation.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Common/StationBase/Test/TestJob.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbDatabase.h"
#include "Screenkit/Application.h"
#include "Unitswap/Converter.h"

#include <numbers>

namespace {
using GUI::HostC;
using SDI::PositionC;

constexpr double DEG = std::numbers::pi / 180;

class OnePointLocalisation : public TestStationC {
protected:
    void SetUp() override
    {
        RemoveTestJobs();
        SwitchOn();
        On([] { MakeTestJob(L"Summit"); });
    }

    void Open()
    {
        On([this] {
            m_oModel->m_strStationID = L"S1";
            auto screen = std::make_unique<WBL::OnePointLocalisationControllerC>(m_oModel.Get());
            auto* const application = GUI::AppMgntC::ShowController(std::move(screen));
            m_oObserver.Attach(application->GetOnApplicationClosedSubject());
        });
    }

    UTL::RefPtrC<WBL::OnePointLocalisationModelC> m_oModel{new WBL::OnePointLocalisationModelC};
    long m_lCode = 0;
    OBS::ObserverC m_oObserver{[this](unsigned short, unsigned long code) { m_lCode = static_cast<long>(code); },
                               OBS::UM_DIRECT};
};
} // namespace

TEST_F(OnePointLocalisation, OneMeasuredPointAndItsLocalCoordinatesMakeACoordinateSystem)
{
    Open();

    // CONT leads to the first coordinate that is missing.
    HostC::Press({GUI::KEY_F1});
    for (const auto* const coordinate : {L"2000", L"1000", L"450"}) {
        HostC::Type(coordinate);
        HostC::Press({GUI::KEY_ENTER, GUI::KEY_DOWN});
    }
    HostC::Press({GUI::KEY_F1});
    ASSERT_EQ(m_lCode, 1) << UTL::ToUtf8(Screen().title);
    EXPECT_EQ(m_oModel->m_strCoordSysName, L"Summit");

    PositionC station;
    PositionC north;
    On([&] {
        const PositionC measured(SDI::WGS84_GEODETIC, {47 * DEG, 10 * DEG, 500});
        EXPECT_TRUE(m_oModel->SetSourcePoint(measured, L"S1") && m_oModel->DetermineTransformation() &&
                    m_oModel->StoreCoordinateSystem());
        const CVT::ActiveCoordSysC system;
        system.Convert2LocalGridPosition(measured, station);
        system.Convert2LocalGridPosition(PositionC(SDI::WGS84_GEODETIC, {47.001 * DEG, 10 * DEG, 510}), north);
    });
    EXPECT_NEAR(station.GetNorth(), 1000, 0.0001);
    EXPECT_NEAR(station.GetEast(), 2000, 0.0001);
    EXPECT_NEAR(station.GetHeight(), 450, 0.0001);

    // 111.1709 m on the ellipsoid are longer by 500 m / 6378.1 km at the height of the station.
    EXPECT_NEAR(north.GetNorth(), 1111.1796, 0.0001);
    EXPECT_NEAR(north.GetEast(), 2000, 0.0001);
    EXPECT_NEAR(north.GetHeight(), 460, 0.0001);
}

TEST_F(OnePointLocalisation, NamesThatAreReservedOrTakenAreRefused)
{
    const struct {
        const wchar_t* name;
        bool isFree;
    } cases[] = {{L"", false}, {L"WGS84", false}, {L"WGS 1984", false}, {L"<None>", false}, {L"Valley", true}};
    for (const auto& [name, isFree] : cases) {
        bool isAccepted = !isFree;
        GUI::DesktopC::Post([&, name = name] {
            m_oModel->m_strCoordSysName = name;
            isAccepted = m_oModel->CheckCoordSysName();
        });
        if (!isFree) {
            EXPECT_TRUE(HostC::WaitFor([](const GUI::ScreenStateT& screen) { return screen.modal; }));
            HostC::Press({GUI::KEY_ENTER});
        }
        HostC::WaitIdle();
        EXPECT_EQ(isAccepted, isFree) << UTL::ToUtf8(name);
    }
}
