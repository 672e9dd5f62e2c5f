#include "Screenkit/MenuDialog.h"

#include "Registry/Texts.h"
#include "Screenkit/Drawing/Canvas.h"
#include "Screenkit/Drawing/Theme.h"
#include "Screenkit/Keys.h"

#include <algorithm>

namespace GUI {
namespace {
constexpr short SECOND_COLUMN = 120;
constexpr short TOP_MARGIN = 2;
constexpr short NUMBER_WIDTH = 22;

// The digit of its place, '0' for the tenth; later ones have none
wchar_t GetDigit(long lIndex)
{
    return lIndex < 9 ? static_cast<wchar_t>(L'1' + lIndex) : lIndex == 9 ? L'0' : L' ';
}
} // namespace

bool MenuDialogC::AddItem(const TextT& oText, unsigned short id)
{
    if (std::any_of(m_vecItems.begin(), m_vecItems.end(), [=](const ItemT& o) { return o.unId == id; }))
        return false;
    m_vecItems.push_back({oText, id});
    Invalidate();
    return true;
}

bool MenuDialogC::AddItemTok(unsigned short tok, unsigned long appl, unsigned short id)
{
    return AddItem(TextT(tok, appl), id);
}

bool MenuDialogC::AddItemStr(const StringC& strText, unsigned short id)
{
    return AddItem(strText, id);
}

void MenuDialogC::SetEmpty()
{
    m_vecItems.clear();
    m_lSelected = m_lFirst = 0;
    Invalidate();
}

void MenuDialogC::Enable(unsigned short id, bool bEnable)
{
    for (auto& oItem : m_vecItems)
        if (oItem.unId == id)
            oItem.bEnabled = bEnable;
    Invalidate();
}

void MenuDialogC::EnableMenuItem(unsigned short id)
{
    Enable(id, true);
}

void MenuDialogC::DisableMenuItem(unsigned short id)
{
    Enable(id, false);
}

bool MenuDialogC::IsMenuItemEnabled(unsigned short id) const
{
    return std::any_of(m_vecItems.begin(), m_vecItems.end(),
                       [=](const ItemT& o) { return o.unId == id && o.bEnabled; });
}

bool MenuDialogC::SetSelected(unsigned short id)
{
    const auto it = std::find_if(m_vecItems.begin(), m_vecItems.end(), [=](const ItemT& o) { return o.unId == id; });
    if (it == m_vecItems.end())
        return false;
    Select(it - m_vecItems.begin());
    return true;
}

unsigned short MenuDialogC::GetSelected() const
{
    return m_vecItems.empty() ? 0 : m_vecItems[m_lSelected].unId;
}

long MenuDialogC::GetRows() const
{
    const RectT oSize = GetSize().Width() > 0 ? GetSize() : GetContentRect();
    return (oSize.Height() - TOP_MARGIN) / Theme::LINE_HEIGHT;
}

void MenuDialogC::Select(long lIndex)
{
    m_lSelected = std::clamp(lIndex, 0L, std::max(0L, static_cast<long>(m_vecItems.size()) - 1));
    m_lFirst = std::clamp(m_lFirst, std::max(0L, m_lSelected - GetRows() + 1), m_lSelected);
    Invalidate();
}

void MenuDialogC::Choose(long lIndex)
{
    if (lIndex < 0 || lIndex >= static_cast<long>(m_vecItems.size()))
        return;
    Select(lIndex);
    if (m_vecItems[lIndex].bEnabled)
        OnSelectionDone();
    else
        OnDisabledChosen();
}

void MenuDialogC::OnSelectionDone()
{
    GetSubject()->Notify(NC_ON_SELECTION_DONE, GetSelected());
}

bool MenuDialogC::HandleKey(wchar_t key)
{
    if (key == KEY_UP || key == KEY_DOWN) {
        Select(m_lSelected + (key == KEY_DOWN ? 1 : -1));
        return true;
    }
    if (key == KEY_ENTER) {
        Choose(m_lSelected);
        return true;
    }
    if (key >= L'0' && key <= L'9') {
        Choose(key == L'0' ? 9 : key - L'1');
        return true;
    }
    return BaseDialogC::HandleKey(key);
}

FKDef MenuDialogC::GetDefaultKey(short key) const
{
    if (key != F1 || m_vecItems.empty())
        return BaseDialogC::GetDefaultKey(key);
    FKDef oKey(TextT(TXT::CONT, 0), m_vecItems[m_lSelected].bEnabled);
    oKey.action = [this] { const_cast<MenuDialogC*>(this)->Choose(m_lSelected); };
    return oKey;
}

bool MenuDialogC::OnMouseClick(bool inside, bool penDown, const PointT& oPoint)
{
    const long lRow = (oPoint.y - GetSize().top - TOP_MARGIN) / Theme::LINE_HEIGHT;
    if (inside && penDown && lRow >= 0 && lRow < GetRows() && !ScrollAt(oPoint))
        Choose(m_lFirst + lRow);
    return true;
}

bool MenuDialogC::ScrollAt(const PointT& oPoint)
{
    if (static_cast<long>(m_vecItems.size()) <= GetRows() || oPoint.x <= GetSize().right - Theme::SCROLL_TOUCH)
        return false;
    const bool bDown = oPoint.y > (GetSize().top + GetSize().bottom) / 2;
    Select(m_lSelected + (bDown ? GetRows() : -GetRows()));
    return true;
}

void MenuDialogC::Paint(CanvasC& oCanvas)
{
    const auto lCount = static_cast<long>(m_vecItems.size());
    const RectT oSize = GetSize();
    const auto sRight = static_cast<short>(oSize.right - (lCount > GetRows() ? Theme::SCROLL_TOUCH : 0));
    auto sTop = static_cast<short>(oSize.top + TOP_MARGIN);
    for (long l = m_lFirst; l < std::min(lCount, m_lFirst + GetRows()); ++l) {
        const auto& oItem = m_vecItems[l];
        const RectT oRow{oSize.left, sTop, sRight, static_cast<short>(sTop + Theme::LINE_HEIGHT - 1)};
        const bool bSelected = l == m_lSelected;
        if (bSelected)
            oCanvas.Fill(oRow, Theme::ACCENT);
        const auto oColour = bSelected ? (oItem.bEnabled ? Theme::ON_ACCENT : Theme::RULE)
                                       : (oItem.bEnabled ? Theme::INK : Theme::FAINT);
        const auto sText = static_cast<short>(oRow.left + Theme::MARGIN + NUMBER_WIDTH);
        oCanvas.Text({oRow.left, oRow.top, static_cast<short>(sText - 8), oRow.bottom}, StringC(1, GetDigit(l)),
                     FONT_STANDARD, TA_RIGHT, !bSelected && oItem.bEnabled ? Theme::LABEL : oColour);
        const auto strText = oItem.oText.Resolve(GetTxtApplicationId());
        const auto unTab = strText.find(L'\t');
        oCanvas.Text({sText, oRow.top, oRow.right, oRow.bottom}, strText.substr(0, unTab), FONT_STANDARD, TA_LEFT,
                     oColour);
        if (unTab != StringC::npos)
            oCanvas.Text({SECOND_COLUMN, oRow.top, oRow.right, oRow.bottom}, strText.substr(unTab + 1), FONT_STANDARD,
                         TA_LEFT, oColour);
        sTop += Theme::LINE_HEIGHT;
    }
    oCanvas.ScrollMark({oSize.left, static_cast<short>(oSize.top + TOP_MARGIN), oSize.right, oSize.bottom}, m_lFirst,
                       GetRows(), lCount);
}
} // namespace GUI
