#include "Applications/WMX/VeltrakRail/FixPointLine.h"

#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Map/MapController.h"
#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/PointId.h"
#include "Applications/WMX/VeltrakRail/Texts.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Screenkit/Controls/IdComboBox.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TabbedController.h"
#include "Screenkit/TableDialog.h"

namespace VKR {
namespace {
using PointsT = ABL::PointListIteratorC;

StringC GetTitle()
{
    return Own.Load(T::RailJob) + L": " + VK::Configs().GetActiveConfig()->GetJobConfig().GetJob().name;
}

// Closes with CONT when the point is stored.
class EditFixPointTabCtrlC : public GUI::TabbedControllerC {
public:
    // 0: a new one
    EditFixPointTabCtrlC(ODM::DbDatabaseC& job, const FixPointT& point, unsigned long uniqueId)
        : m_oPoint(point), m_ulUniqueId(uniqueId)
    {
        constexpr long MAP_DIALOG = 2;
        SetTxtApplicationId(APPL_Rail);
        SetTitleStr(GetTitle());
        AddPage(MakeInputPage(), APPL_Rail, T::FixPointTab);
        auto map = std::make_unique<ABL::MapControllerC>(MAP_DIALOG, &job, nullptr, APPL_Rail);
        map->GetMapDialog()->GetSurveyPointLayer()->SetVisible(false); // their ordinates are offsets, not places
        AddPage(std::move(map), 0, TXT::Map);
        SetFunctionKey(F1, TXT::CONT, [this, &job] { Store(job); });
    }

    const FixPointT& GetPoint() const { return m_oPoint; }
    unsigned long GetUniqueId() const { return m_ulUniqueId; }

private:
    std::unique_ptr<GUI::StandardDialogC> MakeInputPage()
    {
        auto page = std::make_unique<GUI::StandardDialogC>(APPL_Rail);
        AddLine(*page, {.id = 1, .label = TXT::PointID, .value = &m_oPoint.id, .maxChars = ABL::MAX_POINT_ID});
        page->InsertEmptyLineHalf();
        AddLine(*page, {.id = 4,
                        .kind = L::IC_ComboBox,
                        .label = T::FixPointRail,
                        .value = &m_oPoint.rail,
                        .choices = {Own(T::Centreline, RailT::Centre), Own(T::LeftRail, RailT::Left),
                                    Own(T::RightRail, RailT::Right)}});
        page->InsertEmptyLine();
        AddLine(*page, {.id = 2, .kind = L::IC_Distance, .label = T::HzOffset, .value = &m_oPoint.horizontal});
        AddLine(*page, {.id = 3, .kind = L::IC_Distance, .label = T::VOffset, .value = &m_oPoint.vertical});
        return page;
    }

    void Store(ODM::DbDatabaseC& job)
    {
        const unsigned long stored = GetTabbedDialog()->TakeInput() ? StoreFixPoint(job, m_oPoint, m_ulUniqueId) : 0;
        if (stored == 0)
            return;
        m_ulUniqueId = stored;
        Close(EC_KEY_CONT);
    }

    FixPointT m_oPoint;
    unsigned long m_ulUniqueId;
};

// The list. Its selection is the iterator's.
class SelectFixPointCtrlC : public GUI::ControllerC {
public:
    SelectFixPointCtrlC(PointsT& points, ABL::IdGeneratorC& ids) : m_oPoints(points), m_oIds(ids)
    {
        constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
        const unsigned long chosen = points.GetCurrentUniqueId();
        SetTxtApplicationId(APPL_Rail);
        m_poDialog = AddDialog(1, std::make_unique<GUI::TableDialogC>(APPL_Rail), true);
        m_poDialog->SetTitleStr(GetTitle());
        m_poDialog->SetAcceptKey(F1);
        m_poTable = m_poDialog->AddTable(std::make_unique<GUI::ListDynCtrlC>());
        m_poTable->SetCols({TXT::PointID, T::HzOffset, T::VOffset, T::FixPointRail},
                           {{{CO_Id, 114}, {CO_Horizontal, 96, RIGHT}, {CO_Vertical, 96, RIGHT}},
                            {{CO_Id, 170}, {CO_Rail, 126, RIGHT}}});
        m_poTable->SetNoneOption(true);
        m_poTable->SetRows(points, FillRow);
        Select(chosen);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(F2, TXT::ADD, [this] { Open(CTL_Add, {.id = m_oIds.GetNextPtID()}, 0); });
        SetFunctionKey(F3, TXT::EDIT, [this] { Edit(); });
        SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
    }

private:
    enum ColumnT : short { CO_Id, CO_Horizontal, CO_Vertical, CO_Rail };
    enum : long { CTL_Edit = 1, CTL_Add };

    // The table walks the iterator also while "<None>" is selected.
    static void FillRow(PointsT& points, GUI::RowC& row)
    {
        const auto point =
            LoadFixPoint(*points.GetDatabase(), std::wcstoul(points.GetUniqueStr().c_str(), nullptr, 10), false);
        if (!point)
            return;
        row.SetCellStr(CO_Id, point->id);
        row.SetCellStr(CO_Horizontal, VK::DistanceToCell(point->horizontal));
        row.SetCellStr(CO_Vertical, VK::DistanceToCell(point->vertical));
        row.SetCellStr(CO_Rail, GetRailName(point->rail));
    }

