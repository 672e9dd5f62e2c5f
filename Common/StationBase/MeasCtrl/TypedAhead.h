#pragma once

#include "Common/StationBase/MeasCtrl/PointInput.h"

namespace WBL {
// What the user types while a point is being measured is for the next one, and waits until this point is stored.
class TypedAheadC {
public:
    // A point begins with what the model holds, also a refused one that is tried again. When it is not measured, but
    // only stored, nothing is typed ahead.
    void BeginPoint(const SurveyModelC&, bool isMeasured);

    // The point gets its own values back; what was typed since it began waits.
    void SetAside(SurveyModelC&);
    bool IsWaiting() const { return m_next != m_own; }

    // The point is stored: the next one gets what has waited. False: nothing has
    bool BringBack(SurveyModelC&);

    // After that, a screen has proposed an id for the next point: the typed one holds. False: none was typed
    bool BringIdBack(SurveyModelC&) const;

private:
    PointInputT m_own;    // of the point that has begun
    PointInputT m_next;   // the same, but for what waits
    PointInputT m_withId; // the same, but for the id that was brought back
    bool m_isMeasured = false;
};
} // namespace WBL
