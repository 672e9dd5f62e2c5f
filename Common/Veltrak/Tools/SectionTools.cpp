// The extras that pick in the cross section at the measured point: another stringline, the layer's slopes, and the
// element whose shifted line a slope is to meet
#include "Appframe/Shell/ControllerFactory.h"
#include "Common/Veltrak/Measuring/ExtrasMenu.h"
#include "Common/Veltrak/Picking/SectionPicker.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/WizardStep.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Drawing/Theme.h"

namespace VK {
namespace {
using S = SelectionTypeT;

// The names of the picked node or edge above the plot
class PickDialogC : public GUI::StandardDialogC {
public:
    PickDialogC(long panelId, const SectionPtrT& section, S kind)
        : m_oPicker(*this, section, kind, [this] { ShowNames(); })
    {
        SetPanel(*this, panelId);
        m_poFirst = AddDisplayLine(*this, L::IC_String, kind == S::Node ? T::PickedLine : T::LeftLine);
        m_poSecond = kind == S::Node ? nullptr : AddDisplayLine(*this, L::IC_String, T::RightLine);
    }

    SectionPickerC m_oPicker;

private:
    void OnInitDialog() override { m_oPicker.AddPlot(GetContentRect(), m_poSecond ? 2 : 1); }

    void RefreshControls() override
    {
        m_oPicker.Show();
        ShowNames();
    }

    void ShowNames()
    {
        const PickedLinesT lines = m_oPicker.GetLines();
        m_poFirst->SetString(m_oPicker.GetName(m_poSecond ? lines.left : lines.middle));
        if (m_poSecond)
            m_poSecond->SetString(m_oPicker.GetName(lines.right));
    }

    L *m_poFirst, *m_poSecond;
};

class ChangeStringlineControllerC : public GUI::ControllerC {
public:
    ChangeStringlineControllerC()
    {
        const auto section = CopySection(*GetValues().GetSection());
        auto& picker =
            AddDialog(PANEL_MapSelect, std::make_unique<PickDialogC>(PANEL_MapSelect, section, S::Node), true)
                ->m_oPicker;
        if (!picker.Select({.middle = GetTask().GetSelectedLineId(LineT::Middle)}))
            picker.SelectInnermost();
        SetFunctionKey(F1, TXT::CONT, [this, &picker] { Accept(picker.GetLines().middle); });
    }

private:
    void Accept(unsigned long lineId)
    {
        SetoutMethodI& method = *Configs().GetActiveSetoutMethod();
        if (lineId != 0)
            GetTask().SetSelectedLine(lineId, LineT::Middle);
        method.ApplyDefChainage(true);
        method.Recalculate();
        Close(EC_KEY_CONT);
    }
};

// The element that the layer information was last left on
struct LayerInfoModelC : GUI::ModelC {
    PickedLinesT remembered;
};

class AdditionalLayerInfoDialogC : public GUI::StandardDialogC {
public:
    AdditionalLayerInfoDialogC()
    {
        SetPanel(*this, PANEL_LayerInfo);
        SetFunctionKey(F6, TXT::RESET, [this] {
            SelectRemembered();
            m_oPicker.CenterOnSelection();
            RefreshControls();
        });
    }

private:
    enum ColumnT : short { CO_Name, CO_Offset, CO_Height };
    enum RowT : long { ROW_Slope = 1, ROW_From, ROW_To };

    void OnInitDialog() override
    {
        constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT, LINES = 4;
        auto table = std::make_unique<GUI::ListMultiColCtrlC>();
        table->SetCols({T::ShiftedElement, T::LayerOffsetColumn, T::LayerHeightColumn},
                       {{{CO_Name, 114}, {CO_Offset, 96, RIGHT}, {CO_Height, 96, RIGHT}}});
        for (const long row : {ROW_Slope, ROW_From, ROW_To})
            table->AddRow(row);
        GUI::RectT area = GetContentRect();
        area.bottom = area.top + LINES * GUI::Theme::LINE_HEIGHT + 1;
        table->SetSize(area);
        table->SetCtrlState(L::CS_FocusUnable);
        m_poTable = AddCtrl(std::move(table));
        m_oPicker.AddPlot(GetContentRect(), LINES);
        SelectRemembered();
    }

