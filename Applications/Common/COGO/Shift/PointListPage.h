#pragma once

#include "Applications/Common/COGO/Screens/Function.h"
#include "Applications/Common/COGO/Shift/PointList.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

namespace COG {
// The table of the points to transform, with the keys that fill and empty it
class PointsTableDialogC : public GUI::TableDialogC {
public:
    PointsTableDialogC(ScreenC& host, PointListC&);

    // With the points as the job has them now
    void Reload() { m_poTable->Refresh(true); }

private:
    void AddShownPoints();
    void AddOnePoint();
    void AddRange();
    void Add(const std::vector<PointRefT>&);
    void Clear();

    ScreenC& m_oHost;
    PointListC& m_oList;
    GUI::ListDynCtrlC* const m_poTable = AddTable(std::make_unique<GUI::ListDynCtrlC>());
};
} // namespace COG
