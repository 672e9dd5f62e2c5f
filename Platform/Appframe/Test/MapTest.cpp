#include "Appframe/Data/EditCoordinateCtrl.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Map/MapController.h"
#include "Appframe/Test/TestInstrument.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Screenkit/Application.h"
#include "Screenkit/Config.h"
#include "Screenkit/StandardDialog.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

#include <QImage>
#include <filesystem>

using namespace ABL;

namespace {
// A job with points and a line, and a map of it
class MapTest : public TestInstrumentC {
protected:
    void SetUp() override
    {
        TestInstrumentC::SetUp();
        const auto folder = std::filesystem::current_path() / "map";
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        On([&] {
            ODM::DbConnectionC connection;
            connection.Connect(folder.c_str());
            ODM::DbDatabaseInfoC info;
            info.SetJobName(L"Map");
            connection.CreateDatabase(info);
            m_oJob.UseConnection(&connection);
            m_oJob.Open(info);
            m_oJob.UseConnection(nullptr);
        });
    }

    void TearDown() override
    {
        On([&] {
            if (m_poMap)
                m_poMap->GetMapDialog()->SetDatabase(nullptr);
            m_oJob.Close();
        });
        TestInstrumentC::TearDown();
    }

    void StorePoint(const StringC& id, double east, double north, double height)
    {
        TransactionManagerC::RunWrite([&] {
            const ODM::DbAbstractPointRefC owner(ODM::DbAbstractPointC::CreateAbstractPoint(&m_oJob));
            owner->SetPointId(id);
            const ODM::DbTechnicalPointRefC point(ODM::DbTechnicalPointC::CreateTechnicalPoint(&m_oJob));
            point->SetAbstractPoint(owner);
            point->SetPosition({SDI::LOCAL_GRID, {north, east, height}});
            point->SetCoordinateClass(SDI::PositionC::CC_Measured);
            return true;
        });
    }

    void StoreLine(double x1, double y1, double x2, double y2)
    {
        TransactionManagerC::RunWrite([&] {
            const auto line = GMP::MakeRef<GMP::Polyline2DC>();
            line->AddSegment(GMP::LineC({x1, y1}, {x2, y2}));
            ODM::DbFeatureC::CreateFeature(&m_oJob)->SetGeometry(line);
            return true;
        });
    }

    void ShowMap(unsigned long application = 0)
    {
        On([&] {
            auto controller = std::make_unique<MapControllerC>(0, &m_oJob, nullptr, application);
            m_poMap = controller.get();
            GUI::AppMgntC::ShowController(std::move(controller));
            m_oObserver.Attach(m_poMap->GetDlgSubject());
        });
    }

    // Where something lies on the screen
    GUI::PointT FindOnScreen(double east, double north)
    {
        GUI::PointT place;
        On([&] {
            GMP::Point3DC pixel;
            m_poMap->GetMapView()->GetScreenDisplay()->GetDisplayTransformation()->TransformCoords(
                {east, north}, pixel, GUI::DisplayTransformationC::World, GUI::DisplayTransformationC::Device);
            const GUI::RectT map = m_poMap->GetMapDialog()->GetSize();
            place = {static_cast<short>(pixel.GetX() + map.left), static_cast<short>(pixel.GetY() + map.top)};
        });
        return place;
    }

    void Tap(const GUI::PointT& place)
    {
        GUI::HostC::Touch(place.x, place.y, true);
        GUI::HostC::Touch(place.x, place.y, false);
        GUI::HostC::WaitIdle();
    }

    using EventsT = std::vector<std::pair<int, int>>;
    ODM::DbDatabaseC m_oJob;
    MapControllerC* m_poMap = nullptr;
    EventsT m_oEvents;
    OBS::ObserverC m_oObserver{
        [this](unsigned short event, unsigned long datum) { m_oEvents.emplace_back(event, datum); }};
};
} // namespace

TEST_F(MapTest, ShowsPointsOfTheJobAndNewOnesAtOnce)
{
    On([&] {
        StorePoint(L"P1", 1000, 5000, 400);
        StorePoint(L"P2", 1100, 5050, 410);
    });
    ShowMap();
    EXPECT_TRUE(Screen().Contains(L"P1"));
    EXPECT_TRUE(Screen().Contains(L"P2"));
    On([&] { StorePoint(L"P3", 1050, 5020, 405); });
    EXPECT_TRUE(Screen().Contains(L"P3"));
    GUI::HostC::Press({GUI::KEY_F4, GUI::KEY_F4, GUI::KEY_F4}); // only the middle is left
    EXPECT_FALSE(Screen().Contains(L"P1"));
    GUI::HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"P1"));
}

