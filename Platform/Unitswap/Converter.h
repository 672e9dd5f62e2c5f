#pragma once

#include <memory>
#include <string>

namespace CVT {
class ActiveCoordSysC;
class CSCSModelC;
class ConverterC;
class EllipsoidC;
class GeoidModelC;
class ProjectionC;
class TransformationC;
class TransformationSetC;
} // namespace CVT
namespace SDI {
class PositionC;
}

namespace CVT {
// Value; setters copy, null removes
class TransformationSetC {
public:
    enum KindT {
        TSK_UNDEFINED = 0,
        TSK_NONE = 1,
        TSK_CLASSIC_3D = 2,
        TSK_ONE_STEP = 3,
        TSK_TWO_STEP = 4,
        TSK_LOCAL = 7,
        TSK_WGS84 = 9
    };

    // The stored set's kind + 1
    int GetKind() const;
    void SetKind(int kind);

    const std::wstring& GetName() const;
    void SetName(const std::wstring&);
    const EllipsoidC* GetReferenceEllipsoid() const;
    void SetReferenceEllipsoid(const EllipsoidC*);
    const ProjectionC* GetProjection() const;
    void SetProjection(const ProjectionC*);
    const GeoidModelC* GetGeoidModel() const;
    void SetGeoidModel(const GeoidModelC*);
    const TransformationC* GetDatumTransformation() const;
    void SetDatumTransformation(const TransformationC*);
    const TransformationC* GetProjectedTransformation() const;
    void SetProjectedTransformation(const TransformationC*);
    const TransformationC* GetLocalTransformation() const;
    void SetLocalTransformation(const TransformationC*);
    const CSCSModelC* GetCSCSModel() const;
    void SetCSCSModel(const CSCSModelC*);

    // 0 none, 1 1/D, 2 1/D², 3 1/D^1.5, 4 multiquadratic
    int GetResidualDistributionKind() const;
    void SetResidualDistributionKind(int kind);
};

// AppSystemInfoC::SetCurrentTransformationSet calls it; null = none
void SetActiveTransformationSet(std::shared_ptr<const TransformationSetC> set);

std::shared_ptr<const TransformationSetC> GetActiveTransformationSet();

class ConverterC {
    // No set: WGS 84 cartesian and ellipsoidal only
public:
    ConverterC();

    void InitializeFromTransformationSet(const TransformationSetC& set);

    // Kind of the set; uninitialised 0
    int GetKind() const;

    const EllipsoidC* GetRefEllipsoid() const;
    const GeoidModelC* GetGeoidModel() const;
    void SetGeoidModel(const GeoidModelC* model);
    const CSCSModelC* GetCSCSModel() const;
    void Convert2WGS84CartesianPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2WGS84EllipsoidalPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2LocalCartesianPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2LocalEllipsoidalPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2LocalGridPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2LocalMathGridPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    bool Transform2OrthoHgt(SDI::PositionC& position) const;
    bool Transform2EllipsHgt(SDI::PositionC& position) const;
};

// On the set active at construction; none active: kind 1
class ActiveCoordSysC : public ConverterC {
public:
    ActiveCoordSysC();
};
} // namespace CVT
