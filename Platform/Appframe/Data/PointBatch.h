#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Measuring/Stations.h"
#include "Appframe/Shell/MessageId.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Toolbox/Text.h"

#include <map>
#include <optional>
#include <set>
#include <vector>

namespace ABL {
// Several computed points that are stored at once, under ids that the job may have. The user learns what becomes of the
// points of these ids, and may replace what the same application has computed before.
//
//     for (…) batch.Add(id, position);                          // in a transaction
//     if (batch.HasKnownIds() && !batch.MayStore(question)) return;
//     … batch.Settle(point);                                    // for each, in the transaction that stores it
//     batch.Tell();
class PointBatchC {
public:
    // The number of the application, as in the records that its points are stored under
    PointBatchC(ODM::DbDatabaseC&, unsigned long application);

    // True: the job has a point of that id. A station that nobody has set up is none.
    bool Add(const StringC& id, const SDI::PositionC&);

    // The job has points that would be joined or pass out of use. One that is replaced by a point of its own class is
    // none of them: see FindReplacedPoint.
    bool HasKnownIds() const { return m_bMeetsControl || m_oFarthest; }

    // The text of the question takes the consequences.
    bool MayStore(const MessageIdT& question);

    // The user wants a new point of that class in place of a former one of the application: no further question
    bool Replaces(const StringC& id, long coordinateClass) const;

    void Settle(const ODM::DbTechnicalPointRefC& stored);

    // On the message line: how many of the points are now beyond the averaging limit
    void Tell() const;

private:
    struct KnownT {
        ODM::DbTechnicalPointRefC main;

        // Of the application
        std::vector<ODM::DbTechnicalPointRefC> former;
        ODM::DbTechnicalPointRefC stored{};

        // By class: a new point takes the place of one. It is looked up once, for an id may come hundreds of times.
        std::map<long, bool> replaces{};
    };

    void Compare(const ODM::DbTechnicalPointRefC& main, const SDI::PositionC&);
    bool HasFormer() const;
    StringC DescribeConsequences() const;

    JobPtrC m_poJob;
    const unsigned long m_ulApplication;
    const StationsC m_oStations;
    std::map<StringC, KnownT> m_mapKnown;
    bool m_bReplaces = false;

    // What becomes of the points that the job has
    bool m_bMeetsControl = false;
    bool m_bIsAveraged = false;
    std::optional<double> m_oFarthest; // metres between a new point and the former place of its id
};
} // namespace ABL
