#pragma once

#include "Applications/WMX/HiddenPointSurvey/Config.h"
#include "Baselink/Loan.h"
#include "Common/StationBase/MeasCtrl/ApplicationRun.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "NimboCore/Sensor/MeasData.h"

#include <array>
#include <utility>

namespace THP {
// A reflector of the rod, stored as an auxiliary point
struct PointsVecEntryT {
    // Stays when the measurement is deleted: it is offered for the next try.
    StringC id;

    PlaceT place;
    WPI::MeasDataC meas;
    ODM::DbWMXMeasurementRefC record;

    // Of its point, by which that is known again when the job was opened anew
    double time = 0;
};

// One hidden point in the making, a run, and its records in the job. What changes the job answers false after a
// message when it fails.
class THPModelC : public WBL::SurveyModelC {
public:
    THPModelC();
    ConfigModelC& GetConfigModel() const { return *m_poConfig; }

    // The reflectors measured so far
    std::span<const PointsVecEntryT> GetReflectors() const { return {m_aoReflectors.data(), m_unMeasured}; }
    std::vector<PlaceT> GetGroundPlaces() const;
    bool IsRodMeasured() const { return std::cmp_greater_equal(m_unMeasured, m_poConfig->m_nNoOfReflectors); }

    // Of the reflector to measure next; empty at its first try
    const StringC& GetFormerId() const { return m_aoReflectors.at(m_unMeasured).id; }

    void AddReflector(PointsVecEntryT);

    // Their places move with the station that they were measured from.
    void ReadReflectors();

    // From the run and from the job
    bool DeleteLastReflector() { return DeleteReflectorsFrom(m_unMeasured - 1); }
    bool DelAuxPoint() { return DeleteReflectorsFrom(0); }

    // The same for reflectors that must not count: they leave the run also when the job has to keep them.
    void RejectReflectorsFrom(std::size_t first);

    // In the grid
    PlaceT GetHiddenPoint() const;
    PlaceT GetThirdReflector() const;

    // From the station of now to a place in the grid
    PolarT GetPolarValues(const PlaceT&) const;

    // Gives the measuring part the run's application record, which is made when there is none for this job and setup.
    bool PrepareRun(WBL::MeasurementC&);
    void OnSetupChanged() { m_oRun.OnSetupChanged(); }

    // Forgets the reflectors. An application record without measurements is deleted.
    void EndRun();

    // The next point is stored there, as one of this application
    void SetPlace(const PlaceT&);

    // Reflectors are measured without a height. The instrument gets back what it had for each kind of distance.
    void PutPoleAway();
    void RestoreReflectorHeight() { m_oLoan.GiveBack(); }

private:
    PlaceT GetStation() const;
    bool DeleteReflectorsFrom(std::size_t first);

    const UTL::RefPtrC<ConfigModelC> m_poConfig = UTL::MakeRef<ConfigModelC>();
    std::array<PointsVecEntryT, 3> m_aoReflectors;
    std::size_t m_unMeasured = 0;
    WBL::ApplicationRunC m_oRun;
    CCF::LoanC m_oLoan;
};

PlaceT ToPlace(const SDI::PositionC&);
} // namespace THP
