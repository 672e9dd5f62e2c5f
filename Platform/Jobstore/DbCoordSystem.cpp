#include "Jobstore/DbCoordSystem.h"

#include "Jobstore/Row.h"

namespace ODM {
namespace {
void Exchange(DbFieldsC& fields, const std::string& prefix, SDI::CoordinatePointC& point)
{
    double ordinates[] = {point.GetOrd1(), point.GetOrd2(), point.GetOrd3()};
    for (std::size_t i = 0; i < std::size(ordinates); ++i)
        fields((prefix + std::to_string(i + 1)).c_str(), ordinates[i]);
    point = SDI::CoordinatePointC(ordinates[0], ordinates[1], ordinates[2]);
}

void Exchange(DbFieldsC& fields, const std::string& prefix, DbTransformationControlPointC& point)
{
    StringC pointId = point.GetPointId();
    long coordinateClass = point.GetCoordinateClass();
    SDI::CrsC crs = point.GetCRS();
    long kinds[] = {crs.GetSystemKind(), crs.GetDatumKind(), crs.GetHeightKind()};
    SDI::CoordinatePointC coords = point.GetCoords();
    SDI::CoordinateQualityC quality = point.GetQuality();
    const SDI::QMatrixC& q = quality.GetQMatrix();
    float matrix[] = {q.GetQ11(), q.GetQ12(), q.GetQ13(), q.GetQ22(), q.GetQ23(), q.GetQ33()};
    float meanError = quality.GetMeanError();
    unsigned long status = quality.GetStatus();

    fields((prefix + "id").c_str(), pointId)((prefix + "class").c_str(), coordinateClass);
    for (std::size_t i = 0; i < std::size(kinds); ++i)
        fields((prefix + "crs" + std::to_string(i)).c_str(), kinds[i]);
    Exchange(fields, prefix + "ord", coords);
    fields((prefix + "status").c_str(), status)((prefix + "m0").c_str(), meanError);
    for (std::size_t i = 0; i < std::size(matrix); ++i)
        fields((prefix + "q" + std::to_string(i)).c_str(), matrix[i]);

    point.SetPointId(pointId);
    point.SetCoordinateClass(coordinateClass);
    point.SetCRS(SDI::CrsC(kinds[0], kinds[1], kinds[2]));
    point.SetCoords(coords);
    point.SetQuality({status, {matrix[0], matrix[1], matrix[2], matrix[3], matrix[4], matrix[5]}, meanError});
}

template <class P>
void ExchangeParameters(DbRowC& row, DbParametersT<P>& parameters, std::unique_ptr<P> (*make)(long))
{
    long kind = parameters.GetKind();
    row("kind", kind);
    if (row.GetMode() == DbRowC::RM_Read)
        parameters = DbParametersT<P>(make(kind));
    row.Blob("parameters", [&](DbFieldsC& fields) {
        if (parameters.Get())
            parameters.Get()->Exchange(fields);
    });
}
} // namespace

DbTransformationSetC* DbTransformationSetC::CreateTransformationSet(DbDatabaseC* database,
                                                                    const DbTransformationSetC* prototype)
{
    return Create(database, prototype);
}

void DbTransformationSetC::Exchange(DbRowC& row)
{
    row("name", m_strName)("kind", m_eKind)("status", m_ulStatus).Time("modification_time", m_dModificationTime);
    row("residual_distribution", m_lResidualDistributionKind)("target_datum", m_lTargetDatum);
    row("ellipsoid_id", m_oReferenceEllipsoid)("projection_id", m_oProjection)("geoid_id", m_oGeoidModel);
    row("cscs_id", m_oCSCSModel)("datum_trf_id", m_oDatumTransformation);
    row("projected_trf_id", m_oProjectedTransformation)("local_trf_id", m_oLocalTransformation);
}

DbTransformationC* DbTransformationC::CreateTransformation(DbDatabaseC* database, const DbTransformationC* prototype)
{
    return Create(database, prototype);
}

void DbTransformationC::SetTransformationParameters(const DbTrfParamC& parameters)
{
    DbParametersT<DbTrfParamC> copy(parameters);
    if (auto* hybrid = dynamic_cast<DbHybrid3dTrfParamC*>(copy.Get())) {
        hybrid->SetLocationTransformation(DbTransformationRefC(CheckReference(hybrid->GetLocationTransformation())));
        hybrid->SetHeightTransformation(DbTransformationRefC(CheckReference(hybrid->GetHeightTransformation())));
    }
    Set(m_oParameters, copy);
}

const DbControlPointPairSetC* DbTransformationC::GetControlPointPairSet() const
{
    return GetSet<DbControlPointPairSetC>("transformation_id");
}

void DbTransformationC::Exchange(DbRowC& row)
{
    row("name", m_strName)("status", m_ulStatus).Time("modification_time", m_dModificationTime);
    ExchangeParameters(row, m_oParameters, &MakeTrfParameters);
    auto* hybrid = dynamic_cast<DbHybrid3dTrfParamC*>(m_oParameters.Get());
    DbTransformationRefC location = hybrid ? hybrid->GetLocationTransformation() : DbTransformationRefC();
    DbTransformationRefC height = hybrid ? hybrid->GetHeightTransformation() : DbTransformationRefC();
    row("location_id", location)("height_id", height);
    if (hybrid) {
        hybrid->SetLocationTransformation(location);
        hybrid->SetHeightTransformation(height);
    }
}

DbProjectionC* DbProjectionC::CreateProjection(DbDatabaseC* database, const DbProjectionC* prototype)
{
    return Create(database, prototype);
}

void DbProjectionC::Exchange(DbRowC& row)
{
    row("name", m_strName)("status", m_ulStatus).Time("modification_time", m_dModificationTime);
    ExchangeParameters(row, m_oParameters, &MakePrjParameters);
}

DbEllipsoidC* DbEllipsoidC::CreateEllipsoid(DbDatabaseC* database, const DbEllipsoidC* prototype)
{
    return Create(database, prototype);
}

void DbEllipsoidC::Exchange(DbRowC& row)
{
    row("name", m_strName)("status", m_ulStatus).Time("modification_time", m_dLastModifiedTime);
    row("semi_major", m_dSemiMajorAxis)("flattening", m_dFlattening);
}

DbGeoidModelC* DbGeoidModelC::CreateGeoidModel(DbDatabaseC* database, const DbGeoidModelC* prototype)
{
    return Create(database, prototype);
}

void DbGeoidModelC::Exchange(DbRowC& row)
{
    row("name", m_strName)("file_name", m_strFileName)("original_file_name", m_strOriginalFileName);
    row("system_kind", m_lSystemKind)("datum_kind", m_lDatumKind);
}

DbCSCSModelC* DbCSCSModelC::CreateCSCSModel(DbDatabaseC* database, const DbCSCSModelC* prototype)
{
    return Create(database, prototype);
}

void DbCSCSModelC::Exchange(DbRowC& row)
{
    row("name", m_strName)("file_name", m_strFileName)("original_file_name", m_strOriginalFileName);
    row("model_kind", m_lModelKind);
}

DbControlPointPairC* DbControlPointPairC::CreateControlPointPair(DbDatabaseC* database,
                                                                 const DbControlPointPairC* prototype)
{
    return Create(database, prototype);
}

void DbControlPointPairC::Exchange(DbRowC& row)
{
    row("transformation_id", m_oTransformation)("status", m_ulStatus);
    row.Blob("data", [&](DbFieldsC& fields) {
        ODM::Exchange(fields, "source ", m_oSourcePoint);
        ODM::Exchange(fields, "destination ", m_oDestinationPoint);
        ODM::Exchange(fields, "residual ", m_oDestinationResidual);
    });
}
} // namespace ODM