TEST_F(MapTest, IsZoomedAndFittedByTouch)
{
    On([&] {
        StorePoint(L"P1", 0, 0, 1);
        StorePoint(L"P2", 100, 100, 1);
        StorePoint(L"P3", 50, 50, 1);
    });
    ShowMap();
    const GUI::PointT fit{303, 54};
    const GUI::PointT window{303, 82};
    for (const auto& place : {window, FindOnScreen(40, 40), FindOnScreen(60, 60)})
        Tap(place);
    EXPECT_TRUE(Screen().Contains(L"P3"));
    EXPECT_FALSE(Screen().Contains(L"P1"));
    EXPECT_TRUE(m_oEvents.empty());
    Tap(fit);
    EXPECT_TRUE(Screen().Contains(L"P1"));
}

TEST_F(MapTest, OpensWhereItsOwnApplicationLeftIt)
{
    constexpr unsigned long ONE = 10001, OTHER = 10002;
    On([&] {
        StorePoint(L"P1", 1000, 5000, 400);
        StorePoint(L"P2", 1100, 5050, 410);
    });
    ShowMap(ONE);
    GUI::HostC::Press({GUI::KEY_F4, GUI::KEY_F4, GUI::KEY_F4}); // only the middle is left
    for (const auto& [application, isWhole] : {std::pair(OTHER, true), {ONE, false}, {0UL, true}}) {
        GUI::HostC::Press({GUI::KEY_ESC});
        ShowMap(application);
        EXPECT_EQ(Screen().Contains(L"P1"), isWhole) << application;
    }
}

TEST_F(MapTest, ReadingManyPointsCanBeStoppedAndGoesOn)
{
    ShowMap();
    const auto isComplete = [&] {
        GMP::EnvelopeC extent;
        bool incomplete = false;
        m_poMap->GetMapDialog()->GetSurveyPointLayer()->GetExtent(extent, incomplete);
        EXPECT_EQ(extent.GetXMax() < 2099, incomplete);
        return !incomplete;
    };
    On([&] {
        m_poMap->GetMapDialog()->SetDatabase(nullptr);
        TransactionManagerC::RunWrite([&] {
            for (int i = 0; i < 2100; ++i)
                StorePoint(std::to_wstring(i), i, 0, 0);
            return true;
        });
    });
    On([&] {
        GUI::HostC::Key(GUI::KEY_ESC, true);
        GUI::HostC::Key(GUI::KEY_ESC, false);
        m_poMap->GetMapDialog()->SetDatabase(&m_oJob);
        EXPECT_FALSE(isComplete());
    });
    EXPECT_EQ(Screen().message, L"Not all points are shown. RFRSH reads on.");
    GUI::HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F5});
    On([&] { EXPECT_TRUE(isComplete()); });
}

// Reading them takes long enough for the busy sign, which shows over the map.
TEST_F(MapTest, TwoLayersMayHaveManyPointsEach)
{
    const auto layer = GMP::MakeRef<SurveyPointLayerC>(&m_oJob);
    On([&] {
        TransactionManagerC::RunWrite([&] {
            for (int i = 0; i < 2100; ++i)
                StorePoint(std::to_wstring(i), i, 0, 0);
            StorePoint(L"TREE", 0, 500, 0);
            return true;
        });
        auto controller = std::make_unique<MapControllerC>(0, &m_oJob);
        m_poMap = controller.get();
        m_poMap->AddLayer(layer);
        GUI::AppMgntC::ShowController(std::move(controller));
    });
    EXPECT_TRUE(Screen().Contains(L"TREE"));
    const QImage picture = GUI::HostC::GetPicture();
    On([&] {
        for (auto* const points : {layer.Get(), m_poMap->GetMapDialog()->GetSurveyPointLayer().Get()}) {
            points->SetDatabase(nullptr);
            points->SetDatabase(&m_oJob);
        }
    });
    EXPECT_EQ(GUI::HostC::GetPicture(), picture);
    On([&] { layer->SetDatabase(nullptr); });
}

