#pragma once

#include "Appframe/Settings/Config.h"

namespace WBL {
// The question before a point is stored twice; on and 0.075 m until set
class LockCheckModelC : public ABL::ConfigModelC {
public:
    bool GetTargetCheck() const;
    void SetTargetCheck(bool);
    double GetPositionTolerance() const;
    void SetPositionTolerance(double);
    bool LoadConfigData() override;
    bool StoreConfigData() override;

private:
    bool m_bTargetCheck = true;
    double m_dPositionTolerance = 0.075;
};
} // namespace WBL
