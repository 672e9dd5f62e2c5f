#include "Common/StationBase/MeasCtrl/Functions.h"

#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {
constexpr double PI = std::numbers::pi;
using MeasT = SDI::WMXMeasDataC;

TEST(SensorErrors, HaveModuleAndNumberOfTheRemoteCommands)
{
    struct CaseT {
        RetCodeT code;
        const wchar_t* module;
        unsigned long number;
        bool isError;
    };
    const CaseT cases[] = {{0x25E0000C, L"AUT", 8716, false},
                           {0x25A00007, L"EDM", 775, false},
                           {0x26100005, L"NMN", 5, false},
                           {0x02000002, L"General", 2, false},
                           {static_cast<RetCodeT>(0xA5800003), L"ANG", 259, true}};
    for (const auto& c : cases) {
        StringC module;
        unsigned long number = 0;
        bool isError = false;
        WBL::ConvertSensorError(c.code, module, number, isError);
        EXPECT_EQ(module, c.module);
        EXPECT_EQ(number, c.number);
        EXPECT_EQ(isError, c.isError);
    }
}

TEST(Faces, AreTurnedIntoEachOther)
{
    double hz = 0.5, v = 1.2;
    WBL::MeasurementC::Conv2Face(MeasT::FK_Face1, hz, v);
    EXPECT_EQ(hz, 0.5);
    WBL::MeasurementC::Conv2Face(MeasT::FK_Face2, hz, v);
    EXPECT_DOUBLE_EQ(hz, 0.5 + PI);
    EXPECT_DOUBLE_EQ(v, 2 * PI - 1.2);
    WBL::MeasurementC::Conv2Face(MeasT::FK_Face1, hz, v);
    EXPECT_DOUBLE_EQ(hz, 0.5);
    EXPECT_DOUBLE_EQ(v, 1.2);
    EXPECT_DOUBLE_EQ(WBL::ConvertVAngle2Face1(PI), PI);
    EXPECT_DOUBLE_EQ(WBL::ConvertVAngle2Face1(PI + 0.1), PI - 0.1);
}
} // namespace
