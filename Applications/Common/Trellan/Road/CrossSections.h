#pragma once

#include "Alignbridge/RoadFile.h"
#include "Toolbox/Text.h"

#include <optional>
#include <vector>

namespace VKE {
// The only layer of templates that have no choice of layers
inline constexpr const wchar_t* LAYER_ONE = L"Layer 1";

using VertexDataC = LandXmlToMqX::VertexT;

// A chain of vertices from the left over the centreline to the right. An edit that would bring a vertex onto the other
// side answers false or nothing, and changes nothing.
struct LayerDataC {
    StringC name{};
    std::vector<VertexDataC> vertices{};

    // The last vertex at offset 0
    std::optional<std::size_t> FindCentre() const;
    double GetCentreHeight() const;

    // Vertices left of the centreline, and right of it
    std::pair<std::size_t, std::size_t> CountSides() const;
    bool HasSameShape(const LayerDataC&) const;

    // Where there is none, on the surface between its neighbours
    void EnsureCentre();

    // --- Of a layer with a centre vertex

    // "L2", "CL", "R1"
    StringC GetPlaceName(std::size_t index) const { return LandXmlToMqX::GetPlaceName(vertices, index); }

    // By their places: "L2:Top", "CL:Top", "R1:Top". Names that another program has given stay.
    void NameVertices();

    // Its neighbour towards the centreline; the centre vertex is its own.
    std::size_t GetInner(std::size_t index) const;

    // Beyond that vertex; beyond the centre vertex on the side of the offset, or on any side when there is none
    bool HasOuterVertices(std::size_t index, std::optional<double> offset = {}) const;

    // Outside an inner vertex; answers its index. The vertices outside it may move along, as in the other edits.
    std::optional<std::size_t> Insert(std::size_t inner, const VertexDataC&, bool movesOuter);
    bool Replace(std::size_t index, const VertexDataC&, bool movesOuter);
    bool Delete(std::size_t index, bool movesOuter);

    bool IsOneSided() const;

    // Of a one-sided layer; answers the index of the outermost new vertex.
    std::size_t Mirror();
};

struct TemplateDataC {
    StringC name{};
    std::vector<LayerDataC> layers{}; // the highest first
    double referenceHeight = 0;

    // Answers its index.
    std::size_t AddLayer(LayerDataC);

    // Unless they move along, the vertices beside the centreline keep their elevations.
    void SetReferenceHeight(double height, bool movesVertices);

    // All but the name
    bool HasSameContent(const TemplateDataC&) const;
    bool HasSameLayers(const TemplateDataC&) const;

    // Stringlines can run from one to the other.
    bool IsCompatible(const TemplateDataC&) const;

    // The index of that layer. When there is none, the first layer gets the name, or one is made.
    std::size_t EnsureLayerOne();
};

struct TemplateAssignmentDataC {
    double station; // internal chainage
    StringC templateName;
};

struct CrossSectionsDataC {
    StringC name{};
    std::vector<TemplateDataC> templates{};             // by name
    std::vector<TemplateAssignmentDataC> assignments{}; // by station; of two at one place the first comes first

    // Null: none
    const TemplateDataC* FindTemplate(const StringC& name) const;

    // Each answers the new index. Cross sections follow their template to its new name.
    std::size_t AddTemplate(TemplateDataC);
    std::size_t ReplaceTemplate(std::size_t index, TemplateDataC);

    // Behind those at its station. In place of another: one that stays there keeps its order.
    std::size_t Assign(const TemplateAssignmentDataC&, std::optional<std::size_t> replaced = {});

    bool HasSingleLayers() const;
    void EnsureLayerOne();

    // The first cross section through which no line would run beside the centreline
    std::optional<std::size_t> FindEmpty() const;

    // The first cross section that does not fit the one before
    std::optional<std::size_t> CheckAssignments(bool hasSingleLayers) const;
};

// "A (2)" for "A" and for "A (7)", with the first number that is free
StringC MakeCopyName(const StringC& name, const std::vector<StringC>& taken);

template <class NamedT>
std::vector<StringC> GetNames(const std::vector<NamedT>& items)
{
    std::vector<StringC> names;
    for (const NamedT& item : items)
        names.push_back(item.name);
    return names;
}

// Whatever the case, and apart from the name at that index
bool IsNameTaken(const StringC& name, const std::vector<StringC>& names, std::optional<std::size_t> own = {});
} // namespace VKE
