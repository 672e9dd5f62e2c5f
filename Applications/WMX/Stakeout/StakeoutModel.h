#pragma once

#include "Appframe/DataExchange.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

namespace GMP {
class TerrainModelC;
}
namespace SDI {
class PositionC;
}
namespace STO {
class ConfigModelC;
class StakeoutModelC;
struct ValueC;
} // namespace STO
namespace STO::WMX {
class WmxConfigModelC;
class WmxStakeoutModelC;
} // namespace STO::WMX

namespace STO {
class StakeoutModelC : public ABL::DataExchangeC {
public:
    SDI::PositionC& GetStakePos();
    void SetStakePos(const SDI::PositionC&);
    const StringC& GetStakePtId() const;
    void SetStakePtId(const StringC&);
    const ValueC& GetDeltaHz() const;
    void SetDeltaHz(const ValueC&);
    const ValueC& GetDeltaDist() const;
    void SetDeltaDist(const ValueC&);
    const ValueC& GetDeltaCross() const;
    void SetDeltaCross(const ValueC&);
    const ValueC& GetDeltaLength() const;
    void SetDeltaLength(const ValueC&);
    const ValueC& GetDeltaNorthing() const;
    void SetDeltaNorthing(const ValueC&);
    const ValueC& GetDeltaEasting() const;
    void SetDeltaEasting(const ValueC&);
    const ValueC& GetDeltaHt() const;
    void SetDeltaHt(const ValueC&);

    // Of the bull's-eye
    ValueC& GetOriAngle();
    void SetOriAngle(double dAngle, bool bValid);

    // Argument 0: horizontal distance to the stake point above the limit
    bool IsPosLimitExceeded(int) const;

    // Empty: none
    const GMP::RefCountPtrC<GMP::TerrainModelC>& GetTerrainModel() const;
    void SetTerrainModel(const GMP::RefCountPtrC<GMP::TerrainModelC>&);

    ConfigModelC* GetConfigModel();
};
namespace WMX {
class WmxStakeoutModelC : public StakeoutModelC, public WBL::SurveyModelC {
public:
    // Holds one reference
    explicit WmxStakeoutModelC(WmxConfigModelC*);

    const ValueC& GetDeltaCrossTarget() const;
    void SetDeltaCrossTarget(const ValueC&);
    const ValueC& GetDeltaLengthTarget() const;
    void SetDeltaLengthTarget(const ValueC&);
};
} // namespace WMX
} // namespace STO
