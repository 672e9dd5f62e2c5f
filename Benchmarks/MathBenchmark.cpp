// Conversions between geographic and local grid coordinates, and the calculations that run with every measurement.
#include "Numerix/FreeStation.h"
#include "Numerix/Inverse.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXCorrectionData.h"
#include "Obsrecords/WMXMeasData.h"
#include "Obsrecords/WMXSetupData.h"
#include "Unitswap/Converter.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>

using SDI::PositionC;

namespace {
constexpr double DEG = std::numbers::pi / 180;

std::string WriteGeoid()
{
    const std::string path = (std::filesystem::temp_directory_path() / "MathBenchmarkGeoid.txt").string();
    std::ofstream file(path);
    file << "grid 1\nellipsoid WGS 1984;6378137;0.00335281066474748\nvalues 1\norigin 45 5\nstep 0.02 0.02\n"
            "size 500 500\n";
    for (int i = 0; i < 500 * 500; ++i)
        file << 47 + i % 500 * 0.002 << '\n';
    return path;
}

// Seven parameters to the Bessel ellipsoid and a Gauss-Krüger zone; 1 with geoid model.
void Activate(bool withGeoid)
{
    const CVT::EllipsoidC bessel(L"Bessel", 6377397.155, 1 / 299.1528128);
    CVT::TransverseMercatorPrjParamC zone;
    zone.SetLambda0(9 * DEG);
    zone.SetFalseE(3500000);
    const CVT::ProjectionC projection(L"", zone);
    CVT::Helmert3dTrfParamC helmert;
    helmert.SetShiftDX(-598.1);
    helmert.SetShiftDY(-73.7);
    helmert.SetShiftDZ(-418.2);
    helmert.SetRotZ(-1.2e-5);
    helmert.SetScale(0.9999933);
    const CVT::TransformationC datum(L"", helmert, {});
    CVT::TransformationSetC set;
    set.SetKind(CVT::TransformationSetC::TSK_CLASSIC_3D);
    set.SetReferenceEllipsoid(&bessel);
    set.SetProjection(&projection);
    set.SetDatumTransformation(&datum);
    if (withGeoid) {
        const CVT::GeoidModelC geoid(L"", WriteGeoid(), 2, 0);
        set.SetGeoidModel(&geoid);
    }
    CVT::SetActiveTransformationSet(std::make_shared<CVT::TransformationSetC>(set));
}

const PositionC WGS84(SDI::WGS84_GEODETIC, {47 * DEG, 10 * DEG, 500});
const PositionC GRID(SDI::LOCAL_GRID_ELLIPSOIDAL, {5207000, 3576000, 500});

void GeographicToGrid(benchmark::State& state)
{
    Activate(state.range(0) != 0);
    const CVT::ActiveCoordSysC system;
    PositionC from = WGS84, to;
    for (auto _ : state) {
        from.GetCoords().SetOrd2(from.GetEast() + 1e-10);
        system.Convert2LocalGridPosition(from, to);
        benchmark::DoNotOptimize(to);
    }
}
BENCHMARK(GeographicToGrid)->ArgName("geoid")->Arg(0)->Arg(1);

void GridToGeographic(benchmark::State& state)
{
    Activate(false);
    const CVT::ActiveCoordSysC system;
    PositionC from = GRID, to;
    for (auto _ : state) {
        from.GetCoords().SetOrd2(from.GetEast() + 0.001);
        system.Convert2WGS84EllipsoidalPosition(from, to);
        benchmark::DoNotOptimize(to);
    }
}
BENCHMARK(GridToGeographic);

void ActiveCoordSystem(benchmark::State& state)
{
    Activate(true);
    for (auto _ : state) {
        const CVT::ActiveCoordSysC system;
        benchmark::DoNotOptimize(system.GetKind());
    }
}
BENCHMARK(ActiveCoordSystem);

void TenThousandPoints(benchmark::State& state)
{
    Activate(true);
    PositionC from = WGS84, to;
    for (auto _ : state)
        for (int i = 0; i < 10'000; ++i) {
            from.GetCoords().SetOrd2((8 + i * 1e-4) * DEG);
            CVT::ActiveCoordSysC().Convert2LocalGridPosition(from, to);
            benchmark::DoNotOptimize(to);
        }
}
BENCHMARK(TenThousandPoints)->Unit(benchmark::kMillisecond);

void Inverse(benchmark::State& state)
{
    Activate(false);
    const auto kind = static_cast<MAT::DistanceKindT>(state.range(0));
    PositionC to = GRID;
    double azimuth = 0, zenith = 0, slope = 0, distance = 0, height = 0;
    for (auto _ : state) {
        to.GetCoords().SetOrd1(to.GetNorth() + 0.001);
        benchmark::DoNotOptimize(MAT::Inverse(azimuth, zenith, slope, distance, height, GRID, to, kind));
    }
}
BENCHMARK(Inverse)->ArgName("kind")->Arg(MAT::DK_GRID)->Arg(MAT::DK_GROUND);

void FreeStationOfTenTargets(benchmark::State& state)
{
    std::vector<MAT::MeasuredTargetT> targets(10);
    for (int i = 0; i < 10; ++i) {
        const double azimuth = 0.6 * i, distance = 100 + 7 * i;
        auto& [meas, known] = targets[i];
        known = {SDI::LOCAL_GRID, {1000 + distance * std::cos(azimuth), distance * std::sin(azimuth), 0}};
        meas.SetHorizontalAngle(azimuth + 1e-5 * (i % 3));
        meas.SetHorizontalDistance(distance + 0.002 * (i % 4));
        meas.ModifyMeasurementStatus(9, 0);
    }
    MAT::FreeStationT start;
    start.position = {SDI::LOCAL_GRID, {}};
    std::vector<MAT::FreeStationT> found;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            MAT::CalcFreeStation(found, targets, start, {.weighting = static_cast<int>(state.range(0))}));
}
BENCHMARK(FreeStationOfTenTargets)->ArgName("robust")->Arg(0)->Arg(1);
} // namespace
