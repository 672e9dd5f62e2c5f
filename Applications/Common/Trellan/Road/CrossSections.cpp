#include "Applications/Common/Trellan/Road/CrossSections.h"

#include "Common/LineToolkit/Geometry/Elements.h"

namespace VKE {
namespace {
constexpr double ZERO = LandXmlToMqX::CENTRED;

// "R12:Top"
bool IsNamedByPlace(const StringC& name)
{
    const StringC place = name.substr(0, name.find(L':'));
    return place.size() < name.size() &&
           (place == L"CL" || (place.size() > 1 && (place[0] == L'L' || place[0] == L'R') &&
                               place.find_first_not_of(L"0123456789", 1) == place.npos));
}

template <class T>
std::size_t InsertAt(std::vector<T>& items, typename std::vector<T>::iterator place, T item)
{
    const auto index = static_cast<std::size_t>(place - items.begin());
    items.insert(place, std::move(item));
    return index;
}

// The vertices beyond one, to the left or right of it. False: one has reached the centreline
bool ShiftOuter(LayerDataC& layer, std::size_t index, bool isLeft, const VertexDataC& from, const VertexDataC& to)
{
    for (std::size_t i = isLeft ? 0 : index + 1; i < (isLeft ? index : layer.vertices.size()); ++i) {
        VertexDataC& vertex = layer.vertices[i];
        vertex.offset += to.offset - from.offset;
        vertex.height += to.height - from.height;
        if ((isLeft ? -vertex.offset : vertex.offset) <= ZERO)
            return false;
    }
    return true;
}

const LayerDataC* FindLayer(const TemplateDataC& shape, const StringC& name)
{
    const auto found = std::ranges::find(shape.layers, name, &LayerDataC::name);
    return found == shape.layers.end() ? nullptr : &*found;
}

bool IsSameVertex(const VertexDataC& a, const VertexDataC& b)
{
    return GTK::IsSame(a.offset, b.offset) && GTK::IsSame(a.height, b.height) && a.name == b.name;
}
} // namespace

std::optional<std::size_t> LayerDataC::FindCentre() const
{
    for (std::size_t i = vertices.size(); i-- > 0;)
        if (std::abs(vertices[i].offset) <= ZERO)
            return i;
    return std::nullopt;
}

double LayerDataC::GetCentreHeight() const
{
    const auto centre = FindCentre();
    return centre ? vertices[*centre].height : 0;
}

std::pair<std::size_t, std::size_t> LayerDataC::CountSides() const
{
    const std::size_t right = std::ranges::count_if(vertices, [](auto& vertex) { return vertex.offset > ZERO; });
    return {vertices.size() - right - FindCentre().has_value(), right};
}

bool LayerDataC::HasSameShape(const LayerDataC& other) const
{
    return vertices.size() == other.vertices.size() && CountSides() == other.CountSides();
}

void LayerDataC::EnsureCentre()
{
    if (FindCentre())
        return;
    const auto [left, right] = CountSides();
    VertexDataC centre;
    if (left > 0 && right > 0) {
        const VertexDataC &a = vertices[left - 1], &b = vertices[left];
        centre.height = a.height + (b.height - a.height) * a.offset / (a.offset - b.offset);
    }
    const auto place = vertices.insert(vertices.begin() + static_cast<long>(left), centre);
    place->name = LandXmlToMqX::MakeVertexName(vertices, left, name);
}

void LayerDataC::NameVertices()
{
    EnsureCentre();
    for (std::size_t i = 0; i < vertices.size(); ++i)
        if (vertices[i].name.empty() || IsNamedByPlace(vertices[i].name))
            vertices[i].name = LandXmlToMqX::MakeVertexName(vertices, i, name);
}

std::size_t LayerDataC::GetInner(std::size_t index) const
{
    const std::size_t centre = FindCentre().value();
    return index < centre ? index + 1 : index > centre ? index - 1 : index;
}

bool LayerDataC::HasOuterVertices(std::size_t index, std::optional<double> offset) const
{
    const bool hasLeft = index > 0, hasRight = index + 1 < vertices.size();
    if (index != FindCentre())
        return hasLeft && hasRight;
    return !offset ? hasLeft || hasRight : *offset <= ZERO ? hasLeft : hasRight;
}

std::optional<std::size_t> LayerDataC::Insert(std::size_t inner, const VertexDataC& vertex, bool movesOuter)
{
    const bool isLeft = vertex.offset <= ZERO;
    const std::size_t centre = FindCentre().value(), place = isLeft ? inner : inner + 1;
    LayerDataC changed = *this;
    if ((isLeft ? inner > centre : inner < centre) ||
        (movesOuter && !ShiftOuter(changed, inner, isLeft, vertices[inner], vertex)))
        return std::nullopt;
    changed.vertices.insert(changed.vertices.begin() + static_cast<long>(place), vertex);
    changed.NameVertices();
    *this = changed;
    return place;
}

bool LayerDataC::Replace(std::size_t index, const VertexDataC& vertex, bool movesOuter)
{
    const std::size_t centre = FindCentre().value();
    const VertexDataC& old = vertices.at(index);
    LayerDataC changed = *this;
    if (index == centre) {
        for (VertexDataC& each : changed.vertices)
            each.height += movesOuter ? vertex.height - old.height : 0;
    } else if ((index < centre) != (vertex.offset <= ZERO) ||
               (movesOuter && !ShiftOuter(changed, index, index < centre, old, vertex)))
    {
        return false;
    }
    changed.vertices[index] = {index == centre ? 0 : vertex.offset, vertex.height, old.name};
    *this = changed;
    return true;
}

bool LayerDataC::Delete(std::size_t index, bool movesOuter)
{
    const std::size_t centre = FindCentre().value();
    LayerDataC changed = *this;
    if (index == centre ||
        (movesOuter && !ShiftOuter(changed, index, index < centre, vertices.at(index), vertices[GetInner(index)])))
        return false;
    changed.vertices.erase(changed.vertices.begin() + static_cast<long>(index));
    changed.NameVertices();
    *this = changed;
    return true;
}

bool LayerDataC::IsOneSided() const
{
    const auto [left, right] = CountSides();
    return (left == 0) != (right == 0);
}

std::size_t LayerDataC::Mirror()
{
    const bool isLeft = FindCentre() != 0U;
    std::vector<VertexDataC> image(vertices.rbegin() + isLeft, vertices.rend() - !isLeft);
    for (VertexDataC& vertex : image)
        vertex = {-vertex.offset, vertex.height};
    vertices.insert(isLeft ? vertices.end() : vertices.begin(), image.begin(), image.end());
    NameVertices();
    return isLeft ? vertices.size() - 1 : 0;
}

std::size_t TemplateDataC::AddLayer(LayerDataC layer)
{
    const double height = layer.GetCentreHeight();
    const auto below =
        std::ranges::find_if(layers, [=](auto& each) { return each.GetCentreHeight() <= height + ZERO; });
    return InsertAt(layers, below, std::move(layer));
}

void TemplateDataC::SetReferenceHeight(double height, bool movesVertices)
{
    for (LayerDataC& layer : layers)
        for (VertexDataC& vertex : layer.vertices)
            if (!movesVertices && std::abs(vertex.offset) > ZERO)
                vertex.height += referenceHeight - height;
    referenceHeight = height;
}

bool TemplateDataC::HasSameContent(const TemplateDataC& other) const
{
    return referenceHeight == other.referenceHeight && HasSameLayers(other);
}

bool TemplateDataC::HasSameLayers(const TemplateDataC& other) const
{
    const auto hasTwin = [&](const LayerDataC& layer) {
        const LayerDataC* const twin = FindLayer(other, layer.name);
        return twin && std::ranges::equal(layer.vertices, twin->vertices, IsSameVertex);
    };
    return layers.size() == other.layers.size() && std::ranges::all_of(layers, hasTwin);
}

bool TemplateDataC::IsCompatible(const TemplateDataC& other) const
{
    const auto fits = [&](const LayerDataC& layer) {
        const LayerDataC* const namesake = FindLayer(other, layer.name);
        return !namesake || layer.HasSameShape(*namesake);
    };
    return layers.size() == other.layers.size() && std::ranges::all_of(layers, fits);
}

std::size_t TemplateDataC::EnsureLayerOne()
{
    if (const LayerDataC* const layer = FindLayer(*this, LAYER_ONE))
        return static_cast<std::size_t>(layer - layers.data());
    if (layers.empty())
        layers.emplace_back();
    layers[0].name = LAYER_ONE;
    layers[0].NameVertices();
    return 0;
}

const TemplateDataC* CrossSectionsDataC::FindTemplate(const StringC& wanted) const
{
    const auto found = std::ranges::lower_bound(templates, wanted, {}, &TemplateDataC::name);
    return found != templates.end() && found->name == wanted ? &*found : nullptr;
}

std::size_t CrossSectionsDataC::AddTemplate(TemplateDataC shape)
{
    const auto place = std::ranges::upper_bound(templates, shape.name, {}, &TemplateDataC::name);
    return InsertAt(templates, place, std::move(shape));
}

std::size_t CrossSectionsDataC::ReplaceTemplate(std::size_t index, TemplateDataC shape)
{
    for (auto& assignment : assignments)
        if (assignment.templateName == templates.at(index).name)
            assignment.templateName = shape.name;
    templates.erase(templates.begin() + static_cast<long>(index));
    return AddTemplate(std::move(shape));
}

std::size_t CrossSectionsDataC::Assign(const TemplateAssignmentDataC& section, std::optional<std::size_t> replaced)
{
    if (replaced && assignments.at(*replaced).station == section.station) {
        assignments[*replaced] = section;
        return *replaced;
    }
    if (replaced)
        assignments.erase(assignments.begin() + static_cast<long>(*replaced));
    const auto place = std::ranges::upper_bound(assignments, section.station, {}, &TemplateAssignmentDataC::station);
    return InsertAt(assignments, place, section);
}

bool CrossSectionsDataC::HasSingleLayers() const
{
    return std::ranges::all_of(templates, [](auto& shape) { return shape.layers.size() <= 1; });
}

void CrossSectionsDataC::EnsureLayerOne()
{
    for (TemplateDataC& shape : templates)
        if (!shape.layers.empty())
            shape.EnsureLayerOne();
}

std::optional<std::size_t> CrossSectionsDataC::FindEmpty() const
{
    const auto isOnCentreline = [](auto& vertex) {
        return std::abs(vertex.offset) <= ZERO && GTK::IsSame(vertex.height, 0);
    };
    const auto hasOnlyCentreline = [&](auto& layer) { return std::ranges::all_of(layer.vertices, isOnCentreline); };
    for (std::size_t i = 0; i < assignments.size(); ++i)
        if (const TemplateDataC* const shape = FindTemplate(assignments[i].templateName);
            !shape || std::ranges::all_of(shape->layers, hasOnlyCentreline))
            return i;
    return std::nullopt;
}

std::optional<std::size_t> CrossSectionsDataC::CheckAssignments(bool hasSingleLayers) const
{
    CrossSectionsDataC named = *this;
    if (hasSingleLayers)
        named.EnsureLayerOne();
    const auto shapeAt = [&](std::size_t i) { return named.FindTemplate(assignments[i].templateName); };
    for (std::size_t i = 1; i < assignments.size(); ++i)
        if (!shapeAt(i - 1)->IsCompatible(*shapeAt(i)))
            return i;
    return std::nullopt;
}

StringC MakeCopyName(const StringC& name, const std::vector<StringC>& taken)
{
    std::size_t end = name.size() > 4 && name.ends_with(L')') ? name.rfind(L'(') : name.npos;
    if (end != name.npos && end > 0 && name[end - 1] == L' ')
        --end;
    const StringC base = end == 0 ? name : name.substr(0, end);
    for (int number = 2;; ++number)
        if (const StringC copy = UTL::Format(L"%s (%d)", base, number); !IsNameTaken(copy, taken))
            return copy;
}

bool IsNameTaken(const StringC& name, const std::vector<StringC>& names, std::optional<std::size_t> own)
{
    for (std::size_t i = 0; i < names.size(); ++i)
        if (i != own && UTL::Compare(name, names[i], true) == 0)
            return true;
    return false;
}
} // namespace VKE
