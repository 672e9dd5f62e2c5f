#include "Common/StationBase/ReflectorManagement/ReflectorManagement.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/ReflectorManagement/ReflectorLine.h"
#include "Common/StationBase/ReflectorManagement/WarningPanels.h"
#include "Registry/Commands.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TableDialog.h"
#include "Toolbox/Ids.h"
#include "Toolbox/Log.h"

#include <algorithm>
#include <cwctype>
#include <utility>

namespace WBL {
namespace {
using L = GUI::ComboLineCtrlC;
using MeasT = SDI::WMXMeasDataC;

enum ScreenT : long { CTL_New = 1, CTL_Edit = 2, DLG_List = 1 };
enum ColumnT : short { COL_Name, COL_Constant, COL_Type, COL_Creator };
enum LineT : long { ID_Name = 1, ID_Type, ID_Constant, ID_Creator };
constexpr double MAX_CONSTANT = 99.9999;

int GetTypeTok(long type)
{
    constexpr int TOKENS[] = {TXT::Undefined, TXT::RL, TXT::Prism, TXT::Tape};
    return type >= 0 && type < 4 ? TOKENS[type] : GUI::TextT::NoToken;
}

// As it stands within a sentence
StringC ReflectorText()
{
    StringC text = RSC::LoadTxt(0, TXT::Reflector);
    std::transform(text.begin(), text.end(), text.begin(), std::towlower);
    return text;
}

std::unique_ptr<GUI::TableDialogC> MakeList(ReflectorListIteratorC& reflectors)
{
    auto dialog = std::make_unique<GUI::TableDialogC>();
    dialog->SetTitleTok(TXT::Reflectors);
    dialog->SetHelpTok(TXT::ReflectorListHelp);
    dialog->SetAcceptKey(GUI::FunctionKeyI::F1);
    auto* const table = dialog->AddTable(std::make_unique<GUI::ListDynCtrlC>());
    const auto layout = [](short column) { return std::vector<GUI::ColT>{{COL_Name, 153}, {column, 90, 2}}; };
    table->SetCols({TXT::Name, TXT::AddConstant, TXT::Type, TXT::Creator},
                   {layout(COL_Constant), layout(COL_Type), layout(COL_Creator)});
    table->SetRows(reflectors, [](ReflectorListIteratorC& rows, GUI::RowC& row) {
        const auto& [reflector, name] = *rows.GetRowData();
        row.SetCellStr(COL_Name, name);
        row.SetCellStr(COL_Constant, UTL::Format(L"%4.1f mm", reflector.GetConstant() * 1000.0));
        row.SetCell(COL_Type, GUI::TextT(GetTypeTok(reflector.GetType()), 0));
        row.SetCell(COL_Creator,
                    IsUserReflector(reflector) ? GUI::TextT(reflector.GetCreatorStr()) : GUI::TextT(TXT::Default, 0));
    });
    return dialog;
}

// Name, type, constant and creator of a reflector
class ReflectorEditC : public GUI::StandardDialogC {
public:
    ReflectorEditC()
    {
        GUI::AddLine(*this, {.id = ID_Name, .label = TXT::Name, .maxChars = 16, .emptyAllowed = true});
        InsertEmptyLineHalf();
        GUI::AddLine(*this, {.id = ID_Type, .kind = L::IC_ComboBox, .label = TXT::Type});
        InsertEmptyLineHalf();
        GUI::AddLine(*this, {.id = ID_Constant,
                             .kind = L::IC_SubDistance,
                             .label = TXT::AddConstant,
                             .min = -MAX_CONSTANT,
                             .max = MAX_CONSTANT});
        InsertEmptyLine();
        GUI::AddLine(*this, {.id = ID_Creator, .label = TXT::Creator, .maxChars = 16, .emptyAllowed = true});
        for (const long id : {ID_Name, ID_Creator})
            Line(id).GetStringInputCtrl()->ShowTilde(1);
        SetInitialFocusCtrl(ID_Name);
    }

    // Built-in ones are only shown.
    void Show(const ReflectorDefT& reflector, const StringC& name, bool editable)
    {
        auto& types = *Line(ID_Type).GetComboBoxInputCtrl();
        types.SetEmpty();
        for (const long type : {WPI::MeasConfigC::RT_Prism, WPI::MeasConfigC::RT_Tape, WPI::MeasConfigC::RT_Undefined})
            types.AddItemTok(static_cast<unsigned short>(GetTypeTok(type)), 0, type);
        if (!editable && reflector.GetType() == WPI::MeasConfigC::RT_Reflectorless)
            types.AddItemTok(TXT::RL, 0, reflector.GetType());
        if (!types.SetSelectedId(reflector.GetType()))
            types.SetSelectedId(WPI::MeasConfigC::RT_Prism);
        Line(ID_Name).SetString(name);
        Line(ID_Constant).SetValueStd(reflector.GetConstant());
        Line(ID_Creator).SetString(reflector.GetCreatorStr());
        for (const long id : {ID_Name, ID_Type, ID_Constant, ID_Creator})
            Line(id).SetCtrlState(editable ? CS_ReadWrite : CS_FocusUnable);
    }

