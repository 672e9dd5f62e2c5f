#include "Applications/WMX/HiddenPointSurvey/Config.h"

#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Messages10160.h"
#include "Registry/Texts.h"
#include "Registry/Texts10160.h"
#include "Screenkit/Lines.h"
#include "Unitswap/Unit.h"

namespace THP {
namespace {
namespace T = TXT10160;
using L = GUI::ComboLineCtrlC;

enum LineIdT : long { ID_Mask = 1, ID_Tolerance, ID_DelAux, ID_Reflectors, ID_AutoPosition, ID_Rod, ID_R1R2, ID_R1R3 };

class ConfigDialogC : public GUI::StandardDialogC {
public:
    explicit ConfigDialogC(ConfigModelC& config) : StandardDialogC(APPLICATION), m_oConfig(config)
    {
        SetHelpTok(T::SettingsHelp);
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
                        .choices = {{T::Two, 2}, {T::Three, 3}}});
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
        SetTitleTok(T::AboutTitle);
        SetFunctionKey(F1, T::AboutCONT, [this] { Close(EC_KEY_CONT); });
        InsertEmptyLineFix();
        AddText(T::AboutName);
        AddText(UTL::Format(L"%s %.2lf / %s", RSC::LoadTxt(APPLICATION, T::Version),
                            version.getVersionNumber() + version.getRelease() / 100.0,
                            GUI::EditDateCtrlC::Date2String(config.GetAppVersionDate(), true)));
        InsertEmptyLineFix();
        for (const auto token : {T::About1, T::About2, T::About3, T::About4})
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
    : m_bMotorized(WPI::Sensor()->IsDeviceAvailable(NSC::DEV_MOTORS) ||
                   WPI::Sensor()->IsDeviceAvailable(NSC::DEV_TARGET_RECOGNITION))
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(1);
    SetAppName(T::Caption);
    SetAppVersion(GetVersion());
    SetAppVersionDate(Unit::GetMjd(2004, 8, 15, 0, 0, 0));
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    field.DisplayMask();
    field(m_dMeasTolerance);
    field(m_bDelAuxPoints);
    field(m_nNoOfReflectors, {.min = 2, .max = 3});
    field(m_bAutoPosition);
    field(m_dRodLength);
    field(m_dDistR1R2);
    field(m_dDistR1R3);
}

ConfigControllerC::ConfigControllerC(ConfigModelC& config)
{
    constexpr long CTL_About = 1;
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::SettingsTitle);
    m_poPage = AddPage(std::make_unique<ConfigDialogC>(config), 0, TXT::Settings);
    AddController(CTL_About, std::make_unique<VersionAboutControllerC>(config));
    SetFunctionKey(F1, {T::CONT});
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

void ShowRodFault(RodT::FaultT fault)
{
    if (fault == RodT::FaultT::Incomplete)
        ABL::ShowMessage(MSG10160::RodIncomplete);
    else if (fault == RodT::FaultT::R2BeyondTip)
        ABL::ShowMessage(MSG10160::R2BeyondTip);
    else if (fault == RodT::FaultT::R3BeyondR2)
        ABL::ShowMessage(MSG10160::R3BeyondR2);
}
} // namespace THP
