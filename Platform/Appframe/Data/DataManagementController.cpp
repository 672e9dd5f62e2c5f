#include "Appframe/Data/DataManagementController.h"

#include "Appframe/Codes/CodeList.h"
#include "Appframe/Data/DMPointEditController.h"
#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Data/DeleteQuestion.h"
#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Data/PointTexts.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Map/MapController.h"
#include "Appframe/Map/MapLayers.h"
#include "Appframe/Measuring/AverageHelper.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Measuring/Stations.h"
#include "Appframe/Measuring/UnknownBsPointController.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Messages603.h"
#include "Registry/Texts.h"
#include "Registry/Texts603.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/TableDialog.h"
#include "Shapecalc/Envelope.h"

namespace ABL {
namespace {
constexpr long CTL_New = 1;
constexpr long CTL_Edit = 2;
constexpr long CTL_Filter = 3;
constexpr long CTL_Codes = 4;
enum ColumnT : short { CO_Id = 0, CO_Code, CO_Date, CO_Time, CO_Quality, CO_Class };
constexpr short WIDTH_ID = 140;
constexpr short WIDTH_OTHER = 115;
constexpr short WIDTH_CLASS = 55;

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

// Whether the point is a mean that the job would calculate anew as soon as it is deleted
bool IsMeanInForce(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    if (point->GetPosition().GetCoordinateClass() != SDI::PositionC::CC_Averaged)
        return false;
    const AverageHelperC average(point, job);
    return average.GetAverageMode() == AveragingT::Mean && average.GetNumOfPoints(true) > 1;
}

// "P1", or of several positions which one: "P1 (MEAS)", of several measurements "P1 (MEAS 27.12.2026 15:20:31)"
StringC GetFullName(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    const auto id = point->GetAbstractPoint()->GetPointId();
    const auto sameId =
        ODM::DbTechPointIdFilterC(id) && ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted);
    const auto ofClass =
        sameId && ODM::DbTechPointCoordinateClassFilterC(ODM::ToClassMask(point->GetCoordinateClass()));
    const ODM::DbTechnicalPointExtentC points(job);
    if (points.GetUniqueIds(sameId).size() < 2)
        return id;
    const bool isOnlyOfClass = points.GetUniqueIds(ofClass).size() < 2;
    return id + L" (" + (isOnlyOfClass ? GetClassText(point->GetCoordinateClass()) : GetRecordText(point)) + L")";
}

// Empty while another position of its id can take its place there
StringC GetFeaturesThatLose(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    const auto others = ODM::DbTechPointIdFilterC(point->GetAbstractPoint()->GetPointId()) &&
                        ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted) &&
                        ODM::DbTechPointCoordinateClassFilterC(ODM::CCF_WithCoordinates);
    StringC names;
    if (ODM::DbTechnicalPointExtentC(job).GetUniqueIds(others).size() > 1)
        return names;
    for (const auto& id : GetFeaturesThrough(point, job))
        names += (names.empty() ? L"" : L", ") + id;
    return names;
}

// Only the lines and areas of the measurement job can take points.
bool IsMeasJob(const ODM::DbDatabaseC* job)
{
    return job == AppSystemInfoC::GetMeasJobDatabase(true);
}

// Lines or areas, and whether measured points join them
class FeatureListC : public GenericFeatureListCtrlC {
public:
    explicit FeatureListC(GenericFeatureListIteratorC* features)
        : GenericFeatureListCtrlC(1, features), m_poFeatures(features)
    {}

    void SetUpColumns() override
    {
        SetCols({TXT::Name, TXT::Date, TXT::Time, TXT::TakesPoints, TXT::Code},
                {{{0, 125}, {CO_Code, 95}, {CO_Open, 90}},
                 {{0, 135}, {1, 85}, {CO_Open, 90}},
                 {{0, 135}, {2, 85}, {CO_Open, 90}}});
    }

    bool GetRow(GUI::ListIteratorC* features, GUI::RowC* row) override
    {
        const bool isOpen = IsMeasJob(m_poFeatures->GetDatabase()) &&
                            LinesAreasManagerC::Instance()->IsOpen(m_poFeatures->GetCurrentFeatureRef());
        row->SetCellTok(CO_Open, isOpen ? TXT::Yes : TXT::No, 0);
        TransactionManagerC::RunRead([&] {
            const auto code = ODM::Each(m_poFeatures->GetCurrentFeatureRef()->GetCodeInstanceSet()).GetElement();
            if (!code.IsNull() && !code->GetDescriptor().IsNull())
                row->SetCellStr(CO_Code, code->GetDescriptor()->GetCodeId());
            return true;
        });
        return GenericFeatureListCtrlC::GetRow(features, row);
    }

private:
    static constexpr short CO_Open = 3;
    static constexpr short CO_Code = 4;
    GenericFeatureListIteratorC* m_poFeatures;
};