    ReflectorDefT GetEntered() const
    {
        return MakeUserReflector(UTL::Trim(Line(ID_Name).GetString()), UTL::Trim(Line(ID_Creator).GetString()),
                                 Line(ID_Constant).GetValueStd(), Line(ID_Type).GetSelectedId());
    }

private:
    static constexpr auto CS_ReadWrite = GUI::BaseCtrlC::CS_ReadWrite;
    static constexpr auto CS_FocusUnable = GUI::BaseCtrlC::CS_FocusUnable;
    L& Line(long id) const { return *GUI::GetLine(*this, id); }
};

// STORE refuses a name that is taken.
class ReflectorStoreControllerC : public GUI::ControllerC {
public:
    ReflectorStoreControllerC(ReflectorListIteratorC& reflectors, int title, int help) : m_oReflectors(reflectors)
    {
        auto dialog = std::make_unique<ReflectorEditC>();
        dialog->SetTitleTok(0, static_cast<unsigned short>(title));
        dialog->SetHelpTok(static_cast<unsigned short>(help));
        m_poDialog = AddDialog(1, std::move(dialog), true);
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
    }

protected:
    // Empty: the user has been told
    std::optional<ReflectorDefT> GetEntered(bool includeCurrent)
    {
        if (!m_poDialog->TakeInput())
            return std::nullopt;
        auto reflector = m_poDialog->GetEntered();
        if (reflector.GetNameStr().empty()) {
            TellNameMissing();
            return std::nullopt;
        }
        if (m_oReflectors.NameExists(reflector.GetNameStr(), includeCurrent)) {
            ABL::ShowMessage(MSG::NameTaken, reflector.GetNameStr());
            return std::nullopt;
        }
        return reflector;
    }
    virtual void TellNameMissing() = 0;

    ReflectorListIteratorC& m_oReflectors;
    ReflectorEditC* m_poDialog;
};

class NewReflectorControllerC : public ReflectorStoreControllerC {
public:
    explicit NewReflectorControllerC(ReflectorListIteratorC& reflectors)
        : ReflectorStoreControllerC(reflectors, TXT::NewReflector, TXT::NewReflectorHelp)
    {
        SetFunctionKey(F1, {TXT::STORE});
    }

    // What the user has typed to search the list is the name to begin with.
    void SetName(const StringC& name) { m_strName = name; }

    void OnControllerActivated() override
    {
        ControllerC::OnControllerActivated();
        const auto* const current = m_oReflectors.GetRowData();
        m_poDialog->Show(MakeUserReflector({}, {}, 0, current ? current->definition.GetType() : 0), m_strName, true);
    }

    void OnF1Pressed() override
    {
        const auto reflector = GetEntered(true);
        if (!reflector)
            return;
        m_oReflectors.AddDefinition(*reflector);
        Close(EC_KEY_CONT);
    }

protected:
    void TellNameMissing() override { ABL::ShowMessage(MSG::InputMissing, RSC::LoadTxt(0, TXT::ReflectorName)); }

private:
    StringC m_strName;
};

class EditReflectorControllerC : public ReflectorStoreControllerC {
public:
    explicit EditReflectorControllerC(ReflectorListIteratorC& reflectors)
        : ReflectorStoreControllerC(reflectors, TXT::EditReflector, TXT::EditReflectorHelp)
    {}

    void OnControllerActivated() override
    {
        ControllerC::OnControllerActivated();
        const auto* const current = m_oReflectors.GetRowData();
        if (!current)
            return;
        const bool isEditable = IsUserReflector(current->definition);
        m_poDialog->Show(current->definition, current->name, isEditable);
        if (isEditable)
            SetFunctionKey(F1, {TXT::STORE});
        else
            HideFunctionKey(F1);
    }

