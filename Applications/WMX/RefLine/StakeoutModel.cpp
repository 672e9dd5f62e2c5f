#include "Applications/WMX/RefLine/StakeoutModel.h"

#include "Applications/WMX/RefLine/Lines.h"

namespace REF {
void StakeoutModelC::ComputeStakePos(const StringC& id, const PlaceT& place)
{
    const ReferenceC& reference = m_poModel->GetReference();
    GMP::Point3DC point = m_poModel->IsGridTask() ? reference.GetGridPoint(place.along, place.across)
                                                  : reference.GetPoint(place.along, place.across);
    m_oPlace = place;
    m_oFoot = reference.Project(point);
    m_oCourse.reset();
    m_oReferenceHeight.reset();
    if (!m_oFoot)
        return SetStakePoint(id, {});
    m_oCourse = {m_oFoot->offset, reference.GetBearing(m_oFoot->along), reference.GetRadius()};
    m_oReferenceHeight = m_poModel->GetReferenceHeight(place.along, ToPosition(point));
    const ValueC height = m_poModel->UsesTerrain() ? m_oReferenceHeight
                          : place.designHeight     ? place.designHeight
                                                   : Sum(m_oReferenceHeight, place.heightOffset);
    point.SetZ(height.value_or(NAN));
    SetStakePoint(id, ToPosition(point));
}

void StakeoutModelC::DropTypedHeights()
{
    PlaceT place = m_oPlace;
    if (std::exchange(place.designHeight, {}))
        place.heightOffset = 0;
    ComputeStakePos(GetStakePtId(), place);
}

void StakeoutModelC::CalcResults()
{
    StakeModelC::CalcResults();
    const auto position = GetMeasuredPosition();
    m_oMeasured =
        GetSettings().m_bEditHeight ? m_poModel->Reduce(position, GetDesignHeight()) : m_poModel->Reduce(position);
    const bool hasBoth = m_oFoot && m_oMeasured.along;
    m_oDeltaAlong = hasBoth ? m_poModel->GetReference().GetWayAlong(*m_oMeasured.along, m_oFoot->along) : ValueC();
    m_oDeltaOffset = hasBoth ? Difference(m_oFoot->offset, m_oMeasured.offset) : ValueC();
}

bool StakeoutModelC::IsOutOfDtm() const
{
    const bool isReflectorOut = !m_oMeasured.point.IsEmpty() && !m_oMeasured.designHeight;
    return m_poModel->UsesTerrain() && (!GetDesignHeight() || isReflectorOut);
}

GUI::TextT StakeoutModelC::GetHeightLabel(bool isShort) const
{
    const auto either = [=](int inShort, int inFull) { return GUI::TextT(isShort ? inShort : inFull, APPLICATION); };
    if (GetSettings().m_bEditHeight)
        return either(T::ToDesignShort, T::ToDesignHeight);
    if (m_poModel->UsesTerrain())
        return either(T::ToTerrainShort, T::ToTerrainHeight);
    if (m_poModel->GetConfigModel().m_eHeightUse == HeightUseT::StartPoint)
        return either(T::ToStartShort, T::ToStartHeight);
    return m_poModel->IsLineTask() ? either(T::ToLineShort, T::ToLineHeight) : either(T::ToArcShort, T::ToArcHeight);
}

void StakeoutModelC::WriteReferenceResult(ODM::DbPointResultC& result) const
{
    DbStakeoutResultAccessorC record;
    record.AttachPointResult(&result);
    record.Write(*m_poModel, m_oMeasured, Difference(Known(m_oMeasured.point.GetZ()), m_oReferenceHeight));
    if (!m_oFoot)
        return;
    Put({{record.DesignOffset, m_oPlace.across},
         {record.DesignDistStart, m_oPlace.along},
         {record.DesignDistEnd, m_poModel->GetReference().GetLength() - m_oPlace.along},
         {record.DesignHtOffset, Difference(GetDesignHeight(), m_oReferenceHeight)},
         {record.DesignChainage,
          m_poModel->GetConfigModel().UsesChainage() ? m_poModel->GetChainage(m_oPlace.along) : ValueC()}});
}
} // namespace REF
