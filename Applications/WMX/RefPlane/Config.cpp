#include "Applications/WMX/RefPlane/Config.h"

#include "Appframe/Settings/DisplayMask.h"
#include "Registry/Texts.h"
#include "Registry/Texts10035.h"
#include "Screenkit/Lines.h"

namespace REP {
namespace {
namespace T = TXT10035;
using L = GUI::ComboLineCtrlC;

constexpr ABL::FieldRuleT LIMIT{.min = 0, .max = 100};
constexpr ABL::FieldRuleT SLICE{.min = 0.001, .max = 100};

class ParamsDialogC : public GUI::StandardDialogC {
public:
    explicit ParamsDialogC(ConfigModelC& config) : StandardDialogC(APPLICATION)
    {
        SetHelpTok(T::SettingsHelp);
        AddLine(*this, std::make_unique<ABL::DisplayMaskCtrlC>(&config), ID_Mask);
        InsertEmptyLineHalf();
        AddCtrl(std::make_unique<GUI::TextCtrlC>(GUI::TextT(T::Limits)));
        AddLength(ID_PlaneLimit, T::PlaneLimit, config.m_dPlaneDefPntLimit, LIMIT);
        AddLength(ID_ScanLimit, T::ScanLimit, config.m_dScanPntLimit, LIMIT);
        InsertEmptyLineHalf();
        auto* const display =
            AddLine(*this, {.id = ID_Display,
                            .kind = L::IC_ComboBox,
                            .label = T::Display,
                            .value = &config.m_eDisplay,
                            .choices = {{T::AllPoints, long(DisplayT::All)}, {T::InSlice, long(DisplayT::Slice)}}});
        AddLength(ID_Slice, T::SliceWidth, config.m_dSliceWidth, SLICE);
        m_oDisplayObserver.Attach(display->GetSubject());
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        OfferSliceWidth();
    }

private:
    enum LineIdT : long { ID_Mask = 1, ID_PlaneLimit, ID_ScanLimit, ID_Display, ID_Slice };

    void AddLength(long id, int label, double& length, const ABL::FieldRuleT& range)
    {
        AddLine(
            *this,
            {.id = id, .kind = L::IC_Distance, .label = label, .value = &length, .min = range.min, .max = range.max});
    }

    void OfferSliceWidth()
    {
        const bool isSlice = GetLine(*this, ID_Display)->GetSelectedId() == long(DisplayT::Slice);
        GetLine(*this, ID_Slice)->SetCtrlState(isSlice ? L::CS_ReadWrite : L::CS_Disabled);
    }

    OBS::ObserverC m_oDisplayObserver{&ParamsDialogC::OfferSliceWidth, this};
};
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0);
}

ConfigModelC::ConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(0);
    SetAppName(T::AppName);
    SetAppVersion(GetVersion());
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    field.DisplayMask();
    field(m_bRedLaser);
    field(m_dPlaneDefPntLimit, LIMIT);
    field(m_dScanPntLimit, LIMIT);
    field(m_eDisplay, {.min = 0, .max = 1});
    field(m_dSliceWidth, SLICE);
}

ConfigControllerC::ConfigControllerC(ConfigModelC& config)
{
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::SettingsTitle);
    AddPage(std::make_unique<ParamsDialogC>(config), APPLICATION, T::ParametersTab);
    AddPage(std::make_unique<ABL::AppConfigLogPageC>(&config), 0, TXT::Logfile)->SetDefaultLogFile(L"RefPlane.txt");
}
} // namespace REP
