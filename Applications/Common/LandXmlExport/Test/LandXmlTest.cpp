#include "Applications/Common/LandXmlExport/LxmlConverter.h"
#include "Common/Converters/Test/TestReaders.h"
#include "Shapecalc/MultipointCurve.h"

namespace {
using namespace EXP;
using namespace ODM;
using namespace TestReaders;
using GMP::LineC;
using testing::ElementsAre;
using testing::HasSubstr;
using A = GUI::UnitAngleC;
using D = GUI::UnitDistanceC;
using V = DbVariantC;

constexpr double GON = std::numbers::pi / 200, DEGREE = std::numbers::pi / 180;

class LandXml : public testing::Test, public ExchangeJobC {
protected:
    LandXml() { std::filesystem::remove("out.xml"); }

    CountsT Export()
    {
        RunC run(m_oHost);
        const CountsT counts = LxmlConverterC(*this, m_oSettings, m_oUnits, TIME, run).Convert("out.xml");
        std::string text = Load("out.xml");
        BSS::BIO::SaveFile("plain.xml", text.replace(text.find(" xmlns="), 7, " namespace="));
        return counts;
    }

    // What xmllint answers to each XPath
    static void Expect(const std::vector<std::pair<std::string, std::string>>& values)
    {
        for (const auto& [path, expected] : values)
            EXPECT_EQ(Get(path), expected) << path;
    }

    static std::string Get(const std::string& path)
    {
        const LinesT lines = Execute("xmllint --xpath \"string(" + path + ")\" plain.xml");
        return lines.empty() ? "" : lines.front();
    }

    // "label=value …", with the zeros at the end of numbers taken off
    static std::string Properties(const std::string& feature)
    {
        std::string all;
        for (std::string line : Execute("xmllint --xpath \"" + feature + "/Property/@*\" plain.xml")) {
            const bool isLabel = line.starts_with(" label");
            line = line.substr(8, line.size() - 9);
            if (line.find('.') != line.npos && line.find_first_not_of("-.0123456789") == line.npos) {
                line.erase(line.find_last_not_of('0') + 1);
                line.erase(line.size() - line.ends_with('.'));
            }
            all += isLabel ? (all.empty() ? "" : " ") + line + "=" : line;
        }
        return all;
    }

    DbTransformationRefC AddTransformation(const DbTrfParamC& parameters)
    {
        const DbTransformationRefC record = DbTransformationC::CreateTransformation(this);
        record->SetName(L"T");
        record->SetTransformationParameters(parameters);
        return record;
    }

    // From S at E 1000, N 2000, H 100: 50 m level to the north and east, and a rise of 30 m over 40 m to the south
    void AddSurvey()
    {
        Calibrate(AddInstrument(1, "WMX<1>", "\x01x"), -(5 / 60.0 + 30 / 3600.0) * DEGREE);
        AddPoint(L"B", 1000, 2050, 99.5, P::CC_Control);
        Occupy(AddPoint(L"S", 1000, 2000, 100, P::CC_Reference), SDI::WMXSetupDataC::SM_KnownBacksight, 50 * GON);
        Observe(AddPoint(L"B", 1000.004, 2050, 99.5), 350 * GON, 100 * GON, 50, 10072);
        Observe(AddPoint(L"E", 1050, 2000, 99.5), 50 * GON, 100 * GON, 50);
        Observe(AddPoint(L"Up", 1000, 1960, 129.5), 150 * GON, std::atan2(40, 30), 50);
    }

