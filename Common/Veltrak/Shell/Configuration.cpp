#include "Common/Veltrak/Shell/Configuration.h"

#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Screenkit/Controller.h"

namespace VK {
namespace {
template <class Registry>
auto& Factories()
{
    static std::map<unsigned long, typename Registry::FactoryT> factories;
    return factories;
}

std::unique_ptr<ConfigContainerC> s_poConfigs;
std::unique_ptr<ModelManagerC> s_poModels;
int s_iSessions = 0;
} // namespace

const PanelInfoC& ConfigI::GetPanelInfo() const
{
    static const PanelInfoC texts;
    return texts;
}

const PanelInfoViewEditC& ConfigI::GetPanelInfoViewEdit() const
{
    static const PanelInfoViewEditC texts;
    return texts;
}

std::unique_ptr<GUI::ControllerC> ConfigI::CreateDefineController() const
{
    return nullptr;
}

ModeT ConfigI::GetMode() const
{
    const bool wantsTasks = LoadChoice(GetApplId(), KEY_Mode) == static_cast<long>(ModeT::Tasks);
    return wantsTasks || !IsStandardModeAvailable() ? ModeT::Tasks : ModeT::Standard;
}

ConfigContainerC* ConfigContainerC::Instance()
{
    if (!s_poConfigs) {
        s_poConfigs = std::make_unique<ConfigContainerC>();
        for (const auto& [applId, make] : Factories<ConfigContainerC>())
            s_poConfigs->m_apoConfigs.push_back(make());
    }
    return s_poConfigs.get();
}

ConfigContainerC& Configs()
{
    return *ConfigContainerC::Instance();
}

void ConfigContainerC::Cleanup()
{
    s_poConfigs.reset();
}

bool ConfigContainerC::Register(unsigned long applId, FactoryT make)
{
    return Factories<ConfigContainerC>().emplace(applId, std::move(make)).second;
}

void ConfigContainerC::Unregister(unsigned long applId)
{
    Factories<ConfigContainerC>().erase(applId);
}

ConfigI* ConfigContainerC::GetConfigByApplId(unsigned long applId) const
{
    const auto found = std::ranges::find(m_apoConfigs, applId, &ConfigI::GetApplId);
    return found == m_apoConfigs.end() ? nullptr : found->get();
}

bool ConfigContainerC::SetActiveConfig(unsigned long applId)
{
    auto* const config = GetConfigByApplId(applId);
    if (config)
        m_poActive = config;
    return config != nullptr;
}

SetoutMethodI* ConfigContainerC::GetActiveSetoutMethod() const
{
    return m_poActive ? m_poActive->GetSetoutMethodContainer().GetActiveSetoutMethod() : nullptr;
}

long ConfigContainerC::GetActiveSetoutType() const
{
    const auto* const method = GetActiveSetoutMethod();
    return method ? method->GetSetoutType() : long{ST_None};
}

InfoPageConfigC* ConfigContainerC::GetActiveInfoPageConfig() const
{
    auto* const method = GetActiveSetoutMethod();
    return method ? method->GetInfoPageConfig() : nullptr;
}

SetoutModelC* ConfigContainerC::GetActiveSetoutModel() const
{
    const auto* const method = GetActiveSetoutMethod();
    return method ? method->GetSetoutModel() : nullptr;
}

GUI::ModelC* ConfigContainerC::GetActiveModel(ActiveModelT which) const
{
    return m_poActive ? ModelManagerC::Instance()->GetModel(m_poActive->GetActiveModelId(which)) : nullptr;
}

RoadConfigModelC* ConfigContainerC::GetActiveRoadConfigModel() const
{
    return dynamic_cast<RoadConfigModelC*>(GetActiveModel(ActiveModelT::Config));
}

ObjectWizardModelC* ConfigContainerC::GetActiveObjectWizardModel() const
{
    return dynamic_cast<ObjectWizardModelC*>(GetActiveModel(ActiveModelT::ObjectWizard));
}

ModelManagerC* ModelManagerC::Instance()
{
    if (!s_poModels)
        s_poModels = std::make_unique<ModelManagerC>();
    return s_poModels.get();
}

void ModelManagerC::Cleanup()
{
    s_poModels.reset();
}

bool ModelManagerC::Register(unsigned long number, FactoryT make)
{
    return Factories<ModelManagerC>().emplace(number, std::move(make)).second;
}

void ModelManagerC::Unregister(unsigned long number)
{
    Factories<ModelManagerC>().erase(number);
}

GUI::ModelC* ModelManagerC::GetModel(unsigned long number)
{
    if (const auto made = m_mapModels.find(number); made != m_mapModels.end())
        return made->second.Get();
    const auto& factories = Factories<ModelManagerC>();
    const auto factory = factories.find(number);
    if (factory == factories.end())
        return nullptr;
    auto* const model = (m_mapModels[number] = factory->second()).Get();
    if (auto* const settings = dynamic_cast<BaseConfigModelC*>(model)) {
        settings->LoadConfigData();
        settings->AnnounceChanges();
    }
    return model;
}

SessionC::SessionC()
{
    ++s_iSessions;
}

SessionC::~SessionC()
{
    if (--s_iSessions > 0)
        return;
    ProjectManagerC::Cleanup();
    ConfigContainerC::Cleanup();
    ModelManagerC::Cleanup();
}
} // namespace VK
