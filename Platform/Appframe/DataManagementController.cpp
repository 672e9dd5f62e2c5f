#include "Appframe/DataManagementController.h"

#include "Appframe/AppSystemInfo.h"
#include "Appframe/CommandFactory.h"
#include "Appframe/ControllerFactory.h"
#include "Appframe/DMPointEditController.h"
#include "Appframe/DMPointNewController.h"
#include "Appframe/ExecuteTester.h"
#include "Appframe/MapController.h"
#include "Appframe/MapLayers.h"
#include "Appframe/MeasResults.h"
#include "Appframe/Message.h"
#include "Appframe/PointId.h"
#include "Appframe/PointTexts.h"
#include "Appframe/TransactionManager.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Ids.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/EditUnits.h"
#include "Screenkit/TableDialog.h"

namespace ABL {
namespace {
constexpr long CTL_New = 1;
constexpr long CTL_Edit = 2;
constexpr long CTL_Filter = 3;
enum ColumnT : short { CO_Id = 0, CO_Code, CO_Date, CO_Time, CO_Quality, CO_Class };
constexpr short WIDTH_ID = 150;
constexpr short WIDTH_OTHER = 150;

void FillPoint(const PointListIteratorC& points, GUI::RowC& row)
{
    const auto point = points.GetCurrentPointRef();
    if (point.IsNull())
        return;
    TransactionManagerC::RunRead([&] {
        row.SetCellStr(CO_Id, points.GetElementStr());
        row.SetCellStr(CO_Code, GetCodeText(point));
        row.SetCellStr(CO_Date, GUI::EditDateCtrlC::Date2String(point->GetTimeStamp(), false));
        row.SetCellStr(CO_Time, GUI::EditTimeCtrlC::Time2String(point->GetTimeStamp(), false));
        row.SetCellStr(CO_Quality, GetQualityText(point));
        row.SetCellStr(CO_Class, GetClassText(point->GetCoordinateClass()));
        return true;
    });
}

// Typed points go on from the last one: P7, P8, …
StringC NextId(const StringC& last, ODM::DbDatabaseC* job)
{
    IdGeneratorC ids(IdGeneratorC::TC_Control, nullptr, job);
    ids.SetCurrentPtID(last, ids.GetCurrentMode());
    return ids.GetNextPtID();
}

// The mean of a point follows when one of its measurements goes.
void UpdateAverage(const StringC& pointId, ODM::DbDatabaseC* job)
{
    AverageHelperC(pointId, job).UpdateAverage();
}

bool IsMeasured(DataManagementModelC& model)
{
    const auto point = model.GetPointListIterator()->GetCurrentPointRef();
    return !point.IsNull() &&
           TransactionManagerC::RunRead([&] { return point->GetCoordinateClass() == SDI::PositionC::CC_Measured; });
}

// Data of the measurement job, from the main menu
class DataC : public DataManagementControllerC {
public:
    DataC() : DataManagementControllerC(nullptr, {}, {}, {}, {}, true)
    {
        if (const auto* const job = AppSystemInfoC::GetMeasJobDbInfo())
            SetTitleStr(UTL::Format(RSC::LoadTxt(0, TXT::DataPctS), job->GetJobName()));
    }
};

class MeasJobTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override
    {
        if (!DefaultExecuteTesterC::CanExecute())
            return false;
        // A menu asks often: it need not open the job.
        if (MessagesDisabled() ? AppSystemInfoC::GetMeasJobDbInfo() != nullptr
                               : AppSystemInfoC::GetMeasJobDatabase(false) != nullptr)
            return true;
        using M = GUI::MessageDialogC;
        if (!MessagesDisabled())
            ShowMessage(MsgDefC(M::MT_Warning, 104, 0, TXT::ChooseAJobFirst, NO_TOKEN, M::MBR_OK));
        return false;
    }
};
ControllerCommandFactoryC<DataC, 603, CT_Controller, NO_TOKEN, TXT::Data, 0, MeasJobTesterC> s_oCommand;
} // namespace

