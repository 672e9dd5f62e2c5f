#include "Appframe/Data/CommonDbListIterator.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Jobstore/DbDatabase.h"

namespace ABL {
CommonDbListIteratorC::CommonDbListIteratorC(ODM::DbDatabaseC* database) : m_poDatabase(database) {}

ODM::DbDatabaseC* CommonDbListIteratorC::GetDatabase() const
{
    return m_poDatabase ? m_poDatabase : AppSystemInfoC::GetMeasJobDatabase(false);
}

void CommonDbListIteratorC::SetDatabase(ODM::DbDatabaseC* database)
{
    m_poDatabase = database;
    m_unIndex = 0;
    m_vecIds.clear();
    m_bSelected = false;
    m_ulTextOf = 0;
}

unsigned long CommonDbListIteratorC::GetOpening() const
{
    const auto* const job = m_poDatabase ? m_poDatabase.Get() : AppSystemInfoC::GetMeasJobDatabase(true);
    return job ? job->GetOpening() : 0;
}

void CommonDbListIteratorC::EnsureSelected() const
{
    auto& self = const_cast<CommonDbListIteratorC&>(*this);
    if (m_bSelected && m_ulOpening != GetOpening())
        self.SetDatabase(m_poDatabase);
    if (!m_bSelected)
        self.Refresh();
}

void CommonDbListIteratorC::Refresh()
{
    const auto current = m_unIndex < m_vecIds.size() ? m_vecIds[m_unIndex] : 0;
    m_bSelected = true;
    m_ulTextOf = 0;
    m_vecIds.clear();
    if (GetDatabase())
        TransactionManagerC::RunRead([this] {
            Select(m_vecIds);
            return true;
        });
    m_ulOpening = GetOpening();
    m_unIndex = std::min(m_unIndex, m_vecIds.empty() ? 0 : m_vecIds.size() - 1);
    GoToUniqueId(current);
    UpdateState();
}

void CommonDbListIteratorC::UpdateState()
{
    m_eState = m_bNone ? ITS_NoneSelected : m_vecIds.empty() ? ITS_NoElement : ITS_Element;
}

CommonDbListIteratorC::StateT CommonDbListIteratorC::GetState() const
{
    EnsureSelected();
    return m_eState;
}

bool CommonDbListIteratorC::SetPosition(unsigned long index)
{
    EnsureSelected();
    if (index >= m_vecIds.size())
        return false;
    m_unIndex = index;
    return true;
}

long CommonDbListIteratorC::GetPosition() const
{
    EnsureSelected();
    return m_vecIds.empty() ? -1 : static_cast<long>(m_unIndex);
}

bool CommonDbListIteratorC::Advance()
{
    return SetPosition(m_unIndex + 1);
}

bool CommonDbListIteratorC::StepBack()
{
    return m_unIndex > 0 && SetPosition(m_unIndex - 1);
}

void CommonDbListIteratorC::Reset(bool toEnd)
{
    SetPosition(toEnd ? GetItemCount() - 1 : 0);
}

bool CommonDbListIteratorC::IsAtBegin() const
{
    return GetPosition() <= 0;
}

bool CommonDbListIteratorC::IsAtEnd() const
{
    return IsEmpty() || m_unIndex + 1 == m_vecIds.size();
}

bool CommonDbListIteratorC::IsEmpty() const
{
    return GetItemCount() == 0;
}

unsigned long CommonDbListIteratorC::GetItemCount() const
{
    EnsureSelected();
    return m_vecIds.size();
}

unsigned long CommonDbListIteratorC::GetPlaceId() const
{
    return IsEmpty() ? 0 : m_vecIds[m_unIndex];
}

unsigned long CommonDbListIteratorC::GetCurrentUniqueId() const
{
    return m_bNone ? 0 : GetPlaceId();
}

const StringC& CommonDbListIteratorC::GetUniqueStr() const
{
    const auto id = GetPlaceId();
    m_strUnique = id == 0 ? StringC() : std::to_wstring(id);
    return m_strUnique;
}

bool CommonDbListIteratorC::GoToUniqueId(unsigned long id)
{
    EnsureSelected();
    const auto found = std::ranges::find(m_vecIds, id);
    return found != m_vecIds.end() && SetPosition(found - m_vecIds.begin());
}

bool CommonDbListIteratorC::SearchUnique(const StringC& text, bool nearest)
{
    return GoToUniqueId(std::wcstoul(text.c_str(), nullptr, 10)) || (nearest && !IsEmpty());
}

void CommonDbListIteratorC::SelectNone(bool none)
{
    m_bNone = none;
    UpdateState();
}

const StringC&
CommonDbListIteratorC::GetCachedText(const std::function<StringC(ODM::DbDatabaseC*, unsigned long id)>& read) const
{
    const auto id = GetPlaceId();
    if (id != 0 && id == m_ulTextOf)
        return m_strText;
    m_strText.clear();
    if (id != 0)
        TransactionManagerC::RunRead([&] {
            m_strText = read(GetDatabase(), id);
            return true;
        });
    m_ulTextOf = id;
    return m_strText;
}
} // namespace ABL
