#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/SurveyXSection/SurveyModel.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/MeasCtrl/DistanceMeasProcedure.h"
#include "Common/StationBase/MeasCtrl/MeasuringController.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbJob.h"
#include "Registry/Commands.h"

#include <gmock/gmock.h>

extern "C" unsigned long Start12100(int, int);

namespace {
using namespace GUI;
using namespace SXS;
using ODM::DbVariantC;
using testing::ElementsAre;
using testing::IsEmpty;
using CodeT = ODM::DbCodeDescriptorC;
using RecordT = std::map<std::string, DbVariantC, std::less<>>;

TemplateElementC Element(const StringC& code, CodeTypeT type = CodeT::IU_PointCode, const StringC& attribute = {})
{
    TemplateElementC element;
    element.m_strCodeName = code;
    element.m_eCodeType = type;
    element.m_strAttribute = attribute;
    return element;
}

TemplateC Template(const StringC& name, std::vector<TemplateElementC> elements)
{
    TemplateC t;
    t.m_strName = name;
    t.m_vecElements = std::move(elements);
    t.m_bShowAttribute = true;
    return t;
}

// The telescope at the origin; a job with codes for a road
class CrossSection : public TestMeasuringC {
protected:
    CrossSection() { m_iPace = 4; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        AddCodes();
    }

    static void AddCodes()
    {
        Change([](auto& job) {
            AddCode(job, L"KERB", CodeT::IU_LineCode, L"Stone");
            AddCode(job, L"AXIS", CodeT::IU_PointCode, L"Paint");
            AddCode(job, L"LAWN", CodeT::IU_AreaCode);
            AddCode(job, L"TURN", CodeT::IU_FreeCode, L"Why");
        });
    }

    static void AddCode(ODM::DbDatabaseC& job, const StringC& id, CodeTypeT use, const StringC& attribute = {})
    {
        const ODM::DbCodeDescriptorRefC code(CodeT::CreateCodeDescriptor(&job));
        code->SetCodeId(id);
        code->SetIntendedUse(use);
        code->SetDescription(L"of the road");
        if (attribute.empty())
            return;
        auto* const described = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
        described->SetCodeDescriptor(code);
        described->SetAttrDescrName(attribute);
    }

    static ODM::DbDatabaseC& Job() { return *ABL::AppSystemInfoC::GetMeasJobDatabase(false); }

    static void Change(const std::function<void(ODM::DbDatabaseC&)>& change)
    {
        Do([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin();
            change(Job());
            transaction.Commit();
        });
    }

    // Every value of every attachment, by its identifier
    static std::map<StringC, RecordT> ReadAttachments()
    {
        return Do([] {
            std::map<StringC, RecordT> records;
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            for (const auto& attachment : ODM::DbJobAttachmentExtentC(&Job()).SetupIterator())
                records[attachment->GetIdentifier()] = attachment->PeekGenericResult("")->GetValues();
            return records;
        });
    }

    static void WriteAttachment(const StringC& identifier, const RecordT& values)
    {
        Change([&](auto& job) {
            const ODM::DbJobAttachmentRefC attachment(ODM::DbJobAttachmentC::CreateJobAttachment(&job));
            attachment->SetIdentifier(identifier);
            ODM::DbGenericResultC record;
            for (const auto& [key, value] : values)
                record.FW_setVariantIntern(key.c_str(), value);
            attachment->SetGenericResult(record);
        });
    }

    static bool Write(const TemplateCollectionC& templates)
    {
        return Do([&] { return WriteTemplates(&Job(), templates); });
    }

    static TemplateCollectionC Read()
    {
        return Do([] { return ReadTemplates(&Job()).value(); });
    }

    static void Use(const SettingsT& s)
    {
        Do([&] {
            CPI::ConfigSetArchiveC archive(12100, 0, 0);
            archive << StringC() << s.m_eMethod << s.m_eDirection << s.m_bShowAttribute << s.m_ucAttribute
                    << static_cast<unsigned char>(s.m_bShowDistance);
            archive.Store();
        });
    }