ODM::DbDatabaseC* DataManagementModelC::GetDatabase() const
{
    return m_poDatabase ? m_poDatabase : AppSystemInfoC::GetMeasJobDatabase(false);
}

PointListIteratorC* DataManagementModelC::GetPointListIterator()
{
    if (!m_poPoints)
        m_poPoints = std::make_unique<PointListIteratorC>(m_poDatabase, m_oSettings.GetPointFilterSettings());
    return m_poPoints.get();
}

DataManagementControllerC::DataManagementControllerC(ODM::DbDatabaseC* database,
                                                     std::unique_ptr<PointListIteratorC> points,
                                                     std::unique_ptr<LineListIteratorC> lines,
                                                     std::unique_ptr<AreaListIteratorC> areas,
                                                     const DMSettingsC& settings, bool manage)
    : m_bManage(manage), m_oMapObserver(&DataManagementControllerC::OnMapEvent, this)
{
    auto* const model = new DataManagementModelC;
    SetModel(model);
    model->SetDatabase(database);
    model->SetSettings(settings);
    model->SetPointListIterator(std::move(points));
    model->SetLineListIterator(lines || !manage ? std::move(lines) : std::make_unique<LineListIteratorC>(database));
    model->SetAreaListIterator(areas || !manage ? std::move(areas) : std::make_unique<AreaListIteratorC>(database));
    SetTitleTok(manage ? TXT::Data : TXT::SelectPoint);
    SetFunctionKey(F1, {TXT::CONT_6222});
    if (manage) {
        SetFunctionKey(F2, TXT::NEW, [this] { New(); });
        SetFunctionKey(F3, TXT::EDIT, [this] { Edit(); });
        SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
    }
    SetFunctionKey(SHF5, TXT::FILT, [this] { Filter(); });
}

DataManagementControllerC::~DataManagementControllerC() = default;

bool DataManagementControllerC::IsPageWanted(PageT page) const
{
    const auto& pages = GetModel()->GetSettings().GetPageViews();
    const auto has = [&](long view) { return pages.empty() || std::ranges::find(pages, view) != pages.end(); };
    switch (page) {
    case PG_Points:
        return has(DPV_Points) || !has(DPV_Map);
    case PG_Lines:
        return GetModel()->GetLineListIterator() && !GetModel()->GetLineListIterator()->IsEmpty();
    case PG_Areas:
        return GetModel()->GetAreaListIterator() && !GetModel()->GetAreaListIterator()->IsEmpty();
    default:
        return has(DPV_Map);
    }
}

void DataManagementControllerC::OnInitController()
{
    if (IsPageWanted(PG_Points))
        AddPointPage();
    if (IsPageWanted(PG_Lines))
        AddFeaturePage(PG_Lines, GetModel()->GetLineListIterator(), TXT::Lines);
    if (IsPageWanted(PG_Areas))
        AddFeaturePage(PG_Areas, GetModel()->GetAreaListIterator(), TXT::Areas);
    if (IsPageWanted(PG_Map))
        AddMapPage();
    const auto& settings = GetModel()->GetSettings();
    if (!settings.GetPageViews().empty() && settings.GetPageViews().back() == DPV_Map)
        GetTabbedDialog()->SelectPage(static_cast<short>(GetTabbedDialog()->GetPageCount() - 1));
    TabbedControllerC::OnInitController();
}

void DataManagementControllerC::AddPointPage()
{
    auto dialog = std::make_unique<GUI::TableDialogC>();
    auto list = std::make_unique<GUI::ListDynCtrlC>();
    std::vector<std::vector<GUI::ColT>> layouts;
    for (const short column : {CO_Code, CO_Date, CO_Time, CO_Quality, CO_Class})
        layouts.push_back({{CO_Id, WIDTH_ID}, {column, WIDTH_OTHER}});
    list->SetCols({TXT::PointID_6512, TXT::Code_4528, TXT::Date_6129, TXT::Time_6396, TXT::T3DCQ, TXT::Class_6474},
                  layouts);
    list->SetRows(*GetModel()->GetPointListIterator(),
                  [](PointListIteratorC& points, GUI::RowC& row) { FillPoint(points, row); });
    m_vecPages.emplace_back(PG_Points, dialog->AddTable(std::move(list)));
    dialog->SetAcceptKey(m_bManage ? F3 : F1);
    AddPage(std::move(dialog), 0, TXT::Points);
}

