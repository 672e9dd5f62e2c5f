#include "Applications/Common/Trellan/Templates/ShapeEditor.h"

#include "Applications/Common/Trellan/Templates/TemplateView.h"
#include "Applications/Common/Trellan/Templates/Vertex.h"
#include "Registry/Messages.h"

namespace VKE {
namespace {
using L = GUI::ComboLineCtrlC;

// What a template and a layer have in common: a name that no other has, a list of their parts, and the drawing
class ShapeControllerC : public MapViewControllerC {
public:
    struct TaskT {
        TemplateDataC shape;
        bool isNew;
        std::vector<StringC> takenNames;

        // False: the screen stays
        std::function<bool(const TemplateDataC&)> store;
    };

protected:
    enum : long { ID_Name = 1, ID_Shown, ID_ReferenceHeight };

    ShapeControllerC(VKEditorModelC& model, TaskT task)
        : MapViewControllerC(model, false),
          m_oTask(std::move(task)),
          m_oGeneral(AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), T::General))
    {
        m_oGeneral.SetHelpTok(T::NameHelp);
        AddFactorKeys(*this, GetSettings());
    }

    // The name lives in the shape.
    void AddNameLine(unsigned short label, StringC& name, unsigned short newTitle, unsigned short editTitle)
    {
        m_poName = &name;
        m_strTitle = LoadText(m_oTask.isNew ? newTitle : editTitle);
        m_oObserver.Attach(AddLine(m_oGeneral, {.id = ID_Name, .label = label})->GetSubject());
        GetLine(m_oGeneral, ID_Name)->SetString(name);
        ShowTitle();
    }

    void AddReferenceHeightLine()
    {
        if (GetSettings().vertexHeights != HeightsT::Elevations)
            return;
        m_oGeneral.InsertEmptyLine();
        L& line = *AddLine(m_oGeneral, {.id = ID_ReferenceHeight,
                                        .kind = L::IC_Distance,
                                        .label = T::ReferenceHeight,
                                        .min = -MAX_LENGTH,
                                        .max = MAX_LENGTH});
        line.SetValueStd(m_oShape.referenceHeight);
        m_oObserver.Attach(line.GetSubject());
    }

    void AddList(std::unique_ptr<ListPageC> list, unsigned short tab, unsigned short previous, unsigned short next)
    {
        m_poList = &AddPage(std::move(list), tab);
        AddMapPage(T::Plot, T::TemplatePlotHelp);
        AddStepKeys(*this, m_oRows, previous, next);
    }

    virtual void OnChanged(std::size_t row)
    {
        m_bChanged = true;
        m_poList->Select(row);
    }

    virtual std::size_t CountRows() const = 0;
    virtual RowsC::CellsT GetCells(std::size_t row) const = 0;
    virtual ShapeViewT GetView(std::size_t row) const = 0;

    TaskT m_oTask;
    TemplateDataC& m_oShape = m_oTask.shape;
    GUI::StandardDialogC& m_oGeneral;
    RowsC m_oRows{[this] { return CountRows(); }, [this](std::size_t row) { return GetCells(row); }};
    ListPageC* m_poList = nullptr;

private:
    void Draw() override { DrawShape(*GetMapDialog(), GetView(m_oRows.GetCurrent()), GetSettings().verticalFactor); }
    void ShowTitle() { SetTitleStr(m_poName->empty() ? m_strTitle : m_strTitle + L": " + *m_poName); }

    // Also before the lines' own notices, which come after the key that has ended their input
    void TakeLines()
    {
        if (const StringC name = UTL::Trim(GetLine(m_oGeneral, ID_Name)->GetString()); name != *m_poName) {
            *m_poName = name;
            ShowTitle();
            OnChanged(m_oRows.GetCurrent());
        }
        L* const line = GetLine(m_oGeneral, ID_ReferenceHeight);
        if (!line || line->GetValueStd() == m_oShape.referenceHeight)
            return;
        const double height = line->GetValueStd();
        line->SetValueStd(m_oShape.referenceHeight);
        const bool hasSides =
            std::ranges::any_of(m_oShape.layers, [](auto& layer) { return layer.vertices.size() > 1; });
        if (const auto movesVertices = hasSides ? AskMovesAll(M::AskMoveLayers) : true) {
            m_oShape.SetReferenceHeight(height, *movesVertices);
            line->SetValueStd(height);
            OnChanged(m_oRows.GetCurrent());
        }
    }

    void OnF1Pressed() override
    {
        TakeLines();
        const bool isTaken = IsNameTaken(*m_poName, m_oTask.takenNames);
        if (!m_poName->empty() && !isTaken)
            return void(m_oTask.store(m_oShape) && Close(EC_KEY_CONT));
        m_poTabs->SelectPage(0);
        m_oGeneral.SetFocus(ID_Name);
        isTaken ? void(ABL::ShowMessage(MSG::NameTaken, *m_poName)) : m_oGeneral.ShowMsgTok(TXT::ValueMustBeEntered);
    }

