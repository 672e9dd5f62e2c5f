#pragma once

#include "Screenkit/Model.h"
#include "Toolbox/Text.h"

namespace ABL {
class IDIncC;
class IdGeneratorC;
class PointIdModelC;
} // namespace ABL
namespace BSS::TIM {
class GpsTimeC;
}
namespace OBS {
class SubjectC;
}
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
class PointIdModelC : public GUI::ModelC {
public:
    // Events of all survey-model subjects (chosen)
    static constexpr unsigned short NC_ON_VALUE_CHANGED = 1;
    static constexpr unsigned short NC_ON_DISPLAY_FORMAT_CHANGED = 2;

    virtual const StringC& GetPointId() const;
    virtual void SetPointId(const StringC&, bool notify = true);

    // At first "Point ID"
    virtual const StringC& GetRunningPtIdPrompt() const;
    virtual void SetRunningPtIdPrompt(const StringC&);

    virtual const StringC& GetIndivPtIdPrompt() const;
    virtual void SetIndivPtIdPrompt(const StringC&);
    virtual short GetPtIdCursorPos() const;
    virtual void SetPtIdCursorPos(short);

    // 0 running ids, 1 individual id
    virtual long GetPointIdMode() const;
    virtual void SetPointIdMode(long);

    virtual bool IsPointIdTimeAndDateView() const;
    virtual void SetPointIdTimeAndDateView(bool);
    virtual bool IsPointIdReadOnly() const;
    virtual void SetPointIdAccessMode(bool readOnly);
    virtual OBS::SubjectC* GetPointIdSubject();

    // Undo the temporary changes
    virtual void Restore();

    // Make them final
    virtual void DeleteBackups();

    virtual OBS::SubjectC* GetFocusPointIdSubject();

    // The point-id line takes the focus
    void FocusPointId();
};

// Proposes point ids and writes them into a PointIdModelC
class IdGeneratorC {
public:
    enum { TC_Survey = 0, TC_AutoPoints = 1, TC_Control = 2, TC_Line = 3, TC_Area = 4 };

    // Null: measurement job
    explicit IdGeneratorC(short templateCategory, PointIdModelC* model = nullptr, ODM::DbDatabaseC* job = nullptr);

    void SetPointIdModel(PointIdModelC*);
    PointIdModelC* GetPointIdModel() const;
    bool GenerateFirstPointId();

    // False: do not store
    bool GenerateNextPointIdBeforeStore(const BSS::TIM::GpsTimeC* time = nullptr);

    bool GenerateNextPointIdAfterStore();

    // Running <-> individual; false when the model is read-only
    bool TogglePointIdMode();

    long GetCurrentMode() const;
    void SetCurrentMode(long);

    // The next free id; counts on
    void SetCurrentPtID(const StringC& id, long mode);
    StringC GetCurrentPtID() const;
    StringC GetNextPtID();

    // Drop the proposal
    void Cancel();

    // Generator -> model, when another screen used the model
    void UpdateModel();

    // Model -> generator
    void UpdateDataFromModel();

    // Event = flags; value 4: template or mode changed
    OBS::SubjectC* GetSubject();
};

// Counts an id without model or job
class IDIncC {
public:
    // False: empty or longer than 16 characters
    bool SetID(const StringC&);
    const StringC& GetID() const;

    // False: no further id
    bool SetInc(long);
    bool Inc();

    // How often Inc() can still succeed
    unsigned long GetIncCountMax() const;
};
} // namespace ABL
