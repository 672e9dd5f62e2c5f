#include "Appframe/Measuring/PointId.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/FreeId.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Resources.h"
#include "Baselink/Time.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbError.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbTransaction.h"
#include "Registry/Texts.h"
#include "Toolbox/Log.h"

#include <utility>

namespace ABL {
namespace {
constexpr unsigned long KEY_Templates = 7;
constexpr unsigned long KEY_LastIds = 143;
constexpr unsigned long VERSION_ForEachJob = 2;
constexpr std::size_t MAX_JOBS = 50;
constexpr const wchar_t* FirstIds[IdTemplateT::CATEGORIES] = {L"1", L"AUTO1", L"CTRL1", L"LINE1", L"AREA1"};

bool IsDigit(wchar_t c)
{
    return c >= L'0' && c <= L'9';
}

// The id stored last in a job for each category, and the first id of the template that it was counted from
struct LastIdsT {
    double job = 0; // when it was made
    std::array<StringC, IdTemplateT::CATEGORIES> ids{};
    std::array<StringC, IdTemplateT::CATEGORIES> starts{};
};

// The job used last comes first.
std::vector<LastIdsT> LoadLastIds()
{
    CPI::SystemArchiveC archive(0, KEY_LastIds);
    unsigned short count = 0;
    if (archive.Load() && archive.GetVersionNumber() == VERSION_ForEachJob)
        archive >> count;
    std::vector<LastIdsT> jobs(std::min<std::size_t>(count, MAX_JOBS));
    for (auto& last : jobs) {
        archive >> last.job;
        for (auto* const texts : {&last.ids, &last.starts}) {
            for (auto& text : *texts)
                archive >> text;
        }
    }
    return jobs;
}

double GetTime(const ODM::DbDatabaseC* job)
{
    double time = 0;
    TransactionManagerC::RunRead([&] {
        time = job ? job->GetJobObject()->GetCreationTime() : 0;
        return true;
    });
    return time;
}

LastIdsT LoadLastIds(const ODM::DbDatabaseC* job)
{
    const auto jobs = LoadLastIds();
    const double time = GetTime(job);
    const auto found = std::ranges::find(jobs, time, &LastIdsT::job);
    return found == jobs.end() ? LastIdsT{.job = time} : *found;
}

void StoreLastId(short category, const StringC& id, const ODM::DbDatabaseC* job)
{
    auto last = LoadLastIds(job);
    last.ids[category] = id;
    last.starts[category] = IdTemplateT::Load(category).start;
    auto jobs = LoadLastIds();
    std::erase_if(jobs, [&](const LastIdsT& other) { return other.job == last.job; });
    jobs.insert(jobs.begin(), last);
    jobs.resize(std::min(jobs.size(), MAX_JOBS));
    CPI::SystemArchiveC archive(0, KEY_LastIds, VERSION_ForEachJob);
    archive << static_cast<unsigned short>(jobs.size());
    for (const auto& each : jobs) {
        archive << each.job;
        for (const auto* const texts : {&each.ids, &each.starts}) {
            for (const auto& text : *texts)
                archive << text;
        }
    }
    UTL_VERIFY(archive.Store());
}

// "260315_142359", local time
StringC TimeId(const BSS::TIM::GpsTimeC* time)
{
    BSS::TIM::ModJulC date;
    if (time) {
        constexpr double GPS_EPOCH = 44244;
        date.m_dMjd = GPS_EPOCH + 7.0 * time->getWeek() + time->getSeconds() / 86400;
        date.m_eTimeBase = BSS::TIM::TIMEBASE_GPS;
        date.toTimeBase(BSS::TIM::TIMEBASE_LOCAL);
    } else
        date.setFromLocalTime();
    const auto d = date.getYmdhms();
    return UTL::Format(L"%02d%02d%02d_%02d%02d%02d", d.m_unYear % 100, d.m_ucMonth, d.m_ucDay, d.m_ucHour, d.m_ucMinute,
                       d.m_ucSecond);
}

// Also a numbered one
bool IsTimeId(const StringC& id)
{
    constexpr const wchar_t* PATTERN = L"000000_000000";
    const auto fits = [](wchar_t pattern, wchar_t c) { return pattern == L'0' ? IsDigit(c) : c == pattern; };
    constexpr std::size_t LENGTH = 13;
    return id.size() >= LENGTH && std::equal(PATTERN, PATTERN + LENGTH, id.begin(), fits);
}

const ODM::DbDatabaseC* GetJobOf(const JobPtrC& own)
{
    return own ? own.Get() : AppSystemInfoC::GetMeasJobDatabase(false);
}

ODM::IdsOfT GetIdsOf(short category)
{
    return category == IdGeneratorC::TC_Line || category == IdGeneratorC::TC_Area ? ODM::IO_Features : ODM::IO_Points;
}

// The first of the ids that the job does not have. One that cannot be read has none: storing will tell.
std::optional<StringC> FindFree(const std::vector<StringC>& ids, const ODM::DbDatabaseC* job, ODM::IdsOfT kind)
{
    std::set<StringC> used;
    try {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        if (job)
            used = ODM::FindUsedIds(*job, kind, ids);
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
    }
    const auto free = std::ranges::find_if_not(ids, [&](const StringC& id) { return used.contains(id); });
    return free == ids.end() ? std::nullopt : std::optional(*free);
}
} // namespace

StringC AddAffix(StringC id, const StringC& affix, bool isPrefix)
{
    const StringC added = affix.substr(0, MAX_POINT_ID);
    if (const auto room = MAX_POINT_ID - added.size(); id.size() > room) {
        id.erase(0, id.size() - room);
        id.erase(0, id.find_first_not_of(L' '));
    }
    return isPrefix ? added + id : id + added;
}

StringC MakeFreeId(const StringC& id, const std::function<bool(const StringC&)>& isTaken, unsigned long from)
{
    for (unsigned long number = from;; ++number) {
        const StringC suffix = L"_" + std::to_wstring(number);
        if (const StringC free = id.substr(0, MAX_POINT_ID - suffix.size()) + suffix; !isTaken(free))
            return free;
    }
}

bool CountToFreeId(IDIncC& counter, const ODM::DbDatabaseC* job, ODM::IdsOfT kind)
{
    constexpr std::size_t AT_ONCE = 250;
    std::vector<StringC> ids{counter.GetID()}; // the first alone: nearly always it is free
    while (!ids.empty()) {
        if (const auto free = FindFree(ids, job, kind))
            return counter.SetID(*free);
        ids.clear();
        while (ids.size() < AT_ONCE && counter.Inc())
            ids.push_back(counter.GetID());
    }
    return false;
}

struct PointIdModelC::DataT {
    StringC id;
    StringC runningPrompt = RSC::LoadTxt(0, TXT::PointID);
    StringC individualPrompt = RSC::LoadTxt(0, TXT::IndivPtID);
    short cursor = 0;
    IdModeT mode = IM_Running;
    bool isTimeAndDate = false;
    bool isReadOnly = false;
    OBS::SubjectC idSubject;
    OBS::SubjectC focusSubject;
};

PointIdModelC::PointIdModelC() : PointIdModelC(nullptr) {}

PointIdModelC::PointIdModelC(const PointIdModelC* shared)
    : m_poPointIdData(shared ? shared->m_poPointIdData : std::make_shared<DataT>())
{}

const StringC& PointIdModelC::GetPointId() const
{
    return m_poPointIdData->id;
}

void PointIdModelC::SetPointId(const StringC& id, bool notify)
{
    m_poPointIdData->id = id;
    if (notify)
        GetPointIdSubject()->Notify(NC_ON_VALUE_CHANGED, 0);
}

const StringC& PointIdModelC::GetRunningPtIdPrompt() const
{
    return m_poPointIdData->runningPrompt;
}

void PointIdModelC::SetRunningPtIdPrompt(const StringC& prompt)
{
    m_poPointIdData->runningPrompt = prompt;
}

const StringC& PointIdModelC::GetIndivPtIdPrompt() const
{
    return m_poPointIdData->individualPrompt;
}

void PointIdModelC::SetIndivPtIdPrompt(const StringC& prompt)
{
    m_poPointIdData->individualPrompt = prompt;
}

short PointIdModelC::GetPtIdCursorPos() const
{
    return m_poPointIdData->cursor;
}

void PointIdModelC::SetPtIdCursorPos(short pos)
{
    m_poPointIdData->cursor = pos;
}

IdModeT PointIdModelC::GetPointIdMode() const
{
    return m_poPointIdData->mode;
}

void PointIdModelC::SetPointIdMode(IdModeT mode)
{
    m_poPointIdData->mode = mode;
}

unsigned short PointIdModelC::GetIdModeKeyTok() const
{
    return GetPointIdMode() == IM_Individual ? TXT::RUN : TXT::INDIV;
}

bool PointIdModelC::IsPointIdTimeAndDateView() const
{
    return m_poPointIdData->isTimeAndDate;
}

void PointIdModelC::SetPointIdTimeAndDateView(bool on)
{
    m_poPointIdData->isTimeAndDate = on;
}

bool PointIdModelC::IsPointIdReadOnly() const
{
    return m_poPointIdData->isReadOnly;
}

void PointIdModelC::SetPointIdAccessMode(bool readOnly)
{
    m_poPointIdData->isReadOnly = readOnly;
}

OBS::SubjectC* PointIdModelC::GetPointIdSubject()
{
    return &m_poPointIdData->idSubject;
}

void PointIdModelC::Restore() {}

void PointIdModelC::DeleteBackups() {}

OBS::SubjectC* PointIdModelC::GetFocusPointIdSubject()
{
    return &m_poPointIdData->focusSubject;
}

void PointIdModelC::FocusPointId()
{
    GetFocusPointIdSubject()->Notify(NC_ON_VALUE_CHANGED, 0);
}

IdGeneratorC::IdGeneratorC(short templateCategory, PointIdModelC* model, ODM::DbDatabaseC* job)
    : m_nCategory(std::clamp<short>(templateCategory, 0, IdTemplateT::CATEGORIES - 1)),
      m_poJob(job),
      m_poModel(model),
      m_oTemplateObserver([this](unsigned short, unsigned long) { m_oSubject.Notify(4, 0); })
{
    m_oTemplateObserver.Attach(IdTemplateT::GetSubject());
}

IdGeneratorC::~IdGeneratorC() = default;

void IdGeneratorC::SetPointIdModel(PointIdModelC* model)
{
    m_poModel = model;
}

PointIdModelC* IdGeneratorC::GetPointIdModel() const
{
    return m_poModel.Get();
}

StringC& IdGeneratorC::Current()
{
    return m_oIds.mode == IM_Individual ? m_oIds.individual : m_oIds.running;
}

bool IdGeneratorC::Exists(const StringC& id) const
{
    return !FindFree({id}, GetJobOf(m_poJob), GetIdsOf(m_nCategory));
}

StringC IdGeneratorC::FreeId(const StringC& id, bool after) const
{
    IDIncC counter;
    if (!counter.SetID(id) || !counter.SetInc(IdTemplateT::Load(m_nCategory).increment))
        return {};
    const bool isFound = (!after || counter.Inc()) && CountToFreeId(counter, GetJobOf(m_poJob), GetIdsOf(m_nCategory));
    return isFound ? counter.GetID() : StringC();
}

// Several points of one second are numbered.
StringC IdGeneratorC::FreeTimeId(const BSS::TIM::GpsTimeC* time) const
{
    const auto isTaken = [this](const StringC& id) { return Exists(id); };
    const auto id = TimeId(time);
    return isTaken(id) ? MakeFreeId(id, isTaken, 2) : id;
}

// Ids go on from the last one of the job, unless the user has set another first id since.
StringC IdGeneratorC::FirstId() const
{
    const auto last = LoadLastIds(GetJobOf(m_poJob));
    const auto start = IdTemplateT::Load(m_nCategory).start;
    const bool goesOn = !last.ids[m_nCategory].empty() && last.starts[m_nCategory] == start;
    return goesOn ? FreeId(last.ids[m_nCategory], true) : FreeId(start, false);
}

void IdGeneratorC::Propose(const StringC& id)
{
    const auto* const job = GetJobOf(m_poJob);
    m_oIds.running = m_strProposed = id;
    m_ulProposedIn = job ? job->GetOpening() : 0;
}

bool IdGeneratorC::GenerateFirstPointId()
{
    m_oBeforeProposal = m_oIds;
    const bool isTime = IdTemplateT::Load(m_nCategory).timeAndDate;
    if (m_poModel)
        m_poModel->SetPointIdTimeAndDateView(isTime);
    m_oIds.mode = IM_Running;
    Propose(isTime ? FreeTimeId(nullptr) : FirstId());
    UpdateModel();
    return !m_oIds.running.empty();
}

bool IdGeneratorC::GenerateNextPointIdBeforeStore(const BSS::TIM::GpsTimeC* time)
{
    UpdateDataFromModel();
    const bool isTyped = !m_oIds.running.empty() && !IsTimeId(m_oIds.running);
    if (m_oIds.mode == IM_Running && !isTyped && IdTemplateT::Load(m_nCategory).timeAndDate) {
        m_oIds.running = FreeTimeId(time);
        UpdateModel();
    }
    // Another file has come for the job since, which may have the id.
    const auto* const job = GetJobOf(m_poJob);
    if (m_oIds.mode == IM_Running && job && job->GetOpening() != m_ulProposedIn && m_oIds.running == m_strProposed) {
        Propose(FreeId(m_strProposed, false));
        UpdateModel();
    }
    return Current().size() <= MAX_POINT_ID;
}

bool IdGeneratorC::GenerateNextPointIdAfterStore()
{
    m_oBeforeProposal = m_oIds;
    if (IdTemplateT::Load(m_nCategory).timeAndDate)
        Propose(FreeTimeId(nullptr));
    else if (m_oIds.mode == IM_Individual)
        Propose(m_oIds.running.empty() ? FirstId() : FreeId(m_oIds.running, false));
    else {
        StoreLastId(m_nCategory, m_oIds.running, GetJobOf(m_poJob));
        Propose(FreeId(m_oIds.running, true));
    }
    const bool modeChanges = std::exchange(m_oIds.mode, IM_Running) != IM_Running;
    UpdateModel();
    if (modeChanges)
        m_oSubject.Notify(4, 0);
    return !m_oIds.running.empty();
}

bool IdGeneratorC::TogglePointIdMode()
{
    if (m_poModel && m_poModel->IsPointIdReadOnly())
        return false;
    if (m_oIds.mode == IM_Individual)
        Propose(FreeId(m_oIds.running, false)); // another screen may have taken it meanwhile
    SetCurrentMode(m_oIds.mode == IM_Running ? IM_Individual : IM_Running);
    return true;
}

IdModeT IdGeneratorC::GetCurrentMode() const
{
    return m_oIds.mode;
}

void IdGeneratorC::SetCurrentMode(IdModeT mode)
{
    if (mode == m_oIds.mode)
        return;
    if (mode == IM_Individual)
        m_oIds.individual = m_oIds.running;
    m_oIds.mode = mode;
    UpdateModel();
    m_oSubject.Notify(4, 0);
}

void IdGeneratorC::SetCurrentPtID(const StringC& id, IdModeT mode)
{
    m_oIds.mode = mode;
    Current() = id;
}

StringC IdGeneratorC::GetCurrentPtID() const
{
    return m_oIds.mode == IM_Individual ? m_oIds.individual : m_oIds.running;
}

StringC IdGeneratorC::GetNextPtID()
{
    m_oIds.running = m_oIds.running.empty() ? FirstId() : FreeId(m_oIds.running, true);
    return m_oIds.running;
}

void IdGeneratorC::Cancel()
{
    m_oIds = m_oBeforeProposal;
}

void IdGeneratorC::UpdateModel()
{
    if (!m_poModel)
        return;
    m_poModel->SetPointIdMode(m_oIds.mode);
    m_poModel->SetPointId(Current());
}

void IdGeneratorC::UpdateDataFromModel()
{
    if (!m_poModel)
        return;
    m_oIds.mode = m_poModel->GetPointIdMode();
    Current() = m_poModel->GetPointId();
}

OBS::SubjectC* IdGeneratorC::GetSubject()
{
    return &m_oSubject;
}

bool IDIncC::SetID(const StringC& id)
{
    if (id.empty() || id.size() > MAX_POINT_ID)
        return false;
    m_oId = id;
    return true;
}

const StringC& IDIncC::GetID() const
{
    return m_oId;
}

bool IDIncC::SetInc(long inc)
{
    if (inc != 0)
        m_lInc = inc;
    return inc != 0;
}

IDIncC::NumberT IDIncC::GetNumber() const
{
    const auto last = std::find_if(m_oId.rbegin(), m_oId.rend(), IsDigit);
    const auto first = std::find_if_not(last, m_oId.rend(), IsDigit);
    const bool hasDigits = last != m_oId.rend();
    const std::size_t end = hasDigits ? last.base() - m_oId.begin() : m_oId.size();
    const std::size_t begin = hasDigits ? first.base() - m_oId.begin() : end;
    long long max = 0;
    for (std::size_t digits = MAX_POINT_ID - (m_oId.size() - (end - begin)); digits > 0; --digits)
        max = max * 10 + 9;
    return {begin, end - begin, hasDigits ? std::stoll(m_oId.substr(begin, end - begin)) : 0, max};
}

bool IDIncC::Inc()
{
    const auto number = GetNumber();
    const long long next = number.length ? number.value + m_lInc : 1;
    if (m_oId.empty() || next < 0 || next > number.max)
        return false;
    auto digits = std::to_wstring(next);
    if (digits.size() < number.length)
        digits.insert(0, number.length - digits.size(), L'0');
    m_oId.replace(number.pos, number.length, digits);
    return true;
}

unsigned long IDIncC::GetIncCountMax() const
{
    const auto number = GetNumber();
    if (m_oId.empty() || number.max == 0)
        return 0;
    const long long value = number.length ? number.value : 1;
    const long long steps = m_lInc > 0 ? (number.max - value) / m_lInc : value / -static_cast<long long>(m_lInc);
    return steps + (number.length ? 0 : 1);
}

IdTemplateT IdTemplateT::Load(short category, const StringC& configSet)
{
    IdTemplateT read;
    CPI::ConfigSetArchiveC archive(0, KEY_Templates);
    const bool isSet = configSet.empty() || archive.SetConfigSetName(configSet);
    if (isSet && archive.Load()) {
        for (short i = 0; i <= category; ++i)
            archive >> read.timeAndDate >> read.start >> read.increment;
    }
    if (read.start.empty() || read.start.size() > MAX_POINT_ID)
        read.start = FirstIds[category];
    if (read.increment == 0)
        read.increment = 1;
    return read;
}

bool IdTemplateT::StoreAll(const std::vector<IdTemplateT>& templates, const StringC& configSet)
{
    CPI::ConfigSetArchiveC archive(0, KEY_Templates, 1);
    if (!configSet.empty() && !archive.SetConfigSetName(configSet))
        return false;
    for (const auto& t : templates)
        archive << t.timeAndDate << t.start << t.increment;
    if (!archive.Store())
        return false;
    GetSubject()->Notify(0, 0);
    return true;
}

OBS::SubjectC* IdTemplateT::GetSubject()
{
    static auto* const subject = new OBS::SubjectC;
    return subject;
}
} // namespace ABL
