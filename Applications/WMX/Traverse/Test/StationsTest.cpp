#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Applications/WMX/Traverse/AdjustJob.h"
#include "Applications/WMX/Traverse/AdjustXml.h"
#include "Applications/WMX/Traverse/Test/Reference.h"
#include "Applications/WMX/Traverse/UpdateProcessor.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbTransaction.h"
#include "Jobstore/PointRank.h"
#include "Screenkit/Config.h"

#include <cstring>
#include <gmock/gmock.h>

namespace {
using namespace TRA;
using namespace REFERENCE;
using testing::HasSubstr;
using enum ResultKindT;

constexpr double MM_10TH = 0.0001;
constexpr double MGON_10TH = 0.0001 * std::numbers::pi / 200;

// Jobs without an instrument, all in one transaction
class TraverseJob : public testing::Test, protected TestJobsC {
protected:
    TraverseJob() { m_oTransaction.Begin(); }
    ~TraverseJob() override { m_oTransaction.Abort(); }

    TraverseT Measure(const std::vector<SightsT>& stations, const StringC& closing = L"E", PlacesT known = CHOSEN)
    {
        TestTraverseC builder(NewJob(), {L"T1", L"Lot <7> & \"Kräh\", Łan"});
        for (const auto* const id : {L"R", L"A", L"E", L"F"})
            builder.AddControl(id, known.at(id));
        builder.Measure(stations, L"A", closing);
        return builder.m_oTraverse;
    }

    static AdjustModelC AdjustBy(const TraverseT& traverse, const MethodsT& methods = {})
    {
        auto model = ReadLegs(traverse);
        model.methods = methods;
        EXPECT_EQ(Adjust(model), ADJ_ERR_NONE);
        return model;
    }

    TraverseT Store(const TraverseT& traverse, const AdjustModelC& model, const StoreOptionsT& options = {})
    {
        return StoreAdjustment(traverse, model, options, &NewJob(), [](double) {});
    }

    static void ExpectAt(const std::optional<PointCoordC>& point, const PointCoordC& place)
    {
        ASSERT_TRUE(point);
        EXPECT_NEAR(point->north, place.north, MM_10TH);
        EXPECT_NEAR(point->east, place.east, MM_10TH);
        ASSERT_EQ(point->height.has_value(), place.height.has_value());
        EXPECT_NEAR(point->height.value_or(0), place.height.value_or(0), MM_10TH);
    }

    static void ExpectAdjusted(const TraverseT& stored, const PlacesT& places)
    {
        for (const auto& [id, place] : places) {
            SCOPED_TRACE(UTL::ToUtf8(id));
            ExpectAt(GetCoord(FindPoint(stored.job, id, ODM::CCF_Adjusted)), place);
        }
    }

    static void ExpectMisclosure(const std::optional<AdjustResults>& results, const double (&expected)[5])
    {
        ASSERT_TRUE(results);
        ExpectAt(PointCoordC{results->northError, results->eastError, results->heightError},
                 {expected[0], expected[1], expected[2]});
        EXPECT_NEAR(results->angularMisclosure.value_or(1), expected[3], MGON_10TH);
        EXPECT_NEAR(results->totalDistance, expected[4], MM_10TH);
    }

    // Point by point and measurement by measurement, in the order of their making
    static void ExpectSameJob(const TraverseT& edited, const TraverseT& right,
                              const ODM::CoordClassMaskT classes = ODM::CCF_All)
    {
        auto other = ODM::DbTechnicalPointExtentC(right.job).SetupIterator();
        for (const auto& point : ODM::DbTechnicalPointExtentC(edited.job).SetupIterator()) {
            SCOPED_TRACE(UTL::ToUtf8(GetPointId(point)));
            ASSERT_EQ(GetPointId(point), GetPointId(*other));
            if (classes & ODM::ToClassMask(point->GetCoordinateClass()))
                ExpectAt(GetCoord(point), *GetCoord(*other));
            ++other;
        }
        const auto misclosure = ReadResults(right)->misclosure;
        ExpectMisclosure(ReadResults(edited)->misclosure,
                         {misclosure.northError, misclosure.eastError, *misclosure.heightError,
                          *misclosure.angularMisclosure, misclosure.totalDistance});
    }

