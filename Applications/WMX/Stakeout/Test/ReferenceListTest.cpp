#include "Appframe/Test/Histories.h"
#include "Applications/WMX/Stakeout/ManageReference.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbFeature.h"
#include "Screenkit/Application.h"
#include "Screenkit/Lines.h"
#include "Shapecalc/CircularArc.h"

namespace {
using namespace GUI;
using namespace STO;

// A, B and C lie on a circle of 50 m about (50, 0).
class ReferenceList : public TestMeasuringC {
protected:
    void Open(ManageKindT kind, const StringC& title)
    {
        AddPoint(L"A", 0, 0, 10);
        AddPoint(L"B", 20, 40, 11);
        AddPoint(L"C", 80, 40, 13);
        Do([=, this] {
            auto screen = std::make_unique<ControllerC>();
            auto line = std::make_unique<ManageReferenceCtrlC>(kind, ABL::AppSystemInfoC::GetMeasJobDatabase(false));
            m_poLine = line.get();
            screen->SetTitleStr(L"Caller");
            AddLine(*screen->AddDialog(0, std::make_unique<StandardDialogC>(), true), std::move(line), 1);
            AppMgntC::ShowController(std::move(screen));
        });
        Press({KEY_ENTER}, title);
    }

    // The focus is on the method then.
    static void New(const StringC& name)
    {
        Press({KEY_F2}, L"Method");
        Enter(name);
        Press({KEY_DOWN});
    }

    static void EnterBelow(std::initializer_list<const wchar_t*> texts)
    {
        for (const wchar_t* const text : texts) {
            Press({KEY_DOWN});
            Enter(text);
        }
    }

    template <class RecordT>
    std::pair<ReferencePtrT, ODM::DbGenericResultC> Read(const StringC& name)
    {
        return Do([&] {
            EXPECT_TRUE(m_poLine->SelectedPoint(name));
            const auto element =
                ReadReference(m_poLine->GetSelectedPoint(), ABL::AppSystemInfoC::GetMeasJobDatabase(false))->element;
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            return std::pair(element, *m_poLine->GetSelectedPoint()->PeekGenericResult(RecordT::NAME));
        });
    }

    static void ExpectAt(const GMP::VertexC& point, double east, double north)
    {
        EXPECT_NEAR(point.GetX(), east, 0.0001);
        EXPECT_NEAR(point.GetY(), north, 0.0001);
    }