TEST_F(MapTest, TapsSelectTheNearestObjectAndLetItGo)
{
    On([&] {
        StorePoint(L"P1", 0, 0, 1);
        StorePoint(L"P2", 100, 50, 1);
        StoreLine(0, 50, 100, 50);
    });
    ShowMap();
    Tap(FindOnScreen(0, 0));
    Tap(FindOnScreen(50, 50));
    On([&] { EXPECT_EQ(m_poMap->GetSelection()->GetSelCount(), 2); });
    Tap(FindOnScreen(0, 0));
    EXPECT_EQ(m_oEvents, (EventsT{{MapControllerC::ME_PointSelected, 1},
                                  {MapControllerC::ME_LineSelected, 1},
                                  {MapControllerC::ME_PointSelected, 2}}));
    m_oEvents.clear();
    Tap(FindOnScreen(50, 20)); // nothing there
    EXPECT_TRUE(m_oEvents.empty());
}

TEST_F(MapTest, OfPointsAtOnePlaceTheUserChoosesOne)
{
    On([&] {
        StorePoint(L"ROOF", 0, 0, 12);
        StorePoint(L"GROUND", 0, 0, 1);
        StorePoint(L"P2", 100, 50, 1);
    });
    ShowMap();
    Tap(FindOnScreen(0, 0));
    EXPECT_TRUE(Screen().Contains(L"ROOF"));
    EXPECT_TRUE(Screen().Contains(L"GROUND"));
    EXPECT_FALSE(Screen().Contains(L"P2"));
    GUI::HostC::Press({GUI::KEY_DOWN, GUI::KEY_F1});
    EXPECT_EQ(m_oEvents, (EventsT{{MapControllerC::ME_PointSelected, 1}}));
    EXPECT_TRUE(Screen().Contains(L"ROOF")) << "marked, with its name";
    GUI::HostC::SaveScreenshot("one-place.png");
}

TEST_F(MapTest, AnAreaIsHitOnItsBoundary)
{
    On([&] {
        TransactionManagerC::RunWrite([&] {
            const auto area = GMP::MakeRef<GMP::Area2DC>();
            const GMP::Point3DC corners[] = {{0, 0}, {100, 0}, {100, 50}, {0, 50}};
            for (int i = 0; i < 4; ++i)
                area->AddSegment(GMP::LineC(corners[i], corners[(i + 1) % 4]));
            ODM::DbFeatureC::CreateFeature(&m_oJob)->SetGeometry(area);
            return true;
        });
    });
    ShowMap();
    Tap(FindOnScreen(50, 25));
    EXPECT_TRUE(m_oEvents.empty());
    Tap(FindOnScreen(50, 50));
    EXPECT_EQ(m_oEvents, (EventsT{{MapControllerC::ME_AreaSelected, 1}}));
}

TEST_F(MapTest, TheTextOfASelectedPointHasTheLayersInverseColours)
{
    const auto countBlack = [] {
        GUI::HostC::WaitIdle();
        EXPECT_TRUE(GUI::HostC::SaveScreenshot("inverse.png"));
        const QImage picture("inverse.png");
        int count = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                count += qGray(picture.pixel(x, y)) < 60;
        return count;
    };
    On([&] {
        StorePoint(L"Corner 17", 0, 0, 1);
        StorePoint(L"P2", 100, 50, 1);
    });
    ShowMap();
    Tap(FindOnScreen(0, 0));
    const int plain = countBlack();
    On([&] { m_poMap->GetMapDialog()->GetSurveyPointLayer()->SetInvTextColor({8, 0, 0}); });
    EXPECT_GT(countBlack(), plain + 150);
}

TEST_F(MapTest, TapWhilePositioningGivesThePlaceWithTheHeightOfTheNearestPoint)
{
    On([&] {
        StorePoint(L"P1", 0, 0, 1);
        StorePoint(L"P2", 100, 50, 7);
    });
    ShowMap();
    On([&] { m_poMap->GetMapView()->SetPositioningState(true); });
    Tap(FindOnScreen(80, 40));
    EXPECT_EQ(m_oEvents, (EventsT{{MapControllerC::ME_PositionSelected, 1}}));
    On([&] {
        SDI::PositionC position;
        ASSERT_TRUE(m_poMap->GetSelectedPosition(position));
        EXPECT_NEAR(position.GetEast(), 80, 1);
        EXPECT_NEAR(position.GetNorth(), 40, 1);
        EXPECT_EQ(position.GetHeight(), 7);
    });
}