void DataManagementControllerC::OnControllerActivated()
{
    TabbedControllerC::OnControllerActivated();
    if (GetModel()->GetSettings().GetFunctionalityMode() == DFM_SelectList)
        GUI::DesktopC::MessageShow(RSC::LoadTxt(0, TXT::CONTTakesAllPointsOfTheList), GUI::MessageDialogC::MT_Note,
                                   true);
}

void DataManagementControllerC::AddFeaturePage(PageT page, GenericFeatureListIteratorC* features, unsigned short title)
{
    auto dialog = std::make_unique<GUI::TableDialogC>();
    auto list = std::make_unique<GenericFeatureListCtrlC>(1, features);
    m_vecPages.emplace_back(page, dialog->AddTable(std::move(list)));
    dialog->SetAcceptKey(F1);
    AddPage(std::move(dialog), 0, title);
}

void DataManagementControllerC::AddMapPage()
{
    constexpr long DLG_Map = 0;
    m_poMap = AddPage(std::make_unique<MapControllerC>(DLG_Map, GetModel()->GetDatabase(), this), 0, TXT::Map_4071);
    if (!m_poMap)
        return;
    m_vecPages.emplace_back(PG_Map, nullptr);
    m_oMapObserver.Attach(m_poMap->GetDlgSubject());
}

// A point tapped on the map is chosen in the list.
void DataManagementControllerC::OnMapEvent(unsigned short event, unsigned long datum)
{
    constexpr unsigned long Selected = 1;
    auto* const selection = m_poMap->GetSelection();
    if (event != MapControllerC::ME_PointSelected || datum != Selected || !selection || selection->GetSelCount() == 0)
        return;
    while (selection->GetSelCount() > 1)
        selection->RemoveSelObject(0);
    m_poMap->DrawSelected();
    GetModel()->GetPointListIterator()->GoToUniqueId(selection->GetSelObject(0).GetUniqueId());
}

// The point that the list stands on is marked on the map.
void DataManagementControllerC::MarkOnMap()
{
    const auto point = GetModel()->GetPointListIterator()->GetCurrentPointRef();
    auto* const selection = m_poMap->GetSelection();
    if (!selection || point.IsNull())
        return;
    selection->RemoveAll();
    selection->AddSelObject(point);
    m_poMap->DrawSelected();
}

DataManagementControllerC::PageT DataManagementControllerC::GetActivePage() const
{
    const std::size_t page = GetTabbedDialog()->GetActivePage();
    return page < m_vecPages.size() ? m_vecPages[page].first : PG_Points;
}

// On the map: the points
CommonDbListIteratorC* DataManagementControllerC::GetActiveIterator() const
{
    switch (GetActivePage()) {
    case PG_Lines:
        return GetModel()->GetLineListIterator();
    case PG_Areas:
        return GetModel()->GetAreaListIterator();
    default:
        return GetModel()->GetPointListIterator();
    }
}

bool DataManagementControllerC::ConfirmClose(bool byUser)
{
    return TabbedControllerC::ConfirmClose(byUser);
}

void DataManagementControllerC::OnControllerClosed(long code)
{
    TabbedControllerC::OnControllerClosed(code);
}

void DataManagementControllerC::OnF1Pressed()
{
    if (!m_bManage && GetModel()->GetPointListIterator()->IsEmpty()) {
        ShowMessage(MsgDefC(463, 0));
        return;
    }
    Close(EC_KEY_CONT);
}

