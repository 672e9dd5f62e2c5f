#include "Common/StationBase/Config/LockCheck.h"

#include "Baselink/Archive.h"

namespace WBL {
namespace {
constexpr unsigned long TARGET_CHECK = 174;
constexpr unsigned long VERSION = 1;
} // namespace

bool LockCheckModelC::GetTargetCheck() const
{
    return m_bTargetCheck;
}

void LockCheckModelC::SetTargetCheck(bool on)
{
    m_bTargetCheck = on;
    Modified();
}

double LockCheckModelC::GetPositionTolerance() const
{
    return m_dPositionTolerance;
}

void LockCheckModelC::SetPositionTolerance(double tolerance)
{
    m_dPositionTolerance = tolerance;
    Modified();
}

bool LockCheckModelC::LoadConfigData()
{
    const LockCheckModelC defaults;
    bool isOn = defaults.m_bTargetCheck;
    double tolerance = defaults.m_dPositionTolerance;
    CPI::ConfigSetArchiveC archive(0, TARGET_CHECK);
    archive.SetConfigSetProxy(GetConfigSetProxy());
    if (archive.Load())
        archive >> isOn >> tolerance;
    SetTargetCheck(isOn);
    SetPositionTolerance(tolerance);
    return true;
}

bool LockCheckModelC::StoreConfigData()
{
    CPI::ConfigSetArchiveC archive(0, TARGET_CHECK, VERSION);
    archive.SetConfigSetProxy(GetConfigSetProxy());
    archive << m_bTargetCheck << m_dPositionTolerance;
    return archive.Store();
}
} // namespace WBL
