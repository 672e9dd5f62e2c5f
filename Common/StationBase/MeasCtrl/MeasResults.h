#pragma once

#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/Fwd.h"

#include <memory>

namespace ODM {
class DbTechnicalPointC;
}
namespace WBL {
class MeasResultsC;
}

namespace WBL {
// Stores the survey model's measurement with its point
class MeasResultsC : public ABL::MeasResultsC {
public:
    // Lock check on
    MeasResultsC();
    ~MeasResultsC() override;

    // First fetches the job's records, which may open a screen
    bool Store() override;

    // The same for a point that gets its place only afterwards: its serial record waits for SendStored
    bool StoreUnsent();

    // Sends that record, with the measurement as the job has it by now, and the point's place
    void SendStored(const SDI::PositionC&);

    // Stored last
    const ODM::DbWMXMeasurementRefC& GetMeasurement() const;

    ODM::DbWMXMeasurementC::MeasurementPurposeKindT GetMeasurementPurpose() const;
    void SetMeasurementPurpose(ODM::DbWMXMeasurementC::MeasurementPurposeKindT);

    // One serial record; false: output off or not written
    virtual bool WriteQZFOutput();

    // The same, and waits for the receiver when the protocol says so. A silent one is told to the user
    bool WriteQZFOutputWithAckn();

    // False
    bool Load(double timeStamp) override;

protected:
    bool RunValidations() override;
    bool StoreMeasData(ODM::DbTechnicalPointC*, bool noOutput) override;
    void OnStoreFinished() override;

private:
    struct DataT;
    const std::unique_ptr<DataT> m_poData;
};

using ABL::IsMeasJobOnMissingCard;
using ABL::ShowMissingCardMessage;
} // namespace WBL
