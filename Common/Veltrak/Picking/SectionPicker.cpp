#include "Common/Veltrak/Picking/SectionPicker.h"

#include "Common/Veltrak/Plot/PlotDrawCtrl.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Screenkit/Drawing/Theme.h"

namespace VK {
namespace {
using K = GUI::FunctionKeyI;
using S = SelectionTypeT;
constexpr long ID_Plot = 90;
constexpr double ZOOM_STEP = 1.5;

class TappedPlotC : public PlotDrawCtrlC {
public:
    explicit TappedPlotC(std::function<void(double offset, double height)> onTapped) : m_fnOnTapped(std::move(onTapped))
    {
        ShowSectionOnly();
        SetFrame(false);
    }

private:
    bool CanTakeFocus() const override { return false; }

    bool OnTouch(bool inside, bool penDown, const GUI::PointT& at) override
    {
        if (inside && penDown)
            m_fnOnTapped(GetWorldX(at.x), GetWorldY(at.y));
        return !(inside && penDown);
    }

    const std::function<void(double, double)> m_fnOnTapped;
};

double GetDistance(const RCL::SectionC::NodeT& node, double offset, double height)
{
    return std::hypot(node->GetOffset().GetDbl() - offset, node->GetHeight().GetDbl() - height);
}
} // namespace

SectionPickerC::SectionPickerC(GUI::StandardDialogC& dialog, SectionPtrT section, SelectionTypeT kind,
                               std::function<void()> onPicked)
    : m_oDialog(dialog), m_poSection(std::move(section)), m_eKind(kind), m_fnOnPicked(std::move(onPicked))
{}

void SectionPickerC::AddPlot(GUI::RectT area, int linesAbove, bool canPick)
{
    auto plot = std::make_unique<TappedPlotC>([this, canPick](double offset, double height) {
        if (canPick && SelectNear(offset, height))
            OnPicked();
    });
    area.top += static_cast<short>(linesAbove * GUI::Theme::LINE_HEIGHT + 2);
    plot->SetId(ID_Plot);
    plot->SetSize(area);
    plot->SetCrossSection(m_poSection);
    m_poPlot = m_oDialog.AddCtrl(std::move(plot));
    if (!canPick)
        return;
    m_oDialog.SetFunctionKey(K::F2, T::PickPrevKey, [this] { Step(-1); });
    m_oDialog.SetFunctionKey(K::F3, T::PickNextKey, [this] { Step(1); });
    AddZoomKeys();
}

void SectionPickerC::AddZoomKeys()
{
    m_oDialog.SetFunctionKey(K::F4, T::PickZoomInKey, [this] { Zoom(ZOOM_STEP); });
    m_oDialog.SetFunctionKey(K::F5, T::PickZoomOutKey, [this] { Zoom(1 / ZOOM_STEP); });
    m_oDialog.SetFunctionKey(K::SHF3, T::FitKey, [this] { Fit(); });
}

bool SectionPickerC::Select(const PickedLinesT& lines)
{
    switch (m_eKind) {
    case S::Node:
        return !HasStringlineCutFailed(m_poSection->FindNode(lines.middle), false) &&
               m_poSection->SelectNode(lines.middle);
    case S::Edge:
        return m_poSection->SelectEdge(lines.left, lines.right);
    case S::Crown:
        return m_poSection->SelectCrown(lines.left, lines.middle, lines.right);
    default:
        return m_poSection->SelectLayer();
    }
}

bool SectionPickerC::SelectInnermost()
{
    PickedLinesT best;
    double least = std::numeric_limits<double>::infinity();
    const auto offer = [&](const RCL::DoubleC& offset, const PickedLinesT& lines) {
        if (std::abs(offset.GetDbl()) < least - 1e-6) {
            least = std::abs(offset.GetDbl());
            best = lines;
        }
    };
    for (const auto& node : m_poSection->GetNodes()) {
        if (m_eKind == S::Node && !HasStringlineCutFailed(node, false))
            offer(node->GetOffset(), {.middle = node->GetUniqueId()});
    }
    const auto edges = m_poSection->GetEdges();
    for (std::size_t i = 0; i < edges.size(); ++i) {
        const auto from = edges[i]->GetFromNode(), to = edges[i]->GetToNode();
        if (m_eKind == S::Edge)
            offer((from->GetOffset() + to->GetOffset()) / 2, {from->GetUniqueId(), 0, to->GetUniqueId()});
        else if (m_eKind == S::Crown && i > 0)
            offer(from->GetOffset(),
                  {edges[i - 1]->GetFromNode()->GetUniqueId(), from->GetUniqueId(), to->GetUniqueId()});
    }
    return Select(best);
}

PickedLinesT SectionPickerC::GetLines() const
{
    if (const auto node = m_poSection->GetSelectedNode())
        return {.middle = node->GetUniqueId()};
    const auto edges = m_poSection->GetSelectedEdges();
    if (edges.empty() || m_eKind == S::Layer)
        return {};
    return {edges.front()->GetFromNode()->GetUniqueId(), edges.size() > 1 ? edges[0]->GetToNode()->GetUniqueId() : 0,
            edges.back()->GetToNode()->GetUniqueId()};
}

StringC SectionPickerC::GetName(unsigned long lineId) const
{
    const auto node = m_poSection->FindNode(lineId);
    return node ? node->GetName() : StringC();
}

bool SectionPickerC::CanStep(int step) const
{
    const unsigned next = m_poSection->GetSelectedIndex() + step;
    if (step > 0 ? m_poSection->IsAtEnd() : m_poSection->IsAtBegin())
        return false;
    return next != m_oSkipped || next + step < m_poSection->GetEdgeCount();
}

void SectionPickerC::Step(int step)
{
    if (!CanStep(step))
        return;
    do
        step > 0 ? m_poSection->SelectNext() : m_poSection->SelectPrev();
    while (m_poSection->GetSelectedIndex() == m_oSkipped);
    OnPicked();
}

bool SectionPickerC::SelectCrownAt(unsigned firstEdge)
{
    const auto edges = m_poSection->GetEdges();
    return firstEdge < edges.size() && firstEdge + 1 < edges.size() &&
           Select({edges[firstEdge]->GetFromNode()->GetUniqueId(), edges[firstEdge]->GetToNode()->GetUniqueId(),
                   edges[firstEdge + 1]->GetToNode()->GetUniqueId()});
}

bool SectionPickerC::SelectNear(double offset, double height)
{
    unsigned index = 0;
    if (m_eKind == S::Node) {
        RCL::SectionC::NodeT node;
        return m_poSection->GetClosestNode(offset, height, RCL::BASE_PROJ_VT, node, index) &&
               IsInCorridor(node->GetOffset(), GetHzWorkingCorridor()) && Select({.middle = node->GetUniqueId()});
    }
    RCL::SectionC::EdgeT edge;
    if (!m_poSection->GetClosestEdge(offset, height, RCL::BASE_PROJ_VT, edge, index))
        return false;
    if (m_eKind == S::Edge)
        return Select({edge->GetFromNode()->GetUniqueId(), 0, edge->GetToNode()->GetUniqueId()});

    // The nearer end is the crown, unless the surface ends there.
    const bool isFromNearer =
        GetDistance(edge->GetFromNode(), offset, height) < GetDistance(edge->GetToNode(), offset, height);
    return isFromNearer ? SelectCrownAt(index - 1) || SelectCrownAt(index)
                        : SelectCrownAt(index) || SelectCrownAt(index - 1);
}

void SectionPickerC::OnPicked()
{
    CenterOnSelection();
    Show();
    m_fnOnPicked();
}

void SectionPickerC::CenterOnSelection()
{
    const PickedLinesT lines = GetLines();
    const auto from = m_poSection->FindNode(lines.middle ? lines.middle : lines.left);
    const auto to = m_poSection->FindNode(lines.middle ? lines.middle : lines.right);
    if (from && to)
        m_poPlot->Center((from->GetOffset() + to->GetOffset()) / 2, (from->GetHeight() + to->GetHeight()) / 2);
}

void SectionPickerC::Zoom(double factor)
{
    CenterOnSelection();
    m_poPlot->Zoom(factor);
    Show();
}

void SectionPickerC::Fit()
{
    m_poPlot->Fit();
    Show();
}

void SectionPickerC::Show()
{
    m_poPlot->Draw();
    m_oDialog.EnableFunctionKey(K::F2, CanStep(-1));
    m_oDialog.EnableFunctionKey(K::F3, CanStep(1));
}

SelectionTypeT GetSelectionKind()
{
    switch (GetObjectKind(Configs().GetActiveSetoutType())) {
    case ObjectKindT::Slope:
    case ObjectKindT::XSlope:
        return S::Edge;
    case ObjectKindT::Crown:
        return S::Crown;
    case ObjectKindT::Layer:
    case ObjectKindT::None:
        return S::Layer;
    default:
        return S::Node;
    }
}

void GiveLinesToTask(const PickedLinesT& lines, const CrossSectionC& section)
{
    ObjectWizardModelC& task = *Configs().GetActiveObjectWizardModel();
    const auto id = [&task](LineT role) { return task.GetSelectedLineId(role); };
    if (lines == PickedLinesT{id(LineT::Left), id(LineT::Middle), id(LineT::Right)})
        return;
    task.SetSelectedLine(lines.left, LineT::Left);
    task.SetSelectedLine(lines.middle, LineT::Middle);
    task.SetSelectedLine(lines.right, LineT::Right);
    task.ProposeHinge(section);
}

SectionPtrT CopySection(const CrossSectionC& section)
{
    using Symbol = CrossSectionNodeC::SymbolT;
    const auto copy = GMP::MakeRef<CrossSectionC>();
    for (const auto& node : section.GetNodes()) {
        const Symbol symbol = HasStringlineCutFailed(node, true) ? Symbol::Hidden : Symbol::Normal;
        copy->AddNode(GMP::MakeRef<CrossSectionNodeC>(symbol, static_cast<const RCL::SectionNodeC&>(*node)));
    }
    copy->CreateEdges();
    return copy;
}
} // namespace VK
