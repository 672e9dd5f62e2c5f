#include "Applications/WMX/RefPlane/Lines.h"

#include "Registry/Texts.h"
#include "Registry/Texts10035.h"

namespace REP {
namespace T = TXT10035;
using L = GUI::ComboLineCtrlC;

ABL::DataManagementPointCtrlC* AddPointLine(GUI::StandardDialogC& dialog, ODM::DbDatabaseC& job)
{
    ABL::DMSettingsC settings;
    settings.GetPointFilterSettings().SetSortOrder(ABL::DMPointFilterSettingC::SO_TimeDown);
    settings.GetPointFilterSettings().SetNoNonePoints(true);
    settings.GetPointFilterSettings().SetMainFilter(true);
    return dialog.AddCtrl(std::make_unique<ABL::DataManagementPointCtrlC>(&job, settings));
}

OffsetLinesC::OffsetLinesC(GUI::StandardDialogC& dialog, CoordTypeT coordType) : m_eCoordType(coordType)
{
    const bool isOfPlane = coordType == CoordTypeT::Plane;
    m_poDistance = AddOutput(dialog, L::IC_Distance, T::Distance);
    m_poHeightDiff = AddOutput(dialog, L::IC_Distance, T::HeightDiff);
    dialog.InsertEmptyLineHalf();
    m_poX = AddOutput(dialog, L::IC_Distance, isOfPlane ? +T::PlaneX : +TXT::Easting);
    m_poY = AddOutput(dialog, L::IC_Distance, isOfPlane ? +T::PlaneY : +TXT::Northing);
    m_poZ = AddOutput(dialog, L::IC_Distance, isOfPlane ? +T::PlaneZ : +TXT::Height);
    dialog.SetEastNorthLines(m_poX, m_poY);
}

void OffsetLinesC::Show(const std::optional<OffsetsT>& offsets)
{
    if (!offsets) {
        for (L* const line : {m_poDistance, m_poHeightDiff, m_poX, m_poY, m_poZ})
            line->SetEmpty();
        return;
    }
    const VecT& coords = m_eCoordType == CoordTypeT::Plane ? offsets->inPlane : offsets->grid;
    ShowValue(*m_poDistance, offsets->distance);
    ShowValue(*m_poHeightDiff, offsets->heightDiff);
    ShowValue(*m_poX, coords.x);
    ShowValue(*m_poY, coords.y);
    ShowValue(*m_poZ, coords.z);
}

FitLinesC::FitLinesC(GUI::StandardDialogC& dialog)
    : m_poPoints(AddOutput(dialog, L::IC_Integer, T::NoOfPoints)),
      m_poStandard(AddOutput(dialog, L::IC_Distance, T::StdDeviation)),
      m_poLargest(AddOutput(dialog, L::IC_Distance, T::MaxDeviation))
{}

void FitLinesC::Show(std::optional<std::size_t> points, const std::optional<DeviationsT>& deviations)
{
    ShowValue(*m_poPoints, points);
    ShowValue(*m_poStandard, deviations ? std::optional(deviations->standard) : std::nullopt);
    ShowValue(*m_poLargest, deviations ? std::optional(deviations->largest) : std::nullopt);
}

void FitLinesC::SetInvisible(bool isInvisible)
{
    for (L* const line : {m_poPoints, m_poStandard, m_poLargest})
        line->SetInvisible(isInvisible);
}
} // namespace REP
