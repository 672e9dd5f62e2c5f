#include "Appframe/Codes/CodeList.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Codes/CodesIterator.h"
#include "Appframe/Codes/EditedCode.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/Ids.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Jobstore/CodeFilter.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Registry/Texts603.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TableDialog.h"

namespace ABL {
namespace {
using CodeC = ODM::DbCodeDescriptorC;
using L = GUI::ComboLineCtrlC;
using M = GUI::MessageDialogC;

constexpr long CTL_Edit = 1;
constexpr unsigned short MAX_TEXT = 16;
constexpr unsigned short MAX_QUICK_CODE = 3;
constexpr std::size_t ATTRIBUTES = 4; // offered at least
enum ColumnT : short { CO_Code = 0, CO_Description, CO_Quick, CO_Use };

StringC GetUseText(long use)
{
    if (use == CodeC::IU_FreeCode)
        return RSC::LoadTxt(DATA_TEXTS, TXT603::FreeUse);
    return RSC::LoadTxt(0, use == CodeC::IU_LineCode ? TXT::Line : use == CodeC::IU_AreaCode ? TXT::Area : TXT::Point);
}

template <class... A>
void Refuse(unsigned short reason, const A&... arguments)
{
    ShowMessage(MsgDefC(M::MT_Error, 114, DATA_TEXTS, reason, NO_TOKEN, M::MBR_OK, arguments...));
}

// "Point P1", "Line Fence"; empty when the owner is gone: a deleted point or line keeps its code, but does not count.
StringC GetOwnerName(const ODM::DbCodeInstanceC& instance)
{
    constexpr unsigned long DELETED = ODM::DbTechnicalPointC::TPS_Deleted;
    const auto name = [](unsigned short kind, const StringC& id) { return UTL::Format(RSC::LoadTxt(0, kind), id); };
    if (const ODM::DbFeatureRefC feature(instance.GetOwner()); !feature.IsNull()) {
        const bool isArea = feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA2D;
        return feature->GetStatus() & DELETED ? StringC()
                                              : name(isArea ? TXT::NamedArea : TXT::NamedLine, feature->GetFeatureId());
    }
    const ODM::DbAbstractPointRefC owner(instance.GetOwner());
    if (owner.IsNull())
        return instance.GetOwner().IsNull() ? StringC() : RSC::LoadTxt(DATA_TEXTS, TXT603::FreeCode);
    for (const auto& point : ODM::Each(owner->GetTechnicalPointSet())) {
        if (!(point->GetStatus() & DELETED))
            return name(TXT::NamedPoint, owner->GetPointId());
    }
    return {};
}

// Who has the code; empty: nobody
StringC GetUser(const ODM::DbCodeDescriptorRefC& code, ODM::DbDatabaseC* job)
{
    StringC user;
    TransactionManagerC::RunRead([&] {
        const ODM::DbCodeInstDescriptorFilterC uses(code);
        for (const auto& instance : ODM::DbExtentT<ODM::DbCodeInstanceC>(job).Select(uses)) {
            if (!(user = GetOwnerName(*instance)).empty())
                break;
        }
        return true;
    });
    return user;
}

bool HasValues(const ODM::DbCodeAttributeDescriptorRefC& attribute, ODM::DbDatabaseC* job)
{
    return TransactionManagerC::RunRead([&] {
        const ODM::DbCodeAttributeInstDescriptorFilterC values(attribute);
        for (const auto& value : ODM::DbExtentT<ODM::DbCodeAttributeInstanceC>(job).Select(values)) {
            if (!GetOwnerName(*value->GetCodeInstance()).empty())
                return true;
        }
        return false;
    });
}

// Its group tells a code of the list from one that was only typed.
ODM::DbCodeGroupRefC ListGroup(ODM::DbDatabaseC* job)
{
    auto group = ODM::DbExtentT<ODM::DbCodeGroupC>(job).SetupIterator().GetElement();
    if (group.IsNull()) {
        group = ODM::DbCodeGroupC::CreateCodeGroup(job);
        group->SetName(RSC::LoadTxt(0, TXT::CodeList));
    }
    return group;
}

void FillCode(const CodesIteratorC& codes, GUI::RowC& row)
{
    const auto code = codes.GetCodeOfRow();
    TransactionManagerC::RunRead([&] {
        row.SetCellStr(CO_Code, code->GetCodeId());
        row.SetCellStr(CO_Description, code->GetDescription());
        row.SetCellStr(CO_Quick, code->GetShortcut());
        row.SetCellStr(CO_Use, GetUseText(code->GetIntendedUse()));
        return true;
    });
}

// One code, or a new one for a null reference. STORE leaves with 1; the code stands in GetCode().
class EditCodeControllerC : public GUI::ControllerC {
public:
    EditCodeControllerC(const ODM::DbCodeDescriptorRefC& code, CodeC::IntendedUseKindT use, ODM::DbDatabaseC* job)
        : m_oCode(code), m_poJob(job), m_lUse(use == CodeC::IU_None ? CodeC::IU_PointCode : use)
    {
        if (!code.IsNull())
            Read();
        m_vecAttributes.resize(std::max(m_vecAttributes.size(), ATTRIBUTES));
        SetTitleTok(code.IsNull() ? TXT::NewCode : TXT::EditCode);
        SetFunctionKey(F1, {TXT::STORE});
        m_poDialog = AddDialog(0, std::make_unique<GUI::StandardDialogC>(), true);
        AddLines(use == CodeC::IU_None);
    }

