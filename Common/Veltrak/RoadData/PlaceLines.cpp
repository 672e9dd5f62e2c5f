#include "Common/Veltrak/RoadData/PlaceLines.h"

#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Numerix/Angle.h"

namespace VK {
PlaceLinesC::PlaceLinesC(GUI::StandardDialogC& dialog)
    : m_poEast(AddDisplayLine(dialog, L::IC_Distance, T::LineEasting)),
      m_poNorth(AddDisplayLine(dialog, L::IC_Distance, T::LineNorthing)),
      m_poHeight(AddDisplayLine(dialog, L::IC_Distance, T::LineHeight)),
      m_poDirection(AddDisplayLine(dialog, L::IC_Bearing, T::Direction)),
      m_poGrade(AddDisplayLine(dialog, L::IC_ZenithGrade, T::Grade)),
      m_poRadius(AddDisplayLine(dialog, L::IC_Distance, T::Radius)),
      m_poType(AddDisplayLine(dialog, L::IC_String, T::Element))
{
    dialog.SetEastNorthLines(m_poEast, m_poNorth);
}

void PlaceLinesC::Show(const PlaceT& place, RCL::AlignmentT alignment)
{
    const bool isPlan = alignment == RCL::ALIGNMENT_HZ;
    m_poEast->SetValueStd(place.point.GetX());
    m_poNorth->SetValueStd(place.point.GetY());
    m_poHeight->SetValueStd(place.point.GetZ());
    m_poDirection->SetInvisible(!isPlan);
    m_poGrade->SetInvisible(isPlan);
    (isPlan ? m_poDirection : m_poGrade)->SetValueStd(MAT::SwitchMathSurveyAngle(place.direction.GetDbl()));
    m_poRadius->GetTextCtrl()->SetTextTok(isPlan ? T::Radius : T::VerticalRadius, APPL_Road);
    m_poRadius->SetValueStd(GridDistToGroundDist(place.radius).GetDbl());
    m_poType->GetTextCtrl()->SetTextTok(isPlan ? T::Element : T::VerticalElement, APPL_Road);
    m_poType->SetString(GetSegmentTypeText(place.type));
}
} // namespace VK
