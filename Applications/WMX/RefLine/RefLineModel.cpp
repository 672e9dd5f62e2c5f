#include "Applications/WMX/RefLine/RefLineModel.h"

#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/WMX/RefLine/Records.h"
#include "Baselink/Files/Archive.h"
#include "Jobstore/PointQueries.h"

#include <utility>

namespace REF {
using SDI::CrsC;
using SDI::PositionC;

namespace {
constexpr ODM::DbTechnicalPointRefC DefinedReferenceT::*ENDS[] = {&DefinedReferenceT::start, &DefinedReferenceT::second,
                                                                  &DefinedReferenceT::end};
}

GMP::Point3DC ToPoint(const PositionC& position)
{
    const auto dimensions = position.GetNumOfDimensions();
    if (dimensions < 2)
        return GMP::Point3DC();
    return {position.GetEast(), position.GetNorth(), dimensions == 3 ? position.GetHeight() : NAN};
}

PositionC ToPosition(const GMP::Point3DC& point)
{
    if (point.IsEmpty())
        return {};
    const ValueC height = Known(point.GetZ());
    return {CrsC(CrsC::SK_Grid, CrsC::DK_Local, height ? CrsC::HK_Orthometric : CrsC::HK_None),
            {point.GetY(), point.GetX(), height.value_or(0)}};
}

RefLineModelC::RefLineModelC(ConfigModelC& config) : m_poConfig(&config)
{
    if (!m_oDataJob.Open(ABL::JobHelperC::JUT_DataJob))
        m_oDataJob.Open(ABL::JobHelperC::JUT_MeasJob);
    if (UsesTerrain())
        m_oTerrain.Load();
    LoadEntered();
}

OffsetsT RefLineModelC::GetEnteredOffsets() const
{
    if (OffersShiftAndRotation())
        return m_oLineOffsets;
    return {.offset = IsLineTask() ? m_oLineOffsets.offset : m_dArcOffset, .height = m_oLineOffsets.height};
}

bool RefLineModelC::SetReference(const DefinedReferenceT& defined)
{
    const OffsetsT offsets = GetEnteredOffsets();
    OffsetsT ofElement = offsets;
    if (UsesTerrain())
        ofElement.height = 0;
    const auto moved = defined.withoutOffsets.Move(ofElement);
    if (!moved)
        return false;
    m_oInForce = {defined, offsets, *moved};
    for (std::size_t i = 0; i < std::size(ENDS); ++i)
        m_oInForce->ends[i].id = GetPointId(defined.*ENDS[i]);
    FollowPoints();
    return true;
}

bool RefLineModelC::FollowPoints()
{
    bool isSame = true;
    for (std::size_t i = 0; m_oInForce && i < std::size(ENDS); ++i) {
        auto& [id, place] = m_oInForce->ends[i];
        if (id.empty())
            continue;
        PositionC now;
        const auto read = [&] {
            auto& point = m_oInForce->defined.*ENDS[i];
            point = ODM::FindAgain(m_oDataJob.GetDatabase(), point, id);
            if (!point.IsNull())
                now = point->GetPosition();
            return true;
        };
        if (ABL::TransactionManagerC::RunRead(read, false)) // else another card is in
            isSame = std::exchange(place, now).IsEqual(now) && isSame;
    }
    return isSame;
}

ValueC RefLineModelC::GetReferenceHeight(ValueC along, const PositionC& position) const
{
    if (UsesTerrain())
        return Sum(m_oTerrain.RetrieveDtmLevel(position), GetOffsets().height);
    if (m_poConfig->m_eHeightUse == HeightUseT::StartPoint)
        return Known(GetReference().GetStart().GetZ());
    return along ? GetReference().GetHeight(*along) : ValueC();
}

MeasuredT RefLineModelC::Reduce(const PositionC& position) const
{
    MeasuredT measured = Reduce(position, {});
    Compare(measured, GetReferenceHeight(measured.along, position));
    return measured;
}

MeasuredT RefLineModelC::Reduce(const PositionC& position, ValueC designHeight) const
{
    MeasuredT measured{REF::Reduce(GetReference(), ToPoint(position)), ToPoint(position)};
    Compare(measured, designHeight);
    return measured;
}

void RefLineModelC::Compare(MeasuredT& measured, ValueC designHeight) const
{
    measured.designHeight = designHeight;
    measured.aboveDesign = Difference(Known(measured.point.GetZ()), designHeight);
    measured.slope = CalcSlopeValues(m_oSlope, measured.offset, measured.aboveDesign);
}

void RefLineModelC::LoadEntered()
{
    if (CPI::SystemArchiveC archive(APPLICATION, KEY_Offsets); archive.Load())
        archive >> m_oLineOffsets.offset >> m_dArcOffset >> m_oLineOffsets.shift >> m_oLineOffsets.rotation >>
            m_oLineOffsets.height;
    if (CPI::TemporaryArchiveC archive(APPLICATION, KEY_Slope); archive.Load())
        archive >> m_oSlope.isUsed >> m_oSlope.type >> m_oSlope.grade >> m_oSlope.hingeOffset >> m_oSlope.hingeHeight;
    if (CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Grid + IsRover()); archive.Load())
        archive >> m_oGrid.nextLine >> m_oGrid.pointId;
}

void RefLineModelC::StoreOffsets() const
{
    CPI::SystemArchiveC archive(APPLICATION, KEY_Offsets, 1);
    archive << m_oLineOffsets.offset << m_dArcOffset << m_oLineOffsets.shift << m_oLineOffsets.rotation
            << m_oLineOffsets.height;
    archive.Store();
}

void RefLineModelC::StoreSlope() const
{
    CPI::TemporaryArchiveC archive(APPLICATION, KEY_Slope, 1);
    archive << m_oSlope.isUsed << static_cast<short>(m_oSlope.type) << m_oSlope.grade << m_oSlope.hingeOffset
            << m_oSlope.hingeHeight;
    archive.Store();
}

void RefLineModelC::StoreGrid() const
{
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Grid + IsRover(), 1);
    archive << static_cast<unsigned short>(m_oGrid.nextLine) << static_cast<unsigned short>(m_oGrid.pointId);
    archive.Store();
}
} // namespace REF
