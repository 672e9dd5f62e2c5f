#include "Applications/Common/Trellan/Templates/Templates.h"

#include "Applications/Common/Trellan/Templates/ShapeEditor.h"
#include "Applications/Common/Trellan/Templates/TemplateView.h"
#include "Registry/Messages.h"

namespace VKE {
namespace {
RowsC ListTemplates(const VKEditorModelC& model)
{
    const auto& templates = model.GetRoad().sections.templates;
    return {[&] { return templates.size(); },
            [&](std::size_t i) {
                return RowsC::CellsT{templates[i].name, std::to_wstring(templates[i].layers.size())};
            }};
}

class TemplatesControllerC : public MapViewControllerC {
public:
    // The rows of a choice, or its own
    TemplatesControllerC(VKEditorModelC& model, RowsC* shared)
        : MapViewControllerC(model, false), m_oOwnRows(ListTemplates(model)), m_oRows(shared ? *shared : m_oOwnRows)
    {
        SetTitleTok(T::TemplatesTitle);
        const auto columns = GetSettings().hasSingleLayers ? std::vector<GUI::ColT>{{0, 261}}
                                                           : std::vector<GUI::ColT>{{0, 171}, {1, 90, RIGHT}};
        m_poList = &AddPage(ListPageC::Make(T::ListHelp, m_oRows, {T::Name, T::LayerCount}, {columns}), T::Templates);
        if (shared)
            m_poList->SetAcceptKey(F1);
        m_poList->SetFunctionKey(F2, TXT::NEW, [this] { Edit(std::nullopt); });
        m_poList->SetRowKey(F3, TXT::EDIT, [this](std::size_t index) { Edit(index); });
        m_poList->SetRowKey(F4, TXT::DEL, [this](std::size_t index) { Delete(index); });
        m_poList->SetRowKey(F5, T::COPY, [this](std::size_t index) { Copy(GetTemplates()[index]); });
        AddMapPage(T::Plot, T::TemplatePlotHelp);
        AddStepKeys(*this, m_oRows, T::PreviousTemplate, T::NextTemplate);
        AddFactorKeys(*this, GetSettings());
    }

private:
    const std::vector<TemplateDataC>& GetTemplates() const { return GetRoad().sections.templates; }

    void Draw() override
    {
        const TemplateDataC shape = m_oRows.IsEmpty() ? TemplateDataC() : GetTemplates()[m_oRows.GetCurrent()];
        DrawShape(*GetMapDialog(), {.label = shape.name, .current = shape.layers}, GetSettings().verticalFactor);
    }

    void Edit(std::optional<std::size_t> index)
    {
        Open(MakeTemplateController(m_oModel, index, [this](std::size_t place) { m_poList->Select(place); }));
    }

    void Delete(std::size_t index)
    {
        const StringC name = GetTemplates()[index].name;
        const auto& sections = GetRoad().sections.assignments;
        if (const auto user = std::ranges::find(sections, name, &TemplateAssignmentDataC::templateName);
            user != sections.end())
            return void(ABL::ShowMessage(M::TemplateInUse, name, m_oModel.FormatChainage(user->station)));
        if (IsYes(ABL::ShowMessage(MSG::AskDelete, name)))
            m_oModel.Change([&](RoadT& road) {
                road.sections.templates.erase(road.sections.templates.begin() + static_cast<long>(index));
                return true;
            });
        m_poList->Select(index);
    }

    void Copy(TemplateDataC shape)
    {
        shape.name = MakeCopyName(shape.name, GetNames(GetTemplates()));
        std::size_t place = 0;
        if (m_oModel.Change([&](RoadT& road) { return place = road.sections.AddTemplate(shape), true; }))
            m_poList->Select(place);
    }

    RowsC m_oOwnRows;
    RowsC& m_oRows;
    ListPageC* m_poList;
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeTemplatesController(VKEditorModelC& model)
{
    return std::make_unique<TemplatesControllerC>(model, nullptr);
}

TemplateComboBoxC::TemplateComboBoxC(VKEditorModelC& model)
    : ManagedComboBoxC(&m_oRows, [this, &model] { return std::make_unique<TemplatesControllerC>(model, &m_oRows); }),
      m_oModel(model),
      m_oRows(ListTemplates(model))
{}

void TemplateComboBoxC::Select(const StringC& name)
{
    const auto& sections = m_oModel.GetRoad().sections;
    if (const TemplateDataC* const shape = sections.FindTemplate(name))
        m_oRows.SetIndex(static_cast<unsigned long>(shape - sections.templates.data()));
}

const TemplateDataC* TemplateComboBoxC::GetSelected() const
{
    return m_oRows.IsEmpty() ? nullptr : &m_oModel.GetRoad().sections.templates[m_oRows.GetCurrent()];
}
} // namespace VKE
