#include "Screenkit/Controls/ComboBox.h"

#include "Baselink/Resources.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/Controls/Field.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Drawing/Canvas.h"
#include "Screenkit/Keys.h"
#include "Screenkit/TableDialog.h"
#include "Toolbox/Ids.h"

namespace GUI {
namespace {
constexpr auto TYPING_PAUSE = std::chrono::seconds(2);

// The toolkit's own list over the dialog
class ChoiceListC : public TableDialogC {
public:
    using ClosedT = std::function<void(const ListDynCtrlC&, long code)>;

    ChoiceListC(const BaseCtrlC& choice, ClosedT onClosed) : m_fnOnClosed(std::move(onClosed))
    {
        if (const auto* const line = dynamic_cast<const ComboLineCtrlC*>(choice.GetParent()))
            SetTitleStr(line->GetLabelStr());
        SetFunctionKey(F1, TextT(TXT::CONT, 0), [this] { Close(EC_KEY_CONT); });
        SetAcceptKey(F1);
        m_poTable = AddTable(std::make_unique<ListDynCtrlC>());
        m_poTable->SetCols({}, {{{0, 300}}});
    }
    ListDynCtrlC& Table() { return *m_poTable; }

private:
    void OnDialogClosed(long code) override { m_fnOnClosed(*m_poTable, code); }

