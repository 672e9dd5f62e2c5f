#include "Applications/WMX/Stakeout/Config.h"

#include "Appframe/Settings/DisplayMask.h"
#include "Baselink/Files/Archive.h"
#include "Registry/Texts.h"
#include "Registry/Texts10005.h"
#include "Screenkit/Lines.h"
#include "Unitswap/Unit.h"

namespace STO {
namespace {
namespace T = TXT10005;
using GUI::Choice;
using L = GUI::ComboLineCtrlC;

constexpr unsigned long KEY_LastJobs = 2;
constexpr double MAX_LIMIT = 1000;
constexpr double MAX_HT_OFFSET = 10000;

// A limit's line follows that of its check.
enum CheckIdT : long { ID_PosCheck = 1, ID_HtCheck = 3, ID_Beep = 5 };

std::vector<GUI::ChoiceT> YesOrNo()
{
    return {Choice(T::Yes, YesNoT::Yes), Choice(T::No, YesNoT::No)};
}

class GeneralPageDialogC : public GUI::StandardDialogC {
public:
    explicit GeneralPageDialogC(ConfigModelC& config) : StandardDialogC(APPLICATION)
    {
        SetHelpTok(T::GeneralHelp);
        SetColonPosLong(135);
        m_oObserver.Attach(
            AddChoice(*this, ID_Orientation, T::Orientate, &config.m_eOrientation,
                      {Choice(T::FromStation, OrientationT::FromStation), Choice(T::ToStation, OrientationT::ToStation),
                       Choice(T::ToArrow, OrientationT::MovingDirection), Choice(T::ToNorth, OrientationT::North),
                       Choice(T::ToSouth, OrientationT::South)})
                ->GetSubject());
        AddChoice(*this, ID_Mode, T::StakeMode, &config.m_eStakeMode,
                  {Choice(T::Orthogonal, StakeModeT::Orthogonal), Choice(T::Polar, StakeModeT::Polar)});
        AddChoice(*this, ID_Guides, T::VisualGuides, &config.m_eVisualGuides,
                  {Choice(T::Off, VisualGuidesT::Off), Choice(T::Arrows, VisualGuidesT::Arrows),
                   Choice(T::Graphics, VisualGuidesT::Graphics),
                   Choice(T::ArrowsAndGraphics, VisualGuidesT::ArrowsAndGraphics)});
        AddChoice(*this, ID_AutoPos, T::AutoPosition, &config.m_eAutoPos,
                  {Choice(T::Off, AutoPosT::Off), Choice(T::In2D, AutoPosT::Hz), Choice(T::In3D, AutoPosT::HzAndV)});
        AddChoice(*this, ID_AngleUpdate, T::UpdateAngle, &config.m_eAngleUpdate, YesOrNo());
        AddLine(*this, std::make_unique<ABL::DisplayMaskCtrlC>(&config), ID_Mask);
        InsertEmptyLineHalf();
        m_oObserver.Attach(AddChoice(*this, ID_IdMethod, T::StoreIdAs, &config.m_eStorePtIdMethod,
                                     {Choice(T::SameId, StorePtIdT::Same), Choice(T::WithPrefix, StorePtIdT::Prefix),
                                      Choice(T::WithSuffix, StorePtIdT::Suffix)})
                               ->GetSubject());
        AddLine(*this, {.id = ID_Affix,
                        .label = T::PrefixSuffix,
                        .value = &config.m_strIndivPrefix,
                        .maxChars = 4,
                        .emptyAllowed = true});
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        EnableLines();
    }

private:
    enum : long { ID_Orientation = 1, ID_Mode, ID_Guides, ID_AutoPos, ID_AngleUpdate, ID_Mask, ID_IdMethod, ID_Affix };

    void EnableLines()
    {
        const SettingsT polar{.m_eOrientation = OrientationT(GetLine(*this, ID_Orientation)->GetSelectedId()),
                              .m_eStakeMode = StakeModeT::Polar};
        GetLine(*this, ID_Mode)->SetInvisible(!polar.IsPolar());
        Enable(GetLine(*this, ID_Affix), StorePtIdT(GetLine(*this, ID_IdMethod)->GetSelectedId()) != StorePtIdT::Same);
    }

    OBS::MultipleObserverC m_oObserver{&GeneralPageDialogC::EnableLines, this};
};

std::unique_ptr<GUI::StandardDialogC> MakeHeightsPage(SettingsT& settings)
{
    auto page = std::make_unique<GUI::StandardDialogC>(APPLICATION);
    page->SetHelpTok(T::HeightsHelp);
    AddChoice(*page, 1, T::HeightsFrom, &settings.m_bDtmUse, {{T::FromPoint, false}, {T::FromTerrain, true}});
    AddLine(*page, {.id = 2,
                    .kind = L::IC_Distance,
                    .label = T::HeightOffset,
                    .value = &settings.m_dHtOffset,
                    .min = -MAX_HT_OFFSET,
                    .max = MAX_HT_OFFSET});
    AddChoice(*page, 3, T::EditHeight, &settings.m_bEditHeight, {{T::No, false}, {T::Yes, true}});
    return page;
}
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0, 0, 0, 0);
}

