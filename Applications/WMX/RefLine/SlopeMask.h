#pragma once

#include "Screenkit/Controller.h"

#include <array>

namespace REF {
enum class MaskItemT : unsigned short {
    FullSpace = 0,
    HalfSpace = 1,
    PointId = 10,
    Chainage = 11,
    CurrentSlope = 12,
    CutFill = 13,
    DesignSlope = 14,
    Offset = 15,
    HingeOffset = 16,
    DistanceToReference = 17,
    DistanceToHinge = 18,
    AboveReference = 19,
    AboveHinge = 20,
    Along = 21,
    ToEnd = 22,
    StartChainage = 23,
    Northing = 24,
    Easting = 25,
    Height = 26,
    ReflectorHeight = 50,

    // Of a rover
    AntennaHeight = 70,
    Quality3D = 71,
    Quality2D = 72,
    RtkPositions = 73
};

// The lines of the slope page; kept in the configuration set
struct ConfigMaskC {
    static constexpr unsigned short MAX_NAME = 6;

    bool visible = true;
    StringC name{};

    // How many lines stay at the top while the others scroll
    unsigned short fixedLines = 2;
    std::array<MaskItemT, 16> lines{};

    static ConfigMaskC LoadFactoryDefaults();
    static ConfigMaskC LoadConfigMaskDef();
    bool SaveConfigMaskDef() const;
};

// Edits the mask; CONT stores it.
class ConfigSlopeMaskControllerC : public GUI::ControllerC {
public:
    ConfigSlopeMaskControllerC();

private:
    void OnF1Pressed() override;

    ConfigMaskC m_oMask = ConfigMaskC::LoadConfigMaskDef();
};
} // namespace REF
