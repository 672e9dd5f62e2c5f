#pragma once

#include "Applications/WMX/RefLine/RefLineModel.h"
#include "Applications/WMX/Stakeout/ManageReference.h"
#include "Screenkit/TabbedController.h"

namespace REF {
// What the user has entered to define the reference. Values and points are kept in the instrument, methods and names in
// the configuration set.
class DefinitionModelC : public STO::ManageReferenceNewEditModelC {
public:
    // As it was left; the points that the job lacks are its newest.
    explicit DefinitionModelC(const RefLineModelC&);
    void Store(RefTaskT) const;

    // The newest point for the start, and so on
    ODM::DbTechnicalPointRefC GetDefaultPoint(PointFieldT) const;

    bool isFromJob = false;
    StringC featureId;
    double chainage = 0;

private:
    // The job that the points are in
    StringC m_strJob;
};

// Defines the reference on a page and a map. It closes with CONT when the model has it in force.
class DefRefTabControllerC : public GUI::TabbedControllerC {
public:
    explicit DefRefTabControllerC(RefLineModelC&);

private:
    class PageC;
    enum ChildT : long { CTL_Config = 1, CTL_Offsets = 2, CTL_Slope = 4 };

    void OnControllerActivated() override;
    void Suspend() override;
    void Resume() override;
    void OnF1Pressed() override;
    void OnTabChange(unsigned char page, unsigned char oldPage) override;
    void OnActiveControllerClosed(long id, long code) override;

    // Empty: the user has been told why not
    std::optional<DefinedReferenceT> CreateReference();
    std::optional<DefinedReferenceT> RetrieveReference();

    RefLineModelC& m_oModel;
    const UTL::RefPtrC<DefinitionModelC> m_poDefinition;
    PageC* m_poPage;
};
} // namespace REF
