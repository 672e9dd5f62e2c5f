#include "Applications/Common/DxfExport/DxfConfig.h"

#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/Converters/RunController.h"
#include "Registry/Messages14051.h"
#include "Registry/Texts.h"
#include "Registry/Texts14051.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

namespace EXP {
namespace {
namespace T = TXT14051;
using L = GUI::ComboLineCtrlC;
using S = DxfStyleT;

// By kind
constexpr struct {
    unsigned short name, layer;
    int colour;
    unsigned short decimals;
} LABELS[] = {{T::PointId, T::PointIdLayer, ColourC::Red, 0},
              {T::Coordinates, T::CoordinatesLayer, ColourC::Green, 2},
              {T::Height, T::HeightLayer, ColourC::Cyan, 3},
              {T::Code, T::CodeLayer, ColourC::Blue, 0}};

constexpr GUI::ChoiceT COLOURS[] = {
    {T::Red, ColourC::Red},   {T::Yellow, ColourC::Yellow},   {T::Green, ColourC::Green},    {T::Cyan, ColourC::Cyan},
    {T::Blue, ColourC::Blue}, {T::Magenta, ColourC::Magenta}, {T::ByBlock, ColourC::ByBlock}};

// Null: the editor does not offer it
const GUI::ChoiceT* FindColour(unsigned long display)
{
    const auto* const found = std::ranges::find(COLOURS, ColourC::ToNumber(display), &GUI::ChoiceT::id);
    return found == std::end(COLOURS) || ColourC::ToDisplay(found->id) != display ? nullptr : found;
}

class ConfigEditLabelDlgC : public GUI::StandardDialogC {
public:
    ConfigEditLabelDlgC(S& style, int kind) : StandardDialogC(DXF_EXPORT), m_iKind(kind)
    {
        auto& label = style.m_aoLabels[kind];
        SetTitleTok(T::EditLabel);
        SetColonPosLong(126);
        AddLine(*this, {.id = ID_Name, .label = T::Label, .state = L::CS_FocusUnable})
            ->SetString(RSC::LoadTxt(DXF_EXPORT, LABELS[kind].name));
        InsertEmptyLine();
        m_poShow = AddLine(*this, GetBitLine(T::Show, style.m_ulLabelMask, 1 << kind));
        AddLine(*this, {.id = ID_Whose,
                        .kind = L::IC_ComboBox,
                        .label = T::LayerOfLabel,
                        .value = &label.usesPointLayer,
                        .choices = {{T::OwnLayer, false}, {T::AsPoint, true}}});
        AddLine(*this, {.id = ID_Layer, .label = T::LayerName, .value = &label.layer, .maxChars = 19});
        AddLine(*this, {.id = ID_Colour,
                        .kind = L::IC_ComboBox,
                        .label = T::Colour,
                        .value = {[&label] { return FindColour(label.colour) ? FindColour(label.colour)->id : 0; },
                                  [&label](long number) { label.colour = ColourC::ToDisplay(number); }},
                        .choices = {std::begin(COLOURS), std::end(COLOURS)}});
        AddLine(*this, {.id = ID_Decimals,
                        .kind = L::IC_ComboBox,
                        .label = T::Decimals,
                        .value = &label.decimals,
                        .choices = {{TXT::Decimals0, 0},
                                    {TXT::Decimals1, 1},
                                    {TXT::Decimals2, 2},
                                    {TXT::Decimals3, 3},
                                    {TXT::Decimals4, 4}}});
        m_oShowObserver.Attach(m_poShow->GetSubject());
        m_oWhoseObserver.Attach(Line(ID_Whose).GetSubject());
        SetFunctionKey(F1, TXT::CONT, [this] { TakeInput() && Close(EC_KEY_CONT); });
    }

private:
    enum LineIdT : long { ID_Name = 20, ID_Whose, ID_Layer, ID_Colour, ID_Decimals };
    L& Line(long id) const { return *GetLine(*this, id); }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        EnableLines();
    }

