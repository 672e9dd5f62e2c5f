#pragma once

#include "Appframe/Codes/CodesIterator.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Controls/List.h"

namespace ABL {
// The codes of a job, with NEW, EDIT and DEL: their description, use, quick code and attributes
class CodeListControllerC : public GUI::ControllerC {
public:
    // All codes; null: of the measurement job
    explicit CodeListControllerC(ODM::DbDatabaseC* job);

    // The list of a choice, whose iterator it shares, with "<None>" first. New codes are of that use
    CodeListControllerC(CodesIteratorC& codes, ODM::DbCodeDescriptorC::IntendedUseKindT use, bool isNone);

    bool IsNoneSelected() const { return m_poList->GetSelectedId() < 0; }

    void Resume() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void AddList();
    void ShowKeys();
    void Edit(const ODM::DbCodeDescriptorRefC&);
    void Delete();

    std::unique_ptr<CodesIteratorC> m_poOwned;
    CodesIteratorC& m_oCodes;
    const ODM::DbCodeDescriptorC::IntendedUseKindT m_eUse;
    GUI::ListDynCtrlC* m_poList = nullptr;
    OBS::ObserverC m_oRowObserver{[this](unsigned short, unsigned long) { ShowKeys(); }};
};
} // namespace ABL
