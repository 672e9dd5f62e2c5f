#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Applications/Common/COGO/Geometry/Intersections.h"
#include "Applications/Common/COGO/Geometry/Transformation.h"
#include "Baselink/Files/Archive.h"

namespace COG {
enum class DistanceKindT : std::uint16_t { Grid, Ground, Ellipsoid };
enum class NewPointClassT : std::uint16_t { Measured, Control };

// A label for each distance kind, in their order
using LabelsT = std::array<unsigned short, 3>;

struct SettingsT {
    bool m_bUseOffsets = true;

    // SURVY measures in two faces
    bool m_bSurveyModifier = false;

    DistanceKindT m_eDistanceKind = DistanceKindT::Grid;
    NewPointClassT m_nNewPointClass = NewPointClassT::Measured;

    // Standard deviations of computed points
    double m_dPosQuality = 0.3;
    double m_dHtQuality = 0.3;

    // For matched points
    double m_dMaxResidualX = 0.05;
    double m_dMaxResidualY = 0.05;
    double m_dMaxResidualZ = 0.05;
    ResidualDistributionKindT m_eResidualDistributionKind = ResidualDistributionKindT::None;

    ComputeHeightT m_eComputeHeight = ComputeHeightT::Mean;

    KindT GetKind() const;
    unsigned short Choose(const LabelsT& labels) const { return labels[static_cast<size_t>(m_eDistanceKind)]; }
    unsigned short GetDistanceLabel() const;
    unsigned short GetHeightRuleName() const;
    PositionC::CoordinateClassEnumT GetNewPointClass() const;
};

SDI::VersionInfoC GetVersion();

// Gives a computed point the quality of the settings.
void ComputeCQ(const SettingsT&, PositionC&);

// A computed position as it is stored: with class, source and quality
PositionC AsNewPoint(const SettingsT&, PositionC, PositionC::CoordinateSourceEnumT);

// What all functions share; loaded when it is made.
class ConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    ConfigModelC();

private:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void Fields(ABL::FieldsC&) override;
    void SetFixedDefaults() override;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit ConfigControllerC(ConfigModelC&);

private:
    void AddGeneralPage(SettingsT&);
    void AddResidualsPage(SettingsT&);
};

// What a function remembers from run to run: its method and the like. Values that were never stored stay.
class MemoryC {
public:
    using FieldsT = std::function<void(ABL::FieldsC&)>;
    MemoryC(unsigned long application, unsigned long key, FieldsT fields, unsigned long version = 1);

    void Load() const;
    void Store() const;

private:
    const unsigned long m_ulApplication;
    const unsigned long m_ulKey;
    const FieldsT m_fnFields;
    const unsigned long m_ulVersion;
};
} // namespace COG
