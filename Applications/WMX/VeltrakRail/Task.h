#pragma once

#include "Applications/WMX/VeltrakRail/RailLayer.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"

namespace GUI {
class ControllerC;
}

namespace VKR {
// A task on a track. Its rail is stored with the place where staking stopped.
class TaskObjectWizardModelC : public VK::ObjectWizardModelC {
public:
    TaskObjectWizardModelC();

    RailT GetSelectedRail() const { return m_eRail; }
    void SetSelectedRail(RailT rail) { m_eRail = rail; }

    // Null: no layer is loaded, or there is no line for that rail
    RailLayerPtrT GetTrackLayer() const { return GetSelectedLayer().Cast<RailLayerC>(); }
    GMP::RefCountPtrC<VK::RoadStringlineC> GetSelectedRailStringline() const;

    StringC GetTaskTypeStr() const override;

private:
    long InitPart(long part) override;
    void InitTaskBackupData() override;
    std::unique_ptr<VK::DbRoadTaskAccessorC> CreateTaskAccessor() const override;
    void OnStoreSetoutData(VK::DbRoadTaskAccessorC&) const override;
    void OnLoadSetoutData(const VK::DbRoadTaskAccessorC&) override;
    std::string GetRoleNameAbbr(long setoutType) const override;
    void OnSettingsChanged(unsigned short event, unsigned long);

    RailT m_eRail = RailT::Centre, m_eStoredRail = RailT::Centre;
    OBS::ObserverC m_oSettingsObserver{&TaskObjectWizardModelC::OnSettingsChanged, this};
};

TaskObjectWizardModelC& GetTask();

// The first step of the wizard
std::unique_ptr<GUI::ControllerC> CreateWizard();

// The screen of the standard mode
std::unique_ptr<GUI::ControllerC> CreateDefineScreen();
} // namespace VKR
