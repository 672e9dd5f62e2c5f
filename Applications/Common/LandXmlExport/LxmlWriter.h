#pragma once

#include "Applications/Common/LandXmlExport/LxmlUnits.h"
#include "Common/Converters/JobReader.h"

#include <ostream>

namespace EXP {
enum class LxmlVersionT { V10, V11, V12 };

// A text as it may stand in a document: in UTF-8, and escaped. Narrow texts are UTF-8 or Latin-1.
class XmlTextC {
public:
    XmlTextC(std::wstring_view);
    XmlTextC(const StringC& text) : XmlTextC(std::wstring_view(text)) {}
    XmlTextC(const std::string&);
    XmlTextC(const char* text) : XmlTextC(std::string(text)) {}

    const std::string& Get() const { return m_strBytes; }

private:
    std::string m_strBytes;
};

// Writes the elements of a LandXML document, each on a line of its own.
class LxmlWriterC {
public:
    static constexpr const char* MAKER = "Korvel Vantaro AG";

    // One without a value is left out.
    struct AttributeT {
        const char* name;
        std::optional<XmlTextC> value;
    };
    using AttributesT = std::vector<AttributeT>;
    using NameT = std::optional<StringC>;

    // The name that the document has for a job point, by its unique id; none: it is not in the document
    using PointNamesT = std::function<NameT(unsigned long)>;

    LxmlWriterC(std::ostream& out, LxmlVersionT version, const LxmlUnitsC& units, bool withHeights)
        : m_oOut(out), m_eVersion(version), m_oUnits(units), m_bHeights(withHeights)
    {}

    const LxmlUnitsC& GetUnits() const { return m_oUnits; }

    // End closes the innermost open element.
    void Start(const char* tag, const AttributesT& = {});
    void End();
    void WriteEmpty(const char* tag, const AttributesT&);

    // North, east and height as the content, if there is a place
    void WritePlace(const char* tag, const AttributesT&, const std::optional<GMP::VertexC>&, const char* tagEnd = ">");

    // Only version 1.2 has the name.
    void WriteFeatureStart(const char* code, const NameT& name = {});
    void WriteProperty(const XmlTextC& label, const XmlTextC& value);

    static std::string TimeStamp(double mjd);

    // The root, which stays open, and the units
    void WriteDocumentStart(double time);
    void WriteApplication(double time);

    void WritePointCodes(const CodesT&, const StringC& name);
    void WriteFreeCodes(const CodesT&);
    void WritePlanFeature(const FeatureT&, const PointNamesT&, bool withCodes);

private:
    void WriteTag(const char* tag, const AttributesT&, const char* end);
    std::string Coordinates(const GMP::VertexC&) const;
    void WritePiece(const PieceT&, const PointNamesT&);
    void WriteCode(const CodeT&, const SDI::DisplayAttributesC*, bool withLinework);
    void WriteDisplay(const SDI::DisplayAttributesC&);

    std::ostream& m_oOut;
    const LxmlVersionT m_eVersion;
    const LxmlUnitsC m_oUnits;
    const bool m_bHeights;
    std::vector<const char*> m_aszOpen;
};

// The value when the condition holds, for an attribute
template <class T>
std::optional<XmlTextC> If(bool condition, const T& value)
{
    return condition ? std::optional<XmlTextC>(value) : std::nullopt;
}

// The word for a stored number
inline const char* GetWord(long number, std::initializer_list<std::pair<long, const char*>> words,
                           const char* otherwise = "undefined")
{
    const auto* const found = std::ranges::find(words, number, &std::pair<long, const char*>::first);
    return found == words.end() ? otherwise : found->second;
}
} // namespace EXP
