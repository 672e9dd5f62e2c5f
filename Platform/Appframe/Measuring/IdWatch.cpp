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
    : m_fnGetGenerator(std::move(getGenerator)), m_oStartObserver(&IdWatchC::KeepProposal, this),
      m_oEndObserver(&IdWatchC::RenewProposal, this)
{}

void IdWatchC::Attach()
{
    m_oStartObserver.Attach(GUI::AppMgntC::GetAppStartSubject());
    m_oEndObserver.Attach(GUI::AppMgntC::GetAppCloseSubject());
}

void IdWatchC::Detach()
{
    m_oStartObserver.Detach();
    m_oEndObserver.Detach();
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
} // namespace ABL
