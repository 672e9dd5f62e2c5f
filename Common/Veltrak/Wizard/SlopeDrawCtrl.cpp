#include "Common/Veltrak/Wizard/SlopeDrawCtrl.h"

#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
constexpr unsigned char GROUND = 9, GUIDE = 6;
constexpr short PEG = 3, SLOPE = 2;
} // namespace

void SlopeDrawCtrlC::SetPicture(unsigned short picture)
{
    m_unPicture = picture;
    Draw();
}

GUI::PointT SlopeDrawCtrlC::Place(GUI::PointT point) const
{
    return {static_cast<short>(point.x + GetWidth() / 2 - 150), static_cast<short>(point.y + GetHeight() / 2 - 45)};
}

void SlopeDrawCtrlC::Stroke(std::initializer_list<GUI::PointT> points, short width, unsigned char grey)
{
    for (const auto* to = points.begin() + 1; to != points.end(); ++to)
        Line(Place(to[-1]).x, Place(to[-1]).y, Place(*to).x, Place(*to).y, {grey}, width);
}

// Level or plumb, with a tick at each end
void SlopeDrawCtrlC::Measure(GUI::PointT from, GUI::PointT to, GUI::PointT textAt, unsigned short token)
{
    const short dx = from.x == to.x ? 3 : 0, dy = 3 - dx;
    Stroke({from, to});
    for (const GUI::PointT& end : {from, to})
        Stroke({{short(end.x - dx), short(end.y - dy)}, {short(end.x + dx), short(end.y + dy)}});
    Text(Place(textAt).x, Place(textAt).y, VK::Text(token), {});
}

void SlopeDrawCtrlC::Draw()
{
    BeginDraw();
    Clear();
    if (m_unPicture == RAIL_IN_CUT) {
        Stroke({{0, 50}, {300, 50}}, 1, GROUND);
        Stroke({{0, 85}, {50, 85}, {120, 50}}, SLOPE);
        Stroke({{50, 65}, {160, 10}}, 1, GUIDE);
        Stroke({{130, 56}, {130, 25}, {160, 10}, {160, 56}}, PEG);
        Measure({100, 40}, {100, 60}, {0, 18}, T::RailOverBatter);
        Measure({172, 10}, {172, 50}, {178, 22}, T::RailOverGround);
    } else if (m_unPicture != NONE) {
        // An embankment that meets the ground at 150, 70
        Stroke({{0, 70}, {300, 70}}, 1, GROUND);
        Stroke({{0, 25}, {60, 25}, {150, 70}}, SLOPE);
    }
    if (m_unPicture == RAIL_IN_FILL) {
        Stroke({{60, -5}, {180, 55}}, 1, GUIDE);
        Stroke({{156, 76}, {156, 43}, {176, 53}, {176, 76}}, PEG);
        Measure({100, 15}, {100, 45}, {108, 0}, T::RailOverBatter);
        Measure({186, 43}, {186, 70}, {192, 48}, T::RailOverGround);
    } else if (m_unPicture == TRAVELLER) {
        Stroke({{60, -10}, {200, 60}}, 1, GUIDE);
        Stroke({{100, 45}, {100, 10}}, PEG);
        Stroke({{92, 10}, {108, 10}}, PEG);
        Stroke({{170, 74}, {170, 45}, {190, 55}, {190, 74}}, PEG);
        Measure({116, 10}, {116, 45}, {124, 4}, T::TravellerHeight);
        Measure({150, 82}, {170, 82}, {178, 75}, T::RefOffset);
    } else if (m_unPicture == REFERENCE_PEG) {
        Stroke({{210, 76}, {210, 45}}, PEG);
        Measure({150, 82}, {210, 82}, {218, 75}, T::RefOffset);
    } else if (m_unPicture == SURFACE_PEG) {
        Stroke({{110, 76}, {110, 30}}, PEG);
        Stroke({{102, 50}, {118, 50}}, PEG);
        Text(Place({120, 24}).x, Place({120, 24}).y, VK::Text(T::SlopeSurfacePeg), {});
    }
    EndDraw();
}
} // namespace VK