    LxmlSettingsT m_oSettings;
    LxmlUnitsC m_oUnits;
    RunC::HostT m_oHost;
};

TEST_F(LandXml, OfAnEmptyJobIsTheFrame)
{
    for (const auto version : {LxmlVersionT::V10, LxmlVersionT::V11, LxmlVersionT::V12}) {
        m_oSettings.m_eVersion = version;
        Export();
        const std::string number = std::array{"1.0", "1.1", "1.2"}[int(version)];
        Expect({{"/LandXML/@namespace", "http://www.landxml.org/schema/LandXML-" + number},
                {"concat(/*/@version, ' ', /*/@date, ' ', /*/@time)", number + " 2000-01-01 18:00:00"},
                {"concat(count(/*/*), name(/*/*[1]), /*/*[2]/@name, /*/*[3]/@version)", "3UnitsNone5.10"}});
    }
}

TEST(LandXmlText, TakesNarrowTextsInLatin1Too)
{
    EXPECT_EQ(XmlTextC("\xFC'").Get(), "ü&apos;");
}

TEST(LandXmlUnits, FollowTheUsers)
{
    const auto describe = [](const LxmlUnitsC& units) {
        std::string text = units.GetSystem();
        for (const auto& name : units.GetNames())
            text += std::string(" ") + name.second;
        return text + " " + units.Length(1200) + " " + units.Area(2'589'900) + " " + units.Angle(-50 * GON, 6) + " " +
               units.Temperature(20) + " " + units.Pressure(1000);
    };
    EXPECT_EQ(describe(LxmlUnitsC()), "Metric meter squareMeter cubicMeter grads celsius milliBars "
                                      "1200.000000 2589900.000000 -50.000000 20.000000 1000.000000");
    EXPECT_EQ(describe(LxmlUnitsC(D::Kilometre, A::Mil, GUI::ConfigC::InchHg)),
              "Metric kilometer hectare hectareMeter radians celsius mmHG "
              "1.200000000 258.990000 -0.785398 20.000000 750.062000");
    EXPECT_EQ(describe(LxmlUnitsC(D::USMile, A::Degree)),
              "Imperial mile squareMiles cubicFeet decimal degrees fahrenheit inchHG "
              "0.745643939 1.000000 -45.000000 68.000000 29.530000");
    EXPECT_EQ(LxmlUnitsC(D::USFootInch).Length(1200), "3937.000000");
    EXPECT_EQ(LxmlUnitsC().Length(NAN), "NaN");

    const LxmlUnitsC packed(D::Metre, A::DegMinSec);
    EXPECT_EQ(packed.Angle(45.5 * DEGREE, 15), "45.300000000000000");
    EXPECT_EQ(packed.Angle(-(1.5 / 3600) * DEGREE), "-0.000150000000");
    EXPECT_EQ(packed.Angle((11 - 0.001 / 3600) * DEGREE, 6), "11.000000");
}

TEST_F(LandXml, ObservationsGiveTheirTargetsInEveryUnitAndLocale)
{
    Change([&] { AddSurvey(); });
    Export();
    EXPECT_THAT(Read("out.xml"), ElementsAre("3 targets"));
    Expect({{"//CgPoint[@name='Up']", "1960.000000 1000.000000 129.500000"},
            {"concat(//InstrumentDetails/@model, //InstrumentDetails/@serialNumber)", "WMX<1>123456"},
            {"concat(//InstrumentSetup/@stationName, //InstrumentPoint/@pntRef)", "SS"},
            {"//Backsight/BacksightPoint[@pntRef='B']", "2050.000000 1000.000000 99.500000"},
            {"//Backsight/following-sibling::*[1]/@purpose", "backsight"},
            {"count(//RawObservation[@purpose='normal'][@directFace='true'][not(@horizDistance)])", "2"},
            {"//Property[@label='WMXCorrectionRef']/@value = //Property[@label='oID']/@value", "true"}});
    EXPECT_EQ(Properties("//Feature[@code='WMXSetup']"), "type=knownBacksight");

    const DecimalCommaC comma;
    m_oUnits = LxmlUnitsC(D::IntFoot, A::DegMinSec);
    m_oSettings.m_bHeights = false;
    Export();
    EXPECT_THAT(Read("out.xml"), ElementsAre("3 targets"));
    Expect({{"//CgPoint[@name='S']", "6561.679790 3280.839895"}, {"//@horizCollimation", "-0.053000000000"}});
    EXPECT_THAT(Properties("//Feature[@code='WMXCorrection']"), HasSubstr("dryTemperature=53.6 "));
}

TEST_F(LandXml, SortsObservationsByCalibrationAndSetup)
{
    Change([&] {
        AddSurvey();
        Calibrate(AddInstrument(1, "WMX", "2"));
        const auto aside = Observe(AddPoint(L"Spire", {}, P::CC_None), 0, 90 * GON, 0);
        auto data = aside->GetWMXMeasData();
        data.SetOffsetRight(0.25);
        aside->SetWMXMeasData(data);
        const auto wrong = AddPoint(L"Wrong", 0, 0, 0);
        wrong->ModifyStatus(DbTechnicalPointC::TPS_Deleted, 0);
        Observe(wrong, 0, 100 * GON, 10);
        Occupy(AddPoint(L"Unused", 5, 5, 5), SDI::WMXSetupDataC::SM_Default);
        Occupy(wrong, SDI::WMXSetupDataC::SM_Default);
        Observe(AddPoint(L"Orphan", 0, 10, 0), 0, 100 * GON, 10);
        Occupy(AddPoint(L"Free", 1000, 2040, 100), SDI::WMXSetupDataC::SM_Resection);
        Observe(AddPoint(L"B", 0, 0, 0), 0, 100 * GON, 10, 10073);
    });
    EXPECT_EQ(Export().leftOut, 1u);
    EXPECT_THAT(Read("out.xml"), ElementsAre("4 targets"));
    Expect({{"concat(count(//Survey[1]//RawObservation), count(//Survey[2]//RawObservation))", "32"},
            {"concat(count(//InstrumentSetup), count(//InstrumentSetup[@stationName='S']))", "32"},
            {"//RawObservation[not(@slopeDistance)][TargetPoint='']/OffsetVals/@offsetLeftRight", "0.250000"},
            {"//RawObservation[@purpose='resection']/TargetPoint/@pntRef", "B"}});
}

TEST_F(LandXml, RefersOnlyToPointsThatItHolds)
{
    Change([&] {
        AddPoint(L"B", 9, 9, 9)->ModifyStatus(DbTechnicalPointC::TPS_Deleted, 0);
        AddSurvey();
        const auto again = AddPoint(L"B", 1000, 2050.01, 99.5);
        AddFeature(L"L", LineC(Vertex(again), Vertex(AddPoint(L"X", 0, 0, 0, P::CC_Adjusted))));
    });
    using F = ABL::DMPointFilterSettingC;
    const std::tuple<short, std::string, std::string> cases[] = {
        {F::PF_All, "3", "B,X"}, {F::PF_HighestClass, "1", "B,X"}, {F::PF_IdRange, "0", ",X"}};
    m_oSettings.m_oFilter.SetPointIdRangeStart(L"T");
    for (const auto& [filter, count, references] : cases) {
        m_oSettings.m_oFilter.SetPointFilter(filter);
        Export();
        EXPECT_THAT(Read("out.xml"), ElementsAre("3 targets"));
        Expect({{"count(//CgPoint[@oID='B'])", count},
                {"//CgPoint[@name='B']/@role", count == "0" ? "" : "control point"},
                {"concat(//Start/@pntRef, ',', //End/@pntRef)", references}});
    }
}

TEST_F(LandXml, AnIdIsThatOfTheMeanNotOfItsFirstMeasurement)
{
    Change([&] {
        AddPoint(L"P", 1.5, 2, 3);
        AddPoint(L"P", 1, 2, 3);
        AddPoint(L"P", 1.25, 2, 3, P::CC_Averaged);
    });
    Export();
    Expect({{"//CgPoint[@name='P']", "2.000000 1.250000 3.000000"}, {"count(//CgPoint[@oID='P'])", "3"}});
}

TEST_F(LandXml, WritesCodesAndAnyText)
{
    Change([&] {
        const auto point = AddPoint(L"A&\"<ä𝔸\x02", 1, 2, NAN);
        AddCode(point->GetAbstractPoint(), L"KERB", L"Kerb", L"ROAD",
                {{L"a<b", {V::VT_Double, 1.5}}, {L"Old", {V::VT_ASCIIString, "ü"}}, {L"Empty", {}}})
            ->GetDescriptor()
            ->SetStringableFlag(DbCodeDescriptorC::SF_Line);
        for (const auto& each : {point, AddPoint(point->GetAbstractPoint()->GetPointId(), 1, 2, 3)}) {
            DbTechnicalPointGenResultAccessorC notes(each->GetGenericResult());
            notes.SetPointAnnotation(2, L"two\nlines");
            notes.SetLineworkFlag(L"BEG");
        }
        DbFreeCodeC::CreateFreeCode(this);
        AddCode(DbFreeCodeRefC(DbFreeCodeC::CreateFreeCode(this)), L"RAIN");
    });
    Export();
    Expect({{"concat(count(//CgPoints), count(//Feature), //CgPoint/@code, //CgPoint/@desc)", "10KERBKerb"}});

    m_oSettings.m_ulContent |= m_oSettings.Codes | m_oSettings.FreeCodes;
    Export();
    Expect({{"concat(count(//Feature/@name), //GPSReceiverDetails/@id)", "0undefined"}});

    m_oSettings.m_eVersion = LxmlVersionT::V12;
    Export();
    EXPECT_THAT(Read("out.xml"), ElementsAre("0 targets"));
    Expect({{"//CgPoints[2]/Feature[@code='pointCode']/@name", "A&\"<ä𝔸\uFFFD"},
            {"//CgPoint", "2.000000 1.000000"},
            {"string-length(//Property[@label='annotation3']/@value)", "9"},
            {"concat(count(//CgPoints[1]/Feature), //CgPoints[1]/Feature/Property/@value)", "1BEG"},
            {"concat(//Property[@label='a<b']/@value, //Property[@label='Old']/@value)", "1.500000ü"},
            {"concat(//SurveyHeader/@name, count(//Equipment))", "free codes0"}});
    EXPECT_THAT(Properties("//Feature[@code='pointCode']"),
                testing::StartsWith("code=KERB codeDesc=Kerb codeGroup=ROAD codeLineWork=Line "));
    EXPECT_EQ(Properties("//Feature[@code='freeCode']"), "timeStamp=2000-01-01T18:00:00 code=RAIN codeDesc=");
}

TEST_F(LandXml, WritesLinesCurvesAndParcels)
{
    Change([&] {
        const auto a = Vertex(AddPoint(L"A", 0, 0, 1)), b = Vertex(AddPoint(L"B", 20, 0, 1));
        GMP::CircularArcC over;
        over.Create(a, Vertex(AddPoint(L"M", 10, 10, 1)), b);
        AddCode(AddFeature<GMP::Area2DC>(L"Half", LineC(a, a), over, LineC(b, a)), L"LAWN");
        GMP::MultipointCurveC bends;
        bends.Create({{6, 5, 1}, {7, 6}, {8, 5, 2}});
        SDI::DisplayAttributesC dotted;
        dotted.SetColour(0xFF00A0);
        dotted.SetLineStyle(dotted.LS_Dotted);
        AddFeature(L"Imported", LineC({1, 5}, {6, 5}), bends)->SetDisplayAttributes(dotted);
        AddFeature<GMP::Area2DC>(L"Round", Arc(b, b, {21, 0}, false));
    });
    m_oSettings.m_ulContent |= m_oSettings.Codes;
    const CountsT counts = Export();
    EXPECT_EQ(counts.lines * 10 + counts.areas, 12u);
    EXPECT_THAT(Read("out.xml"), ElementsAre("0 targets"));
    Expect({{"//PlanFeature[@name='Imported']//Line/End", "5.000000 6.000000"},
            {"//IrregularLine[2]/PntList3D", "6.000000 7.000000 0.000000 5.000000 8.000000 2.000000"},
            {"concat(//Parcel[1]/@area, ' ', count(//Parcel[1]/CoordGeom/*))", "157.079633 2"},
            {"concat(//Curve/@rot, ' ', //Curve/@length, ' ', //Curve/Center)", "cw 31.415927 0.000000 10.000000"},
            {"//Curve/Feature[@code='mid']/Property/@value", "M"},
            {"concat(//Parcel[2]/@area, ' ', count(//Parcel[2]//Curve[@rot='ccw']))", "3.141593 2"}});
    EXPECT_EQ(Properties("//Feature[@code='lineCode']"), "color=0xFF00A0 style=Dot");
    EXPECT_EQ(Properties("//Parcel[1]/Feature[@code='areaCode']"), "code=LAWN codeDesc= color=0x000000 style=Solid");
}

// On the equator and the central meridian of the zone; the rover stands 10 m above the reference.
TEST_F(LandXml, WritesGnssSetupsAndVectors)
{
    Change([&] {
        DbHelmert3dTrfParamC none;
        none.SetModelKind(1);
        none.SetScale(1);
        AddUtm32(*this)->SetDatumTransformation(AddTransformation(none));
        const DbGpsReferenceStationRefC reference = DbGpsReferenceStationC::CreateGpsReferenceStation(this);
        reference->SetStationPoint(AddPoint(L"REF", {SDI::WGS84_GEODETIC, {0, 9 * DEGREE, 50}}, P::CC_Reference));
        DbGpsReferenceStationC::CreateGpsReferenceStation(this)->SetStationPoint(AddPoint(L"Lost", {}, P::CC_None));
        P position(SDI::WGS84_GEODETIC, {0, 9 * DEGREE, 60});
        position.SetInstrumentGroup(P::IG_Gnss);
        position.SetQuality({7, {0.25F, 0, 0, 0.5F, 0, 1}, 0.125F});
        SDI::GPSAntHeightC pole;
        pole.SetHeight(2, false);
        SDI::GPSMeasDataC data;
        data.SetAntHeight(pole);
        data.SetReferenceStationId(reference.GetUniqueId());
        const auto point = AddPoint(L"G1", position);
        point->SetGPSMeasData(data);
        point->SetCreatorApplication(AddApplication(10085));
        point->GetCreatorApplication()->SetInstrumentInfo(AddInstrument(P::IG_Gnss, "Rover", "77"));
        AddInstrument(P::IG_Gnss, "Idle", "78");
    });
    Export();
    EXPECT_THAT(Read("out.xml"), ElementsAre("0 targets"));
    Expect({{"concat(count(//Survey), count(//Survey[1]/GPSSetup), count(//Survey[3]/GPSSetup))", "320"},
            {"concat(count(//@latitude), ' ', //CgPoint[@name='G1'])", "0 0.000000 500000.000000 60.000000"},
            {"//GPSSetup[@antennaHeight=2]/GPSPosition[@wgsHeight='60.0000']/@wgsLongitude", "10.000000000"},
            {"concat(//@covarianceYY, ' ', //@RMS)", "0.5000000000 0.125000"},
            {"concat(count(//GPSVector), ' ', //@dX, ' ', //@dY, ' ', //@dZ)", "1 9.876883 1.564345 0.000000"}});

    Change([&] { DbTransformationSetExtentC(this).SetupIterator().GetElement().DeleteObject(); });
    m_oSettings.m_eVersion = LxmlVersionT::V12;
    Export();
    Expect({{"concat(//CgPoint/@longitude, ' ', //CgPoint/@ellipsoidHeight, //CgPoint)", "9.000000000000 60.000000"},
            {"//@wgsLongitude", "9.000000000"}});

    // 60 m
    const std::tuple<D::UnitT, std::string, std::string> units[] = {
        {D::Metre, "60.000000", "meter"}, {D::IntFoot, "196.850394", "feet"}, {D::USFoot, "196.850000", "feet"}};
    for (const auto version : {LxmlVersionT::V11, LxmlVersionT::V12}) {
        for (const auto& [unit, height, name] : units) {
            m_oSettings.m_eVersion = version;
            m_oUnits = LxmlUnitsC(unit);
            Export();
            Expect({{"concat(//CgPoint/@ellipsoidElev, //CgPoint/@ellipsoidHeight)", height},
                    {"string(/*/Units/*/@elevationUnit)", name}});
        }
    }
    m_oSettings.m_eVersion = LxmlVersionT::V10;
    Export();
    Expect({{"count(//@elevationUnit)", "0"}});
}

template <class P, class... Setters>
P Numbered(Setters... set)
{
    P parameters;
    int number = 0;
    ((parameters.*set)(++number), ...);
    return parameters;
}

template <class P, class... Setters>
std::unique_ptr<DbPrjParamC> Projection(Setters... set)
{
    return Numbered<P>(&P::SetFalseEasting, &P::SetFalseNorthing, &P::SetLambda0, set...).Clone();
}

// Lengths show in kilometres and angles in radians, so a wrong conversion shows too.
TEST_F(LandXml, WritesEveryProjection)
{
    using TM = DbTransverseMercatorPrjParamC;
    using L1 = DbLambertPrjParamC;
    using OM = DbObliqueMercatorPrjParamC;
    using L2 = DbLambert2PrjParamC;
    using PS = DbPolarStereographicPrjParamC;
    using RS = DbRectifiedSkewedOrthoPrjParamC;
    using DS = DbDoubleStereographicPrjParamC;
    const std::string origin = " falseE=0.001 falseN=0.002 lambda0=3";
    const std::pair<std::unique_ptr<DbPrjParamC>, std::string> cases[] = {
        {Projection<TM>(&TM::SetPhi0, &TM::SetZoneWidth, &TM::SetScale0),
         "transverseMercator" + origin + " phi0=4 zoneWidth=5 scale0=6"},
        {Numbered<DbUtmPrjParamC>(&DbUtmPrjParamC::SetHemisphere, &DbUtmPrjParamC::SetZoneNumber).Clone(),
         "UTM hemisphere=south zoneNumber=2"},
        {Projection<L1>(&L1::SetPhi0, &L1::SetScale), "lambertConformalConic" + origin + " phi0=4 scale=5"},
        {DbCustomizedPrjParamC().Clone(), "customizedMapProjection"},
        {Projection<OM>(&OM::SetPhi0, &OM::SetAngle, &OM::SetScale, &OM::SetAngleChoice),
         "obliqueMercator" + origin + " phi0=4 angle=5 scale=6"},
        {Projection<DbCassiniSoldnerPrjParamC>(&DbCassiniSoldnerPrjParamC::SetPhi0),
         "cassini-Soldner" + origin + " phi0=4"},
        {Projection<DbMercatorPrjParamC>(), "mercator" + origin},
        {Projection<L2>(&L2::SetPhi0, &L2::SetPhi1, &L2::SetPhi2),
         "lambertProjectionWithoutScale" + origin + " phi0=4 phi1=5 phi2=6"},
        {Projection<PS>(&PS::SetPhi0, &PS::SetScale0), "polarStereographic" + origin + " phi0=4 scale0=5"},
        {Projection<RS>(&RS::SetPhi0, &RS::SetAngle, &RS::SetScale0, &RS::SetRectify),
         "rectifiedSkewedOrthometric" + origin + " phi0=4 angle=5 angleChoice=gamma scale0=6 rectify=true"},
        {Projection<DS>(&DS::SetPhi0, &DS::SetScale), "doubleStereographic" + origin + " phi0=4 scale=5"}};
    DbTransformationSetRefC set;
    Change([&] { set = AddUtm32(*this); });
    m_oUnits = LxmlUnitsC(D::Kilometre, A::Mil);
    for (const auto& [parameters, expected] : cases) {
        Change([&] { set->GetProjection()->SetProjectionParameters(*parameters); });
        Export();
        EXPECT_EQ(Properties("//CoordinateSystem/Feature[@code='projection']"), "name=P type=" + expected);
    }
    EXPECT_NEAR(std::stod(Get("//Property[@label='semiMajorAxis']/@value")), 6378.137, 1e-9);
    EXPECT_NEAR(std::stod(Get("//Property[@label='1/flattening']/@value")), 298.257223563, 1e-9);
}

TEST_F(LandXml, WritesEveryTransformationAndTheModels)
{
    using H3 = DbHelmert3dTrfParamC;
    using H2 = DbHelmert2dTrfParamC;
    using A2 = DbAffine2dTrfParamC;
    using A1 = DbApprox1dTrfParamC;
    using C3 = DbAffineCol3dTrfParamC;
    DbTransformationSetRefC set;
    Change([&] {
        set = AddUtm32(*this);
        set->SetKind(DbTransformationSetC::TS_TwoStep);
        set->SetDatumTransformation(AddTransformation(
            Numbered<H3>(&H3::SetHeightKind, &H3::SetModelKind, &H3::SetRotationX, &H3::SetRotationY, &H3::SetRotationZ,
                         &H3::SetRotationOriginX, &H3::SetRotationOriginY, &H3::SetRotationOriginZ, &H3::SetShiftDX,
                         &H3::SetShiftDY, &H3::SetShiftDZ, &H3::SetScale)));
        DbHybrid3dTrfParamC hybrid;
        hybrid.SetHeightKind(2);
        hybrid.SetLocationTransformation(
            AddTransformation(Numbered<H2>(&H2::SetModelKind, &H2::SetRotation, &H2::SetRotationOriginX,
                                           &H2::SetRotationOriginY, &H2::SetShiftDX, &H2::SetShiftDY, &H2::SetScale)));
        hybrid.SetHeightTransformation(
            AddTransformation(Numbered<A1>(&A1::SetParA, &A1::SetParB, &A1::SetParC, &A1::SetX0, &A1::SetY0)));
        set->SetProjectedTransformation(AddTransformation(hybrid));
        set->SetLocalTransformation(AddTransformation(Numbered<A2>(&A2::SetA0, &A2::SetA1, &A2::SetA2, &A2::SetB0,
                                                                   &A2::SetB1, &A2::SetB2, &A2::SetX0, &A2::SetY0)));
        set->SetGeoidModel(DbGeoidModelC::CreateGeoidModel(this));
        set->GetGeoidModel()->SetFileName("a&b.gem");
        set->GetGeoidModel()->SetSystemKind(2);
        set->SetCSCSModel(DbCSCSModelC::CreateCSCSModel(this));
        set->GetCSCSModel()->SetModelKind(3);
    });
    m_oUnits = LxmlUnitsC(D::Kilometre, A::Mil);
    Export();
    const auto feature = [](const std::string& code) { return Properties("//Feature[@code='" + code + "']"); };
    EXPECT_EQ(
        feature("datumTransformation"),
        "name=T type=helmert3D rotationX=3 rotationY=4 rotationZ=5 rotationOriginalX=0.006 rotationOriginalY=0.007 "
        "rotationOriginalZ=0.008 shiftdX=0.009 shiftdY=0.01 shiftdZ=0.011 scale=12 heightKind=ellipsoidal "
        "transformationModel=molodensky");
    EXPECT_EQ(feature("projectedTransformation"), "name=T type=hybrid3D heightKind=orthometric");
    EXPECT_EQ(feature("locationTransformation"),
              "type=helmert2D rotation=2 rotationOriginalX=0.003 rotationOriginalY=0.004 "
              "shiftdX=0.005 shiftdY=0.006 scale=7 transformationModel=bursaWolf");
    EXPECT_EQ(feature("heightTransformation"),
              "type=affine1D parA=1 parB=2 parC=3 X0=0.004 Y0=0.005 heightKind=undefined");
    EXPECT_EQ(feature("localTransformation"), "name=T type=affine2D A0=1 A1=2 A2=3 B0=4 B1=5 B2=6 X0=0.007 Y0=0.008");
    EXPECT_EQ(feature("geoidModel"),
              "name= fileName=a&amp;b.gem geodeticDatumKind=WGS84 coordinateSystemKind=ellipsoidal");
    EXPECT_EQ(feature("CSCSModel"), "name= fileName= CSCSModelKind=grid");
    EXPECT_EQ(Properties("//Feature/Feature[@code='projection']"), "name=P type=UTM hemisphere=north zoneNumber=32");

    Change([&] {
        set->SetKind(DbTransformationSetC::TS_OneStep);
        set->SetLocalTransformation(AddTransformation(
            Numbered<C3>(&C3::SetA11, &C3::SetA12, &C3::SetA21, &C3::SetA22, &C3::SetA31, &C3::SetA32, &C3::SetLambda0,
                         &C3::SetPhi0, &C3::SetX0, &C3::SetY0, &C3::SetZ0, &C3::SetCharacteristicDistance,
                         &C3::SetSigmaXY, &C3::SetSigmaZ, &C3::SetNumObservations, &C3::SetNumPositions)));
    });
    Export();
    EXPECT_EQ(feature("projection"), "type=UTM hemisphere=north zoneNumber=32");
    EXPECT_EQ(
        feature("localTransformation"),
        "name=T type=affine3DWithIsotropCollocation A11=1 A12=2 A21=3 A22=4 A31=5 A32=6 lambda0=7 phi0=8 X0=0.009 "
        "Y0=0.01 Z0=0.011 characteristicDistance=0.012 sigmaXY=0.013 sigmaZ=0.014 observations=15 positions=16 "
        "heightKind=undefined");
}

TEST_F(LandXml, LeavesNoFileWhenStoppedInsideASetup)
{
    Change([&] { AddSurvey(); });
    long progress = 0;
    m_oHost.showProgress = [&](long percent) { progress = percent; };
    m_oHost.isEscPending = [&] { return progress > 80; };
    EXPECT_EQ(GetFailure([&] { Export(); }), FailureT::Cancelled);
    EXPECT_FALSE(std::filesystem::exists("out.xml"));
}
} // namespace
