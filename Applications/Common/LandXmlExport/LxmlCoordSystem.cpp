#include "Applications/Common/LandXmlExport/LxmlCoordSystem.h"

#include "Jobstore/DbCoordSystem.h"

namespace EXP {
namespace {
using namespace ODM;
using SDI::CrsC;

constexpr int DECIMALS = 15;

// One property of a transformation or projection, whose parameters are a B. Without a text it is left out.
template <class B>
struct PropertyT {
    const char* label;
    std::function<std::optional<XmlTextC>(const B&, const LxmlUnitsC&)> getText;
};

template <class B>
struct MethodT {
    long kind;
    const char* type;
    std::vector<PropertyT<B>> properties;
};

template <class P>
using BaseOfT = std::conditional_t<std::is_base_of_v<DbTrfParamC, P>, DbTrfParamC, DbPrjParamC>;

template <class P, class T, class F>
PropertyT<BaseOfT<P>> Property(const char* label, T (P::*get)() const, F format)
{
    return {label, [=](const BaseOfT<P>& parameters, const LxmlUnitsC& units) -> std::optional<XmlTextC> {
                return format((static_cast<const P&>(parameters).*get)(), units);
            }};
}

auto Length(const char* label, auto get)
{
    return Property(label, get, [](double value, const LxmlUnitsC& units) { return units.Length(value, DECIMALS); });
}

auto Angle(const char* label, auto get)
{
    return Property(label, get, [](double value, const LxmlUnitsC& units) { return units.Angle(value, DECIMALS); });
}

auto Number(const char* label, auto get)
{
    return Property(label, get, [](double value, const LxmlUnitsC&) { return LxmlUnitsC::Number(value, DECIMALS); });
}

auto Integer(const char* label, auto get)
{
    return Property(label, get, [](long value, const LxmlUnitsC&) { return std::to_string(value); });
}

// The words are those of the value "first" and the next one.
auto Choice(const char* label, auto get, long first, const char* one, const char* other, const char* otherwise)
{
    return Property(label, get, [=](long value, const LxmlUnitsC&) {
        const char* const word = GetWord(value, {{first, one}, {first + 1, other}}, otherwise);
        return word ? std::optional<XmlTextC>(word) : std::nullopt;
    });
}

template <class P>
auto HeightKind()
{
    return Choice("heightKind", &P::GetHeightKind, CrsC::HK_Ellipsoidal, "ellipsoidal", "orthometric", "undefined");
}

template <class P>
auto Model()
{
    return Choice("transformationModel", &P::GetModelKind, 1, "bursaWolf", "molodensky", "undefined");
}

template <class P>
auto AngleChoice()
{
    return Choice("angleChoice", &P::GetAngleChoice, 0, "gamma", "alpha", nullptr);
}

template <class P>
MethodT<BaseOfT<P>> Method(const char* type, std::vector<PropertyT<BaseOfT<P>>> properties)
{
    return {P().GetKind(), type, std::move(properties)};
}

// A projection whose properties begin with its false origin and central meridian
template <class P>
MethodT<DbPrjParamC> Projection(const char* type, std::vector<PropertyT<DbPrjParamC>> further)
{
    further.insert(further.begin(), {Length("falseE", &P::GetFalseEasting), Length("falseN", &P::GetFalseNorthing),
                                     Angle("lambda0", &P::GetLambda0)});
    return Method<P>(type, std::move(further));
}

// clang-format off
std::vector<MethodT<DbTrfParamC>> GetTransformations()
{
    using H3 = DbHelmert3dTrfParamC;
    using H2 = DbHelmert2dTrfParamC;
    using A2 = DbAffine2dTrfParamC;
    using A1 = DbApprox1dTrfParamC;
    using C3 = DbAffineCol3dTrfParamC;
    return {
        Method<H3>("helmert3D", {
            Angle("rotationX", &H3::GetRotationX), Angle("rotationY", &H3::GetRotationY),
            Angle("rotationZ", &H3::GetRotationZ), Length("rotationOriginalX", &H3::GetRotationOriginX),
            Length("rotationOriginalY", &H3::GetRotationOriginY), Length("rotationOriginalZ", &H3::GetRotationOriginZ),
            Length("shiftdX", &H3::GetShiftDX), Length("shiftdY", &H3::GetShiftDY), Length("shiftdZ", &H3::GetShiftDZ),
            Number("scale", &H3::GetScale), HeightKind<H3>(), Model<H3>()}),
        Method<H2>("helmert2D", {
            Angle("rotation", &H2::GetRotation), Length("rotationOriginalX", &H2::GetRotationOriginX),
            Length("rotationOriginalY", &H2::GetRotationOriginY), Length("shiftdX", &H2::GetShiftDX),
            Length("shiftdY", &H2::GetShiftDY), Number("scale", &H2::GetScale), Model<H2>()}),
        Method<A2>("affine2D", {
            Number("A0", &A2::GetA0), Number("A1", &A2::GetA1), Number("A2", &A2::GetA2),
            Number("B0", &A2::GetB0), Number("B1", &A2::GetB1), Number("B2", &A2::GetB2),
            Length("X0", &A2::GetX0), Length("Y0", &A2::GetY0)}),
        Method<A1>("affine1D", {
            Number("parA", &A1::GetParA), Number("parB", &A1::GetParB), Number("parC", &A1::GetParC),
            Length("X0", &A1::GetX0), Length("Y0", &A1::GetY0), HeightKind<A1>()}),
        Method<DbHybrid3dTrfParamC>("hybrid3D", {HeightKind<DbHybrid3dTrfParamC>()}),
        Method<C3>("affine3DWithIsotropCollocation", {
            Number("A11", &C3::GetA11), Number("A12", &C3::GetA12), Number("A21", &C3::GetA21),
            Number("A22", &C3::GetA22), Number("A31", &C3::GetA31), Number("A32", &C3::GetA32),
            Angle("lambda0", &C3::GetLambda0), Angle("phi0", &C3::GetPhi0),
            Length("X0", &C3::GetX0), Length("Y0", &C3::GetY0), Length("Z0", &C3::GetZ0),
            Length("characteristicDistance", &C3::GetCharacteristicDistance),
            Length("sigmaXY", &C3::GetSigmaXY), Length("sigmaZ", &C3::GetSigmaZ),
            Integer("observations", &C3::GetNumObservations), Integer("positions", &C3::GetNumPositions),
            HeightKind<C3>()}),
    };
}

std::vector<MethodT<DbPrjParamC>> GetProjections()
{
    using TM = DbTransverseMercatorPrjParamC;
    using UT = DbUtmPrjParamC;
    using L1 = DbLambertPrjParamC;
    using OM = DbObliqueMercatorPrjParamC;
    using CS = DbCassiniSoldnerPrjParamC;
    using L2 = DbLambert2PrjParamC;
    using PS = DbPolarStereographicPrjParamC;
    using RS = DbRectifiedSkewedOrthoPrjParamC;
    using DS = DbDoubleStereographicPrjParamC;
    return {
        Projection<TM>("transverseMercator", {
            Angle("phi0", &TM::GetPhi0), Angle("zoneWidth", &TM::GetZoneWidth), Number("scale0", &TM::GetScale0)}),
        Method<UT>("UTM", {
            Choice("hemisphere", &UT::GetHemisphere, 0, "north", "south", "unknown"),
            Integer("zoneNumber", &UT::GetZoneNumber)}),
        Projection<L1>("lambertConformalConic", {Angle("phi0", &L1::GetPhi0), Number("scale", &L1::GetScale)}),
        Method<DbCustomizedPrjParamC>("customizedMapProjection", {}),
        Projection<OM>("obliqueMercator", {
            Angle("phi0", &OM::GetPhi0), Angle("angle", &OM::GetAngle), AngleChoice<OM>(),
            Number("scale", &OM::GetScale)}),
        Projection<CS>("cassini-Soldner", {Angle("phi0", &CS::GetPhi0)}),
        Projection<DbMercatorPrjParamC>("mercator", {}),
        Projection<L2>("lambertProjectionWithoutScale", {
            Angle("phi0", &L2::GetPhi0), Angle("phi1", &L2::GetPhi1), Angle("phi2", &L2::GetPhi2)}),
        Projection<PS>("polarStereographic", {Angle("phi0", &PS::GetPhi0), Number("scale0", &PS::GetScale0)}),
        Projection<RS>("rectifiedSkewedOrthometric", {
            Angle("phi0", &RS::GetPhi0), Angle("angle", &RS::GetAngle), AngleChoice<RS>(),
            Number("scale0", &RS::GetScale0), Choice("rectify", &RS::GetRectify, 0, "false", "true", nullptr)}),
        Projection<DS>("doubleStereographic", {Angle("phi0", &DS::GetPhi0), Number("scale", &DS::GetScale)}),
    };
}
// clang-format on

template <class B>
void WriteParameters(LxmlWriterC& out, const std::vector<MethodT<B>>& methods, const B* parameters)
{
    const auto method = std::ranges::find(methods, parameters ? parameters->GetKind() : 0, &MethodT<B>::kind);
    if (method == methods.end())
        return out.WriteProperty("type", "undefined");
    out.WriteProperty("type", method->type);
    for (const auto& property : method->properties) {
        if (const auto text = property.getText(*parameters, out.GetUnits()))
            out.WriteProperty(property.label, *text);
    }
}

// A feature for the record, if there is one: its name, then what the function writes
template <class R>
void WritePart(LxmlWriterC& out, const char* code, const DbRefT<R>& record, bool withName, const auto& write)
{
    if (record.IsNull())
        return;
    out.WriteFeatureStart(code);
    if (withName)
        out.WriteProperty("name", record->GetName());
    write(*record);
    out.End();
}

void WriteProjection(LxmlWriterC& out, const DbProjectionRefC& record, bool withName)
{
    WritePart(out, "projection", record, withName, [&](const DbProjectionC& projection) {
        WriteParameters(out, GetProjections(), projection.GetProjectionParameters());
    });
}

void WriteTransformation(LxmlWriterC& out, const DbTransformationC& transformation)
{
    const auto writeParameters = [&](const DbTransformationC& part) {
        WriteParameters(out, GetTransformations(), part.GetTransformationParameters());
    };
    writeParameters(transformation);
    if (const auto* const hybrid =
            dynamic_cast<const DbHybrid3dTrfParamC*>(transformation.GetTransformationParameters())) {
        WritePart(out, "locationTransformation", hybrid->GetLocationTransformation(), false, writeParameters);
        WritePart(out, "heightTransformation", hybrid->GetHeightTransformation(), false, writeParameters);
    }
}

// The projection of a one-step or two-step system belongs to its projected transformation.
void WriteTransformations(LxmlWriterC& out, const DbTransformationSetC& set)
{
    const bool isTwoStep = set.GetKind() == set.TS_TwoStep;
    const bool isNested = !set.GetProjectedTransformation().IsNull() && (isTwoStep || set.GetKind() == set.TS_OneStep);
    const auto write = [&](const DbTransformationC& transformation) { WriteTransformation(out, transformation); };
    WritePart(out, "datumTransformation", set.GetDatumTransformation(), true, write);
    if (!isNested)
        WriteProjection(out, set.GetProjection(), true);
    WritePart(out, "projectedTransformation", set.GetProjectedTransformation(), true, [&](const auto& projected) {
        write(projected);
        if (isNested)
            WriteProjection(out, set.GetProjection(), isTwoStep);
    });
    WritePart(out, "localTransformation", set.GetLocalTransformation(), true, write);
}

void WriteModels(LxmlWriterC& out, const DbTransformationSetC& set)
{
    WritePart(out, "ellipsoid", set.GetReferenceEllipsoid(), true, [&](const DbEllipsoidC& ellipsoid) {
        out.WriteProperty("semiMajorAxis", out.GetUnits().Length(ellipsoid.GetSemiMajorAxis(), DECIMALS));
        out.WriteProperty("1/flattening", LxmlUnitsC::Number(1 / ellipsoid.GetFlattening(), DECIMALS));
    });
    WritePart(out, "geoidModel", set.GetGeoidModel(), true, [&](const DbGeoidModelC& geoid) {
        out.WriteProperty("fileName", geoid.GetFileName());
        out.WriteProperty("geodeticDatumKind",
                          GetWord(geoid.GetDatumKind(),
                                  {{CrsC::DK_WGS84, "WGS84"}, {CrsC::DK_Local, "local"}, {CrsC::DK_Local2, "local2"}}));
        out.WriteProperty("coordinateSystemKind", GetWord(geoid.GetSystemKind(), {{CrsC::SK_Cartesian, "cartesian"},
                                                                                  {CrsC::SK_Ellipsoidal, "ellipsoidal"},
                                                                                  {CrsC::SK_Grid, "grid"},
                                                                                  {CrsC::SK_Vertical, "vertical"}}));
    });
    WritePart(out, "CSCSModel", set.GetCSCSModel(), true, [&](const DbCSCSModelC& model) {
        out.WriteProperty("fileName", model.GetFileName());
        out.WriteProperty("CSCSModelKind",
                          GetWord(model.GetModelKind(), {{1, "cartesian"}, {2, "geodetic"}, {3, "grid"}}));
    });
}

LxmlWriterC::NameT GetName(const auto& record)
{
    return record.IsNull() ? LxmlWriterC::NameT() : record->GetName();
}
} // namespace

void WriteCoordinateSystem(LxmlWriterC& out, const DbTransformationSetRefC& set)
{
    if (set.IsNull())
        return out.WriteEmpty("CoordinateSystem",
                              {{"name", "None"}, {"horizontalDatum", ""}, {"verticalDatum", ""}, {"fileLocation", ""}});
    out.Start("CoordinateSystem", {{"name", set->GetName()},
                                   {"horizontalDatum", "Local"},
                                   {"verticalDatum", "Local"},
                                   {"ellipsoidName", GetName(set->GetReferenceEllipsoid())},
                                   {"projectedCoordinateSystemName", GetName(set->GetProjection())},
                                   {"fileLocation", ""}});
    WriteTransformations(out, *set);
    WriteModels(out, *set);
    out.End();
}
} // namespace EXP
