#include "Applications/Common/COGO/Shell/Config.h"

#include "Applications/Common/COGO/Screens/Fields.h"
#include "Applications/Common/COGO/Shell/Model.h"
#include "Toolbox/Log.h"
#include "Unitswap/Unit.h"

namespace COG {
namespace {
constexpr double LEAST_LIMIT = 0.001, GREATEST_LIMIT = 10;
constexpr LabelsT HEIGHT_RULES{T::Average, T::UpperHeight, T::LowerHeight};

FieldT Limit(long id, unsigned short label, double& value)
{
    return Distance(id, label, value, LEAST_LIMIT, GREATEST_LIMIT);
}
} // namespace

KindT SettingsT::GetKind() const
{
    constexpr KindT KINDS[] = {MAT::DK_GRID, MAT::DK_GROUND, MAT::DK_ELLIPSOID};
    return KINDS[static_cast<size_t>(m_eDistanceKind)];
}

unsigned short SettingsT::GetDistanceLabel() const
{
    return Choose({T::HDistGrid, T::HDistGround, T::HDistEllipsoid});
}

unsigned short SettingsT::GetHeightRuleName() const
{
    return HEIGHT_RULES[static_cast<size_t>(m_eComputeHeight)];
}

PositionC::CoordinateClassEnumT SettingsT::GetNewPointClass() const
{
    return m_nNewPointClass == NewPointClassT::Control ? PositionC::CC_Control : PositionC::CC_Measured;
}

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 47, 3, 4, 5);
}

void ComputeCQ(const SettingsT& settings, PositionC& position)
{
    using Q = SDI::CoordinateQualityC;
    const auto plan = static_cast<float>(settings.m_dPosQuality * settings.m_dPosQuality / 2);
    const auto height = HasHeight(position) ? static_cast<float>(settings.m_dHtQuality) : 0;
    position.SetQuality(
        {HasHeight(position) ? Q::QS_PositionAndHeight : Q::QS_Position, {plan, 0, 0, plan, 0, height * height}, 1});
}

PositionC AsNewPoint(const SettingsT& settings, PositionC position, PositionC::CoordinateSourceEnumT source)
{
    position.SetCoordinateClass(settings.GetNewPointClass());
    position.SetCoordinateSubClass(PositionC::CSC_Calculated);
    position.SetCoordinateSourcePos(source);
    position.SetCoordinateSourceHgt(source);
    position.SetInstrumentGroup(IsRover() ? PositionC::IG_Gnss : PositionC::IG_TotalStation);
    ComputeCQ(settings, position);
    return position;
}

ConfigModelC::ConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(2);
    SetConfigVersionNumber(2);
    SetAppName(T::Caption);
    SetAppVersion(GetVersion());
    SetAppVersionDate(Unit::GetMjd(2004, 8, 15, 0, 0, 0));
    LoadConfigData();
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    constexpr ABL::FieldRuleT LIMIT{.min = LEAST_LIMIT, .max = GREATEST_LIMIT};
    field(m_bUseOffsets);
    field(m_bSurveyModifier);
    field.As<std::uint16_t>(m_eDistanceKind, {.max = 2});
    for (double* limit : {&m_dPosQuality, &m_dHtQuality, &m_dMaxResidualX, &m_dMaxResidualY, &m_dMaxResidualZ})
        field(*limit, LIMIT);
    field.As<std::uint16_t>(m_eResidualDistributionKind, {.max = 4});
    field.As<std::uint16_t>(m_nNewPointClass, {.max = 1});
    field(m_eComputeHeight, {.since = 2, .min = 0, .max = 2});
}

void ConfigModelC::SetFixedDefaults()
{
    if (!IsSimpleEdition())
        return;
    m_bUseOffsets = false;
    m_eDistanceKind = DistanceKindT::Grid;
    m_nNewPointClass = NewPointClassT::Measured;
}

ConfigControllerC::ConfigControllerC(ConfigModelC& config)
{
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(TXT::Configuration);
    HideFunctionKey(SHF2);
    AddGeneralPage(config);
    if (IsSimpleEdition())
        return;
    AddResidualsPage(config);
    AddPage(std::make_unique<ABL::AppConfigLogPageC>(&config), 0, TXT::Logfile)->SetDefaultLogFile(L"COGO.txt");
}

void ConfigControllerC::AddGeneralPage(SettingsT& s)
{
    const bool isFull = !IsSimpleEdition();
    auto& page = *AddPage(MakePage(T::ConfigHelp), APPLICATION, T::Parameters);
    AddFields(page, {Choice(1, T::DistanceType, s.m_eDistanceKind, {T::Grid, T::Ground, T::Ellipsoid}).If(isFull),
                     Choice(2, TXT::TwoFaces, s.m_bSurveyModifier, {TXT::No, TXT::Yes}).If(!IsRover()),
                     Choice(3, T::UseOffsets, s.m_bUseOffsets, {TXT::No, TXT::Yes}).If(isFull),
                     Choice(4, T::StoreNewPtsAs, s.m_nNewPointClass, {TXT::Measured, TXT::Control}).If(isFull),
                     Limit(5, T::EstPosQuality, s.m_dPosQuality), Limit(6, T::EstHtQuality, s.m_dHtQuality), Gap(),
                     Heading(T::TwoStationsHeading),
                     Choice(7, T::ComputeHeights, s.m_eComputeHeight, {HEIGHT_RULES.begin(), HEIGHT_RULES.end()})});
}

void ConfigControllerC::AddResidualsPage(SettingsT& s)
{
    auto& page = *AddPage(MakePage(TXT::ResidualLimitsHelp), APPLICATION, T::Residuals);
    AddFields(page,
              {Heading(T::ResidualLimits), Limit(ID_Easting, TXT::Easting, s.m_dMaxResidualX),
               Limit(ID_Northing, TXT::Northing, s.m_dMaxResidualY), Limit(1, TXT::Height, s.m_dMaxResidualZ), Gap(),
               Choice(2, T::Distribution, s.m_eResidualDistributionKind,
                      {TXT::None, TXT::InverseDistance, TXT::InverseDistanceSquared, TXT::InverseDistancePower3By2,
                       TXT::Multiquadratic})});
}

MemoryC::MemoryC(unsigned long application, unsigned long key, FieldsT fields, unsigned long version)
    : m_ulApplication(application), m_ulKey(key), m_fnFields(std::move(fields)), m_ulVersion(version)
{}

void MemoryC::Load() const
{
    CPI::ConfigSetArchiveC archive(m_ulApplication, m_ulKey);
    StringC noMask;
    ABL::FieldsC fields(archive, ABL::FieldsC::DirectionT::Read, noMask);
    if (archive.Load())
        m_fnFields(fields);
}

void MemoryC::Store() const
{
    CPI::ConfigSetArchiveC archive(m_ulApplication, m_ulKey, m_ulVersion);
    StringC noMask;
    ABL::FieldsC fields(archive, ABL::FieldsC::DirectionT::Write, noMask);
    m_fnFields(fields);
    UTL_VERIFY(archive.Store());
}
} // namespace COG
