#pragma once

#include "Common/Converters/Colour.h"
#include "Common/Converters/JobReader.h"
#include "Shapecalc/Envelope.h"

#include <array>
#include <ostream>

namespace EXP {
// What a layer name cannot hold
inline constexpr std::wstring_view FORBIDDEN_IN_LAYER = L"<>/\\\":;?*|,='`";

// How a job is drawn
struct DxfStyleT {
    enum class LayersT { One, ByGroup, ByCode, ByAttributes, ByDescription };

    // A text beside every point
    struct LabelT {
        StringC layer{};
        unsigned long colour = 0;
        unsigned short decimals = 0;
        bool usesPointLayer = false;
    };
    enum LabelKindT { LK_PointId, LK_Coordinates, LK_Height, LK_Code, LK_Count };
    static bool HasDecimals(int kind) { return kind == LK_Coordinates || kind == LK_Height; }

    std::array<LabelT, LK_Count> m_aoLabels;
    unsigned long m_ulLabelMask = 0; // 1 << kind
    bool m_bSymbols = false;
    double m_dSize = 0.1; // of symbols, in metres; texts are three times as high
    LayersT m_eLayers = LayersT::One;
    bool m_bPolylines = true;
};

// Writes a drawing in the text form of DXF, release 12.
class DxfWriterC {
public:
    struct PointT {
        StringC id;
        GMP::VertexC place;
        SDI::PositionC::CoordinateClassEnumT coordinateClass = SDI::PositionC::CC_Measured;
        CodesT codes{};
    };

    // Unit: that of the drawing, in metres
    DxfWriterC(std::ostream&, const DxfStyleT&, bool withHeights, double unit);

    void BeginDocument(const GMP::EnvelopeC& extent);
    void WritePoint(const PointT&);
    void WriteFeature(const FeatureT&);
    void EndDocument();

private:
    struct AttributesT {
        std::string layer = "0";
        unsigned long colour = 0;
        long lineStyle = 0;
    };

    void WriteHeader(const GMP::EnvelopeC& extent);
    void WriteLineTypes();
    void WriteSymbols();
    void WriteLabel(const PointT&, int kind, const std::string& pointLayer);
    void WritePolyline(const FeatureT::PathT&, bool isClosed, const AttributesT&);
    void WriteLine(const GMP::VertexC& from, const GMP::VertexC& to, const AttributesT&);
    void WriteArc(const PieceT&, const AttributesT&);
    void WriteSlopingArc(const PieceT&, const AttributesT&, int halvingsLeft);
    void WriteAttributes(const AttributesT&);

    // Code: that of x
    void WriteXYZ(const GMP::VertexC&, int code = 10);

    void Group(int code, std::string_view value);
    void Real(int code, double value);
    void Length(int code, double metres);
    void Degrees(int code, double value);
    void Integer(int code, long value);

    std::ostream& m_oOut;
    const DxfStyleT m_oStyle;
    const bool m_bHeights;
    const double m_dUnit;
};
} // namespace EXP
