#include "Appframe/Measuring/IdWatch.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/PointId.h"
#include "Jobstore/DbPoint.h"
#include "Screenkit/Application.h"

namespace ABL {
namespace {
bool HasPoint(const StringC& id, ODM::DbDatabaseC* job = nullptr)
{
    return !DBCommonFunctionsC::GetMain(id, job).IsNull();
}

// None when the model shows another id
IdWatchC::ProposalT GetProposalOf(const IdGeneratorC* ids)
{
    const auto* const model = ids ? ids->GetPointIdModel() : nullptr;
    return model && model->GetPointId() == ids->GetCurrentPtID() ? IdWatchC::ProposalT{model->GetPointId()}
                                                                 : IdWatchC::ProposalT();
}
} // namespace

IdWatchC::IdWatchC(std::function<ProposalT()> getProposal, std::function<void()> proposeAnew)
    : m_fnGetProposal(std::move(getProposal)), m_fnProposeAnew(std::move(proposeAnew))
{}

IdWatchC::IdWatchC(std::function<IdGeneratorC*()> getGenerator)
    : IdWatchC([=] { return GetProposalOf(getGenerator()); }, [=] { getGenerator()->GenerateFirstPointId(); })
{}

OBS::SubjectC& IdWatchC::GetRenamedSubject()
{
    static OBS::SubjectC s_oSubject;
    return s_oSubject;
}

void IdWatchC::Attach()
{
    m_poApplication = GUI::AppMgntC::GetActiveApp();
    m_oStartObserver.Attach(GUI::AppMgntC::GetAppStartSubject());
    m_oEndObserver.Attach(GUI::AppMgntC::GetAppCloseSubject());
    m_oResumingObserver.Attach(GUI::AppMgntC::GetResumingSubject());
    m_oRenamedObserver.Attach(GetRenamedSubject());
}

void IdWatchC::Detach()
{
    m_oStartObserver.Detach();
    m_oEndObserver.Detach();
    m_oResumingObserver.Detach();
    m_oRenamedObserver.Detach();
    m_strFree.clear();
}

bool IdWatchC::IsOnTop() const
{
    return GUI::AppMgntC::GetActiveApp() == m_poApplication;
}

// When the first one opens above: the id may be taken by the time of the next.
void IdWatchC::KeepProposal()
{
    const auto [id, job] = m_fnGetProposal();
    if (!IsOnTop() && m_strFree.empty() && !HasPoint(id, job))
        m_strFree = id;
}

void IdWatchC::RenewProposal()
{
    const auto [id, job] = m_fnGetProposal();
    if (!id.empty() && id == m_strFree && HasPoint(id, job)) {
        m_fnProposeAnew();
        m_strFree = m_fnGetProposal().id;
    }
    if (IsOnTop())
        m_strFree.clear();
}

// On the screen itself; the new id was free until now.
void IdWatchC::AvoidRenamed()
{
    const auto [id, job] = m_fnGetProposal();
    if (IsOnTop() && !id.empty() && HasPoint(id, job))
        m_fnProposeAnew();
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
