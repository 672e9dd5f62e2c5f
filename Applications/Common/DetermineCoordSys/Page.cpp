#include "Applications/Common/DetermineCoordSys/Page.h"

#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Message.h"

namespace DET {
namespace {
constexpr double SECONDS = 648000 / std::numbers::pi;
constexpr double MAX_FRACTION = 0.9999999999;

// Beyond the ids that the base gives
constexpr long FIRST_CHOICE_LINE = 1000;

struct FormT {
    L::InputControlT kind;
    short decimals;
    double limit;

    // shown = value * factor + offset
    double factor = 1;
    double offset = 0;
};

FormT GetForm(QuantityT quantity)
{
    switch (quantity) {
    case QuantityT::Shift:
        return {L::IC_Distance, 4, 999999999.99999};
    case QuantityT::Seconds:
        return {L::IC_Value, 5, 99999999.99999, SECONDS};
    case QuantityT::Angle:
        return {L::IC_Angle, -1, 2 * std::numbers::pi};
    default:
        return {L::IC_Fraction, 4, MAX_FRACTION, 1, -1};
    }
}

// Without setter a display line
GUI::LineT Bind(GUI::LineT line, PageC::GetT get, PageC::SetT set)
{
    line.state = set ? L::CS_ReadWrite : L::CS_FocusUnable;
    line.value = GUI::ValueT(std::move(get), std::move(set));
    line.emptyAllowed = true;
    return line;
}
} // namespace

PageC::PageC(GUI::ModelC& model, unsigned short help) : SettingsPageC(model)
{
    SetTxtApplicationId(APPLICATION);
    SetCaptionStr({});
    SetHelpTok(help);
}

L* PageC::AddList(int label, GUI::ValueT value, const ChoicesT& choices, RuleT rule)
{
    return Add({.kind = L::IC_ComboBox, .label = label, .value = std::move(value), .choices = choices},
               std::move(rule));
}

L* PageC::AddName(int label, StringC& name, RuleT rule)
{
    constexpr unsigned short MAX_NAME = 16;
    const GUI::ValueT value([&name] { return name; }, [&name](const StringC& typed) { name = UTL::Trim(typed); });
    return Add({.label = label, .value = value, .maxChars = MAX_NAME, .emptyAllowed = true}, std::move(rule));
}

L* PageC::AddQuantity(int label, QuantityT quantity, GetT get, SetT set, IfT visible)
{
    const FormT form = GetForm(quantity);
    const double limit = set ? form.limit : GUI::NoBound;
    SetT setShown;
    if (set)
        setShown = [=](double shown) { set((shown - form.offset) / form.factor); };
    auto* const line =
        Add(Bind(
                {.kind = form.kind, .label = label, .min = -limit, .max = limit, .decimals = form.decimals},
                [=] { return get() * form.factor + form.offset; }, setShown),
            {.visible = std::move(visible)});
    if (quantity == QuantityT::Seconds)
        line->GetValueInputCtrl()->SetGenericUnit(L"\"");
    return line;
}

L* PageC::AddValue(int label, QuantityT quantity, GetT get, IfT visible)
{
    return AddQuantity(label, quantity, std::move(get), {}, std::move(visible));
}

L* PageC::AddNumber(int label, L::InputControlT kind, short decimals, GetT get, IfT visible)
{
    return Add(Bind({.kind = kind, .label = label, .decimals = decimals}, std::move(get), {}),
               {.visible = std::move(visible)});
}

void PageC::AddShownText(int label, const StringC& text)
{
    Add({.label = label, .state = L::CS_FocusUnable})->SetString(text);
}

L* PageC::AddAzimuth(int label, int bearingLabel, GetT get, SetT set, IfT visible)
{
    return Add(
        Bind({.kind = L::IC_Bearing, .label = label, .bearingLabel = bearingLabel}, std::move(get), std::move(set)),
        {.visible = std::move(visible)});
}

void PageC::AddScale(int label, GetT get, SetT set, IfT visible)
{
    const auto shows = [this, visible](bool asFactor) {
        return [this, visible, asFactor] { return m_bFactors == asFactor && (!visible || visible()); };
    };
    const double limit = set ? MAX_FRACTION : GUI::NoBound;
    auto* const ppm = AddQuantity(label, QuantityT::Ppm, get, set, shows(false));
    auto* const factor =
        Add(Bind({.kind = L::IC_Float, .label = label, .min = 1 - limit, .max = 1 + limit, .decimals = 7}, get, set),
            {.visible = shows(true)});
    m_mapScaleTwins.insert({{ppm, factor}, {factor, ppm}});
    ShowScalesAsFactors(m_bFactors);
}

void PageC::ShowScalesAsFactors(bool asFactors)
{
    m_bFactors = asFactors;
    SetFunctionKey(F4, asFactors ? T::PPM : T::SCALE, [this] { ToggleScales(); });
}

void PageC::ToggleScales()
{
    const auto focused = m_mapScaleTwins.find(GetFocusCtrl());
    ShowScalesAsFactors(!m_bFactors);
    RefreshControls();
    if (focused != m_mapScaleTwins.end())
        SetFocusCtrl(focused->second);
}

template <class ParametersT>
void PageC::AddFixable(ParametersT& parameters, const ParameterT<ParametersT>& parameter, FixAtT fixAt)
{
    const auto isFixed = [&parameters, parameter] { return (parameters.GetFlags() & parameter.flag) != 0; };
    const auto get = [=, &parameters] { return isFixed() ? (parameters.*parameter.get)() : NAN; };
    const auto set = [&parameters, parameter](double value) {
        const long others = parameters.GetFlags() & ~parameter.flag;
        parameters.SetFlags(std::isnan(value) ? others : others | parameter.flag);
        if (!std::isnan(value))
            (parameters.*parameter.set)(value);
    };
    const auto toggle = [=, &parameters] {
        const ParametersT zero;
        set(isFixed() ? NAN : ((fixAt == FixAtT::Zero ? zero : parameters).*parameter.get)());
    };
    m_mapFixable[AddQuantity(parameter.label, parameter.quantity, get, set, {})->GetId()] = {isFixed, toggle};
}

void PageC::AddFixable(Helmert3dT& helmert, FixAtT fixAt)
{
    const GUI::ValueT model([&] { return helmert.GetModelKind(); }, [&](long kind) { helmert.SetModelKind(kind); });
    AddList(TXT::TransfModel, model, RotationModels());
    for (const auto& parameter : CLASSIC_PARAMETERS) {
        if (parameter.flag == Helmert3dT::FIX_DX || parameter.flag == Helmert3dT::FIX_ROTATION_X)
            InsertEmptyLineHalf();
        AddFixable(helmert, parameter, fixAt);
    }
}

void PageC::AddFixable(Helmert2dT& position)
{
    static constexpr ParameterT<Helmert2dT> PARAMETERS[] = {
        {T::FixShiftEast, QuantityT::Shift, Helmert2dT::FIX_DY, &Helmert2dT::GetShiftDY, &Helmert2dT::SetShiftDY},
        {T::FixShiftNorth, QuantityT::Shift, Helmert2dT::FIX_DX, &Helmert2dT::GetShiftDX, &Helmert2dT::SetShiftDX},
        {T::Rotation, QuantityT::Angle, Helmert2dT::FIX_ROTATION, &Helmert2dT::GetRotation, &Helmert2dT::SetRotation},
        {TXT::Scale, QuantityT::Ppm, Helmert2dT::FIX_SCALE, &Helmert2dT::GetScale, &Helmert2dT::SetScale}};
    for (const auto& parameter : PARAMETERS)
        AddFixable(position, parameter, FixAtT::LastValue);
}

void PageC::OnChildFocusGot(long id)
{
    m_lFocus = id;
    ShowFixKey();
}

void PageC::ShowFixKey()
{
    if (m_mapFixable.empty())
        return;
    const auto fixable = m_mapFixable.find(m_lFocus);
    if (fixable == m_mapFixable.end())
        return HideFunctionKey(F4);
    SetFunctionKey(F4, fixable->second.isFixed() ? T::ADJST : T::FIX, [this, fixable] {
        fixable->second.toggle();
        RefreshControls();
    });
}

PPR::PointLineC* PageC::AddPoint(int label, const PPR::PointSourceT& source, PPR::PointT& point, IfT visible)
{
    auto* const line = AddCtrl(std::make_unique<PPR::PointLineC>(label, source));
    if (!point.GetPointId().empty() && !line->Select(point)) {
        m_bLostPoint = true;
        line->MoveToEnd();
    }
    point = line->GetPoint();
    Watch({line, [line, &point](L&) { point = line->GetPoint(); }, std::move(visible)});
    return line;
}

bool PageC::CheckPoints(const ABL::MessageIdT& message)
{
    for (const auto& choice : m_vecChoiceLines) {
        const auto* const line = dynamic_cast<PPR::PointLineC*>(choice.line);
        if (line && !line->IsInvisible() && line->GetPoint().GetPointId().empty()) {
            ABL::ShowMessage(message);
            SetFocusCtrl(choice.line);
            return false;
        }
    }
    return true;
}

L* PageC::AddChoiceLine(unsigned short number, std::function<void(L&)> changed, IfT visible)
{
    return Watch({AddCtrl(ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(number, nullptr)), std::move(changed),
                  std::move(visible)});
}

L* PageC::Watch(ChoiceLineT choice)
{
    choice.line->SetId(FIRST_CHOICE_LINE + std::ssize(m_vecChoiceLines));
    m_oChoiceObserver.Attach(choice.line->GetSubject());
    return m_vecChoiceLines.emplace_back(std::move(choice)).line;
}

// In the list of one line, or by measuring, the user may have changed the points of all.
void PageC::OnChoice(unsigned short event, unsigned long)
{
    if (event == GUI::NC_ON_SELECTION_CHANGED || event == GUI::NC_ON_LIST_CLOSED)
        ReadAnew();
}

void PageC::ReadAnew()
{
    for (const auto& choice : m_vecChoiceLines) {
        if (auto* const points = dynamic_cast<PPR::PointLineC*>(choice.line))
            points->RefreshList();
        if (choice.changed)
            choice.changed(*choice.line);
    }
    RefreshControls();
}

void PageC::RefreshControls()
{
    if (m_fnBeforeRefresh)
        m_fnBeforeRefresh();
    SettingsPageC::RefreshControls();
    for (const auto& choice : m_vecChoiceLines)
        if (choice.visible)
            choice.line->SetInvisible(!choice.visible());
    ShowFixKey();
}
} // namespace DET
