#include "Common/StationBase/MeasCtrl/QZFOutput.h"

#include "Common/StationBase/Config/ConfigOutput.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Common/StationBase/Test/TestStation.h"
#include "NimboCore/Wpi/Config.h"
#include "NimboCore/Wpi/MeasData.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Config.h"
#include "Unitswap/Unit.h"

#include <numbers>

namespace {
using GUI::ConfigC;
using MeasT = SDI::WMXMeasDataC;

class SerialRecords : public TestStationC {
protected:
    void SetUp() override
    {
        SwitchOn();
        m_poModel = new WBL::SurveyModelC;
        m_poModel->SetPointId(L"A1");
        WPI::MeasDataC meas;
        meas.SetHorizontalAngle(std::numbers::pi / 4);
        meas.SetVerticalAngle(std::numbers::pi / 2);
        meas.SetSlopeDistance(12.3456);
        meas.SetReflectorConstant(-0.0344F);
        meas.SetReflectorHeight(1.5F);
        meas.ModifyMeasurementStatus(MeasT::MS_Compensator, 0);
        meas.SetTimeStamp(Unit::GetMjd(2026, 3, 14, 15, 4, 5.25));
        m_poModel->SetMeas(meas);
        m_poModel->SetPosition({SDI::CrsC(3, 1, 2), {4800000.25, -1234.5678, 450.5}});
        WPI::CorrectionC correction;
        correction.SetAtmosphericPPM(12.7F);
        correction.SetHeightReductionPPM(-3);
        m_poModel->SetCorrection(correction);
    }

    std::string Line(long format)
    {
        std::string line;
        On([&] {
            WBL::ConfigQZFOutputModelC settings;
            settings.SetPort(1);
            settings.SetQZFFormat(NCF::QZFOutputConfigItemC::QzfFormatT(format));
            EXPECT_TRUE(settings.SaveData());
            WBL::QZFOutputC output;
            EXPECT_TRUE(output.GetQZFLine(m_poModel.Get(), line));
        });
        return line;
    }

    UTL::RefPtrC<WBL::SurveyModelC> m_poModel;
};

TEST_F(SerialRecords, AreWrittenInEightFormats)
{
    const char* const lines[] = {
        "110001+000000A1 21.332+05000000 22.332+10000000 31..00+00012346 51....+0009-034 81..00-01234568 "
        "82..00+00000250 83..00+00450500 87..10+00001500 \r\n",
        "*110002+00000000000000A1 21.332+0000000005000000 22.332+0000000010000000 31..00+0000000000012346 "
        "51....+000000000009-034 87..10+0000000000001500 \r\n",
        "*110003+00000000000000A1 81..00-0000000001234568 82..00+0000004800000250 83..00+0000000000450500 "
        "87..10+0000000000001500 \r\n",
        "A1,4800000.250,-1234.568,450.500,14.03.2026,15:04:05.250\r\n",
        "A1,-1234.568,4800000.250,450.500,14.03.2026,15:04:05.250\r\n",
        "$GPGGA,150405.250000,4800000.2500,N,-1234.5678,E,1,05,1.0,450.5000,M,0.0,M,0.0,0001*99\r\n",
        "110007+000000A1 21.332+05000000 22.332+10000000 31..00+00012346 51....+0009-034 \r\n",
        "*110008+00000000000000A1 21.332+0000000005000000 22.332+0000000010000000 31..00+0000000000012346 "
        "51....+000000000009-034 \r\n"};
    for (long format = 0; format < 8; ++format)
        EXPECT_EQ(Line(format), lines[format]) << format;
}

TEST_F(SerialRecords, KeepTheEndOfLongIdsAndCountAnewAfterChangedSettings)
{
    m_poModel->SetPointId(L"ABCDEFGHIJ");
    EXPECT_EQ(Line(6).substr(0, 16), "110001+CDEFGHIJ ");
    std::unique_ptr<WBL::QZFOutputC> output;
    std::string line;
    On([&] { output = std::make_unique<WBL::QZFOutputC>(); });
    On([&] { output->GetQZFLine(m_poModel.Get(), line); });
    EXPECT_EQ(line.substr(0, 6), "110002");
    On([] {
        WBL::ConfigQZFOutputModelC settings;
        settings.SetPort(1);
        settings.SaveData();
    });
    On([&] { output->GetQZFLine(m_poModel.Get(), line); });
    EXPECT_EQ(line.substr(0, 6), "110001");
    On([&] { output.reset(); });
}
} // namespace
