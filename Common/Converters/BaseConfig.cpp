#include "Common/Converters/BaseConfig.h"

#include "Common/Converters/RunController.h"
#include "Registry/Texts.h"
#include "Registry/Texts14051.h"

namespace EXP {
namespace {
using F = ABL::DMPointFilterSettingC;

template <class Stored, class T, class Argument>
void Field(ABL::FieldsC& field, F& filter, T (F::*get)() const, void (F::*set)(Argument))
{
    auto value = (filter.*get)();
    field.As<Stored>(value);
    (filter.*set)(value);
}
} // namespace

void BaseFields(ABL::FieldsC& field, BaseSettingsT& settings)
{
    F& filter = settings.m_oFilter;
    field(settings.m_ulContent);
    Field<short>(field, filter, &F::GetSortOrder, &F::SetSortOrder);
    Field<short>(field, filter, &F::GetPointFilter, &F::SetPointFilter);
    Field<StringC>(field, filter, &F::GetPointIdRangeStart, &F::SetPointIdRangeStart);
    Field<StringC>(field, filter, &F::GetPointIdRangeEnd, &F::SetPointIdRangeEnd);
    Field<StringC>(field, filter, &F::GetPointIdWildcard, &F::SetPointIdWildcard);
    Field<double>(field, filter, &F::GetStartDate, &F::SetStartDate);
    Field<double>(field, filter, &F::GetEndDate, &F::SetEndDate);
    Field<unsigned long>(field, filter, &F::GetCoordinateClass, &F::SetCoordinateClass);
    Field<short>(field, filter, &F::GetInstrClass, &F::SetInstrClass);
    Field<short>(field, filter, &F::GetCoordinateType, &F::SetCoordinateType);
    Field<double>(field, filter, &F::GetRadius, &F::SetRadius);
    Field<StringC>(field, filter, &F::GetIndivLine, &F::SetIndivLine);
    Field<StringC>(field, filter, &F::GetIndivArea, &F::SetIndivArea);
}

GUI::LineT GetBitLine(const GUI::TextT& label, unsigned long& mask, unsigned long bit)
{
    return {.id = static_cast<long>(bit),
            .kind = GUI::ComboLineCtrlC::IC_ComboBox,
            .label = label,
            .value = {[&mask, bit] { return (mask & bit) != 0; },
                      [&mask, bit](bool isSet) { mask = isSet ? mask | bit : mask & ~bit; }},
            .choices = {{TXT::No, false}, {TXT::Yes, true}}};
}

BaseConfigControllerC::BaseConfigControllerC(ABL::AppConfigModelC& config)
{
    SetModel(&config);
    SetTxtApplicationId(config.GetApplicationNumber());
    SetTitleTok(TEXTS, TXT14051::SettingsTitle);
}

GUI::StandardDialogC& BaseConfigControllerC::AddLinesPage(unsigned short tab)
{
    auto& page = *AddPage(std::make_unique<GUI::StandardDialogC>(GetTxtApplicationId()), GetTxtApplicationId(), tab);
    page.SetColonPosLong(162);
    return page;
}

GUI::StandardDialogC& BaseConfigControllerC::AddContentPage(unsigned short tab, BaseSettingsT& settings)
{
    auto& page = AddLinesPage(tab);
    page.SetFunctionKey(F4, TXT::FILT, [this, &settings] {
        Open(std::make_unique<ABL::DMFilterControllerC>(ABL::DPV_PointFilter, ABL::DFM_Manage, nullptr,
                                                        &settings.m_oFilter));
    });
    return page;
}

void BaseConfigControllerC::Open(std::unique_ptr<GUI::ControllerC> screen)
{
    constexpr long CTL_Child = 1;
    DestroyController(CTL_Child);
    AddController(CTL_Child, std::move(screen));
    SetActiveController(CTL_Child);
}

void BaseConfigControllerC::OnControllerClosed(long code)
{
    if (code != EC_KEY_CONT)
        LoadConfigData();
    AppConfigControllerC::OnControllerClosed(code);
}
} // namespace EXP
