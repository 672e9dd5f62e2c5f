#include "Applications/WMX/Stakeout/StakeoutModel.h"

#include "Jobstore/DbApplication.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"

namespace STO {
namespace {
using SDI::CrsC;
using SDI::PositionC;

template <class Key>
void WriteIfValid(Key& key, ValueC value)
{
    if (value)
        key = *value;
}
} // namespace

StakeoutModelC::StakeoutModelC(ConfigModelC& config) : m_poConfig(&config) {}

SettingsT StakeoutModelC::GetSettings() const
{
    SettingsT settings = *m_poConfig;
    const auto take = [this]<class Value>(const char* key, Value& value) {
        if (long given = 0; GetValue(key, given))
            value = static_cast<Value>(given);
    };
    bool isSeenFromTarget = false;
    take("DtmUse", settings.m_bDtmUse);
    take("StakeMode", settings.m_eStakeMode);
    take("Orientation", settings.m_eOrientation);
    take("AutoPos", settings.m_eAutoPos);
    take("SymbOri", isSeenFromTarget);
    if (isSeenFromTarget && settings.m_eOrientation == OrientationT::FromStation)
        settings.m_eOrientation = OrientationT::ToStation;
    return settings;
}

void StakeoutModelC::SetStakePoint(const StringC& id, const PositionC& position)
{
    m_strStakePtId = id;
    m_oStakePos = position;
    m_oTypedHeight.reset();
}

bool StakeoutModelC::HasDistance() const
{
    return GetMeas().IsHorizontalDistValid() && GetPosition().GetNumOfDimensions() >= 2;
}

ValueC StakeoutModelC::GetDesignHeight(bool atStakePoint) const
{
    if (m_oTypedHeight)
        return m_oTypedHeight;
    if (GetSettings().m_bDtmUse)
        return m_oTerrain.RetrieveDtmLevel(HasDistance() && !atStakePoint ? GetPosition() : m_oStakePos);
    return m_oStakePos.GetNumOfDimensions() % 2 == 1 ? ValueC(m_oStakePos.GetHeight()) : ValueC();
}

PositionC StakeoutModelC::GetTarget(bool atStakePoint) const
{
    const ValueC height = GetDesignHeight(atStakePoint);
    const bool hasPlan = m_oStakePos.GetNumOfDimensions() >= 2;
    if (!hasPlan && !height)
        return {};
    return {CrsC(hasPlan ? CrsC::SK_Grid : CrsC::SK_Vertical, CrsC::DK_Local,
                 height ? CrsC::HK_Orthometric : CrsC::HK_None),
            {m_oStakePos.GetNorth(), m_oStakePos.GetEast(), height ? *height + GetSettings().m_dHtOffset : 0}};
}

bool StakeoutModelC::IsOutOfDtm() const
{
    return GetSettings().m_bDtmUse && !GetDesignHeight() && (HasDistance() || m_oStakePos.GetNumOfDimensions() >= 2);
}

void StakeoutModelC::CalcResults()
{
    const SightingT sighting{.station = GetSetup().GetStationPosition(),
                             .azimuth = GetMeas().IsHorizontalAngleValid() ? ValueC(GetMeas().GetAzimuth()) : ValueC(),
                             .position = GetMeasuredPosition()};
    m_oDifferences = CalcDifferences(sighting, GetTarget(), GetSettings().m_eOrientation, GetReferenceBearing());
}

void StakeoutModelC::WriteResult(ODM::DbPointResultC& result) const
{
    const DifferencesT& delta = m_oDifferences;
    DbStakeoutResultAccessorC record;
    record.AttachPointResult(&result);
    record.StakePtId = m_strStakePtId;
    if (delta.position) {
        record.DesignNorthing = m_oStakePos.GetNorth();
        record.DesignEasting = m_oStakePos.GetEast();
    }
    if (delta.height) {
        record.DesignHeight = GetPosition().GetHeight() + *delta.height;
        record.CutFill = *delta.height >= 0 ? "Fill" : "Cut";
    }
    WriteIfValid(record.DeltaHt, delta.height);
    WriteIfValid(record.DeltaPos, delta.position);
    WriteIfValid(record.DeltaHz, delta.hz);
    WriteIfValid(record.DeltaDist, delta.dist);
    WriteIfValid(record.DeltaCross, delta.cross);
    WriteIfValid(record.DeltaLength, delta.length);
    WriteIfValid(record.DeltaNorthing, delta.northing);
    WriteIfValid(record.DeltaEasting, delta.easting);
}
} // namespace STO
