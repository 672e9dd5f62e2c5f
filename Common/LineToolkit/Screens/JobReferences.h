#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"
#include "Jobstore/Fwd.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/ListIterator.h"

#include <memory>

// The lines and areas of a job as references. Nothing here shows a message.
namespace GTK {
// Whose texts the toolkit uses, whoever calls it
inline constexpr unsigned long TEXTS = CMD::ReferenceLine;

// Which references are offered and accepted
struct ReferenceFilterT {
    bool only2D = false;
    bool polylinesOnly = true;
    bool linesAndArcsOnly = true;
};

// Inside a transaction. Empty: it is neither line nor area
std::optional<ReferenceTypeT> GetReferenceType(const ODM::DbFeatureC&);

// Inside a transaction: the feature as it runs now (ABL::ReadOutline), with its name and start chainage. Null: it has
// no element or a gap, or is an open area. Throws CVT::ErrorC for a point that cannot be brought into the local grid.
std::unique_ptr<GtkReferenceGeometryC> ReadReference(const ODM::DbFeatureRefC&, ODM::DbDatabaseC&);

// Inside a transaction: whether the reference is a 3D copy of a measured line that runs elsewhere by now
bool IsCopyOutdated(const ODM::DbFeatureC&, const GtkReferenceGeometryC& copy, ODM::DbDatabaseC&);

// Inside a transaction: that of a line of a road job, by its stationing
double GetRoadStartChainage(const ODM::DbFeatureRefC&, ODM::DbDatabaseC&);

// Inside a transaction. Whether the feature's record says what the reference is; and makes it so.
bool IsRecordUpToDate(const ODM::DbFeatureC&, const GtkReferenceGeometryC&);
void WriteRecord(ODM::DbFeatureC&, const GtkReferenceGeometryC&);

// It has elements and no gap, and an area is closed; in plan and in the profile
bool IsSound(const GtkReferenceGeometryC&);

// An id of at most 16 characters that no feature of the job has: ROAD, else ROAD_2, ROAD_3 …
StringC CheckAndCreateFeatureId(const StringC& wish, ODM::DbDatabaseC*);

struct GtkReferenceRowDataC {
    StringC name;
    ReferenceTypeT type;
    ODM::DbFeatureRefC feature;
};

// By name; read by Refresh
class GtkReferencesListIteratorC : public GUI::RowListIteratorC<GtkReferenceRowDataC> {
public:
    // Null: the list is empty
    void SetSource(ODM::DbDatabaseC*, const ReferenceFilterT&);

    // False: it is not in the list
    bool Select(const ODM::DbFeatureRefC&);

private:
    void Fill() override;
    const StringC& GetKey(const GtkReferenceRowDataC& row) const override { return row.name; }

    ABL::JobPtrC m_poJob;
    ReferenceFilterT m_oFilter;
};
} // namespace GTK
