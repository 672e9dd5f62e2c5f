#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/WMX/Traverse/Records.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Toolbox/VersionInfo.h"

#include <functional>

// The ground that the traverse's work on a job stands on: transactions, points, the record of a traverse.
namespace TRA {
inline constexpr unsigned long APPLICATION = CMD::Traverse;
SDI::VersionInfoC GetVersion();
StringC Text(unsigned short token);

using PointRefT = ODM::DbTechnicalPointRefC;
using MeasRefT = ODM::DbWMXMeasurementRefC;
using ResultRefT = ODM::DbPointResultRefC;
using SetupRefT = ODM::DbWMXInstrumentSetupRefC;

// Thrown inside Read or Write: the work cannot be done, for the reason that the message gives.
struct FaultT {
    ABL::MsgDefC message;
};

// One transaction, whole or not at all. False: it has failed, and the user was told once it had ended; with a failure
// given, by that message, which takes the reason as its argument.
bool Read(const std::function<void()>&, const ABL::MessageIdT* failure = nullptr);
bool Write(const std::function<void()>&, const ABL::MessageIdT* failure = nullptr);

// Everything below needs a transaction.

// Empty for null
StringC GetPointId(const PointRefT&);
StringC GetPointId(const ResultRefT&);

bool IsSameId(const StringC&, const StringC&);
bool IsDeleted(const PointRefT&);

// A fault when it has been deleted
const PointRefT& Require(const PointRefT&);

// In the local grid; none without a plan position
std::optional<PointCoordC> GetCoord(const PointRefT&);

// The same; a fault when it is deleted, has no plan position or cannot be converted
PointCoordC RequireCoord(const PointRefT&);

// A fault when there is none
double CalcAzimuth(const PointRefT& from, const PointRefT& to);

// The first of that id and class that is not deleted; null: none
PointRefT FindPoint(ODM::DbDatabaseC*, const StringC& id, ODM::CoordClassMaskT);

// The new point stays out of averages.
PointRefT CreatePoint(ODM::DbDatabaseC*, const ODM::DbApplicationRefC& creator, const ODM::DbAbstractPointRefC&,
                      const SDI::PositionC&);

// Marks a position as computed by the traverse.
void SetOrigin(SDI::PositionC&, SDI::PositionC::CoordinateClassEnumT);

// With its attributes, unless the other point has a code already
void CopyCode(const PointRefT& from, const PointRefT& to, ODM::DbDatabaseC* jobOfTo);

// Both empty without a code
struct CodeT {
    StringC id;
    StringC description;
};
CodeT GetCode(const PointRefT&);

// A traverse in its job
struct TraverseT {
    ODM::DbDatabaseC* job = nullptr;
    ODM::DbApplicationRefC record{};

    PointRefT FindPoint(unsigned long uniqueId) const;
    MeasRefT FindMeasurement(unsigned long uniqueId) const;
    ResultRefT AddResult(const char* role, const PointRefT&) const;
};

// Whether the point has its coordinates from elsewhere than from the traverse's own measurements
bool IsKnown(const TraverseT&, const PointRefT&);

// A fault unless the point is known, with a plan position
void RequireKnown(const TraverseT&, const PointRefT&);

struct TraverseNamesT {
    StringC id{};
    StringC description{};
    StringC operatorName{};
};
TraverseT CreateTraverse(ODM::DbDatabaseC*, const TraverseNamesT&);
TraverseNamesT GetNames(const TraverseT&);
void SetNames(const TraverseT&, const TraverseNamesT&);

// "1/n"; the other text when nothing is left of the error
StringC AccuracyText(std::optional<long>, const StringC& withoutError);

void WriteMisclosure(SettingsRecordC::MisclosureT&, const AdjustResults&, const StringC& accuracyWithoutError);
std::optional<AdjustResults> ReadMisclosure(const SettingsRecordC&, const SettingsRecordC::MisclosureT&);
} // namespace TRA
