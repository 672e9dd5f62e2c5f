#include "Jobstore/DbApplication.h"

#include "Jobstore/DbPoint.h"
#include "Jobstore/DbPointRecords.h"
#include "Jobstore/Records.h"
#include "Jobstore/Results.h"

namespace ODM {
DbApplicationC::DbApplicationC(const StringC& name, long domainKind, ApplTypeT type)
    : m_strApplId(name), m_eApplDomainKind(static_cast<ApplDomainKindT>(domainKind)), m_ulApplType(type)
{}

DbApplicationC* DbApplicationC::CreateApplication(DbDatabaseC* database, const DbApplicationC* prototype)
{
    return Create(database, prototype);
}

bool DbApplicationC::HasPointResults() const
{
    return GetPointResultSet() != nullptr;
}

const DbPointResultSetC* DbApplicationC::GetPointResultSet() const
{
    return GetSet<DbPointResultSetC>("application_id");
}

const DbWMXMeasurementSetC* DbApplicationC::GetWMXMeasurementSet() const
{
    return GetSet<DbWMXMeasurementSetC>("application_id");
}

void DbApplicationC::Exchange(DbRowC& row)
{
    row("name", m_strApplId)("domain_kind", m_eApplDomainKind)("appl_type", m_ulApplType)("version", m_ulVersion);
    row.Time("creation_time", m_dCreationTime).Time("modification_time", m_dModificationTime);
    row("info_flag", m_ulApplInfoFlag)("linked_status", m_ulLinkedObjectStatus);
    row("instrument_info_id", m_oInstrumentInfo)("setup_id", m_oInstrumentSetup);
}

DbPointResultC* DbPointResultC::CreatePointResult(DbDatabaseC* database, const DbPointResultC* prototype)
{
    return Create(database, prototype);
}

DbGenericResultC* DbPointResultC::GetGenericResult(const char* name)
{
    return OpenResult(ResultsC::RS_Result, name ? name : "");
}

std::vector<DbPointResultRefC> GetResultsOf(const DbTechnicalPointC& point)
{
    std::vector<DbPointResultRefC> results;
    for (const DbPointResultRefC& result : DbPointResultExtentC(point, "technical_point_id").SetupIterator())
        results.push_back(result);
    return results;
}

std::vector<DbGenericResultC*> GetRecordsOf(const DbPointResultC& result)
{
    return ResultsC::FindAll(result);
}

std::vector<DbGenericResultC*> GetRecordsOf(const DbApplicationC& application)
{
    return ResultsC::FindAll(application);
}

void DbPointResultC::Exchange(DbRowC& row)
{
    row("application_id", m_oApplication)("technical_point_id", m_oTechnicalPoint)("role_name", m_strRoleName);
    row.Time("time_stamp", m_dTimeStamp)("flag", m_ulPointResultFlag);
}
} // namespace ODM