    static void OpenSurvey()
    {
        Do([] { Start12100(0, 0); });
        Expect(L"Cross Section Survey Begin");
        Press({KEY_F1}, L"X-Section: ");
    }

    static void ExpectLine(const StringC& label, const StringC& value)
    {
        Await([&](const auto& screen) { return TestScreen::ValueOf(screen, label) == value; }, label + L": " + value);
    }

    // ALL, and which element comes next
    static void MeasureAt(double east, double north, double height, const StringC& next)
    {
        const auto count = Points().size();
        AimAt(east, north, height);
        Press({KEY_F1});
        WaitForPoint(count + 1);
        ExpectLine(L"Element", next);
    }

    static void ExpectMapCentre(double east, double north)
    {
        Do([=] {
            GMP::EnvelopeC seen;
            auto* const screen = AppMgntC::GetApplication(12100)->GetActiveController();
            auto& map = *dynamic_cast<WBL::MeasuringControllerC&>(*screen).GetMapDialog()->GetMapView();
            ASSERT_TRUE(map.GetVisibleExtent(seen));
            EXPECT_NEAR(seen.GetXCenter(), east, 1);
            EXPECT_NEAR(seen.GetYCenter(), north, 1);
        });
    }

    static int CountRuns()
    {
        return Do([] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            int count = 0;
            for (const auto& run : ODM::DbApplicationExtentC(&Job()).SetupIterator())
                count += run->GetApplId() == L"ApplSurveyXSectionWMX";
            return count;
        });
    }
};

TEST_F(CrossSection, EachPointHasTheCodeTypeAndAttributeOfItsElement)
{
    auto before = Element(L"TURN", CodeT::IU_FreeCode, L"Rain");
    auto after = before;
    after.m_eRecFreeCode = CodingRecCodeT::AfterPoint;
    Write({Template(L"Road", {Element(L"KERB", CodeT::IU_LineCode, L"Granite"), before, Element(L"AXIS"), after,
                              Element(L"LAWN", CodeT::IU_AreaCode)})});
    OpenSurvey();
    ExpectLine(L"Code", L"KERB");
    Press({KEY_F4});
    ExpectLine(L"Element", L"1/5");
    MeasureAt(0, 10, 0, L"2/5");
    ExpectLine(L"Why", L"Rain");
    MeasureAt(1, 10, 0, L"3/5");
    MeasureAt(2, 10, 0, L"4/5");

    // Stepping over an element takes its free code away.
    Press({KEY_SHIFT, KEY_F4});
    ExpectLine(L"Element", L"5/5");
    Press({KEY_SHIFT, KEY_F3});
    MeasureAt(3, 10, 0, L"5/5");
    MeasureAt(4, 10, 0, L"5/5");
    MeasureAt(4, 15, 0, L"4/5");
    Press({KEY_SHIFT, KEY_F4});
    MeasureAt(2, 15, 0, L"2/5");

    const auto points = Points();
    std::vector<StringC> codes;
    std::ranges::transform(points, std::back_inserter(codes), &PointT::code);
    EXPECT_THAT(codes, ElementsAre(L"KERB", L"", L"AXIS", L"", L"LAWN", L"LAWN", L"AXIS"));
    Do([&] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        const auto find = [](const StringC& id) { return ABL::DBCommonFunctionsC::GetMain(id, &Job()); };
        std::vector<long> types;
        for (const std::size_t place : {0, 2, 4})
            types.push_back(
                ABL::CodesStoreC::GetCodeInstance(find(points[place].id))->GetDescriptor()->GetIntendedUse());
        EXPECT_THAT(types, ElementsAre(CodeT::IU_LineCode, CodeT::IU_PointCode, CodeT::IU_AreaCode));
        const auto attributesOf = [](const auto& instance) { return ABL::CodesStoreC::GetAttributeValues(instance); };
        EXPECT_THAT(attributesOf(ABL::CodesStoreC::GetCodeInstance(find(points[0].id))), ElementsAre(L"Granite"));
        EXPECT_THAT(attributesOf(ABL::CodesStoreC::GetCodeInstance(find(points[2].id))), ElementsAre(L""));

        std::vector<double> seconds;
        std::size_t place = 1;
        for (const auto& code : ODM::DbExtentT<ODM::DbFreeCodeC>(&Job()).SetupIterator()) {
            EXPECT_THAT(attributesOf(ODM::Each(code->GetCodeInstanceSet()).GetElement()), ElementsAre(L"Rain"));
            seconds.push_back((code->GetTimeStamp() - find(points.at(place).id)->GetTimeStamp()) * 86400);
            place += 2;
        }
        using testing::DoubleNear;
        EXPECT_THAT(seconds, ElementsAre(DoubleNear(-0.1, 1e-5), DoubleNear(0.1, 1e-5)));
    });
}