// The map beside the lists: it is about the chosen point.
class DataMapC : public MapControllerC {
public:
    DataMapC(ODM::DbDatabaseC* job, GUI::ControllerC* parent) : MapControllerC(0, job, parent)
    {
        GetMapDialog()->GetFeatureLayer()->SetSelectable(false);
    }

    // Marks it, and brings it into view when its place is known
    void Mark(const ODM::DbTechnicalPointRefC& point)
    {
        GetSelection()->RemoveAll();
        GetSelection()->AddSelObject(point);
        GMP::Point3DC place;
        GMP::EnvelopeC seen;
        const bool isOutside = GetSelectedPlace(place) && GetMapView()->GetVisibleExtent(seen) &&
                               (std::abs(place.GetX() - seen.GetXCenter()) > seen.GetWidth() / 2 ||
                                std::abs(place.GetY() - seen.GetYCenter()) > seen.GetHeight() / 2);
        if (isOutside && !StationsC(GetMapDialog()->GetSurveyPointLayer()->GetDatabase()).IsIdle(point.GetUniqueId()))
            Center(place);
        DrawSelected();
    }

protected:
    void OnMapSHF4Pressed() override
    {
        if (GMP::Point3DC place; GetSelectedPlace(place))
            Center(place);
        else
            MapControllerC::OnMapSHF4Pressed();
    }
};

// A list that is taken whole is about known places.
class KnownPointsC : public PointListIteratorC {
public:
    using PointListIteratorC::PointListIteratorC;

private:
    void Select(std::vector<unsigned long>& ids) override
    {
        PointListIteratorC::Select(ids);
        const StationsC stations(GetDatabase());
        std::erase_if(ids, [&](unsigned long id) { return stations.IsIdle(id); });
    }
    std::optional<unsigned long> Find(unsigned long, BesideT) const override { return std::nullopt; }
};

// Data of the measurement job, from the main menu
class DataC : public DataManagementControllerC {
public:
    DataC() : DataManagementControllerC(nullptr, std::make_unique<PointListIteratorC>(nullptr), {}, {}, {}, true)
    {
        if (const auto* const job = AppSystemInfoC::GetMeasJobDbInfo())
            SetTitleStr(UTL::Format(RSC::LoadTxt(0, TXT::DataTitle), job->GetJobName()));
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
        if (MessagesDisabled())
            return false;
        if (const auto* const job = AppSystemInfoC::GetMeasJobDbInfo())
            TellNotOpened(job->GetJobName(), AppSystemInfoC::GetActiveJobId(JobHelperC::JUT_MeasJob).device);
        else
            ShowMessage(MSG::ChooseJob);
        return false;
    }
};
ControllerCommandFactoryC<DataC, CMD::DataManagement, CT_Controller, NO_TOKEN, TXT::Data, 0, MeasJobTesterC> s_oCommand;
} // namespace

void DataManagementModelC::SetDatabase(ODM::DbDatabaseC* database)
{
    m_poDatabase = database ? database : AppSystemInfoC::GetMeasJobDatabase(false);
}

PointListIteratorC* DataManagementModelC::GetPointListIterator()
{
    const auto& filter = m_oSettings.GetPointFilterSettings();
    if (!m_poPoints && m_oSettings.GetFunctionalityMode() == DFM_SelectList)
        m_poPoints = std::make_unique<KnownPointsC>(m_poDatabase, filter);
    else if (!m_poPoints)
        m_poPoints = std::make_unique<PointChoicesC>(m_poDatabase, filter);
    return m_poPoints.get();
}

DataManagementControllerC::DataManagementControllerC(ODM::DbDatabaseC* database,
                                                     std::unique_ptr<PointListIteratorC> points,
                                                     std::unique_ptr<LineListIteratorC> lines,
                                                     std::unique_ptr<AreaListIteratorC> areas,
                                                     const DMSettingsC& settings, bool manage)
    : m_bManage(manage),
      m_oMapObserver(&DataManagementControllerC::OnMapEvent, this),
      m_oRowObserver([this](unsigned short, unsigned long) { ShowState(); })
{
    auto* const model = new DataManagementModelC;
    SetModel(model);
    model->SetDatabase(database);
    model->SetSettings(settings);
    model->SetPointListIterator(std::move(points));
    model->SetLineListIterator(lines || !manage ? std::move(lines) : std::make_unique<LineListIteratorC>(database));
    model->SetAreaListIterator(areas || !manage ? std::move(areas) : std::make_unique<AreaListIteratorC>(database));
    SetTitleTok(manage ? TXT::Data : TXT::SelectPoint);
    SetFunctionKey(F1, {TXT::CONT});
    if (manage) {
        OfferNewAndEdit();
        SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
        SetFunctionKey(SHF4, TXT::CODES, [this] { EditCodes(); });
    }
    SetFunctionKey(SHF5, TXT::FILT, [this] { Filter(); });
    if (auto* const job = model->GetDatabase())
        m_oRowObserver.Attach(&job->GetSubject());
}

