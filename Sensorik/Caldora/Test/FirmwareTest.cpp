#include "Baselink/Files/File.h"
#include "Sensorik/Caldora/SRecords.h"
#include "Sensorik/Caldora/Test/TestBoard.h"

namespace {
using testing::HasSubstr;

class Firmware : public Board {
protected:
    // 800 records of 32 bytes; the header holds the file's name.
    static std::string Make(const std::string& strName)
    {
        std::string strImage;
        for (int i = 0; i < 25600; ++i)
            strImage += static_cast<char>(i % 251);
        std::ofstream("image.bin") << strImage;
        const std::string strCommand =
            "objcopy -I binary -O srec --srec-len 32 --change-addresses 0x80000 image.bin " + strName;
        EXPECT_EQ(std::system(strCommand.c_str()), 0);
        return strName;
    }

    // The code, and what the server has heard, without the bytes.
    std::string Load(const std::string& strFile, bool bForced = false)
    {
        const RetCodeT lCode = m_oSensor.getFirmwareLoader().load(strFile, bForced);
        return m_oServer("';'.join(' '.join(line.split()[:3]) for line in heard().split(';'))") + " =" + Words(lCode);
    }
};

TEST_F(Firmware, GoesOutInBlocks)
{
    m_oServer("globals().update(image=[]), on('Lob.transfer', lambda at, size, *data: image.extend(data[:size]))");
    EXPECT_EQ(Load(Make("board.srec")), "Lob.getSensorFWVersion;Lob.openTransfer 25600;Lob.transfer 524288 10240;"
                                        "Lob.transfer 534528 10240;Lob.transfer 544768 5120;Lob.closeTransfer = 0");
    EXPECT_EQ(m_oServer("bytes(image) == open('image.bin', 'rb').read()"), "True");

    m_oServer("answer('Lob.transfer', 5)");
    EXPECT_EQ(Load("board.srec"), "Lob.getSensorFWVersion;Lob.openTransfer 25600;Lob.transfer 524288 10240 = 5");
    m_oServer("answer('Lob.openTransfer', 6)");
    EXPECT_EQ(Load("board.srec"), "Lob.getSensorFWVersion;Lob.openTransfer 25600 = 6");
}

TEST_F(Firmware, OfTheSameVersionGoesOutOnlyByForce)
{
    const std::string strFile = Make("board-12.10.3_25600.srec");
    m_oServer("answer('Lob.getSensorFWVersion', 0, 12, 10, 3)");
    EXPECT_EQ(Load(strFile), "Lob.getSensorFWVersion =" + Words(0x3201012));
    EXPECT_THAT(Load(strFile, true), HasSubstr("closeTransfer = 0"));
    m_oServer("answer('Lob.getSensorFWVersion', 0, 12, 10, 2)");
    EXPECT_THAT(Load(strFile), HasSubstr("closeTransfer = 0"));
}

TEST_F(Firmware, ThatIsNotSoundSendsNothing)
{
    const std::string strRefused = " =" + Words(CPI::RC_INVALID_VALUE);
    EXPECT_EQ(Load(Make("board-1.0.0_25601.srec")), strRefused);
    EXPECT_THAT(OAL::TakeMessages(), HasSubstr("line 802: the length of the data"));
    EXPECT_EQ(Load("missing.srec"), strRefused);
}

TEST(SRecords, NameTheirFault)
{
    const std::string strHead = "S0030000FC\n", strData = "S1051000AABB85\r\n", strEnd = "S9030000FC\n";
    const std::pair<std::string, const char*> aCases[] = {
        {strHead + strData + "S5030001FB\n" + strEnd, ""},
        {strHead + "S1051000AABB86\n" + strEnd, "line 2: wrong checksum"},
        {strHead + "S1061000AABB84\n" + strEnd, "line 2: wrong length"},
        {strHead + "S1051000AABB8\n" + strEnd, "line 2: wrong length"},
        {strHead + "S10200FD\n" + strEnd, "line 2: wrong length"},
        {strHead + "S1051000AAXB85\n" + strEnd, "line 2: no hexadecimal digit"},
        {strHead + "S105FFFFAABB97\n" + strEnd, "line 2: data beyond the last address"},
        {strHead + ":00000001FF\n", "line 2: no S-record"},
        {strHead + strData + "S5030002FA\n" + strEnd, "line 3: wrong count of records"},
        {strHead + strData, "line 2: the end record is missing"},
        {strHead + strData + strEnd + strData, "line 4: a record behind the end record"},
        {strData + strEnd, "line 1: the header record is not the first and only one"},
        {strHead + strEnd, "line 2: no data"}};
    for (const auto& [strFile, szFault] : aCases) {
        std::istringstream oFile(strFile);
        std::string strFault;
        EXPECT_EQ(LOB::ReadSRecords(oFile, strFault).has_value(), !*szFault) << strFile;
        EXPECT_EQ(strFault, szFault);
    }
}

TEST(SRecords, BeginANewBlockBehindAGap)
{
    std::string strBlocks;
    for (const auto& o : LOB::CutIntoBlocks({{16, "ab"}, {18, "c"}, {20, "d"}, {21, std::string(10240, 'e')}}))
        strBlocks += Words(o.ulAddress) + Words(o.unSize) + " " + o.auiData[o.unSize - 1];
    EXPECT_EQ(strBlocks, " 16 3 c 20 1 d 21 10240 e");
}
} // namespace
