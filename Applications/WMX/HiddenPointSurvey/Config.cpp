#include "Applications/WMX/HiddenPointSurvey/Config.h"

#include "Appframe/Lines/DisplayMask.h"
#include "Appframe/Shell/Ids.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Archive.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "NimboCore/Wpi/Sensor.h"
#include "Registry/Texts.h"
#include "Registry/Texts10160.h"
#include "Screenkit/Lines.h"
#include "Unitswap/Unit.h"

namespace THP {
namespace {
namespace T = TXT10160;
using L = GUI::ComboLineCtrlC;

constexpr unsigned long DEVICE_Motors = 8;
constexpr unsigned long DEVICE_Recognition = 16;

enum LineIdT : long { ID_Mask = 1, ID_Tolerance, ID_DelAux, ID_Reflectors, ID_AutoPosition, ID_Rod, ID_R1R2, ID_R1R3 };

class ConfigDialogC : public GUI::StandardDialogC {
public:
    explicit ConfigDialogC(ConfigModelC& config) : StandardDialogC(APPLICATION), m_oConfig(config)
    {
        SetHelpTok(T::TheRodLengthIsTheDistanceFromReflector1);
        SetColonPosLong(162);
        const std::vector<GUI::ChoiceT> yesNo{{T::Yes, true}, {T::No, false}};
        AddLine(*this, std::make_unique<ABL::DisplayMaskCtrlC>(&config), ID_Mask);
        AddLine(*this, {.id = ID_Tolerance,
                        .kind = L::IC_Distance,
                        .label = T::MeasTolerance,
                        .value = &config.m_dMeasTolerance,
                        .min = 0,
                        .max = 100});
        InsertEmptyLineHalf();
        AddLine(*this, {.id = ID_DelAux,
                        .kind = L::IC_ComboBox,
                        .label = T::DeleteAuxPts,
                        .value = &config.m_bDelAuxPoints,
                        .choices = yesNo});
        InsertEmptyLineHalf();
        AddLine(*this, {.id = ID_Reflectors,
                        .kind = L::IC_ComboBox,
                        .label = T::NoOfReflectors,
                        .value = &config.m_nNoOfReflectors,
                        .choices = {{T::T2, 2}, {T::T3, 3}}});
        AddLine(*this, {.id = ID_AutoPosition,
                        .kind = L::IC_ComboBox,
                        .label = T::AutoPosition,
                        .value = &config.m_bAutoPosition,
                        .choices = yesNo});
        AddLength(ID_Rod, T::RodLength, config.m_dRodLength);
        AddLength(ID_R1R2, T::DistanceR1R2, config.m_dDistR1R2);
        AddLength(ID_R1R3, T::DistanceR1R3, config.m_dDistR1R3);
        m_oReflectorsObserver.Attach(Line(ID_Reflectors).GetSubject());
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        ShowLinesOfReflector3();
    }

    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& failed) override
    {
        const auto result = StandardDialogC::ValidateInput(failed);
        const auto fault = GetEnteredRod().GetFault();
        if (result != L::VR_Valid || fault == RodT::FaultT::None)
            return result;
        ShowRodFault(fault);
        failed = &Line(fault == RodT::FaultT::R3BeyondR2 ? ID_R1R2 : ID_Rod);
        return L::VR_Invalid;
    }

    void UpdateData() override
    {
        StandardDialogC::UpdateData();
        if (Line(ID_AutoPosition).IsInvisible())
            m_oConfig.m_bAutoPosition = false;
    }

private:
    L& Line(long id) const { return *GetLine(*this, id); }
    double GetLength(long id) const { return Line(id).IsEmpty() ? 0 : Line(id).GetValueStd(); }

    // A length of 0 shows as an empty line.
    void AddLength(long id, int label, double& length)
    {
        const GUI::ValueT value([&length] { return length != 0 ? length : NAN; },
                                [&length](double entered) { length = std::isnan(entered) ? 0 : entered; });
        AddLine(*this, {.id = id,
                        .kind = L::IC_Distance,
                        .label = label,
                        .value = value,
                        .min = 0,
                        .max = 100,
                        .emptyAllowed = true});
    }

    RodT GetEnteredRod() const
    {
        return {static_cast<short>(Line(ID_Reflectors).GetSelectedId()), GetLength(ID_Rod), GetLength(ID_R1R2),
                GetLength(ID_R1R3)};
    }

    void ShowLinesOfReflector3()
    {
        const bool hasThree = Line(ID_Reflectors).GetSelectedId() == 3;
        Line(ID_AutoPosition).SetInvisible(!hasThree || !m_oConfig.m_bMotorized);
        Line(ID_R1R3).SetInvisible(!hasThree);
    }

