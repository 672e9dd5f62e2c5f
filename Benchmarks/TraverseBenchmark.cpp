// A traverse of 100 stations with 2,000 side shots in a job of 10,000 points. TMPDIR chooses the disk that counts.
#include "Applications/WMX/Traverse/AdjustJob.h"
#include "Applications/WMX/Traverse/Test/TestTraverse.h"
#include "Applications/WMX/Traverse/UpdateProcessor.h"
#include "Jobstore/DbTransaction.h"

#include <benchmark/benchmark.h>

namespace {
using namespace TRA;

constexpr int STATIONS = 100;
constexpr int SIDE_SHOTS = 20;
constexpr int OTHER_POINTS = 7'300;
constexpr double PI = std::numbers::pi;

template <class F>
auto InTransaction(bool writes, const F& work)
{
    ODM::DbTransactionC transaction;
    transaction.Begin(writes, !writes);
    auto result = work();
    if (writes)
        transaction.Commit();
    return result;
}

// Due north in legs of 100 m, from S0 to S100
std::vector<SightsT> MakeSights()
{
    const auto id = [](int station) { return L"S" + std::to_wstring(station); };
    const auto bothFaces = [](double hz) { return std::vector<PolarT>{{hz, PI / 2, 100}, {hz + PI, 3 * PI / 2, 100}}; };
    std::vector<SightsT> stations;
    for (int i = 0; i < STATIONS; ++i) {
        auto& station = stations.emplace_back(
            SightsT{1.5F, {{id(i - 1), 1.5F, bothFaces(0)}, {id(i + 1), 1.5F, bothFaces(PI + 1e-6)}}});
        for (int shot = 0; shot < SIDE_SHOTS; ++shot)
            station.sideShots.push_back({id(i) + L"-" + std::to_wstring(shot), 2, {{0.3 * shot, 1.5, 10.0 + shot}}});
    }
    return stations;
}

class SiteC : public TestJobsC {
public:
    SiteC()
    {
        auto& job = NewJob();
        m_oTraverse = InTransaction(true, [&] {
            TestTraverseC builder(job);
            for (int i = 0; i < OTHER_POINTS; ++i)
                builder.AddControl(L"P" + std::to_wstring(i), {1.0 * i, 500, 100});
            for (const int i : {-1, 0, STATIONS})
                builder.AddControl(L"S" + std::to_wstring(i), {100.04 * i, 0, 100});
            builder.Measure(MakeSights(), L"S0", L"S" + std::to_wstring(STATIONS));
            return builder.m_oTraverse;
        });
    }

    AdjustModelC Adjust() const
    {
        auto model = InTransaction(false, [this] { return ReadLegs(m_oTraverse); });
        model.methods = {PositionMethodT::Compass, BalanceMethodT::ByLength, BalanceMethodT::None};
        if (TRA::Adjust(model) != ADJ_ERR_NONE || model.legs.size() < STATIONS * (SIDE_SHOTS + 1))
            throw std::runtime_error("The traverse is not adjusted");
        return model;
    }

    TraverseT m_oTraverse;
};

// Under 1 s
void AdjustTraverse(benchmark::State& state)
{
    const SiteC site;
    for (auto _ : state)
        benchmark::DoNotOptimize(site.Adjust());
}

// Under 5 s
void StoreAdjustedJob(benchmark::State& state)
{
    SiteC site;
    const auto model = site.Adjust();
    for (auto _ : state) {
        auto& job = site.NewJob();
        InTransaction(true, [&] { return StoreAdjustment(site.m_oTraverse, model, {}, &job, [](double) {}); });
    }
}

// Under 5 s
void CarryEditToTheEnd(benchmark::State& state)
{
    const SiteC site;
    float height = 1.5F;
    for (auto _ : state) {
        InTransaction(true, [&] {
            ApplyInstrumentHeight(site.m_oTraverse, 0, height += 0.01F);
            return true;
        });
    }
}

BENCHMARK(AdjustTraverse)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(StoreAdjustedJob)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(CarryEditToTheEnd)->Iterations(3)->Unit(benchmark::kMillisecond);
} // namespace