    ManageReferenceCtrlC* m_poLine = nullptr;
};

TEST_F(ReferenceList, MakesLinesInThreeWaysAndDeletesThem)
{
    using RecordT = ManageReferenceLinesAccessorC;
    Open(ManageKindT::Line, L"Reference Lines");
    New(L"L1");
    Press({KEY_F1}, L"must not be the same");
    Press({KEY_F4}, L"Method");
    Press({KEY_DOWN, KEY_RIGHT, KEY_DOWN, KEY_RIGHT, KEY_RIGHT}, L"60.000");
    HostC::SaveScreenshot("references-new-line.png");
    Press({KEY_F1}, L"Reference Lines");

    New(L"L2");
    Press({KEY_RIGHT, KEY_DOWN}, L"Grade");
    EnterBelow({L"350", L"14.142136"});
    Press({KEY_F1}, L"Reference Lines");

    New(L"L2");
    Press({KEY_LEFT, KEY_DOWN}, L"ΔHeight");
    EnterBelow({L"200", L"25", L"2"});
    Press({KEY_F1}, L"exist");
    Press({KEY_F4}, L"Method");
    Enter(L"L3");
    Press({KEY_F1}, L"Reference Lines");
    HostC::SaveScreenshot("references-list.png");
    Press({KEY_F6});
    HostC::SaveScreenshot("references-map.png");
    Press({KEY_F1}, L"Caller");

    auto [line, stored] = Read<RecordT>(L"L1");
    const RecordT record(&stored);
    ExpectAt(line->GetFromPoint(), 20, 40);
    EXPECT_EQ(record.Method.Get(), 1);
    EXPECT_NEAR(record.Azimuth / GON, 100, 0.0001);
    EXPECT_NEAR(record.DHeight, 2, 0.0001);
    ExpectAt(Read<RecordT>(L"L2").first->GetToPoint(), -10, 10);
    line = Read<RecordT>(L"L3").first;
    ExpectAt(line->GetToPoint(), 0, -25);
    EXPECT_NEAR(line->GetToPoint().GetZ(), 12, 0.0001);

    Press({KEY_ENTER}, L"Reference Lines");
    Press({KEY_F4}, L"L3?");
    Press({KEY_F6}, L"Reference Lines");
    Press({KEY_F1}, L"Caller");
    EXPECT_FALSE(Do([this] { return m_poLine->SelectedPoint(L"L3"); }));
}

TEST_F(ReferenceList, MakesArcsThatTurnTheWayTheyAreTold)
{
    Open(ManageKindT::Arc, L"Reference Arcs");
    New(L"Left");
    Press({KEY_DOWN, KEY_RIGHT, KEY_DOWN, KEY_RIGHT, KEY_RIGHT});
    EnterBelow({L"29"});
    Press({KEY_F1}, L"30.000 m.");
    Press({KEY_F4}, L"Method");
    Enter(L"-50");
    Press({KEY_F1}, L"Reference Arcs");

    New(L"Through");
    Press({KEY_RIGHT, KEY_DOWN, KEY_DOWN, KEY_RIGHT, KEY_DOWN, KEY_RIGHT, KEY_RIGHT}, L"110.715");
    HostC::SaveScreenshot("references-new-arc.png");
    Press({KEY_F6});
    HostC::SaveScreenshot("references-new-arc-map.png");
    Press({KEY_F1}, L"Reference Arcs");
    Press({KEY_F1}, L"Caller");

    const auto left = Read<ManageReferenceArcsAccessorC>(L"Left").first.Cast<GMP::CircularArcC>();
    ExpectAt(left->GetCenterPoint(), 50, 80);
    auto [through, record] = Read<ManageReferenceArcsAccessorC>(L"Through");
    ExpectAt(through.Cast<GMP::CircularArcC>()->GetCenterPoint(), 50, 0);
    EXPECT_EQ(ManageReferenceArcsAccessorC(&record).SecondPtX.Get(), 20);
}

// Beside a point that was typed, so that one measured by GNSS must come into the grid
TEST_F(ReferenceList, ALineFollowsItsEndsThroughTheirHistories)
{
    const auto toEnd = [](const ReferencePtrT& line) {
        return line ? Histories::ToPlace(line->GetToPoint().GetX(), line->GetToPoint().GetY()) : std::nullopt;
    };
    const auto define = [](const auto& measured) {
        Histories::Type(L"A", {0, 0});
        return ReferenceDefinitionT{.startPt = ABL::DBCommonFunctionsC::GetMain(L"A", Histories::Job()),
                                    .endPt = measured};
    };
    Do([&] {
        SCOPED_TRACE("a new line");
        Histories::TestAll([&](const auto& measured) -> Histories::SeeT {
            return [=, line = define(measured)] { return toEnd(CreateReference(line).element); };
        });
    });
    Do([&] {
        SCOPED_TRACE("a line of the job");
        Histories::TestAll([&](const auto& measured) -> Histories::SeeT {
            const auto line = define(measured);
            const auto feature = StoreReference(*Histories::Job(), L"L1", line, *CreateReference(line).element);
            return [=] {
                const auto kept = ReadReference(feature, Histories::Job());
                return kept->missingPoint.empty() ? toEnd(kept->element) : std::nullopt;
            };
        });
    });
}

// Without a geoid model nobody knows how far the ellipsoid lies from the height of A.
TEST_F(ReferenceList, ALineToAGnssPointHasNoHeightThatCannotBeCompared)
{
    Do([] {
        Histories::UseNewJob(ABL::JobHelperC::JUT_MeasJob, ODM::DbJobC::AV_Average);
        Histories::Type(L"A", {0, 0});
        Histories::MeasureByGnss(L"G", {0, 20});
        const auto point = [](const wchar_t* id) { return ABL::DBCommonFunctionsC::GetMain(id, Histories::Job()); };
        const auto line = CreateReference({.startPt = point(L"A"), .endPt = point(L"G")}).element;
        ASSERT_TRUE(line);
        EXPECT_NEAR(line->GetLength(), 20, 0.001);
        EXPECT_EQ(line->GetFromPoint().GetZ(), Histories::HEIGHT);
        EXPECT_TRUE(std::isnan(line->GetToPoint().GetZ()));
        CVT::SetActiveTransformationSet({});
    });
}
} // namespace
