#pragma once

#include "Appframe/Shell/DataExchange.h"
#include "Applications/WMX/Stakeout/Config.h"
#include "Applications/WMX/Stakeout/Terrain.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Jobstore/DbRecord.h"
#include "Screenkit/Controls/TextCtrl.h"

namespace STO {
// What is stored with a staked point: design minus measured. A value that could not be computed is absent.
struct DbStakeoutResultAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "StakeOutPointResult"; }

    TextT StakePtId{this, "_StakePtId"};
    LengthT DesignNorthing{this, "_DesignNorthing"};
    LengthT DesignEasting{this, "_DesignEasting"};

    // With the height offset
    LengthT DesignHeight{this, "_DesignHeight"};
    LengthT DeltaHt{this, "_DeltaHt"};
    AsciiT CutFill{this, "_CutFill"};
    LengthT DeltaPos{this, "_DeltaPos"};
    AngleT DeltaHz{this, "_DeltaHz"};
    LengthT DeltaDist{this, "_DeltaDist"};
    LengthT DeltaCross{this, "_DeltaCross"};
    LengthT DeltaLength{this, "_DeltaLength"};
    LengthT DeltaNorthing{this, "_DeltaNorthing"};
    LengthT DeltaEasting{this, "_DeltaEasting"};
};

// The point to stake, the measurement, and the differences between them. An application that stakes relative to a
// reference derives and overrides CalcResults, GetReferenceBearing or GetGuidance.
class StakeoutModelC : public WBL::SurveyModelC, public ABL::DataExchangeC {
public:
    explicit StakeoutModelC(ConfigModelC&);

    ConfigModelC& GetConfigModel() const { return *m_poConfig; }

    // The user's, but for those that the caller has put among the named values
    SettingsT GetSettings() const;

    const StringC& GetStakePtId() const { return m_strStakePtId; }
    void SetStakePtId(const StringC& id) { m_strStakePtId = id; }

    // In the local grid; without coordinates: there is none
    const SDI::PositionC& GetStakePos() const { return m_oStakePos; }

    // Forgets a typed height.
    void SetStakePoint(const StringC& id, const SDI::PositionC&);

    // In place of the stake point's own and of the terrain's
    void SetTypedHeight(ValueC height) { m_oTypedHeight = height; }

    // Typed, or of the terrain, or of the stake point. The terrain's is that under the reflector, once there is a
    // distance and unless that at the stake point is asked for.
    ValueC GetDesignHeight(bool atStakePoint = false) const;

    // The stake point at its design height plus the height offset
    SDI::PositionC GetTarget(bool atStakePoint = false) const;

    // While heights come from it. Before the first point is shown, and when the settings have changed
    void LoadTerrainModel()
    {
        if (GetSettings().m_bDtmUse)
            m_oTerrain.Load();
    }

    // Heights come from the terrain, and it has none here.
    virtual bool IsOutOfDtm() const;

    // From the measurement that the model holds
    virtual void CalcResults();
    const DifferencesT& GetDifferences() const { return m_oDifferences; }
    virtual GuidanceT GetGuidance() const { return STO::GetGuidance(m_oDifferences, GetSettings()); }

    // Of the height difference, which then has its sign; short beside the graphic. Empty: the words fill and cut
    virtual GUI::TextT GetHeightLabel(bool /*isShort*/) const { return {}; }

    // Where the reflector stands; without coordinates until there is a distance
    SDI::PositionC GetMeasuredPosition() const { return HasDistance() ? GetPosition() : SDI::PositionC(); }

    // Writes what the last CalcResults has computed.
    void WriteResult(ODM::DbPointResultC&) const;

protected:
    // What is forward for the orientation along the reference
    virtual ValueC GetReferenceBearing() const { return {}; }

private:
    bool HasDistance() const;

    const UTL::RefPtrC<ConfigModelC> m_poConfig;
    StringC m_strStakePtId;
    SDI::PositionC m_oStakePos;
    ValueC m_oTypedHeight;
    DifferencesT m_oDifferences;
    TerrainC m_oTerrain;
};
} // namespace STO
