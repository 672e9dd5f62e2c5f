#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/PointTexts.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/ConversionError.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/WMX/SetsOfAngles/PointList.h"
#include "Applications/WMX/SetsOfAngles/Screens.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Sensor/Config.h"
#include "Numerix/GridPoint.h"
#include "Screenkit/TableDialog.h"

namespace SOA {
namespace {
using PointRefT = ODM::DbTechnicalPointRefC;
constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;

// The elements of a vector as rows, known by one of their texts
template <class RowT>
class RowsC : public GUI::IndexListIteratorC {
public:
    RowsC(std::vector<RowT>& rows, StringC RowT::*key) : m_vecRows(rows), m_pKey(key) {}
    unsigned long GetItemCount() const override { return m_vecRows.size(); }
    const StringC& GetText(unsigned long index) const override { return m_vecRows.at(index).*m_pKey; }
    const RowT& GetRow() const { return m_vecRows.at(Position()); }

    // The row before it is selected.
    bool Delete() override
    {
        const auto index = Position();
        m_vecRows.erase(m_vecRows.begin() + static_cast<std::ptrdiff_t>(index));
        SetIndex(index == 0 ? 0 : index - 1);
        return true;
    }

private:
    std::vector<RowT>& m_vecRows;
    StringC RowT::*const m_pKey;
};

// Why a point cannot be a target. Inside a transaction
std::optional<ABL::MsgDefC> FindFault(const PointRefT& point, const StringC& stationId)
{
    MAT::GridPointT place;
    if (point->GetPosition().GetNumOfDimensions() < 2)
        return ABL::MsgDefC(MSG::NoPlanCoordinates, 0);
    if (UTL::Compare(point->GetAbstractPoint()->GetPointId(), stationId, true) == 0)
        return ABL::MsgDefC(MSG::PointIsStation, 0);
    if (MAT::ReadPlanPoint(place, point->GetPosition()) != MAT::RC_OK)
        return ABL::GetConversionFailedMessage();
    return std::nullopt;
}

// The points of the control job. CONT adds the chosen one to the list, or all that can be targets.
class SOADataManagementControllerC : public ABL::DataManagementControllerC {
public:
    SOADataManagementControllerC(PointsListsModelC& list, bool addsAll)
        : DataManagementControllerC(ABL::AppSystemInfoC::GetDataJobDatabase(false), {}, {}, {}, MakeSettings(addsAll)),
          m_oList(list),
          m_bAddsAll(addsAll)
    {}

private:
    static ABL::DMSettingsC MakeSettings(bool addsAll)
    {
        ABL::DMSettingsC settings;
        auto& filter = settings.GetPointFilterSettings();
        filter.SetNoNonePoints(true);
        filter.SetPointFilter(ABL::DMPointFilterSettingC::PF_Class);
        filter.SetCoordinateClass(ODM::CoordClassMaskT(ODM::CCF_WithCoordinates & ~ODM::CCF_StationReference));
        if (addsAll)
            settings.SetFunctionalityMode(ABL::DFM_SelectList);
        return settings;
    }

    void OnF1Pressed() override
    {
        auto& rows = *GetModel()->GetPointListIterator();
        if (rows.IsEmpty())
            return DataManagementControllerC::OnF1Pressed();
        WPI::InstrumentSetupC setup;
        setup.Get();
        std::vector<PointRefT> points;
        std::optional<ABL::MsgDefC> fault;
        const auto collect = [&] {
            if (m_bAddsAll)
                rows.Reset(false);
            do {
                fault = FindFault(rows.GetCurrentPointRef(), setup.GetStationId());
                if (!fault)
                    points.push_back(rows.GetCurrentPointRef());
            } while (m_bAddsAll && rows.Advance());
            return true;
        };
        if (!ABL::TransactionManagerC::RunRead(collect, true))
            return;
        if (points.empty())
            return void(ABL::ShowMessage(*fault));
        if (!m_oList.AddPointsToList(points))
            ABL::ShowMessage(M::TooManyTargets);
        Close(EC_KEY_CONT);
    }

