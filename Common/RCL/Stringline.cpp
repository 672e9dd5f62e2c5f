#include "Common/RCL/Stringline.h"

#include "Common/RCL/IndexPointFile.h"

namespace RCL {
using GMP::Point3DC;
using GMP::RefCountPtrC;
using GMP::VertexC;

bool StringlineC::SetUniqueId(unsigned long id)
{
    if (!m_oStationing.SetUniqueId(id))
        return false;
    m_ulUniqueId = id;
    return true;
}

bool StringlineC::SetDatabase(ODM::DbDatabaseC* database)
{
    if (!m_oStationing.SetDatabase(database))
        return false;
    m_poDatabase = database;
    return true;
}

void StringlineC::SetPolyline(const RefCountPtrC<GMP::Polyline3DC>& polyline)
{
    if (!polyline)
        return;
    m_poPolyline = polyline;
    m_oLengthHz.Init();
    m_oLengthVt.Init();
    const bool bAbsoluteX = m_oStationing.HasPathStations();
    m_poFresh = polyline->IsEmpty() ? nullptr : GMP::MakeRef<Polyline3DInfoC>(*polyline, bAbsoluteX);
    m_oStart = m_poFresh ? m_poFresh->Get(ALIGNMENT_HZ, BASE_PROJ_HZ) : PolylineInfoC(bAbsoluteX);
    m_oEnd = m_oStart;
    m_oEnd.MoveFirst(true);
    auto points = IndexPointFileC(m_poDatabase, m_strDatabasePath).Read(m_ulUniqueId, *polyline, bAbsoluteX);
    m_oIndexPoints.SetPoints(points ? std::move(*points) : BuildIndexPoints(*polyline, bAbsoluteX));
    if (!polyline->IsEmpty())
        m_oLengthHz = polyline->GetLength();
    const auto profile = polyline->GetVerticalAlignment();
    m_oLengthVt = 0;
    for (unsigned i = 0; i < profile->GetPathCount(); ++i)
        m_oLengthVt += profile->GetPath(i)->GetToPoint().GetX() - profile->GetPath(i)->GetFromPoint().GetX();
}

bool StringlineC::Has3DGeometry() const
{
    return m_poPolyline && !m_poPolyline->GetVerticalAlignment()->IsEmpty();
}

const DoubleC& StringlineC::GetLength2D(AlignmentT alignment) const
{
    static const DoubleC oNone;
    return alignment == ALIGNMENT_HZ ? m_oLengthHz : alignment == ALIGNMENT_VT ? m_oLengthVt : oNone;
}

bool StringlineC::GetChainage(ChainageC& chainage, const DoubleC& distance, const unsigned long* pathIndex) const
{
    return m_oStationing.GetChainage(chainage, distance, pathIndex);
}
bool StringlineC::GetDistance(const ChainageC& chainage, DoubleC& distance) const
{
    return m_oStationing.GetDistance(chainage, distance);
}
bool StringlineC::GetScopeCollection(const ChainageC& chainage, CollectionC<RefCountPtrC<ScopeC>>& scopes) const
{
    return m_oStationing.GetScopeCollection(chainage, scopes);
}

DoubleC StringlineC::GetDistAlongVtAlignment(const DoubleC& distance, const unsigned long* pathIndex) const
{
    DoubleC x;
    m_oStationing.GetDistAlongVtAlignment(distance, x, pathIndex);
    return x;
}
DoubleC StringlineC::GetDistAlongHzAlignment(const DoubleC& x) const
{
    DoubleC distance;
    m_oStationing.GetDistAlongHzAlignment(x, distance);
    return distance;
}

bool StringlineC::ToRunning(MetricValueKindT from, const DoubleC& value, double& running) const
{
    running = value.GetDbl();
    switch (from) {
    case METRIC_RUNNING_CHAINAGE:
        return value.IsValid();
    case METRIC_HZ_DISTANCE:
        return m_oStationing.HzDistanceToRunning(value, running);
    case METRIC_VT_DISTANCE:
        return m_oStationing.VtDistanceToRunning(value, running);
    default:
        return false;
    }
}

bool StringlineC::FromRunning(double running, MetricValueKindT to, DoubleC& result) const
{
    switch (to) {
    case METRIC_RUNNING_CHAINAGE:
        result = running;
        return result.IsValid();
    case METRIC_HZ_DISTANCE:
        return m_oStationing.RunningToHzDistance(running, result);
    case METRIC_VT_DISTANCE:
        return m_oStationing.RunningToVtDistance(running, result);
    default:
        return false;
    }
}

bool StringlineC::Convert(MetricValueKindT from, const DoubleC& value, MetricValueKindT to, DoubleC& result) const
{
    const DoubleC given = value; // both may be the same object
    result.Init();
    if (from == to)
        return (result = given).IsValid();
    double running = 0;
    return ToRunning(from, given, running) && FromRunning(running, to, result);
}
bool StringlineC::Convert(MetricValueKindT from, const DoubleC& value, ChainageC& result) const
{
    result.Init();
    double running = 0;
    return ToRunning(from, value, running) && m_oStationing.RunningToChainage(running, result);
}
bool StringlineC::Convert(const ChainageC& chainage, MetricValueKindT to, DoubleC& result) const
{
    result.Init();
    double running = 0;
    return m_oStationing.ChainageToRunning(chainage, running) && FromRunning(running, to, result);
}

StringlineC::InfoPtrT StringlineC::MakeInfo() const
{
    return m_poFresh ? GMP::MakeRef<Polyline3DInfoC>(*m_poFresh) : nullptr;
}

bool StringlineC::IsOwn(const RefCountPtrC<Polyline3DInfoI>& info) const
{
    const auto place = info.Cast<Polyline3DInfoC>();
    return place && place->Get(ALIGNMENT_HZ, BASE_PROJ_HZ).GetPolyline() == m_oStart.GetPolyline();
}

ComputeResultPtrT StringlineC::ComputeProfile(Polyline3DInfoC& info, const DoubleC& distance, const DoubleC& offset,
                                              DoubleC& x) const
{
    const unsigned long ulPath = info.Get(ALIGNMENT_HZ, BASE_PROJ_HZ).GetIndex();
    x = GetDistAlongVtAlignment(distance, &ulPath);
    PolylineInfoC profile = info.Get(ALIGNMENT_VT, BASE_PROJ_HZ);
    // A fresh info stands at the very start.
    if (profile.IsFirst() && x.IsValid()) {
        if (const IndexPointVtC* point = m_oIndexPoints.FindVtIndexPoint(x.GetDbl(), true);
            point && point->pathIndex >= 0) {
            PolylineInfoC nearer = profile;
            if (nearer.MoveTo(*point))
                profile = nearer;
        }
    }
    ComputeResultPtrT result;
    profile.ComputeAtX(x, offset, result);
    if (result)
        info.Set(ALIGNMENT_VT, BASE_PROJ_HZ, profile);
    return result;
}

ProjectResultPtrT StringlineC::ProjectOntoProfile(Polyline3DInfoC& info, const DoubleC& x, double height,
                                                  PlacesResultC& result) const
{
    PolylineInfoC profile = info.Get(ALIGNMENT_VT, BASE_PROJ_HZ);
    const auto foot = ProjectNearby(profile, Point3DC(x.GetDbl() + profile.GetSkippedX(), height));
    if (!foot)
        return nullptr;
    info.Set(ALIGNMENT_VT, BASE_PROJ_VT, profile);
    VertexC base = result.GetBasePt(BASE_PROJ_VT);
    base.SetZ(foot->GetBasePt().GetY());
    result.SetElement(*foot, ALIGNMENT_VT, BASE_PROJ_VT);
    result.SetDistance3D(foot->GetDistance(), BASE_PROJ_VT);
    const DoubleC footX = foot->GetBasePt().GetX() - profile.GetSkippedX(), distance = GetDistAlongHzAlignment(footX);
    result.SetDistance2D(distance, BASE_PROJ_VT);

    PolylineInfoC plan = info.Get(ALIGNMENT_HZ, BASE_PROJ_HZ);
    ComputeResultPtrT place;
    plan.ComputeAtDistance(distance, 0, place);
    if (place) {
        MarkGap(footX, plan, *place);
        base.SetX(place->GetBasePt().GetX());
        base.SetY(place->GetBasePt().GetY());
        result.SetElement(*place, ALIGNMENT_HZ, BASE_PROJ_VT);
        info.Set(ALIGNMENT_HZ, BASE_PROJ_VT, plan);
    }
    result.SetBasePt(base, BASE_PROJ_VT);
    return foot;
}

// Between two paths a profile goes on, but there is no place in plan.
void StringlineC::MarkGap(const DoubleC& x, PolylineInfoC& info, ComputeResultC& result) const
{
    if (!m_oStationing.IsInPathGap(x))
        return;
    if (info.GetExtStatus() == EXT_ON_PATH) {
        const bool bAtStart = result.GetDistance() <= info.GetPathStartDistance();
        while (info.GetExtStatus() == EXT_ON_PATH && (bAtStart ? info.MovePrevious() : info.MoveNext())) {
        }
    }
    result.SetBasePt(VertexC());
    result.SetOffsetPt(VertexC());
    result.SetDirection(info.GetSubSegment().GetStartDirection());
    result.SetRadius(DoubleC());
    result.SetExtStatus(EXT_GAP);
    result.SetSegmentType(SEG_LINE);
    result.SetSubSegmentType(SEG_LINE);
}

namespace {
VertexC WithHeight(const VertexC& plan, double height)
{
    return {plan.GetX(), plan.GetY(), height};
}
} // namespace

void StringlineC::ComputePointAlongCurve2D(const DoubleC& distance, const DoubleC& offsetHz, const DoubleC& offsetVt,
                                           RefCountPtrC<Polyline3DInfoI>& info,
                                           RefCountPtrC<Compute3DResultC>& result) const
{
    result.Reset();
    const bool bValid = distance.IsValid() && offsetHz.IsValid() && offsetVt.IsValid();
    const bool bFresh = !IsOwn(info);
    const InfoPtrT place = !bValid ? nullptr : bFresh ? MakeInfo() : info.Cast<Polyline3DInfoC>();
    info = RefCountPtrC<Polyline3DInfoI>(place);
    if (!place)
        return;
    PolylineInfoC plan = place->Get(ALIGNMENT_HZ, BASE_PROJ_HZ);
    if (const IndexPointHzC* point = bFresh ? m_oIndexPoints.FindHzIndexPoint(distance.GetDbl()) : nullptr)
        plan.MoveTo(*point);
    ComputeResultPtrT onPlan;
    plan.ComputeAtDistance(distance, offsetHz, onPlan);
    if (!onPlan)
        return;
    place->Set(ALIGNMENT_HZ, BASE_PROJ_HZ, plan);
    result = GMP::MakeRef<Compute3DResultC>();
    result->SetElement(*onPlan, ALIGNMENT_HZ, BASE_PROJ_HZ);
    result->SetDistance2D(distance, BASE_PROJ_HZ);
    result->SetBasePt(WithHeight(onPlan->GetBasePt(), GMP::GetQuietNAN4Double()), BASE_PROJ_HZ);
    result->SetOffsetPt(WithHeight(onPlan->GetOffsetPt(), GMP::GetQuietNAN4Double()));
    if (!Has3DGeometry())
        return;

    DoubleC x;
    if (const auto onProfile = ComputeProfile(*place, distance, offsetVt, x)) {
        result->SetElement(*onProfile, ALIGNMENT_VT, BASE_PROJ_HZ);
        result->SetDistance3D(onProfile->GetDistance(), BASE_PROJ_HZ);
        result->SetBasePt(WithHeight(onPlan->GetBasePt(), onProfile->GetBasePt().GetY()), BASE_PROJ_HZ);
        result->SetOffsetPt(WithHeight(onPlan->GetOffsetPt(), onProfile->GetOffsetPt().GetY()));
    }
    if (offsetVt == 0.0) {
        place->Set(ALIGNMENT_HZ, BASE_PROJ_VT, place->Get(ALIGNMENT_HZ, BASE_PROJ_HZ));
        place->Set(ALIGNMENT_VT, BASE_PROJ_VT, place->Get(ALIGNMENT_VT, BASE_PROJ_HZ));
        result->CopyPlanToProfile();
    } else {
        ProjectOntoProfile(*place, x, result->GetOffsetPt().GetZ(), *result);
    }
}

void StringlineC::ComputePointAlongCurve3D(const DoubleC& distance3D, const DoubleC& offsetHz, const DoubleC& offsetVt,
                                           RefCountPtrC<Polyline3DInfoI>& info,
                                           RefCountPtrC<Compute3DResultC>& result) const
{
    result.Reset();
    const bool bValid = distance3D.IsValid() && offsetHz.IsValid() && offsetVt.IsValid() && Has3DGeometry();
    const bool bFresh = !IsOwn(info);
    const InfoPtrT place = !bValid ? nullptr : bFresh ? MakeInfo() : info.Cast<Polyline3DInfoC>();
    info = RefCountPtrC<Polyline3DInfoI>(place);
    if (!place)
        return;
    PolylineInfoC profile = place->Get(ALIGNMENT_VT, BASE_PROJ_HZ);
    if (const IndexPointVtC* point = bFresh ? m_oIndexPoints.FindVtIndexPoint(distance3D.GetDbl(), false) : nullptr)
        profile.MoveTo(*point);
    ComputeResultPtrT onProfile, onPlan;
    profile.ComputeAtDistance(distance3D, 0, onProfile);
    if (!onProfile)
        return;
    place->Set(ALIGNMENT_VT, BASE_PROJ_HZ, profile);
    const DoubleC x = onProfile->GetBasePt().GetX() - profile.GetSkippedX(), distance = GetDistAlongHzAlignment(x);
    const double height = onProfile->GetBasePt().GetY();
    result = GMP::MakeRef<Compute3DResultC>();
    result->SetElement(*onProfile, ALIGNMENT_VT, BASE_PROJ_HZ);
    result->SetDistance3D(distance3D, BASE_PROJ_HZ);
    result->SetDistance2D(distance, BASE_PROJ_HZ);

    PolylineInfoC plan = place->Get(ALIGNMENT_HZ, BASE_PROJ_HZ);
    if (const IndexPointHzC* point = bFresh ? m_oIndexPoints.FindHzIndexPoint(distance.GetDbl()) : nullptr)
        plan.MoveTo(*point);
    plan.ComputeAtDistance(distance, offsetHz, onPlan);
    if (!onPlan) {
        result->SetBasePt(WithHeight(VertexC(), height), BASE_PROJ_HZ);
        return;
    }
    MarkGap(x, plan, *onPlan);
    place->Set(ALIGNMENT_HZ, BASE_PROJ_HZ, plan);
    result->SetElement(*onPlan, ALIGNMENT_HZ, BASE_PROJ_HZ);
    result->SetBasePt(WithHeight(onPlan->GetBasePt(), height), BASE_PROJ_HZ);
    result->SetOffsetPt(WithHeight(onPlan->GetOffsetPt(), height + offsetVt.GetDbl()));
    if (offsetVt == 0.0) {
        place->Set(ALIGNMENT_HZ, BASE_PROJ_VT, place->Get(ALIGNMENT_HZ, BASE_PROJ_HZ));
        place->Set(ALIGNMENT_VT, BASE_PROJ_VT, place->Get(ALIGNMENT_VT, BASE_PROJ_HZ));
        result->CopyPlanToProfile();
    } else {
        ProjectOntoProfile(*place, x, result->GetOffsetPt().GetZ(), *result);
    }
}

void StringlineC::GetChordedLine(CollectionC<RefCountPtrC<ChordedPointC>>& points, double toleranceHz, double maxStep,
                                 double toleranceVt) const
{
    constexpr unsigned MOST_POINTS = 50'000;
    constexpr double SHORT_STEP = 0.002, END_MARGIN = 0.0005, SAME_POINT = 0.0001, NO_LENGTH = 1e-10, LEAST_STEP = 1e-6;
    points.RemoveAll();
    RefCountPtrC<Polyline3DInfoI> info;
    RefCountPtrC<Compute3DResultC> result;
    VertexC last;
    double distance = 0;
    const auto compute = [&] { ComputePointAlongCurve2D(distance, 0, 0, info, result); };
    for (unsigned pass = 0;; ++pass) {
        if (pass == MOST_POINTS)
            return points.RemoveAll();
        compute();
        if (!result)
            return;
        double step = maxStep;
        const auto* place = static_cast<const Polyline3DInfoC*>(info.Get());
        const auto getPlan = [&]() -> const PolylineInfoC& { return place->Get(ALIGNMENT_HZ, BASE_PROJ_HZ); };
        bool bShort = false;
        // Not on the ends of a path, where it is open which side they belong to
        if (getPlan().GetPath().IsFirst() && distance - getPlan().GetElementStart() < END_MARGIN) {
            distance += SHORT_STEP;
            compute();
        } else if (getPlan().GetPath().IsLast() && distance - getPlan().GetElementEnd() > -END_MARGIN) {
            distance = getPlan().GetElementEnd() - END_MARGIN;
            bShort = true;
            compute();
        }
        if (!result)
            return;
        const VertexC& base = result->GetBasePt(BASE_PROJ_HZ);
        const auto differs = [](double a, double b) {
            return std::isnan(b) != std::isnan(a) || std::abs(a - b) >= SAME_POINT;
        };
        if (differs(base.GetX(), last.GetX()) || differs(base.GetY(), last.GetY()) || differs(base.GetZ(), last.GetZ()))
        {
            const auto point = GMP::MakeRef<ChordedPointC>();
            const unsigned long ulPath = getPlan().GetIndex();
            ChainageC chainage;
            GetChainage(chainage, distance, &ulPath);
            point->SetEasting(base.GetX());
            point->SetNorthing(base.GetY());
            point->SetHeight(base.GetZ());
            point->SetChainage(chainage.GetChainage().GetDbl());
            point->SetPathIndex(ulPath);
            points.Add(point);
            last = base;
        }
        if (result->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ) == EXT_END)
            return;
        if (bShort) {
            distance += SHORT_STEP;
            continue;
        }
        // What is not known leaves the step as it is.
        const SubSegmentInfoC& element = getPlan().GetSubSegment();
        const double left = getPlan().GetElementEnd() - distance;
        for (const double limit :
             {left <= NO_LENGTH ? LEAST_STEP : left, CalcArcLengthForSagitta(element.GetStartRadius(), toleranceHz),
              CalcArcLengthForSagitta(element.GetEndRadius(), toleranceHz)})
            step = std::fmin(step, limit);
        if (const PolylineInfoC& profile = place->Get(ALIGNMENT_VT, BASE_PROJ_HZ); Has3DGeometry()) {
            const SubSegmentInfoC& vertical = profile.GetSubSegment();
            const double from = vertical.GetStartPoint().GetX(), to = vertical.GetEndPoint().GetX();
            const double xLeft = to - profile.GetSkippedX() - GetDistAlongVtAlignment(distance).GetDbl();
            if (xLeft > NO_LENGTH)
                step = std::fmin(step, xLeft);
            if (vertical.GetSubSegmentType() == SEG_VERTICAL_PARABOLA)
                step = std::fmin(step,
                                 CalcParabolaChordLength(toleranceVt, to - from, std::tan(vertical.GetStartDirection()),
                                                         std::tan(vertical.GetEndDirection())));
            else if (vertical.GetSubSegmentType() == SEG_ARC)
                step = std::fmin(step, CalcArcLengthForSagitta(vertical.GetStartRadius(), toleranceVt));
        }
        distance += std::fmax(step, LEAST_STEP);
    }
}
} // namespace RCL
