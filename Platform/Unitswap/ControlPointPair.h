#pragma once

#include "Obsrecords/CoordinateQuality.h"
#include "Obsrecords/CoordinateReferenceSystem.h"

#include <cstdint>
#include <string>
#include <vector>

namespace CVT {

// One point in one of the two systems of a transformation.
class TransformationControlPointC {
public:
    TransformationControlPointC() = default;
    TransformationControlPointC(const std::wstring& pointId, int coordinateClass,
                                const SDI::CoordinateReferenceSystemC& crs, const SDI::CoordinatePointC& coords,
                                const SDI::CoordinateQualityC& quality)
        : m_strPointId(pointId),
          m_iCoordinateClass(coordinateClass),
          m_oCRS(crs),
          m_oCoords(coords),
          m_oQuality(quality)
    {}
    const std::wstring& GetPointId() const { return m_strPointId; }
    void SetPointId(const std::wstring& value) { m_strPointId = value; }
    int GetCoordinateClass() const { return m_iCoordinateClass; }
    void SetCoordinateClass(int value) { m_iCoordinateClass = value; }
    const SDI::CoordinateReferenceSystemC& GetCoordinateReferenceSystem() const { return m_oCRS; }
    void SetCoordinateReferenceSystem(const SDI::CoordinateReferenceSystemC& value) { m_oCRS = value; }
    const SDI::CoordinatePointC& GetCoordinatePoint() const { return m_oCoords; }
    void SetCoordinatePoint(const SDI::CoordinatePointC& value) { m_oCoords = value; }
    const SDI::CoordinateQualityC& GetCoordinateQuality() const { return m_oQuality; }

private:
    std::wstring m_strPointId;
    int m_iCoordinateClass = 0;
    SDI::CoordinateReferenceSystemC m_oCRS;
    SDI::CoordinatePointC m_oCoords;
    SDI::CoordinateQualityC m_oQuality;
};

// The same point in both systems: source = global or old, destination = local or new.
class ControlPointPairC {
public:
    enum StatusT : std::uint32_t { PS_Position = 1, PS_Height = 2 };

    const TransformationControlPointC& GetSourcePoint() const { return m_oSource; }
    void SetSourcePoint(const TransformationControlPointC& value) { m_oSource = value; }
    const TransformationControlPointC& GetDestinationPoint() const { return m_oDestination; }
    void SetDestinationPoint(const TransformationControlPointC& value) { m_oDestination = value; }

    // What the pair is used for: 1 position, 2 height.
    std::uint32_t GetStatus() const { return m_unStatus; }
    // First sets the bits of the first argument, then clears those of the second.
    void ModifyStatus(std::uint32_t set, std::uint32_t clear) { m_unStatus = (m_unStatus | set) & ~clear; }

    // Transformed source − destination: northing, easting, height.
    const SDI::CoordinatePointC& GetDestinationResidual() const { return m_oResidual; }
    void SetDestinationResidual(const SDI::CoordinatePointC& value) { m_oResidual = value; }

private:
    TransformationControlPointC m_oSource;
    TransformationControlPointC m_oDestination;
    std::uint32_t m_unStatus = 0;
    SDI::CoordinatePointC m_oResidual;
};

class ControlPointPairSetC {
public:
    void AddControlPointPair(const ControlPointPairC& pair) { m_aoPairs.push_back(pair); }
    // Past the end: std::out_of_range.
    ControlPointPairC& At(unsigned index) { return m_aoPairs.at(index); }
    const ControlPointPairC& At(unsigned index) const { return m_aoPairs.at(index); }
    unsigned GetCount() const { return static_cast<unsigned>(m_aoPairs.size()); }
    void Clear() { m_aoPairs.clear(); }

private:
    std::vector<ControlPointPairC> m_aoPairs;
};
} // namespace CVT
