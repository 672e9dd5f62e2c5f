#include "Applications/WMX/RefPlane/EditorPages.h"

#include "Baselink/Resources.h"
#include "Registry/Texts.h"
#include "Registry/Texts10035.h"
#include "Screenkit/Units.h"

namespace REP {
namespace {
namespace T = TXT10035;
using L = GUI::ComboLineCtrlC;

enum ColumnT : short { CO_Limit, CO_Id, CO_Origin, CO_Distance, CO_Use };

L* AddLength(GUI::StandardDialogC& page, int label, double& length)
{
    constexpr double MAX_LENGTH = 999999.999;
    const GUI::ValueT value([&length] { return length; },
                            [&length](double typed) { length = std::isnan(typed) ? 0 : typed; });
    return AddLine(page,
                   {.kind = L::IC_Distance, .label = label, .value = value, .min = -MAX_LENGTH, .max = MAX_LENGTH});
}

GUI::TextCtrlC* AddText(GUI::StandardDialogC& page, int text)
{
    return page.AddCtrl(std::make_unique<GUI::TextCtrlC>(GUI::TextT(text)));
}

// F5 measures the point.
ABL::DataManagementPointCtrlC* AddSurveyedPoint(GUI::StandardDialogC& page, ODM::DbDatabaseC& job, unsigned short label,
                                                int surveyKey)
{
    auto* const line = AddPointLine(page, job);
    line->GetTextCtrl()->SetTextTok(label, APPLICATION);
    const FKDef key(surveyKey, APPLICATION);
    line->SurveyOnF5(&page, ABL::SurveyModelC::SM_SinglePoint, true, &key);
    return line;
}
} // namespace

GeneralPageC::GeneralPageC(PlaneDefinitionT& plane) : StandardDialogC(APPLICATION), m_oPlane(plane)
{
    AddLine(*this, {.label = T::PlaneId, .value = &plane.name, .maxChars = 16, .emptyAllowed = true});
    InsertEmptyLine();
    m_oFit.emplace(*this);
}

void GeneralPageC::RefreshControls()
{
    StandardDialogC::RefreshControls();
    m_oFit->Show(m_oPlane.GetUsedPlaces().size(), m_oPlane.CalcPlane().deviations);
}

PointsPageC::PointsPageC(PlaneDefinitionT& plane, const SettingsT& settings)
    : TableDialogC(APPLICATION),
      m_oPlane(plane),
      m_oSettings(settings),
      m_poList(AddTable(std::make_unique<GUI::ListDynCtrlC>()))
{
    constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
    const StringC distance =
        UTL::Format(RSC::LoadTxt(APPLICATION, T::DistanceColumn), GUI::UnitDistanceC::GetUnitAbbreviation());
    m_poList->SetCols({T::LimitMark, T::PointColumn, {}, distance, T::UseColumn},
                      {{{CO_Limit, 14}, {CO_Id, 132}, {CO_Origin, 18}, {CO_Distance, 93, RIGHT}, {CO_Use, 40, RIGHT}}});
    m_poList->SetRows(m_oRows,
                      [this](RowsC& rows, GUI::RowC& row) { FillRow(m_oPlane.points.at(rows.GetPosition()), row); });
    SetRowKey(F3, T::USE, [this](std::size_t index) { m_oPlane.ToggleUsePoint(index); });
    SetRowKey(F4, TXT::DEL, [this](std::size_t index) { m_oPlane.DeletePoint(index); });
    SetRowKey(SHF4, T::ORIGN, [this](std::size_t index) {
        if (m_oPlane.points[index].place)
            m_oPlane.originPoint = m_oPlane.points[index].kept;
    });
}

void PointsPageC::SetRowKey(short key, const GUI::TextT& label, std::function<void(std::size_t)> change)
{
    SetFunctionKey(key, label, [this, change = std::move(change)] {
        if (m_oRows.IsEmpty())
            return;
        change(m_oRows.GetPosition());
        RefreshControls();
    });
}

void PointsPageC::RefreshControls()
{
    m_oFitted = m_oPlane.CalcPlane().plane;
    m_poList->Refresh(false);
}

void PointsPageC::FillRow(const DefPointT& point, GUI::RowC& row) const
{
    row.SetCellStr(CO_Id, point.id);
    row.SetCellTok(CO_Use, point.isUsed ? TXT::Yes : TXT::No);
    if (&point == m_oPlane.GetOrigin())
        row.SetCellTok(CO_Origin, T::OriginMark);
    if (!point.place || !m_oFitted)
        return void(row.SetCellStr(CO_Distance, L"-----"));
    const double distance = m_oFitted->GetDistance(*point.place);
    row.SetCellStr(CO_Distance, GUI::EditDistanceCtrlC::Value2String(distance, false));
    if (m_oSettings.IsOutOfPlaneLimit(distance))
        row.SetCellTok(CO_Limit, T::LimitMark);
}

OriginPageC::OriginPageC(PlaneDefinitionT& plane, ODM::DbDatabaseC& job) : StandardDialogC(APPLICATION), m_oPlane(plane)
{
    m_poCoordType = AddLine(
        *this, {.kind = L::IC_ComboBox,
                .label = T::CoordType,
                .value = &plane.coordType,
                .choices = {{T::PlaneCoords, long(CoordTypeT::Plane)}, {T::GridCoords, long(CoordTypeT::Grid)}}});
    m_oOriginLines = {InsertEmptyLineHalf(), AddText(*this, T::OriginText1), AddText(*this, T::OriginText2),
                      AddLength(*this, T::OriginX, plane.originX), AddLength(*this, T::OriginZ, plane.originZ)};
    InsertEmptyLineHalf();
    AddText(*this, T::SideText);
    m_poSide = AddSurveyedPoint(*this, job, T::SidePoint, T::SurveySide);
    m_oTypeObserver.Attach(m_poCoordType->GetSubject());
    m_oSideObserver.Attach(m_poSide->GetSubject());
}

// No point of the list stands in for a side point that is missing: its side would be chance.
void OriginPageC::RefreshControls()
{
    StandardDialogC::RefreshControls();
    ShowOriginLines();
    m_poSide->RefreshList();
    auto& box = *m_poSide->GetComboBoxDynInputCtrl();
    box.SetNoneOption(false);
    if (m_poSide->SelectedPointRef(m_oPlane.sidePoint))
        return;
    box.SetNoneOption(true);
    box.SelectNone();
}

// A point that is chosen or measured ends that.
void OriginPageC::OnSidePoint(unsigned short event, unsigned long)
{
    if (event == GUI::NC_ON_SELECTION_CHANGED)
        m_poSide->GetComboBoxDynInputCtrl()->SetNoneOption(false);
}

void OriginPageC::UpdateData()
{
    StandardDialogC::UpdateData();
    Choose(m_poSide->GetSelectedPoint(), m_oPlane.sidePoint);
}

void OriginPageC::ShowOriginLines()
{
    for (auto* const line : m_oOriginLines)
        line->SetInvisible(m_poCoordType->GetSelectedId() != long(CoordTypeT::Plane));
}

OffsetPageC::OffsetPageC(PlaneDefinitionT& plane, ODM::DbDatabaseC& job) : StandardDialogC(APPLICATION), m_oPlane(plane)
{
    using enum OffsetDefKindT;
    m_poKind = AddLine(
        *this, {.kind = L::IC_ComboBox,
                .label = T::OffsetKind,
                .value = &plane.offsetKind,
                .choices = {{T::ByPoint, long(ByPoint)}, {T::ByValue, long(ByValue)}, {T::NoOffset, long(None)}}});
    m_poPoint = AddSurveyedPoint(*this, job, T::OffsetPoint, T::SurveyOffset);
    m_poValue = AddLength(*this, T::OffsetValue, plane.offsetValue);
    m_poValue->SetEmptyAllowed(true);
    for (auto* const subject : {m_poKind->GetSubject(), m_poPoint->GetSubject(), m_poPoint->GetSurveyClosedSubject()})
        m_oChoiceObserver.Attach(subject);
}

void OffsetPageC::RefreshControls()
{
    StandardDialogC::RefreshControls();
    m_poPoint->RefreshList();
    if (!m_oPlane.offsetPoint.IsNull())
        m_poPoint->ShowPointOrNone(m_oPlane.offsetPoint);
    OnChoice();
}

void OffsetPageC::UpdateData()
{
    StandardDialogC::UpdateData();
    const bool isByPoint = m_oPlane.offsetKind == OffsetDefKindT::ByPoint;
    Choose(isByPoint ? m_poPoint->GetSelectedPoint() : ODM::DbTechnicalPointRefC(), m_oPlane.offsetPoint);
}

void OffsetPageC::OnChoice()
{
    UpdateData();
    m_poPoint->SetInvisible(m_oPlane.offsetKind != OffsetDefKindT::ByPoint);
    m_poValue->SetCtrlState(m_oPlane.offsetKind == OffsetDefKindT::ByValue ? L::CS_ReadWrite : L::CS_FocusUnable);
    if (m_oPlane.offsetKind != OffsetDefKindT::ByValue)
        ShowOffset();
}

void OffsetPageC::ShowOffset()
{
    const auto plane = m_oPlane.CalcPlane().plane;
    if (m_oPlane.offsetKind == OffsetDefKindT::None)
        m_poValue->SetValueStd(0);
    else
        ShowValue(*m_poValue, plane ? m_oPlane.CalcOffset(*plane) : std::nullopt);
}
} // namespace REP
