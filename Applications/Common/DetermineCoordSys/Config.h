#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Applications/Common/DetermineCoordSys/Calculation.h"
#include "Registry/Commands.h"

namespace DET {
inline constexpr unsigned long APPLICATION = CMD::DetermineCoordSystem;
SDI::VersionInfoC GetVersion();

// The numbers are those of the archive.
enum class MethodT { Pairs, OnePoint };
enum class TypeT { Classic3D, OneStep, TwoStep };
enum class HeightModeT { Ellipsoidal, Orthometric };
enum class RotationMethodT { None, Entered, Convergence, TwoPoints };
enum class HeightScaleMethodT { AtPoint, AtHeight, Entered };
enum class ScaleMethodT { Computed, Entered };
enum class HeightSourceT { Source, Target };

// What a run starts with
struct SettingsT {
    MethodT method = MethodT::Pairs;
    TypeT type = TypeT::Classic3D;
    HeightModeT heightMode = HeightModeT::Ellipsoidal;
    PPR::UseT use = PPR::UseT::PositionAndHeight;
    PPR::ResidualsT limits{0.05, 0.05, 0.05};
    long distribution = 0;
    CVT::Helmert3dTrfParamC classic{};
    RotationMethodT oneStepRotation = RotationMethodT::None;
    HeightScaleMethodT oneStepScale = HeightScaleMethodT::AtPoint;
    RotationMethodT twoStepRotation = RotationMethodT::None;
    ScaleMethodT twoStepScale = ScaleMethodT::Computed;
    ScaleMethodT gridScale = ScaleMethodT::Computed;
    HeightScaleMethodT heightScale = HeightScaleMethodT::AtPoint;
    HeightSourceT localHeight = HeightSourceT::Source;
};

class ConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    ConfigModelC();

protected:
    // The method stays.
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {.method = method}; }
    void Fields(ABL::FieldsC&) override;
};

std::unique_ptr<GUI::ControllerC> MakeConfigPanel(ConfigModelC&);
} // namespace DET