    void Select(unsigned long uniqueId)
    {
        m_poTable->SetSelectedId(m_oPoints.GoToUniqueId(uniqueId) ? m_oPoints.GetPosition() : -1);
        m_oPoints.SelectNone(m_poTable->GetSelectedId() < 0);
    }

    // False after telling it
    bool HasSelection(unsigned short refusal)
    {
        if (m_poTable->GetSelectedId() < 0)
            m_poDialog->ShowMsgStr(UTL::Format(Own.Load(refusal), GUI::TextT(TXT::NoneChosen).Resolve(0)));
        return m_poTable->GetSelectedId() >= 0;
    }

    void Open(long id, const FixPointT& point, unsigned long uniqueId)
    {
        GUI::Open(*this, id, std::make_unique<EditFixPointTabCtrlC>(*m_oPoints.GetDatabase(), point, uniqueId));
    }

    void Edit()
    {
        const unsigned long uniqueId = HasSelection(T::NotEditable) ? m_oPoints.GetCurrentUniqueId() : 0;
        if (const auto point = LoadFixPoint(*m_oPoints.GetDatabase(), uniqueId))
            Open(CTL_Edit, *point, uniqueId);
    }

    void Delete()
    {
        if (HasSelection(T::NotDeletable) && m_poTable->DeleteSelectedItem())
            Select(m_oPoints.GetCurrentUniqueId());
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        const auto& editor = static_cast<EditFixPointTabCtrlC&>(*GetController(id));
        if (code == EC_KEY_CONT) {
            if (id == CTL_Add)
                m_oIds.SetCurrentPtID(editor.GetPoint().id, ABL::IM_Running);
            m_poTable->Refresh(true);
            Select(editor.GetUniqueId());
        } else if (id == CTL_Add) {
            m_oIds.Cancel();
        }
        DestroyController(id);
        if (code == EC_KEY_QUIT)
            Close(code);
    }

    PointsT& m_oPoints;
    ABL::IdGeneratorC& m_oIds;
    GUI::TableDialogC* m_poDialog;
    GUI::ListDynCtrlC* m_poTable;
};

ABL::DMPointFilterSettingC GetFilter()
{
    ABL::DMPointFilterSettingC filter;
    filter.SetCoordinateClass(ODM::CCF_Control);
    filter.SetCoordinateType(filter.CT_Local);
    filter.SetSortOrder(filter.SO_IdUp);
    return filter;
}

class SelectFixPointComboBoxC : public GUI::IdComboBoxC {
public:
    SelectFixPointComboBoxC(ODM::DbDatabaseC& job, unsigned long& chosen, std::function<void(const FixPointT&)> take)
        : IdComboBoxC(
              &m_oPoints, [this] { return std::make_unique<SelectFixPointCtrlC>(m_oPoints, m_oIds); },
              [this](const StringC& id) { return m_oPoints.GetRefusal(id); }),
          m_oPoints(&job, GetFilter()),
          m_oIds(ABL::IdGeneratorC::TC_Control, nullptr, &job),
          m_ulChosen(chosen),
          m_fnTake(std::move(take))
    {
        SetNoneOption(true);
        if (!m_oPoints.GoToUniqueId(chosen))
            SelectNone();
        m_oTaken = LoadFixPoint(job, chosen);
    }

    // Hands the selected point on, unless that has been done
    void TakeSelection()
    {
        m_ulChosen = IsNoneSelected() ? 0 : m_oPoints.GetCurrentUniqueId();
        const auto point = LoadFixPoint(*m_oPoints.GetDatabase(), m_ulChosen);
        if (std::exchange(m_oTaken, point) != point)
            m_fnTake(point.value_or(FixPointT()));
    }

    void DropUnless(const std::function<bool(const FixPointT&)>& isInForce)
    {
        if (!m_oTaken || isInForce(*m_oTaken))
            return;
        m_oTaken.reset();
        m_ulChosen = 0;
        SelectNone();
    }

private:
    // ESC takes back the choice, but not that the chosen point was edited or deleted.
    void OnActiveControllerClosed(long, long code) override
    {
        const bool isNone = m_oPoints.GetCurrentUniqueId() == 0;
        if (code == EC_KEY_CONT && !isNone)
            m_oTaken.reset();
        OnListClosed(code, isNone);
        TakeSelection();
    }

    PointsT m_oPoints;
    ABL::IdGeneratorC m_oIds;
    unsigned long& m_ulChosen;
    std::optional<FixPointT> m_oTaken;
    const std::function<void(const FixPointT&)> m_fnTake;
};
} // namespace

std::unique_ptr<L> MakeFixPointLine(ODM::DbDatabaseC& job, unsigned long& chosen,
                                    std::function<void(const FixPointT&)> take,
                                    std::function<bool(const FixPointT&)> isInForce)
{
    auto box = std::make_unique<SelectFixPointComboBoxC>(job, chosen, std::move(take));
    auto line = GUI::MakeLine({.kind = L::IC_ComboBoxDyn, .label = Own(T::FixPoint)});
    line->Bind([points = box.get(), isInForce = std::move(isInForce)](L&) { points->DropUnless(isInForce); },
               [points = box.get()](L&) { points->TakeSelection(); });
    line->SetInputCtrl(std::move(box), L::IC_ComboBoxDyn);
    return line;
}
} // namespace VKR
