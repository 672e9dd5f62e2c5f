#pragma once

#include "Applications/Common/DXFImport/Reader.h"
#include "Common/Converters/Run.h"
#include "Jobstore/DbRecord.h"

#include <filesystem>

namespace DXF {
// The last numbers that imports have given in a job: the result of its attachment of the same name
struct DbJobAccessor : ODM::DbRecordC {
    static constexpr const char* NAME = "DXFImporter";
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return NAME; }

    KeyT<unsigned long> LastPointId{this, "_LastPoinId"};
    KeyT<unsigned long> LastBlockId{this, "_LastBlockId"};
    KeyT<unsigned long> LastLineId{this, "_LastLineId"};
};

struct CountsT {
    unsigned long points = 0, blocks = 0, lines = 0, passedOver = 0;
};

// A drawing into a job, as control points and lines that are coded by their layers. The file is read through first, so
// BadFileT leaves the job as it was. After EXP::FailureT and ODM::DbErrorC the job holds the first entities, each
// whole.
CountsT Import(const std::filesystem::path&, const SettingsT&, ODM::DbDatabaseC&, EXP::RunC&);
} // namespace DXF
