#include "Appframe/Measuring/ChildrenCommand.h"

namespace ABL {
void ChildrenCommandC::SetInstrumentInfoQueryJob(ODM::DbDatabaseC* job)
{
    m_poQueryJob = job;
}

ODM::DbDatabaseC* ChildrenCommandC::GetInstrumentInfoQueryJob() const
{
    return m_poQueryJob;
}

ODM::DbInstrumentInfoRefC ChildrenCommandC::GetJobInstrumentInfoRef(ODM::DbDatabaseC* job)
{
    SetInstrumentInfoQueryJob(job);
    return GetInstrumentInfoRef();
}

void ConfigWizardCmdC::SetConfigSetProxy(const CCF::ConfigSetPtrT& set)
{
    m_oConfigSet = set;
}

CCF::ConfigSetPtrT ConfigWizardCmdC::GetConfigSetProxy() const
{
    return m_oConfigSet;
}
} // namespace ABL