DataManagementControllerC::~DataManagementControllerC() = default;

void DataManagementControllerC::OfferNewAndEdit()
{
    m_bEditable = true;
    SetFunctionKey(F3, TXT::EDIT, [this] { Edit(); });
}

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
    FilterMap();
    ShowState();
    TabbedControllerC::OnInitController();
}

void DataManagementControllerC::AddPointPage()
{
    auto dialog = std::make_unique<GUI::TableDialogC>();
    auto list = std::make_unique<GUI::ListDynCtrlC>();
    std::vector<std::vector<GUI::ColT>> layouts;
    // The class tells the rows of one id apart.
    for (const short column : {CO_Code, CO_Date, CO_Time, CO_Quality})
        layouts.push_back({{CO_Id, WIDTH_ID}, {column, WIDTH_OTHER}, {CO_Class, WIDTH_CLASS}});
    list->SetCols({TXT::PointID, TXT::Code, TXT::Date, TXT::Time, TXT::ShortQuality3D, TXT::Class}, layouts);
    list->SetRows(*GetModel()->GetPointListIterator(),
                  [](PointListIteratorC& points, GUI::RowC& row) { FillPoint(points, row); });
    m_vecPages.emplace_back(PG_Points, dialog->AddTable(std::move(list)));
    dialog->SetAcceptKey(m_bManage ? F3 : F1);
    if (GetModel()->GetSettings().GetFunctionalityMode() == DFM_SelectList)
        dialog->SetHelpStr(RSC::LoadTxt(DATA_TEXTS, TXT603::WholeListHelp));
    AddPage(std::move(dialog), 0, TXT::Points);
}

void DataManagementControllerC::OnControllerActivated()
{
    TabbedControllerC::OnControllerActivated();
    if (const auto* const job = GetModel()->GetDatabase(); job && job->IsDamaged())
        GUI::DesktopC::MessageShow(TXT::JobDamagedNote, 0, GUI::MessageDialogC::MT_Warning, false);
    else if (GetModel()->GetSettings().GetFunctionalityMode() == DFM_SelectList)
        GUI::DesktopC::MessageShow(RSC::LoadTxt(0, TXT::SelectedListNote), GUI::MessageDialogC::MT_Note, true);
}

// The program above may have stored or deleted points.
void DataManagementControllerC::Resume()
{
    TabbedControllerC::Resume();
    RefreshLists();
}

void DataManagementControllerC::AddFeaturePage(PageT page, GenericFeatureListIteratorC* features, unsigned short title)
{
    auto dialog = std::make_unique<GUI::TableDialogC>();
    auto list = std::make_unique<FeatureListC>(features);
    m_oRowObserver.Attach(list->GetSubject());
    m_vecPages.emplace_back(page, dialog->AddTable(std::move(list)));
    dialog->SetAcceptKey(m_bManage ? F3 : F1);
    AddPage(std::move(dialog), 0, title);
}

void DataManagementControllerC::AddMapPage()
{
    m_poMap = AddPage(std::make_unique<DataMapC>(GetModel()->GetDatabase(), this), 0, TXT::Map);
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
    static_cast<DataMapC*>(m_poMap)->Mark(GetModel()->GetPointListIterator()->GetCurrentPointRef());
}

// The map shows the points of the list.
void DataManagementControllerC::FilterMap()
{
    if (m_poMap)
        *m_poMap->GetMapDialog()->GetSurveyPointLayer()->GetFilterSetting() =
            *GetModel()->GetPointListIterator()->GetFilterSetting();
}

// The number of points, and the keys that have something to work on. Lines come from the survey: they are not edited.
void DataManagementControllerC::ShowState()
{
    auto& points = *GetModel()->GetPointListIterator();
    const bool isFiltered = points.GetFilterSetting()->GetPointFilter() != DMPointFilterSettingC::PF_All;
    const auto tab = RSC::LoadTxt(0, isFiltered ? TXT::FilteredPointsTitle : TXT::PointsTitle);
    if (IsPageWanted(PG_Points))
        GetTabbedDialog()->SetTabText(0, UTL::Format(tab, points.GetItemCount()));
    if (!m_bEditable)
        return;

    const auto page = GetActivePage();
    const bool hasRows = !GetActiveIterator()->IsEmpty();
    if (page == PG_Lines || page == PG_Areas)
        ShowOpenKey();
    else
        SetFunctionKey(F2, TXT::NEW, [this] { New(); });
    EnableFunctionKey(F3, hasRows && page != PG_Lines);
    if (m_bManage)
        EnableFunctionKey(F4, hasRows);
}

