#include "Common/StationBase/MeasCtrl/KnownTarget.h"

#include "Appframe/Codes/Codes.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Loans.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
void BorrowConfig(const TargetSettingsT& target, SurveyModelC& model, CCF::LoanC& loan)
{
    WPI::BorrowDistanceSettings(loan);
    WPI::MeasConfigC config;
    UTL_VERIFY(config.Get());
    if (target.kind != SDI::WMXMeasDataC::EK_None) {
        config.SetEDMKind(target.kind);
        config.SetEDMMode(target.mode);
        config.SetReflector(target.reflector);
        config.SetQTKMode(target.recognition);
    }
    config.SetReflectorHeight(target.reflectorHeight, target.heightSource);
    config.SetLowVisMode(target.lowVisMode.value_or(config.GetLowVisMode()));
    config.SetTargetViewMode(target.targetViewMode.value_or(config.GetTargetViewMode()));
    model.SetConfig(config, false, true);
}

void BorrowOffsets(const TargetSettingsT& target, SurveyModelC& model, CCF::LoanC& loan)
{
    WPI::OffsetC offset;
    UTL_VERIFY(offset.Get());
    if (offset.isZero() && target.offsetRight == 0 && target.offsetLength == 0 && target.offsetUp == 0)
        return;
    loan.Borrow<NCF::OffsetConfigC>();
    offset.SetOffsetRight(target.offsetRight);
    offset.SetOffsetLength(target.offsetLength);
    offset.SetOffsetUp(target.offsetUp);
    model.SetOffset(offset, false, true);
}

// Measurements and settings have the same getters.
TargetSettingsT Describe(const auto& config, const StringC& reflector, const auto& offset)
{
    return {config.GetEDMKind(),
            config.GetEDMMode(),
            config.GetQTKMode(),
            reflector,
            config.GetReflectorHeight(),
            config.GetReflectorHeightSource(),
            offset.GetOffsetRight(),
            offset.GetOffsetLength(),
            offset.GetOffsetUp(),
            {},
            {}};
}
} // namespace

TargetSettingsT TargetSettingsT::Of(const MeasT& meas)
{
    return Describe(meas, meas.GetReflectorName(), meas);
}

TargetSettingsT TargetSettingsT::InForce()
{
    WPI::MeasConfigC config;
    WPI::OffsetC offset;
    UTL_VERIFY(config.Get() && offset.Get());
    auto settings = Describe(config, config.GetReflector(), offset);
    settings.lowVisMode = config.GetLowVisMode();
    settings.targetViewMode = config.GetTargetViewMode();
    return settings;
}

void TargetSettingsT::PutIntoForce(SurveyModelC& model, CCF::LoanC& loan) const
{
    BorrowConfig(*this, model, loan);
    BorrowOffsets(*this, model, loan);
}

void TakeIdAndCode(SurveyModelC& model, const ODM::DbTechnicalPointRefC& point)
{
    const auto code = ABL::CodesStoreC::GetCodeInstance(point);
    const bool hasCode = !code.IsNull() && !code->GetDescriptor().IsNull();
    model.SetPointId(point->GetAbstractPoint()->GetPointId());
    model.SetCode(hasCode ? code->GetDescriptor() : ODM::DbCodeDescriptorRefC());
    long number = 0;
    for (const auto& value : ABL::CodesStoreC::GetAttributeValues(code))
        model.SetCodeAttributeValue(value, ++number);
}
} // namespace WBL
