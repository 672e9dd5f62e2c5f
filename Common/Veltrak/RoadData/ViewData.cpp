#include "Common/Veltrak/RoadData/ViewData.h"

#include "Common/Veltrak/Plot/PlotDrawCtrl.h"
#include "Common/Veltrak/RoadData/PlaceLines.h"
#include "Common/Veltrak/RoadData/ViewSegment.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Drawing/Theme.h"
#include "Screenkit/TableDialog.h"

namespace VK {
namespace {
using NodeT = ViewDataModelC::NodeT;

// Each page has a line of its own that is selected.
struct LinePageI {
    virtual ~LinePageI() = default;
    virtual unsigned long GetLineId() const = 0;
};

// A page whose first line chooses among the lines of the section
class LineChoiceDialogC : public GUI::StandardDialogC, public LinePageI {
public:
    unsigned long GetLineId() const override { return std::max(m_poChoice->GetSelectedId(), 0L); }

protected:
    LineChoiceDialogC(const ViewDataModelC& model, bool needsHeight, unsigned short helpTok)
        : StandardDialogC(APPL_Road),
          m_oModel(model),
          m_poChoice(AddLine(*this, {.id = 1, .kind = L::IC_ComboBox, .label = T::Line})),
          m_bNeedsHeight(needsHeight)
    {
        SetHelpTok(helpTok);
        m_oObserver.Attach(m_poChoice->GetSubject());
    }

    void RefreshControls() override
    {
        const auto lines = m_oModel.GetLines(m_bNeedsHeight);
        const unsigned long selected = m_oModel.ChooseLine(lines, GetLineId());
        auto& choice = *m_poChoice->GetComboBoxInputCtrl();
        choice.SetEmpty();
        for (const NodeT& line : lines)
            choice.AddItemStr(line->GetName(), static_cast<long>(line->GetUniqueId()));
        choice.SetSelectedId(static_cast<long>(selected));
        m_poChoice->SetCtrlState(lines.empty() ? L::CS_FocusUnable : L::CS_ReadWrite);
        ShowLine();
    }

    virtual void ShowLine() = 0;

    const ViewDataModelC& m_oModel;
    L* const m_poChoice;

private:
    const bool m_bNeedsHeight;
    OBS::ObserverC m_oObserver{[this](unsigned short, unsigned long) { ShowLine(); }, OBS::UM_IMMEDIATE};
};

class ViewDataLineInfoDialogC : public LineChoiceDialogC {
public:
    explicit ViewDataLineInfoDialogC(const ViewDataModelC& model) : LineChoiceDialogC(model, false, T::LineInfoHelp)
    {
        SetFunctionKey(F5, T::AlignmentKey, [this] {
            m_bPlan = !m_bPlan;
            ShowLine();
        });
    }

private:
    void ShowLine() override
    {
        const RCL::AlignmentT alignment = m_bPlan ? RCL::ALIGNMENT_HZ : RCL::ALIGNMENT_VT;
        const NodeT line = m_oModel.GetCrossSection()->FindNode(GetLineId());
        PlaceT place;
        RCL::DoubleC away;
        if (!HasStringlineCutFailed(line, !m_bPlan)) {
            place = {{}, line->GetDirection(alignment), line->GetRadius(alignment), line->GetSegmentType(alignment)};
            away = m_bPlan ? GridDistToGroundDist(m_oModel.GetOffset(line)) : m_oModel.GetHeightDifference(line);
        }
        if (line)
            place.point = {line->GetBasePt().GetX(), line->GetBasePt().GetY(), m_oModel.GetHeight(line).GetDbl()};
        m_oPlace.Show(place, alignment);
        m_poAway->GetTextCtrl()->SetTextTok(m_bPlan ? T::LineOffset : T::LineHeightDiff, APPL_Road);
        m_poAway->SetValueStd(away.GetDbl());
    }

    bool m_bPlan = true;
    PlaceLinesC m_oPlace{*this};
    L* const m_poAway = AddDisplayLine(*this, L::IC_Distance, T::LineOffset);
};

// A row has the line's id.
class ViewDataLinesDialogC : public GUI::TableDialogC, public LinePageI {
public:
    explicit ViewDataLinesDialogC(const ViewDataModelC& model) : TableDialogC(APPL_Road), m_oModel(model)
    {
        constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
        SetHelpTok(T::LinesHelp);
        auto* const table = AddTable(std::make_unique<GUI::ListMultiColCtrlC>());
        table->DisableSearch();
        table->SetCols({T::Line, T::OffsetColumn, T::HeightDiffColumn, T::HeightColumn},
                       {{{CO_Name, 114}, {CO_Offset, 96, RIGHT}, {CO_HeightDiff, 96, RIGHT}},
                        {{CO_Name, 114}, {CO_Offset, 96, RIGHT}, {CO_Height, 96, RIGHT}}});
    }

    unsigned long GetLineId() const override { return std::max(GetTable()->GetSelectedId(), 0L); }

private:
    enum ColumnT : short { CO_Name, CO_Offset, CO_HeightDiff, CO_Height };

