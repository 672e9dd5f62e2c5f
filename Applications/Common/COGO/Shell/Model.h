#pragma once

#include "Applications/Common/COGO/Shell/Config.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbPoint.h"

namespace COG {
using PointRefT = ODM::DbTechnicalPointRefC;

// The measurement job; null: none
ODM::DbDatabaseC* GetJob();

// A GNSS rover, which knows its own position
bool IsRover();

// Both are empty for a null reference and after an error of the job.
StringC GetPointId(const PointRefT&);
PositionC GetPosition(const PointRefT&);

// In the job, and not deleted
bool IsThere(const PointRefT&);

// What stands for the point now, such as the mean of several measurements, unless that has only a height. The id finds
// it when its record has gone with a card
PointRefT GetMain(const PointRefT&, const StringC& formerId = {});

// The point of an input field in the local grid; throws a FaultT that names the field.
PositionC GetGridPosition(const PointRefT&, long field);

// In the caller's transaction: the application record of a function, without results so far
ODM::DbApplicationRefC CreateRun(ODM::DbDatabaseC& job, unsigned long number);

// The base of every function's model: the configuration, the application record that results are stored under, and the
// answers to the overwrite question.
class CogoModelC : public GUI::ModelC {
public:
    enum class WriteConfirmationT { Ask = 1, OverwriteAll = 3, Overwrite = 4, SkipAll = 5, Skip = 6 };

    // Its own, unless one was handed over
    ConfigModelC& GetConfigModel();
    void SetConfigModel(ConfigModelC* config) { m_poConfig = config; }

    // Ends the record before, and begins the next with the settings that the function writes into it.
    void BeginRecord(unsigned long number, std::function<void(ODM::DbApplicationC&)> describe);

    // Writes the log file when something was stored.
    void EndRecord();

    // Before a store: makes the record if it is missing. False: it cannot be had, and the user has been told.
    bool PrepareRecord();

    const ODM::DbApplicationRefC& GetRecord() const { return m_oRecord; }

    // In the transaction of a store: the record has results now.
    ODM::DbApplicationC& CompleteRecord();

    // The same, for a result about one point
    ODM::DbPointResultC& AddPointResult(const PointRefT&, const char* role);

    // PrepareRecord, then one transaction. False: nothing was stored, and the user has been told.
    bool Store(const std::function<void()>& write);

    // Before the first question of a store
    void ResetWriteConfirm() { m_oAnswers.clear(); }

    // Asks unless the answer for the class was "all"; several points offer such answers. ESC skips the point.
    bool MayOverwrite(const StringC& pointId, long coordinateClass, bool several);

    // Of the point stored last; the next one goes on from them
    StringC m_strPointId;
    StringC m_strCode;

private:
    bool CreateRecord(bool tellErrors);

    UTL::RefPtrC<ConfigModelC> m_poConfig;
    unsigned long m_ulNumber = 0;
    std::function<void(ODM::DbApplicationC&)> m_fnDescribe;
    ODM::DbApplicationRefC m_oRecord;
    std::map<long, WriteConfirmationT> m_oAnswers;
};

// Message, with the words that the fault has
void Tell(const FaultT&);

// On the message line
void ShowNote(unsigned short text);

StringC LoadText(unsigned short text);
} // namespace COG
