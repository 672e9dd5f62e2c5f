#pragma once

#include "Baselink/Config.h"

#include <string>

// Some records are the instrument's, whichever configuration set is in force: corrections, lights, display. A set in
// which the user has changed one while it was not in force has its own from then on, which comes and goes with the set;
// the others share the instrument's.
namespace NCF::OWN {
// What the record holds while that set is in force. False: it cannot be read
template <class Record>
bool Read(Record& oRecord, const CCF::ConfigSetPtrT& poSets);

// At once into force when the set is. A record that the set shares with others and that is as before stays shared
template <class Record>
bool Keep(Record& oRecord, const CCF::ConfigSetPtrT& poSets);

// That set has come into force
void FollowSet(const std::wstring& strSet);

// Empty: the set has the instrument's
std::string LoadFor(const CCF::ConfigSetPtrT& poSets, unsigned short unId);
bool StoreFor(const CCF::ConfigSetPtrT& poSets, unsigned short unId, const std::string& strBytes);

template <class Record>
bool Read(Record& oRecord, const CCF::ConfigSetPtrT& poSets)
{
    if (oRecord.get() != CPI::RC_OK)
        return false;
    const bool bInForce = !poSets || poSets->isActive();
    const std::string strBytes = bInForce ? std::string() : LoadFor(poSets, Record::ID);
    return strBytes.empty() || oRecord.fromBytes(strBytes) == CPI::RC_OK;
}

template <class Record>
bool Keep(Record& oRecord, const CCF::ConfigSetPtrT& poSets)
{
    if (!poSets || poSets->isActive())
        return oRecord.activate() == CPI::RC_OK;
    Record oBefore;
    return Read(oBefore, poSets) &&
           (oBefore.toBytes() == oRecord.toBytes() || StoreFor(poSets, Record::ID, oRecord.toBytes()));
}
} // namespace NCF::OWN
