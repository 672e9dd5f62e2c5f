#include "Appframe/Data/DMSettings.h"
#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Data/PointListIterator.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Lines.h"

namespace ABL {
namespace {
using L = GUI::ComboLineCtrlC;
using F = DMPointFilterSettingC;

// The choices that the filter kinds need: the first column says which one
struct DependentLineT {
    short filter;
    long id;
};

constexpr double SECOND = 1.0 / 86400;

// A choice among the lines or areas of the job, by name
template <class IteratorT>
class FeatureBoxC : public GUI::ComboBoxDynCtrlC {
public:
    explicit FeatureBoxC(ODM::DbDatabaseC* job) : m_oFeatures(job) {}
    GUI::ListIteratorC* GetIterator() override { return &m_oFeatures; }

private:
    IteratorT m_oFeatures;
};

class FilterDialogC : public GUI::StandardDialogC {
public:
    FilterDialogC(ODM::DbDatabaseC* job, F& filter)
        : m_oFilter(filter), m_oKindObserver(&FilterDialogC::OnKindChanged, this)
    {
        GUI::AddLine(*this, {.id = ID_Sort,
                             .kind = L::IC_ComboBox,
                             .label = TXT::SortBy,
                             .value = {[&filter] { return filter.GetSortOrder(); },
                                       [&filter](short order) { filter.SetSortOrder(order); }},
                             .choices = {{TXT::PointIDUp, F::SO_IdUp},
                                         {TXT::PointIDDown, F::SO_IdDown},
                                         {TXT::OldestFirst, F::SO_TimeUp},
                                         {TXT::NewestFirst, F::SO_TimeDown}}});
        auto* const kind = GUI::AddLine(*this, {.id = ID_Kind,
                                                .kind = L::IC_ComboBox,
                                                .label = TXT::Filter,
                                                .value = {[&filter] { return filter.GetPointFilter(); },
                                                          [&filter](short value) { filter.SetPointFilter(value); }},
                                                .choices = {{TXT::AllPoints, F::PF_All},
                                                            {TXT::HighestClass, F::PF_HighestClass},
                                                            {TXT::RangeOfIDs, F::PF_IdRange},
                                                            {TXT::IDLike, F::PF_IdWildcard},
                                                            {TXT::Time, F::PF_Time},
                                                            {TXT::Class, F::PF_Class},
                                                            {TXT::Instrument, F::PF_Instrument},
                                                            {TXT::CoordType, F::PF_CoordinateType},
                                                            {TXT::Radius, F::PF_Radius},
                                                            {TXT::Line, F::PF_IndividualLine},
                                                            {TXT::Area, F::PF_IndividualArea}}});
        InsertEmptyLineHalf();
        AddDependentLines(job);
        m_oKindObserver.Attach(kind->GetSubject());
    }

    bool IsOfRadius() const { return m_oFilter.GetPointFilter() == F::PF_Radius; }

    // A class or type that was chosen here goes when the user takes its filter back.
    void UpdateData() override
    {
        const auto former = m_oFilter.GetPointFilter();
        StandardDialogC::UpdateData();
        if (former == m_oFilter.GetPointFilter())
            return;
        if (former == F::PF_Class)
            m_oFilter.SetCoordinateClass(ODM::CCF_Any);
        if (former == F::PF_CoordinateType)
            m_oFilter.SetCoordinateType(-1);
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        ShowDependentLines();
    }

private:
    enum IdT : long { ID_Sort = 1, ID_Kind = 2 };

    // Text lines of the filter
    template <auto Get, auto Set>
    void AddText(short filter, long id, const GUI::TextT& label)
    {
        AddDependent(filter, {.id = id,
                              .label = label,
                              .value = {[this] { return (m_oFilter.*Get)(); },
                                        [this](const StringC& text) { (m_oFilter.*Set)(text); }},
                              .maxChars = 16,
                              .emptyAllowed = true});
    }

    void AddDependent(short filter, const GUI::LineT& line)
    {
        if (GUI::AddLine(*this, line))
            m_vecDependent.push_back({filter, line.id});
    }

    template <auto Get, auto Set>
    void AddDate(long id, const GUI::TextT& label, double timeOfDay)
    {
        AddDependent(F::PF_Time,
                     {.id = id,
                      .kind = L::IC_Date,
                      .label = label,
                      .value = {[this] {
                                    const double date = (m_oFilter.*Get)();
                                    return date != 0 ? date : GUI::EditTimeCtrlC::GetActualTime();
                                },
                                [this, timeOfDay](double date) { (m_oFilter.*Set)(std::floor(date) + timeOfDay); }}});
    }

    template <class IteratorT, auto Get, auto Set>
    void AddFeature(short filter, long id, const GUI::TextT& label, ODM::DbDatabaseC* job)
    {
        auto line = std::make_unique<L>(L::IC_ComboBoxDyn);
        line->GetTextCtrl()->SetTextTok(static_cast<unsigned short>(label.tok), 0);
        line->SetInputCtrl(std::make_unique<FeatureBoxC<IteratorT>>(job), L::IC_ComboBoxDyn);
        line->Bind([this](L& input) { input.GetComboBoxDynInputCtrl()->SetSelectedStr((m_oFilter.*Get)(), false); },
                   [this](L& input) { (m_oFilter.*Set)(input.GetComboBoxDynInputCtrl()->GetSelectedStr()); });
        if (GUI::AddLine(*this, std::move(line), id))
            m_vecDependent.push_back({filter, id});
    }

