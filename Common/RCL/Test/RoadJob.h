#pragma once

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
        return Change([&] {
            const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&database);
            feature->SetFeatureId(name);
            feature->SetGeometry(polyline);
            ODM::DbRoadStationingC* stationing = ODM::DbRoadStationingC::CreateRoadStationing(&database);
            stationing->SetPolyline(feature);
            stationing->SetStationFrom(std::lround(firstStation * 10000));
            stationing->SetStationTo(std::lround((firstStation + polyline->GetLength()) * 10000));
            return feature;
        });
    }

    // The first stringline is the centreline.
    ODM::DbFeatureRefC AddLayer(const StringC& name, const std::vector<ODM::DbFeatureRefC>& lines)
    {
        return Change([&] {
            const ODM::DbFeatureRefC layer = ODM::DbFeatureC::CreateFeature(&database);
            layer->SetFeatureId(name);
            layer->SetFeatureType(ODM::DbFeatureC::FT_Layer);
            for (const ODM::DbFeatureRefC& line : lines) {
                ODM::DbFeatureRelationC* relation = ODM::DbFeatureRelationC::CreateFeatureRelation(&database);
                relation->SetParentFeature(layer);
                relation->SetChildFeature(line);
                relation->SetChildSequenceNumber(&line - lines.data() + 1);
                if (&line == lines.data())
                    relation->ModifyRolesOfChildFlag(ODM::DbFeatureRelationC::FR_Centreline, 0);
            }
            return layer;
        });
    }

    const char* GetFolder() const { return m_strFolder.c_str(); }
    std::string GetCacheFile() const { return m_strFolder + "/" + database.GetDBName() + ".X30"; }

    ODM::DbDatabaseC database;

private:
    std::string m_strFolder;
    ODM::DbConnectionC m_oConnection;
};
} // namespace RCL
