#pragma once

#include "Common/Veltrak/Shell/Ids.h"
#include "Common/Veltrak/Shell/MenuConfig.h"
#include "Screenkit/Model.h"

#include <functional>
#include <map>
#include <memory>

namespace GUI {
class ControllerC;
}
namespace RCL {
class LoaderC;
}

// Road, tunnel and rail are variants of one application. Static objects register a variant and its models; they are
// made when they are first asked for, and go when the application ends.
namespace VK {
class InfoPageConfigC;
class JobConfigI;
class ObjectWizardModelC;
class PanelInfoC;
class PanelInfoViewEditC;
class RoadConfigModelC;
class SetoutMethodContainerC;
class SetoutMethodI;
class SetoutModelC;

// Where the object to set out comes from: a stored task, or the define screen
enum class ModeT { Tasks = 1, Standard = 2 };

enum class ActiveModelT { Config = 0, ObjectWizard = 1 };

struct ApplInfoC {
    // In the texts of that application
    unsigned short nameTok;
    unsigned long applId;
};

// What a variant tells the screens that all variants share
class ConfigI {
public:
    ConfigI(unsigned short nameTok, unsigned long applId) : m_oApplInfo{nameTok, applId} {}
    virtual ~ConfigI() = default;

    const ApplInfoC& GetApplInfo() const { return m_oApplInfo; }
    unsigned long GetApplId() const { return m_oApplInfo.applId; }

    virtual const RCL::LoaderC& GetLoader() const = 0;
    virtual JobConfigI& GetJobConfig() = 0;
    virtual SetoutMethodContainerC& GetSetoutMethodContainer() = 0;

    // Controllers of the factory container, and set-out types
    virtual MenuConfigC GetConfigMenuConfig() const = 0;
    virtual MenuConfigC GetStakeMenuConfig() const = 0;
    virtual MenuConfigC GetCheckMenuConfig() const = 0;

    // The road's, unless the variant has its own
    virtual const PanelInfoC& GetPanelInfo() const;
    virtual const PanelInfoViewEditC& GetPanelInfoViewEdit() const;

    // Its number in the model manager
    virtual unsigned long GetActiveModelId(ActiveModelT) const = 0;

    virtual std::unique_ptr<GUI::ControllerC> CreateMeasController() const = 0;

    // For the standard mode
    virtual std::unique_ptr<GUI::ControllerC> CreateDefineController() const;
    virtual bool IsStandardModeAvailable() const { return false; }

    // As last chosen in the set-up step
    ModeT GetMode() const;

private:
    const ApplInfoC m_oApplInfo;
};

// The variants, in the order of their numbers, and the one that is worked with. What is missing is answered by null.
class ConfigContainerC {
public:
    using FactoryT = std::function<std::unique_ptr<ConfigI>()>;

    static ConfigContainerC* Instance();
    static void Cleanup();

    // False: the number is taken
    static bool Register(unsigned long applId, FactoryT);
    static void Unregister(unsigned long applId);

    const std::vector<std::unique_ptr<ConfigI>>& GetConfigs() const { return m_apoConfigs; }
    ConfigI* GetConfigByApplId(unsigned long applId) const;

    // False, and no change: there is no such variant
    bool SetActiveConfig(unsigned long applId);
    ConfigI* GetActiveConfig() const { return m_poActive; }

    // Of the active variant
    SetoutMethodI* GetActiveSetoutMethod() const;
    long GetActiveSetoutType() const;
    bool IsCheckSetoutActive() const { return IsCheckType(GetActiveSetoutType()); }
    InfoPageConfigC* GetActiveInfoPageConfig() const;
    SetoutModelC* GetActiveSetoutModel() const;
    RoadConfigModelC* GetActiveRoadConfigModel() const;
    ObjectWizardModelC* GetActiveObjectWizardModel() const;

private:
    GUI::ModelC* GetActiveModel(ActiveModelT) const;

    std::vector<std::unique_ptr<ConfigI>> m_apoConfigs;
    ConfigI* m_poActive = nullptr;
};

// Short for ConfigContainerC::Instance()
ConfigContainerC& Configs();

// The models of all variants by their numbers: the road's 1 to 4, the tunnel's from 12, the rail's from 22
class ModelManagerC {
public:
    using FactoryT = std::function<UTL::RefPtrC<GUI::ModelC>()>;

    static ModelManagerC* Instance();
    static void Cleanup();

    // False: the number is taken
    static bool Register(unsigned long number, FactoryT);
    static void Unregister(unsigned long number);

    // Null: no such number
    GUI::ModelC* GetModel(unsigned long number);

    // Null also for a model of another class
    template <class ModelT>
    static ModelT* Get(unsigned long number)
    {
        return dynamic_cast<ModelT*>(Instance()->GetModel(number));
    }

private:
    std::map<unsigned long, UTL::RefPtrC<GUI::ModelC>> m_mapModels;
};

// A static object adds a variant to the road application.
template <class ConfigT, unsigned long ApplId>
class ConfigFactoryC {
public:
    ~ConfigFactoryC()
    {
        if (m_bRegistered)
            ConfigContainerC::Unregister(ApplId);
    }

private:
    const bool m_bRegistered = ConfigContainerC::Register(ApplId, [] { return std::make_unique<ConfigT>(); });
};

// A static object adds a model. Settings are loaded before anybody gets it.
template <class ModelT, unsigned long Number>
class ModelFactoryC {
public:
    ~ModelFactoryC()
    {
        if (m_bRegistered)
            ModelManagerC::Unregister(Number);
    }

private:
    const bool m_bRegistered = ModelManagerC::Register(Number, [] { return UTL::MakeRef<ModelT>(); });
};

// Variants, models and projects stay, and their jobs stay open, until the last of these is gone.
class SessionC {
public:
    SessionC();
    ~SessionC();
    SessionC(const SessionC&) = delete;
    SessionC& operator=(const SessionC&) = delete;
};
} // namespace VK