TEST_F(MapTest, UnsortedPointsFollowTheJobOneByOne)
{
    const auto width = [&] {
        GMP::EnvelopeC extent;
        On([&] { m_poMap->GetMapView()->GetFullExtent(extent); });
        return extent.GetWidth();
    };
    On([&] { StorePoint(L"P1", 0, 0, 1); });
    ShowMap();
    On([&] {
        m_poMap->GetMapDialog()->GetSurveyPointLayer()->GetFilterSetting()->SetSortOrder(
            DMPointFilterSettingC::SO_None);
    });
    EXPECT_EQ(width(), 0);
    On([&] { StorePoint(L"P2", 100, 50, 7); });
    EXPECT_EQ(width(), 100);
    On([&] {
        TransactionManagerC::RunWrite([&] {
            DBCommonFunctionsC::GetMain(L"P2", &m_oJob)->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
            return true;
        });
    });
    EXPECT_EQ(width(), 0);
}

TEST_F(MapTest, TrackedPointIsFollowed)
{
    On([&] { StorePoint(L"P1", 0, 0, 1); });
    ShowMap();
    On([&] {
        const auto symbol = GMP::MakeRef<GUI::PointSymbolIconC>();
        symbol->SetBitmap(196, 3);
        auto& track = *m_poMap->GetMapDialog()->GetTrackLayer();
        EXPECT_LT(track.AddTrackingPoint(4711, new GMP::Point3DC(500, 0), symbol, SP_Position), 0);
        EXPECT_EQ(track.SetTrackingObject(4711, new GMP::Point3DC(500, 0), symbol, SP_All, FO_KeepVisible), 0);
        EXPECT_EQ(m_poMap->GetMapDialog()->RedrawChanges(), 0);
    });
    On([&] {
        GMP::EnvelopeC seen;
        m_poMap->GetMapView()->GetVisibleExtent(seen);
        EXPECT_NEAR(seen.GetXCenter(), 500, 1e-6);
    });
}

// Distances to a reflector that stands still keep coming.
TEST_F(MapTest, TheWayOfATrackedPointIsShownUntilItMoves)
{
    On([&] {
        StorePoint(L"P1", 0, 0, 1);
        StorePoint(L"P2", 100, 50, 1);
    });
    ShowMap();
    const auto measure = [&](double east, bool showsWay = false) {
        On([&] {
            const auto symbol = GMP::MakeRef<GUI::PointSymbolIconC>();
            symbol->SetBitmap(196, 3);
            auto& track = *m_poMap->GetMapDialog()->GetTrackLayer();
            track.SetTrackingObject(4711, new GMP::Point3DC(east, 20), symbol);
            if (showsWay)
                track.SetShowPath(4711, SP_All);
            m_poMap->GetMapDialog()->RedrawChanges();
        });
        const QImage picture = GUI::HostC::GetPicture();
        return picture.copy(0, picture.height() / 4, picture.width(), picture.height() / 2);
    };
    const QImage start = measure(20);
    const QImage end = measure(80);
    const QImage way = measure(80, true);
    EXPECT_NE(way, end);
    EXPECT_EQ(measure(80.001), way);
    EXPECT_EQ(measure(20), start);
}

TEST_F(MapTest, CoordinatesFollowTheOrderAndComeBackUnrounded)
{
    EditCoordinateCtrlC* coordinates = nullptr;
    const SDI::PositionC given(SDI::LOCAL_GRID, {5000.123456, 1000.654321, 400.5});
    On([&] {
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        coordinates = new EditCoordinateCtrlC;
        coordinates->AddToDialog(dialog.get());
        EXPECT_TRUE(coordinates->SetPosition(given));
        auto application = std::make_unique<GUI::SingleDialogAppC>();
        application->SetDialog(std::move(dialog));
        GUI::AppMgntC::SetActiveApp(std::move(application));
    });
    const auto first = [&] { return Screen().texts.at(0).text; };
    EXPECT_EQ(first(), L"Easting");
    On([] { GUI::ConfigC::Instance()->SetFormatGrid(GUI::ConfigC::NorthEast); });
    EXPECT_EQ(first(), L"Northing");
    On([] { GUI::ConfigC::Instance()->SetFormatGrid(GUI::ConfigC::EastNorth); });

    SDI::PositionC position;
    On([&] { EXPECT_TRUE(coordinates->GetPosition(position)); });
    EXPECT_TRUE(position.IsEqual(given));
    GUI::HostC::Type(L"1001.5");
    GUI::HostC::Press({GUI::KEY_ENTER});
    On([&] { EXPECT_TRUE(coordinates->GetPosition(position)); });
    EXPECT_EQ(position.GetEast(), 1001.5);
    EXPECT_EQ(position.GetNorth(), 5000.123456);
    On([&] {
        coordinates->Empty();
        EXPECT_FALSE(coordinates->GetPosition(position));
        delete coordinates;
    });
}
