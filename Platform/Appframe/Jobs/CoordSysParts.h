#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Baselink/Files/PathMap.h"
#include "Jobstore/DbCoordSystem.h"
#include "Unitswap/Converter.h"

#include <optional>

// What the instrument's coordinate systems are made of. See docs/coordinate-systems.md.
namespace ABL {
// Records of the coordinate-system database that several systems may share; null: none
struct CoordSysPartsT {
    ODM::DbTransformationRefC preTransformation{};
    ODM::DbEllipsoidRefC ellipsoid{};
    ODM::DbProjectionRefC projection{};
    ODM::DbGeoidModelRefC geoid{};
    ODM::DbCSCSModelRefC cscs{};
};

// Both outside a transaction. The first adds what the database lacks of Resources/coordinate-systems.tsv, the second
// the geoid and CSCS files that have come into the instrument's memories.
void ProvideStandardParts();
void RegisterModelFiles();

// The path of a geoid or CSCS file, in the instrument or else on the card
std::optional<std::string> FindModelFile(CPI::FileTypeT, const std::string& fileName);

// The last record of that name in the coordinate-system database, ignoring case; null: none
template <class RecordT>
ODM::DbRefT<RecordT> FindCoordSysRecord(const StringC& name)
{
    ODM::DbRefT<RecordT> found;
    const auto* const systems = AppSystemInfoC::GetCoordSysDatabase();
    TransactionManagerC::RunRead([&] {
        for (const auto& record : ODM::DbExtentT<RecordT>(systems).SetupIterator())
            if (UTL::Compare(record->GetName(), name, true) == 0)
                found = record;
        return true;
    });
    return found;
}

// Empty for none
template <class RecordT>
StringC GetRecordName(const ODM::DbRefT<RecordT>& record)
{
    StringC name;
    if (!record.IsNull())
        TransactionManagerC::RunRead([&] {
            name = record->GetName();
            return true;
        });
    return name;
}
} // namespace ABL
