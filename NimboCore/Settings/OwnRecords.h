#pragma once

#include "Baselink/Config.h"

// Some records are the instrument's, whichever configuration set is in force: corrections, lights, display. What the
// user has changed there for a set that was not in force is the set's own from then on, and comes and goes with it; it
// shares the rest. What is typed together, such as the weather, is its own or shared as a whole.
namespace NCF::OWN {
// What the record holds while that set is in force. False: it cannot be read
template <class Record>
bool Read(Record& oRecord, const CCF::ConfigSetPtrT& poSets);

// At once into force when the set is
template <class Record>
bool Keep(Record& oRecord, const CCF::ConfigSetPtrT& poSets);

// Another set has become the active one, or its files have been replaced.
void FollowActiveSet();

// A record in force has changed: the active set's file gets what is its own.
void OnRecordChanged(unsigned short unId);
} // namespace NCF::OWN
