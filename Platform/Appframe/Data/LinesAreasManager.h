#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <map>
#include <set>
#include <vector>

namespace ABL {
class LinesAreasManagerC;
}

namespace ABL {
// Which lines and areas are open for new points; each belongs to its job
class LinesAreasManagerC {
public:
    static LinesAreasManagerC* Instance();

    // Forget the state; Instance() starts anew
    static void Cleanup();

    // A new line or area in the measurement job, in place of the one that was open. Without an id it gets the next
    // running one. The job has it from its first point on
    static void Start(bool isArea, const StringC& codeId, const StringC& featureId = {});

    // Closes the open one of that code.
    static void End(bool isArea, const StringC& codeId);

    // The next points join it again instead of the one that was open. False: it is none of the measurement job
    static bool Continue(const ODM::DbFeatureRefC&);

    static void CloseAllLines();
    static void CloseAllAreas();
    bool OpenLine(const ODM::DbFeatureRefC&);
    bool IsLineOpen(const ODM::DbFeatureRefC&) const;
    void CloseLine(const ODM::DbFeatureRefC&);
    bool OpenArea(const ODM::DbFeatureRefC&);
    bool IsAreaOpen(const ODM::DbFeatureRefC&) const;
    void CloseArea(const ODM::DbFeatureRefC&);

    // Either of them
    bool IsOpen(const ODM::DbFeatureRefC&) const;
    void Close(const ODM::DbFeatureRefC&);

    // All that is open, in each job: records of one job have ids of their own
    using FeaturesT = std::map<JobIdT, std::set<unsigned long>>;
    struct StateT {
        FeaturesT lines;
        FeaturesT areas;
        bool operator==(const StateT&) const = default;
    };
    const StateT& GetState() const { return m_oState; }
    void SetState(const StateT&);

    // Of a job, in the order of their making; inside a transaction
    std::vector<ODM::DbFeatureRefC> GetOpen(bool isArea, ODM::DbDatabaseC* job) const;

    // "LINE2 KERB", with its code; inside a transaction
    static StringC GetName(const ODM::DbFeatureC&);

    // What the next point of the measurement job joins: "LINE2 KERB, AREA1"; empty: nothing
    static StringC GetOpenNames();

    // (0, 0): something was opened or closed
    static OBS::SubjectC* GetSubject();

private:
    static void Changed();
    static bool Open(FeaturesT& open, const ODM::DbFeatureRefC& feature);
    static bool Has(const FeaturesT& open, const ODM::DbFeatureRefC& feature);
    static void Close(FeaturesT& open, const ODM::DbFeatureRefC& feature);

    StateT m_oState;
    std::map<JobIdT, StringC> m_aoNames; // asked for since the last change
};
} // namespace ABL
