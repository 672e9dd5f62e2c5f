#pragma once

#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"
#include "Toolbox/Text.h"

#include <memory>

namespace ABL {
class AutoLogEngineC;
class AutoLogModelC;
class AutoLogOffsetModelC;
class AutoLogPageC;
class AutoLogRecorderI;
class AutoPntsConfigModelC;
class IdGeneratorC;
class SurveyModelC;
} // namespace ABL
namespace OBS {
class SubjectC;
}

namespace ABL {
// A mix-in for a settings model, which says `using AutoPntsConfigModelC::GetSubject;`
class AutoPntsConfigModelC {
public:
    // Own codes follow the last (chosen)
    static constexpr unsigned short NC_ON_AUTO_LOG_AVAILABLE_CHANGED = 1;
    static constexpr unsigned short NC_AUTO_LOG_NOTIFY_CODE_LAST = 1;

    enum ConditionT {
        ALC_Time = 0,
        ALC_Distance = 1,
        ALC_Height = 2,
        ALC_DistOrHeight = 3,
        ALC_StopAndGo = 4,
        ALC_User = 5
    };
    OBS::SubjectC* GetSubject();

    // Notifies on a change
    bool IsAutoLogAvailable() const;
    void SetAutoLogAvailable(bool);

    long GetAutoLogCondition() const;
    void SetAutoLogCondition(long);
    long GetAutoLogTimeDiff() const;
    void SetAutoLogTimeDiff(long ms);
    double GetAutoLogDistDiff() const;
    void SetAutoLogDistDiff(double);
    double GetAutoLogHeightDiff() const;
    void SetAutoLogHeightDiff(double);
    double GetAutoLogStationaryLimit() const;
    void SetAutoLogStationaryLimit(double);
    long GetAutoLogStationaryTime() const;
    void SetAutoLogStationaryTime(long ms);

    // 2: by the recorders alone
    long GetAutoLogStoreKind() const;
    void SetAutoLogStoreKind(long);
};
class AutoLogOffsetModelC : public GUI::ModelC {
public:
    bool IsOffsetEnabled() const;
    void SetOffsetEnabled(bool);
    double GetCrossOffset() const;
    void SetCrossOffset(double);
    double GetHeightOffset() const;
    void SetHeightOffset(double);
    const StringC& GetIdPrefix() const;
    void SetIdPrefix(const StringC&);
};
class AutoLogModelC : public GUI::ModelC {
public:
    SurveyModelC* GetPointDescModel() const;
    bool SetPointDescModel(SurveyModelC*);
    void SetOffsetConfigMode(bool);
};
class AutoLogRecorderI {
public:
    virtual ~AutoLogRecorderI();
    virtual bool Record(const SDI::PositionC&, const ODM::DbTechnicalPointRefC&, double mjd, const StringC& id,
                        bool notify) = 0;
};

class AutoLogEngineC {
public:
    AutoLogEngineC();
    virtual ~AutoLogEngineC();
    bool IsRunning() const;
    virtual bool Start(bool restart);
    virtual void Stop(bool keepHandler);
    virtual void StoreNextPosition();
    virtual void ShowOffsetPanel(long offsetType);
    virtual void ShowConfigPanel() = 0;
    virtual void LeaveSurvey() = 0;
    virtual ODM::DbApplicationRefC GetApplication() = 0;

    // Base: counts the point; the override stores first, then calls it
    virtual bool Store(unsigned short measHandle);

    // Decides whether the point is due
    virtual void OnNewMeasurement(unsigned short measHandle);

    virtual void OnDistanceEvent(unsigned short event, unsigned long data) = 0;

    // Milliseconds
    virtual OBS::SubjectC* GetMeasSubject() = 0;
    virtual double GetCurrentTime() const = 0;

    virtual bool GetPosition(unsigned short measHandle, SDI::PositionC&);

protected:
    GUI::ModelHandlerC m_oConfigModelHandler;
    GUI::ModelHandlerC m_oSurveyModelHandler;
    GUI::ModelHandlerC m_oAutoLogModelHandler;
    std::unique_ptr<IdGeneratorC> m_poIdGenerator;
    SDI::PositionC m_oCurrentPosition;
    double m_dLastStoreTime = 0;

    // Left and right offset points
    AutoLogOffsetModelC m_aoOffsetModel[2];
    std::unique_ptr<AutoLogRecorderI> m_apoRecorder[2];
};
class AutoLogPageC : public GUI::StandardDialogC {
public:
    AutoLogPageC(AutoLogEngineC*, AutoLogModelC*, SurveyModelC*);
};
} // namespace ABL
