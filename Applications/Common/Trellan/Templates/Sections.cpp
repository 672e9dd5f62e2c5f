#include "Applications/Common/Trellan/Screens/ChainageLine.h"
#include "Applications/Common/Trellan/Templates/Templates.h"
#include "Screenkit/Lines.h"

namespace VKE {
namespace {
using L = GUI::ComboLineCtrlC;

class XSectionControllerC : public MapViewControllerC {
public:
    // A new one begins with the template of that index.
    XSectionControllerC(VKEditorModelC& model, std::size_t index, bool isNew)
        : MapViewControllerC(model, true),
          m_unIndex(index),
          m_bNew(isNew),
          m_oPage(AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), T::General))
    {
        SetTitleTok(isNew ? T::NewSectionTitle : T::EditSectionTitle);
        AddMapPage(T::SectionsMap, T::MapHelp);
        m_oPage.SetHelpTok(T::SectionHelp);
        m_oPage.SetFunctionKey(F3, T::BEGIN, [this] { SetChainage(GetRoad().GetRange().first); });
        m_oPage.SetFunctionKey(F4, T::END, [this] { SetChainage(GetRoad().GetRange().second); });
        AddLines();
        const auto& sections = GetRoad().sections.assignments;
        if (index < sections.size())
            m_poTemplate->Select(sections[index].templateName);
        if (!isNew)
            m_poChainage->SetChainage(sections[index].station);
        ShowLayerCount();
    }

    // Where it is now
    std::size_t GetIndex() const { return m_unIndex; }

private:
    enum : long { ID_Chainage = 1, ID_Template, ID_LayerCount };

    void AddLines()
    {
        auto chainage = std::make_unique<ChainageComboLineC>(m_oModel, T::Chainage);
        m_poChainage = chainage.get();
        AddLine(m_oPage, std::move(chainage), ID_Chainage);
        m_oPage.InsertEmptyLineHalf();
        auto box = std::make_unique<TemplateComboBoxC>(m_oModel);
        m_poTemplate = box.get();
        L& line = *AddLine(m_oPage, {.id = ID_Template, .kind = L::IC_ComboBoxDyn, .label = T::Template});
        line.SetInputCtrl(std::move(box), L::IC_ComboBoxDyn);
        m_oObserver.Attach(line.GetSubject());
        AddLine(m_oPage, {.id = ID_LayerCount,
                          .kind = L::IC_Integer,
                          .label = T::LayerCount,
                          .state = L::CS_FocusUnable,
                          .visible = !GetSettings().hasSingleLayers});
    }

    void Draw() override { DrawChain(ChainT::Profile); }
    bool IsChanged() const override { return m_oPage.IsChangedByUser(); }

    void SetChainage(double internal)
    {
        m_poChainage->SetChainage(internal);
        m_poChainage->SetChangedByUser(true);
    }

    void ShowLayerCount()
    {
        const TemplateDataC* const shape = m_poTemplate->GetSelected();
        GetLine(m_oPage, ID_LayerCount)->SetValueStd(shape ? static_cast<double>(shape->layers.size()) : NAN);
    }

    bool IsFree(double station)
    {
        const auto& sections = GetRoad().sections.assignments;
        for (std::size_t i = 0; m_poChainage->GetChangedByUser() && i < sections.size(); ++i) {
            if ((m_bNew || i != m_unIndex) && GTK::IsSame(sections[i].station, station)) {
                ABL::ShowMessage(M::SectionExists, m_oModel.FormatChainage(sections[i].station));
                m_oPage.SetFocus(ID_Chainage);
                return false;
            }
        }
        return true;
    }

    void OnF1Pressed() override
    {
        const auto typed = m_poTabs->TakeInput() ? m_poChainage->Resolve() : std::nullopt;
        if (!typed)
            return;
        const double station = GetRoad().FitIntoRange(*typed);
        if (!IsFree(station))
            return;
        std::size_t place = 0;
        const auto edit = [&](RoadT& road) {
            place = road.sections.Assign({station, m_poTemplate->GetSelected()->name},
                                         m_bNew ? std::nullopt : std::optional(m_unIndex));
            return true;
        };
        if (!m_oModel.Change(edit))
            return;
        m_unIndex = place;
        Close(EC_KEY_CONT);
    }

    std::size_t m_unIndex;
    const bool m_bNew;
    GUI::StandardDialogC& m_oPage;
    ChainageComboLineC* m_poChainage = nullptr;
    TemplateComboBoxC* m_poTemplate = nullptr;
    OBS::ObserverC m_oObserver{&XSectionControllerC::ShowLayerCount, this};
};

class XSectionsControllerC : public CheckedListC {
public:
    explicit XSectionsControllerC(VKEditorModelC& model) : CheckedListC(model, M::SectionsSound)
    {
        SetTitleTok(T::SectionsTitle);
        AddList(T::Sections, T::ListHelp, T::Template);
        AddMapPage(T::SectionsMap, T::MapHelp);
        m_poList->SetFunctionKey(F2, TXT::NEW, [this] { Edit(m_oRows.GetCurrent(), true); });
        m_poList->SetRowKey(F3, TXT::EDIT, [this](std::size_t row) { Edit(row, false); });
        m_poList->SetRowKey(F4, TXT::DEL, [this](std::size_t row) { Delete(row); });
    }

private:
    std::size_t CountRows() const override { return GetRoad().sections.assignments.size(); }
    void Draw() override { DrawChain(ChainT::Profile); }

    RowsC::CellsT GetCells(std::size_t row) const override
    {
        const auto& [station, name] = GetRoad().sections.assignments[row];
        return {m_oModel.FormatChainage(station), name};
    }

    void Edit(std::size_t row, bool isNew)
    {
        Open(std::make_unique<XSectionControllerC>(m_oModel, row, isNew),
             [this](auto& editor, long) { m_poList->Select(editor.GetIndex()); });
    }

    void Delete(std::size_t row)
    {
        const auto cells = GetCells(row);
        if (IsYes(ABL::ShowMessage(M::AskDeleteSection, cells[1], cells[0])))
            m_oModel.Change([&](RoadT& road) {
                road.sections.assignments.erase(road.sections.assignments.begin() + static_cast<long>(row));
                return true;
            });
        m_poList->Select(row);
    }

    std::vector<FindingT> FindFaults() const override
    {
        const bool hasSingleLayers = GetSettings().hasSingleLayers;
        if (const auto row = GetRoad().CheckXSectionsChainage())
            return {{*row, ABL::MsgDefC(M::SectionOutside, GetCells(*row)[0]), false}};
        if (const auto row = GetRoad().sections.FindEmpty())
            return {{*row, ABL::MsgDefC(M::SectionEmpty, GetCells(*row)[1], GetCells(*row)[0]), false}};
        if (const auto row = GetRoad().sections.CheckAssignments(hasSingleLayers))
            return {{*row,
                     ABL::MsgDefC(hasSingleLayers ? M::VerticesDiffer : M::LayersDiffer, GetCells(*row - 1)[1],
                                  GetCells(*row)[1]),
                     false}};
        return {};
    }
};
} // namespace

std::unique_ptr<CheckedListC> MakeXSectionsController(VKEditorModelC& model)
{
    return std::make_unique<XSectionsControllerC>(model);
}
} // namespace VKE
