#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"

#include <optional>
#include <vector>

namespace ABL {
class ResectionUpdaterC;
class SetupFeatureUpdateHelperC;
class SetupUpdateHelperC;
} // namespace ABL
namespace ODM {
class DbDatabaseC;
}
namespace SDI {
class WMXCorrectionDataC;
}

namespace ABL {
// Recomputes what was measured from one station setup
class SetupUpdateHelperC {
public:
    SetupUpdateHelperC(ODM::DbDatabaseC*, const ODM::DbWMXInstrumentSetupRefC&);
    virtual ~SetupUpdateHelperC();

    // Radians
    virtual void SetUpdateParameter(const SDI::PositionC& newStation, double orientationChange);

    // Where the station was before it was corrected: its distances may have the scale of that place
    void SetFormerStation(const SDI::PositionC& station) { m_oFormerStation = station; }

    // 0 done, 6 not possible or failed
    virtual long UpdatePoints();

    virtual bool GetApplicationsUsingSetup(std::vector<ODM::DbApplicationRefC>&);
    virtual bool GetMeasurmentsUsingSetup(std::vector<ODM::DbWMXMeasurementRefC>&, bool withPointOnly);
    virtual bool GetTechnicalPntUsingSetup(std::vector<ODM::DbTechnicalPointRefC>&);
    virtual bool GetMeasAndPointsUsingSetup(std::vector<ODM::DbWMXMeasurementRefC>&,
                                            std::vector<ODM::DbTechnicalPointRefC>&);
    virtual bool GetAutoLogOffsetPoints(std::vector<ODM::DbTechnicalPointRefC>&, bool includeDeleted);

    // What the applications of the setup have computed, which has that source and no measurement of its own
    bool GetComputedPoints(long source, std::vector<ODM::DbTechnicalPointRefC>&, bool includeDeleted);

    virtual bool GetEffectedAveragePnt(const std::vector<unsigned long>& abstractPointIds, bool update,
                                       bool showMessages);

protected:
    JobPtrC m_poDatabase;
    ODM::DbWMXInstrumentSetupRefC m_oSetup;
    SDI::PositionC m_oNewStation;
    std::optional<SDI::PositionC> m_oFormerStation;
    double m_dOrientationChange = 0;
    bool m_bParameterSet = false;
};
class ResectionUpdaterC : public SetupUpdateHelperC {
public:
    using SetupUpdateHelperC::SetupUpdateHelperC;

    // Each distance gets the new scale, from the one that it was measured with. Also takes the sensor's
    // WPI::CorrectionC
    bool UpdateSetup(const SDI::WMXCorrectionDataC& oldCorrections, const SDI::WMXCorrectionDataC& newCorrections);
};

class SetupFeatureUpdateHelperC {
public:
    static SetupFeatureUpdateHelperC* Instance();

    // Remember the lines and areas now open
    void MarksOpenFeatures();

    // Opens those again that the new setup has closed. Their shape needs nothing: it follows the points by itself.
    void UpdateFeaturesGeometry(const ODM::DbWMXInstrumentSetupRefC&);

private:
    std::vector<ODM::DbFeatureRefC> m_vecLines;
    std::vector<ODM::DbFeatureRefC> m_vecAreas;
};
} // namespace ABL
