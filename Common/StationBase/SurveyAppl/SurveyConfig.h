#pragma once

#include "Appframe/Measuring/AutoLog.h"
#include "Appframe/Settings/AppConfig.h"
#include "Obsrecords/WMXMeasData.h"
#include "Screenkit/Model.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

namespace ABL {
class ZephCodesConfigModelC;
}

namespace WBL {
// Settings of the survey screen: automatic points, remote height, quick codes. Changes are told on GetSubject().
class SurveyConfigModelC : public ABL::AppConfigModelC, public ABL::AutoPntsConfigModelC {
public:
    using AutoPntsConfigModelC::GetSubject;
    using EDMModeT = SDI::WMXMeasDataC::EDMModeT;
    static constexpr unsigned short NC_ON_REMOTE_HEIGHT_AVAILABLE_CHANGED = NC_AUTO_LOG_NOTIFY_CODE_LAST + 1;

    SurveyConfigModelC();
    ~SurveyConfigModelC() override;
    bool LoadConfigData() override;

    bool IsMeasJobAvailable() const { return m_bMeasJob; }
    void SetMeasJobAvailable(bool available) { m_bMeasJob = available; }

    bool IsRemoteHeightAvailable() const { return m_bRemoteHeight; }
    void SetRemoteHeightAvailable(bool);

    // How far the remote point may lie beside its base point, metres
    double GetRemoteHeightHzDistTol() const { return m_dRemoteTolerance; }
    void SetRemoteHeightHzDistTol(double tolerance) { m_dRemoteTolerance = tolerance; }

    // Of the remote height being measured
    const StringC& GetRemoteHeightBasePtId() const { return m_strBasePoint; }
    void SetRemoteHeightBasePtId(const StringC& id) { m_strBasePoint = id; }

    // While points are recorded automatically: one of the tracking modes
    EDMModeT GetAutoPtEDMMode() const { return m_eAutoMode; }
    void SetAutoPtEdmMode(EDMModeT mode) { m_eAutoMode = mode; }

    // Read from the settings in force at each call
    ABL::ZephCodesConfigModelC* GetZephCodesConfigModel();

private:
    void SetDefaults() override;
    void Fields(ABL::FieldsC&) override;

    bool m_bMeasJob = false;
    bool m_bRemoteHeight = false;
    double m_dRemoteTolerance = 0;
    StringC m_strBasePoint;
    EDMModeT m_eAutoMode = SDI::WMXMeasDataC::EM_Tracking;
    UTL::RefPtrC<ABL::ZephCodesConfigModelC> m_poQuickCodes;
};

// Controller 115
class SurveyConfigControllerC : public ABL::AppConfigControllerC {
public:
    // Null: with a model of its own
    explicit SurveyConfigControllerC(SurveyConfigModelC* = nullptr);
    bool StoreConfigData() override;

private:
    // Those that the page has
    ABL::ZephCodesConfigModelC* m_poQuickCodes = nullptr;
};
} // namespace WBL