    ConfigModelC& m_oConfig;
    OBS::ObserverC m_oReflectorsObserver{&ConfigDialogC::ShowLinesOfReflector3, this};
};

class VersionGuiDialogC : public GUI::StandardDialogC {
public:
    explicit VersionGuiDialogC(const ConfigModelC& config) : StandardDialogC(APPLICATION)
    {
        const auto& version = config.GetAppVersion();
        SetTitleTok(T::AboutHiddenPoint);
        SetFunctionKey(F1, T::CONT_68, [this] { Close(EC_KEY_CONT); });
        InsertEmptyLineFix();
        AddText(T::HiddenPoint_66);
        AddText(UTL::Format(L"%s %.2lf / %s", RSC::LoadTxt(APPLICATION, T::Version),
                            version.getVersionNumber() + version.getRelease() / 100.0,
                            GUI::EditDateCtrlC::Date2String(config.GetAppVersionDate(), true)));
        InsertEmptyLineFix();
        for (const auto token : {T::MeasuresPointsThat, T::CannotBeSeen, T::DirectlyWithARod, T::OfReflectors})
            AddText(token);
    }

private:
    void AddText(const GUI::TextT& text)
    {
        AddCtrlFix(std::make_unique<GUI::TextCtrlC>(text))->SetAlign(GUI::TextCtrlC::Center);
    }
};

class VersionAboutControllerC : public GUI::ControllerC {
public:
    explicit VersionAboutControllerC(const ConfigModelC& config)
    {
        AddDialog(0, std::make_unique<VersionGuiDialogC>(config), true);
    }
};
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 47, 3, 4, 5);
}

ConfigModelC::ConfigModelC()
    : m_bMotorized(WPI::Sensor()->IsDeviceAvailable(DEVICE_Motors) ||
                   WPI::Sensor()->IsDeviceAvailable(DEVICE_Recognition))
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(1);
    SetAppName(T::HIDDEN);
    SetAppVersion(GetVersion());
    SetAppVersionDate(Unit::GetMjd(2004, 8, 15, 0, 0, 0));
}

ConfigControllerC::ConfigControllerC(ConfigModelC& config) : m_oConfig(config)
{
    constexpr long CTL_About = 1;
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::HiddenPointSettings);
    m_poPage = AddPage(std::make_unique<ConfigDialogC>(config), 0, TXT::Settings);
    AddController(CTL_About, std::make_unique<VersionAboutControllerC>(config));
    SetFunctionKey(F1, {T::CONT_12});
    HideFunctionKey(F5);
    SetFunctionKey(SHF5, TXT::ABOUT, [this] { SetActiveController(CTL_About); });
    if (CCF::HasProperty(CCF::PROP_ROAD_EDITION))
        HideFunctionKey(SHF5);
}

void ConfigControllerC::AskForRod()
{
    Run();
    m_poPage->SetFocus(ID_Rod);
}

void ConfigControllerC::UpdateModel(unsigned long, CPI::ArchiveC* archive)
{
    StringC mask;
    SettingsT read;
    if (archive)
        *archive >> mask >> read.m_dMeasTolerance >> read.m_bDelAuxPoints >> read.m_nNoOfReflectors >>
            read.m_bAutoPosition >> read.m_dRodLength >> read.m_dDistR1R2 >> read.m_dDistR1R3;
    read.m_nNoOfReflectors = std::clamp<short>(read.m_nNoOfReflectors, 2, 3);
    m_oConfig.SetDisplayMask(mask);
    static_cast<SettingsT&>(m_oConfig) = read;
}

void ConfigControllerC::ReadModel(unsigned long, CPI::ArchiveC* archive)
{
    const auto& c = m_oConfig;
    *archive << c.GetDisplayMask() << c.m_dMeasTolerance << c.m_bDelAuxPoints << c.m_nNoOfReflectors
             << c.m_bAutoPosition << c.m_dRodLength << c.m_dDistR1R2 << c.m_dDistR1R3;
}

void ShowRodFault(RodT::FaultT fault)
{
    using M = GUI::MessageDialogC;
    const auto show = [](unsigned long number, unsigned short text) {
        ABL::ShowMessage({M::MT_Error, number, APPLICATION, text, ABL::NO_TOKEN, M::MBR_OK});
    };
    if (fault == RodT::FaultT::Incomplete)
        show(5305, T::TheSettingsOfTheRodAreNotCompleteEnter);
    else if (fault == RodT::FaultT::R2BeyondTip)
        show(5310, T::TheDistanceR1R2MustBeShorterThanTheRod);
    else if (fault == RodT::FaultT::R3BeyondR2)
        show(5304, T::TheDistanceR1R2MustBeLongerThanR1R3);
}
} // namespace THP
