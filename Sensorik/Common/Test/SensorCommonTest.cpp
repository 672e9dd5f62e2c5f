#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Sensorik/Common/CalData.h"
#include "Sensorik/Common/CalDataController.h"
#include "Sensorik/Common/Converters.h"
#include "Sensorik/Common/RetCode.h"
#include "Sensorik/Common/SensorI.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {
class HeightBlockC : public ICD::CalDataC {
public:
    explicit HeightBlockC(double d = 0, unsigned uiSubId = 10, std::uint32_t ulSize = 24)
        : CalDataC(1, ulSize, SEN::IcdI::SubIdT(uiSubId)), dHeight(d)
    {}
    double dHeight;

private:
    void writeData(std::uint8_t*& p) const override { BSS::BIO::outDouble(p, dHeight); }
    void readData(const std::uint8_t*& p) override { dHeight = BSS::BIO::inDouble(p); }
};

TEST(CalData, KeepsBlocksAndNoticesDamage)
{
    const auto oRoot = std::filesystem::absolute("caldata");
    std::filesystem::remove_all(oRoot);
    CDT::FIL::PathMapC::setRoots(oRoot, oRoot / "Card");
    HeightBlockC oRead(-1);
    EXPECT_EQ(ICD::CalDataControllerC().getCalData(&oRead), RetCodeT(0x8025F001));

    const HeightBlockC oFirst(0.196), oSecond(3, 9), oChanged(0.25);
    for (const HeightBlockC* poBlock : {&oFirst, &oSecond, &oChanged})
        EXPECT_EQ(ICD::CalDataControllerC().setCalData(poBlock), RC_OK);
    EXPECT_EQ(ICD::CalDataControllerC().getCalData(&oRead), RC_OK);
    EXPECT_EQ(oRead.dHeight, 0.25);
    HeightBlockC oOther(0, 9);
    EXPECT_EQ(ICD::CalDataControllerC().getCalData(&oOther), RC_OK);
    EXPECT_EQ(oOther.dHeight, 3);

    std::string strFolder, strBytes;
    ASSERT_TRUE(CDT::FIL::PathMapC::getPath(2, 110, strFolder));
    ASSERT_TRUE(BSS::BIO::LoadFile(strFolder + "caldata.icd", strBytes));
    strBytes.back() ^= 1;
    ASSERT_TRUE(BSS::BIO::SaveFile(strFolder + "caldata.icd", strBytes));
    HeightBlockC oFirstAgain(7), oSecondAgain(7, 9);
    const bool bFirst = ICD::CalDataControllerC().getCalData(&oFirstAgain) == RC_OK;
    const bool bSecond = ICD::CalDataControllerC().getCalData(&oSecondAgain) == RC_OK;
    EXPECT_NE(bFirst, bSecond) << "one block is damaged, the other is not";
    EXPECT_EQ(bFirst ? oSecondAgain.dHeight : oFirstAgain.dHeight, 7);
}

TEST(RetCode, TravelsThroughTheProtocol)
{
    EXPECT_EQ(COV::ToProtocolRc(0), 0);
    EXPECT_EQ(COV::ToProtocolRc(MakeRc(MOD_AUT, 0xC)), 8716);
    EXPECT_EQ(COV::ToProtocolRc(CPI::RC_FAILED), 0x1A);
    EXPECT_EQ(COV::ToProtocolRc(MakeRc(18, 1)), 3) << "a module that the protocol does not know";
    for (const RetCodeT lCode : {MakeRc(MOD_EDM, 7), MakeRc(MOD_KDM, 2), CPI::RC_TIME_OUT})
        EXPECT_EQ(COV::FromProtocolRc(COV::ToProtocolRc(lCode)), lCode);
}

TEST(Converters, RefuseProgramsThatDoNotExist)
{
    using M = SDI::WMXMeasDataC;
    EDM_MODE eProgram = EDM_MODE(99);
    EXPECT_EQ(COV::ToEdmProgram(M::EK_RL, M::EM_Fast, M::RK_None, eProgram), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(eProgram, 99);
    EXPECT_EQ(COV::ToEdmProgram(M::EK_LR, M::EM_Average, M::RK_None, eProgram), RC_OK);
    EXPECT_EQ(eProgram, 25);
    TMC_HEIGHT oHeight{1};
    EXPECT_EQ(COV::ToTmcHeight(std::nanf(""), oHeight), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(oHeight.dHr, 1);
}

// Standard values of the formulas: nothing to correct in the reference atmosphere, 1 ppm for each degree, −0.3 for each
// hectopascal; projection 10 km beside the meridian; 1000 m above the ellipsoid.
TEST(TmcMath, KnowsTheAtmosphereAndTheEarth)
{
    SEN::TmcMathI oMath;
    double d = 0;
    ASSERT_TRUE(oMath.atmCorr(1013.25, 12, 8.264284245, d));
    EXPECT_NEAR(d, 0, 1e-6);
    ASSERT_TRUE(oMath.atmCorr(1013.25, 22, 17, d));
    EXPECT_NEAR(d, 9.7, 0.4);
    ASSERT_TRUE(oMath.atmCorr(1003.25, 12, 8.264284245, d));
    EXPECT_NEAR(d, 2.8, 0.1);
    ASSERT_TRUE(oMath.convHgt2Press(1000, d));
    EXPECT_NEAR(d, 894.06, 0.05);
    ASSERT_TRUE(oMath.convPress2Hgt(d, d));
    EXPECT_NEAR(d, 1000, 1e-6);
    double dWet = 0, dHumidity = 0;
    ASSERT_TRUE(oMath.convDryRel2Wet(1013.25, 20, 60, dWet));
    EXPECT_NEAR(dWet, 15.1, 0.2);
    ASSERT_TRUE(oMath.convWetDry2Rel(1013.25, dWet, 20, dHumidity));
    EXPECT_NEAR(dHumidity, 60, 0.01);
    ASSERT_TRUE(oMath.geomProjection(10000, 1, 6378000, d));
    EXPECT_NEAR(d, 1.23, 0.01);
    ASSERT_TRUE(oMath.geomReduction(1000, 6378000, d));
    EXPECT_NEAR(d, -156.8, 0.1);

    d = 5;
    EXPECT_FALSE(oMath.atmCorr(100, 12, 8, d) || oMath.convHgt2Press(20000, d) || oMath.geomReduction(0, 100, d));
    EXPECT_EQ(d, 5);
}
} // namespace