    void SelectRemembered()
    {
        const auto edges = m_poSection->GetEdges();
        if (m_oPicker.Select(m_oRemembered) || edges.empty())
            return;
        const auto leftmost = *std::ranges::min_element(edges, {}, [](const auto& edge) {
            return (edge->GetFromNode()->GetOffset() + edge->GetToNode()->GetOffset()).GetDbl();
        });
        m_oRemembered = {leftmost->GetFromNode()->GetUniqueId(), 0, leftmost->GetToNode()->GetUniqueId()};
        m_oPicker.Select(m_oRemembered);
    }

    void RefreshControls() override
    {
        m_oPicker.Show();
        ShowValues();
    }

    // The way from the measured point to each line, and up to the element
    void ShowValues()
    {
        const auto edge = m_poSection->GetSelectedEdge();
        if (!edge)
            return;
        const RCL::DoubleC offset = GetValues().GetDouble(VAL::CentrelineOffset),
                           height = GetValues().GetDouble(VAL::MeasuredHeight);
        const auto from = edge->GetFromNode(), to = edge->GetToNode();
        for (const auto& [row, node] : {std::pair(ROW_From, from), {ROW_To, to}}) {
            m_poTable->SetCellStr(CO_Name, row, node->GetName());
            m_poTable->SetCellStr(CO_Offset, row, DistanceToCell(GridDistToGroundDist(node->GetOffset() - offset)));
            m_poTable->SetCellStr(CO_Height, row, DistanceToCell(node->GetHeight() - height));
        }
        const RCL::DoubleC width = to->GetOffset() - from->GetOffset();
        const RCL::DoubleC slope =
            std::abs(width.GetDbl()) > 1e-6 ? (to->GetHeight() - from->GetHeight()) / width : RCL::DoubleC();
        const StringC percent = slope.IsValid() ? UTL::Format(L"%.3f", 100 * slope.GetDbl()) : DistanceToCell({});
        m_poTable->SetCellStr(CO_Name, ROW_Slope, Text(T::SlopeMethod) + L" " + percent + L" %");
        m_poTable->SetCellStr(CO_Height, ROW_Slope,
                              DistanceToCell(from->GetHeight() + slope * (offset - from->GetOffset()) - height));
    }

    void OnDialogClosed(long code) override
    {
        if (code == GUI::ControllerC::EC_KEY_CONT)
            m_oRemembered = m_oPicker.GetLines();
    }