ConfigModelC::ConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetAppName(T::Stakeout);
    SetAppVersion(GetVersion());
    SetAppVersionDate(Unit::GetMjd(2004, 8, 15, 0, 0, 0));
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    field(m_eOrientation, {.min = 0, .max = 9});
    field.DisplayMask();
    field(m_ePosCheck, {.min = 0, .max = 1});
    field(m_eHtCheck, {.min = 0, .max = 1});
    field(m_dPosLimit, {.min = 0, .max = MAX_LIMIT});
    field(m_dHtLimit, {.min = 0, .max = MAX_LIMIT});
    field(m_eBeepNearPt, {.min = 0, .max = 1});
    field(m_dBeepDist, {.min = 0, .max = MAX_LIMIT});
    field.As<long>(m_bEditHeight);
    field.As<long>(m_bDtmUse);
    field(m_dHtOffset, {.min = -MAX_HT_OFFSET, .max = MAX_HT_OFFSET});
    field(m_eStorePtIdMethod);
    field(m_strIndivPrefix);
    field(m_eStakeMode, {.min = 0, .max = 2});
    field(m_eVisualGuides, {.min = 0, .max = 3});
    field(m_eAutoPos, {.min = 0, .max = 2});
    field(m_eAngleUpdate, {.min = 0, .max = 1});
}

ChecksPageDialogC::ChecksPageDialogC(SettingsT& settings) : StandardDialogC(APPLICATION)
{
    SetHelpTok(T::ChecksHelp);
    AddCheck(ID_PosCheck, T::PosCheck, settings.m_ePosCheck, T::PosLimit, settings.m_dPosLimit);
    AddCheck(ID_HtCheck, T::HeightCheck, settings.m_eHtCheck, T::HeightLimit, settings.m_dHtLimit);
    AddCheck(ID_Beep, T::BeepNearPoint, settings.m_eBeepNearPt, T::BeepDistance, settings.m_dBeepDist);
}

void ChecksPageDialogC::AddCheck(long id, int label, YesNoT& isOn, int limitLabel, double& limit)
{
    m_oObserver.Attach(AddChoice(*this, id, label, &isOn, YesOrNo())->GetSubject());
    AddLine(*this,
            {.id = id + 1, .kind = L::IC_Distance, .label = limitLabel, .value = &limit, .min = 0, .max = MAX_LIMIT});
    InsertEmptyLineHalf();
}

void ChecksPageDialogC::RefreshControls()
{
    StandardDialogC::RefreshControls();
    EnableLimits();
}

void ChecksPageDialogC::EnableLimits()
{
    for (const long id : {ID_PosCheck, ID_HtCheck, ID_Beep})
        Enable(GetLine(*this, id + 1), YesNoT(GetLine(*this, id)->GetSelectedId()) == YesNoT::Yes);
}

ConfigControllerC::ConfigControllerC(ConfigModelC& config)
{
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::SettingsTitle);
    AddPage(std::make_unique<GeneralPageDialogC>(config), APPLICATION, T::GeneralTab);
    AddPage(std::make_unique<ChecksPageDialogC>(config), APPLICATION, T::ChecksTab);
    AddPage(MakeHeightsPage(config), APPLICATION, T::HeightsTab);
}

LastJobsT LastJobsT::Load()
{
    LastJobsT jobs;
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_LastJobs);
    if (!archive.Load())
        return jobs;
    ABL::JobChoiceT* const both[] = {&jobs.stakeoutJob, &jobs.dtmJob};
    for (auto* const job : both) {
        StringC name;
        archive >> name;
        job->info.SetJobName(name);
    }
    // A record of an earlier version ends here: a name does not tell the job.
    for (auto* const job : both) {
        StringC file;
        archive >> file >> job->device;
        job->info.SetDatabaseName(UTL::ToUtf8(file));
    }
    return jobs;
}

bool LastJobsT::Store() const
{
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_LastJobs, 1);
    for (const auto* const job : {&stakeoutJob, &dtmJob})
        archive << job->info.GetJobName();
    for (const auto* const job : {&stakeoutJob, &dtmJob})
        archive << UTL::FromUtf8(job->info.GetDatabaseName()) << job->device;
    return archive.Store();
}
} // namespace STO
