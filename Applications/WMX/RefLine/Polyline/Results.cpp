#include "Applications/WMX/RefLine/Polyline/Results.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/RefLine/Lines.h"
#include "Baselink/Resources.h"
#include "Registry/Messages.h"
#include "Registry/Messages10010.h"
#include "Registry/Texts.h"

namespace REF {
namespace {
using ScreenT = StakePolyLineStakeoutResultsTabCtrlC;

enum LineIdT : long { ID_Id = 1, ID_Code, ID_DesignHeight, ID_Correction, ID_NewHeight, ID_Free };
constexpr short PG_General = 0;
} // namespace

ScreenT::StakePolyLineStakeoutResultsTabCtrlC(StakePolyLineModelC& model, const ODM::DbPointResultRefC& result)
    : m_oModel(model)
{
    SetModel(&model);
    SetTxtApplicationId(APPLICATION);
    m_poGeneral = AddGeneralPage();
    m_poDetails = AddDetailsPage();
    m_poMap = AddPage(std::make_unique<StakePolyLineMapCtrlC>(model), 0, TXT::Map);
    for (const long id : {ID_Id, ID_Correction, ID_NewHeight}) {
        m_oGeneralObserver.Attach(GetLine(*m_poGeneral, id)->GetSubject());
        m_oDetailsObserver.Attach(GetLine(*m_poDetails, id)->GetSubject());
    }
    m_oGeneralObserver.Attach(m_poCode->GetSubject());
    ShowPoint(result);
}

ScreenT::PageT* ScreenT::AddGeneralPage()
{
    auto& page = *AddPage(std::make_unique<PageT>(APPLICATION), APPLICATION, T::ResultsTab);
    AddIdLine(page);
    auto code =
        std::make_unique<ABL::CodeLineC>(m_oModel.GetGtkModel().GetDatabase(), ODM::DbCodeDescriptorC::IU_PointCode);
    m_poCode = code.get();
    AddLine(page, std::move(code), ID_Code);
    page.InsertEmptyLineHalf();
    AsChainage(AddOutput(page, ID_Free, T::StakedChainage, [this] { return m_oRecord.Chainage.Find(); }),
               m_oModel.GetConfigModel().m_eChainageFormat);
    AddOutput(page, ID_Free + 1, T::StakedOffset, [this] { return m_oRecord.Offset.Find(); });
    AddDesignHeightLines(page);
    AddOutput(page, ID_Free + 2, T::StakedHeight, [this] { return m_oRecord.GetHeight(); });
    return &page;
}

ScreenT::PageT* ScreenT::AddDetailsPage()
{
    auto& page = *AddPage(std::make_unique<PageT>(APPLICATION), APPLICATION, T::DetailsTab);
    const bool isEastFirst = GUI::ConfigC::Instance()->GetFormatGrid() == GUI::ConfigC::EastNorth;
    const auto addPair = [&](long id, int eastLabel, const NumberKeyT& east, int northLabel, const NumberKeyT& north) {
        for (const bool isEast : {isEastFirst, !isEastFirst})
            AddOutput(page, id + isEast, isEast ? eastLabel : northLabel,
                      [&value = isEast ? east : north] { return value.Find(); });
    };
    AddIdLine(page);
    addPair(ID_Free, T::DesignEasting, m_oRecord.DesignEasting, T::DesignNorthing, m_oRecord.DesignNorthing);
    AddDesignHeightLines(page);
    addPair(ID_Free + 2, T::DeltaEasting, m_oRecord.DeltaEasting, T::DeltaNorthing, m_oRecord.DeltaNorthing);
    AddOutput(page, ID_Free + 4, T::DeltaHeight, [this] { return GetDeltaHeight(); });
    return &page;
}

void ScreenT::AddIdLine(PageT& page)
{
    AddLine(page, {.id = ID_Id, .label = T::StakedId, .value = &m_strId, .maxChars = ABL::MAX_POINT_ID})
        ->GetStringInputCtrl()
        ->SetAllowedCharsDef(GUI::EditCtrlC::AC_PointId);
}

void ScreenT::AddDesignHeightLines(PageT& page)
{
    AddOutput(page, ID_DesignHeight, T::DesignHeight, [this] { return m_oRecord.GetDesignHeight(); });
    for (L* const line : {AddOutput(page, ID_Correction, T::HtCorrection, [this] { return m_oCorrection; }),
                          AddOutput(page, ID_NewHeight, T::NewDesignHt,
                                    [this] { return Sum(m_oRecord.GetDesignHeight(), m_oCorrection); })})
    {
        line->SetCtrlState(L::CS_ReadWrite);
        line->SetEmptyAllowed(true);
    }
}

ValueC ScreenT::GetDeltaHeight() const
{
    return Sum(m_oRecord.DeltaHeight.Find(), m_oCorrection.value_or(0));
}

void ScreenT::ShowPoint(const ODM::DbPointResultRefC& result)
{
    const auto read = [&] {
        m_oPoint = StakedPointT::Read(*result);
        return true;
    };
    ABL::TransactionManagerC::RunRead(read, true);
    m_strId = m_oPoint.id;
    m_poCode->ShowCode(m_oPoint.code);
    m_oCorrection.reset();
    m_oProposedId.reset();
    ShowState();
}

void ScreenT::ShowState()
{
    const bool isDuplicate = m_oProposedId.has_value();
    SetTitleStr(GetTitleWithKinds(isDuplicate ? T::DuplicateTitle : T::ResultsTitle, m_oRecord.DesignPointType,
                                  m_oRecord.VerticalPointType));
    m_poGeneral->SetHelpTok(isDuplicate ? T::DuplicateHelp : T::ResultsHelp);
    m_poDetails->SetHelpTok(isDuplicate ? T::DuplicateHelp : T::ResultDetailsHelp);
    for (PageT* const page : {m_poGeneral, m_poDetails}) {
        GetLine(*page, ID_Correction)->SetInvisible(!isDuplicate);
        GetLine(*page, ID_NewHeight)->SetInvisible(!isDuplicate);
        page->RefreshControls();
    }
    ShowMap();

    SetFunctionKey(F1, {isDuplicate || IsEdited() ? TXT::STORE : TXT::CONT});
    HideFunctionKey(F3);
    if (!isDuplicate && m_oRecord.GetDesignHeight() && !IsReduced()) {
        SetFunctionKey(F3, T::DUPL, [this] { BeginDuplicate(); });
        EnableFunctionKey(F3, !IsEdited());
    }
}

void ScreenT::ShowMap()
{
    const RecordT& record = m_oRecord;
    const GMP::Point3DC staked(record.Easting.Find().value_or(NAN), record.Northing.Find().value_or(NAN));
    GTK::GtkBasePointCalculatorC feet(m_oModel.GetReferenceGeometry());
    if (record.DesignEasting.Exists())
        feet.SetDesignPoint({record.DesignEasting, record.DesignNorthing}, record.DesignPointType,
                            record.DesignChainage, record.DesignOffset);
    m_poMap->ShowPoint({.position = staked,
                        .foot = staked.IsEmpty() ? std::nullopt : feet.ProjectPointToCurve(staked, FOOT_TOLERANCE),
                        .chainage = record.Chainage.Find(),
                        .offset = record.Offset.Find(),
                        .fill = GetDeltaHeight()});
}

void ScreenT::OnEntered(PageT& page, unsigned short event, long id)
{
    if (event != GUI::NC_ON_EDIT_END && event != GUI::NC_ON_SELECTION_CHANGED)
        return;
    L& line = *GetLine(page, id);
    if (id == ID_Id)
        m_strId = UTL::Trim(line.GetString());
    else if (id != ID_Code && IsEntered(event, line))
        m_oCorrection = Difference(Known(line.GetValueStd()), id == ID_NewHeight ? m_oRecord.GetDesignHeight() : 0);
    ShowState();
}

bool ScreenT::IsEdited() const
{
    return m_strId != m_oProposedId.value_or(m_oPoint.id) || m_poCode->GetCodeId() != m_oPoint.code || m_oCorrection;
}

void ScreenT::BeginDuplicate()
{
    ABL::IdGeneratorC ids(ABL::IdGeneratorC::TC_Survey);
    ids.GenerateFirstPointId();
    m_oProposedId = m_strId = ids.GetCurrentPtID();
    ShowState();
    m_poGeneral->SetFocus(ID_Correction);
    m_poDetails->SetFocus(ID_Correction);
}

void ScreenT::OnF1Pressed()
{
    if (m_oProposedId)
        StoreDuplicate();
    else if (IsEdited())
        SaveChanges();
    else
        Close(EC_KEY_CONT);
}

bool ScreenT::CheckIdIsFree()
{
    if (m_strId.empty())
        ABL::ShowMessage(MSG::InputMissing, Text(T::StakedId));
    else if (ABL::DBCommonFunctionsC::CheckIfTechPointExists(m_strId, ODM::CCF_Any, nullptr, false))
        ABL::ShowMessage(MSG10010::PointExists, m_strId);
    else
        return true;
    m_poGeneral->SetFocus(ID_Id);
    m_poDetails->SetFocus(ID_Id);
    return false;
}

// Without a design height nothing more can be done here.
void ScreenT::SaveChanges()
{
    if ((m_strId != m_oPoint.id && !CheckIdIsFree()) || !ChangeStakedPoint(m_oPoint, m_strId, m_poCode->GetCodeId()))
        return;
    RSC::Beep(RSC::BEEP_Long);
    ShowPoint(ODM::DbPointResultRefC(m_oPoint.result));
    if (!m_oRecord.GetDesignHeight())
        Close(EC_KEY_CONT);
}

void ScreenT::StoreDuplicate()
{
    if (!CheckIdIsFree())
        return;
    if (!m_oCorrection) {
        ABL::ShowMessage(MSG10010::NeedsNewHeight);
        GetTabbedDialog()->SelectPage(PG_General);
        return void(m_poGeneral->SetFocus(ID_Correction));
    }
    const auto duplicate = DuplicateStakedPoint(m_oPoint, m_strId, m_poCode->GetCodeId(), *m_oCorrection,
                                                m_oModel.GetConfigModel().m_eChainageFormat);
    if (duplicate.IsNull())
        return;
    RSC::Beep(RSC::BEEP_Long);
    ShowPoint(duplicate);
    ShowNote(UTL::Format(Text(TXT::PointStored), m_oPoint.id));
}

// From a duplicate ESC leads back to the point.
bool ScreenT::ConfirmClose(bool byUser)
{
    if (!byUser)
        return true;
    if (IsEdited() && ABL::ShowMessage(MSG10010::AskDropInput) != ABL::AnswerT::MBR_Yes)
        return false;
    if (!m_oProposedId)
        return true;
    ShowPoint(ODM::DbPointResultRefC(m_oPoint.result));
    return false;
}
} // namespace REF
