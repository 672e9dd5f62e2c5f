#include "Jobstore/Test/Fixture.h"

namespace ODM {
using RecordTest = JobTest;

TEST_F(RecordTest, PointsKeepAllTheirValues)
{
    SDI::PositionC position(SDI::LOCAL_GRID, {5000.1234, 1000.5, std::nan("")});
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    position.SetCoordinateSubClass(SDI::PositionC::CSC_PositionOnly);
    position.SetCoordinateSourcePos(SDI::PositionC::CS_Survey);
    position.SetInstrumentGroup(SDI::PositionC::IG_TotalStation);
    position.SetQuality({7, {1, 0.5F, 0, 2, 0.25F, 3}, 0.01F});
    position.SetUndulationMemento({47.5F, 1L, 1L});
    SDI::GPSMeasDataC gps;
    gps.SetTime(SDI::GPSTimeC(1234567890123));
    gps.SetReferenceStationId(17);

    DbTransactionC transaction;
    transaction.Begin();
    DbTechnicalPointC* point = AddPoint(m_oJob, L"Mole 7 \u00e4\u4e16");
    point->SetPosition(position);
    point->SetTimeStamp(60000.25);
    point->SetGPSMeasData(gps);
    point->ModifyStatus(32, 0);
    const DbTechnicalPointRefC reference = point;
    transaction.Commit();

    transaction.Begin(false, true);
    EXPECT_EQ(reference->GetAbstractPoint()->GetPointId(), L"Mole 7 \u00e4\u4e16");
    const SDI::PositionC& stored = reference->GetPosition();
    EXPECT_TRUE(stored.IsEqual(position));
    EXPECT_TRUE(std::isnan(stored.GetHeight()));
    EXPECT_EQ(stored.GetQuality(), position.GetQuality());
    EXPECT_EQ(stored.GetUndulationMemento(), position.GetUndulationMemento());
    EXPECT_EQ(reference->GetCoordinateClass(), 15);
    EXPECT_EQ(stored.GetCoordinateSourcePos(), SDI::PositionC::CS_Survey);
    EXPECT_EQ(reference->GetTimeStamp(), 60000.25);
    EXPECT_EQ(reference->GetGPSMeasData(), gps);
    EXPECT_EQ(reference->GetStatus(), 32UL);
}

TEST_F(RecordTest, AMeasurementIsFoundThroughItsPoint)
{
    SDI::WMXMeasDataC data;
    data.ModifyMeasurementStatus(0x0F, 0);
    data.SetHorizontalAngle(1.25);
    data.SetSlopeDistance(88.123);
    data.SetReflectorHeight(1.55F, SDI::WMXMeasDataC::DS_Entered);
    data.SetReflectorName(L"Mini 360");
    SDI::WMXCorrectionDataC correction;
    correction.SetPressure(987.5);
    SDI::InstrumentInfoDataC instrument;
    instrument.SetInstrumentSerialNum("1234567");
    instrument.SetInstrumentFwVersion(SDI::VersionInfoC::Build(7, 12, 3, 0, 2));

    DbTransactionC transaction;
    transaction.Begin(true, false);
    const DbTechnicalPointRefC point = AddPoint(m_oJob, L"1");
    DbWMXMeasurementC* measurement = DbWMXMeasurementC::CreateWMXMeasurement(&m_oJob);
    measurement->SetWMXMeasData(data);
    measurement->SetResultTechPoint(point);
    measurement->SetWMXCorrection(DbWMXCorrectionC::CreateWMXCorrection(&m_oJob));
    measurement->GetWMXCorrection()->SetWMXCorrectionData(correction);
    DbWMXInstrumentSetupC* setup = DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(&m_oJob);
    measurement->SetWMXInstrumentSetup(setup);
    setup->SetStationTechPoint(point);
    setup->SetInstrumentInfo(DbInstrumentInfoC::CreateInstrumentInfo(&m_oJob));
    setup->GetInstrumentInfo()->SetInstrumentInfoData(instrument);
    transaction.Commit();

    transaction.Begin(false, true);
    const DbWMXMeasurementRefC stored =
        DbWMXMeasurementExtentC(&m_oJob).Select(DbWMXMeasTechPointFilterC(point)).GetElement();
    ASSERT_FALSE(stored.IsNull());
    EXPECT_EQ(stored->GetWMXMeasData(), data);
    EXPECT_EQ(stored->GetWMXCorrection()->GetWMXCorrectionData(), correction);
    EXPECT_EQ(stored->GetWMXInstrumentSetup()->GetInstrumentInfo()->GetInstrumentInfoData(), instrument);
    EXPECT_EQ(point->GetWMXMeasurementSet()->GetCount(), 1UL);
    EXPECT_EQ(stored->GetWMXInstrumentSetup()->GetStationTechPoint(), point);
}
} // namespace ODM