    const ClosedT m_fnOnClosed;
    ListDynCtrlC* m_poTable;
};

class TextIteratorC : public IndexListIteratorC {
public:
    explicit TextIteratorC(std::vector<StringC> texts) : m_oTexts(std::move(texts)) {}
    unsigned long GetItemCount() const override { return static_cast<unsigned long>(m_oTexts.size()); }
    const StringC& GetText(unsigned long index) const override { return m_oTexts.at(index); }

private:
    const std::vector<StringC> m_oTexts;
};
} // namespace

// The link owns nothing: it only ends with the control
ChoiceCtrlC::ChoiceCtrlC() : m_poLink(this, [](ChoiceCtrlC*) {}) {}

InputValidationC::ResultT ChoiceCtrlC::Validate()
{
    if (HasSelection() || GetEmptyAllowed())
        return VR_Valid;
    TellRefused(RSC::LoadTxt(0, TXT::ValueMustBeEntered));
    return VR_Empty;
}

void ChoiceCtrlC::ChangedByUser()
{
    SetChangedByUser(true);
    Invalidate();
    NotifyUser(NC_ON_SELECTION_CHANGED);
}

bool ChoiceCtrlC::OnKeyPress(wchar_t key, bool pressed)
{
    if (GetCtrlState() != CS_ReadWrite)
        return true;
    const bool isCharacter = CanSearch() && IsCharacter(key);
    if (pressed && !isCharacter)
        m_strTyped.clear(); // any other key ends the search
    if (!isCharacter && key != KEY_LEFT && key != KEY_RIGHT && key != KEY_ENTER)
        return true;
    if (!pressed)
        return false;
    if (key == KEY_ENTER) {
        RequestList();
    } else if (!isCharacter) {
        if (Step(key == KEY_RIGHT))
            ChangedByUser();
    } else {
        const auto now = std::chrono::steady_clock::now();
        m_strTyped = (now - m_oTyped < TYPING_PAUSE ? m_strTyped : StringC()) + key;
        m_oTyped = now;
        const StringC former = GetShownText();
        if (!SearchText(m_strTyped)) {
            m_strTyped.pop_back();
            RSC::Beep(RSC::BEEP_Alarm);
        } else if (GetShownText() != former) {
            ChangedByUser();
        }
    }
    return false;
}

bool ChoiceCtrlC::IsOnArrow(const PointT& point) const
{
    return point.x > FieldTextRect(GetSize()).right;
}

bool ChoiceCtrlC::OnMouseClick(bool inside, bool penDown, const PointT& point)
{
    m_strTyped.clear();
    if (!inside || !penDown || GetCtrlState() != CS_ReadWrite || !(HasFocus() || (IsOnArrow(point) && SetFocus())))
        return true;
    RequestList();
    return false;
}

void ChoiceCtrlC::Paint(CanvasC& canvas)
{
    PaintField(canvas, *this, GetShownText(), FieldKindT::Choice);
}

bool ComboBoxCtrlC::AddItem(const TextT& text, long id)
{
    const auto hasId = [this](long wanted) {
        return std::any_of(m_oItems.begin(), m_oItems.end(), [wanted](auto& item) { return item.id == wanted; });
    };
    if (id < 0)
        for (id = 0; hasId(id);)
            ++id;
    else if (hasId(id))
        return false;
    m_oItems.push_back({id, text});
    if (m_oItems.size() == 1)
        m_lSelected = id;
    Invalidate();
    return true;
}

bool ComboBoxCtrlC::AddItemTok(unsigned short tok, unsigned long appl, long id)
{
    return AddItem(TextT(tok, appl), id);
}

bool ComboBoxCtrlC::AddItemStr(const StringC& text, long id)
{
    return AddItem(text, id);
}

bool ComboBoxCtrlC::RemoveItem(long id)
{
    if (std::erase_if(m_oItems, [id](auto& item) { return item.id == id; }) == 0)
        return false;
    if (m_lSelected == id)
        m_lSelected = m_oItems.empty() ? -1 : m_oItems.front().id;
    Invalidate();
    return true;
}

void ComboBoxCtrlC::SetEmpty()
{
    m_oItems.clear();
    ClearSelection();
}

void ComboBoxCtrlC::ClearSelection()
{
    m_lSelected = -1;
    Invalidate();
}

bool ComboBoxCtrlC::SetSelectedId(long id)
{
    if (std::none_of(m_oItems.begin(), m_oItems.end(), [id](auto& item) { return item.id == id; }))
        return false;
    m_lSelected = id;
    SetChangedByUser(false);
    Invalidate();
    return true;
}

const ComboBoxCtrlC::ItemT* ComboBoxCtrlC::GetSelected() const
{
    const auto item =
        std::find_if(m_oItems.begin(), m_oItems.end(), [this](auto& item) { return item.id == m_lSelected; });
    return item == m_oItems.end() ? nullptr : &*item;
}

std::vector<const ComboBoxCtrlC::ItemT*> ComboBoxCtrlC::GetOrdered() const
{
    std::vector<const ItemT*> ordered;
    for (const ItemT& item : m_oItems)
        ordered.push_back(&item);
    const auto isBelow = [this](const ItemT* a, const ItemT* b) {
        if (m_eSortMode == SM_ById)
            return a->id < b->id;
        const int order = UTL::CompareIds(a->text.Resolve(*this), b->text.Resolve(*this));
        return m_eSortMode == SM_Ascending ? order < 0 : order > 0;
    };
    if (m_eSortMode != SM_None)
        std::stable_sort(ordered.begin(), ordered.end(), isBelow);
    return ordered;
}

bool ComboBoxCtrlC::SetSelectedIndex(short index)
{
    return index >= 0 && index < GetItemCount() && SetSelectedId(GetOrdered()[index]->id);
}

short ComboBoxCtrlC::GetSelectedIndex() const
{
    const auto ordered = GetOrdered();
    const auto place = std::find(ordered.begin(), ordered.end(), GetSelected());
    return place == ordered.end() ? -1 : static_cast<short>(place - ordered.begin());
}

bool ComboBoxCtrlC::SetSelectedTok(unsigned short tok)
{
    const auto item =
        std::find_if(m_oItems.begin(), m_oItems.end(), [tok](auto& item) { return item.text.tok == tok; });
    return item != m_oItems.end() && SetSelectedId(item->id);
}

unsigned short ComboBoxCtrlC::GetSelectedTok() const
{
    const ItemT* const item = GetSelected();
    return static_cast<unsigned short>(item ? item->text.tok : TextT::NoToken);
}

bool ComboBoxCtrlC::SetSelectedStr(const StringC& text)
{
    const auto item =
        std::find_if(m_oItems.begin(), m_oItems.end(), [&](auto& item) { return item.text.Resolve(*this) == text; });
    return item != m_oItems.end() && SetSelectedId(item->id);
}

StringC ComboBoxCtrlC::GetShownText() const
{
    const ItemT* const item = GetSelected();
    return item ? item->text.Resolve(*this) : StringC();
}

bool ComboBoxCtrlC::Step(bool forward)
{
    const int count = GetItemCount();
    if (count < 2 && !IsEmpty())
        return false;
    const int next = GetSelectedIndex() + (forward ? 1 : -1);
    return SetSelectedIndex(static_cast<short>(next < 0 ? count - 1 : next % std::max(count, 1)));
}

bool ComboBoxCtrlC::SearchText(const StringC& typed)
{
    const StringC wanted = UTL::ToLower(typed);
    for (const ItemT* const item : GetOrdered()) {
        const size_t at = UTL::ToLower(item->text.Resolve(*this)).find(wanted);
        if (at == 0 || (m_nSearchMode == 2 && at != StringC::npos))
            return SetSelectedId(item->id);
    }
    return false;
}

void ComboBoxCtrlC::RequestList()
{
    if (!m_bAutoOpen) {
        NotifyUser(NC_ON_LIST_REQUESTED);
        return;
    }
    std::vector<StringC> texts;
    for (const ItemT* const item : GetOrdered())
        texts.push_back(item->text.Resolve(*this));
    if (texts.empty())
        return;
    auto iterator = std::make_unique<TextIteratorC>(std::move(texts));
    iterator->SetIndex(static_cast<unsigned long>(std::max<short>(GetSelectedIndex(), 0)));
    auto list = std::make_unique<ChoiceListC>(*this, [link = GetLink()](const ListDynCtrlC& table, long code) {
        if (const auto box = link.lock())
            static_cast<ComboBoxCtrlC&>(*box).OnListClosed(code, table.GetSelectedId());
    });
    list->Table().SetRows<TextIteratorC>(
        std::move(iterator), [](TextIteratorC& rows, RowC& row) { row.SetCellStr(0, rows.GetElementStr()); });
    BaseDialogC::Show(std::move(list));
}

void ComboBoxCtrlC::OnListClosed(long code, long index)
{
    const bool isNew = code == FunctionKeyI::EC_KEY_CONT && static_cast<short>(index) != GetSelectedIndex();
    if (isNew && SetSelectedIndex(static_cast<short>(index)))
        ChangedByUser();
    NotifyUser(NC_ON_LIST_CLOSED, static_cast<unsigned long>(code));
}

ComboBoxDynCtrlC::ComboBoxDynCtrlC(short x, short y, short width, ListIteratorC* iterator) : m_poIterator(iterator)
{
    if (width > 0)
        SetSize({x, y, static_cast<short>(x + width - 1), static_cast<short>(y + Theme::LINE_HEIGHT - 1)});
}

ListIteratorC* ComboBoxDynCtrlC::GetIterator()
{
    if (!m_poIterator) {
        m_poIterator = CreateIterator();
        if (m_poIterator)
            InitIterator(m_poIterator);
    }
    return m_poIterator;
}

void ComboBoxDynCtrlC::SetNone(bool none)
{
    if (none == m_bNoneSelected)
        return;
    m_bNoneSelected = none;
    if (ListIteratorC* const iterator = GetIterator())
        iterator->SelectNone(none);
}

bool ComboBoxDynCtrlC::SetSelectedStr(const StringC& text, bool nearest)
{
    ListIteratorC* const iterator = GetIterator();
    if (!iterator || !iterator->Search(text, nearest))
        return false;
    m_oText.reset();
    SetNone(false);
    SetChangedByUser(false);
    Invalidate();
    return true;
}

StringC ComboBoxDynCtrlC::GetSelectedStr(bool unique) const
{
    if (m_oText)
        return *m_oText;
    const ListIteratorC* const iterator = Iterator();
    if (!iterator || m_bNoneSelected || iterator->IsEmpty())
        return {};
    return unique ? iterator->GetUniqueStr() : iterator->GetElementStr();
}

void ComboBoxDynCtrlC::SetSelectedText(const StringC& text)
{
    m_oText = text;
    SetChangedByUser(false);
    Invalidate();
}

void ComboBoxDynCtrlC::SetNoneOption(bool offered)
{
    m_bNoneOption = offered;
    if (!offered)
        SetNone(false);
    Invalidate();
}

bool ComboBoxDynCtrlC::SelectNone()
{
    if (!m_bNoneOption)
        return false;
    m_oText.reset();
    SetNone(true);
    SetChangedByUser(false);
    Invalidate();
    return true;
}

void ComboBoxDynCtrlC::Refresh(bool reload)
{
    ListIteratorC* const iterator = GetIterator();
    if (reload && iterator)
        iterator->Refresh();
    Invalidate();
}

StringC ComboBoxDynCtrlC::GetShownText() const
{
    return m_bNoneSelected && !m_oText ? RSC::LoadTxt(0, TXT::NoneChosen) : GetSelectedStr();
}

bool ComboBoxDynCtrlC::HasSelection() const
{
    return m_bNoneSelected || !GetSelectedStr().empty();
}

// "<None>" stands before the first entry
bool ComboBoxDynCtrlC::Step(bool forward)
{
    ListIteratorC* const iterator = GetIterator();
    if (!iterator || iterator->IsEmpty())
        return m_bNoneOption && !m_bNoneSelected && SelectNone();
    const StringC former = GetShownText();
    m_oText.reset();
    const bool isAtEdge = forward ? iterator->IsAtEnd() : iterator->IsAtBegin();
    if (m_bNoneSelected) {
        SetNone(false);
        iterator->Reset(!forward);
    } else if (isAtEdge && m_bNoneOption) {
        SetNone(true);
    } else if (isAtEdge) {
        iterator->Reset(!forward);
    } else {
        forward ? iterator->Advance() : iterator->StepBack();
    }
    return GetShownText() != former || iterator->GetItemCount() > 1;
}

bool ComboBoxDynCtrlC::SearchText(const StringC& typed)
{
    ListIteratorC* const iterator = GetIterator();
    if (!iterator || iterator->IsEmpty())
        return false;
    const StringC former = iterator->GetUniqueStr();
    iterator->Search(typed, true);
    const StringC& found = iterator->GetElementStr();
    if (UTL::Compare(std::wstring_view(found).substr(0, typed.size()), typed, true) != 0) {
        iterator->SearchUnique(former, false);
        return false;
    }
    m_oText.reset();
    SetNone(false);
    return true;
}

void ComboBoxDynCtrlC::RequestList()
{
    const ListIteratorC* const iterator = GetIterator();
    m_oFormer = {iterator && !iterator->IsEmpty() ? iterator->GetUniqueStr() : StringC(), m_bNoneSelected, m_oText};
    OpenTable();
}

TableDialogC* ComboBoxDynCtrlC::OpenTable()
{
    ListIteratorC* const iterator = GetIterator();
    if (!iterator || (iterator->IsEmpty() && !m_bNoneOption))
        return nullptr;
    auto list = std::make_unique<ChoiceListC>(*this, [link = GetLink()](const ListDynCtrlC& table, long code) {
        if (const auto box = link.lock())
            static_cast<ComboBoxDynCtrlC&>(*box).OnListClosed(code, table.GetSelectedId() < 0);
    });
    ListDynCtrlC& table = list->Table();
    table.SetNoneOption(m_bNoneOption);
    table.SetRows<ListIteratorC>(*iterator,
                                 [](ListIteratorC& rows, RowC& row) { row.SetCellStr(0, rows.GetElementStr()); });
    if (m_bNoneSelected)
        table.SetSelectedId(-1);
    TableDialogC* const shown = list.get();
    return BaseDialogC::Show(std::move(list)) ? shown : nullptr;
}

void ComboBoxDynCtrlC::OnListClosed(long code, bool none)
{
    ListIteratorC* const iterator = GetIterator();
    const bool taken = code == FunctionKeyI::EC_KEY_CONT;
    const bool isLost = !taken && iterator && !iterator->SearchUnique(m_oFormer.unique, false);
    m_bNoneSelected = taken ? none && m_bNoneOption : m_oFormer.none || (isLost && m_bNoneOption);
    if (iterator && m_bNoneOption)
        iterator->SelectNone(m_bNoneSelected);
    m_oText = taken ? std::nullopt : m_oFormer.text;
    Invalidate();
    if (taken && (m_oFormer.text || m_bNoneSelected != m_oFormer.none || GetSelectedStr(true) != m_oFormer.unique))
        ChangedByUser();
    NotifyUser(NC_ON_LIST_CLOSED, static_cast<unsigned long>(code));
}
} // namespace GUI
