// The start of benchmarks with screens: no display, and settings and jobs in a temporary folder instead of the user's.
#include <QGuiApplication>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

int main(int iArguments, char* aszArguments[])
{
    const QTemporaryDir oFolder;
    qputenv("XDG_DATA_HOME", oFolder.path().toUtf8());
    qputenv("XDG_CONFIG_HOME", oFolder.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication oApplication(iArguments, aszArguments);
    benchmark::Initialize(&iArguments, aszArguments);
    benchmark::RunSpecifiedBenchmarks();
}