    void RefreshTable() override
    {
        const auto lines = m_oModel.GetLines(false);
        const unsigned long selected = m_oModel.ChooseLine(lines, GetLineId());
        auto& table = *GetTable();
        table.RemoveAllItems();
        for (const NodeT& line : lines) {
            const long row = static_cast<long>(line->GetUniqueId());
            table.AddRow(row);
            table.SetCellStr(CO_Name, row, line->GetName());
            table.SetCellStr(CO_Offset, row, DistanceToCell(GridDistToGroundDist(m_oModel.GetOffset(line))));
            table.SetCellStr(CO_HeightDiff, row, DistanceToCell(m_oModel.GetHeightDifference(line)));
            table.SetCellStr(CO_Height, row, DistanceToCell(m_oModel.GetHeight(line)));
        }
        table.SetSelectedId(static_cast<long>(selected));
    }

    const ViewDataModelC& m_oModel;
};

// A tap picks the nearest line.
class PickingPlotC : public PlotDrawCtrlC {
public:
    explicit PickingPlotC(std::function<void(unsigned long id)> pick) : m_fnPick(std::move(pick))
    {
        ShowSectionOnly();
        SetFrame(false);
    }

private:
    bool CanTakeFocus() const override { return false; }

    bool OnTouch(bool inside, bool penDown, const GUI::PointT& at) override
    {
        NodeT node;
        unsigned index = 0;
        if (!inside || !penDown ||
            !GetCrossSection()->GetClosestNode(GetWorldX(at.x), GetWorldY(at.y), RCL::BASE_PROJ_VT, node, index))
            return true;
        m_fnPick(node->GetUniqueId());
        return false;
    }

    const std::function<void(unsigned long)> m_fnPick;
};

class ViewDataPlotDialogC : public LineChoiceDialogC {
public:
    explicit ViewDataPlotDialogC(const ViewDataModelC& model) : LineChoiceDialogC(model, true, T::SectionHelp) {}

private:
    void OnInitDialog() override
    {
        auto plot = std::make_unique<PickingPlotC>([this](unsigned long id) {
            m_poChoice->SetSelectedId(static_cast<long>(id));
            ShowLine();
        });
        GUI::RectT area = GetContentRect();
        area.top += GUI::Theme::LINE_HEIGHT + 2;
        plot->SetId(2);
        plot->SetSize(area);
        plot->SetCrossSection(m_oModel.GetCrossSection());
        m_poPlot = AddCtrl(std::move(plot));
    }

    void RefreshControls() override
    {
        m_poPlot->Fit();
        LineChoiceDialogC::RefreshControls();
    }

    void ShowLine() override
    {
        m_oModel.GetCrossSection()->SelectNode(GetLineId());
        m_poPlot->Draw();
    }

    PickingPlotC* m_poPlot = nullptr;
};
} // namespace

ViewDataControllerC::ViewDataControllerC(const RoadLayerPtrT& layer, const RCL::ChainageC& chainage,
                                         const RCL::DoubleC& step, bool hasLinesPage)
    : m_oModel(layer, chainage), m_poPages(AddDialog(0, std::make_unique<RoadTabbedDialogC>(CTL_ViewData), true))
{
    SetTxtApplicationId(APPL_Road);
    m_poPages->AddPage(std::make_unique<ViewDataLineInfoDialogC>(m_oModel), T::LineInfoTab);
    if (hasLinesPage)
        m_poPages->AddPage(std::make_unique<ViewDataLinesDialogC>(m_oModel), T::LinesTab);
    m_poPages->AddPage(std::make_unique<ViewDataPlotDialogC>(m_oModel), T::PlotTab);
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    SetFunctionKey(F2, T::NextChainageKey, [this, step] { Step(step); });
    SetFunctionKey(F3, T::PrevChainageKey, [this, step] { Step(-step); });
    SetFunctionKey(F4, T::ElementKey, [this] { ShowElements(); });
    SetFunctionKey(SHF5, T::RecutKey, [this] {
        m_oModel.Recut();
        Show();
    });
    Show();
}

void ViewDataControllerC::Step(const RCL::DoubleC& distance)
{
    if (m_oModel.Step(distance))
        Show();
}

void ViewDataControllerC::Show()
{
    const auto line = m_oModel.GetLayer().GetChainageStringline();
    SetTitleStr(Text(T::ViewTitle) + ChainageToString(*line, GetChainage().GetChainage(), false));
    m_poPages->RefreshControls();
}

void ViewDataControllerC::ShowElements()
{
    const auto& page = dynamic_cast<LinePageI&>(*m_poPages->GetDialogAtTabIndex(m_poPages->GetActivePage()));
    GUI::Open(*this, CTL_ViewSegment,
              CreateViewSegDataController(m_oModel.GetLayer(), m_oModel.GetCrossSection()->FindNode(page.GetLineId())));
}

void ViewDataControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    if (code == EC_KEY_QUIT)
        Close(code);
}
} // namespace VK