    void EnableLines()
    {
        const bool isShown = m_poShow->GetSelectedId() != 0;
        const auto enable = [&](long id, bool applies) {
            Line(id).SetCtrlState(isShown && applies ? L::CS_ReadWrite : L::CS_Disabled);
        };
        enable(ID_Whose, true);
        enable(ID_Layer, Line(ID_Whose).GetSelectedId() == 0);
        enable(ID_Colour, true);
        enable(ID_Decimals, S::HasDecimals(m_iKind));
    }

    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& failed) override
    {
        L& layer = Line(ID_Layer);
        if (layer.GetCtrlState() != L::CS_ReadWrite ||
            layer.GetString().find_first_of(FORBIDDEN_IN_LAYER) == StringC::npos)
            return StandardDialogC::ValidateInput(failed);
        ABL::ShowMessage(MSG14051::BadLayerName, FORBIDDEN_IN_LAYER);
        failed = &layer;
        return L::VR_Invalid;
    }

    const int m_iKind;
    L* m_poShow;
    OBS::ObserverC m_oShowObserver{&ConfigEditLabelDlgC::EnableLines, this};
    OBS::ObserverC m_oWhoseObserver{&ConfigEditLabelDlgC::EnableLines, this};
};

class ConfigLabelsTableDlgC : public GUI::TableDialogC {
public:
    explicit ConfigLabelsTableDlgC(const S& style) : TableDialogC(DXF_EXPORT), m_oStyle(style)
    {
        constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
        auto* const table = AddTable(std::make_unique<GUI::ListMultiColCtrlC>());
        table->SetCols({T::LabelColumn, T::ShowColumn, T::LayerColumn, T::ColourColumn, T::DecimalsColumn},
                       {{{CO_Name, 90}, {CO_Show, 45, RIGHT}, {CO_Layer, 135, RIGHT}},
                        {{CO_Name, 90}, {CO_Colour, 135, RIGHT}, {CO_Decimals, 45, RIGHT}}});
        table->DisableSearch();
        for (int kind = 0; kind < S::LK_Count; ++kind)
            table->AddRow(kind);
        SetFunctionKey(F5, TXT::MORE, [table] { table->ShowNextConfig(); });
        SetAcceptKey(F3);
    }

private:
    enum ColumnT : short { CO_Name, CO_Show, CO_Layer, CO_Colour, CO_Decimals };

    void RefreshTable() override
    {
        const StringC none = L"-----";
        auto& table = *GetTable();
        for (int kind = 0; kind < S::LK_Count; ++kind) {
            const auto& label = m_oStyle.m_aoLabels[kind];
            const auto* const colour = FindColour(label.colour);
            table.SetCellTok(CO_Name, kind, LABELS[kind].name);
            table.SetCellTok(CO_Show, kind, m_oStyle.m_ulLabelMask & 1 << kind ? TXT::Yes : TXT::No);
            table.SetCellStr(CO_Layer, kind, label.usesPointLayer ? RSC::LoadTxt(DXF_EXPORT, T::AsPoint) : label.layer);
            table.SetCellStr(CO_Colour, kind, colour ? RSC::LoadTxt(DXF_EXPORT, colour->tok) : none);
            table.SetCellStr(CO_Decimals, kind, S::HasDecimals(kind) ? std::to_wstring(label.decimals) : none);
        }
    }

    const S& m_oStyle;
};
} // namespace

DxfConfigModelC::DxfConfigModelC()
{
    constexpr unsigned long KEY = 15;
    Identify(*this, DXF_EXPORT, KEY);
}

void DxfConfigModelC::SetDefaults()
{
    static_cast<DxfSettingsT&>(*this) = {};
    for (int kind = 0; kind < LK_Count; ++kind) {
        const auto& [name, layer, colour, decimals] = LABELS[kind];
        m_aoLabels[kind] = {RSC::LoadTxt(DXF_EXPORT, layer), ColourC::ToDisplay(colour), decimals};
    }
}

