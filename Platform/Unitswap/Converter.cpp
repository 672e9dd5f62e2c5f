#include "Unitswap/Converter.h"

#include "Unitswap/ConversionPlan.h"

#include <mutex>

namespace CVT {
namespace {
using SDI::CrsC;
using PlanPtrT = std::shared_ptr<const ConversionPlanC>;

PlanPtrT MakePlan(int kind)
{
    TransformationSetC set;
    set.SetKind(kind);
    return std::make_shared<const ConversionPlanC>(set);
}

struct ActiveT {
    std::shared_ptr<const TransformationSetC> set;
    PlanPtrT plan = MakePlan(TransformationSetC::TSK_NONE);
    std::mutex mutex;
};

ActiveT& GetActive()
{
    static ActiveT s_oActive;
    return s_oActive;
}

PlanPtrT GetActivePlan()
{
    ActiveT& active = GetActive();
    const std::lock_guard lock(active.mutex);
    return active.plan;
}
} // namespace

void SetActiveTransformationSet(std::shared_ptr<const TransformationSetC> set)
{
    PlanPtrT plan = set ? std::make_shared<const ConversionPlanC>(*set) : MakePlan(TransformationSetC::TSK_NONE);
    ActiveT& active = GetActive();
    const std::lock_guard lock(active.mutex);
    active.set.swap(set);
    active.plan.swap(plan);
}

std::shared_ptr<const TransformationSetC> GetActiveTransformationSet()
{
    ActiveT& active = GetActive();
    const std::lock_guard lock(active.mutex);
    return active.set;
}

ConverterC::ConverterC()
{
    static const PlanPtrT s_pNoSet = MakePlan(TransformationSetC::TSK_UNDEFINED);
    m_pPlan = s_pNoSet;
}

ConverterC::ConverterC(PlanPtrT plan) : m_pPlan(std::move(plan)) {}

ActiveCoordSysC::ActiveCoordSysC() : ConverterC(GetActivePlan()) {}

void ConverterC::InitializeFromTransformationSet(const TransformationSetC& set)
{
    m_pPlan = std::make_shared<const ConversionPlanC>(set);
}

int ConverterC::GetKind() const
{
    return m_pPlan->GetSet().GetKind();
}

const EllipsoidC* ConverterC::GetRefEllipsoid() const
{
    return m_pPlan->GetEllipsoid();
}

const GeoidModelC* ConverterC::GetGeoidModel() const
{
    return m_pPlan->GetSet().GetGeoidModel();
}

void ConverterC::SetGeoidModel(const GeoidModelC* model)
{
    TransformationSetC set = m_pPlan->GetSet();
    set.SetGeoidModel(model);
    InitializeFromTransformationSet(set);
}

const CSCSModelC* ConverterC::GetCSCSModel() const
{
    return m_pPlan->GetSet().GetCSCSModel();
}

void ConverterC::Convert2WGS84CartesianPosition(const SDI::PositionC& source, SDI::PositionC& target) const
{
    m_pPlan->Convert(source, target, CrsC::SK_Cartesian, CrsC::DK_WGS84);
}

void ConverterC::Convert2WGS84EllipsoidalPosition(const SDI::PositionC& source, SDI::PositionC& target) const
{
    m_pPlan->Convert(source, target, CrsC::SK_Ellipsoidal, CrsC::DK_WGS84);
}

void ConverterC::Convert2LocalCartesianPosition(const SDI::PositionC& source, SDI::PositionC& target) const
{
    m_pPlan->Convert(source, target, CrsC::SK_Cartesian, CrsC::DK_Local);
}

void ConverterC::Convert2LocalEllipsoidalPosition(const SDI::PositionC& source, SDI::PositionC& target) const
{
    m_pPlan->Convert(source, target, CrsC::SK_Ellipsoidal, CrsC::DK_Local);
}

void ConverterC::Convert2LocalGridPosition(const SDI::PositionC& source, SDI::PositionC& target) const
{
    m_pPlan->Convert(source, target, CrsC::SK_Grid, CrsC::DK_Local);
}

void ConverterC::Convert2LocalMathGridPosition(const SDI::PositionC& source, SDI::PositionC& target) const
{
    m_pPlan->ConvertToMathGrid(source, target);
}

bool ConverterC::Transform2OrthoHgt(SDI::PositionC& position) const
{
    return m_pPlan->TransformHeight(position, CrsC::HK_Orthometric);
}

bool ConverterC::Transform2EllipsHgt(SDI::PositionC& position) const
{
    return m_pPlan->TransformHeight(position, CrsC::HK_Ellipsoidal);
}

double ConverterC::GetGridScaleFactor(double north, double east) const
{
    return m_pPlan->GetGridScaleFactor(north, east);
}
} // namespace CVT