    void OnF1Pressed() override
    {
        const auto reflector = GetEntered(false);
        if (!reflector)
            return;
        m_oReflectors.ReplaceCurrent(*reflector);
        Close(EC_KEY_CONT);
    }

protected:
    void TellNameMissing() override { Show(std::make_unique<WarningPanel066C>()); }

private:
    static void Show(std::unique_ptr<GUI::BaseDialogC> panel) { GUI::BaseDialogC::Show(std::move(panel)); }
};

// Not over a list that is open already
class ReflManageExecuteTesterC : public ABL::DefaultExecuteTesterC {
public:
    bool CanExecute() const override
    {
        if (!ReflectorManagementControllerC::IsAnyOpen())
            return DefaultExecuteTesterC::CanExecute();
        if (!MessagesDisabled())
            ABL::ShowMessage(MSG::NotPossibleNow);
        return false;
    }
};
const ABL::ApplicationCommandFactoryC<ReflectorManagementAppC, CMD::ReflectorManagement, ABL::CT_Plain,
                                      TXT::MGMTReflectors, TXT::ReflectorManagement, 0, ReflManageExecuteTesterC>
    s_oReflectorCommand;
} // namespace

bool IsUserReflector(const ReflectorDefT& reflector)
{
    return reflector.GetKind() >= MeasT::RK_UserUndefined && reflector.GetKind() <= MeasT::RK_UserTape;
}

ReflectorDefT MakeUserReflector(const StringC& name, const StringC& creator, double constant, long type)
{
    const auto kind = type == WPI::MeasConfigC::RT_Prism  ? MeasT::RK_UserPrism
                      : type == WPI::MeasConfigC::RT_Tape ? MeasT::RK_UserTape
                                                          : MeasT::RK_UserUndefined;
    return {name, kind, static_cast<float>(constant), static_cast<NCF::ReflectorTypeT>(type), creator};
}

// --- The list

ReflectorListIteratorC::ReflectorListIteratorC(WPI::MeasConfigC* config, bool activate)
    : m_poConfig(config), m_bActivate(activate)
{
    SetConfig(config);
}

void ReflectorListIteratorC::SetConfig(WPI::MeasConfigC* config)
{
    m_poConfig = config;
    Refresh(true);
    SelectConfigured();
}

bool ReflectorListIteratorC::SelectConfigured()
{
    return m_poConfig && SearchUnique(m_poConfig->GetReflector(), false);
}

void ReflectorListIteratorC::Fill()
{
    std::vector<ReflectorRowT> rows;
    ReflectorDefT reflector;
    for (bool more = m_poConfig && m_poConfig->GetReflectorDefFirst(reflector); more;
         more = m_poConfig->GetReflectorDefNext(reflector))
        rows.push_back({reflector, GetReflectorNameStr(reflector)});
    std::ranges::stable_sort(rows, [](const ReflectorRowT& a, const ReflectorRowT& b) {
        const bool isLastA = a.definition.GetKind() == MeasT::RK_Reflectorless;
        const bool isLastB = b.definition.GetKind() == MeasT::RK_Reflectorless;
        return isLastA == isLastB ? UTL::CompareIds(a.name, b.name) < 0 : isLastB;
    });
    for (auto& row : rows)
        AppendRowData(std::make_unique<ReflectorRowT>(std::move(row)));
}

const StringC& ReflectorListIteratorC::GetUniqueStr() const
{
    static const StringC NONE;
    auto& self = const_cast<ReflectorListIteratorC&>(*this);
    const auto* const current = self.GetRowData();
    return current ? current->definition.GetNameStr() : NONE;
}

bool ReflectorListIteratorC::SearchUnique(const StringC& name, bool)
{
    for (unsigned long index = 0; index < GetItemCount(); ++index) {
        if (GetRowData(index)->definition.GetNameStr() == name)
            return SetPosition(index);
    }
    return false;
}

void ReflectorListIteratorC::Activate()
{
    if (m_bActivate)
        UTL_VERIFY(m_poConfig->Activate());
}

bool ReflectorListIteratorC::AcceptCurrent()
{
    if (IsEmpty() || !m_poConfig->SetReflector(GetUniqueStr()))
        return false;
    Activate();
    return true;
}

void ReflectorListIteratorC::AddDefinition(const ReflectorDefT& reflector)
{
    const StringC name = reflector.GetNameStr();
    m_poConfig->SetReflectorDef(reflector);
    if (m_poConfig->GetReflector() == name)
        UTL_VERIFY(m_poConfig->SetReflector(name)); // its kind may have changed
    Activate();
    Refresh(true);
    SearchUnique(name, false);
}

void ReflectorListIteratorC::ReplaceCurrent(const ReflectorDefT& reflector)
{
    const StringC former = GetUniqueStr();
    const StringC name = reflector.GetNameStr();
    if (former != name) {
        const bool isInUse = m_poConfig->GetReflector() == former;
        m_poConfig->SetReflectorDef(reflector);
        if (isInUse)
            UTL_VERIFY(m_poConfig->SetReflector(name));
        UTL_VERIFY(m_poConfig->DelReflectorDef(former));
    }
    AddDefinition(reflector);
}

bool ReflectorListIteratorC::NameExists(const StringC& name, bool includeCurrent)
{
    for (unsigned long index = 0; index < GetItemCount(); ++index) {
        const auto& row = *GetRowData(index);
        const bool counts = includeCurrent || index != Position();
        if (counts && (row.name == name || row.definition.GetNameStr() == name))
            return true;
    }
    return false;
}

bool ReflectorListIteratorC::IsUserListFull()
{
    unsigned short count = 0;
    for (unsigned long index = 0; index < GetItemCount(); ++index)
        count += IsUserReflector(GetRowData(index)->definition);
    return count >= WPI::MeasConfigC::MAX_USER_DEFINED_REFLECTORS;
}

bool ReflectorListIteratorC::Delete()
{
    if (IsEmpty())
        return false;
    const auto before = Position() == 0 ? 0 : Position() - 1;
    const StringC name = GetUniqueStr();
    if (m_poConfig->GetReflector() == name) {
        ReflectorDefT other;
        for (bool more = m_poConfig->GetReflectorDefFirst(other); more && other.GetNameStr() == name;)
            more = m_poConfig->GetReflectorDefNext(other);
        if (!m_poConfig->SetReflector(other.GetNameStr()))
            return false;
    }
    if (!m_poConfig->DelReflectorDef(name))
        return false;
    Activate();
    Refresh(true);
    SetIndex(before);
    return true;
}

// --- Its screen

int ReflectorManagementControllerC::s_iOpen = 0;

ReflectorManagementControllerC::ReflectorManagementControllerC(ReflectorListIteratorC& reflectors)
    : m_oReflectors(reflectors)
{
    AddDialog(DLG_List, MakeList(reflectors), true);
    AddController(CTL_New, std::make_unique<NewReflectorControllerC>(reflectors));
    AddController(CTL_Edit, std::make_unique<EditReflectorControllerC>(reflectors));
    SetFunctionKey(F1, TXT::CONT, [this] {
        m_oReflectors.AcceptCurrent();
        Close(EC_KEY_CONT);
    });
    SetFunctionKey(F2, TXT::NEW, [this] { New(); });
    SetFunctionKey(F3, TXT::EDIT, [this] { Edit(); });
    SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
    SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
}

ReflectorManagementControllerC::~ReflectorManagementControllerC()
{
    SetOpen(false);
}

void ReflectorManagementControllerC::SetOpen(bool open)
{
    if (std::exchange(m_bIsOpen, open) != open)
        s_iOpen += open ? 1 : -1;
}

void ReflectorManagementControllerC::OnControllerActivated()
{
    SetOpen(true);
    ControllerC::OnControllerActivated();
}

void ReflectorManagementControllerC::OnControllerClosed(long code)
{
    SetOpen(false);
    if (code != EC_KEY_CONT)
        m_oReflectors.SelectConfigured(); // what a line shows when its former one was deleted or renamed
    ControllerC::OnControllerClosed(code);
}

void ReflectorManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    ControllerC::OnActiveControllerClosed(id, code);
    if (code == EC_KEY_QUIT)
        Close(EC_KEY_QUIT);
}