    const ODM::DbCodeDescriptorRefC& GetCode() const { return m_oCode; }

    bool ConfirmClose(bool byUser) override { return !byUser || MayLoseInput(*m_poDialog); }

    void OnF1Pressed() override
    {
        if (!m_poDialog->TakeInput())
            return;
        m_strId = UTL::Trim(m_strId);
        if (!CheckId() || !CheckQuickCode() || !CheckUse() || !CheckAttributes())
            return;
        auto code = m_oCode;
        if (!TransactionManagerC::RunWrite([&] { return Write(code); }))
            return;
        TellSurveys(code);
        m_oCode = code;
        Close(EC_KEY_CONT);
    }

private:
    enum IdT : long { ID_Code = 1, ID_Description, ID_Use, ID_Quick, ID_FirstAttribute };

    struct AttributeT {
        ODM::DbCodeAttributeDescriptorRefC stored;
        StringC storedName;
        StringC name;
    };

    void Read()
    {
        TransactionManagerC::RunRead([this] {
            m_strId = m_oCode->GetCodeId();
            m_strDescription = m_oCode->GetDescription();
            m_strQuick = m_oCode->GetShortcut();
            m_lUse = m_lStoredUse = m_oCode->GetIntendedUse();
            m_strStoredId = m_strId;
            for (const auto& attribute : CodesStoreC::GetAttributes(*m_oCode))
                m_vecAttributes.push_back({attribute, attribute->GetAttrDescrName(), attribute->GetAttrDescrName()});
            return true;
        });
    }

    void AddLines(bool withUse)
    {
        auto& dialog = *m_poDialog;
        GUI::AddLine(dialog, {.id = ID_Code, .label = TXT::Code, .value = &m_strId, .maxChars = MAX_TEXT});
        GUI::AddLine(dialog, {.id = ID_Description,
                              .label = TXT::Description,
                              .value = &m_strDescription,
                              .maxChars = MAX_TEXT,
                              .emptyAllowed = true});
        GUI::AddLine(dialog, {.id = ID_Use,
                              .kind = L::IC_ComboBox,
                              .label = TXT::CodeType,
                              .value = &m_lUse,
                              .choices = {{TXT::Point, CodeC::IU_PointCode},
                                          {TXT::Line, CodeC::IU_LineCode},
                                          {TXT::Area, CodeC::IU_AreaCode},
                                          {TXT603::FreeUse, CodeC::IU_FreeCode, DATA_TEXTS}},
                              .visible = withUse});
        auto* const quick = GUI::AddLine(dialog, {.id = ID_Quick,
                                                  .label = TXT::QuickCode,
                                                  .value = &m_strQuick,
                                                  .maxChars = MAX_QUICK_CODE,
                                                  .emptyAllowed = true});
        quick->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_Digits);
        dialog.InsertEmptyLineHalf();
        for (long place = 0; place < std::ssize(m_vecAttributes); ++place)
            GUI::AddLine(dialog, {.id = ID_FirstAttribute + place,
                                  .label = UTL::Format(RSC::LoadTxt(0, TXT::NumberedAttribute), place + 1),
                                  .value = &m_vecAttributes[place].name,
                                  .maxChars = MAX_TEXT,
                                  .emptyAllowed = true});
    }

