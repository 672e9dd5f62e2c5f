#include "Applications/Common/Trellan/Shell/Menu.h"

#include "Applications/Common/Trellan/Alignment/Alignment.h"
#include "Applications/Common/Trellan/Files/Import.h"
#include "Applications/Common/Trellan/Files/JobOfRoad.h"
#include "Applications/Common/Trellan/Templates/Templates.h"

namespace VKE {
namespace {
enum EntryT : unsigned short { ME_Plan = 1, ME_Profile, ME_Templates, ME_Sections, ME_Equations, ME_Conversion };
} // namespace

class MenuC::EntriesC : public GUI::MenuDialogC {
public:
    explicit EntriesC(MenuC& menu) : MenuDialogC(APPLICATION), m_oMenu(menu)
    {
        SetTitleTok(T::MenuTitle);
        SetHelpTok(T::MenuHelp);
        unsigned short entry = ME_Plan;
        for (const auto text : {T::EditPlan, T::EditProfile, T::EditTemplates, T::EditSections, T::EditEquations,
                                IsRoadEdition() ? T::CreateLineJob : T::CreateRoadJob})
            AddItemTok(text, APPLICATION, entry++);
        SetFunctionKey(F5, T::IMPRT, [&menu] { menu.Open(MakeImportController(menu.m_oModel)); });
    }

    void OnShow() override
    {
        EnableFunctionKey(F5, m_oMenu.m_oModel.GetRoad().alignment.IsWithoutElements());
        for (const EntryT entry : {ME_Templates, ME_Sections})
            m_oMenu.m_oModel.GetConfig().jobType == JobTypeT::Rail ? DisableMenuItem(entry) : EnableMenuItem(entry);
        MenuDialogC::OnShow();
    }

    void OnSelectionDone() override { m_oMenu.OnMenuSelectionDone(GetSelected()); }

private:
    MenuC& m_oMenu;
};

MenuC::MenuC(VKEditorModelC& model) : OpenerC(APPLICATION), m_oModel(model)
{
    AddDialog(0, std::make_unique<EntriesC>(*this), true);
    m_oModel.SetOnReplaced([this] {
        if (auto* const editor = GetActiveController())
            editor->Close(EC_KEY_ESC);
    });
}

MenuC::~MenuC()
{
    m_oModel.SetOnReplaced([] {});
}

void MenuC::OnMenuSelectionDone(unsigned short entry)
{
    if (entry == ME_Templates)
        Open(MakeTemplatesController(m_oModel));
    else if (entry == ME_Equations)
        Open(MakeEquationController(m_oModel));
    else if (entry == ME_Conversion)
        StartConversion();
    else
        Edit(entry == ME_Plan ? PartT::Plan : entry == ME_Profile ? PartT::Profile : PartT::Sections, false);
}

void MenuC::Edit(PartT part, bool isForConversion)
{
    auto list = part == PartT::Sections
                    ? MakeXSectionsController(m_oModel)
                    : MakeAlignmentController(m_oModel, part == PartT::Plan ? ChainT::Plan : ChainT::Profile);
    if (isForConversion)
        list->CheckForConversion();
    Open(std::move(list), [=, this](auto&, long code) {
        if (code != CheckedListC::EC_Passed)
            return;
        if (!m_oModel.GetConfig().IsAutomatic())
            OpenConversion();
        Convert(part);
    });
}

void MenuC::StartConversion()
{
    if (m_oModel.GetConfig().IsAutomatic())
        return Convert({});
    ChooseJob(m_oModel);
    OpenConversion();
}

void MenuC::OpenConversion()
{
    auto screen = MakeConversionController(m_oModel, [this] { Convert({}); });
    m_poConversion = screen.get();
    Open(std::move(screen), [this](auto&, long) { m_poConversion = nullptr; });
}

void MenuC::Convert(std::optional<PartT> passed)
{
    if (!m_oModel.IsFileOwn())
        return;
    const auto [isDone, faulty] = ConvertXMLToMQX(m_oModel, passed);
    if (isDone)
        return void(Close(EC_KEY_QUIT));
    if (faulty && m_poConversion)
        m_poConversion->Close(EC_KEY_CONT);
    if (faulty)
        Edit(*faulty, true);
}
} // namespace VKE
