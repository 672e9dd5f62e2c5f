#pragma once

#include "Unitswap/Geoid.h"
#include "Unitswap/Projection.h"
#include "Unitswap/Transformation.h"

#include <memory>
#include <string>

namespace SDI {
class PositionC;
}

namespace CVT {

class ConversionPlanC;

// What a job's coordinate system consists of. The setters copy, null removes.
class TransformationSetC {
public:
    // The stored set's kind + 1
    enum KindT {
        TSK_UNDEFINED = 0,
        TSK_NONE = 1,
        TSK_CLASSIC_3D = 2,
        TSK_ONE_STEP = 3,
        TSK_TWO_STEP = 4,
        TSK_LOCAL = 7,
        TSK_WGS84 = 9
    };
    int GetKind() const { return m_iKind; }
    void SetKind(int kind) { m_iKind = kind; }

    const std::wstring& GetName() const { return m_strName; }
    void SetName(const std::wstring& value) { m_strName = value; }
    const EllipsoidC* GetReferenceEllipsoid() const { return m_pReferenceEllipsoid.get(); }
    void SetReferenceEllipsoid(const EllipsoidC* value) { m_pReferenceEllipsoid = Copy(value); }
    const ProjectionC* GetProjection() const { return m_pProjection.get(); }
    void SetProjection(const ProjectionC* value) { m_pProjection = Copy(value); }
    const GeoidModelC* GetGeoidModel() const { return m_pGeoidModel.get(); }
    void SetGeoidModel(const GeoidModelC* value) { m_pGeoidModel = Copy(value); }
    const TransformationC* GetDatumTransformation() const { return m_pDatumTransformation.get(); }
    void SetDatumTransformation(const TransformationC* value) { m_pDatumTransformation = Copy(value); }
    const TransformationC* GetProjectedTransformation() const { return m_pProjectedTransformation.get(); }
    void SetProjectedTransformation(const TransformationC* value) { m_pProjectedTransformation = Copy(value); }
    const TransformationC* GetLocalTransformation() const { return m_pLocalTransformation.get(); }
    void SetLocalTransformation(const TransformationC* value) { m_pLocalTransformation = Copy(value); }
    const CSCSModelC* GetCSCSModel() const { return m_pCSCSModel.get(); }
    void SetCSCSModel(const CSCSModelC* value) { m_pCSCSModel = Copy(value); }

    // How the residuals of the local transformation's points are spread: 0 none, 1 1/D, 2 1/D², 3 1/D^1.5,
    // 4 multiquadratic.
    int GetResidualDistributionKind() const { return m_iResidualDistributionKind; }
    void SetResidualDistributionKind(int kind) { m_iResidualDistributionKind = kind; }

private:
    // The copies are never changed, so copies of the set share them.
    template <class T>
    static std::shared_ptr<const T> Copy(const T* value)
    {
        return value ? std::make_shared<const T>(*value) : nullptr;
    }

    int m_iKind = TSK_UNDEFINED;
    int m_iResidualDistributionKind = 0;
    std::wstring m_strName;
    std::shared_ptr<const EllipsoidC> m_pReferenceEllipsoid;
    std::shared_ptr<const ProjectionC> m_pProjection;
    std::shared_ptr<const GeoidModelC> m_pGeoidModel;
    std::shared_ptr<const TransformationC> m_pDatumTransformation;
    std::shared_ptr<const TransformationC> m_pProjectedTransformation;
    std::shared_ptr<const TransformationC> m_pLocalTransformation;
    std::shared_ptr<const CSCSModelC> m_pCSCSModel;
};

// The coordinate system of the job in use, for all threads; null = none. AppSystemInfoC::SetCurrentTransformationSet
// calls it.
void SetActiveTransformationSet(std::shared_ptr<const TransformationSetC> set);
std::shared_ptr<const TransformationSetC> GetActiveTransformationSet();

// Brings positions into another reference system. Source and target may be the same object; the target keeps the
// source's class, source, quality and undulation. Without height the result has none. Failures throw ErrorC and leave
// the target alone, except that after kind 61 it holds the new plan position with its old height.
class ConverterC {
public:
    // Without a set: WGS 84 cartesian and ellipsoidal only.
    ConverterC();

    void InitializeFromTransformationSet(const TransformationSetC& set);

    // Kind of the set; uninitialised 0.
    int GetKind() const;

    // The ellipsoid of the local system; null when the set has none. A one-step set stands on WGS 84.
    const EllipsoidC* GetRefEllipsoid() const;
    const GeoidModelC* GetGeoidModel() const;
    void SetGeoidModel(const GeoidModelC* model);
    const CSCSModelC* GetCSCSModel() const;

    void Convert2WGS84CartesianPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2WGS84EllipsoidalPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2LocalCartesianPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    void Convert2LocalEllipsoidalPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    // Heights become orthometric when the set has a geoid model.
    void Convert2LocalGridPosition(const SDI::PositionC& source, SDI::PositionC& target) const;
    // The local grid position after the set's local transformation, with the residuals of its points distributed.
    void Convert2LocalMathGridPosition(const SDI::PositionC& source, SDI::PositionC& target) const;

    // True when the height has the kind now. False: no height, or neither geoid model nor remembered undulation.
    [[nodiscard]] bool Transform2OrthoHgt(SDI::PositionC& position) const;
    [[nodiscard]] bool Transform2EllipsHgt(SDI::PositionC& position) const;

    // Length in the local grid / length on the ellipsoid at a local grid position. Throws ErrorC.
    double GetGridScaleFactor(double north, double east) const;

protected:
    explicit ConverterC(std::shared_ptr<const ConversionPlanC> plan);

private:
    std::shared_ptr<const ConversionPlanC> m_pPlan;
};

// On the set active at construction; none active: kind 1.
class ActiveCoordSysC : public ConverterC {
public:
    ActiveCoordSysC();
};
} // namespace CVT