void DataManagementControllerC::New()
{
    DestroyController(CTL_New);
    auto screen = std::make_unique<DMPointNewControllerC>();
    screen->GetModel()->SetDatabase(GetModel()->GetDatabase());
    screen->GetModel()->SetAllowOverwritting(true);
    screen->GetModel()->SetDefaultCode(m_strLastCode);
    if (!m_strLastId.empty()) {
        ODM::DbAbstractPointC next;
        next.SetPointId(NextId(m_strLastId, GetModel()->GetDatabase()));
        screen->GetModel()->SetAbstractPoint(next);
    }
    AddController(CTL_New, std::move(screen), true);
}

void DataManagementControllerC::Edit()
{
    if (GetActivePage() == PG_Areas) {
        EditArea();
        return;
    }
    const auto point = GetModel()->GetPointListIterator()->GetCurrentPointRef();
    if (point.IsNull())
        return;
    auto* const model = new DMPointEditModelC;
    auto screen = std::make_unique<DMPointEditControllerC>(model);
    model->SetDatabase(GetModel()->GetDatabase());
    model->SetTechnicalPointRef(point);
    DestroyController(CTL_Edit);
    AddController(CTL_Edit, std::move(screen), true);
}

void DataManagementControllerC::EditArea()
{
    constexpr unsigned short CTR_Area = 18;
    auto screen = ControllerFactoryContainerC::CreateController(CTR_Area);
    if (!screen || GetModel()->GetAreaListIterator()->IsEmpty())
        return;
    screen->SetModel(GetModel());
    DestroyController(CTL_Edit);
    AddController(CTL_Edit, std::move(screen), true);
}

// Lines come from the survey: they can only be deleted here.
void DataManagementControllerC::OnPostSelectTab(unsigned char page)
{
    TabbedControllerC::OnPostSelectTab(page);
    if (GetActivePage() == PG_Map)
        MarkOnMap();
    if (!m_bManage)
        return;
    EnableFunctionKey(F2, GetActivePage() == PG_Points || GetActivePage() == PG_Map);
    EnableFunctionKey(F3, GetActivePage() != PG_Lines);
}

void DataManagementControllerC::Delete()
{
    auto* const records = GetActiveIterator();
    const auto name = records->GetElementStr();
    if (records->IsEmpty())
        return;
    const auto what = UTL::Format(RSC::LoadTxt(0, TXT::PointPctS), name);
    if (ShowMessage(MsgDefC(67, 0, records == GetModel()->GetPointListIterator() ? what : name)) !=
        GUI::MessageDialogC::MBR_Yes)
        return;
    const bool isMeasured = records == GetModel()->GetPointListIterator() && IsMeasured(*GetModel());
    if (records->Delete() && isMeasured)
        UpdateAverage(name, GetModel()->GetDatabase());
    RefreshLists();
}

void DataManagementControllerC::Filter()
{
    DestroyController(CTL_Filter);
    auto* const points = GetModel()->GetPointListIterator();
    AddController(CTL_Filter,
                  std::make_unique<DMFilterControllerC>(DPV_PointFilter, DFM_Manage, GetModel()->GetDatabase(),
                                                        points->GetFilterSetting()),
                  true);
}

void DataManagementControllerC::RefreshLists()
{
    for (const auto& [page, list] : m_vecPages) {
        if (list)
            list->Refresh(true);
    }
    if (m_poMap)
        m_poMap->RefreshMap();
}

void DataManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_CONT) {
        RefreshLists();
        if (const auto* const made = dynamic_cast<DMPointNewControllerC*>(GetController(id))) {
            m_strLastCode = made->GetModel()->GetDefaultCode();
            m_strLastId = made->GetModel()->GetAbstractPoint().GetPointId();
            GetModel()->GetPointListIterator()->GoToUniqueId(made->GetModel()->GetTechnicalPointRef().GetUniqueId());
        }
    }
    TabbedControllerC::OnActiveControllerClosed(id, code);
}
} // namespace ABL
