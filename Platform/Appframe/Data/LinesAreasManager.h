#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <map>
#include <set>
#include <string>

namespace ABL {
class LinesAreasManagerC;
}

namespace ABL {
// Which lines and areas of the measurement job are open for new points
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
    // Open features of all jobs; what is not of the same database is another feature.
    using FeaturesT = std::map<std::string, std::set<unsigned long>>;
    static bool Open(FeaturesT& open, const ODM::DbFeatureRefC& feature);
    static bool IsOpen(const FeaturesT& open, const ODM::DbFeatureRefC& feature);
    static void Close(FeaturesT& open, const ODM::DbFeatureRefC& feature);

    FeaturesT m_aoLines;
    FeaturesT m_aoAreas;
};
} // namespace ABL
