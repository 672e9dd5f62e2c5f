#pragma once

#include "Alignbridge/RoadFile.h"
#include "Markupio/Controller.h"

#include <stdexcept>

namespace LandXmlToMqX {
// Lengths below this are left out of an alignment.
inline constexpr double SHORTEST = 0.001;

// The code of the Feature that names the vertices of a layer
inline constexpr const wchar_t* VERTEX_NAMES = L"VK Vertex Name";

class FileFaultC : public std::runtime_error {
public:
    enum KindT {
        Unreadable,
        BadNumber,
        EmptyLine,
        CurveRotation,
        InvalidCurve,
        SpiralRotation,
        UnsupportedSpiral,
        InvalidSpiral,
        EmptyIrregularLine,
        InvalidParabola,
        UnsupportedElement,
        ProfileBackwards,
        NotKept,
        NoGeometry,
        PointReference
    };

    FileFaultC(KindT, const std::string& place);

    const KindT kind;

    // "line 12: <Curve>"; may be empty
    const std::string place;
};

// A LandXML file and the rules by which its elements are read, for the converter and the alignment editor. Lengths come
// out in metres. All functions throw FileFaultC.
class RoadDocumentC {
public:
    using NodeT = XML::AnyXMLDocObjectC;
    using NodesT = std::vector<const NodeT*>;
    using ElementsT = std::vector<GMP::RefCountPtrC<GMP::SegmentC>>;

    explicit RoadDocumentC(const std::filesystem::path&);

    const NodeT& GetRoot() const { return *m_poRoot; }

    // At any depth below a node, which may be null; in the order of the file
    static NodesT FindAll(const NodeT*, std::wstring_view tag);
    static const NodeT* Find(const NodeT*, std::wstring_view tag);

    // Empty without the node or the attribute
    static std::wstring GetAttribute(const NodeT*, const std::wstring& name);

    // Without a value for a missing one, the attribute must be there.
    double GetLength(const NodeT&, const std::wstring& attribute, std::optional<double> missing = {}) const;

    // The first two numbers of its text, between blanks
    GMP::Point3DC GetPair(const NodeT&) const;

    // Points stand as northing and easting. Empty when the element has no such point
    GMP::Point3DC GetPoint(const NodeT& element, std::wstring_view tag) const;

    // The road: the first alignment with a plan, else the first; null without any
    const NodeT* FindRoad() const;

    // Of an Alignment
    ElementsT ReadPlan(const NodeT&) const;

    // x counts from the start chainage, and never runs backwards.
    ElementsT ReadProfile(const NodeT&, double start) const;

    // By internal chainage
    std::vector<EquationT> ReadEquations(const NodeT&) const;

    // In the order of the file, which is that of two at one place. A section without layers of its own, or with those
    // of the template of its name, is that template. One that lies beyond an end of the road by what rounding explains
    // stands on the end.
    std::vector<SectionT> ReadSections(const NodeT& alignment, const GMP::PolycurveC& profile, double start,
                                       double length) const;

    // Of the whole file
    std::vector<SectionT> ReadTemplates() const;

    [[noreturn]] void Fail(FileFaultC::KindT, const NodeT&) const;

private:
    double ToMetres(const NodeT&, double number) const;
    GMP::Point3DCollectionC GetList(const NodeT&) const;
    double GetRadius(const NodeT&, const std::wstring& attribute) const;
    bool IsClockwise(const NodeT&, FileFaultC::KindT unknown) const;
    GMP::RefCountPtrC<GMP::SegmentC> ReadElement(const NodeT&) const;
    GMP::RefCountPtrC<GMP::SegmentC> ReadCurve(const NodeT&) const;
    GMP::RefCountPtrC<GMP::SegmentC> ReadSpiral(const NodeT&) const;
    GMP::RefCountPtrC<GMP::SegmentC> ReadIrregularLine(const NodeT&) const;
    GMP::RefCountPtrC<GMP::SegmentC> ReadVerticalCurve(const GMP::Point3DC& before, const NodeT&,
                                                       const GMP::Point3DC& pi, const GMP::Point3DC& after,
                                                       const GMP::Point3DC& last, double rounding) const;
    LayerT ReadLayer(const NodeT&) const;
    SectionT ReadSection(const NodeT&) const;

    XML::ControllerC m_oParser;
    XML::DocObjectPtrT m_poRoot;
    double m_dFactor = 1;

    // The last decimal of the coordinates of plans, in metres; 0: they are not rounded
    double m_dRounding = 0;
};
} // namespace LandXmlToMqX
