#pragma once

#include "Common/Veltrak/Design/RoadLayer.h"
#include "Common/Veltrak/Setout/SetoutModel.h"
#include "Common/Veltrak/Settings/InfoPageConfig.h"

namespace GUI {
class ControllerC;
}

namespace VK {
// What a method says to a defined chainage. LineNotCut: the three error values tell which.
enum class SetoutResultT { Accepted = 0, Failed = 2, RefusedSilently = 3, LineNotCut = 6, Missing = 10 };

// One way of staking or checking, with its values, its information page and the commands of its extras menu
class SetoutMethodI {
public:
    SetoutMethodI(UTL::RefPtrC<SetoutModelC>, std::unique_ptr<InfoPageConfigC>, MenuConfigC extras);
    virtual ~SetoutMethodI() = default;

    long GetSetoutType() const { return m_poInfoPage->GetSetoutType(); }
    SetoutModelC* GetSetoutModel() const { return m_poModel.Get(); }
    InfoPageConfigC* GetInfoPageConfig() const { return m_poInfoPage.get(); }
    const MenuConfigC& GetExtraMenuConfig() const { return m_aoExtras; }

    // The first step of the wizard, which closes with EC_WizardFinished when the task is complete
    virtual std::unique_ptr<GUI::ControllerC> CreateObjectWizardStartController() const;

    // Before a new set-out
    virtual void Init() { InvalidatePolyline3DInfo(); }

    // Another method has become the active one.
    virtual void Deactivate() {}

    // The defined chainage or a stake parameter has changed: computes the design point.
    virtual SetoutResultT OnChainageChanged(bool isRequested) = 0;

    // EV_ResetResults, EV_Recalculate or EV_Reevaluate
    virtual void OnRoadModelChanged(unsigned short event, unsigned long data) = 0;

    // The next projection searches the whole line.
    void InvalidatePolyline3DInfo();

    // To the next or the previous station. False: the user has been told why not, and the last accepted chainage is
    // back. A check method has nothing to step.
    bool IncDefChainage() { return StepDefChainage(1); }
    bool DecDefChainage() { return StepDefChainage(-1); }

    // The chainage of the measured point becomes the defined one.
    bool SetDefChainageToCurrent();

protected:
    // Where the measured point was last projected onto the centreline and the second line
    RCL::InfosT m_oCentrelineCache;
    RCL::InfosT m_oSecondLineCache;

private:
    bool StepDefChainage(double sense);
    bool TryDefChainage(const RCL::StringlineC& chainageLine, const RCL::ChainageC&);

    const UTL::RefPtrC<SetoutModelC> m_poModel;
    const std::unique_ptr<InfoPageConfigC> m_poInfoPage;
    const MenuConfigC m_aoExtras;
};

// The methods of a variant, of which at most one is active
class SetoutMethodContainerC {
public:
    virtual ~SetoutMethodContainerC() = default;

    // False: its set-out type is taken
    bool AddSetoutMethod(std::unique_ptr<SetoutMethodI>);

    const std::vector<std::unique_ptr<SetoutMethodI>>& GetSetoutMethods() const { return m_apoMethods; }
    SetoutMethodI* GetSetoutMethodById(long setoutType) const;
    SetoutMethodI* GetActiveSetoutMethod() const { return m_poActive; }

    // ST_None: none. False, and none is active: there is no such method.
    bool SetActiveSetoutMethod(long setoutType);

private:
    std::vector<std::unique_ptr<SetoutMethodI>> m_apoMethods;
    SetoutMethodI* m_poActive = nullptr;
};
} // namespace VK
