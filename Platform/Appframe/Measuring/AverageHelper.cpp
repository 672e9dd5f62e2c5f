#include "Appframe/Measuring/AverageHelper.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/PlanOffset.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/PointRank.h"

#include <ranges>
#include <set>

namespace ABL {
namespace {
bool HasPlan(const SDI::PositionC& position)
{
    return position.GetNumOfDimensions() >= 2;
}

// The mean of some ordinate and the standard deviation of the mean
struct MeanT {
    double sum = 0;
    double squares = 0;
    int count = 0;

    void Add(double value, double origin)
    {
        sum += value - origin;
        squares += (value - origin) * (value - origin);
        ++count;
    }
    double Mean(double origin) const { return origin + sum / count; }
    float Variance(double scale = 1) const
    {
        return count > 1 ? scale * scale * std::max(0.0, (squares - sum * sum / count) / (count * (count - 1.0))) : 0.0;
    }
};
} // namespace

SDI::PositionC GetMean(const std::vector<SDI::PositionC>& positions)
{
    // Sums of differences keep the digits of large coordinates.
    const auto& first = positions.front();
    MeanT north;
    MeanT east;
    MeanT height;
    double heightOrigin = 0;
    for (const auto& position : positions) {
        north.Add(position.GetNorth(), first.GetNorth());
        east.Add(position.GetEast(), first.GetEast());
        if (!HasHeight(position))
            continue;
        if (height.count == 0)
            heightOrigin = position.GetHeight();
        height.Add(position.GetHeight(), heightOrigin);
    }
    auto mean = *std::ranges::max_element(positions, {}, &SDI::PositionC::GetNumOfDimensions);
    auto coords = mean.GetCoords();
    coords.SetOrd1(north.Mean(first.GetNorth()));
    coords.SetOrd2(east.Mean(first.GetEast()));
    if (height.count > 0)
        coords.SetOrd3(height.Mean(heightOrigin));
    mean.SetCoords(coords);
    mean.SetCoordinateClass(SDI::PositionC::CC_Averaged);
    if (positions.size() == 1)
        return mean;
    const unsigned long status =
        height.count > 1 ? SDI::CoordinateQualityC::QS_PositionAndHeight : SDI::CoordinateQualityC::QS_Position;
    const auto scale = GetPlanScale(mean);
    mean.SetQuality({status, {north.Variance(scale.north), 0, 0, east.Variance(scale.east), 0, height.Variance()}, 1});
    return mean;
}

namespace {
bool IsFarther(const SDI::PositionC& a, const SDI::PositionC& b, const ODM::DbJobC& job)
{
    const auto offset = GetPlanOffset(a, b);
    const double plan = std::hypot(offset.north, offset.east);
    const bool isHigher =
        HasHeight(a) && HasHeight(b) && std::abs(a.GetHeight() - b.GetHeight()) > job.GetAveragingLimitHgt();
    return plan > job.GetAveragingLimitPos() || isHigher;
}

AverageHelperC::PointsT FindPoints(const StringC& pointId, bool pegs, ODM::CoordClassMaskT classes,
                                   ODM::DbDatabaseC* job)
{
    AverageHelperC::PointsT points;
    const auto wanted =
        ODM::DbTechPointIdFilterC(pointId) && ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted) &&
        ODM::DbTechPointCoordinateClassFilterC(classes) && ODM::DbTechPointRankFilterC(ODM::PointRankT::Peg, !pegs);
    for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(wanted))
        points.push_back(point);
    return points;
}

// The mean of the id's places, or of its pegs, that is in the job; null: none
ODM::DbTechnicalPointRefC FindAverage(const StringC& pointId, bool pegs, ODM::DbDatabaseC* job)
{
    const auto means = FindPoints(pointId, pegs, ODM::CCF_Average, job);
    return means.empty() ? ODM::DbTechnicalPointRefC() : means.front();
}
} // namespace

AverageHelperC::AverageHelperC() = default;

AverageHelperC::AverageHelperC(const StringC& pointId, ODM::DbDatabaseC* job, bool pegs)
    : m_strPointId(pointId), m_poJob(job), m_bPegs(pegs)
{}

AverageHelperC::AverageHelperC(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job) : m_poJob(job)
{
    TransactionManagerC::RunRead([&] {
        m_bPegs = ODM::GetRank(*point) == ODM::PointRankT::Peg;
        m_strPointId = point->GetAbstractPoint()->GetPointId();
        return true;
    });
}

void AverageHelperC::WriteAverages(const StringC& pointId, ODM::DbDatabaseC* job)
{
    for (const bool pegs : {false, true})
        AverageHelperC(pointId, job, pegs).WriteAverage();
}

void AverageHelperC::WriteAverages(ODM::DbDatabaseC* job)
{
    std::set<StringC> met;
    std::set<StringC> several;
    for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(
             ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted) &&
             ODM::DbTechPointCoordinateClassFilterC(ODM::CCF_Measured | ODM::CCF_Average)))
    {
        const auto owner = point->GetAbstractPoint();
        if (!owner.IsNull() && !met.insert(owner->GetPointId()).second)
            several.insert(owner->GetPointId());
    }
    for (const auto& id : several)
        WriteAverages(id, job);
}

void AverageHelperC::SetPointId(const StringC& id)
{
    m_strPointId = id;
}

