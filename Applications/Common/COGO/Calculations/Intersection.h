#pragma once

#include "Applications/Common/COGO/Screens/Function.h"

namespace COG {
struct ResultT;

// A new point where two lines, circles or sights cross
class IntersectionControllerC : public FunctionControllerC {
public:
    IntersectionControllerC();

private:
    enum class MethodT : std::int16_t {
        AzimuthAzimuth = 1,
        AzimuthDistance,
        DistanceDistance,
        FourPoints,
        TwoStations
    };

    // What one of the two halves of the page describes
    enum class LocusT { Ray, Circle, Line, Sight };

    struct MethodInfoT;

    // What the two points of a sight may be
    struct SightChoiceT {
        std::vector<unsigned long> stations;
        std::vector<unsigned long> measured;
        bool isCurrentStation = false;
    };

    FieldsT GetFields() override;
    void ReadJob() override;
    void Draw(DrawingC&) override;
    void BeginRecord() override;
    void OnFieldChanged(long id) override;
    void OnConfigChanged() override;
    void OnF1Pressed() override;

    const MethodInfoT& GetMethod() const;
    LocusT GetLocus(int half) const;

    const std::array<PointRefT, 4>& GetPoints() const
    {
        return m_eMethod == MethodT::TwoStations ? m_aoSighted : m_aoPoints;
    }

    // Index of the half's first point
    int GetFirst(int half) const;

    FieldT GetPointField(int index);
    FieldsT GetFieldsOf(int half);
    FieldsT GetSightFields(int half);

    PositionC GetPlace(int index) const;
    double GetOffset(int half) const { return GetConfig().m_bUseOffsets ? m_adOffsets[half] : 0; }
    RayT GetRay(int half) const;
    CircleT GetCircle(int half) const;
    SightT GetSight(int half) const;
    SightedT IntersectSights() const;
    std::vector<PositionC> Calculate() const;

    void DrawLocus(DrawingC&, int half, const std::vector<PositionC>& solutions) const;
    void AddChecks(ResultT&) const;
    void WriteRecord(const PointRefT& stored);

    MethodT m_eMethod = MethodT::AzimuthAzimuth;
    std::array<PointRefT, 4> m_aoPoints;

    // Station, measured point, station, measured point
    std::array<PointRefT, 4> m_aoSighted;
    std::array<SightChoiceT, 2> m_aoSightChoices;

    std::array<double, 2> m_adAzimuths{};
    std::array<double, 2> m_adDistances{};
    std::array<double, 2> m_adOffsets{};
};
} // namespace COG
