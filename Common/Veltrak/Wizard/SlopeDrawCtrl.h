#pragma once

#include "Screenkit/Drawing/Draw.h"

namespace VK {
// A sketch of how a slope is marked on site, with the names of its measures
class SlopeDrawCtrlC : public GUI::DrawCtrlC {
public:
    enum PictureT : unsigned short {
        NONE = 0,
        RAIL_IN_FILL = 242,
        RAIL_IN_CUT = 243,
        REFERENCE_PEG = 244,
        TRAVELLER = 269,
        SURFACE_PEG = 414
    };

    SlopeDrawCtrlC() { SetFrame(false); }
    void SetPicture(unsigned short picture);
    void Draw() override;

private:
    // In a sketch of 300 × 90 pixels around the middle
    void Stroke(std::initializer_list<GUI::PointT>, short width = 1, unsigned char grey = 0);
    void Measure(GUI::PointT from, GUI::PointT to, GUI::PointT textAt, unsigned short token);
    GUI::PointT Place(GUI::PointT) const;

    unsigned short m_unPicture = NONE;
};
} // namespace VK