    PickedLinesT& m_oRemembered = ModelManagerC::Get<LayerInfoModelC>(MODEL_LayerInfo)->remembered;
    const SectionPtrT m_poSection = CopySection(*GetValues().GetSection());
    SectionPickerC m_oPicker{*this, m_poSection, S::Edge, [this] { ShowValues(); }};
    GUI::ListMultiColCtrlC* m_poTable = nullptr;
};

class AdditionalLayerInfoControllerC : public GUI::ControllerC {
public:
    AdditionalLayerInfoControllerC()
    {
        AddDialog(PANEL_LayerInfo, std::make_unique<AdditionalLayerInfoDialogC>(), true);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    }
};

// Which element is shifted, how and how far. The slider counts the edges without the slope that is set out.
class ReferenceShiftControllerC : public GUI::ControllerC {
public:
    ReferenceShiftControllerC()
    {
        SetTxtApplicationId(APPL_Road);
        FindElement();
        m_poDialog = AddDialog(PANEL_ReferenceShift, std::make_unique<GUI::StandardDialogC>(), true);
        SetPanel(*m_poDialog, PANEL_ReferenceShift);
        m_poSlider = AddLine(
            *m_poDialog, {.id = 1, .kind = L::IC_Slider, .label = T::ShiftedElement, .visible = GetLastPlace() > 0});
        m_poFrom = AddDisplayLine(*m_poDialog, L::IC_String, T::FromLine);
        m_poTo = AddDisplayLine(*m_poDialog, L::IC_String, T::ToLine);
        m_poDialog->InsertEmptyLineHalf();
        m_poDirection = AddLine(*m_poDialog, {.id = 4,
                                              .kind = L::IC_ComboBox,
                                              .label = T::ShiftDirection,
                                              .value = &m_bVertical,
                                              .choices = {{T::ShiftVertically, true}, {T::ShiftSquare, false}}});
        AddLine(*m_poDialog, {.id = 5, .kind = L::IC_Distance, .label = T::ShiftDistance, .value = &m_dShift});
        m_oSliderObserver.Attach(m_poSlider->GetSubject());
        SetFunctionKey(F1, TXT::CONT, [this] { Accept(); });
        SetFunctionKey(F2, T::ToolOffKey, [this] { SwitchOff(); });
        SetFunctionKey(F4, T::PickScopeKey, [this] { Pick(); });
        ShowElement();
    }

private:
    static bool LoadDirection()
    {
        bool isVertical = false;
        CPI::ConfigSetArchiveC archive(APPL_Road, KEY_ShiftDirection);
        if (IsArchiveVersionValid(archive))
            archive >> isVertical;
        return isVertical;
    }

    // The element that the shift in force has, else the neighbour of the slope at its hinge
    void FindElement()
    {
        const ObjectWizardModelC& task = GetTask();
        const SetoutModelC& values = GetValues();
        CrossSectionC& section = *m_poSection;
        if (section.SelectEdge(task.GetSelectedLineId(LineT::Left), task.GetSelectedLineId(LineT::Right)))
            m_oSlope = section.GetSelectedIndex();
        if (values.GetBool(VAL::ReferenceShiftUsed) &&
            section.SelectEdge(values.GetLong(VAL::ShiftedFromLine), values.GetLong(VAL::ShiftedToLine)))
        {
            m_dShift = values.GetDouble(VAL::ReferenceShift).GetDbl();
            m_bVertical = values.GetLong(VAL::ReferenceShiftMode) == SHIFT_VERTICALLY;
        } else if (!m_oSlope) {
            SelectEdge(0);
        } else if (!(task.GetData().define.refHingeLine == RefHingeLineT::Left && section.SelectPrev()) &&
                   !section.SelectNext())
        {
            section.DeselectAll();
        }
    }

    long GetLastPlace() const { return long(m_poSection->GetEdgeCount()) - (m_oSlope ? 2 : 1); }

    void SelectEdge(unsigned index)
    {
        if (RCL::SectionC::EdgeT edge; m_poSection->GetEdge(index, edge))
            m_poSection->SelectEdge(edge->GetFromNode()->GetUniqueId(), edge->GetToNode()->GetUniqueId());
    }

    void ShowElement()
    {
        const auto edge = m_poSection->GetSelectedEdge();
        const unsigned index = m_poSection->GetSelectedIndex();
        m_poSlider->GetSliderInputCtrl()->SetValues(index - (m_oSlope && *m_oSlope < index), 0, GetLastPlace());
        m_poFrom->SetString(edge ? edge->GetFromNode()->GetName() : StringC());
        m_poTo->SetString(edge ? edge->GetToNode()->GetName() : StringC());
        EnableFunctionKey(F1, bool(edge));
    }

    void OnSlider(unsigned short event, unsigned long)
    {
        if (event != GUI::NC_ON_SLIDER_MOVED)
            return;
        const auto place = static_cast<unsigned>(m_poSlider->GetSliderInputCtrl()->GetValue());
        SelectEdge(place + (m_oSlope && place >= *m_oSlope));
        ShowElement();
    }

