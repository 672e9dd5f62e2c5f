#pragma once

#include "Common/StationBase/SetupAppl/SetupModel.h"

#include <functional>

// A setup from targets in the measurement job. Its records are made before the first target, whose measurement refers
// to them, and get the result when that is set. False: nothing was written, and the user has been told of a job error.
namespace WBL {
// The parts of a result that one choice of the results screen puts into force
struct ResultPartsT {
    // SetupModelC::ResultKindT
    long kind;
    unsigned short nameTok;
    bool position, height, orientation;

    static const ResultPartsT& Of(long kind);
};

// Of the points that the model's method writes
SDI::PositionC::CoordinateSourceEnumT GetTargetSetupSource(const SetupModelC&);

// Application record, station point and instrument setup, which is then the job's current one
bool BeginTargetSetup(SetupModelC&);

// The station that the instrument has now under another id. False also when the job has that id at another place than
// the result
bool RenameTargetSetup(SetupModelC&, const StringC& stationId);

// Deletes the point that was measured to a target, and the known point unless the job had it before
bool DiscardMeasurement(const SetupTargetT&);

// With its measured point; it stays in the list when that cannot be deleted
bool RemoveTarget(SetupModelC&, std::size_t index);

// Measured targets whose known points were corrected meanwhile count where these are now; one that was deleted is no
// target any more. True: something has changed
bool FollowKnownPoints(SetupModelC&);

// What was corrected may lie in two jobs at two places now. False: the user takes neither
bool ChooseCorrectedPoints(SetupModelC&);

// The instrument's setup, the targets' residuals and the results, together with what more is to be written
bool StoreSetupResults(SetupModelC&, const std::function<bool()>& more);

// The setup is given up: its station and measured points are deleted
void DiscardTargetSetup(SetupModelC&);
} // namespace WBL
