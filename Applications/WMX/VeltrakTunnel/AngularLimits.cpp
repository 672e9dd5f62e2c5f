#include "Applications/WMX/VeltrakTunnel/AngularLimits.h"

#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Measuring/PointId.h"
#include "Applications/WMX/VeltrakTunnel/Ids.h"
#include "Applications/WMX/VeltrakTunnel/Records.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFilter.h"
#include "Toolbox/Angles.h"

namespace VKT {
namespace {
using UTL::GON;

// From the steepest sight on the right to that on the left
SectorT GetReach()
{
    const double steepest = (CPI::HasProperty(CCF::PROP_SENSOR_BOARD) ? 156.5 : 160) * GON;
    return {steepest, 400 * GON - steepest, true, 3 * GON, 0.5};
}

// Where the handle is in the way
SectorT GetZenithGap()
{
    return {7 * GON, 386 * GON, false, 3 * GON, 0.5};
}

template <class Record, class Limit>
void VisitKeys(Record& record, Limit& limit, const auto& visit)
{
    visit(record.LimitId, limit.limitId);
    visit(record.AngleStart, limit.angleStart);
    visit(record.AngleEnd, limit.angleEnd);
    visit(record.MeasStatus, limit.isMeasured);
    visit(record.AngleIncrement, limit.angleIncrement);
    visit(record.DistIncrement, limit.distIncrement);
    visit(record.IsFullScan, limit.isFullScan);
}
} // namespace

AngularLimitsModelC::AngularLimitsModelC(ODM::DbDatabaseC& job, VK::DeviceT device) : m_oJob(job), m_eDevice(device)
{
    if (Load() && m_aoLimits.empty())
        WriteDefaults();
}

// The records of scanned points have the same type.
bool AngularLimitsModelC::Load()
{
    const auto read = [this] {
        for (const auto& application : ODM::DbApplicationExtentC(&m_oJob).Select(ODM::DbApplTypeFilterC(RECORD_Scan))) {
            AngularLimitsAccessorC record;
            record.AttachApplResult(application.Ptr());
            AngularLimitT limit;
            limit.record = application;
            VisitKeys(record, limit, [](const auto& key, auto& value) { value = key.Get(); });
            if (!limit.limitId.empty())
                m_aoLimits.push_back(limit);
        }
        std::ranges::sort(m_aoLimits, {}, [](const AngularLimitT& limit) { return limit.record.GetUniqueId(); });
        return true;
    };
    return ABL::TransactionManagerC::RunRead(read, true);
}

bool AngularLimitsModelC::Change(const std::function<bool()>& change) const
{
    if (ABL::AppSystemInfoC::GetAvailableDevices() & m_eDevice)
        return ABL::WriteToJob(change);
    ABL::ShowMissingCardMessage();
    return false;
}

void AngularLimitsModelC::Write(AngularLimitT& limit) const
{
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    if (limit.record.IsNull()) {
        const ODM::DbApplicationC prototype(L"ScanAngLimit", ODM::DbApplicationC::AD_Survey, RECORD_Scan);
        limit.record = ODM::DbApplicationC::CreateApplication(&m_oJob, &prototype);
        limit.record->SetCreationTime(now);
        limit.record->SetVersion(VK::GetVersion().getVersionAsInt());
    }
    limit.record->SetModificationTime(now);
    AngularLimitsAccessorC record;
    record.AttachApplResult(limit.record.Ptr());
    VisitKeys(record, limit, [](auto& key, const auto& value) { key = value; });
}

bool AngularLimitsModelC::Store(AngularLimitT limit)
{
    const auto former = std::ranges::find(m_aoLimits, limit.record, &AngularLimitT::record);
    const auto write = [&] {
        Write(limit);
        return true;
    };
    if (!Change(write))
        return false;
    (former == m_aoLimits.end() ? m_aoLimits.emplace_back() : *former) = limit;
    return true;
}

bool AngularLimitsModelC::Delete(std::size_t index)
{
    const auto remove = [&] {
        m_aoLimits.at(index).record->DeleteObject();
        return true;
    };
    if (!Change(remove))
        return false;
    m_aoLimits.erase(m_aoLimits.begin() + static_cast<long>(index));
    return true;
}

bool AngularLimitsModelC::WriteDefaults()
{
    std::vector<AngularLimitT> defaults{{GetReach(), L"1", false, {}}, {GetZenithGap(), L"2", false, {}}};
    const auto replace = [&] {
        for (const AngularLimitT& limit : m_aoLimits)
            limit.record->DeleteObject();
        for (AngularLimitT& limit : defaults)
            Write(limit);
        return true;
    };
    if (!Change(replace))
        return false;
    m_aoLimits = defaults;
    return true;
}

AngularLimitT AngularLimitsModelC::ProposeLimit() const
{
    const AngularLimitT last = m_aoLimits.empty() ? AngularLimitT{GetReach(), L"0", false, {}} : m_aoLimits.back();
    ABL::IDIncC name;
    const bool hasName = name.SetID(last.limitId) && name.Inc();
    const double none = GMP::GetQuietNAN4Double();
    return {{none, none, true, last.angleIncrement, last.distIncrement}, hasName ? name.GetID() : StringC(), false, {}};
}

SweepC AngularLimitsModelC::MakeSweep(bool isByDistance) const
{
    std::vector<SectorT> sectors;
    for (const AngularLimitT& limit : m_aoLimits) {
        SectorT& sector = sectors.emplace_back(limit);
        if (limit.isMeasured && limit.isFullScan) {
            sector.angleStart = GetReach().angleStart;
            sector.angleEnd = GetReach().angleEnd;
        }
    }
    return {sectors, isByDistance};
}

double AngularLimitsModelC::GetGapStep() const
{
    auto measured = m_aoLimits | std::views::filter(&AngularLimitT::isMeasured);
    return std::ranges::any_of(measured, &AngularLimitT::isFullScan)
               ? std::ranges::min(measured, {}, &AngularLimitT::distIncrement).distIncrement
               : 0;
}

const AngularLimitT* AngularLimitsModelC::FindWithoutIncrement(bool isByDistance) const
{
    const auto found = std::ranges::find_if(m_aoLimits, [=](const AngularLimitT& limit) {
        return limit.isMeasured && !((isByDistance ? limit.distIncrement : limit.angleIncrement) > 0);
    });
    return found == m_aoLimits.end() ? nullptr : &*found;
}
} // namespace VKT
