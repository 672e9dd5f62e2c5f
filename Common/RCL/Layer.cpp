#include "Common/RCL/Layer.h"

namespace RCL {
bool LayerC::SetCentrelineId(unsigned long id)
{
    if (!GetStringlineById(id))
        return false;
    m_ulCentrelineId = id;
    return true;
}

bool LayerC::AddStringline(const StringlineT& line)
{
    if (line)
        m_aLines.push_back(line);
    return bool(line);
}

bool LayerC::GetIndex(unsigned long id, unsigned& index) const
{
    for (unsigned i = 0; id != 0 && i < m_aLines.size(); ++i) {
        if (m_aLines[i]->GetUniqueId() == id)
            return index = i, true;
    }
    return false;
}

LayerC::StringlineT LayerC::GetStringlineById(unsigned long id) const
{
    unsigned index = 0;
    return GetIndex(id, index) ? m_aLines[index] : nullptr;
}

LayerC::StringlineT LayerC::GetStringlineByIndex(unsigned index) const
{
    return index < m_aLines.size() ? m_aLines[index] : nullptr;
}

LayerC::StringlineT LayerC::GetStringlineBySequenceNumber(unsigned long number) const
{
    for (const StringlineT& line : m_aLines) {
        if (number != 0 && line->GetSequenceNumber() == number)
            return line;
    }
    return nullptr;
}

unsigned LayerC::GetStringlineCount(StringlinePropertyT properties) const
{
    return static_cast<unsigned>(std::count_if(m_aLines.begin(), m_aLines.end(), [&](const StringlineT& line) {
        return (!(properties & SLP_IN_LAYER_SURFACE) || line->IsInLayerSurface()) &&
               (!(properties & SLP_3D_GEOMETRY) || line->Has3DGeometry());
    }));
}
} // namespace RCL