void DxfConfigModelC::Fields(ABL::FieldsC& field)
{
    BaseFields(field, *this);
    field.As<short>(m_bHeights);
    field(m_bSymbols);
    field(m_dSize, {.min = 0, .max = 1000});
    field.As<short>(m_eLayers, {.min = 0, .max = 4});
    field.As<short>(m_bPolylines);
    field(m_ulLabelMask);
    for (auto& label : m_aoLabels) {
        field(label.layer);
        field.As<short>(label.usesPointLayer);
        field(label.colour);
        field(label.decimals, {.max = 4});
    }
}

DxfConfigControllerC::DxfConfigControllerC(DxfConfigModelC& config) : BaseConfigControllerC(config)
{
    auto& content = AddContentPage(T::ExportPage, config);
    AddLine(content, GetBitLine(T::Points, config.m_ulContent, config.Points));
    AddLine(content, GetBitLine(T::Lines, config.m_ulContent, config.Lines));
    AddLine(content, GetBitLine(T::Areas, config.m_ulContent, config.Areas));
    AddDrawingPage(config);
    auto* const labels = AddPage(std::make_unique<ConfigLabelsTableDlgC>(config), DXF_EXPORT, T::LabelsPage);
    labels->SetFunctionKey(F3, TXT::EDIT, [this, labels, &config] {
        auto editor = std::make_unique<GUI::ControllerC>();
        editor->AddDialog(0, std::make_unique<ConfigEditLabelDlgC>(config, labels->GetTable()->GetSelectedId()), true);
        Open(std::move(editor));
    });
    m_poLabels = labels;
}

void DxfConfigControllerC::AddDrawingPage(DxfConfigModelC& config)
{
    enum LineIdT : long { ID_Polylines = 1, ID_Symbols, ID_Size, ID_Heights, ID_Layers };
    const bool hasSymbols = !CCF::HasProperty(CCF::PROP_NO_GNSS);
    auto& page = AddLinesPage(T::DxfPage);
    page.SetColonPosLong(144);
    AddLine(page, {.id = ID_Polylines,
                   .kind = L::IC_ComboBox,
                   .label = T::LinesAs,
                   .value = &config.m_bPolylines,
                   .choices = {{T::LinesAndArcs, false}, {T::Polylines, true}}});
    AddLine(page, {.id = ID_Symbols,
                   .kind = L::IC_ComboBox,
                   .label = T::Symbols,
                   .value = &config.m_bSymbols,
                   .choices = {{TXT::No, false}, {TXT::Yes, true}},
                   .visible = hasSymbols});
    AddLine(page, {.id = ID_Size,
                   .kind = L::IC_Distance,
                   .label = T::SymbolSize,
                   .value = &config.m_dSize,
                   .min = 0,
                   .max = 1000,
                   .visible = hasSymbols});
    AddLine(page, {.id = ID_Heights,
                   .kind = L::IC_ComboBox,
                   .label = T::Dimension,
                   .value = &config.m_bHeights,
                   .choices = {{T::Plan, false}, {T::Space, true}}});
    AddLine(page, {.id = ID_Layers,
                   .kind = L::IC_ComboBox,
                   .label = T::Layers,
                   .value = &config.m_eLayers,
                   .choices = {{T::OneLayer, long(S::LayersT::One)},
                               {T::ByGroup, long(S::LayersT::ByGroup)},
                               {T::ByCode, long(S::LayersT::ByCode)},
                               {T::ByAttributes, long(S::LayersT::ByAttributes)},
                               {T::ByDescription, long(S::LayersT::ByDescription)}}});
}

void DxfConfigControllerC::OnActiveControllerClosed(long, long)
{
    m_poLabels->RefreshControls();
}
} // namespace EXP
