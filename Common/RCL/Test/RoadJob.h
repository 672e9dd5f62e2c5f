#pragma once

#include "Common/RCL/JobWriter.h"
#include "Common/RCL/Test/Road.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbTransaction.h"

#include <filesystem>

namespace RCL {
// A road job in a folder of its own
class RoadJobC {
public:
    RoadJobC(const StringC& name, const std::string& folder, long subKind = 0) : m_strFolder(folder)
    {
        std::filesystem::create_directories(m_strFolder);
        m_oConnection.SelectStorageType("Korvel_GeoDB4");
        m_oConnection.Connect(m_strFolder.c_str());
        ODM::DbDatabaseInfoC info;
        info.SetJobName(name);
        info.SetSubKind(subKind);
        m_oConnection.CreateDatabase(info);
        database.UseConnection(&m_oConnection);
        database.Open(info);
    }

    // All changes of a test go through here.
    template <class Write>
    auto Change(Write write)
    {
        ODM::DbTransactionC transaction;
        transaction.Begin(true, false);
        const auto result = write();
        transaction.Commit();
        return result;
    }

    ODM::DbFeatureRefC AddStringline(const StringC& name, const GMP::RefCountPtrC<GMP::Polyline3DC>& polyline,
                                     double firstStation = 0)
    {
        return Change([&] { return WriteStringline(database, name, polyline, firstStation); });
    }

    // The first stringline is the centreline.
    ODM::DbFeatureRefC AddLayer(const StringC& name, const std::vector<ODM::DbFeatureRefC>& lines)
    {
        std::vector<LayerLineT> members;
        for (const ODM::DbFeatureRefC& line : lines)
            members.push_back({line, members.empty() ? ODM::DbFeatureRelationC::FR_Centreline : 0UL});
        return Change([&] { return WriteLayer(database, name, members); });
    }

    const char* GetFolder() const { return m_strFolder.c_str(); }
    std::string GetCacheFile() const { return m_strFolder + "/" + database.GetDBName() + ".X30"; }

    ODM::DbDatabaseC database;

private:
    std::string m_strFolder;
    ODM::DbConnectionC m_oConnection;
};
} // namespace RCL