    bool GoBackTo(long line)
    {
        m_poDialog->SetFocus(line);
        return false;
    }

    bool CheckId()
    {
        const auto same =
            DBCommonFunctionsC::GetCode(m_strId, static_cast<CodeC::IntendedUseKindT>(m_lUse), false, m_poJob, false);
        if (!m_strId.empty() && (same.IsNull() || same == m_oCode))
            return true;
        ShowMessage(m_strId.empty() ? MsgDefC(MSG::InputMissing, 0, RSC::LoadTxt(0, TXT::Code))
                                    : MsgDefC(MSG::NameTaken, 0, m_strId));
        return GoBackTo(ID_Code);
    }

    bool CheckQuickCode()
    {
        const auto same = FindQuickCode(m_strQuick, m_poJob);
        if (same.IsNull() || same == m_oCode)
            return true;
        ShowMessage(MSG::NameTaken, RSC::LoadTxt(0, TXT::QuickCode) + L" " + m_strQuick);
        return GoBackTo(ID_Quick);
    }

    bool CheckUse()
    {
        const auto user = m_oCode.IsNull() || m_lUse == m_lStoredUse ? StringC() : GetUser(m_oCode, m_poJob);
        if (user.empty())
            return true;
        Refuse(TXT603::CodeTypeInUse, m_strId, user);
        return GoBackTo(ID_Use);
    }

    bool CheckAttributes()
    {
        for (long line = ID_FirstAttribute; auto& attribute : m_vecAttributes) {
            attribute.name = UTL::Trim(attribute.name);
            if (attribute.name.empty() && !attribute.stored.IsNull() && HasValues(attribute.stored, m_poJob)) {
                Refuse(TXT603::AttributeInUse, attribute.storedName);
                return GoBackTo(line);
            }
            ++line;
        }
        return true;
    }

    bool Write(ODM::DbCodeDescriptorRefC& code) const
    {
        if (code.IsNull())
            code = CodeC::CreateCodeDescriptor(m_poJob);
        code->SetCodeId(m_strId);
        code->SetDescription(m_strDescription);
        code->SetIntendedUse(m_lUse);
        code->SetShortcut(m_strQuick);
        code->SetLastModificationTime(GUI::EditTimeCtrlC::GetActualTime());
        if (code->GetCodeGroup().IsNull())
            code->SetCodeGroup(ListGroup(m_poJob));
        WriteAttributes(code);
        return true;
    }

    void WriteAttributes(const ODM::DbCodeDescriptorRefC& code) const
    {
        for (long sequence = 0; const auto& attribute : m_vecAttributes) {
            auto stored = attribute.stored;
            if (attribute.name.empty()) {
                if (!stored.IsNull())
                    stored.DeleteObject();
                continue;
            }
            if (stored.IsNull())
                stored = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(m_poJob);
            stored->SetCodeDescriptor(code);
            stored->SetAttrDescrName(attribute.name);
            stored->SetSequence(sequence++);
        }
    }

    // A code that is new in the list may have been typed there.
    void TellSurveys(const ODM::DbCodeDescriptorRefC& code) const
    {
        if (m_poJob != AppSystemInfoC::GetMeasJobDatabase(false))
            return;
        std::vector<long> places;
        for (long place = 0; const auto& attribute : m_vecAttributes) {
            ++place;
            if (!attribute.name.empty())
                places.push_back(attribute.stored.IsNull() ? 0 : place);
        }
        const ListedCodeT now{m_strId, m_lUse, code};
        ReplaceCode(m_oCode.IsNull() ? now : ListedCodeT{m_strStoredId, m_lStoredUse, m_oCode}, now, places);
    }

