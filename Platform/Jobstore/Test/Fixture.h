#pragma once

#include "Jobstore/DbApplication.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace ODM {
// A folder with one open job
class JobTest : public testing::Test {
protected:
    JobTest()
    {
        std::filesystem::remove_all(m_strFolder);
        std::filesystem::create_directories(m_strFolder);
        m_oConnection.Connect(m_strFolder.c_str());
        CreateJob(L"Harbour");
        Open(m_oJob, "Harbour");
    }

    ~JobTest() override
    {
        m_oJob.Close();
        std::filesystem::remove_all(m_strFolder);
    }

    std::string CreateJob(const StringC& name)
    {
        DbDatabaseInfoC info;
        info.SetJobName(name);
        m_oConnection.CreateDatabase(info);
        return info.GetDatabaseName();
    }

    void Open(DbDatabaseC& database, const char* name, long access = AS_ReadWrite)
    {
        database.UseConnection(&m_oConnection);
        database.Open(name, access);
    }

    // In the running transaction
    static DbTechnicalPointC* AddPoint(DbDatabaseC& job, const StringC& id, double north = 0, double east = 0,
                                       long coordinateClass = SDI::PositionC::CC_Measured)
    {
        DbAbstractPointC* abstract = DbAbstractPointC::CreateAbstractPoint(&job);
        abstract->SetPointId(id);
        DbTechnicalPointC* point = DbTechnicalPointC::CreateTechnicalPoint(&job);
        point->SetAbstractPoint(abstract);
        SDI::PositionC position(SDI::LOCAL_GRID, {north, east, 10});
        position.SetCoordinateClass(coordinateClass);
        point->SetPosition(position);
        return point;
    }

    DbTechnicalPointRefC StorePoint(const StringC& id, double north = 0, double east = 0)
    {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        const DbTechnicalPointRefC point = AddPoint(m_oJob, id, north, east);
        transaction.Commit();
        return point;
    }

    // Ids of the points in this order, as the transaction of the moment sees them
    std::vector<StringC> GetPointIds(const DbTechnicalPointSortCriterionC& sort = {})
    {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        std::vector<StringC> ids;
        for (const DbTechnicalPointRefC& point : DbTechnicalPointExtentC(&m_oJob).SetupIterator(sort))
            ids.push_back(point->GetAbstractPoint()->GetPointId());
        return ids;
    }

    // The kind of the error that the action throws, 0 for none
    template <class F>
    static long GetError(F action)
    {
        try {
            action();
        } catch (const DbErrorC& error) {
            return error.GetKind();
        }
        return 0;
    }

    const std::string m_strFolder = std::filesystem::temp_directory_path() / ("Jobs" + std::to_string(getpid()));
    DbConnectionC m_oConnection;
    DbDatabaseC m_oJob;
};

using IdsT = std::vector<StringC>;
} // namespace ODM