    PointsListsModelC& m_oList;
    const bool m_bAddsAll;
};

void FillPointRow(RowsC<PointInfoT>& rows, GUI::RowC& row)
{
    const auto& point = rows.GetRow().TechPoint;
    row.SetCellStr(0, rows.GetRow().PointId);
    ABL::TransactionManagerC::RunRead([&] {
        const auto code = ABL::GetCodeText(point);
        for (short column = 1;
             const auto& text :
             {code.empty() ? Text(TXT::NoValue) : code, GUI::EditDateCtrlC::Date2String(point->GetTimeStamp(), false),
              GUI::EditTimeCtrlC::Time2String(point->GetTimeStamp(), false), ABL::GetQualityText(point),
              ABL::GetClassText(point->GetCoordinateClass())})
            row.SetCellStr(column++, text);
        return true;
    });
}

// The editor of one list
class PointListTabbedControllerC : public GUI::TabbedControllerC {
    enum PageT : short { PG_General, PG_Points };
    enum LineIdT : long { ID_Name = 1, ID_AutoSurvey, ID_AutoSort };
    static constexpr long CTL_JobPoints = 1;

public:
    PointListTabbedControllerC(PointsListsModelC list, std::function<void(const PointsListsModelC&)> onStored)
        : m_oList(std::move(list)), m_fnOnStored(std::move(onStored))
    {
        SetTxtApplicationId(APPLICATION);
        GetTabbedDialog()->SetTxtApplicationId(APPLICATION);
        GetTabbedDialog()->SetCaptionTok(T::ListsCaption);
        SetFunctionKey(F1, {T::StoreKey});
        AddGeneralPage();
        AddPointsPage();
    }

private:
    void AddGeneralPage()
    {
        using enum PointListInfoT::AutoSurveyT;
        constexpr unsigned short MAX_NAME = 16;
        auto& info = m_oList.m_oInfo;
        m_poGeneral = AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), APPLICATION, T::GeneralTab);
        m_poGeneral->SetHelpTok(T::GeneralHelp);
        m_poGeneral->InsertEmptyLine();
        AddLine(*m_poGeneral, {.id = ID_Name,
                               .label = T::ListNameLabel,
                               .value = &info.Name,
                               .maxChars = MAX_NAME,
                               .emptyAllowed = true});
        m_poGeneral->InsertEmptyLine();
        const GUI::ValueT autoSurvey([&info] { return info.AutoSurvey == All; },
                                     [&info](bool isOn) { info.AutoSurvey = isOn ? All : None; });
        AddSwitch(*m_poGeneral, ID_AutoSurvey, T::AutoSurvey, autoSurvey)
            ->SetCtrlState(info.AutoSurvey == ByPoint ? L::CS_Disabled : L::CS_ReadWrite);
        m_poGeneral->InsertEmptyLine();
        AddSwitch(*m_poGeneral, ID_AutoSort, T::AutoSort, &info.AutoSort);
    }

    void AddPointsPage()
    {
        auto& page = *AddPage(std::make_unique<GUI::TableDialogC>(APPLICATION), APPLICATION, T::PointsTab);
        page.SetHelpTok(T::ListHelp);
        m_poTable = page.AddTable(std::make_unique<GUI::ListDynCtrlC>());
        m_poTable->SetCols({TXT::Point, TXT::PointCode, TXT::Date, TXT::Time, TXT::ShortQuality3D, TXT::Class},
                           {{{0, 153}, {1, 108, RIGHT}},
                            {{0, 153}, {2, 108, RIGHT}},
                            {{0, 153}, {3, 108, RIGHT}},
                            {{0, 153}, {4, 81, RIGHT}, {5, 54, RIGHT}}});
        m_poTable->SetRows(std::make_unique<RowsC<PointInfoT>>(m_oList.m_vecPoints, &PointInfoT::PointId),
                           FillPointRow);
        page.SetFunctionKey(F2, T::AddAllKey, [this] { ShowJobPoints(true); });
        page.SetFunctionKey(F3, T::AddOneKey, [this] { ShowJobPoints(false); });
        page.SetFunctionKey(F4, T::RemoveKey,
                            [this] { !m_oList.m_vecPoints.empty() && m_poTable->DeleteSelectedItem(); });
        page.SetFunctionKey(SHF4, T::ClearKey, [this] {
            m_oList.m_vecPoints.clear();
            m_poTable->Refresh(true);
        });
    }

    void ShowJobPoints(bool addsAll)
    {
        GUI::Open(*this, CTL_JobPoints, std::make_unique<SOADataManagementControllerC>(m_oList, addsAll));
    }

    void OnActiveControllerClosed(long, long) override { m_poTable->Refresh(true); }

    void OnTabChange(unsigned char page, unsigned char oldPage) override
    {
        if (page == PG_Points) {
            m_poGeneral->UpdateData();
            m_oList.SortPoints();
            m_poTable->Refresh(true);
        }
        SetTitleTok(page == PG_Points                 ? T::ListPointsTitle
                    : m_oList.m_oInfo.Record.IsNull() ? T::NewListTitle
                                                      : T::EditListTitle);
        TabbedControllerC::OnTabChange(page, oldPage);
    }

    void OnF1Pressed() override
    {
        if (!m_poGeneral->TakeInput())
            return;
        if (m_oList.m_oInfo.Name.empty()) {
            GetTabbedDialog()->SelectPage(PG_General);
            ABL::ShowMessage(MSG::InputMissing, Text(T::ListNameLabel));
        } else if (m_oList.SavePointList()) {
            m_fnOnStored(m_oList);
            Close(EC_KEY_CONT);
        }
    }

