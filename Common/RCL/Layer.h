#pragma once

#include "Common/RCL/Stringline.h"

#include <vector>

namespace RCL {
// The stringlines of one surface of a road, one of which may be its centreline. What is not there is answered by null.
class LayerC : public GMP::RefCountC {
public:
    using StringlineT = GMP::RefCountPtrC<StringlineC>;

    const StringC& GetLayerName() const { return m_strName; }
    void SetLayerName(const StringC& name) { m_strName = name; }
    unsigned long GetUniqueId() const { return m_ulUniqueId; }
    void SetUniqueId(unsigned long id) { m_ulUniqueId = id; }

    // The feature that it was loaded from
    const ODM::DbFeatureRefC& GetFeatureRef() const { return m_oFeature; }
    void SetFeatureRef(const ODM::DbFeatureRefC& feature) { m_oFeature = feature; }

    // 0: none. Only a stringline of the layer can be its centreline.
    unsigned long GetCentrelineId() const { return m_ulCentrelineId; }
    bool SetCentrelineId(unsigned long id);
    StringlineT GetCentreline() const { return GetStringlineById(m_ulCentrelineId); }

    bool AddStringline(const StringlineT& line);
    StringlineT GetStringlineById(unsigned long id) const;

    // In the order in which they were added
    StringlineT GetStringlineByIndex(unsigned index) const;
    StringlineT GetStringlineBySequenceNumber(unsigned long number) const;
    bool GetIndex(unsigned long id, unsigned& index) const;

    // Those that have all of the properties
    unsigned GetStringlineCount(StringlinePropertyT properties = SLP_ALL) const;

private:
    unsigned long m_ulUniqueId = 0;
    unsigned long m_ulCentrelineId = 0;
    StringC m_strName;
    ODM::DbFeatureRefC m_oFeature;
    std::vector<StringlineT> m_aLines;
};
} // namespace RCL