    StringC* m_poName = nullptr;
    StringC m_strTitle;
    OBS::MultipleObserverC m_oObserver{[this](unsigned short event, unsigned long) {
        if (event == GUI::NC_ON_EDIT_END)
            TakeLines();
    }};
};

// Of the layer at an index of the shape. With single layers it stands for the whole template.
class LayerControllerC : public ShapeControllerC {
public:
    LayerControllerC(VKEditorModelC& model, TaskT task, std::size_t layer)
        : ShapeControllerC(model, std::move(task)), m_oLayer(m_oShape.layers[layer])
    {
        m_oLayer.EnsureCentre();
        if (GetSettings().hasSingleLayers) {
            AddNameLine(T::Template, m_oShape.name, T::NewTemplateTitle, T::EditTemplateTitle);
            AddReferenceHeightLine();
        } else {
            AddLine(m_oGeneral, {.id = ID_Shown, .label = T::Template, .state = L::CS_FocusUnable})
                ->SetString(m_oShape.name);
            AddNameLine(T::LayerName, m_oLayer.name, T::NewLayerTitle, T::EditLayerTitle);
        }
        AddList(MakeList(), T::Vertices, T::PreviousVertex, T::NextVertex);
        m_poList->SetRowKey(F2, TXT::ADD, [this](std::size_t row) { Edit(row, true); });
        m_poList->SetRowKey(F3, TXT::EDIT, [this](std::size_t row) { Edit(row, false); });
        m_poList->SetRowKey(F4, TXT::DEL, [this](std::size_t row) { Delete(row); });
        m_poList->SetFunctionKey(SHF4, T::MIRR, [this] { OnChanged(m_oLayer.Mirror()); });
        m_poList->EnableFunctionKey(SHF4, m_oLayer.IsOneSided());
    }

private:
    enum ColumnT : short {
        CO_Name,
        CO_HorizDist,
        CO_HeightDiff,
        CO_Grade,
        CO_Elevation,
        CO_Offset,
        CO_Height,
        CO_SlopeDist
    };

    // A layout for each input method
    std::unique_ptr<ListPageC> MakeList()
    {
        constexpr std::pair<ColumnT, ColumnT> PAIRS[] = {{CO_HorizDist, CO_Grade},     {CO_HorizDist, CO_HeightDiff},
                                                         {CO_Offset, CO_Height},       {CO_SlopeDist, CO_Grade},
                                                         {CO_HorizDist, CO_Elevation}, {CO_Offset, CO_Elevation}};
        std::vector<std::vector<GUI::ColT>> layouts;
        for (const auto& [across, up] : PAIRS)
            if (up != CO_Elevation || GetSettings().vertexHeights == HeightsT::Elevations)
                layouts.push_back({{CO_Name, 93}, {across, 111, RIGHT}, {up, 111, RIGHT}});
        auto list = ListPageC::Make(
            T::LayerHelp, m_oRows,
            {T::Name, T::HorizDist, T::HeightDiff, T::VertexGrade, T::Elevation, T::Offset, T::Height, T::SlopeDist},
            layouts);
        list->GetTable()->SetConfig(GetSettings().vertexColumns < layouts.size() ? GetSettings().vertexColumns : 0);
        return list;
    }

    std::size_t CountRows() const override { return m_oLayer.vertices.size(); }
    const VertexDataC& GetInner(std::size_t row) const { return m_oLayer.vertices[m_oLayer.GetInner(row)]; }
    StringC GetName(std::size_t row) const { return m_oLayer.GetPlaceName(row) + L":" + m_oLayer.name; }

    RowsC::CellsT GetCells(std::size_t row) const override
    {
        const ValuesC v = Describe(m_oLayer.vertices[row], GetInner(row), m_oShape.referenceHeight);
        const auto length = [&](FieldT field) { return GUI::EditDistanceCtrlC::Value2String(v[field], false); };
        return {GetName(row),         length(F_HorizDist),
                length(F_HeightDiff), GUI::EditZenithGradeCtrlC::Value2String(v[F_Grade], GetSettings().gradeFormat),
                length(F_Elevation),  length(F_Offset),
                length(F_Height),     length(F_SlopeDist)};
    }

    ShapeViewT GetView(std::size_t row) const override
    {
        return {GetName(row), {m_oLayer}, {{.vertices = {GetInner(row), m_oLayer.vertices[row]}}}};
    }

    void OnChanged(std::size_t row) override
    {
        m_oLayer.NameVertices();
        m_poList->EnableFunctionKey(SHF4, m_oLayer.IsOneSided());
        ShapeControllerC::OnChanged(row);
    }

    void OnControllerClosed(long code) override
    {
        GetSettings().vertexColumns = m_poList->GetTable()->GetConfig();
        ShapeControllerC::OnControllerClosed(code);
    }

    void Edit(std::size_t row, bool isNew)
    {
        Open(std::make_unique<VertexControllerC>(m_oModel, m_oShape, m_oLayer, row, isNew),
             [this](auto& editor, long code) {
                 if (code == EC_KEY_CONT)
                     OnChanged(editor.GetIndex());
             });
    }

