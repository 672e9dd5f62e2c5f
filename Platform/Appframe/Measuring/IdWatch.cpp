#include "Appframe/Measuring/IdWatch.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/PointId.h"
#include "Jobstore/DbPoint.h"
#include "Screenkit/Application.h"

namespace ABL {
namespace {
bool HasPoint(const StringC& id)
{
    return !DBCommonFunctionsC::GetMain(id, nullptr).IsNull();
}
} // namespace

IdWatchC::IdWatchC(std::function<IdGeneratorC*()> getGenerator)
    : m_fnGetGenerator(std::move(getGenerator)),
      m_oStartObserver(&IdWatchC::KeepProposal, this),
      m_oEndObserver(&IdWatchC::RenewProposal, this),
      m_oRenamedObserver(&IdWatchC::AvoidRenamed, this)
{}

OBS::SubjectC& IdWatchC::GetRenamedSubject()
{
    static OBS::SubjectC s_oSubject;
    return s_oSubject;
}

void IdWatchC::Attach()
{
    m_oStartObserver.Attach(GUI::AppMgntC::GetAppStartSubject());
    m_oEndObserver.Attach(GUI::AppMgntC::GetAppCloseSubject());
    m_oRenamedObserver.Attach(GetRenamedSubject());
}

void IdWatchC::Detach()
{
    m_oStartObserver.Detach();
    m_oEndObserver.Detach();
    m_oRenamedObserver.Detach();
}

void IdWatchC::KeepProposal()
{
    const auto* const ids = m_fnGetGenerator();
    const auto* const model = ids ? ids->GetPointIdModel() : nullptr;
    if (model && model->GetPointId() == ids->GetCurrentPtID() && !HasPoint(model->GetPointId()))
        m_strProposed = model->GetPointId();
}

void IdWatchC::RenewProposal()
{
    auto* const ids = m_fnGetGenerator();
    const auto* const model = ids ? ids->GetPointIdModel() : nullptr;
    if (!model || m_strProposed.empty() || model->GetPointId() != m_strProposed || !HasPoint(m_strProposed))
        return;
    ids->GenerateFirstPointId();
    m_strProposed = model->GetPointId();
}

// The new id was free until now.
void IdWatchC::AvoidRenamed()
{
    auto* const ids = m_fnGetGenerator();
    const auto* const model = ids ? ids->GetPointIdModel() : nullptr;
    if (model && model->GetPointId() == ids->GetCurrentPtID() && HasPoint(model->GetPointId()))
        ids->GenerateFirstPointId();
}

void IdOverSideShotsC::Begin(const IdGeneratorC& ids)
{
    const auto& id = ids.GetPointIdModel()->GetPointId();
    m_strFree = HasPoint(id) ? StringC() : id;
}

void IdOverSideShotsC::End(IdGeneratorC& ids)
{
    const auto& id = ids.GetPointIdModel()->GetPointId();
    if (id.empty() || (id == std::exchange(m_strFree, {}) && HasPoint(id)))
        ids.GenerateFirstPointId();
}
} // namespace ABL