void DataManagementControllerC::ShowOpenKey()
{
    const auto feature = static_cast<GenericFeatureListIteratorC*>(GetActiveIterator())->GetCurrentFeatureRef();
    const bool canOpen = !feature.IsNull() && IsMeasJob(GetModel()->GetDatabase());
    SetFunctionKey(F2, canOpen && LinesAreasManagerC::Instance()->IsOpen(feature) ? TXT::CLOSE : TXT::OPEN,
                   [this] { OpenOrClose(); });
    EnableFunctionKey(F2, canOpen);
}

void DataManagementControllerC::OpenOrClose()
{
    const auto feature = static_cast<GenericFeatureListIteratorC*>(GetActiveIterator())->GetCurrentFeatureRef();
    auto& manager = *LinesAreasManagerC::Instance();
    manager.IsOpen(feature) ? manager.Close(feature) : void(manager.Continue(feature));
    RefreshLists();
}

void DataManagementControllerC::EditCodes()
{
    DestroyController(CTL_Codes);
    AddController(CTL_Codes, std::make_unique<CodeListControllerC>(GetModel()->GetDatabase()), true);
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
        ShowMessage(MSG::ChoosePoint);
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
    auto screen = ControllerFactoryContainerC::CreateController(CTR::AreaManagement);
    if (!screen || GetModel()->GetAreaListIterator()->IsEmpty())
        return;
    screen->SetModel(GetModel());
    DestroyController(CTL_Edit);
    AddController(CTL_Edit, std::move(screen), true);
}

void DataManagementControllerC::OnPostSelectTab(unsigned char page)
{
    TabbedControllerC::OnPostSelectTab(page);
    if (GetActivePage() == PG_Map)
        MarkOnMap();
    ShowState();
}

bool DataManagementControllerC::AskToDelete()
{
    using M = GUI::MessageDialogC;
    const auto ask = [](unsigned short what, const StringC& name) {
        return ShowMessage(MSG::AskDelete, UTL::Format(RSC::LoadTxt(0, what), name)) == M::MBR_Yes;
    };
    auto name = GetActiveIterator()->GetElementStr();
    if (GetActivePage() == PG_Lines || GetActivePage() == PG_Areas)
        return ask(GetActivePage() == PG_Lines ? TXT::NamedLine : TXT::NamedArea, name);

    const auto point = GetModel()->GetPointListIterator()->GetCurrentPointRef();
    auto* const job = GetModel()->GetDatabase();
    StringC features;
    bool isMean = false;
    const bool isUsed = TransactionManagerC::RunRead([&] {
        name = GetFullName(point, job);
        isMean = IsMeanInForce(point, job);
        features = GetFeaturesThatLose(point, job);
        return IsUsedBySetup(point, job);
    });
    if (isMean) {
        ShowMessage(MSG603::MeanFollows, name);
        return false;
    }
    if (isUsed && ShowMessage(MSG::AskDeleteSetupPoint, name) != M::MBR_Yes)
        return false;
    if (!features.empty())
        return ShowMessage(MSG603::AskDeleteCorner, UTL::Format(RSC::LoadTxt(0, TXT::NamedPoint), name), features) ==
               M::MBR_Yes;
    return isUsed || ask(TXT::NamedPoint, name);
}

void DataManagementControllerC::Delete()
{
    auto* const records = GetActiveIterator();
    if (!MayDelete(*records, [this] { return AskToDelete() && CheckJobIsThere(GetModel()->GetDatabase()); }))
        return;
    const auto* const features = dynamic_cast<GenericFeatureListIteratorC*>(records);
    const auto feature = features ? features->GetCurrentFeatureRef() : ODM::DbFeatureRefC();
    auto* const job = GetModel()->GetDatabase();
    const auto id = features ? StringC() : records->GetElementStr();
    const auto places = GetPlacesInUse(job, id);
    const bool isDeleted = records->Delete();
    if (isDeleted && !feature.IsNull())
        LinesAreasManagerC::Instance()->Close(feature);
    RefreshLists();
    if (isDeleted && !features)
        UnknownBsPointControllerC::CheckPlaces(job, id, places);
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
    FilterMap();
    if (m_poMap)
        m_poMap->RefreshMap();
    ShowState();
}

void DataManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_CONT || id == CTL_Codes) {
        RefreshLists();
        if (const auto* const made = dynamic_cast<DMPointNewControllerC*>(GetController(id))) {
            m_strLastCode = made->GetModel()->GetDefaultCode();
            m_strLastId = made->GetModel()->GetAbstractPoint().GetPointId();
            GetModel()->GetPointListIterator()->GoToUniqueId(made->GetModel()->GetTechnicalPointRef().GetUniqueId());
        }
        if (GetActivePage() == PG_Map)
            MarkOnMap();
    }
    TabbedControllerC::OnActiveControllerClosed(id, code);
}
} // namespace ABL
