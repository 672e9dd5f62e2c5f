#pragma once

#include "Applications/WMX/RefPlane/Lines.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

// The pages of the plane editor. Each works on the editor's plane.
namespace REP {
class GeneralPageC : public GUI::StandardDialogC {
public:
    explicit GeneralPageC(PlaneDefinitionT&);
    void RefreshControls() override;

private:
    const PlaneDefinitionT& m_oPlane;
    std::optional<FitLinesC> m_oFit;
};

// With the keys for the point in the selected row
class PointsPageC : public GUI::TableDialogC {
public:
    PointsPageC(PlaneDefinitionT&, const SettingsT&);
    void RefreshControls() override;
    void SelectLast() { m_oRows.Reset(true); }

private:
    class RowsC : public GUI::IndexListIteratorC {
    public:
        explicit RowsC(const std::vector<DefPointT>& points) : m_oPoints(points) {}
        unsigned long GetItemCount() const override { return m_oPoints.size(); }
        const StringC& GetText(unsigned long index) const override { return m_oPoints.at(index).id; }

    private:
        const std::vector<DefPointT>& m_oPoints;
    };

    void SetRowKey(short key, const GUI::TextT& label, std::function<void(std::size_t index)> change);
    void FillRow(const DefPointT&, GUI::RowC&) const;

    PlaneDefinitionT& m_oPlane;
    const SettingsT& m_oSettings;
    RowsC m_oRows{m_oPlane.points};
    GUI::ListDynCtrlC* m_poList;
    std::optional<REP_PlaneC> m_oFitted;
};

// The side point decides the sign of the offsets, so its line shows with either type of coordinates.
class OriginPageC : public GUI::StandardDialogC {
public:
    OriginPageC(PlaneDefinitionT&, ODM::DbDatabaseC& job);
    void RefreshControls() override;
    void UpdateData() override;
    void FocusSidePoint() { SetFocusCtrl(m_poSide); }

private:
    void ShowOriginLines();
    void OnSidePoint(unsigned short event, unsigned long);

    PlaneDefinitionT& m_oPlane;
    GUI::ComboLineCtrlC* m_poCoordType;
    std::vector<GUI::BaseCtrlC*> m_oOriginLines;
    ABL::DataManagementPointCtrlC* m_poSide;
    OBS::ObserverC m_oTypeObserver{&OriginPageC::ShowOriginLines, this};
    OBS::ObserverC m_oSideObserver{&OriginPageC::OnSidePoint, this, OBS::UM_IMMEDIATE};
};

class OffsetPageC : public GUI::StandardDialogC {
public:
    OffsetPageC(PlaneDefinitionT&, ODM::DbDatabaseC& job);
    void RefreshControls() override;
    void UpdateData() override;
    void FocusOffsetPoint() { SetFocusCtrl(m_poPoint); }

private:
    void OnChoice();
    void ShowOffset();

    PlaneDefinitionT& m_oPlane;
    GUI::ComboLineCtrlC* m_poKind;
    ABL::DataManagementPointCtrlC* m_poPoint;
    GUI::ComboLineCtrlC* m_poValue;
    OBS::MultipleObserverC m_oChoiceObserver{&OffsetPageC::OnChoice, this};
};
} // namespace REP
