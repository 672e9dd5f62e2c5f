#pragma once

#include "Appframe/AppConfig.h"
#include "Toolbox/Text.h"

namespace OBS {
class SubjectC;
}
namespace STO {
class ConfigModelC;
}
namespace STO::WMX {
class WmxConfigModelC;
}

namespace STO {
// Root class
class ConfigModelC {
public:
    // (number in the table, new value)
    OBS::SubjectC* GetModelSubject();

    virtual void SetDisplayMask(const StringC&);
    const StringC& GetDisplayMask() const;
    long GetOrientation() const;
    void SetOrientation(long);
    long GetPosCheck() const;
    void SetPosCheck(long);
    long GetHtCheck() const;
    void SetHtCheck(long);
    long GetBeepNearPt() const;
    void SetBeepNearPt(long);
    long GetEditHeight() const;
    void SetEditHeight(long);
    long GetDtmUse() const;
    void SetDtmUse(long);
    long GetStorePtIdMethod() const;
    void SetStorePtIdMethod(long);
    const StringC& GetIndivPrefix() const;
    void SetIndivPrefix(const StringC&);
    double GetPosLimit() const;
    void SetPosLimit(double);
    double GetHtLimit() const;
    void SetHtLimit(double);
    double GetBeepDist() const;
    void SetBeepDist(double);
    double GetHtOffset() const;
    void SetHtOffset(double);
    virtual ~ConfigModelC();
};
namespace WMX {
// AppConfigModelC brings GUI::ModelC and UTL::RefCounterC
class WmxConfigModelC : public ConfigModelC, public ABL::AppConfigModelC {
public:
    // One mask for both bases
    void SetDisplayMask(const StringC&) override;
    using ConfigModelC::GetDisplayMask;

    long GetStakeMode() const;
    void SetStakeMode(long);
    long GetVisualGuides() const;
    void SetVisualGuides(long);
    long GetAutoPos() const;
    void SetAutoPos(long);
    long GetAngleUpdate() const;
    void SetAngleUpdate(long);
};
} // namespace WMX
} // namespace STO
