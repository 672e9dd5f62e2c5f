#include "Baselink/Files/Archive.h"
#include "Baselink/Files/ArchiveFile.h"
#include "Baselink/Files/IndexedFile.h"
#include "NimboCore/Settings/Test/Golden.h"
#include "NimboCore/Settings/Test/TestInstrument.h"

namespace {
using namespace NCF;
using M = SDI::WMXMeasDataC;
using testing::ElementsAre;

template <class Record>
Record Read(const std::string& strBytes)
{
    Record oRecord;
    EXPECT_EQ(oRecord.fromBytes(strBytes), RC_OK);
    return oRecord;
}

std::string WithVersion(std::string strBytes, char cMajor, char cMinor)
{
    return strBytes.replace(0, 2, {cMajor, cMinor});
}

TEST(RecordFormats, AreWrittenBackToTheByte)
{
    for (const GoldenRecordT& o : GoldenRecords()) {
        const auto poRecord = o.fnNew();
        EXPECT_EQ(poRecord->toBytes().size(), Golden(o.szFile).size()) << o.szFile;
        EXPECT_EQ(poRecord->fromBytes(Golden(o.szFile)), RC_OK) << o.szFile;
        EXPECT_EQ(poRecord->toBytes(), Golden(o.szFile)) << o.szFile;
    }
}

TEST(RecordFormats, NeedTheirWholeLength)
{
    for (const GoldenRecordT& o : GoldenRecords()) {
        const auto poRecord = o.fnNew();
        const std::string strGolden = Golden(o.szFile), strBefore = poRecord->toBytes();
        EXPECT_EQ(poRecord->fromBytes(strGolden.substr(0, strGolden.size() - 1)), CPI::RC_INVALID_VALUE) << o.szFile;
        EXPECT_EQ(poRecord->toBytes(), strBefore) << o.szFile;

        const std::vector<unsigned char> vecUntouched(strGolden.size() - 1, 0xEE);
        std::vector<unsigned char> vecRoom = vecUntouched;
        auto unSize = static_cast<unsigned short>(vecRoom.size());
        EXPECT_EQ(poRecord->serialize2Buffer(unSize, vecRoom.data()), CPI::RC_INVALID_VALUE) << o.szFile;
        EXPECT_TRUE(unSize == vecRoom.size() && vecRoom == vecUntouched) << o.szFile;
    }
}

TEST(RecordFormats, AreReadInTheirVersionsOnly)
{
    struct CaseT {
        unsigned short unId;
        int iOldest, iNewest;
        bool bAnyMajor = false;
    };
    const CaseT aCases[] = {{210, 2, 12}, {211, 0, 12, true}, {212, 2, 2},  {216, 1, 1},  {217, 0, 12, true},
                            {2210, 4, 9}, {2211, 1, 1},       {2212, 1, 4}, {2213, 2, 2}, {2214, 1, 2},
                            {2215, 2, 3}, {2216, 1, 12},      {2217, 1, 1}, {2218, 0, 0}};
    for (const CaseT* po = aCases; const GoldenRecordT& o : GoldenRecords()) {
        EXPECT_EQ(o.fnNew()->getId(), po->unId);
        const std::string strGolden = Golden(o.szFile);
        for (char c = 0; c <= 12; ++c)
            EXPECT_EQ(o.fnNew()->fromBytes(WithVersion(strGolden, 0, c)),
                      c >= po->iOldest && c <= po->iNewest ? RC_OK : CPI::RC_FAILED)
                << o.szFile << " 0." << int(c);
        EXPECT_EQ(o.fnNew()->fromBytes(WithVersion(strGolden, 1, strGolden[1])),
                  po++->bAnyMajor ? RC_OK : CPI::RC_FAILED)
            << o.szFile;
    }
}

// Writing back cannot tell two fields of one type apart that have changed places.
TEST(RecordFormats, HaveEachSystemValueInItsPlace)
{
    using V = std::vector<double>;
    const auto c = Read<CalibrationConfigC>(Golden("calibration.hex"));
    V vecErrors{c.GetCompensatorLongitudinalIndexError(),
                c.GetCompensatorTransversalIndexError(),
                c.GetVerticalIndexError(),
                c.GetHzCollimationError(),
                c.GetTiltingAxisError(),
                c.GetHorizontalQTKError(),
                c.GetVerticalQTKError()};
    for (double& d : vecErrors)
        d *= 65536;
    EXPECT_EQ(vecErrors, (V{1, 2, 3, 4, 5, 6, 7}));
    EXPECT_EQ((V{c.GetCreationTime(), c.m_HzCollimation.m_Date.m_dMjd, c.m_TiltingAxis.m_dTemperature, c.m_dQTKHz1,
                 c.m_dQTKV1, c.m_dQTKHz2}),
              (V{60000.5, 59004, 15, 0.25, 0.5, -0.25}));

    const auto k = Read<CorrectionConfigC>(Golden("correction.hex"));
    EXPECT_EQ(
        (V{k.GetReferenceRadius(), k.GetOffsetCentralMeridian(), k.GetScaleFactorCentralMeridian(), k.GetDryTemp(),
           k.GetWetTemp(), k.GetPressure(), k.GetRefractionCoefficient(), k.GetAtmosphericPPM(), k.GetProjectionPPM(),
           k.GetHeightReductionPPM(), k.GetIndividualPPM(), k.GetRefractionCoefficientBackup()}),
        (V{6371000, 50000, 0.9996, 25, 18, 950, 0.14, 1.5, 2.5, 3.5, 4.5, 0.12}));

    const auto s = Read<InstrumentSetupConfigC>(Golden("setup.hex"));
    const SDI::PositionC& p = s.GetStationPosition();
    EXPECT_EQ((V{s.GetHorizOrientationCorrection(), s.GetDeltaAzimuthCorrection(), s.GetHorizOrientationStdDev(),
                 s.GetInstrumentHeight(), p.GetEast(), p.GetNorth(), p.GetHeight(),
                 p.GetQuality().GetQMatrix().GetQ22(), p.GetUndulationMemento().GetUndulation()}),
              (V{1.25, 0.5, 0.001, 1.625, 500100.25, 4800200.5, 432.75, 22, 47.5}));
    EXPECT_EQ(s.GetSetupMethod(), s.SM_Resection);
    EXPECT_EQ(p.GetCRS(), SDI::CrsC(3, 2, 1));
    EXPECT_EQ(p.GetCoordinateClass(), p.CC_Control);
    EXPECT_EQ(s.GetStationId() + s.GetBacksightId(), L"Sixteen-letters!Süd");

    const auto l = Read<LightsConfigC>(Golden("lights.hex"));
    EXPECT_THAT((std::vector{l.m_unLaserGuide, l.m_unReticle, l.m_unLaserPlummet}), ElementsAre(10, 20, 30));
    const auto a = Read<AccessoriesConfigC>(Golden("accessories.hex"));
    EXPECT_EQ((V{a.m_dHzBegin, a.m_dHzEnd, a.m_dEyepieceBegin, a.m_dEyepieceEnd, a.m_dLensBegin, a.m_dLensEnd}),
              (V{0.25, 1.25, 0.5, 2.25, 0.75, 2.5}));
}

TEST(RecordFormats, HaveEachUserValueInItsPlace)
{
    using V = std::vector<double>;
    using N = std::vector<long>;
    const auto m = Read<MeasurementConfigC>(Golden("measurement.hex"));
    EXPECT_EQ((N{m.m_eEDMKind, m.m_eEDMMode, m.m_eReflectorKind, m.m_unAveragedDistCountMax, m.m_bCompensator,
                 m.m_bHzCorrection, m.m_oLastIR.eEDMMode, m.m_oLastRL.eEDMMode, m.m_oLastLR.eEDMMode,
                 m.m_oLastIR.eQTKMode, m.m_eLowVisMode, m.m_eTargetViewMode}),
              (N{4, 5, 9, 25, 0, 1, 2, 3, 5, 2, 4, 2}));
    EXPECT_EQ((V{m.m_fReflectorHeight, m.m_oLastIR.fReflectorHeight, m.m_oLastLR.fReflectorHeight,
                 m.m_vecReflectors.at(1).GetConstant()}),
              (V{1.75, 1.5, 2.25, -0.03125}));
    EXPECT_EQ(m.m_vecReflectors.at(1).GetCreatorStr() + m.m_oLastLR.strReflector, L"AnnMine");

    const auto b = Read<BeepsConfigC>(Golden("beeps.hex"));
    EXPECT_THAT((std::vector{b.m_ulWarningBeeps, b.m_ulKeyBeeps, b.m_ulSectorBeep}), ElementsAre(2, 0, 1));
    const auto w = Read<PowerConfigC>(Golden("power.hex"));
    EXPECT_EQ((N{w.getPowerDownMode(), w.getPowerDownTime(), w.getGpsModePowerOffDelay(), w.isGpsModePowerOffEnabled(),
                 w.getSwitchKBXComDevicePortViaZA(), w.getPowerSourceMode()}),
              (N{0, 15, 2, 0, 1, 1}));
    const auto q = Read<QZFOutputConfigC>(Golden("qzf-output.hex")).m_vecItems.at(0);
    EXPECT_EQ((N{q.m_uiRS232PortNum, q.m_bProtocol, q.m_eFormat}), (N{0, 1, 5}));

    auto s = Read<PrismSearchConfigC>(Golden("prism-search.hex"));
    s.showTargetView(false);
    EXPECT_EQ((V{s.GetWorkingAreaCenterHz(), s.GetWorkingAreaCenterV(), s.GetWorkingAreaRangeHz(),
                 s.GetWorkingAreaRangeV(), s.GetWorkingAreaDistMin(), s.GetWorkingAreaDistMax(),
                 s.GetSearchWindowRangeHz(), s.GetSearchWindowRangeV()}),
              (V{1, 1.5, 0.5, 0.25, 5, 120, 0.125, 0.0625}));
    const auto o = Read<OffsetConfigC>(Golden("offset.hex"));
    EXPECT_EQ((V{o.GetOffsetUp(), o.GetOffsetRight(), o.GetOffsetLength()}), (V{0.25, -0.5, 1}));
}

TEST(RecordFormats, OlderMeasurementRecordsGainTheLaterReflectors)
{
    const std::string strBody = Golden("measurement.hex").erase(48 + 17 * 76, 2 * 76).substr(0, 1459);
    struct {
        char cMinor;
        std::string strTail;
        std::vector<int> vecKinds;
        M::LowVisModeT eLowVis;
    } const aCases[] = {
        {4, "", {2, 9, 11, 13}, M::LV_Normal},       {5, "", {2, 9, 13}, M::LV_Normal},
        {6, "\1\1", {2, 9, 13}, M::LV_AlwaysOn},     {6, {1, 0}, {2, 9, 13}, M::LV_Normal},
        {7, {3, 0, 0, 0}, {2, 9, 13}, M::LV_Normal}, {7, {4, 0, 0, 0}, {2, 9, 13}, M::LV_ShortRangeAlways}};
    for (const auto& oCase : aCases) {
        const auto m = Read<MeasurementConfigC>(WithVersion(strBody, 0, oCase.cMinor) + oCase.strTail);
        std::vector<int> vecKinds;
        for (const ReflectorDefinitionC& o : m.m_vecReflectors)
            vecKinds.push_back(o.GetKind());
        EXPECT_EQ(vecKinds, oCase.vecKinds) << int(oCase.cMinor);
        EXPECT_EQ(m.m_eLowVisMode, oCase.eLowVis) << int(oCase.cMinor);
        EXPECT_EQ(m.m_fReflectorHeight, 1.75f);
    }
}

TEST(RecordFormats, MeasurementRecordDropsWhatCannotHold)
{
    const auto With = [](std::size_t unAt, const std::string& str) {
        return Read<MeasurementConfigC>(Golden("measurement.hex").replace(unAt, str.size(), str));
    };
    EXPECT_TRUE(With(1510, {0}).m_bCompensator) << "off only when that was to be kept";
    EXPECT_EQ(With(1615, {1}).m_eTargetViewMode, M::TV_Off);
    EXPECT_EQ(With(46, "\xFF\x7F").m_vecReflectors.size(), 19u);
    EXPECT_EQ(With(46, "\xFF\xFF").m_vecReflectors.size(), 0u);
    MeasurementConfigC oUnknown = With(14, "X");
    EXPECT_TRUE(oUnknown.m_strReflector == L"Circular Prism" && oUnknown.m_eReflectorKind == M::RK_Circular &&
                oUnknown.m_eEDMKind == M::EK_IR && oUnknown.m_eEDMMode == M::EM_Standard);

    oUnknown.m_vecReflectors.resize(20);
    unsigned char aRoom[CCF::RECORD_ROOM];
    unsigned short unSize = sizeof aRoom;
    EXPECT_EQ(oUnknown.serialize2Buffer(unSize, aRoom), CPI::RC_TOO_MANY);
}

TEST(RecordFormats, OlderSmallRecordsAreRead)
{
    auto oPower = Read<PowerConfigC>(Golden("power.hex"));
    ASSERT_EQ(oPower.fromBytes(WithVersion(Golden("power.hex"), 0, 1).substr(0, 11)), RC_OK);
    EXPECT_TRUE(oPower.getPowerDownTime() == 15 && oPower.getGpsModePowerOffDelay() == 5 &&
                oPower.isGpsModePowerOffEnabled() && oPower.getPowerSourceMode() == oPower.PS_Internal);

    auto oCorrection = Read<CorrectionConfigC>(Golden("correction.hex"));
    ASSERT_EQ(oCorrection.fromBytes(WithVersion(Golden("correction.hex"), 0, 1).substr(0, 95)), RC_OK);
    EXPECT_EQ(oCorrection.GetGeometricCalcMode(), oCorrection.GCM_Manual);

    EXPECT_EQ(Read<QuorixConfigC>(WithVersion(Golden("quorix.hex").erase(2, 1), 0, 1)).toBytes(), Golden("quorix.hex"));
    EXPECT_EQ(Read<TlkConfigC>(WithVersion(Golden("tlk.hex").erase(2, 1), 0, 2)).toBytes(), Golden("tlk.hex"));
    EXPECT_EQ(Read<TlkConfigC>(Golden("tlk.hex").replace(2, 1, "\xC8")).toBytes(), Golden("tlk.hex")) << "200 items";
}

// Also one that is added later. The kind of distance and the reflectors have rules of their own.
TEST(RecordFormats, EachFieldThatHasChangedIsTakenOver)
{
    const auto expectAll = [](auto oFrom, const auto& fnIsPlain) {
        const std::string strFrom = oFrom.toBytes();
        for (std::size_t un = 2; un < strFrom.size(); ++un) {
            std::string strTo = strFrom;
            strTo[un] ^= 1;
            auto oTo = oFrom, oInto = oFrom;
            ASSERT_EQ(oTo.fromBytes(strTo), RC_OK);
            oInto.takeChanges(oFrom, oTo);
            EXPECT_TRUE(!fnIsPlain(oTo) || oInto.toBytes() == oTo.toBytes()) << "byte " << un;
        }
    };
    expectAll(OffsetConfigC(), [](const auto&) { return true; });

    MeasurementConfigC oConfig;
    oConfig.m_bRestoreCompensator = oConfig.m_bRestoreHzCorrection = true;
    oConfig.m_eLowVisMode = M::LV_AlwaysOn;
    oConfig.m_eTargetViewMode = M::TV_AlwaysOn;
    expectAll(oConfig, [&](const auto& o) {
        return o.m_eEDMKind == oConfig.m_eEDMKind && o.m_eReflectorKind == oConfig.m_eReflectorKind &&
               o.m_vecReflectors == oConfig.m_vecReflectors;
    });
}

using FileFormats = TestInstrumentC;

TEST_F(FileFormats, OfSetsSettingsAndDevicesAreKept)
{
    Start();
    EXPECT_EQ(Load("list.dev"), Golden("list.dev"));

    const std::string strBeeps = Golden("beeps.hex");
    EXPECT_EQ(CDT::ToIndexedBytes({300, {{200, {0, 1}}, {211, strBeeps}}}), Golden("set.hex"));
    Save("Site.ffg", Golden("set.hex"));
    ASSERT_EQ(Configurator().activateUserConfigSet(L"Site"), RC_OK);
    EXPECT_EQ(Get<BeepsConfigC>().toBytes(), strBeeps);

    CPI::ConfigSetArchiveC oAll(10080, 1, 4);
    oAll << L"Süd" << std::uint8_t(200) << short(-2) << std::uint16_t(60000) << -70000l << 4000000000ul << 1.5f;
    ASSERT_TRUE(oAll.Store() && (CPI::ConfigSetArchiveC(0, 174, 1) << true << 0.075).Store());
    EXPECT_EQ(Load("Site.afg"), Golden("settings.hex"));
}

TEST(BuiltInSets, HaveTheirLengthsAndAllTheirRecords)
{
    using L = std::vector<std::pair<unsigned long, unsigned long>>;
    const L::value_type N{8476, 2804}, Z{8439, 2804}, R{8476, 3472}, S{8476, 3510}, M11{8476, 2527};
    std::map<unsigned long, L> mapLengths = {{0, {N, R}},
                                             {1, {N, R}},
                                             {2, {N, R}},
                                             {3, {N, N, R, S}},
                                             {4, {N, N, R, S}},
                                             {5, {N, N, R, S}},
                                             {6, {N, M11, R, S}},
                                             {7, {N, Z, R}},
                                             {8, {N, Z, R}},
                                             {9, {N, {8402, 2804}, R}},
                                             {10, {N, Z, N, N, R, S}},
                                             {11, {N, Z, N, N, R, S}},
                                             {12, {N, Z, N, N, R, S}},
                                             {13, {N, {8439, 2822}, M11, R, R, S}},
                                             {20, {{8434, 2819}, R}},
                                             {21, {}},
                                             {22, {}},
                                             {23, {N, R}},
                                             {24, {{8439, 2945}}},
                                             {30, {}}};
    for (unsigned long ulId = 14; ulId <= 19; ++ulId)
        mapLengths[ulId] = {{8475, 3673}, {8476, 3673}, {8476, 3663}};

    USR::DefaultConfigSetC o;
    for (const auto& [ulId, vecLengths] : mapLengths) {
        ASSERT_EQ(o.getDefConfigNo(ulId), vecLengths.size()) << ulId;
        EXPECT_EQ(o.getFWDefConfigData(ulId, o.getDefConfigNo(ulId)), nullptr);
        for (unsigned char uc = 0; const auto& [ulRecords, ulSettings] : vecLengths) {
            SCOPED_TRACE(testing::Message() << ulId << ", " << int(uc));
            ASSERT_EQ(o.getFWDefConfigDataSize(ulId, uc), ulRecords);
            ASSERT_EQ(o.getApplDefConfigDataSize(ulId, uc), ulSettings);
            auto oSet =
                CDT::ParseIndexed({reinterpret_cast<const char*>(o.getFWDefConfigData(ulId, uc)), ulRecords}).value();
            EXPECT_TRUE(!oSet.bDamaged && oSet.mapRecords.size() == 31);
            for (unsigned short unId = 210; const std::size_t unLength : {1615, 22, 18, 15, 10, 38, 72, 30, 13})
                EXPECT_EQ(oSet.mapRecords[unId++].size(), unLength);
            const auto mapSettings =
                CPI::ParseArchive({reinterpret_cast<const char*>(o.getApplDefConfigData(ulId, uc++)), ulSettings});
            EXPECT_TRUE(mapSettings.contains({0, 53}) && CPI::ToArchiveBytes(mapSettings).size() == ulSettings);
        }
    }
    EXPECT_TRUE(o.getDefConfigNo(25) == 3 && o.getDefConfigNo(27) == 2 && o.getApplDefConfigDataSize(25, 0) == 0);
    EXPECT_EQ(GetFactoryRecords().size(), 5247u);
    EXPECT_EQ(GetFactorySettings().size(), 311u);
}
} // namespace
