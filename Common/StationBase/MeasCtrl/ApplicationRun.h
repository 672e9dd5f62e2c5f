#pragma once

#include "Jobstore/DbApplication.h"

#include <functional>

namespace WBL {
class MeasurementC;

// As the application records of the station base carry it
unsigned long GetFirmwareVersion();

// The application record of one run in the measurement job. It is made when it is first needed, anew for another job or
// setup, and deleted again when nothing was stored with it.
class ApplicationRunC {
public:
    // Fill writes the application's settings or results into each new record, inside a transaction.
    ApplicationRunC(StringC name, unsigned long application, unsigned long version,
                    std::function<void(ODM::DbApplicationC&)> fill = {},
                    ODM::DbApplicationC::ApplDomainKindT = ODM::DbApplicationC::AD_Survey);

    // Before each store: what the measuring part stores next belongs to the record. False: there is no job, or it
    // failed and the user has been told
    bool Prepare(MeasurementC&);

    // From MeasurementC::OnWMXInstrumentSetupChanged
    void OnSetupChanged() { m_bSetupChanged = true; }

    // Null before Prepare and after End
    const ODM::DbApplicationRefC& GetRecord() const { return m_oRecord; }

    void End();

private:
    const StringC m_strName;
    const unsigned long m_ulApplication;
    const unsigned long m_ulVersion;
    const std::function<void(ODM::DbApplicationC&)> m_fnFill;
    const ODM::DbApplicationC::ApplDomainKindT m_eDomain;
    ODM::DbApplicationRefC m_oRecord;
    bool m_bSetupChanged = false;
};
} // namespace WBL
