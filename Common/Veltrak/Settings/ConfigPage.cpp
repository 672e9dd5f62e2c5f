#include "Common/Veltrak/Settings/ConfigPage.h"

#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"

namespace VK {
ConfigPageC::ConfigPageC(long panelId)
{
    SetPanel(*this, panelId);
    SetTitleStr({}); // the screen's
}

void ConfigPageC::OnInitDialog()
{
    for (const long id : GetLineIds()) {
        if (id == SPACE)
            InsertEmptyLineHalf();
        else if (L* const line = AddLine(*this, CreateCtrl(id), id); line && line->GetComboBoxInputCtrl())
            m_oObserver.Attach(line->GetSubject());
    }
}

void ConfigPageC::RefreshControls()
{
    StandardDialogC::RefreshControls();
    FollowChoices();
}

std::unique_ptr<L> ConfigPageC::MakeChoice(const GUI::TextT& label, GUI::ValueT value,
                                           std::vector<GUI::ChoiceT> choices)
{
    return GUI::MakeLine({.kind = L::IC_ComboBox, .label = label, .value = value, .choices = std::move(choices)});
}

std::unique_ptr<L> ConfigPageC::MakeDistance(const GUI::TextT& label, GUI::ValueT value, double min, double max)
{
    return GUI::MakeLine({.kind = L::IC_Distance, .label = label, .value = value, .min = min, .max = max});
}

BaseConfigControllerC::BaseConfigControllerC(unsigned long modelId)
{
    SetTxtApplicationId(APPL_Road);
    SetModel(ModelManagerC::Instance()->GetModel(modelId));
}

void BaseConfigControllerC::OnControllerClosed(long code)
{
    AppConfigControllerC::OnControllerClosed(code);
    GetModelAs<BaseConfigModelC>()->AnnounceChanges();
}
} // namespace VK
