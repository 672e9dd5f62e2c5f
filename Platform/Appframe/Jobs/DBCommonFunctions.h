#pragma once

#include "Jobstore/DbCode.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Toolbox/Text.h"

namespace ABL {
struct DBCommonFunctionsC;
}
namespace GMP {
class Point3DC;
}
namespace SDI {
class WMXMeasDataC;
}

namespace ABL {
struct DBCommonFunctionsC {
    using DB = ODM::DbDatabaseC;
    using TP = ODM::DbTechnicalPointRefC;
    // Points by id
    static ODM::DbAbstractPointRefC GetAbstractPoint(const StringC& pointId, DB*);

    // Made when the job has none; in a write transaction
    static ODM::DbAbstractPointRefC OpenAbstractPoint(const StringC& pointId, DB*);

    // The point that counts for this id
    static TP GetMain(const StringC& pointId, DB*);

    static bool CheckIfTechPointExists(const StringC& pointId, ODM::CoordClassMaskT, DB*, bool showMessage);
    static TP CheckIfTechPointExistsRef(const StringC& pointId, ODM::CoordClassMaskT, DB*, bool showMessage);
    static ODM::DbFeatureRefC CheckIfFeatureExistsRef(const StringC& featureId, DB*, bool showMessage);
    static ODM::CoordClassMaskT MapCC2CCF(SDI::PositionC::CoordinateClassEnumT e) { return ODM::ToClassMask(e); }
    // Positions and geometry; false: not enough coordinates, output unchanged
    static bool GetPosition(const TP&, SDI::PositionC&);
    static bool MapPosition2GeoPoint(const SDI::PositionC&, GMP::Point3DC&);
    static bool MapTechPoint2GeoPoint(const TP&, GMP::Point3DC&);

    // By the vertex id
    static TP GetTechPointRefFromPoint3DC(const GMP::Point3DC&, DB*);

    static void GetHeightsOfGeoPoint(const GMP::Point3DC&, double& orthometric, bool& hasOrthometric,
                                     double& ellipsoidal, bool& hasEllipsoidal);
    // Measurement that produced a point
    static bool GetWmxMeasurmentForTechPnt(DB*, const TP&, ODM::DbWMXMeasurementRefC&, SDI::WMXMeasDataC&,
                                           bool showMessage = false);
    // Codes
    static ODM::DbCodeDescriptorRefC GetCode(const StringC& codeId, ODM::DbCodeDescriptorC::IntendedUseKindT,
                                             bool createIfMissing, DB*, bool ownTransaction,
                                             unsigned long* uniqueId = nullptr);
    // Backsights measured before their coordinates were known; see UnknownBsPointController.h
    static bool CheckUnknownBacksightPoint(DB*, const TP& stored, bool silent);
};
} // namespace ABL
