#pragma once

#include "Common/Converters/Run.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

#include <filesystem>

// The coordinate system of a job: UTM on WGS 84, in zone 32. In a transaction
inline ODM::DbTransformationSetRefC AddUtm32(ODM::DbDatabaseC& job)
{
    using namespace ODM;
    const DbTransformationSetRefC set = DbTransformationSetC::CreateTransformationSet(&job);
    set->SetName(L"UTM 32");
    set->SetKind(DbTransformationSetC::TS_Classic3D);
    set->SetReferenceEllipsoid(DbEllipsoidC::CreateEllipsoid(&job));
    set->GetReferenceEllipsoid()->SetName(L"WGS 84");
    set->GetReferenceEllipsoid()->SetSemiMajorAxis(6378137);
    set->GetReferenceEllipsoid()->SetFlattening(1 / 298.257223563);
    DbUtmPrjParamC zone;
    zone.SetZoneNumber(32);
    set->SetProjection(DbProjectionC::CreateProjection(&job));
    set->GetProjection()->SetName(L"P");
    set->GetProjection()->SetProjectionParameters(zone);
    return set;
}

// A job of its own without an instrument, and what a survey leaves in it. Everything but Change is for use inside
// Change.
class ExchangeJobC : public ODM::DbDatabaseC {
public:
    using PointT = ODM::DbTechnicalPointRefC;
    using P = SDI::PositionC;

    explicit ExchangeJobC(const std::filesystem::path& folder = std::filesystem::current_path())
    {
        static int s_iJobs = 0;
        ODM::DbConnectionC jobs;
        jobs.Connect(folder.c_str());
        ODM::DbDatabaseInfoC info;
        info.SetJobName(L"Job" + std::to_wstring(++s_iJobs));
        jobs.CreateDatabase(info);
        UseConnection(&jobs);
        Open(info);
    }

    static void Change(const std::function<void()>& change)
    {
        ODM::DbTransactionC transaction;
        transaction.Begin();
        change();
        transaction.Commit();
    }

    PointT AddPoint(const StringC& id, P position, long coordinateClass = P::CC_Measured)
    {
        auto& owner = m_aoOwners[id];
        if (owner.IsNull()) {
            owner = ODM::DbAbstractPointC::CreateAbstractPoint(this);
            owner->SetPointId(id);
        }
        const PointT point = ODM::DbTechnicalPointC::CreateTechnicalPoint(this);
        position.SetCoordinateClass(coordinateClass);
        point->SetAbstractPoint(owner);
        point->SetPosition(position);
        point->SetTimeStamp(TIME);
        return point;
    }

    PointT AddPoint(const StringC& id, double east, double north, double height, long coordinateClass = P::CC_Measured)
    {
        const bool isFlat = std::isnan(height);
        return AddPoint(id, {isFlat ? SDI::LOCAL_GRID_2D : SDI::LOCAL_GRID, {north, east, isFlat ? 0 : height}},
                        coordinateClass);
    }

    ODM::DbCodeInstanceRefC AddCode(const ODM::DbRefAnyC& owner, const StringC& id, const StringC& description = {},
                                    const StringC& group = {},
                                    const std::vector<std::pair<StringC, ODM::DbVariantC>>& attributes = {})
    {
        auto& code = m_aoCodes[id];
        if (code.IsNull()) {
            code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(this);
            code->SetCodeId(id);
            code->SetDescription(description);
        }
        if (!group.empty()) {
            code->SetCodeGroup(ODM::DbCodeGroupC::CreateCodeGroup(this));
            code->GetCodeGroup()->SetName(group);
        }
        const ODM::DbCodeInstanceRefC instance = ODM::DbCodeInstanceC::CreateCodeInstance(owner);
        instance->SetDescriptor(code);
        instance->SetLastEditTime(TIME);
        for (const auto& [name, value] : attributes) {
            auto* const attribute = ODM::DbCodeAttributeInstanceC::CreateCodeAttributeInstance(instance);
            attribute->SetCodeAttributeDescriptor(ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(this));
            attribute->GetCodeAttributeDescriptor()->SetAttrDescrName(name);
            attribute->SetAttributeValue(value);
        }
        return instance;
    }

    template <class GeometryT = GMP::Polyline2DC, class... SegmentsT>
    ODM::DbFeatureRefC AddFeature(const StringC& id, const SegmentsT&... segments)
    {
        const auto geometry = UTL::MakeRef<GeometryT>();
        (geometry->AddSegment(segments), ...);
        const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(this);
        feature->SetFeatureId(id);
        feature->SetGeometry(geometry);
        return feature;
    }