    static StringC FaultOf(const std::function<void()>& work)
    {
        try {
            work();
        } catch (const FaultT& fault) {
            return fault.message.GetText();
        }
        return {};
    }

    ODM::DbTransactionC m_oTransaction;
};

TEST_F(TraverseJob, WithoutErrorsTheChosenCoordinatesComeBack)
{
    const auto traverse = Measure(WITHOUT_ERRORS);
    for (const auto& station : ReadStations(traverse)) {
        for (const auto& target : station.targets)
            ExpectAt(GetCoord(target->GetTechnicalPoint()), CHOSEN.at(GetPointId(target)));
    }
    const auto stored = Store(traverse, AdjustBy(traverse));
    for (const auto* const id : {L"B", L"C", L"D", L"E", L"X"})
        ExpectAdjusted(stored, {{id, CHOSEN.at(id)}});
}

TEST_F(TraverseJob, MeansAndMisclosureAreThoseOfTheReference)
{
    const auto traverse = Measure(LINE);
    const auto x = ReadStatistics(ReadStations(traverse)[1].targets[1]);
    EXPECT_NEAR(x.mean.hz, MEANS_B_X[0], MGON_10TH / 10);
    EXPECT_NEAR(x.mean.v, MEANS_B_X[1], MGON_10TH / 10);
    EXPECT_NEAR(x.mean.dist, MEANS_B_X[2], MM_10TH);
    EXPECT_NEAR(x.stdDev.hz, MEANS_B_X[3], MGON_10TH / 10);
    EXPECT_NEAR(x.spread.dist, 0.002, 1e-9);
    EXPECT_EQ(GetState(traverse), StateT::ClosedWithAngle);
    ExpectMisclosure(ReadResults(traverse)->misclosure, LINE_MISCLOSURE);
    ExpectMisclosure(AdjustBy(traverse).results[Unadjusted], LINE_MISCLOSURE);
}

TEST_F(TraverseJob, TheStoredAdjustmentIsThatOfTheReferenceAndOpensAgain)
{
    using B = BalanceMethodT;
    const auto traverse = Measure(LINE);
    const std::pair<MethodsT, const PlacesT&> cases[] = {
        {{PositionMethodT::Compass, B::Equal, B::Equal}, LINE_BALANCED_COMPASS_EQUAL},
        {{PositionMethodT::Transit, B::ByLength, B::None}, LINE_TRANSIT_BY_LENGTH}};
    for (const auto& [methods, places] : cases) {
        const auto model = AdjustBy(traverse, methods);
        const auto stored = Store(traverse, model);
        ExpectAdjusted(stored, places);
        const auto opened = LoadAdjustment(stored);
        EXPECT_EQ(opened.methods.position, methods.position);
        EXPECT_EQ(opened.results[Balanced].has_value(), methods.angle == B::Equal);
        ExpectMisclosure(opened.results[Unadjusted], LINE_MISCLOSURE);
        ASSERT_LT(LINE_MISCLOSURE[2], 0);
        EXPECT_EQ(opened.results[Unadjusted]->Get1DAccuracy(),
                  static_cast<long>(LINE_MISCLOSURE[4] / -LINE_MISCLOSURE[2]));
    }
}

TEST_F(TraverseJob, ALoopClosesItsAngleOnTheBacksightOfItsStart)
{
    const auto traverse = Measure(LOOP, L"A");
    EXPECT_FALSE(ReadResults(traverse)->misclosure.angularMisclosure);
    ASSERT_TRUE(OffersInternalReference(traverse));
    UseInternalReference(traverse, true);
    ExpectMisclosure(ReadResults(traverse)->misclosure, LOOP_MISCLOSURE);
    const auto stored =
        Store(traverse, AdjustBy(traverse, {PositionMethodT::Transit, BalanceMethodT::Equal, BalanceMethodT::Equal}));
    ExpectAdjusted(stored, LOOP_BALANCED_TRANSIT_EQUAL);
    EXPECT_TRUE(FindPoint(stored.job, L"R", ODM::CCF_Control).IsNull());
    EXPECT_EQ(LoadAdjustment(stored).end.uniqueId, LoadAdjustment(stored).start.uniqueId);
}

TEST_F(TraverseJob, WithoutAKnownHeightThereIsNoHeightError)
{
    auto known = CHOSEN;
    known[L"E"].height.reset();
    const auto traverse = Measure(LINE, L"E", known);
    EXPECT_FALSE(ReadResults(traverse)->misclosure.heightError);
    const auto stored = Store(traverse, AdjustBy(traverse, {.angle = BalanceMethodT::Equal}));
    auto place = LINE_BALANCED_COMPASS_EQUAL.at(L"C");
    place.height.reset();
    ExpectAdjusted(stored, {{L"C", place}});
    EXPECT_FALSE(LoadAdjustment(stored).results[Adjusted]->heightError);
    EXPECT_THAT(MakeReport(stored), HasSubstr("DeltaHeight=\"-----\""));
}

TEST_F(TraverseJob, SideShotsKeepTheirOffsetsAndGetNoPlaceWithoutADistance)
{
    auto stations = WITHOUT_ERRORS;
    auto& shots = stations[1].sideShots;
    shots = {shots[0], shots[0], shots[0]};
    shots[1].offsetRight = 2;
    shots[2].id = L"MAST";
    shots[2].readings[0].dist = 0;
    const auto traverse = Measure(stations);
    const auto stored = Store(traverse, AdjustBy(traverse));
    const auto first = GetCoord(FindPoint(stored.job, L"S1", ODM::CCF_Adjusted));
    const double aside = std::sqrt(2) * 1.0004; // on the grid
    ExpectAdjusted(stored, {{L"S1_1", {first->north - aside, first->east + aside, 105}}});
    EXPECT_FALSE(FindPoint(stored.job, L"MAST", ODM::CCF_None).IsNull());
    EXPECT_TRUE(FindPoint(stored.job, L"MAST", ODM::CCF_WithCoordinates).IsNull());
    const auto bare = Store(traverse, AdjustBy(traverse), {.m_bStoreSideShots = false});
    EXPECT_TRUE(FindPoint(bare.job, L"S1", ODM::CCF_Any).IsNull());

    // The user has measured it again with the right offset.
    ReadStations(traverse)[1].sideShots[0]->GetTechnicalPoint()->ModifyAveragingStatus(ODM::LEFT_OUT, 0);
    const auto again = Store(traverse, AdjustBy(traverse));
    ExpectAdjusted(again, {{L"S1", {first->north - aside, first->east + aside, 105}}});
}

TEST_F(TraverseJob, CodesAndTheCoordinateSystemGoIntoTheNewJob)
{
    const auto traverse = Measure(LINE);
    ODM::DbTransformationSetC::CreateTransformationSet(traverse.job)->SetName(L"Valley Grid");
    const auto code =
        ABL::DBCommonFunctionsC::GetCode(L"NAIL", ODM::DbCodeDescriptorC::IU_PointCode, true, traverse.job, false);
    auto* const attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(traverse.job);
    attribute->SetCodeDescriptor(code);
    attribute->SetAttrDescrName(L"Metal");
    const std::vector<StringC> values{L"Brass"};
    ABL::CodesStoreC(FindPoint(traverse.job, L"C", ODM::CCF_Measured)).Store(code, &values);
    const auto stored = Store(traverse, AdjustBy(traverse), {.m_bAffixPointIds = true});
    const auto point = FindPoint(stored.job, L"C_ADJ", ODM::CCF_Adjusted);
    EXPECT_EQ(GetCode(point).id, L"NAIL");
    EXPECT_EQ(ABL::CodesStoreC::GetAttributeValues(ABL::CodesStoreC::GetCodeInstance(point)), values);
    EXPECT_EQ(ODM::DbTransformationSetExtentC(stored.job).SetupIterator().GetElement()->GetName(), L"Valley Grid");
}

TEST_F(TraverseJob, EditedHeightsGiveTheJobThatWasMeasuredRight)
{
    auto wrong = LINE;
    wrong[0].instrumentHeight += 0.25F;
    wrong[1].instrumentHeight -= 0.5F;
    wrong[2].targets[1].reflectorHeight = 0;
    const auto edited = Measure(wrong);
    ApplyInstrumentHeight(edited, 0, LINE[0].instrumentHeight);
    ApplyInstrumentHeight(edited, 1, LINE[1].instrumentHeight);
    ApplyReflectorHeight(edited, 2, ReadStations(edited)[2].targets[0], LINE[2].targets[1].reflectorHeight);
    ExpectSameJob(edited, Measure(LINE));
}

// A job that was measured with something wrong, and corrected afterwards
struct CorrectionT {
    const char* name;
    std::function<void(TestTraverseC&)> measure;
};

// The points of the stations, the misclosures and the adjusted job: all that a surveyor takes from a traverse
TEST_F(TraverseJob, ACorrectedTraverseIsTheOneThatWasMeasuredRight)
{
    const auto measure = [](TestTraverseC& builder, const std::vector<SightsT>& stations) {
        builder.Measure(stations, L"A", L"E");
    };
    const CorrectionT corrections[] = {
        {"right", [&](auto& builder) { measure(builder, LINE); }},
        {"instrument height",
         [&](auto& builder) {
             auto wrong = LINE;
             wrong[1].instrumentHeight += 1;
             measure(builder, wrong);
             ApplyInstrumentHeight(builder.m_oTraverse, 1, LINE[1].instrumentHeight);
         }},
        {"reflector height",
         [&](auto& builder) {
             auto wrong = LINE;
             wrong[0].targets[1].reflectorHeight += 1;
             measure(builder, wrong);
             ApplyReflectorHeight(builder.m_oTraverse, 0, ReadStations(builder.m_oTraverse)[0].targets[0],
                                  LINE[0].targets[1].reflectorHeight);
         }},
        {"backsight",
         [&](auto& builder) {
             const auto backsight = FindPoint(builder.m_oTraverse.job, L"R", ODM::CCF_Control);
             const auto right = backsight->GetPosition();
             auto wrong = right;
             wrong.GetCoords().SetOrd1(right.GetCoords().GetOrd1() + 0.5);
             backsight->SetPosition(wrong);
             measure(builder, LINE);
             backsight->SetPosition(right);
             EXPECT_GT(std::abs(CalcStartTurn(builder.m_oTraverse)), MGON_10TH);
             ApplyStartTurn(builder.m_oTraverse);
             EXPECT_NEAR(CalcStartTurn(builder.m_oTraverse), 0, 1e-12);
         }},
        {"station measured again", [&](auto& builder) {
             auto wrong = LINE[1];
             wrong.instrumentHeight += 1;
             wrong.targets[1].readings[0].hz += 0.1;
             measure(builder, {LINE[0], wrong});
             builder.DeleteLast();
             measure(builder, {LINE.begin() + 1, LINE.end()});
         }}};
    std::optional<TraverseT> right;
    for (const auto& [name, work] : corrections) {
        SCOPED_TRACE(name);
        TestTraverseC builder(NewJob());
        for (const auto* const id : {L"R", L"A", L"E", L"F"})
            builder.AddControl(id, CHOSEN.at(id));
        work(builder);
        const auto& corrected = builder.m_oTraverse;
        if (!right)
            right = corrected;
        const auto stations = ReadStations(corrected), expected = ReadStations(*right);
        ASSERT_EQ(stations.size(), expected.size());
        for (std::size_t i = 0; i < stations.size(); ++i) {
            ExpectAt(GetCoord(stations[i].GetPoint()), *GetCoord(expected[i].GetPoint()));
            for (std::size_t k = 0; k < stations[i].targets.size(); ++k) {
                if (const auto place = GetCoord(expected[i].targets[k]->GetTechnicalPoint()))
                    ExpectAt(GetCoord(stations[i].targets[k]->GetTechnicalPoint()), *place);
            }
            for (std::size_t k = 0; k < stations[i].sideShots.size(); ++k)
                ExpectAt(GetCoord(stations[i].sideShots[k]->GetTechnicalPoint()),
                         *GetCoord(expected[i].sideShots[k]->GetTechnicalPoint()));
        }
        ExpectMisclosure(ReadResults(corrected)->misclosure, LINE_MISCLOSURE);
        ExpectAdjusted(Store(corrected, AdjustBy(corrected, {PositionMethodT::Compass, BalanceMethodT::Equal,
                                                             BalanceMethodT::Equal})),
                       LINE_BALANCED_COMPASS_EQUAL);
    }
}

// Its screen, the record that the log file is written from, and the adjustment
TEST_F(TraverseJob, TheMisclosureIsThatOfThePointsAsTheyAre)
{
    const auto traverse = Measure(LINE);
    const auto correct = [&](const StringC& id, double north, double east) {
        const auto point = FindPoint(traverse.job, id, ODM::CCF_Control);
        auto position = point->GetPosition();
        position.SetCoords({position.GetNorth() + north, position.GetEast() + east, position.GetHeight()});
        point->SetPosition(position);
    };
    const auto getDirection = [](const PointCoordC& from, const PointCoordC& to) {
        return std::atan2(to.east - from.east, to.north - from.north);
    };
    correct(L"E", 2, -3);
    const auto &e = CHOSEN.at(L"E"), &f = CHOSEN.at(L"F");
    const double turn = getDirection({e.north + 2, e.east - 3}, f) - getDirection(e, f);
    const double expected[] = {LINE_MISCLOSURE[0] - 2, LINE_MISCLOSURE[1] + 3, LINE_MISCLOSURE[2],
                               LINE_MISCLOSURE[3] - turn, LINE_MISCLOSURE[4]};
    ExpectMisclosure(ReadResults(traverse)->misclosure, expected);
    ExpectMisclosure(AdjustBy(traverse).results[Unadjusted], expected);
    RefreshStoredResults(traverse);
    const SettingsRecordC settings(traverse.record);
    ExpectMisclosure(ReadMisclosure(settings, settings.Measured), expected);

    FindPoint(traverse.job, L"E", ODM::CCF_Control)->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
    ExpectMisclosure(ReadResults(traverse)->misclosure, expected);
}

// A third set is off by 0.1 gon at two stations; the later ones turn with each edit.
TEST_F(TraverseJob, SetsSwitchedOffOneAfterTheOtherGiveTheJobWithoutThem)
{
    const auto withThirdSet = [](double error) {
        auto stations = WITHOUT_ERRORS;
        for (auto& station : std::span(stations).first(2)) {
            for (auto& target : station.targets)
                target.readings.insert(target.readings.end(), {target.readings[0], target.readings[1]});
            for (auto& reading : std::span(station.targets[1].readings).last(2))
                reading.hz += error;
        }
        return stations;
    };
    const auto edited = Measure(withThirdSet(1000 * MGON_10TH));
    for (const std::size_t index : {0, 1}) {
        const auto target = ReadStations(edited)[index].targets[0];
        auto sets = ReadSets(edited, target);
        sets.back().isUsed = false;
        ApplySetSelection(edited, index, target, sets);
        EXPECT_EQ(PointRecordC(target).NumberOfSets.Get(), 3);
    }
    const auto right = Measure(withThirdSet(0));
    ExpectSameJob(edited, right, ODM::CCF_StationReference);
    for (const auto* const id : {L"S1", L"S2"})
        ExpectAt(GetCoord(FindPoint(edited.job, id, ODM::CCF_Any)), *GetCoord(FindPoint(right.job, id, ODM::CCF_Any)));
    ExpectAdjusted(Store(edited, AdjustBy(edited)), {{L"D", CHOSEN.at(L"D")}});
}

TEST_F(TraverseJob, DeletingStationsTakesTheAngleAndThenTheClosingBack)
{
    const auto traverse = Measure(LINE);
    DeleteLastStation(traverse);
    EXPECT_EQ(GetState(traverse), StateT::Closed);
    EXPECT_FALSE(ReadResults(traverse)->misclosure.angularMisclosure);
    DeleteLastStation(traverse);
    EXPECT_FALSE(ReadResults(traverse));
    EXPECT_FALSE(SettingsRecordC(traverse.record).Measured.LengthOfError.Exists());
    const auto stations = ReadStations(traverse);
    ASSERT_EQ(stations.size(), 3U);
    EXPECT_TRUE(stations.back().sideShots.empty());
    const auto isNextSetup = [&](auto& at) {
        return SetRecordC(ReadSets(traverse, at.targets[0])[0].face2).NextSetup.Get();
    };
    EXPECT_TRUE(isNextSetup(stations[1]));
    EXPECT_FALSE(isNextSetup(stations[2]));
    EXPECT_THAT(FaultOf([&] { ReadLegs(traverse); }), HasSubstr(L"no closing point"));
}

TEST_F(TraverseJob, WhatHasBeenDeletedStopsAdjustmentAndEdits)
{
    using FindT = PointRefT (*)(const TraverseT&, const StationsT&);
    const std::pair<FindT, StringC> cases[] = {
        {[](auto&, auto& at) { return at[2].GetPoint(); }, L"point C"},
        {[](auto&, auto& at) { return at[2].targets[0]->GetTechnicalPoint(); }, L"point D"},
        {[](auto& traverse, auto&) { return FindPoint(traverse.job, L"E", ODM::CCF_Control); }, L"point E"},
        {[](auto& traverse, auto& at) { return ReadSets(traverse, at[1].targets[0])[1].face2->GetResultTechPoint(); },
         L"measurement to C"}};
    for (const auto& [find, message] : cases) {
        const auto traverse = Measure(LINE);
        find(traverse, ReadStations(traverse))->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
        EXPECT_THAT(FaultOf([&] { ReadLegs(traverse); }), HasSubstr(message));
        EXPECT_THAT(FaultOf([&] { ApplyInstrumentHeight(traverse, 0, 2); }), HasSubstr(message));
    }
}

TEST_F(TraverseJob, TheReportIsWellFormedAndHasTheAdjustedValues)
{
    GUI::ConfigC::Instance()->SetUnitAngle(GUI::UnitAngleC::DegMinSec);
    const auto traverse = Measure(LINE);
    const auto stored = Store(traverse, AdjustBy(traverse, {.angle = BalanceMethodT::Equal}));
    m_oTransaction.Commit(); // names are read as the job keeps them
    m_oTransaction.Begin();
    const auto report = MakeReport(stored);
    GUI::ConfigC::Instance()->SetUnitAngle(GUI::UnitAngleC::Gon);
    const auto file = m_oFolder / "report.xml";
    std::ofstream(file, std::ios::binary) << report;
    const auto query = [&](const std::string& path) {
        const auto command = "xmllint --xpath 'string(" + path + ")' " + file.string();
        const std::unique_ptr<FILE, int (*)(FILE*)> output(popen(command.c_str(), "r"), pclose);
        char line[200] = "";
        return std::fgets(line, sizeof line, output.get()) ? std::string(line, std::strcspn(line, "\n")) : "nothing";
    };
    EXPECT_EQ(query("//Traverse/@Description"), "Lot <7> & \"Kräh\", Łan");
    EXPECT_EQ(query("//Adjustment/@StartAzimuth"), "333°26'06\"");
    EXPECT_EQ(query("//Adjusted/Setups/Station[3]/Backsight/@PointID"), "B");
    EXPECT_EQ(query("count(//Balanced/Setups/Station)"), "5");
    EXPECT_NEAR(std::stod(query("//Unadjusted/@DeltaEast")), LINE_MISCLOSURE[1], 0.0005);
    const auto& places = LINE_BALANCED_COMPASS_EQUAL;
    EXPECT_NEAR(std::stod(query("//Adjusted/Setups/Station[3]/@North")), places.at(L"C").north, 0.0005);
    EXPECT_NEAR(std::stod(query("//Adjusted/Setups/Station[2]/Targets/Survey/@Height")), *places.at(L"S1").height,
                0.0005);

    // Without a balance of the angles that pass has the heights only.
    std::ofstream(file, std::ios::binary) << MakeReport(Store(traverse, AdjustBy(traverse)));
    EXPECT_EQ(query("//Balanced/Setups/Station[3]/@North"), "-----");
    EXPECT_NEAR(std::stod(query("//Balanced/Setups/Station[3]/@Height")), *CHOSEN.at(L"C").height, 0.05);
}
} // namespace
