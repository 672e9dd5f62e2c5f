#include "Applications/WMX/Traverse/TravPage.h"

#include "Appframe/Shell/ComboLineFactory.h"
#include "Applications/WMX/Traverse/TraverseModel.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"

namespace TRA {
namespace {
enum LineIdT : long { ID_Station = 5, ID_InstrumentHeight = 6, ID_Sets = 9 };

template <class LinesT>
void SetVisible(const LinesT& lines, bool isVisible)
{
    for (auto* const line : lines)
        line->SetInvisible(!isVisible);
}
} // namespace

TravPageDialogC::TravPageDialogC(TraverseModelC& model, const std::unique_ptr<NewStationC>& newStation)
    : StandardDialogC(APPLICATION), m_oModel(model), m_poNewStation(newStation)
{
    AddStationLines();
    ABL::AddNumberedLine(*this, LIN::PointId, &model);
    m_poReflectorHeight = ABL::AddNumberedLine(*this, LIN::ReflectorHeight, &model);
    m_vecForesightLines = {
        InsertEmptyLine(),
        AddLine(*this, {.id = ID_Sets, .kind = L::IC_Integer, .label = T::NumberOfSets, .min = 1, .max = MAX_SETS})};
    InsertEmptyLine();
    for (const auto line : {LIN::HzAngle, LIN::VAngle, LIN::HorizDistance})
        m_vecMeasuredLines.push_back(ABL::AddNumberedLine(*this, line, &model));
    AddDifferenceLines();
    for (const long id : {ID_Station, ID_InstrumentHeight, ID_Sets})
        m_oLineObserver.Attach(GetLine(*this, id)->GetSubject());
    m_oMeasObserver.Attach(model.GetMeasSubject());
}

void TravPageDialogC::AddStationLines()
{
    m_vecBacksightLines = {
        AddLine(*this, {.id = ID_Station, .kind = L::IC_ComboBox, .label = TXT::StationID}),
        AddLine(
            *this,
            {.id = ID_InstrumentHeight, .kind = L::IC_Distance, .label = TXT::InstrumentHt, .min = -100, .max = 100})};
}

// Known minus measured
void TravPageDialogC::AddDifferenceLines()
{
    const auto add = [this](int label, L::InputControlT kind, bool needsDistance, auto value) {
        m_vecDifferenceLines.push_back(AddNumber(*this, label, kind, [=, this]() -> double {
            if (!m_poNewStation || (needsDistance && !m_oModel.GetMeas().IsHorizontalDistValid()))
                return NAN;
            return value(m_poNewStation->GetStation(),
                         m_poNewStation->Correct(m_oModel.GetMeas(), m_oModel.GetSetup().GetInstrumentHeight()));
        }));
    };
    add(TXT::CalcAzimuth, L::IC_Bearing, false, [](const auto& known, const auto&) { return known.azimuth; });
    add(TXT::DeltaHorizDist, L::IC_Distance, true,
        [](const auto& known, const auto& meas) { return known.distance - meas.GetHorizontalDistance(); });
    add(TXT::DeltaHeight, L::IC_Distance, true,
        [](const auto& known, const auto& meas) { return known.heightDiff.value_or(NAN) - meas.GetHeightDiff(); });
}

void TravPageDialogC::RefreshControls()
{
    const auto& series = m_oModel.m_oSeries;
    const auto shot = series.GetNext();
    if (!shot)
        return;
    const bool isBacksight = shot->target == 0;
    const bool showsDifferences =
        m_poNewStation && m_oModel.GetConfigModel().m_eBacksightLayout == BacksightLayoutT::Differences;
    SetHelpTok(m_poNewStation ? T::FirstBacksightHelp : isBacksight ? T::BacksightHelp : T::ForesightHelp);
    SetVisible(m_vecBacksightLines, isBacksight);
    SetVisible(m_vecForesightLines, !isBacksight);
    SetVisible(m_vecMeasuredLines, !showsDifferences);
    SetVisible(m_vecDifferenceLines, showsDifferences);
    ShowStation();

    // The first measurement of a target fixes both: the statistics correct the height for all sets.
    auto& sets = *GetLine(*this, ID_Sets);
    sets.SetValueStd(series.IsNewTargetNext() ? m_oModel.m_sNumberOfSets : series.GetSetNb(shot->target));
    for (auto* const line : {&sets, m_poReflectorHeight})
        line->SetCtrlState(series.IsNewTargetNext() ? L::CS_ReadWrite : L::CS_FocusUnable);

    // A line that goes gives the focus away.
    for (const bool isGone : {!series.IsNewTargetNext(), false})
        m_poReflectorHeight->SetInvisible(isGone);
    StandardDialogC::RefreshControls();
}

void TravPageDialogC::ShowStation()
{
    auto &station = *GetLine(*this, ID_Station), &height = *GetLine(*this, ID_InstrumentHeight);
    auto& ids = *station.GetComboBoxInputCtrl();
    WPI::InstrumentSetupC setup;
    setup.Get();
    ids.SetEmpty();
    if (!m_poNewStation)
        ids.AddItemStr(setup.GetStationId());
    for (const auto& choice :
         m_poNewStation ? std::span(m_poNewStation->GetChoices()) : std::span<NewStationC::ChoiceT>())
        ids.AddItemStr(choice.id);
    ids.SetSelectedId(m_poNewStation ? static_cast<long>(m_poNewStation->GetChosen()) : 0);
    station.SetCtrlState(ids.GetItemCount() > 1 ? L::CS_ReadWrite : L::CS_FocusUnable);
    height.SetValueStd(m_poNewStation ? m_poNewStation->m_fInstrumentHeight : setup.GetInstrumentHeight());
    height.SetCtrlState(m_poNewStation ? L::CS_ReadWrite : L::CS_FocusUnable);
}

void TravPageDialogC::ShowDifferences()
{
    for (auto* const line : m_vecDifferenceLines)
        line->Load();
}

// What is entered counts at once, also for a measurement from another page. An emptied line keeps its value.
void TravPageDialogC::OnLineChanged(unsigned short event, unsigned long)
{
    if (event != GUI::NC_ON_EDIT_END && event != GUI::NC_ON_SELECTION_CHANGED)
        return;
    auto &sets = *GetLine(*this, ID_Sets), &height = *GetLine(*this, ID_InstrumentHeight);
    if (m_oModel.m_oSeries.IsNewTargetNext()) {
        if (!sets.IsEmpty())
            GUI::TakeFromLine(sets, m_oModel.m_sNumberOfSets);
        sets.SetValueStd(m_oModel.m_sNumberOfSets);
    }
    if (!m_poNewStation)
        return;
    const auto chosen = static_cast<std::size_t>(GetLine(*this, ID_Station)->GetSelectedId());
    if (chosen != m_poNewStation->GetChosen())
        m_poNewStation->Choose(chosen);
    else if (!height.IsEmpty())
        GUI::TakeFromLine(height, m_poNewStation->m_fInstrumentHeight);
    height.SetValueStd(m_poNewStation->m_fInstrumentHeight);
    ShowDifferences();
}
} // namespace TRA
