#pragma once

#include "Applications/Common/SurfacesVolumes/Screens/Screens.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

namespace SUV {
// The table of the current surface's points: all of them, or the boundary in its order. Points that are added here
// become of that kind.
class PointPageC : public GUI::TableDialogC {
public:
    PointPageC(PagesC& screen, SurVolModelC&, KindT);

    // Null in an empty table
    const SuvPointC* GetMarked() const;

    // These let the user choose in the job: one point, or a list with its filter.
    void AddOne();
    void AddMany();

    // Runs the change, and shows the table anew with the mark on the same point, else in the same place.
    void Change(const std::function<void(SurfaceC&)>&);

    // The same when a point is marked
    void ChangeMarked(const std::function<void(SurfaceC&, PointKeyT)>&);

private:
    class RowsC;
    void Choose(bool takesAll, std::function<void(const AddedT&)> report);
    void Mark(PointKeyT);
    void RefreshTable() override;
    void OnShow() override { RefreshTable(); }

    PagesC& m_oScreen;
    SurVolModelC& m_oModel;
    const KindT m_eKind;
    GUI::ListDynCtrlC* m_poTable;
    RowsC* m_poRows;
    OBS::ObserverC m_oObserver{&PointPageC::RefreshTable, this, OBS::UM_IMMEDIATE};
};

} // namespace SUV
