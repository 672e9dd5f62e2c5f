#include "Screenkit/Controls/ComboLine.h"

#include "Screenkit/Drawing/Canvas.h"

namespace GUI {
namespace {
constexpr short COLON_WIDTH = 8;
constexpr short SIGN_WIDTH = 14;

template <class T>
std::unique_ptr<BaseCtrlC> Make()
{
    return std::make_unique<T>();
}

std::unique_ptr<BaseCtrlC> MakeInput(ComboLineCtrlC::InputControlT kind)
{
    using L = ComboLineCtrlC;
    switch (kind) {
    case L::IC_String:
        return Make<EditStringCtrlC>();
    case L::IC_Integer:
        return Make<EditIntegerCtrlC>();
    case L::IC_Float:
        return Make<EditFloatCtrlC>();
    case L::IC_Value:
        return Make<EditValueCtrlC>();
    case L::IC_Time:
        return Make<EditTimeCtrlC>();
    case L::IC_Date:
        return Make<EditDateCtrlC>();
    case L::IC_SubDistance:
        return Make<EditSubDistanceCtrlC>();
    case L::IC_Distance:
        return Make<EditDistanceCtrlC>();
    case L::IC_Angle:
        return Make<EditAngleCtrlC>();
    case L::IC_Pressure:
        return Make<EditPressureCtrlC>();
    case L::IC_Temperature:
        return Make<EditTemperatureCtrlC>();
    case L::IC_Bearing:
        return Make<EditBearingCtrlC>();
    case L::IC_AngleHz:
        return Make<EditAngleHzCtrlC>();
    case L::IC_AngleV:
        return Make<EditAngleVCtrlC>();
    case L::IC_Area:
        return Make<EditAreaCtrlC>();
    case L::IC_Fraction:
        return Make<EditFractionCtrlC>();
    case L::IC_Slider:
        return Make<SliderCtrlC>();
    case L::IC_ProgressBar:
        return Make<ProgressBarCtrlC>();
    case L::IC_ComboBox:
        return Make<ComboBoxCtrlC>();
    case L::IC_Grade:
        return Make<EditGradeCtrlC>();
    case L::IC_ZenithGrade:
        return Make<EditZenithGradeCtrlC>();
    case L::IC_Volume:
        return Make<EditVolumeCtrlC>();
    case L::IC_ComboBoxDyn: // its owner brings it
    case L::IC_None:
        break;
    }
    return nullptr;
}
} // namespace

ComboLineCtrlC::ComboLineCtrlC(InputControlT kind) : m_nDialogColon(Theme::COLON)
{
    AddChild(m_oLabel);
    SetInputInputControlType(kind);
}

ComboLineCtrlC::~ComboLineCtrlC() = default;

bool ComboLineCtrlC::SetInputInputControlType(InputControlT kind)
{
    m_poInput = MakeInput(kind);
    m_eKind = kind;
    if (m_poInput)
        AddChild(*m_poInput);
    Invalidate();
    return true;
}

bool ComboLineCtrlC::SetInputCtrl(std::unique_ptr<BaseCtrlC> input, InputControlT kind)
{
    if (!input)
        return false;
    m_poInput = std::move(input);
    m_eKind = kind;
    AddChild(*m_poInput);
    return true;
}

bool ComboLineCtrlC::SetValueStd(double value)
{
    if (auto* const number = GetNumberInputCtrl())
        return number->SetValueStd(value);
    if (std::isnan(value))
        return false;
    if (auto* const slider = GetSliderInputCtrl())
        return slider->SetValue(std::lround(value));
    auto* const bar = GetProgressBarInputCtrl();
    return bar && bar->SetValue(std::lround(value), false);
}

double ComboLineCtrlC::GetValueStd() const
{
    if (const auto* const number = As<EditNumberCtrlC>())
        return number->GetValueStd();
    if (const auto* const slider = As<SliderCtrlC>())
        return static_cast<double>(slider->GetValue());
    const auto* const bar = As<ProgressBarCtrlC>();
    return bar ? static_cast<double>(bar->GetValue()) : std::numeric_limits<double>::quiet_NaN();
}

// A dynamic choice shows the text also when its list does not have it
bool ComboLineCtrlC::SetString(const StringC& text)
{
    if (auto* const input = GetStringInputCtrl())
        return input->SetString(text);
    if (auto* const choice = GetComboBoxInputCtrl())
        return choice->SetSelectedStr(text);
    auto* const choice = GetComboBoxDynInputCtrl();
    if (choice && !choice->SetSelectedStr(text, false))
        choice->SetSelectedText(text);
    return choice != nullptr;
}

StringC ComboLineCtrlC::GetString() const
{
    if (const auto* const input = As<EditCtrlC>())
        return input->GetString();
    if (const auto* const choice = As<ComboBoxDynCtrlC>())
        return choice->GetSelectedStr();
    const auto* const choice = As<ComboBoxCtrlC>();
    return choice ? choice->GetSelectedStr() : StringC();
}

bool ComboLineCtrlC::SetSelectedId(long id)
{
    auto* const choice = GetComboBoxInputCtrl();
    return choice && choice->SetSelectedId(id);
}

long ComboLineCtrlC::GetSelectedId() const
{
    const auto* const choice = As<ComboBoxCtrlC>();
    return choice ? choice->GetSelectedId() : -1;
}

void ComboLineCtrlC::SetEmpty()
{
    if (auto* const input = As<EditCtrlC>())
        input->SetEmpty();
    else if (auto* const choice = GetComboBoxInputCtrl())
        choice->SetEmpty();
    else if (auto* const list = GetComboBoxDynInputCtrl())
        list->SetSelectedText({});
}

bool ComboLineCtrlC::IsEmpty() const
{
    if (const auto* const input = As<EditCtrlC>())
        return input->IsEmpty();
    if (const auto* const choice = As<ComboBoxCtrlC>())
        return choice->IsEmpty();
    const auto* const list = As<ComboBoxDynCtrlC>();
    return list ? list->GetSelectedStr().empty() : !m_poInput;
}

void ComboLineCtrlC::Bind(std::function<void(ComboLineCtrlC&)> load, std::function<void(ComboLineCtrlC&)> store)
{
    m_fnLoad = std::move(load);
    m_fnStore = std::move(store);
}

void ComboLineCtrlC::Load()
{
    if (m_fnLoad)
        m_fnLoad(*this);
}

void ComboLineCtrlC::Store()
{
    if (m_fnStore && !IsInvisible() && GetCtrlState() == CS_ReadWrite)
        m_fnStore(*this);
}

void ComboLineCtrlC::SetBearingLabel(const TextT& label)
{
    m_oBearingLabel = label;
    Invalidate();
}

void ComboLineCtrlC::SetAutoColon(bool colon)
{
    m_bAutoColon = colon;
    Invalidate();
}

void ComboLineCtrlC::SetColonPosition(short x)
{
    m_nColon = x;
    Invalidate();
}

void ComboLineCtrlC::SetDialogColon(short x)
{
    m_nDialogColon = x;
    Invalidate();
}

bool ComboLineCtrlC::SetCtrlState(CtrlStateT state)
{
    return m_poInput ? m_poInput->SetCtrlState(state) : BaseCtrlC::SetCtrlState(state);
}

BaseCtrlC::CtrlStateT ComboLineCtrlC::GetCtrlState() const
{
    return m_poInput ? m_poInput->GetCtrlState() : BaseCtrlC::GetCtrlState();
}

bool ComboLineCtrlC::CanTakeFocus() const
{
    return !IsInvisible() && m_poInput && m_poInput->CanTakeFocus();
}

short ComboLineCtrlC::GetPreferredHeight() const
{
    return m_poInput ? std::max(m_poInput->GetPreferredHeight(), Theme::LINE_HEIGHT) : Theme::LINE_HEIGHT;
}

InputValidationC::ResultT ComboLineCtrlC::Validate()
{
    auto* const input = As<InputValidationC>();
    return input ? input->Validate() : VR_Valid;
}

bool ComboLineCtrlC::SetEmptyAllowed(bool allowed)
{
    auto* const input = As<InputValidationC>();
    return input && input->SetEmptyAllowed(allowed);
}

bool ComboLineCtrlC::GetEmptyAllowed() const
{
    const auto* const input = As<InputValidationC>();
    return input && input->GetEmptyAllowed();
}

bool ComboLineCtrlC::GetChangedByUser() const
{
    const auto* const input = As<InputValidationC>();
    return input && input->GetChangedByUser();
}

void ComboLineCtrlC::SetChangedByUser(bool changed)
{
    if (auto* const input = As<InputValidationC>())
        input->SetChangedByUser(changed);
}

void ComboLineCtrlC::OnShow()
{
    if (m_poInput)
        m_poInput->OnShow();
}

void ComboLineCtrlC::OnHide()
{
    if (m_poInput)
        m_poInput->OnHide();
}

void ComboLineCtrlC::OnFocusGot()
{
    if (m_poInput)
        m_poInput->OnFocusGot();
}

void ComboLineCtrlC::OnFocusLost()
{
    if (m_poInput)
        m_poInput->OnFocusLost();
}

bool ComboLineCtrlC::OnKeyPress(wchar_t key, bool pressed)
{
    return !m_poInput || m_poInput->OnKeyPress(key, pressed);
}

bool ComboLineCtrlC::OnMouseClick(bool inside, bool penDown, const PointT& point)
{
    PlaceInput();
    return !m_poInput || m_poInput->OnMouseClick(inside, penDown, point);
}

void ComboLineCtrlC::OnPenMove(const PointT& point)
{
    if (m_poInput)
        m_poInput->OnPenMove(point);
}

StringC ComboLineCtrlC::GetLabelStr() const
{
    const bool bearing = !m_oBearingLabel.IsEmpty() && ConfigC::Instance()->GetFormatAngleHoriz() == ConfigC::Bearing;
    return bearing ? m_oBearingLabel.Resolve(*this) : m_oLabel.GetTextStr();
}

short ComboLineCtrlC::GetColon() const
{
    if (m_nColon < 0)
        return m_nDialogColon;
    const int label = Theme::MARGIN + CanvasC::TextWidth(GetLabelStr()) + 1;
    return m_nColon > 0 ? m_nColon : static_cast<short>(label);
}

void ComboLineCtrlC::PlaceInput()
{
    if (!m_poInput)
        return;
    RectT place = GetSize();
    place.left = static_cast<short>(place.left + GetColon() + COLON_WIDTH);
    place.right -= GetSignWidth();
    m_poInput->SetSize(place);
}

void ComboLineCtrlC::Paint(CanvasC& canvas)
{
    PlaceInput();
    const RectT all = GetSize();
    const short colon = static_cast<short>(all.left + GetColon());
    const Theme::RgbT colour = GetCtrlState() == CS_Disabled ? Theme::FAINT : Theme::LABEL;
    const short end = m_poInput ? static_cast<short>(colon - 2) : all.right;
    const StringC label = GetLabelStr();
    if (!m_oLabel.IsInvisible())
        canvas.Text({static_cast<short>(all.left + Theme::MARGIN), all.top, end, all.bottom}, label, FONT_STANDARD,
                    TA_LEFT, colour);
    if (m_bAutoColon && m_poInput && !label.empty())
        canvas.Text({colon, all.top, static_cast<short>(colon + COLON_WIDTH), all.bottom}, L":", FONT_STANDARD, TA_LEFT,
                    colour);
}

bool ExtendedComboLineCtrlC::SetSymbol(const StringC& oneCharacter)
{
    if (oneCharacter.size() != 1)
        return false;
    m_strSymbol = oneCharacter;
    Invalidate();
    return true;
}

short ExtendedComboLineCtrlC::GetSignWidth() const
{
    return SIGN_WIDTH;
}

void ExtendedComboLineCtrlC::Paint(CanvasC& canvas)
{
    ComboLineCtrlC::Paint(canvas);
    RectT sign = GetSize();
    sign.left = static_cast<short>(sign.right - SIGN_WIDTH + 2);
    canvas.Text(sign, m_strSymbol, FONT_BOLD, TA_CENTER, Theme::INK);
}
} // namespace GUI
