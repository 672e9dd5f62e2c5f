#include "Appframe/Jobs/CommonDbListIterator.h"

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
    m_oFormer = {};
    Forget();
}

void CommonDbListIteratorC::Forget()
{
    m_unIndex = 0;
    m_vecIds.clear();
    m_eRead = RD_Nothing;
    m_lSteps = 0;
    m_ulTextOf = 0;
}

unsigned long CommonDbListIteratorC::GetOpening() const
{
    const auto* const job = m_poDatabase ? m_poDatabase.Get() : AppSystemInfoC::GetMeasJobDatabase(true);
    return job ? job->GetOpening() : 0;
}

std::optional<unsigned long> CommonDbListIteratorC::FindInJob(unsigned long id, BesideT beside) const
{
    std::optional<unsigned long> found;
    if (GetDatabase())
        TransactionManagerC::RunRead([&] {
            found = Find(id, beside);
            return true;
        });
    return found;
}

// Beside the current record; nothing: the list has been read, or must be
std::optional<unsigned long> CommonDbListIteratorC::FindBeside(BesideT beside) const
{
    constexpr int FEW = 10; // whoever goes on walks through all
    Read(RD_One);
    return m_eRead == RD_All || m_lSteps > FEW ? std::nullopt : FindInJob(GetPlaceId(), beside);
}

void CommonDbListIteratorC::StandOn(unsigned long id)
{
    m_vecIds.assign(id == 0 ? 0 : 1, id);
    m_eRead = RD_One;
    m_ulOpening = GetOpening();
}

// Numbers may be others in another file. False: it is as it was read
bool CommonDbListIteratorC::FollowJob()
{
    const auto opening = GetOpening();
    if (m_eRead != RD_Nothing && m_ulOpening != opening) {
        if (m_ulOpening != 0 && m_unIndex < m_vecIds.size())
            m_oFormer = {m_vecIds[m_unIndex], m_vecIds[m_unIndex] == m_ulTextOf ? m_strText : StringC()};
        Forget();
    } else if (m_oFormer.text.empty()) {
        return false;
    }
    if (opening == 0)
        return true;
    const auto [id, text] = std::exchange(m_oFormer, {});
    if (!text.empty() && !(GoToUniqueId(id) && GetElementStr() == text) && !Search(text, false))
        Forget();
    return true;
}

// At least so much
void CommonDbListIteratorC::Read(ReadT wanted) const
{
    auto& self = const_cast<CommonDbListIteratorC&>(*this);
    self.FollowJob();
    if (m_eRead == RD_Nothing && wanted != RD_Nothing)
        if (const auto proposal = FindProposal())
            self.StandOn(proposal);
    if (m_eRead >= wanted)
        return;
    if (const auto first = wanted == RD_One ? FindInJob(0, BE_Next) : std::nullopt)
        self.StandOn(*first);
    else
        self.ReadAll();
}

void CommonDbListIteratorC::ReadAll()
{
    const auto current = m_unIndex < m_vecIds.size() ? m_vecIds[m_unIndex] : 0;
    m_eRead = RD_All;
    m_vecIds.clear();
    if (GetDatabase())
        TransactionManagerC::RunRead([this] {
            Select(m_vecIds);
            return true;
        });
    m_ulOpening = GetOpening();
    m_unIndex = std::min(m_unIndex, m_vecIds.empty() ? 0 : m_vecIds.size() - 1);
    GoToUniqueId(current);
}

void CommonDbListIteratorC::Refresh()
{
    if (FollowJob())
        return;
    const auto current = m_eRead == RD_One && !m_vecIds.empty() ? m_vecIds.front() : 0;
    const StringC text = current != 0 && current == m_ulTextOf ? m_strText : StringC();
    m_ulTextOf = 0;
    if (m_eRead == RD_All)
        return ReadAll();
    SetDatabase(m_poDatabase);
    if (current != 0 && !GoToUniqueId(current) && !text.empty())
        Search(text, true);
}

CommonDbListIteratorC::StateT CommonDbListIteratorC::GetState() const
{
    return m_bNone ? ITS_NoneSelected : IsEmpty() ? ITS_NoElement : ITS_Element;
}

bool CommonDbListIteratorC::SetPosition(unsigned long index)
{
    Read(index == 0 ? RD_One : RD_All);
    if (const auto first = m_eRead == RD_All ? std::nullopt : FindInJob(0, BE_Next)) {
        StandOn(*first);
        return *first != 0;
    }
    Read(RD_All);
    if (index >= m_vecIds.size())
        return false;
    m_unIndex = index;
    return true;
}

long CommonDbListIteratorC::GetPosition() const
{
    Read(RD_All);
    return m_vecIds.empty() ? -1 : static_cast<long>(m_unIndex);
}

bool CommonDbListIteratorC::Step(BesideT beside)
{
    if (const auto next = FindBeside(beside)) {
        ++m_lSteps;
        if (*next != 0)
            StandOn(*next);
        return *next != 0;
    }
    Read(RD_All);
    return beside == BE_Next ? SetPosition(m_unIndex + 1) : m_unIndex > 0 && SetPosition(m_unIndex - 1);
}

bool CommonDbListIteratorC::Advance()
{
    return Step(BE_Next);
}

bool CommonDbListIteratorC::StepBack()
{
    return Step(BE_Previous);
}

void CommonDbListIteratorC::Reset(bool toEnd)
{
    Read(RD_One);
    if (const auto last = toEnd && m_eRead != RD_All ? FindInJob(0, BE_Previous) : std::nullopt)
        StandOn(*last);
    else
        SetPosition(toEnd ? GetItemCount() - 1 : 0);
}

bool CommonDbListIteratorC::IsAtBegin() const
{
    const auto previous = FindBeside(BE_Previous);
    return previous ? *previous == 0 : GetPosition() <= 0;
}

bool CommonDbListIteratorC::IsAtEnd() const
{
    const auto next = FindBeside(BE_Next);
    return next ? *next == 0 : GetItemCount() == 0 || m_unIndex + 1 == m_vecIds.size();
}

bool CommonDbListIteratorC::IsEmpty() const
{
    Read(RD_One);
    return m_vecIds.empty();
}

unsigned long CommonDbListIteratorC::GetItemCount() const
{
    Read(RD_All);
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
    if (id == 0)
        return false;
    Read(RD_Nothing);
    if (const auto record = m_eRead == RD_All ? std::nullopt : FindInJob(id, BE_Itself)) {
        if (*record != 0)
            StandOn(*record);
        return *record != 0;
    }
    Read(RD_All);
    const auto found = std::ranges::find(m_vecIds, id);
    return found != m_vecIds.end() && SetPosition(found - m_vecIds.begin());
}

bool CommonDbListIteratorC::Search(const StringC& text, bool nearest)
{
    if (!text.empty())
        return SearchName(text, nearest);
    if (!nearest || IsEmpty())
        return false;
    Reset(false);
    return true;
}

bool CommonDbListIteratorC::SearchUnique(const StringC& text, bool nearest)
{
    return GoToUniqueId(std::wcstoul(text.c_str(), nullptr, 10)) || (nearest && !IsEmpty());
}

void CommonDbListIteratorC::SelectNone(bool none)
{
    m_bNone = none;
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
