#pragma once

#include "Jobstore/Fwd.h"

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

    static void CloseAllLines();
    static void CloseAllAreas();
    bool OpenLine(const ODM::DbFeatureRefC&);
    bool IsLineOpen(const ODM::DbFeatureRefC&) const;
    void CloseLine(const ODM::DbFeatureRefC&);
    bool OpenArea(const ODM::DbFeatureRefC&);
    bool IsAreaOpen(const ODM::DbFeatureRefC&) const;
    void CloseArea(const ODM::DbFeatureRefC&);
};
} // namespace ABL