TEST_F(CrossSection, ShowsTheDistanceInPlanToTheLastPointOnTheElement)
{
    Do([] { ConfigC::Instance()->SetDecimalPlacesDistance(4); });
    Write({Template(L"Ditch", {Element(L"KERB", CodeT::IU_LineCode), Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_F4});
    MeasureAt(0, 10, 0, L"2/2");
    ExpectLine(L"Dist Last X-Sect", L"");
    MeasureAt(4, 10, -1, L"2/2");

    // The element where the zig-zag turns: 0.3 m and 5 m from there
    AimAt(4.3, 15, 1);
    Press({KEY_F2}, L"5.0090 m");
    MeasureAt(4.3, 15, 1, L"1/2");
    AimAt(0.4, 15.5, 2);
    Press({KEY_F2}, L"5.5145 m");

    // Not to a point that the user has deleted
    Change([](auto& job) {
        ABL::DBCommonFunctionsC::GetMain(L"2", &job)->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
    });
    ExpectLine(L"Dist Last X-Sect", L"");
}

TEST_F(CrossSection, ARefusedStoreMovesNeitherElementNorPointId)
{
    Write({Template(L"Ditch", {Element(L"KERB", CodeT::IU_LineCode), Element(L"AXIS")})});
    OpenSurvey();
    EXPECT_EQ(CountRuns(), 0);
    Press({KEY_F4});
    Press({KEY_F3}, L"Press DIST first");
    Press({KEY_ENTER});
    ExpectLine(L"Element", L"1/2");
    ExpectLine(L"Point ID", L"2"); // 1 is the station
    Press({KEY_F4, KEY_ESC}, L"Cross Section Survey Begin");
    EXPECT_EQ(CountRuns(), 0) << "nothing was measured";
}

TEST_F(CrossSection, KeysPressedWhileAllMeasuresLeaveThePointItsElement)
{
    Write({Template(L"Ditch", {Element(L"KERB", CodeT::IU_LineCode), Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_F4});
    AimAt(0, 10, 0);
    Do([] {
        for (const auto key : {KEY_F1, KEY_SHIFT, KEY_F4, KEY_F4}) { // in the queue before the distance
            HostC::Key(key, true);
            HostC::Key(key, false);
        }
    });
    EXPECT_EQ(WaitForPoint(1).code, L"KERB");
    Await([](const auto& screen) { return screen.keys[3] == L"START"; }, L"The end of the section");
}

TEST_F(CrossSection, SettingsChangeTheOpenPageAtOnce)
{
    Write({Template(L"Ditch", {Element(L"KERB", CodeT::IU_LineCode, L"Granite"), Element(L"AXIS")})});
    OpenSurvey();
    ExpectLine(L"Stone", L"Granite");
    Press({KEY_F4});

    // Backward, no attribute, no distance, the display mask "Survey"
    Press({KEY_SHIFT, KEY_F2}, L"Configuration");
    HostC::Press({KEY_DOWN, KEY_RIGHT, KEY_DOWN, KEY_LEFT, KEY_DOWN, KEY_RIGHT, KEY_DOWN, KEY_RIGHT});
    Press({KEY_F1}, L"X-Section: Site");
    EXPECT_FALSE(Screen().Contains(L"Stone"));
    EXPECT_FALSE(Screen().Contains(L"Dist Last X-Sect"));
    EXPECT_EQ(Screen().tabs.size(), 3U);

    // After the store the next element shows.
    AimAt(0, 10, 0);
    Press({KEY_F6}, L"Horiz Dist");
    Press({KEY_F1}, L"Element");
    ExpectLine(L"Element", L"1/2");
}

TEST_F(CrossSection, TrackedPointsAreStoredOneElementAfterTheOther)
{
    Write({Template(L"Ditch", {Element(L"KERB", CodeT::IU_LineCode), Element(L"AXIS"), Element(L"LAWN")})});
    UseMode(MeasT::EM_Tracking);
    OpenSurvey();
    Press({KEY_F4});
    AimAt(0, 10, 0);
    Press({KEY_F2});
    Await([](const auto& screen) { return screen.keys[0] == L"STOP"; }, L"STOP");
    EXPECT_EQ(Screen().keys[3], L"") << "END comes back with the end of the distance";
    Press({KEY_SHIFT, KEY_F4});
    ExpectLine(L"Element", L"2/3");
    ASSERT_TRUE(Until([] {
        auto* const page = AppMgntC::GetApplication(12100)->GetActiveController();
        return dynamic_cast<WBL::MeasuringControllerC&>(*page).GetDistanceProc()->IsMeasAvailable();
    }));
    Press({KEY_F3});
    ExpectLine(L"Element", L"3/3");
    EXPECT_EQ(Points().at(0).code, L"AXIS");
    Press({KEY_ESC});
    Await([](const auto& screen) { return screen.keys[0] == L"ALL"; }, L"ALL");
}

// Where the reflector was before is nothing to go back to.
TEST_F(CrossSection, WhatWasMeasuredIsStillThereAfterASurvey)
{
    Write({Template(L"Ditch", {Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_F4});
    const auto expectCentre = [](double east, double north) {
        Press({KEY_F6}, L"Map");
        Await([](const auto& screen) { return screen.keys[8] == L"FIT"; }, L"FIT");
        Press({KEY_SHIFT, KEY_F4});
        ExpectMapCentre(east, north);
        Press({KEY_F6}, L"Element");
    };
    MeasureAt(0, 100, 0, L"1/1");
    for (const bool measures : {false, true}) {
        AimAt(100, 0, 0);
        Press({KEY_F2}, L"141.421");
        expectCentre(100, 0);
        Press({KEY_F5}, L"Survey: Site");
        if (measures) {
            AimAt(0, -100, 0);
            Press({KEY_F1}, L"stored");
        }
        Press({KEY_ESC}, L"X-Section: Site");
        expectCentre(100, 0);
    }
    const auto count = Points().size();
    Press({KEY_F3});
    ExpectAt(WaitForPoint(count + 1), 100, 0, 0);
}

TEST_F(CrossSection, ATypedIdOutlastsASurveyThatDoesNotTakeIt)
{
    Write({Template(L"Ditch", {Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_F4});
    Enter(L"KN5");
    for (const auto& [taken, next] : {std::pair(L"LAMP", L"KN5"), std::pair(L"KN5", L"KN6")}) {
        Press({KEY_F5}, L"Survey: Site");
        Enter(taken);
        AimAt(0, 10, 0);
        Press({KEY_F1}, StringC(taken) + L" stored");
        Press({KEY_ESC}, L"X-Section: Site");
        ExpectLine(L"Point ID", next);
    }
}

// The survey opens as soon as the point is stored, and CENTR follows as soon as it has closed.
TEST_F(CrossSection, APointStoredBeforeASurveyIsNotWhereTheReflectorIsAfterIt)
{
    Write({Template(L"Ditch", {Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_F4});
    AimAt(0, 100, 0);
    PressAhead({KEY_F1, KEY_F5}, L"Survey: Site");
    PressAhead({KEY_ESC, KEY_F6, KEY_SHIFT, KEY_F4}, L"X-Section: Site");
    ExpectMapCentre(0, 0);
}

TEST_F(CrossSection, APointMeasuredTwiceIsAveraged)
{
    Write({Template(L"Ditch", {Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_F4});
    Enter(L"A1");
    MeasureAt(0, 10, 0, L"1/1");
    Enter(L"A1");
    AimAt(0, 10.5, 0);
    Press({KEY_F1}, L"out of averaging limit");
    Press({KEY_ESC}, L"X-Section: Site");
    Await([](const auto& screen) { return screen.keys[7] == L"AVGE"; }, L"AVGE");
    Press({KEY_SHIFT, KEY_F2}, L"Edit Point");
}

TEST_F(CrossSection, AKnownPointGetsTheCodeOfItsElementToo)
{
    Write({Template(L"Ditch", {Element(L"AXIS", CodeT::IU_PointCode, L"White")})});
    AddPoint(L"NAIL", 0, 10, 0);
    AddPoint(L"OAK", 1, 10, 0);
    Change([](auto& job) {
        const auto oak = ABL::DBCommonFunctionsC::GetMain(L"OAK", &job);
        ABL::CodesStoreC(oak).Store(ABL::DBCommonFunctionsC::GetCode(L"LAWN", CodeT::IU_AreaCode, false, &job, false));
    });
    OpenSurvey();
    Press({KEY_F4});
    const auto measure = [](const StringC& id, double east) {
        Enter(id);
        ExpectLine(L"Code", L"AXIS");
        ExpectLine(L"Paint", L"White");
        AimAt(east, 10, 0);
        Press({KEY_F1});
    };
    measure(L"NAIL", 0);
    EXPECT_EQ(WaitForPoint(1).code, L"AXIS");
    measure(L"OAK", 1);
    Expect(L"has the code LAWN");
    Press({KEY_F6});
    EXPECT_EQ(WaitForPoint(2).code, L"AXIS");
}

// Its id is typed before the start, and the survey opened and left again. The next point has no part of its values.
TEST_F(CrossSection, AKnownPointKeepsTheValuesThatItsElementDoesNotGive)
{
    using ValuesT = std::vector<StringC>;
    const struct {
        StringC id, given;
        ValuesT own, stored, next;
    } cases[] = {{L"GULLY", L"", {L"Iron", L"1.2"}, {L"Iron", L"1.2"}, {L"", L""}},
                 {L"SHAFT", L"Steel", {L"Iron", L"1.2"}, {L"Steel", L"1.2"}, {L"Steel", L""}},
                 {L"SUMP", L"Steel", {L"", L""}, {L"Steel", L""}, {L"Steel", L""}}};
    for (const auto& c : cases)
        AddPoint(c.id, 0, 10, 0);
    Change([&](auto& job) {
        AddCode(job, L"DRAIN", CodeT::IU_PointCode, L"Lid");
        const auto code = ABL::DBCommonFunctionsC::GetCode(L"DRAIN", CodeT::IU_PointCode, false, &job, false);
        auto* const second = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
        second->SetCodeDescriptor(code);
        second->SetAttrDescrName(L"Depth");
        for (const auto& c : cases)
            ABL::CodesStoreC(ABL::DBCommonFunctionsC::GetMain(c.id, &job)).Store(code, &c.own);
    });
    const auto measure = [] {
        const auto count = Points().size();
        Press({KEY_F1});
        const auto id = WaitForPoint(count + 1).id;
        ExpectLine(L"Element", L"1/1");
        return Do([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            const auto point = ABL::DBCommonFunctionsC::GetMain(id, &Job());
            return ABL::CodesStoreC::GetAttributeValues(ABL::CodesStoreC::GetCodeInstance(point));
        });
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(UTL::ToUtf8(c.id));
        Write({Template(L"Ditch", {Element(L"DRAIN", CodeT::IU_PointCode, c.given)})});
        OpenSurvey();
        Enter(c.id);
        Press({KEY_F4, KEY_F5}, L"Survey: Site");
        Press({KEY_ESC}, L"X-Section: Site");
        AimAt(0, 10, 0);
        EXPECT_EQ(measure(), c.stored);
        AimAt(5, 10, 0);
        EXPECT_EQ(measure(), c.next);

        // Typed while ALL measures
        AimAt(5, 12, 0);
        const auto count = Points().size();
        PressAhead({KEY_F1, 'G', 'U', 'L', 'L', 'Y', KEY_ENTER});
        EXPECT_NE(WaitForPoint(count + 1).id, L"GULLY");
        ExpectLine(L"Point ID", L"GULLY");
        AimAt(0, 10, 0);
        EXPECT_EQ(measure(), (ValuesT{c.given.empty() ? L"Iron" : L"Steel", L"1.2"}));
        Press({KEY_ESC}, L"Cross Section Survey Begin");
        Press({KEY_ESC}, L"Main Menu");
    }
}

// As from the survey, with the key PROG
TEST_F(CrossSection, WithoutBeginPanelItLeadsIntoATemplateAndOutAgain)
{
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    Expect(L"Survey");
    Press({KEY_F1}, L"Survey: Site");
    GUI::DesktopC::Post([] { Start12100(0, 0); });
    Expect(L"no cross section template");
    Press({KEY_F4}, L"New Template");
    Press({KEY_ESC}, L"Cross Section Templates");
    Press({KEY_F1}, L"Survey: Site");
}

TEST_F(CrossSection, AnotherJobBringsItsOwnTemplates)
{
    Write({Template(L"Ditch", {Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_ESC}, L"Cross Section Survey Begin");
    Press({KEY_ESC}, L"Main Menu");
    Do([] { MakeTestJob(L"Other"); });
    Do([] { Start12100(0, 0); });
    Press({KEY_F1}, L"no cross section template");
}

TEST_F(CrossSection, GoesOnAfterAProgramThatHasMeasuredIntoAnotherJob)
{
    Write({Template(L"Ditch", {Element(L"KERB", CodeT::IU_LineCode), Element(L"AXIS")})});
    OpenSurvey();
    Press({KEY_F4});
    MeasureAt(0, 10, 0, L"2/2");
    Press({KEY_PROG}, L"Programs");
    Do([] {
        const auto site = *ABL::AppSystemInfoC::GetMeasJobDbInfo();
        MakeTestJob(L"Other");
        EXPECT_TRUE(ABL::AppSystemInfoC::SetActiveJob(1, site, ABL::AppSystemInfoC::DEV_Internal));
    });
    Press({KEY_ESC}, L"X-Section: Site");
    EXPECT_EQ(Screen().keys[3], L"END");
    ExpectLine(L"Element", L"2/2");
}

TEST_F(CrossSection, FiftyTemplatesOfFiftyElementsTakeNoMore)
{
    const auto expectKeys = [](const std::vector<StringC>& keys) {
        Await([&](const auto& screen) { return std::equal(keys.begin(), keys.end(), screen.keys.begin()); }, keys[1]);
    };
    TemplateCollectionC templates;
    for (std::size_t place = 0; place < MAX_TEMPLATES; ++place)
        templates.push_back(Template(L"T" + std::to_wstring(100 + place), std::vector(MAX_ELEMENTS, Element(L"AXIS"))));
    Write(templates);
    OpenSurvey();
    HostC::Press({KEY_DOWN, KEY_DOWN});
    Press({KEY_ENTER}, L"Cross Section Templates");
    expectKeys({L"CONT", L"", L"EDIT", L"DEL", L""});
    Press({KEY_F3}, L"Edit Template");
    HostC::Press({KEY_F6});
    expectKeys({L"STORE", L"", L"EDIT", L"DEL", L""});
    for (const auto* const next : {L"the element 1?", L"the element 1?"}) {
        Press({KEY_F4}, next);
        Press({KEY_F6}, L"Edit Template");
    }
    expectKeys({L"STORE", L"ADD", L"EDIT", L"DEL", L"INSRT"});

    // The last one that fits is kept by CONT.
    Press({KEY_F2}, L"New Element");
    ExpectLine(L"Element No.", L"49");
    Press({KEY_F5});
    ExpectLine(L"Element No.", L"50");
    Press({KEY_F5});
    ExpectLine(L"Element No.", L"50");
    Press({KEY_F1}, L"Edit Template");
    Press({KEY_F1}, L"Cross Section Templates");
    Press({KEY_F4}, L"the template T100?");
    Press({KEY_F6}, L"T101");
    expectKeys({L"CONT", L"NEW", L"EDIT", L"DEL", L"COPY"});
    Press({KEY_F1}, L"X-Section");
    EXPECT_EQ(Read().size(), 49U);
}

TEST_F(CrossSection, ATemplateThatLosesItsElementsIsGivenUpAfterAQuestion)
{
    Write({Template(L"Ditch", {Element(L"AXIS")}), Template(L"Road", {Element(L"AXIS")})});
    OpenSurvey();
    HostC::Press({KEY_DOWN, KEY_DOWN});
    Press({KEY_ENTER}, L"Cross Section Templates");
    Press({KEY_F3}, L"Edit Template");
    HostC::Press({KEY_F6});
    Press({KEY_F4}, L"the element 1?");
    Press({KEY_F6}, L"Edit Template");
    Press({KEY_F1}, L"5711");
    Press({KEY_F4}, L"Edit Template");
    Press({KEY_F1}, L"5711");
    Press({KEY_F6}, L"Cross Section Templates");
    Press({KEY_F1}, L"X-Section");
    ExpectLine(L"Template", L"Road");
}

TEST_F(CrossSection, TemplatesStandInTheJobUnderTheirKeys)
{
    auto element = Element(L"TURN", CodeT::IU_FreeCode, L"Rain");
    element.m_eRecFreeCode = CodingRecCodeT::AfterPoint;
    auto second = Template(L"Road", {Element({}), element});
    for (auto& each : second.m_vecElements)
        each.m_ucAttribute = 3;
    ASSERT_TRUE(Write({Template(L"Old", {Element({})}), Template(L"Older", {Element({})}), second}));
    ASSERT_TRUE(Write({Template(L"Dam", {Element(L"NEW", CodeT::IU_LineCode)}), second}));

    auto records = ReadAttachments();
    ASSERT_EQ(records.size(), 3U);
    const auto& collection = records.at(L"SxsTemplates");
    EXPECT_EQ(collection.at("_NumOfTemplates").GetValueType(), DbVariantC::VT_UChar);
    EXPECT_EQ(collection.at("_NumOfTemplates").GetUCharVal(), 2);
    EXPECT_EQ(records.at(L"SxsTemplate00").at("00_TemplateName").GetWStringVal(), L"Dam");
    const auto& road = records.at(L"SxsTemplate01");
    EXPECT_EQ(road.at("01_TemplateName").GetWStringVal(), L"Road");
    EXPECT_EQ(road.at("01_NumOfElements").GetUCharVal(), 2);
    EXPECT_EQ(road.at("01_AttrNum").GetUCharVal(), 3);
    EXPECT_EQ(road.at("01_ShowAttr").GetValueType(), DbVariantC::VT_Boolean);
    EXPECT_TRUE(road.at("01_ShowAttr").GetBooleanVal());
    EXPECT_EQ(road.at("0100_CodeName").GetWStringVal(), L"");
    EXPECT_FALSE(road.contains("0100_AttrValue"));
    EXPECT_EQ(road.at("0101_ElementNo").GetUCharVal(), 2);
    EXPECT_EQ(road.at("0101_CodeType").GetUCharVal(), 2);
    EXPECT_EQ(road.at("0101_RecFreeCode").GetUCharVal(), 2);
    EXPECT_EQ(road.at("0101_AttrValue").GetWStringVal(), L"Rain");
    EXPECT_FALSE(road.at("0101_AttrFixed").GetBooleanVal());
    EXPECT_EQ(road.at("0101_CodeName").GetWStringVal(), L"TURN");

    // A code that was typed is in the job now.
    EXPECT_EQ(Read().at(0).m_vecElements.at(0).m_strCodeName, L"NEW");
}

TEST_F(CrossSection, RecordsThatLackKeysOrHoldOthersGiveTheDefaults)
{
    using V = DbVariantC;
    const auto number = [](int value) { return V(V::VT_UChar, value); };
    const auto text = [](const wchar_t* value) { return V(V::VT_WString, value); };
    EXPECT_THAT(Read(), IsEmpty());
    EXPECT_THAT(ReadAttachments(), IsEmpty()) << "reading writes nothing";

    RecordT crowded{{"00_TemplateName", text(L"Crowded")}, {"00_NumOfElements", number(60)}};
    WriteAttachment(L"SxsTemplates", {{"_NumOfTemplates", number(4)}});
    WriteAttachment(L"SxsTemplate00", crowded);
    WriteAttachment(L"SxsTemplate01", {{"01_TemplateName", text(L"Empty")}, {"01_NumOfElements", text(L"many")}});
    WriteAttachment(L"SxsTemplate02", {{"02_TemplateName", text(L"Odd")},
                                       {"02_NumOfElements", number(3)},
                                       {"0200_CodeType", number(3)},
                                       {"0200_CodeName", text(L"AXIS")},
                                       {"0200_AttrValue", V(V::VT_Double, 1.5)},
                                       {"0201_CodeType", number(77)},
                                       {"0201_CodeName", text(L"AXIS")},
                                       {"0202_CodeType", number(3)},
                                       {"0202_CodeName", text(L"GONE")}});
    const auto templates = Read();
    ASSERT_EQ(templates.size(), 2U);
    EXPECT_EQ(templates[0].m_vecElements.size(), 50U);
    EXPECT_EQ(templates[0].m_vecElements[49].m_strCodeName, L"");
    const auto& odd = templates[1].m_vecElements;
    ASSERT_EQ(odd.size(), 3U);
    EXPECT_EQ(odd[0].m_strCodeName, L"AXIS");
    EXPECT_EQ(odd[0].m_strAttribute, L"1.5");
    EXPECT_TRUE(odd[0].m_bAttributeFixed);
    EXPECT_EQ(odd[1].m_strCodeName, L"");
    EXPECT_EQ(odd[2].m_strCodeName, L"");
}

// In the list of the survey's template line
TEST_F(CrossSection, AFailedWriteKeepsTheChangesAndTheStoredTemplates)
{
    auto& hardware = BSS::HAL::SimulationC::Instance();
    Do([] { MakeTestJob(L"Card", ABL::AppSystemInfoC::DEV_Card); });
    AddCodes();
    Write({Template(L"Ditch", {Element(L"AXIS")}), Template(L"Road", {Element(L"AXIS")})});
    OpenSurvey();
    HostC::Press({KEY_DOWN, KEY_DOWN});
    Press({KEY_ENTER}, L"Cross Section Templates");
    Press({KEY_F4}, L"Delete the template Ditch?");
    Press({KEY_F6});
    Do([&] { hardware.InsertCard(false); });
    Press({KEY_F1}, L"No memory card");
    Do([&] { hardware.InsertCard(true); });
    Press({KEY_ENTER}, L"Cross Section Templates");
    EXPECT_EQ(Read().size(), 2U);
    EXPECT_FALSE(Screen().Contains(L"Ditch"));
    Press({KEY_F1}, L"X-Section: Card");
    EXPECT_EQ(Read().size(), 1U);

    // ESC asks, and gives the changes up.
    Press({KEY_ENTER}, L"Cross Section Templates");
    Press({KEY_F4}, L"Delete the template Road?");
    Press({KEY_F6});
    Press({KEY_ESC}, L"113");
    Press({KEY_F6}, L"X-Section: Card");
    ExpectLine(L"Template", L"Road");
}
} // namespace
