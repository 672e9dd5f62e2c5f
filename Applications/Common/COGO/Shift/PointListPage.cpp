#include "Applications/Common/COGO/Shift/PointListPage.h"

#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/PointTexts.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/HourGlas.h"

namespace COG {
namespace {
enum ColumnT : short { POINT, CODE, TIME, DATE, QUALITY, CLASS };

void FillRow(const PointListC::OriginalPointInfoT& entry, GUI::RowC& row)
{
    row.SetCellStr(POINT, entry.id);
    ABL::TransactionManagerC::RunRead([&point = entry.point, &row] {
        const auto code = ABL::GetCodeText(point);
        double quality = 0;
        const bool hasQuality = point->GetPosition().CalculateCQ(3, quality);
        row.SetCellStr(CODE, code.empty() ? GUI::NO_VALUE : code);
        row.SetCellStr(TIME, GUI::EditTimeCtrlC::Time2String(point->GetTimeStamp(), false));
        row.SetCellStr(DATE, GUI::EditDateCtrlC::Date2String(point->GetTimeStamp(), false));
        row.SetCellStr(QUALITY, hasQuality ? GUI::EditDistanceCtrlC::Value2String(quality, 100.0, 9) : GUI::NO_VALUE);
        row.SetCellStr(CLASS, ABL::GetClassText(point->GetCoordinateClass()));
        return true;
    });
}

std::unique_ptr<ABL::DataManagementControllerC> MakeChoice(ABL::DMFunctionalityModeT mode,
                                                           std::initializer_list<ABL::DMPageViewT> pages)
{
    ABL::DMSettingsC settings;
    settings.SetFunctionalityMode(mode);
    settings.GetPointFilterSettings().SetNoNonePoints(true);
    for (const auto page : pages)
        settings.SetPageView(page);
    return std::make_unique<ABL::DataManagementControllerC>(nullptr, nullptr, nullptr, nullptr, settings);
}

// CONT adds the points of a range and leaves; ADD stays for another range.
class SRSSelectByRangeControllerC : public HostC<GUI::ControllerC> {
public:
    explicit SRSSelectByRangeControllerC(std::function<void(const std::vector<PointRefT>&)> add)
        : m_fnAdd(std::move(add))
    {
        const auto describe = [this] {
            return FieldsT{Gap(), NewId(ID_First, T::FromPointID, m_strFirst), Gap(),
                           NewId(ID_Last, T::ToPointID, m_strLast)};
        };
        SetTitleTok(T::RangeTitle);
        m_poPage = AddDialog(0, std::make_unique<FieldPageC>(T::RangeHelp, describe), true);
        SetFunctionKey(F1, TXT::CONT, [this] {
            if (AddPoints())
                Close(EC_KEY_CONT);
        });
        SetFunctionKey(F3, T::AddRange, [this] {
            if (AddPoints())
                m_poPage->Rebuild(ID_First);
        });
    }

private:
    enum : long { ID_First = 1, ID_Last };

    bool AddPoints()
    {
        if (!m_poPage->TakeInput())
            return false;
        const GUI::HourGlasC busy;
        m_fnAdd(FindPointsInRange(UTL::Trim(std::exchange(m_strFirst, {})), UTL::Trim(std::exchange(m_strLast, {}))));
        return true;
    }

    const std::function<void(const std::vector<PointRefT>&)> m_fnAdd;
    FieldPageC* m_poPage;
    StringC m_strFirst;
    StringC m_strLast;
};
} // namespace

PointsTableDialogC::PointsTableDialogC(ScreenC& host, PointListC& list)
    : TableDialogC(APPLICATION), m_oHost(host), m_oList(list)
{
    constexpr auto RIGHT = GUI::ListConfigColsC::AL_RIGHT;
    constexpr GUI::ColT ID{POINT, 153};
    SetHelpTok(T::PointListHelp);
    m_poTable->SetCols({TXT::Points, TXT::Code, TXT::Time, TXT::Date, TXT::ShortQuality3D, TXT::Class},
                       {{ID, {CODE, 108, RIGHT}},
                        {ID, {TIME, 90, RIGHT}},
                        {ID, {DATE, 90, RIGHT}},
                        {ID, {QUALITY, 81, RIGHT}, {CLASS, 54, RIGHT}}});
    m_poTable->SetRows(list, [](PointListC& points, GUI::RowC& row) { FillRow(points.GetCurrent(), row); });
    SetFunctionKey(F2, T::ADD, [this] { AddShownPoints(); });
    SetFunctionKey(F3, T::ADD1, [this] { AddOnePoint(); });
    SetFunctionKey(F4, T::REMOV, [this] { m_poTable->DeleteSelectedItem(); });
    SetFunctionKey(SHF4, T::CLEAR, [this] { Clear(); });
    SetFunctionKey(SHF5, T::RANGE, [this] { AddRange(); });
}

void PointsTableDialogC::AddShownPoints()
{
    m_oHost.Open(MakeChoice(ABL::DFM_SelectList, {ABL::DPV_Points}), [this](auto& closed, long code) {
        if (code != EC_KEY_CONT)
            return;
        const GUI::HourGlasC busy;
        auto& shown = *closed.GetModel()->GetPointListIterator();
        std::vector<PointRefT> points;
        for (unsigned long i = 0; i < shown.GetItemCount() && shown.SetPosition(i); ++i)
            points.push_back(shown.GetCurrentPointRef());
        Add(points);
    });
    ShowNote(T::AddShownNote);
}

void PointsTableDialogC::AddOnePoint()
{
    m_oHost.Open(MakeChoice(ABL::DFM_SelectOnly, {ABL::DPV_Map, ABL::DPV_Points}), [this](auto& closed, long code) {
        if (code == EC_KEY_CONT)
            Add({closed.GetModel()->GetPointListIterator()->GetCurrentPointRef()});
    });
    ShowNote(T::AddOneNote);
}

void PointsTableDialogC::AddRange()
{
    m_oHost.Open(std::make_unique<SRSSelectByRangeControllerC>([this](const auto& points) { Add(points); }));
}

void PointsTableDialogC::Add(const std::vector<PointRefT>& points)
{
    m_oList.Add(points);
    m_poTable->Refresh(false);
    GUI::DesktopC::MessageShow(std::to_wstring(points.size()) + L" " + LoadText(T::PointsAdded),
                               GUI::MessageDialogC::MT_Note, true);
}

void PointsTableDialogC::Clear()
{
    m_oList.Clear();
    m_poTable->Refresh(false);
}
} // namespace COG
