#pragma once

#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXSetupData.h"
#include "Toolbox/Text.h"

namespace ODM {
class DbDatabaseC;
}
namespace WPI {
class InstrumentSetupC;
}

// The records of a station setup in the measurement job. Each function has a transaction of its own unless one is
// active; false or a null reference also after a database error.
namespace WBL {
// The instrument's information, calibration and corrections of now become the current ones of MeasJobInfoC. Report: the
// user is told of an error of the job
bool UpdateMeasJobInfo(bool report = false);

// Of points that such a setup writes
SDI::PositionC::CoordinateSourceEnumT GetCoordinateSource(SDI::WMXSetupDataC::SetupMethodT);

// A station point of that id
ODM::DbTechnicalPointRefC FindStationPoint(ODM::DbDatabaseC*, const StringC& id);

// The newest one
ODM::DbWMXInstrumentSetupRefC FindSetupOfStation(ODM::DbDatabaseC*, const ODM::DbTechnicalPointRefC& station);

// Within a millimetre in each coordinate
bool SameStationCoordinates(const WPI::InstrumentSetupC&, const ODM::DbTechnicalPointRefC& station);

// Of the station that the job has under this id at this place: a setup may have given it the height that the known
// point lacks
std::optional<double> FindStationHeight(ODM::DbDatabaseC*, const StringC& id, SDI::PositionC place);

bool SameSetupData(const ODM::DbWMXInstrumentSetupRefC&, const WPI::InstrumentSetupC&);
bool SameInstrument(const ODM::DbWMXInstrumentSetupRefC&);

// The station point of the setup; one that the job already has is brought up to date
ODM::DbTechnicalPointRefC CreateStationPoint(ODM::DbDatabaseC*, const WPI::InstrumentSetupC&);

ODM::DbWMXInstrumentSetupRefC CreateDbSetup(ODM::DbDatabaseC*, const WPI::InstrumentSetupC&,
                                            const ODM::DbTechnicalPointRefC& station);

// The job has the station elsewhere. One that nobody has set up or measured from gets the place in force. Else the user
// moves it there, with what was measured from it, or it is another mark: then the setup in force gets another id, but a
// station that nobody has set up gives its own away, without a question when a point of that id was measured from it. A
// setup that is not new was made in another job: it moves no station of this one but that of an instrument without a
// setup. Record: what the job has of the new one already. EC_KEY_CONT: done; EC_KEY_ESC: refused; EC_KEY_QUIT: refused,
// and the setup is given up
long RenameStationOnConflict(ODM::DbDatabaseC*, WPI::InstrumentSetupC&, bool quitAllowed, bool isNew = true,
                             const ODM::DbWMXInstrumentSetupRefC& record = {});
} // namespace WBL
