#pragma once

#include "Applications/Common/DetermineCoordSys/Config.h"
#include "Registry/Texts.h"
#include "Registry/Texts10030.h"
#include "Screenkit/Lines.h"

// The lists that the settings and the steps both offer
namespace DET {
namespace T = TXT10030;
using ChoicesT = std::vector<GUI::ChoiceT>;

GUI::ChoiceT Choice(int text, auto value)
{
    return {text, static_cast<long>(value)};
}

inline ChoicesT Methods()
{
    return {Choice(T::FromPairs, MethodT::Pairs), Choice(T::FromOnePoint, MethodT::OnePoint)};
}

inline ChoicesT Types()
{
    return {Choice(TXT::Onestep, TypeT::OneStep), Choice(TXT::Twostep, TypeT::TwoStep),
            Choice(TXT::Classic3D, TypeT::Classic3D)};
}

inline ChoicesT HeightModes()
{
    return {Choice(T::Orthometric, HeightModeT::Orthometric), Choice(T::Ellipsoidal, HeightModeT::Ellipsoidal)};
}

inline ChoicesT Distributions()
{
    return {{T::None, 0},
            {TXT::InverseDistance, 1},
            {TXT::InverseDistanceSquared, 2},
            {TXT::InverseDistancePower3By2, 3},
            {TXT::Multiquadratic, 4}};
}

inline ChoicesT RotationModels()
{
    return {{TXT::BursaWolf, Helmert3dT::ABOUT_ORIGIN}, {TXT::MolodenskyBad, Helmert3dT::ABOUT_CENTROID}};
}

inline ChoicesT RotationMethods()
{
    using enum RotationMethodT;
    return {Choice(T::NoRotation, None), Choice(TXT::UserEntered, Entered), Choice(T::Convergence, Convergence),
            Choice(T::TwoPoints, TwoPoints)};
}

inline ChoicesT HeightScaleMethods(int atPoint = T::AtPoint, int atHeight = T::AtHeight)
{
    using enum HeightScaleMethodT;
    return {Choice(atPoint, AtPoint), Choice(atHeight, AtHeight), Choice(TXT::UserEntered, Entered)};
}

inline ChoicesT OneStepScaleMethods()
{
    return HeightScaleMethods(T::OneStepAtPoint, T::OneStepAtHeight);
}

inline ChoicesT TwoStepScaleMethods()
{
    return {Choice(T::Combined, ScaleMethodT::Computed), Choice(TXT::UserEntered, ScaleMethodT::Entered)};
}

inline ChoicesT GridScaleMethods()
{
    return {Choice(T::AtPoint, ScaleMethodT::Computed), Choice(TXT::UserEntered, ScaleMethodT::Entered)};
}

inline ChoicesT HeightSources()
{
    return {Choice(T::FromSource, HeightSourceT::Source), Choice(T::FromTarget, HeightSourceT::Target)};
}
} // namespace DET
