#include "Common/StationBase/MeasCtrl/TypedAhead.h"

namespace WBL {
namespace {
// False: there is none
bool MakeChange(SurveyModelC& model, const PointInputT& from, const PointInputT& to)
{
    if (from == to)
        return false;
    PointInputT now(model);
    now.TakeChanges(from, to);
    now.Put(model);
    return true;
}
} // namespace

void TypedAheadC::BeginPoint(const SurveyModelC& model, bool isMeasured)
{
    const PointInputT now(model);
    m_next.TakeChanges(m_own, now); // what was typed anew for a refused point goes on
    m_own = m_withId = now;
    m_isMeasured = isMeasured;
}

void TypedAheadC::SetAside(SurveyModelC& model)
{
    if (!m_isMeasured)
        return;
    m_next.TakeChanges(m_own, PointInputT(model));
    m_own.Put(model);
}

bool TypedAheadC::BringBack(SurveyModelC& model)
{
    if (!MakeChange(model, m_own, m_next))
        return false;
    m_withId = m_own;
    m_withId.id = m_next.id;
    m_withId.idMode = m_next.idMode;
    m_next = m_own;
    return true;
}

bool TypedAheadC::BringIdBack(SurveyModelC& model) const
{
    return MakeChange(model, m_own, m_withId);
}
} // namespace WBL
