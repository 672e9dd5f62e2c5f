#include "Screenkit/Controls/TextCtrl.h"

#include "Baselink/Resources.h"
#include "Screenkit/Dialog.h"
#include "Screenkit/Drawing/Canvas.h"

namespace GUI {
namespace {
constexpr int FIRST_SYSTEM_TEXT = 4000;
}

StringC TextT::Resolve(unsigned long dialogAppl) const
{
    if (tok == NoToken)
        return text;
    const unsigned long ofDialog = tok >= FIRST_SYSTEM_TEXT ? 0 : dialogAppl;
    return RSC::LoadTxt(appl == OfDialog ? ofDialog : appl, static_cast<unsigned long>(tok));
}

StringC TextT::Resolve(const WidgetC& widget) const
{
    const BaseDialogC* const dialog = widget.GetDialog();
    return Resolve(dialog ? dialog->GetTxtApplicationId() : 0);
}

bool TextT::operator==(const TextT& other) const
{
    const auto isSame = [](unsigned long a, unsigned long b) { return a == b || a == OfDialog || b == OfDialog; };
    return tok == other.tok && (tok == NoToken ? text == other.text : isSame(appl, other.appl));
}

TextCtrlC::TextCtrlC()
{
    SetCtrlState(CS_FocusUnable);
}

TextCtrlC::TextCtrlC(const TextT& text) : TextCtrlC()
{
    m_oText = text;
}

TextCtrlC::TextCtrlC(short x, short y, unsigned long, short width, short height) : TextCtrlC()
{
    if (width > 0 && height > 0)
        SetSize({x, y, static_cast<short>(x + width - 1), static_cast<short>(y + height - 1)});
}

bool TextCtrlC::SetTextTok(unsigned short tok, unsigned long appl)
{
    m_oText = TextT(tok, appl);
    Invalidate();
    return true;
}

bool TextCtrlC::SetTextStr(const StringC& text)
{
    m_oText = text;
    Invalidate();
    return true;
}

StringC TextCtrlC::GetTextStr() const
{
    return m_oText.Resolve(*this);
}

void TextCtrlC::SetAlign(AlignT align)
{
    m_eAlign = align;
    Invalidate();
}

short TextCtrlC::GetMaxCharacterHeight(short font)
{
    return font == FONT_LARGE ? 24 : font == FONT_SMALL ? 11 : 16;
}

void TextCtrlC::Paint(CanvasC& canvas)
{
    canvas.Text(GetSize(), GetTextStr(), FONT_STANDARD, m_eAlign,
                GetCtrlState() == CS_Disabled ? Theme::FAINT : Theme::INK);
}

TextBoxCtrlC::TextBoxCtrlC(short width, short height) : m_nWidth(width), m_nHeight(height) {}

short TextBoxCtrlC::GetPreferredHeight() const
{
    if (m_nHeight >= 0)
        return m_nHeight;
    return static_cast<short>(CanvasC::Break(GetTextStr(), m_nWidth).size() * GetMaxCharacterHeight());
}

void TextBoxCtrlC::Paint(CanvasC& canvas)
{
    const short height = GetMaxCharacterHeight();
    RectT line = GetSize();
    line.bottom = line.top + height - 1;
    for (const StringC& text : CanvasC::Break(GetTextStr(), std::min(m_nWidth, GetSize().Width()))) {
        canvas.Text(line, text, FONT_STANDARD, TA_LEFT, GetCtrlState() == CS_Disabled ? Theme::FAINT : Theme::INK);
        line.top += height;
        line.bottom += height;
    }
}
} // namespace GUI