    ODM::DbCodeDescriptorRefC m_oCode;
    const JobPtrC m_poJob;
    StringC m_strStoredId;
    StringC m_strId;
    StringC m_strDescription;
    StringC m_strQuick;
    long m_lUse;
    long m_lStoredUse = CodeC::IU_None;
    std::vector<AttributeT> m_vecAttributes;
    GUI::StandardDialogC* m_poDialog;
};
} // namespace

CodeListControllerC::CodeListControllerC(ODM::DbDatabaseC* job)
    : m_poOwned(std::make_unique<CodesIteratorC>(job, CodeC::IU_None, true)),
      m_oCodes(*m_poOwned),
      m_eUse(CodeC::IU_None)
{
    AddList();
    ShowKeys();
}

CodeListControllerC::CodeListControllerC(CodesIteratorC& codes, CodeC::IntendedUseKindT use, bool isNone)
    : m_oCodes(codes), m_eUse(use)
{
    AddList();
    m_poList->SetNoneOption(true);
    if (isNone)
        m_poList->SetSelectedId(-1);
    ShowKeys();
}

void CodeListControllerC::AddList()
{
    SetTitleTok(0, TXT::CodeList);
    auto dialog = std::make_unique<GUI::TableDialogC>();
    m_poList = dialog->AddTable(std::make_unique<GUI::ListDynCtrlC>());
    m_poList->SetCols(
        {TXT::Code, TXT::Description, TXT::Quick, TXT::Type},
        {{{CO_Code, 130}, {CO_Description, 135}, {CO_Quick, 45}}, {{CO_Code, 130}, {CO_Use, 135}, {CO_Quick, 45}}});
    m_poList->SetRows(m_oCodes, [](CodesIteratorC& codes, GUI::RowC& row) { FillCode(codes, row); });
    m_oRowObserver.Attach(m_poList->GetSubject());
    dialog->SetAcceptKey(m_poOwned ? F3 : F1);
    AddDialog(0, std::move(dialog), true);

    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    SetFunctionKey(F2, TXT::NEW, [this] { Edit({}); });
    SetFunctionKey(F3, TXT::EDIT, [this] { Edit(m_oCodes.GetCurrentCodeRef()); });
    SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
}

void CodeListControllerC::ShowKeys()
{
    for (const short key : {F3, F4})
        EnableFunctionKey(key, !IsNoneSelected());
}

void CodeListControllerC::Edit(const ODM::DbCodeDescriptorRefC& code)
{
    if (!m_oCodes.GetDatabase())
        return;
    DestroyController(CTL_Edit);
    AddController(CTL_Edit, std::make_unique<EditCodeControllerC>(code, m_eUse, m_oCodes.GetDatabase()), true);
}

void CodeListControllerC::Delete()
{
    auto code = m_oCodes.GetCurrentCodeRef();
    const auto name = m_oCodes.GetElementStr();
    if (const auto user = GetUser(code, m_oCodes.GetDatabase()); !user.empty())
        return Refuse(TXT603::CodeInUse, name, user);
    if (ShowMessage(MSG::AskDelete, UTL::Format(RSC::LoadTxt(0, TXT::NamedCode), name)) != M::MBR_Yes)
        return;
    ListedCodeT former{{}, 0, code};
    const bool isDeleted = TransactionManagerC::RunWrite([&] {
        former.id = code->GetCodeId();
        former.use = code->GetIntendedUse();
        code.DeleteObject();
        return true;
    });
    if (isDeleted && m_oCodes.GetDatabase() == AppSystemInfoC::GetMeasJobDatabase(false))
        ReplaceCode(former, {former.id, former.use, {}}, {});
    m_poList->Refresh(true);
    ShowKeys();
}

// The program above may have made codes.
void CodeListControllerC::Resume()
{
    ControllerC::Resume();
    m_poList->Refresh(true);
    ShowKeys();
}

void CodeListControllerC::OnActiveControllerClosed(long id, long code)
{
    const auto* const edited = dynamic_cast<EditCodeControllerC*>(GetController(id));
    if (!edited || code != EC_KEY_CONT)
        return;
    m_poList->Refresh(true);
    if (m_oCodes.GoToUniqueId(edited->GetCode().GetUniqueId()))
        m_poList->SetSelectedId(m_oCodes.GetPosition());
    ShowKeys();
}
} // namespace ABL
