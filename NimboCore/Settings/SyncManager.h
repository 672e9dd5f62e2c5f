#pragma once

#include "Baselink/ReturnCode.h"

#include <memory>
#include <mutex>

namespace NCF {
class CorrectionConfigC;
class InstrumentSetupConfigC;
class MeasurementConfigC;
class PowerConfigC;
class PrismSearchConfigC;
struct LightsConfigC;
} // namespace NCF

namespace SEN {
// Keeps configuration records in step with another user interface on board.
class SyncI {
public:
    virtual ~SyncI() = default;
    virtual RetCodeT syncAll() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT syncBeforeDistMeas() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT syncMeasConfig(NCF::MeasurementConfigC*) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT syncPrismSearchConfig(NCF::PrismSearchConfigC*) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT syncLightsConfig(NCF::LightsConfigC*) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT syncInstrumentSetupConfig(NCF::InstrumentSetupConfigC*) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT syncCorrectionConfig(NCF::CorrectionConfigC*) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT syncPowerConfig(NCF::PowerConfigC*) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getMeasConfig(NCF::MeasurementConfigC&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getPrismSearchConfig(NCF::PrismSearchConfigC&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getLightsConfig(NCF::LightsConfigC&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getInstrumentSetupConfig(NCF::InstrumentSetupConfigC&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getCorrectionConfig(NCF::CorrectionConfigC&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getPowerConfig(NCF::PowerConfigC&) { return CPI::RC_NOT_OFFERED; }
};
} // namespace SEN

namespace NCF {
class SyncManagerOnboardI {
public:
    virtual ~SyncManagerOnboardI() = default;

    // Whether the next instrument setup is passed on.
    virtual void oneShotSetInstrumentSetupConfig(bool) {}
};

class SyncManagerI : public SEN::SyncI, public SyncManagerOnboardI {};

namespace SNC {
// The sync manager that the firmware sees: passes everything on to that of the on-board user interface, and answers 0
// without one.
class SyncManagerProxyC : public SyncManagerI {
public:
    // Null = none; the former one is deleted once no call runs in it.
    void setTarget(std::unique_ptr<SyncManagerI>);

    RetCodeT syncAll() override { return Pass(&SyncI::syncAll); }
    RetCodeT syncBeforeDistMeas() override { return Pass(&SyncI::syncBeforeDistMeas); }
    RetCodeT syncMeasConfig(MeasurementConfigC* po) override { return Pass(&SyncI::syncMeasConfig, po); }
    RetCodeT syncPrismSearchConfig(PrismSearchConfigC* po) override { return Pass(&SyncI::syncPrismSearchConfig, po); }
    RetCodeT syncLightsConfig(LightsConfigC* po) override { return Pass(&SyncI::syncLightsConfig, po); }
    RetCodeT syncInstrumentSetupConfig(InstrumentSetupConfigC* po) override
    {
        return Pass(&SyncI::syncInstrumentSetupConfig, po);
    }
    RetCodeT syncCorrectionConfig(CorrectionConfigC* po) override { return Pass(&SyncI::syncCorrectionConfig, po); }
    RetCodeT syncPowerConfig(PowerConfigC* po) override { return Pass(&SyncI::syncPowerConfig, po); }
    RetCodeT getMeasConfig(MeasurementConfigC& o) override { return Pass(&SyncI::getMeasConfig, o); }
    RetCodeT getPrismSearchConfig(PrismSearchConfigC& o) override { return Pass(&SyncI::getPrismSearchConfig, o); }
    RetCodeT getLightsConfig(LightsConfigC& o) override { return Pass(&SyncI::getLightsConfig, o); }
    RetCodeT getInstrumentSetupConfig(InstrumentSetupConfigC& o) override
    {
        return Pass(&SyncI::getInstrumentSetupConfig, o);
    }
    RetCodeT getCorrectionConfig(CorrectionConfigC& o) override { return Pass(&SyncI::getCorrectionConfig, o); }
    RetCodeT getPowerConfig(PowerConfigC& o) override { return Pass(&SyncI::getPowerConfig, o); }
    void oneShotSetInstrumentSetupConfig(bool) override;

private:
    std::shared_ptr<SyncManagerI> GetTarget() const;

    template <class Operation, class... Args>
    RetCodeT Pass(Operation pfnOperation, Args&... args) const
    {
        const std::shared_ptr<SyncManagerI> poTarget = GetTarget();
        return poTarget ? (*poTarget.*pfnOperation)(args...) : RC_OK;
    }

    mutable std::mutex m_oMutex;
    std::shared_ptr<SyncManagerI> m_poTarget;
};
} // namespace SNC
} // namespace NCF