    void Delete(std::size_t row)
    {
        if (row == m_oLayer.FindCentre())
            return m_poList->ShowMsgTok(T::NotDeletable);
        if (!IsYes(ABL::ShowMessage(MSG::AskDelete, GetName(row))))
            return;
        if (const auto movesOuter = AskMovesOuterVertices(GetSettings(), m_oLayer.HasOuterVertices(row)))
            m_oLayer.Delete(row, *movesOuter) ? OnChanged(row) : void(ABL::ShowMessage(M::CrossesCentreline));
    }

    LayerDataC& m_oLayer;
};

template <class NamedT>
std::vector<StringC> GetOtherNames(const std::vector<NamedT>& items, std::optional<std::size_t> own)
{
    std::vector<StringC> names = GetNames(items);
    if (own)
        names.erase(names.begin() + static_cast<long>(*own));
    return names;
}

class TemplateControllerC : public ShapeControllerC {
public:
    TemplateControllerC(VKEditorModelC& model, TaskT task) : ShapeControllerC(model, std::move(task))
    {
        AddNameLine(T::Template, m_oShape.name, T::NewTemplateTitle, T::EditTemplateTitle);
        AddLine(m_oGeneral,
                {.id = ID_Shown, .kind = L::IC_Integer, .label = T::LayerCount, .state = L::CS_FocusUnable});
        ShowLayerCount();
        AddReferenceHeightLine();
        AddList(ListPageC::Make(T::LayersHelp, m_oRows, {T::Name, T::VertexCount}, {{{0, 171}, {1, 90, RIGHT}}}),
                T::Layers, T::PreviousLayer, T::NextLayer);
        m_poList->SetFunctionKey(F2, TXT::NEW, [this] { Edit(std::nullopt); });
        m_poList->SetRowKey(F3, TXT::EDIT, [this](std::size_t row) { Edit(row); });
        m_poList->SetRowKey(F4, TXT::DEL, [this](std::size_t row) { Delete(row); });
        m_poList->SetRowKey(F5, T::COPY, [this](std::size_t row) { Copy(m_oShape.layers[row]); });
    }

private:
    std::size_t CountRows() const override { return m_oShape.layers.size(); }
    void ShowLayerCount() { GetLine(m_oGeneral, ID_Shown)->SetValueStd(static_cast<double>(CountRows())); }

    RowsC::CellsT GetCells(std::size_t row) const override
    {
        return {m_oShape.layers[row].name, std::to_wstring(m_oShape.layers[row].vertices.size())};
    }

    ShapeViewT GetView(std::size_t row) const override
    {
        return m_oShape.layers.empty() ? ShapeViewT()
                                       : ShapeViewT{m_oShape.layers[row].name, m_oShape.layers, {m_oShape.layers[row]}};
    }

    void OnChanged(std::size_t row) override
    {
        ShowLayerCount();
        ShapeControllerC::OnChanged(row);
    }

    void Erase(std::size_t row) { m_oShape.layers.erase(m_oShape.layers.begin() + static_cast<long>(row)); }

    void Edit(std::optional<std::size_t> row)
    {
        const auto store = [=, this](const TemplateDataC& edited) {
            if (row)
                Erase(*row);
            OnChanged(m_oShape.AddLayer(edited.layers[0]));
            return true;
        };
        const TemplateDataC alone{
            m_oShape.name, {row ? m_oShape.layers[*row] : LayerDataC()}, m_oShape.referenceHeight};
        Open(std::make_unique<LayerControllerC>(m_oModel,
                                                TaskT{alone, !row, GetOtherNames(m_oShape.layers, row), store}, 0));
    }

    void Delete(std::size_t row)
    {
        if (!IsYes(ABL::ShowMessage(MSG::AskDelete, m_oShape.layers[row].name)))
            return;
        Erase(row);
        OnChanged(row);
    }

    void Copy(LayerDataC layer)
    {
        layer.name = MakeCopyName(layer.name, GetNames(m_oShape.layers));
        layer.NameVertices();
        OnChanged(m_oShape.AddLayer(layer));
    }
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeTemplateController(VKEditorModelC& model, std::optional<std::size_t> index,
                                                         std::function<void(std::size_t)> onStored)
{
    const auto store = [&model, index, onStored](const TemplateDataC& shape) {
        std::size_t place = 0;
        const bool isStored = model.Change([&](RoadT& road) {
            place = index ? road.sections.ReplaceTemplate(*index, shape) : road.sections.AddTemplate(shape);
            return true;
        });
        if (isStored)
            onStored(place);
        return isStored;
    };
    const auto& templates = model.GetRoad().sections.templates;
    ShapeControllerC::TaskT task{index ? templates[*index] : TemplateDataC(), !index, GetOtherNames(templates, index),
                                 store};
    if (!model.GetConfig().hasSingleLayers)
        return std::make_unique<TemplateControllerC>(model, task);
    const std::size_t layer = task.shape.EnsureLayerOne();
    return std::make_unique<LayerControllerC>(model, task, layer);
}
} // namespace VKE
