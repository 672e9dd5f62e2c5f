#pragma once

#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"
#include "Toolbox/Observer.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

#include <memory>
#include <optional>

namespace ABL {
class IdGeneratorC;
class SurveyModelC;

// How points are recorded by themselves. A mix-in for a settings model, which says `using
// AutoPntsConfigModelC::GetSubject;`
class AutoPntsConfigModelC {
public:
    // A derived model counts on from the last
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

protected:
    OBS::SubjectC m_oSubject;
    bool m_bAvailable = false;
    long m_lCondition = ALC_Distance;
    long m_lTimeDiff = 1000;
    double m_dDistDiff = 1;
    double m_dHeightDiff = 1;
    double m_dStationaryLimit = 0.05;
    long m_lStationaryTime = 1000;
    long m_lStoreKind = 0;
};

// A point beside each recorded one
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

    // Beside the recorded point of that id. A long id loses its beginning, not its running number.
    StringC MakePointId(const StringC& recorded) const;

private:
    bool m_bEnabled = false;
    double m_dCrossOffset = 0;
    double m_dHeightOffset = 0;
    StringC m_strIdPrefix;
};

// What the recorded points are called and coded, and whether offset points may be set
class AutoLogModelC : public GUI::ModelC {
public:
    SurveyModelC* GetPointDescModel() const;
    bool SetPointDescModel(SurveyModelC*);
    void SetOffsetConfigMode(bool);
    bool IsOffsetConfigMode() const;

private:
    UTL::RefPtrC<SurveyModelC> m_poPointDescModel;
    bool m_bOffsetConfigMode = true;
};

// Records something of its own with each point
class AutoLogRecorderI {
public:
    virtual ~AutoLogRecorderI();
    virtual bool Record(const SDI::PositionC&, const ODM::DbTechnicalPointRefC&, double mjd, const StringC& id,
                        bool notify) = 0;

    // The next point has nothing to do with those before.
    virtual void Restart() {}
};

// Records points while the sensor measures on. The derived engine measures and stores, this one says when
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
    virtual double GetCurrentTime() const = 0;

    virtual OBS::SubjectC* GetMeasSubject() = 0;

    virtual bool GetPosition(unsigned short measHandle, SDI::PositionC&);

    // From the point recorded last to the newest measurement, metres; 0 without one
    double GetDistFromLast() const;
    double GetHeightFromLast() const;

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

private:
    bool IsDue(const AutoPntsConfigModelC& settings);
    bool HasStopped(const AutoPntsConfigModelC& settings);

    bool m_bRunning = false;
    bool m_bStoreNext = false;
    std::optional<SDI::PositionC> m_oLastStored;

    // Where the target stands still, since when, and whether that place was recorded
    SDI::PositionC m_oPlace;
    double m_dPlaceTime = 0;
    bool m_bPlaceStored = false;
    OBS::ObserverC m_oMeasObserver;
};

// The page of the survey screen: the lines of the hidden display mask, then how far the recording has come
class AutoLogPageC : public GUI::StandardDialogC {
public:
    AutoLogPageC(AutoLogEngineC*, AutoLogModelC*, SurveyModelC*);
    void OnDialogActivated() override;
    void OnTimer() override;
    void OnF1Pressed() override;

private:
    void ShowKeys();

    AutoLogEngineC* m_poEngine;
    UTL::RefPtrC<AutoLogModelC> m_poModel;
    UTL::RefPtrC<SurveyModelC> m_poSurveyModel;
};
} // namespace ABL