    static GMP::Point3DC Vertex(const PointT& point)
    {
        const P& at = point->GetPosition();
        GMP::Point3DC vertex(at.GetEast(), at.GetNorth(), at.GetNumOfDimensions() == 3 ? at.GetHeight() : NAN);
        vertex.SetID(point.GetUniqueId());
        return vertex;
    }

    static GMP::CircularArcC Arc(const GMP::Point3DC& from, const GMP::Point3DC& to, const GMP::Point3DC& centre,
                                 bool isClockwise)
    {
        GMP::CircularArcC arc;
        arc.Create(from, to, centre, isClockwise, 0.001);
        return arc;
    }

    ODM::DbInstrumentInfoRefC AddInstrument(long group, const std::string& type, const std::string& serialNumber)
    {
        SDI::InstrumentInfoDataC data;
        data.SetInstrumentType(type);
        data.SetInstrumentSerialNum(serialNumber);
        const ODM::DbInstrumentInfoRefC instrument = ODM::DbInstrumentInfoC::CreateInstrumentInfo(this);
        instrument->SetInstrumentGroup(group);
        instrument->SetInstrumentInfoData(data);
        return instrument;
    }

    // Each counts for the observations that follow.
    void Calibrate(const ODM::DbInstrumentInfoRefC& instrument, double collimation = 0)
    {
        SDI::WMXCalibrationDataC errors;
        errors.SetHzCollimationError(collimation);
        m_oCalibration = ODM::DbWMXCalibrationC::CreateWMXCalibration(this);
        m_oCalibration->SetInstrumentInfo(instrument);
        m_oCalibration->SetWMXCalibrationData(errors);
        if (m_oCorrection.IsNull())
            m_oCorrection = ODM::DbWMXCorrectionC::CreateWMXCorrection(this);
    }

    // The instrument stands 1.5 m high.
    void Occupy(const PointT& station, long method, double orientation = 0)
    {
        SDI::WMXSetupDataC data;
        data.SetSetupMethod(method);
        data.SetInstrumentHeight(1.5F);
        data.SetDeltaAzimuthCorrection(orientation);
        m_oSetup = ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(this);
        m_oSetup->SetWMXSetupData(data);
        m_oSetup->SetStationTechPoint(station);
    }

    // To a pole of 2 m; without a distance when that is 0
    ODM::DbWMXMeasurementRefC Observe(const PointT& result, double hz, double zenith, double slope,
                                      unsigned long application = 0)
    {
        SDI::WMXMeasDataC data;
        data.SetHorizontalAngle(hz);
        data.SetVerticalAngle(zenith);
        data.SetSlopeDistance(slope);
        if (slope > 0)
            data.ModifyMeasurementStatus(data.MS_SlopeDistance, 0);
        data.SetReflectorHeight(2);
        data.SetFaceKind(data.FK_Face1);
        data.SetEDMKind(data.EK_IR);
        data.SetTimeStamp(TIME);
        const ODM::DbWMXMeasurementRefC measurement = ODM::DbWMXMeasurementC::CreateWMXMeasurement(this);
        measurement->SetWMXMeasData(data);
        measurement->SetResultTechPoint(result);
        measurement->SetWMXInstrumentSetup(m_oSetup);
        measurement->SetWMXCalibration(m_oCalibration);
        measurement->SetWMXCorrection(m_oCorrection);
        if (application != 0)
            measurement->SetApplication(AddApplication(application));
        return measurement;
    }

    ODM::DbApplicationRefC AddApplication(unsigned long type)
    {
        const ODM::DbApplicationC application(L"Run", ODM::DbApplicationC::AD_Survey, type);
        return ODM::DbApplicationC::CreateApplication(this, &application);
    }

    // 1 January 2000, 18:00
    static constexpr double TIME = 51544.75;

private:
    std::map<StringC, ODM::DbAbstractPointRefC> m_aoOwners;
    std::map<StringC, ODM::DbCodeDescriptorRefC> m_aoCodes;
    ODM::DbWMXCalibrationRefC m_oCalibration;
    ODM::DbWMXCorrectionRefC m_oCorrection;
    ODM::DbWMXInstrumentSetupRefC m_oSetup;
};