void ReflectorManagementControllerC::New()
{
    if (m_oReflectors.IsUserListFull()) {
        ABL::ShowMessage(MSG::TooManyReflectors);
        return;
    }
    const auto* const table = static_cast<GUI::TableDialogC*>(GetDialog(DLG_List))->GetTable();
    static_cast<NewReflectorControllerC*>(GetController(CTL_New))->SetName(table->GetSearchStr());
    SetActiveController(CTL_New);
}

void ReflectorManagementControllerC::Edit()
{
    const auto* const current = m_oReflectors.GetRowData();
    if (current && IsUserReflector(current->definition))
        SetActiveController(CTL_Edit);
    else
        ABL::ShowMessage(MSG::BuiltIn, ReflectorText(), ReflectorText());
}

void ReflectorManagementControllerC::Delete()
{
    const auto* const current = m_oReflectors.GetRowData();
    if (!current)
        return;
    if (!IsUserReflector(current->definition)) {
        ABL::ShowMessage(MSG::CannotDelete, ReflectorText(), current->name);
        return;
    }
    auto* const table =
        dynamic_cast<GUI::ListDynCtrlC*>(static_cast<GUI::TableDialogC*>(GetDialog(DLG_List))->GetTable());
    if (ABL::ShowMessage(MSG::AskDelete, ReflectorText() + L" " + current->name) == ABL::AnswerT::MBR_Yes)
        table->DeleteSelectedItem();
}

ReflectorManagementAppC::ReflectorManagementAppC()
{
    SetType(CMD::ReflectorManagement);
    SetCaptionTok(TXT::MANAGE);
    UTL_VERIFY(m_oConfig.Get());
    m_poReflectors = std::make_unique<ReflectorListIteratorC>(&m_oConfig, true);
    SetController(std::make_unique<ReflectorManagementControllerC>(*m_poReflectors));
}

// The screen uses the list.
ReflectorManagementAppC::~ReflectorManagementAppC()
{
    DestroyController(0);
}
} // namespace WBL
