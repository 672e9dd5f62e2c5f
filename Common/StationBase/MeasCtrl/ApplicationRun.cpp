#include "Common/StationBase/MeasCtrl/ApplicationRun.h"

#include "Appframe/Jobs/WriteToJob.h"
#include "Common/StationBase/MeasCtrl/MeasResults.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"

#include <utility>

namespace WBL {
namespace {
// The result of a point stays when the point is deleted, and does not count.
bool IsEmpty(const ODM::DbApplicationC& record)
{
    if (record.GetWMXMeasurementSet())
        return false;
    for (const auto& result : ODM::Each(record.GetPointResultSet())) {
        const auto& point = result->GetTechnicalPoint();
        if (point.IsInDB() && !(point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
            return false;
    }
    return true;
}
} // namespace

unsigned long GetFirmwareVersion()
{
    auto* const configurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
    NCF::NimboVersionC version;
    if (configurator)
        configurator->getVersion(version);
    return version.m_aoEntries[0].getVersionAsInt();
}

ApplicationRunC::ApplicationRunC(StringC name, unsigned long application, unsigned long version,
                                 std::function<void(ODM::DbApplicationC&)> fill,
                                 ODM::DbApplicationC::ApplDomainKindT domain)
    : m_strName(std::move(name)),
      m_ulApplication(application),
      m_ulVersion(version),
      m_fnFill(std::move(fill)),
      m_eDomain(domain)
{}

bool ApplicationRunC::Prepare(MeasurementC& measurement)
{
    if (std::exchange(m_bSetupChanged, false) || !m_oRecord.IsInDB()) {
        End();
        m_oRecord = measurement.CreateApplication(m_strName.c_str(), m_eDomain, m_ulApplication, m_ulVersion);
        const auto fill = [this] {
            m_fnFill(*m_oRecord);
            return true;
        };
        if (m_oRecord.IsNull() || (m_fnFill && !ABL::WriteToJob(fill))) {
            End();
            return false;
        }
    }
    measurement.GetMeasResults()->SetApplication(m_oRecord);
    return true;
}

void ApplicationRunC::End()
{
    if (m_oRecord.IsInDB()) {
        ABL::WriteToJob([this] {
            if (IsEmpty(*m_oRecord))
                m_oRecord->DeleteObject();
            return true;
        });
    }
    m_oRecord.Clear();
}
} // namespace WBL