    void AddDependentLines(ODM::DbDatabaseC* job)
    {
        auto& filter = m_oFilter;
        AddText<&F::GetPointIdRangeStart, &F::SetPointIdRangeStart>(F::PF_IdRange, 10, TXT::FromID);
        AddText<&F::GetPointIdRangeEnd, &F::SetPointIdRangeEnd>(F::PF_IdRange, 11, TXT::ToID);
        AddText<&F::GetPointIdWildcard, &F::SetPointIdWildcard>(F::PF_IdWildcard, 12, TXT::IDWithAnd);
        // Both days count from midnight to midnight.
        AddDate<&F::GetStartDate, &F::SetStartDate>(13, TXT::FromDate, 0);
        AddDate<&F::GetEndDate, &F::SetEndDate>(14, TXT::ToDate, 1 - SECOND);
        AddDependent(F::PF_Class,
                     {.id = 15,
                      .kind = L::IC_ComboBox,
                      .label = TXT::Class,
                      .value = {[&filter] { return static_cast<long>(filter.GetCoordinateClass()); },
                                [&filter](long mask) { filter.SetCoordinateClass(ODM::CoordClassMaskT(mask)); }},
                      .choices = {{TXT::CTRL, ODM::CCF_Control},
                                  {TXT::ADJ, ODM::CCF_Adjusted},
                                  {TXT::REF, ODM::CCF_StationReference},
                                  {TXT::AVGE, ODM::CCF_Average},
                                  {TXT::MEAS, ODM::CCF_Measured},
                                  {TXT::NAV, ODM::CCF_Navigated},
                                  {TXT::EST, ODM::CCF_Estimated},
                                  {TXT::NONE, ODM::CCF_None}}});
        AddDependent(F::PF_Instrument, {.id = 16,
                                        .kind = L::IC_ComboBox,
                                        .label = TXT::Instrument,
                                        .value = {[&filter] { return filter.GetInstrClass(); },
                                                  [&filter](short kind) { filter.SetInstrClass(kind); }},
                                        .choices = {{TXT::WMX, 1}, {TXT::GPS, 3}}});
        AddDependent(F::PF_CoordinateType, {.id = 17,
                                            .kind = L::IC_ComboBox,
                                            .label = TXT::CoordType,
                                            .value = {[&filter] { return filter.GetCoordinateType(); },
                                                      [&filter](short type) { filter.SetCoordinateType(type); }},
                                            .choices = {{TXT::LocalGrid, F::CT_Local}, {TXT::WGS1984, F::CT_WGS84}}});
        AddDependent(F::PF_Radius, {.id = 18,
                                    .kind = L::IC_Distance,
                                    .label = TXT::Radius,
                                    .value = {[&filter] { return filter.GetRadius(); },
                                              [&filter](double metres) { filter.SetRadius(metres); }},
                                    .min = 0,
                                    .max = 1000000});
        AddFeature<LineListIteratorC, &F::GetIndivLine, &F::SetIndivLine>(F::PF_IndividualLine, 19, TXT::Line, job);
        AddFeature<AreaListIteratorC, &F::GetIndivArea, &F::SetIndivArea>(F::PF_IndividualArea, 20, TXT::Area, job);
    }

    void OnKindChanged() { ShowDependentLines(); }

    void ShowDependentLines()
    {
        const auto kind = GUI::GetLine(*this, ID_Kind)->GetSelectedId();
        BeginDraw();
        for (const auto& [filter, id] : m_vecDependent)
            GUI::GetLine(*this, id)->SetInvisible(filter != kind);
        EndDraw();
    }

    F& m_oFilter;
    std::vector<DependentLineT> m_vecDependent;
    OBS::ObserverC m_oKindObserver;
};
} // namespace

DMFilterControllerC::DMFilterControllerC(long, long, ODM::DbDatabaseC* job, DMPointFilterSettingC* filter)
{
    SetTitleTok(TXT::SortAndFilter);
    SetFunctionKey(F1, {TXT::CONT});
    AddPage(std::make_unique<FilterDialogC>(job, *filter), 0, TXT::Points);
}

void DMFilterControllerC::OnF1Pressed()
{
    if (!GetTabbedDialog()->TakeInput())
        return;
    const auto* const page = dynamic_cast<const FilterDialogC*>(GetTabbedDialog()->GetDialogAtTabIndex(0));
    if (page && page->IsOfRadius() && !GetStationPlace())
        GUI::DesktopC::MessageShow(TXT::NoStationIsSet, 0, GUI::MessageDialogC::MT_Warning, false);
    else
        Close(EC_KEY_CONT);
}
} // namespace ABL