void AverageHelperC::SetDatabase(ODM::DbDatabaseC* job)
{
    m_poJob = job;
}

ODM::DbDatabaseC* AverageHelperC::GetJob() const
{
    return m_poJob ? m_poJob : AppSystemInfoC::GetMeasJobDatabase(false);
}

void AverageHelperC::SetExampleRefTP(const ODM::DbTechnicalPointRefC& example)
{
    m_oExample = example;
}

void AverageHelperC::SetRefTP(const ODM::DbTechnicalPointRefC& reference)
{
    m_oReference = reference;
}

AverageHelperC::PointsT AverageHelperC::Find(ODM::CoordClassMaskT classes) const
{
    return FindPoints(m_strPointId, m_bPegs, classes, GetJob());
}

AverageHelperC::PointsT AverageHelperC::FindMeasured(bool usedOnly) const
{
    auto points = Find(ODM::CCF_Measured);
    if (usedOnly)
        std::erase_if(points, [](const auto& point) { return !ODM::IsUsed(*point); });
    return points;
}

long AverageHelperC::GetNumOfPoints(bool usedOnly) const
{
    long count = 0;
    if (GetJob())
        TransactionManagerC::RunRead([&] {
            count = std::ssize(FindMeasured(usedOnly));
            return true;
        });
    return count;
}

bool AverageHelperC::EnoughPointsForAveraging()
{
    return GetNumOfPoints(false) >= 2;
}

AveragingT AverageHelperC::GetAverageMode() const
{
    long mode = ODM::DbJobC::AV_Off;
    if (auto* const job = GetJob())
        TransactionManagerC::RunRead([&] {
            mode = job->GetJobObject()->GetAveragingMode();
            return true;
        });
    return static_cast<AveragingT>(mode);
}

// Where positions cannot be brought into one reference system, those in that of the newest are averaged.
bool AverageHelperC::Calculate(const PointsT& used, bool& exceeded)
{
    std::vector<SDI::PositionC> all;
    for (const auto& point : used | std::views::reverse)
        all.push_back(point->GetPosition());
    all.push_back(m_oReference.IsNull() ? SDI::PositionC() : m_oReference->GetPosition());
    BringIntoOneSystem(all);
    const auto reference = all.back();
    all.pop_back();
    std::vector<SDI::PositionC> positions;
    for (const auto& position : all) {
        if (HasPlan(position) &&
            std::ranges::all_of(positions, [&](const auto& newer) { return IsSameSystem(position, newer); }))
            positions.push_back(position);
    }
    m_lCompared = std::ssize(positions);
    exceeded = false;
    if (positions.empty())
        return false;
    m_oMean = GetMean(positions);
    const auto job = GetJob()->GetJobObject();
    const auto& centre = m_oReference.IsNull() ? m_oMean : reference;
    exceeded = std::ranges::any_of(positions,
                                   [&](const SDI::PositionC& position) { return IsFarther(position, centre, *job); });
    return true;
}

bool AverageHelperC::CalculateAverage(bool& exceeded)
{
    exceeded = false;
    return GetJob() && TransactionManagerC::RunRead([&] {
        m_oAveragePoint = FindAverage(m_strPointId, m_bPegs, GetJob());
        return Calculate(FindMeasured(true), exceeded);
    });
}

void AverageHelperC::Write()
{
    if (m_oAveragePoint.IsNull()) {
        m_oAveragePoint = ODM::DbTechnicalPointC::CreateTechnicalPoint(GetJob());
        m_oAveragePoint->SetAbstractPoint(FindMeasured(true).front()->GetAbstractPoint());
    }
    if (!m_oExample.IsNull()) {
        m_oAveragePoint->SetCreatorApplication(m_oExample->GetCreatorApplication());
        m_oMean.SetCoordinateSourcePos(m_oExample->GetPosition().GetCoordinateSourcePos());
        m_oMean.SetCoordinateSourceHgt(m_oExample->GetPosition().GetCoordinateSourceHgt());
    }
    m_oAveragePoint->SetPosition(m_oMean);
    ODM::SetRank(*m_oAveragePoint, m_bPegs ? ODM::PointRankT::Peg : ODM::PointRankT::Place);
    m_oAveragePoint->SetTimeStamp(FindMeasured(true).back()->GetTimeStamp());
}

void AverageHelperC::WriteAverage()
{
    m_oAveragePoint = FindAverage(m_strPointId, m_bPegs, GetJob());
    const auto used = FindMeasured(true);
    bool exceeded = false;
    // A mean stays when all but one are left out: without it the newest would count, which may be the bad one.
    const bool isKept = !m_oAveragePoint.IsNull() && EnoughPointsForAveraging();
    const bool isAveraged = (used.size() >= 2 || isKept) && GetAverageMode() == AveragingT::Mean;
    if (isAveraged && Calculate(used, exceeded)) {
        Write();
    } else if (!m_oAveragePoint.IsNull()) {
        m_oAveragePoint->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
        m_oAveragePoint.Clear();
    }
}

bool AverageHelperC::UpdateAverage()
{
    return GetJob() && TransactionManagerC::RunWrite([&] {
               WriteAverage();
               return true;
           });
}

const ODM::DbTechnicalPointRefC& AverageHelperC::GetAveragePoint() const
{
    return m_oAveragePoint;
}
} // namespace ABL