    PointsListsModelC m_oList;
    const std::function<void(const PointsListsModelC&)> m_fnOnStored;
    GUI::StandardDialogC* m_poGeneral = nullptr;
    GUI::ListDynCtrlC* m_poTable = nullptr;
};

class ManagePointListControllerC : public GUI::ControllerC {
    static constexpr long CTL_Editor = 1;

public:
    explicit ManagePointListControllerC(SetsModelC& model) : m_oModel(model)
    {
        m_poDialog = AddDialog(0, std::make_unique<GUI::TableDialogC>(APPLICATION), true);
        m_poDialog->SetCaptionTok(T::ListsCaption);
        m_poDialog->SetTitleTok(T::ListsTitle);
        m_poDialog->SetHelpTok(T::ListsHelp);
        m_poDialog->SetAcceptKey(F1);
        m_poDialog->SetFunctionKey(F1, T::ContKey, [this] { Take(); });
        m_poDialog->SetFunctionKey(F2, T::NewKey, [this] { Edit({}); });
        m_poTable = m_poDialog->AddTable(std::make_unique<GUI::ListDynCtrlC>());
        m_poTable->SetCols({T::NameColumn, T::PointsColumn, T::DateColumn, T::TimeColumn},
                           {{{0, 180}, {1, 90, RIGHT}}, {{0, 180}, {2, 90, RIGHT}}, {{0, 180}, {3, 90, RIGHT}}});
        m_poRows = m_poTable->SetRows(std::make_unique<RowsC<PointListInfoT>>(m_vecLists, &PointListInfoT::Name),
                                      [](auto& rows, GUI::RowC& row) {
                                          const auto& list = rows.GetRow();
                                          row.SetCellStr(0, list.Name);
                                          row.SetCellStr(1, std::to_wstring(list.NumPoints));
                                          row.SetCellStr(2, GUI::EditDateCtrlC::Date2String(list.CreationTime, false));
                                          row.SetCellStr(3, GUI::EditTimeCtrlC::Time2String(list.CreationTime, false));
                                      });
        Refresh();
    }

private:
    void Refresh()
    {
        m_vecLists = ReadPointLists();
        m_poTable->Refresh(true);
        for (const auto key : {F3, F4})
            m_poDialog->HideFunctionKey(key);
        if (m_vecLists.empty())
            return;
        m_poDialog->SetFunctionKey(F3, T::EditKey, [this] { Edit(PointsListsModelC(m_poRows->GetRow())); });
        m_poDialog->SetFunctionKey(F4, T::DeleteKey, [this] {
            const auto& list = m_poRows->GetRow();
            if (ABL::ShowMessage(MSG::AskDelete, list.Name) != ABL::AnswerT::MBR_Yes)
                return;
            DeletePointList(list.Record);
            Refresh();
        });
    }

    void Edit(PointsListsModelC list)
    {
        GUI::Open(
            *this, CTL_Editor,
            std::make_unique<PointListTabbedControllerC>(std::move(list), [this](const PointsListsModelC& stored) {
                Refresh();
                m_poTable->SetSelectedId(std::ranges::find(m_vecLists, stored.m_oInfo.Name, &PointListInfoT::Name) -
                                         m_vecLists.begin());
            }));
    }

    // An empty list leaves the targets as they are.
    void Take()
    {
        auto targets =
            m_vecLists.empty() ? std::vector<TargetT>() : PointsListsModelC(m_poRows->GetRow()).MakeTargets();
        if (!targets.empty() && !m_oModel.m_oRun.GetSets().empty() && !IsConfirmed(M::AskNewTargets))
            return;
        if (!targets.empty())
            m_oModel.Reset(std::move(targets), m_poRows->GetRow().Record);
        m_oModel.m_eMenuItem = MI_Measure;
        Close(EC_KEY_CONT);
    }

    SetsModelC& m_oModel;
    std::vector<PointListInfoT> m_vecLists;
    GUI::TableDialogC* m_poDialog;
    GUI::ListDynCtrlC* m_poTable;
    RowsC<PointListInfoT>* m_poRows;
};

// What the user has taken off the list is no target any more.
void RefreshTargetInSOAModel(const PointsListsModelC& list, RunC& run)
{
    for (auto target = run.GetTargets().size(); target-- > 0;) {
        if (std::ranges::count(list.m_vecPoints, run.GetTargets()[target].pointId, &PointInfoT::PointId) == 0)
            run.DeleteTarget(target);
    }
}
} // namespace

ControllerPtrT MakeListsScreen(SetsModelC& model)
{
    return std::make_unique<ManagePointListControllerC>(model);
}

ControllerPtrT MakeTargetsListEditor(SetsModelC& model)
{
    return std::make_unique<PointListTabbedControllerC>(
        PointsListsModelC(model.m_oRun),
        [&model](const PointsListsModelC& list) { RefreshTargetInSOAModel(list, model.m_oRun); });
}
} // namespace SOA
