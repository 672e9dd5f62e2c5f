#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Screenkit/Model.h"
#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <memory>

namespace BSS::TIM {
class GpsTimeC;
}
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Ids that count on, or one id for one point
enum IdModeT : long { IM_Running = 0, IM_Individual = 1 };

// The id of the next point, as its line shows it
class PointIdModelC : public GUI::ModelC {
public:
    PointIdModelC();

    // Events of all survey-model subjects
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

    virtual IdModeT GetPointIdMode() const;
    virtual void SetPointIdMode(IdModeT);

    // Of the key that changes the mode: INDIV or RUN
    unsigned short GetIdModeKeyTok() const;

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

protected:
    // Shares the values and subjects of another model; null: keeps its own
    explicit PointIdModelC(const PointIdModelC* shared);

private:
    struct DataT;
    std::shared_ptr<DataT> m_poPointIdData;
};

// Proposes point ids and writes them into a PointIdModelC
class IdGeneratorC {
public:
    enum { TC_Survey = 0, TC_AutoPoints = 1, TC_Control = 2, TC_Line = 3, TC_Area = 4 };

    // Null: measurement job
    explicit IdGeneratorC(short templateCategory, PointIdModelC* model = nullptr, ODM::DbDatabaseC* job = nullptr);
    ~IdGeneratorC();

    void SetPointIdModel(PointIdModelC*);
    PointIdModelC* GetPointIdModel() const;
    bool GenerateFirstPointId();

    // False: do not store
    bool GenerateNextPointIdBeforeStore(const BSS::TIM::GpsTimeC* time = nullptr);

    bool GenerateNextPointIdAfterStore();

    // Running <-> individual; false when the model is read-only
    bool TogglePointIdMode();

    IdModeT GetCurrentMode() const;
    void SetCurrentMode(IdModeT);

    void SetCurrentPtID(const StringC& id, IdModeT mode);
    StringC GetCurrentPtID() const;

    // The next free id; counts on
    StringC GetNextPtID();

    // Drop the proposal
    void Cancel();

    // Generator -> model, when another screen used the model
    void UpdateModel();

    // Model -> generator
    void UpdateDataFromModel();

    // Event = flags; value 4: template or mode changed
    OBS::SubjectC* GetSubject();

private:
    struct IdsT {
        StringC running;
        StringC individual;
        IdModeT mode = IM_Running;
    };

    bool Exists(const StringC& id) const;

    // The first id from this one on, or after it, that the job does not have; empty: none
    StringC FreeId(const StringC& id, bool after) const;
    StringC FreeTimeId(const BSS::TIM::GpsTimeC* time) const;
    StringC FirstId() const;
    StringC& Current();
    void Propose(const StringC& id);

    short m_nCategory;
    JobPtrC m_poJob;
    UTL::RefPtrC<PointIdModelC> m_poModel;
    IdsT m_oIds;
    IdsT m_oBeforeProposal;
    StringC m_strProposed;
    unsigned long m_ulProposedIn = 0; // opening of the job
    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oTemplateObserver;
};

// Counts an id without model or job
class IDIncC {
public:
    // False: empty or longer than 16 characters
    bool SetID(const StringC&);
    const StringC& GetID() const;

    // 1 at first; false: 0
    bool SetInc(long);

    // False: no further id
    bool Inc();

    // How often Inc() can still succeed
    unsigned long GetIncCountMax() const;

private:
    // The last group of digits, or the place behind an id without any
    struct NumberT {
        std::size_t pos;
        std::size_t length;
        long long value;
        long long max;
    };
    NumberT GetNumber() const;

    StringC m_oId;
    long m_lInc = 1;
};

// How the ids of one category are made; kept in the configuration set
struct IdTemplateT {
    // Ids are the time of storing instead of counting on
    bool timeAndDate = false;
    StringC start;
    long increment = 1;

    // Of the active set, or of the one named
    static IdTemplateT Load(short category, const StringC& configSet = {});
    static bool StoreAll(const std::vector<IdTemplateT>&, const StringC& configSet = {});
    static constexpr short CATEGORIES = 5;

    // (0, 0) after the templates of the active set changed
    static OBS::SubjectC* GetSubject();
};
} // namespace ABL
