#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Settings/Config.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

namespace ABL {
namespace {
using L = GUI::ComboLineCtrlC;

class IdTemplatesModelC : public ConfigModelC {
public:
    bool LoadConfigData() override
    {
        for (short category = 0; category < IdTemplateT::CATEGORIES; ++category)
            m_vecTemplates[category] = IdTemplateT::Load(category, GetConfigSetName());
        return true;
    }
    bool StoreConfigData() override { return IdTemplateT::StoreAll(m_vecTemplates, GetConfigSetName()); }

    IdTemplateT& Current() { return m_vecTemplates[m_lCategory]; }

    std::vector<IdTemplateT> m_vecTemplates{IdTemplateT::CATEGORIES};
    long m_lCategory = IdGeneratorC::TC_Survey;
};

// One category at a time: choosing another takes what was typed for the first.
class IdTemplatesDialogC : public GUI::StandardDialogC {
public:
    explicit IdTemplatesDialogC(IdTemplatesModelC& model)
        : m_oModel(model), m_oCategoryObserver(&IdTemplatesDialogC::OnCategoryChanged, this)
    {
        SetTitleTok(TXT::PointIDTemplates);
        auto* const category = GUI::AddLine(*this, {.id = ID_Category,
                                                    .kind = L::IC_ComboBox,
                                                    .label = TXT::IDsOf,
                                                    .choices = {{TXT::SurveyPoints, IdGeneratorC::TC_Survey},
                                                                {TXT::LoggedPoints, IdGeneratorC::TC_AutoPoints},
                                                                {TXT::ControlPoints, IdGeneratorC::TC_Control},
                                                                {TXT::Lines, IdGeneratorC::TC_Line},
                                                                {TXT::Areas, IdGeneratorC::TC_Area}}});
        m_oCategoryObserver.Attach(category->GetSubject());
        InsertEmptyLineHalf();
        GUI::AddLine(*this, {.id = 2,
                             .kind = L::IC_ComboBox,
                             .label = TXT::IDsAreTimes,
                             .value = {[&model] { return model.Current().timeAndDate; },
                                       [&model](bool on) { model.Current().timeAndDate = on; }},
                             .choices = {{TXT::No, 0}, {TXT::Yes, 1}}});
        auto* const first = GUI::AddLine(*this, {.id = 3,
                                                 .label = TXT::FirstID,
                                                 .value = {[&model] { return model.Current().start; },
                                                           [&model](const StringC& id) { model.Current().start = id; }},
                                                 .maxChars = MAX_POINT_ID});
        first->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_PointId);
        GUI::AddLine(*this, {.id = 4,
                             .kind = L::IC_Integer,
                             .label = TXT::Increment,
                             .value = {[&model] { return model.Current().increment; },
                                       [&model](long step) { model.Current().increment = step; }},
                             .min = 1,
                             .max = 1000});
    }

private:
    static constexpr long ID_Category = 1;

    void OnCategoryChanged(unsigned short event, unsigned long)
    {
        auto* const line = GUI::GetLine(*this, ID_Category);
        if (event != GUI::NC_ON_SELECTION_CHANGED || line->GetSelectedId() == m_oModel.m_lCategory)
            return;
        if (!TakeInput()) {
            line->SetSelectedId(m_oModel.m_lCategory);
            return;
        }
        m_oModel.Modified(true);
        m_oModel.m_lCategory = line->GetSelectedId();
        RefreshControls();
    }

    IdTemplatesModelC& m_oModel;
    OBS::ObserverC m_oCategoryObserver;
};

class IdTemplatesControllerC : public ConfigControllerC {
public:
    IdTemplatesControllerC()
    {
        auto* const model = new IdTemplatesModelC;
        SetModel(model);
        AddDialog(0, std::make_unique<IdTemplatesDialogC>(*model), true);
    }
};

ControllerFactoryC<IdTemplatesControllerC, CTR::IdTemplates> s_oController;
ControllerCommandFactoryC<IdTemplatesControllerC, CMD::IdTemplates, CT_Controller, TXT::CONFPointIDTemplates,
                          TXT::PointIDTemplates, 0, DefaultExecuteTesterC>
    s_oCommand;
} // namespace
} // namespace ABL
