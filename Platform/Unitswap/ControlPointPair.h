#pragma once

#include <cstdint>
#include <string>

namespace CVT {
class ControlPointPairC;
class ControlPointPairSetC;
class TransformationControlPointC;
} // namespace CVT
namespace SDI {
class CoordinatePointC;
class CoordinateQualityC;
class CoordinateReferenceSystemC;
} // namespace SDI

namespace CVT {
// Value
class TransformationControlPointC {
public:
    TransformationControlPointC();
    TransformationControlPointC(const std::wstring& pointId, int coordinateClass,
                                const SDI::CoordinateReferenceSystemC& crs, const SDI::CoordinatePointC& coords,
                                const SDI::CoordinateQualityC& quality);
    const std::wstring& GetPointId() const;
    void SetPointId(const std::wstring&);
    int GetCoordinateClass() const;
    void SetCoordinateClass(int);
    const SDI::CoordinateReferenceSystemC& GetCoordinateReferenceSystem() const;
    void SetCoordinateReferenceSystem(const SDI::CoordinateReferenceSystemC&);
    const SDI::CoordinatePointC& GetCoordinatePoint() const;
    void SetCoordinatePoint(const SDI::CoordinatePointC&);
    const SDI::CoordinateQualityC& GetCoordinateQuality() const;
    void SetCoordinateQuality(const SDI::CoordinateQualityC&);
};

// Value; status 0
class ControlPointPairC {
public:
    const TransformationControlPointC& GetSourcePoint() const;
    void SetSourcePoint(const TransformationControlPointC&);
    const TransformationControlPointC& GetDestinationPoint() const;
    void SetDestinationPoint(const TransformationControlPointC&);

    // 1 used for position, 2 for height
    std::uint32_t GetStatus() const;
    void ModifyStatus(std::uint32_t set, std::uint32_t clear);

    const SDI::CoordinatePointC& GetDestinationResidual() const;
    void SetDestinationResidual(const SDI::CoordinatePointC&);
};
class ControlPointPairSetC {
public:
    void AddControlPointPair(const ControlPointPairC& pair);
    ControlPointPairC& At(unsigned index);
    const ControlPointPairC& At(unsigned index) const;
    unsigned GetCount() const;
    void Clear();
};
} // namespace CVT
