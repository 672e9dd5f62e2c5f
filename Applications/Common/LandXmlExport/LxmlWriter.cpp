#include "Applications/Common/LandXmlExport/LxmlWriter.h"

#include "Common/Converters/Text.h"
#include "Unitswap/Unit.h"

namespace EXP {
namespace {
bool IsXmlCharacter(wchar_t c)
{
    return (c >= 0x20 && c < 0xD800) || (c >= 0xE000 && c < 0xFFFE) || (c >= 0x10000 && c <= 0x10FFFF);
}

// Null: it stands for itself
const wchar_t* GetEscape(wchar_t c)
{
    static constexpr std::pair<wchar_t, const wchar_t*> ESCAPES[] = {
        {L'"', L"&quot;"}, {L'&', L"&amp;"}, {L'\'', L"&apos;"}, {L'<', L"&lt;"},
        {L'>', L"&gt;"},   {L'\t', L"&#9;"}, {L'\n', L"&#10;"},  {L'\r', L"&#13;"}};
    for (const auto& [plain, escape] : ESCAPES) {
        if (c == plain)
            return escape;
    }
    return IsXmlCharacter(c) ? nullptr : L"\uFFFD";
}

bool IsPlain(char c)
{
    return c >= 0x20 && c < 0x7F && !GetEscape(c);
}

std::string Padded(int number, std::size_t digits)
{
    const std::string text = std::to_string(number);
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}
} // namespace

XmlTextC::XmlTextC(std::wstring_view text)
{
    StringC escaped;
    for (const wchar_t c : text) {
        if (const wchar_t* const escape = GetEscape(c))
            escaped += escape;
        else
            escaped += c;
    }
    m_strBytes = UTL::ToUtf8(escaped);
}

XmlTextC::XmlTextC(const std::string& text)
    : m_strBytes(std::ranges::all_of(text, IsPlain) ? text : XmlTextC(DecodeText(text)).Get())
{}

void LxmlWriterC::WriteTag(const char* tag, const AttributesT& attributes, const char* end)
{
    m_oOut << '<' << tag;
    for (const auto& [name, value] : attributes) {
        if (value)
            m_oOut << ' ' << name << "=\"" << value->Get() << '"';
    }
    m_oOut << end;
}

void LxmlWriterC::Start(const char* tag, const AttributesT& attributes)
{
    WriteTag(tag, attributes, ">\n");
    m_aszOpen.push_back(tag);
}

void LxmlWriterC::End()
{
    m_oOut << "</" << m_aszOpen.back() << ">\n";
    m_aszOpen.pop_back();
}

void LxmlWriterC::WriteEmpty(const char* tag, const AttributesT& attributes)
{
    WriteTag(tag, attributes, "/>\n");
}

std::string LxmlWriterC::Coordinates(const GMP::VertexC& place) const
{
    const std::string plan = m_oUnits.Length(place.GetY()) + " " + m_oUnits.Length(place.GetX());
    return m_bHeights && !std::isnan(place.GetZ()) ? plan + " " + m_oUnits.Length(place.GetZ()) : plan;
}

void LxmlWriterC::WritePlace(const char* tag, const AttributesT& attributes, const std::optional<GMP::VertexC>& place,
                             const char* tagEnd)
{
    WriteTag(tag, attributes, tagEnd);
    m_oOut << (place ? Coordinates(*place) : std::string()) << "</" << tag << ">\n";
}

void LxmlWriterC::WriteFeatureStart(const char* code, const NameT& name)
{
    Start("Feature", {{"name", m_eVersion == LxmlVersionT::V12 ? name : NameT()}, {"code", code}});
}

void LxmlWriterC::WriteProperty(const XmlTextC& label, const XmlTextC& value)
{
    WriteEmpty("Property", {{"label", label}, {"value", value}});
}

std::string LxmlWriterC::TimeStamp(double mjd)
{
    const auto at = Unit::SplitMjd(mjd);
    return Padded(at.year, 4) + "-" + Padded(at.month, 2) + "-" + Padded(at.day, 2) + "T" + Padded(at.hour, 2) + ":" +
           Padded(at.minute, 2) + ":" + Padded(at.second, 2);
}

void LxmlWriterC::WriteDocumentStart(double time)
{
    const std::string version = "1." + std::to_string(static_cast<int>(m_eVersion));
    const std::string space = "http://www.landxml.org/schema/LandXML-" + version;
    const std::string stamp = TimeStamp(time);
    m_oOut << "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
    Start("LandXML", {{"xmlns", space},
                      {"xmlns:xsi", "http://www.w3.org/2001/XMLSchema-instance"},
                      {"xsi:schemaLocation", space + " " + space + "/LandXML-" + version + ".xsd"},
                      {"version", version},
                      {"date", stamp.substr(0, stamp.find('T'))},
                      {"time", stamp.substr(stamp.find('T') + 1)},
                      {"readOnly", "false"},
                      {"language", "English"}});
    AttributesT names;
    for (const auto& [quantity, unit] : m_oUnits.GetNames())
        names.push_back({quantity, unit});
    if (m_eVersion != LxmlVersionT::V10)
        names.push_back({"elevationUnit", m_oUnits.GetElevationUnit()});
    Start("Units");
    WriteEmpty(m_oUnits.GetSystem(), names);
    End();
}

void LxmlWriterC::WriteApplication(double time)
{
    constexpr const char* WEB = "https://www.korvel-vantaro.example";
    Start("Application",
          {{"name", "LandXML Export"}, {"manufacturer", MAKER}, {"version", "5.10"}, {"manufacturerURL", WEB}});
    WriteEmpty("Author", {{"createdByEmail", "support@korvel-vantaro.example"},
                          {"company", MAKER},
                          {"companyURL", WEB},
                          {"timeStamp", TimeStamp(time)}});
    End();
}

void LxmlWriterC::WriteDisplay(const SDI::DisplayAttributesC& display)
{
    using D = SDI::DisplayAttributesC;
    WriteProperty("color", UTL::Format(L"0x%06lX", display.GetColour()));
    WriteProperty("style", GetWord(display.GetLineStyle(),
                                   {{D::LS_Dashed, "Dash"},
                                    {D::LS_Dotted, "Dot"},
                                    {D::LS_DashDot, "DashDot"},
                                    {D::LS_DashDotDot, "DashDotDot"}},
                                   "Solid"));
}

void LxmlWriterC::WriteCode(const CodeT& code, const SDI::DisplayAttributesC* display, bool withLinework)
{
    using D = ODM::DbCodeDescriptorC;
    WriteProperty("code", code.id);
    WriteProperty("codeDesc", code.description);
    if (display)
        WriteDisplay(*display);
    if (code.group)
        WriteProperty("codeGroup", *code.group);
    if (withLinework && (code.linework == D::SF_Line || code.linework == D::SF_Area))
        WriteProperty("codeLineWork", code.linework == D::SF_Line ? "Line" : "Area");
    for (const auto& [name, value] : code.attributes)
        WriteProperty(name, value);
}

void LxmlWriterC::WritePointCodes(const CodesT& codes, const StringC& name)
{
    for (const auto& code : codes) {
        WriteFeatureStart("pointCode", name);
        WriteCode(code, nullptr, true);
        End();
    }
}

void LxmlWriterC::WriteFreeCodes(const CodesT& codes)
{
    for (const auto& code : codes) {
        WriteFeatureStart("freeCode");
        WriteProperty("timeStamp", TimeStamp(code.editTime));
        WriteCode(code, nullptr, false);
        End();
    }
}

void LxmlWriterC::WritePlanFeature(const FeatureT& feature, const PointNamesT& names, bool withCodes)
{
    if (feature.isArea)
        Start("Parcel", {{"name", feature.id}, {"area", m_oUnits.Area(feature.GetArea())}});
    else
        Start("PlanFeature", {{"name", feature.id}});
    Start("CoordGeom");
    for (const auto& path : feature.paths) {
        for (const auto& piece : path) {
            if (piece.from.GetID() == 0 || piece.from.GetID() != piece.to.GetID())
                WritePiece(piece, names);
        }
    }
    End();
    for (std::size_t i = 0; withCodes && i < std::max<std::size_t>(feature.codes.size(), 1); ++i) {
        WriteFeatureStart(feature.isArea ? "areaCode" : "lineCode", feature.id);
        feature.codes.empty() ? WriteDisplay(feature.display) : WriteCode(feature.codes[i], &feature.display, false);
        End();
    }
    End();
}

void LxmlWriterC::WritePiece(const PieceT& piece, const PointNamesT& names)
{
    const bool isArc = piece.kind == PieceT::KindT::Arc, isIrregular = piece.kind == PieceT::KindT::Irregular;
    if (isArc)
        Start("Curve", {{"length", m_oUnits.Length(piece.radius * std::abs(piece.turn))},
                        {"rot", piece.turn < 0 ? "cw" : "ccw"}});
    else
        Start(isIrregular ? "IrregularLine" : "Line");
    WritePlace("Start", {{"pntRef", names(piece.from.GetID())}}, piece.from);
    if (isArc)
        WritePlace("Center", {}, GMP::VertexC(piece.centre.GetX(), piece.centre.GetY()));
    WritePlace("End", {{"pntRef", names(piece.to.GetID())}}, piece.to);
    if (isIrregular) {
        const auto listed = [this](const GMP::VertexC& end) {
            return Coordinates({end.GetX(), end.GetY(), std::isnan(end.GetZ()) ? 0 : end.GetZ()});
        };
        m_oOut << (m_bHeights ? "<PntList3D>" : "<PntList2D>") << listed(piece.from) << ' ' << listed(piece.to)
               << (m_bHeights ? "</PntList3D>\n" : " </PntList2D>\n");
    }
    if (const auto mid = names(piece.midPoint)) {
        WriteFeatureStart("mid");
        WriteProperty("pntRef", *mid);
        End();
    }
    End();
}
} // namespace EXP
