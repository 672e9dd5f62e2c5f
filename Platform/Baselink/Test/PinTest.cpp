#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/System.h"

namespace {
using KBX::PinControllerC;

TEST(Pin, OutlivesDamageToItsFile)
{
    std::string strFolder;
    ASSERT_TRUE(CDT::FIL::PathMapC::getPath(2, CPI::ftNvRam, strFolder));
    const std::string strFile = strFolder + "pin";
    ASSERT_EQ(PinControllerC().setPin("2580"), CPI::RC_OK);
    std::string strWhole;
    ASSERT_TRUE(BSS::BIO::LoadFile(strFile, strWhole));
    std::string strFlipped = strWhole;
    strFlipped[30] ^= 1;
    for (const std::string& strDamaged : {strFlipped, std::string(), std::string(7, '$')}) {
        ASSERT_TRUE(BSS::BIO::SaveFile(strFile, strDamaged));
        PinControllerC oPin;
        KBX::PinDataT oData;
        oPin.getStatus(oData);
        EXPECT_TRUE(oData.ucPending);
        EXPECT_EQ(oPin.enterPin("2581"), CPI::RC_FAILED);
        EXPECT_EQ(oPin.enterPin("2580"), CPI::RC_OK);
        std::string strNow;
        EXPECT_TRUE(BSS::BIO::LoadFile(strFile, strNow) && strNow == strWhole);
    }
    PinControllerC oPin;
    ASSERT_EQ(oPin.enterPin("2580"), CPI::RC_OK);
    ASSERT_EQ(oPin.setPin(""), CPI::RC_OK);
    KBX::PinDataT oData;
    PinControllerC().getStatus(oData);
    EXPECT_FALSE(oData.ucPending || oData.ucInUse);
}
} // namespace
