#include "Applications/Common/COGO/Screens/ModifyValue.h"

#include "Appframe/Shell/Message.h"
#include "Numerix/Angle.h"
#include "Registry/Messages10020.h"

#include <numbers>

namespace COG {
namespace {
using L = GUI::ComboLineCtrlC;
enum : long { ID_In = 100, ID_Factor, ID_Divisor, ID_Addend, ID_Subtrahend };

// From an azimuth to the number that the user reads for it, and back
double SwitchShown(double azimuth)
{
    switch (GUI::ConfigC::Instance()->GetFormatAngleHoriz()) {
    case GUI::ConfigC::NorthAnticlockwise:
        return MAT::AdjustAngle(-azimuth);
    case GUI::ConfigC::SouthAzimuth:
        return MAT::AdjustAngle(azimuth + std::numbers::pi);
    default:
        return azimuth;
    }
}

double Or(double value, double otherwise)
{
    return std::isnan(value) ? otherwise : value;
}

FieldT Operand(long id, L::InputControlT kind, unsigned short label, double& value, double min, double max)
{
    return {FieldT::Plain,
            {.id = id, .kind = kind, .label = label, .value = &value, .min = min, .max = max, .emptyAllowed = true}};
}
} // namespace

ModifyValueControllerC::ModifyValueControllerC()
{
    SetModel(UTL::MakeRef<ModifyValueModelC>().Get());
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::ModifyValue);
    SetFunctionKey(F1, {T::CONT});
    const auto dropZeroDivisor = [this](long id) {
        if (id == ID_Divisor && m_dDivisor == 0) {
            m_dDivisor = NAN;
            GUI::GetLine(*m_poPage, id)->SetEmpty();
        }
    };
    m_poPage = AddDialog(0,
                         std::make_unique<FieldPageC>(
                             T::ModifyHelp, [this] { return GetFields(); }, dropZeroDivisor),
                         true);
}

FieldsT ModifyValueControllerC::GetFields()
{
    constexpr double MAX_FACTOR = 3000, MAX_DISTANCE = 30'000'000;
    Calculate();
    const auto& value = GetValue();
    const auto show = [&](double number) {
        auto field = Shown(value.m_oLine.kind, 0, number);
        field.line.label = value.m_oLine.label;
        field.line.bearingLabel = value.m_oLine.bearingLabel;
        return field;
    };
    const auto term = [&](long id, unsigned short label, double& number) {
        return value.m_oLine.kind == L::IC_Distance
                   ? Operand(id, L::IC_Distance, label, number, 0, MAX_DISTANCE)
                   : Operand(id, L::IC_AngleHz, label, number, GUI::NoBound, GUI::NoBound);
    };
    return {show(value.m_dInValue),
            Gap(),
            Operand(ID_Factor, L::IC_Value, T::MultiplyBy, m_dFactor, -MAX_FACTOR, MAX_FACTOR),
            Operand(ID_Divisor, L::IC_Value, T::DivideBy, m_dDivisor, -MAX_FACTOR, MAX_FACTOR),
            term(ID_Addend, T::Add, m_dAddend),
            term(ID_Subtrahend, T::Subtract, m_dSubtrahend),
            Gap(),
            show(value.m_dOutValue)};
}

// An azimuth is worked on as the user reads it, whichever way and from wherever his angles count.
void ModifyValueControllerC::Calculate()
{
    auto& value = GetValue();
    const auto apply = [this](double number) {
        return number * Or(m_dFactor, 1) / Or(m_dDivisor, 1) + Or(m_dAddend, 0) - Or(m_dSubtrahend, 0);
    };
    const double given = Or(value.m_dInValue, 0);
    if (value.m_nValueKind == FieldT::Azimuth)
        value.m_dOutValue = MAT::AdjustAngle(SwitchShown(apply(SwitchShown(given))));
    else
        value.m_dOutValue = value.m_nValueKind == FieldT::Angle ? MAT::AdjustAngle(apply(given)) : apply(given);
}

void ModifyValueControllerC::OnF1Pressed()
{
    const auto& value = GetValue();
    const auto& limits = value.m_oLine;
    if (!(value.m_dOutValue < limits.min || value.m_dOutValue > limits.max))
        return void(Close(EC_KEY_CONT));
    const auto text = [](double limit) {
        return std::isnan(limit) ? StringC(L"∞") : GUI::EditDistanceCtrlC::Value2String(limit, true);
    };
    ABL::ShowMessage(MSG10020::ResultOutOfRange, text(limits.min), text(limits.max));
}
} // namespace COG