    void Pick()
    {
        if (!m_poDialog->TakeInput())
            return;
        auto screen = std::make_unique<GUI::ControllerC>();
        auto dialog = std::make_unique<PickDialogC>(PANEL_ReferenceShiftPlot, m_poSection, S::Edge);
        dialog->m_oPicker.SkipEdge(m_oSlope);
        screen->AddDialog(PANEL_ReferenceShiftPlot, std::move(dialog), true);
        screen->SetFunctionKey(F1, TXT::CONT, [closing = screen.get()] { closing->Close(EC_KEY_CONT); });
        m_oBeforePick = m_poSection->GetSelectedEdge() ? std::optional(m_poSection->GetSelectedIndex()) : std::nullopt;
        GUI::Open(*this, PANEL_ReferenceShiftPlot, std::move(screen));
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        DestroyController(id);
        if (code == EC_KEY_QUIT)
            return void(Close(code));
        if (code != EC_KEY_CONT)
            m_oBeforePick ? SelectEdge(*m_oBeforePick) : m_poSection->DeselectAll();
        ShowElement();
    }

    void Accept()
    {
        if (!m_poDialog->TakeInput())
            return;
        const auto edge = m_poSection->GetSelectedEdge();
        SetoutModelC& values = GetValues();
        values.SetBool(VAL::ReferenceShiftUsed, true);
        values.SetDouble(VAL::ReferenceShift, m_dShift);
        values.SetLong(VAL::ShiftedFromLine, static_cast<long>(edge->GetFromNode()->GetUniqueId()));
        values.SetLong(VAL::ShiftedToLine, static_cast<long>(edge->GetToNode()->GetUniqueId()));
        values.SetLong(VAL::ReferenceShiftMode, m_bVertical ? SHIFT_VERTICALLY : 0);
        UpdateDesignPoint();
        Close(EC_KEY_CONT);
    }

    void SwitchOff()
    {
        const bool wasUsed = GetValues().GetBool(VAL::ReferenceShiftUsed);
        for (const long id : {VAL::ReferenceShiftUsed, VAL::ShiftedFromLine, VAL::ShiftedToLine, VAL::ReferenceShift})
            GetValues().InitValue(id);
        if (wasUsed)
            UpdateDesignPoint();
        Close(EC_KEY_CONT);
    }

    // That of a cross slope lies beside the shifted reference.
    static void UpdateDesignPoint()
    {
        SetoutMethodI& method = *Configs().GetActiveSetoutMethod();
        if (!Configs().IsCheckSetoutActive())
            method.ApplyDefChainage(false);
        method.Recalculate();
    }

    void OnControllerClosed(long) override
    {
        StoreChoice(APPL_Road, KEY_ShiftDirection, m_poDirection->GetSelectedId() != 0);
    }

    const SectionPtrT m_poSection = CopySection(*GetValues().GetSection());

    // Indexes of edges
    std::optional<unsigned> m_oSlope, m_oBeforePick;

    bool m_bVertical = LoadDirection();
    double m_dShift = 0;
    GUI::StandardDialogC* m_poDialog;
    L *m_poSlider, *m_poFrom, *m_poTo, *m_poDirection;
    OBS::ObserverC m_oSliderObserver{&ReferenceShiftControllerC::OnSlider, this, OBS::UM_IMMEDIATE};
};

ModelFactoryC<LayerInfoModelC, MODEL_LayerInfo> s_oLayerInfoModel;
ABL::ControllerFactoryC<ChangeStringlineControllerC, GetToolId(CMD::ChangeStringline)> s_oChangeStringline;
ABL::ControllerFactoryC<AdditionalLayerInfoControllerC, GetToolId(CMD::LayerInformation)> s_oLayerInfo;
ABL::ControllerFactoryC<ReferenceShiftControllerC, GetToolId(CMD::ShiftReference)> s_oReferenceShift;
} // namespace
} // namespace VK
