#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <map>
#include <set>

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

    // A new line or area in the measurement job; the open one of that code closes. Without an id it gets the next
    // running one
    static void Start(bool isArea, const StringC& codeId, const StringC& featureId = {});

    // Closes the open one of that code.
    static void End(bool isArea, const StringC& codeId);

    static void CloseAllLines();
    static void CloseAllAreas();
    bool OpenLine(const ODM::DbFeatureRefC&);
    bool IsLineOpen(const ODM::DbFeatureRefC&) const;
    void CloseLine(const ODM::DbFeatureRefC&);
    bool OpenArea(const ODM::DbFeatureRefC&);
    bool IsAreaOpen(const ODM::DbFeatureRefC&) const;
    void CloseArea(const ODM::DbFeatureRefC&);

private:
    // Records of one job have ids of their own.
    using FeaturesT = std::map<JobIdT, std::set<unsigned long>>;
    static bool Open(FeaturesT& open, const ODM::DbFeatureRefC& feature);
    static bool IsOpen(const FeaturesT& open, const ODM::DbFeatureRefC& feature);
    static void Close(FeaturesT& open, const ODM::DbFeatureRefC& feature);

    FeaturesT m_aoLines;
    FeaturesT m_aoAreas;
};
} // namespace ABL
