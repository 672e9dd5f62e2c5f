#include "Jobstore/DbFeature.h"

#include "Jobstore/DbGenericResult.h"
#include "Jobstore/Records.h"
#include "Jobstore/Results.h"
#include "Jobstore/Session.h"

#include <span>

namespace ODM {
DbFeatureC* DbFeatureC::CreateFeature(DbDatabaseC* database, const DbFeatureC* prototype)
{
    return Create(database, prototype);
}

DbGenericResultC* DbFeatureC::GetGenericResult(const char* name)
{
    return OpenResult(ResultsC::RS_Result, name ? name : "");
}

const DbGenericResultC* DbFeatureC::PeekGenericResult(const char* name) const
{
    return PeekResult(ResultsC::RS_Result, name ? name : "");
}

void DbFeatureC::SetGenericResult(const DbGenericResultC& result)
{
    StoreResult(ResultsC::RS_Result, result);
}

GMP::RefCountPtrC<GMP::GeometryBaseC> DbFeatureC::GetGeometry() const
{
    Complete();
    if (m_poGeometry || !m_pstrGeometry || m_pstrGeometry->empty())
        return m_poGeometry;
    m_poGeometry = GMP::LoadGeometry(std::as_bytes(std::span(*m_pstrGeometry)));
    if (!m_poGeometry)
        throw DbErrorC(DbErrorC::EK_Damaged,
                       "The job is damaged: the geometry of '" + UTL::ToUtf8(m_strFeatureId) + "' cannot be read.");
    return m_poGeometry;
}

void DbFeatureC::SetGeometry(const GMP::RefCountPtrC<GMP::GeometryBaseC>& geometry)
{
    std::string stored;
    if (geometry) {
        const std::vector<std::byte> bytes = GMP::SaveGeometry(*geometry);
        stored.assign(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    }
    BeginChange();
    m_pstrGeometry = std::make_shared<const std::string>(std::move(stored));
    m_poGeometry = geometry;
    m_lGeometryType = geometry ? geometry->GetGeometryType() : GMP::GeometryBaseC::GT_UNKNOWN;
    m_oGeometryChanged.value = true;
}

const DbCodeInstanceSetC* DbFeatureC::GetCodeInstanceSet() const
{
    return GetSet<DbCodeInstanceSetC>("feature_id");
}

const DbFeatureRelationSetC* DbFeatureC::GetParentFeatureRelationSet() const
{
    return GetSet<DbFeatureRelationSetC>("child_id");
}

const DbFeatureRelationSetC* DbFeatureC::GetChildFeatureRelationSet() const
{
    return GetSet<DbFeatureRelationSetC>("parent_id");
}

void DbFeatureC::Exchange(DbRowC& row)
{
    using D = SDI::DisplayAttributesC;
    row("feature_id", m_strFeatureId)("feature_type", m_eFeatureType)("geometry_type", m_lGeometryType);
    row.Time("creation_time", m_dCreationTime).Time("modification_time", m_dModificationTime);
    row("status", m_ulStatus)("stored_point_kind", m_lStoredPointKind);
    row("colour", m_oDisplayAttributes, &D::GetColour, &D::SetColour);
    row("line_style", m_oDisplayAttributes, &D::GetLineStyle, &D::SetLineStyle);
    row("line_thickness", m_oDisplayAttributes, &D::GetLineThickness, &D::SetLineThickness);
}

void DbFeatureC::Complete() const
{
    DbObjectC::Complete();
    if (m_pstrGeometry || GetUniqueId() == 0)
        return;
    ReaderC reader(GetLink());
    StatementC statement(reader.GetConnection(), "SELECT data FROM feature_geometry WHERE feature_id=?");
    statement.SetInteger(1, static_cast<long long>(GetUniqueId()));
    m_pstrGeometry = std::make_shared<const std::string>(statement.Step() ? statement.GetBlob(0) : std::string_view());
}

void DbFeatureC::WriteParts(ConnectionC& connection)
{
    if (!m_pstrGeometry || !std::exchange(m_oGeometryChanged.value, false))
        return;
    StatementC statement(connection, m_pstrGeometry->empty()
                                         ? "DELETE FROM feature_geometry WHERE feature_id=?1"
                                         : "INSERT OR REPLACE INTO feature_geometry(feature_id, data) VALUES(?1, ?2)");
    statement.SetInteger(1, static_cast<long long>(GetUniqueId()));
    if (!m_pstrGeometry->empty())
        statement.SetBlob(2, *m_pstrGeometry);
    statement.Run();
}

void DbFeatureC::ForgetParts()
{
    m_pstrGeometry.reset();
    m_poGeometry.Reset();
    m_oGeometryChanged.value = false;
}

DbFeatureRelationC* DbFeatureRelationC::CreateFeatureRelation(DbDatabaseC* database,
                                                              const DbFeatureRelationC* prototype)
{
    return Create(database, prototype);
}

void DbFeatureRelationC::Exchange(DbRowC& row)
{
    row("parent_id", m_oParentFeature)("child_id", m_oChildFeature);
    row("child_roles", m_ulRolesOfChildFlag)("child_sequence", m_lChildSequenceNumber);
}

DbRoadPathStationC* DbRoadPathStationC::CreateRoadPathStation(DbDatabaseC* database,
                                                              const DbRoadPathStationC* prototype)
{
    return Create(database, prototype);
}

void DbRoadPathStationC::Exchange(DbRowC& row)
{
    row("feature_id", m_oFeature)("path_index", m_ulPathIndex);
    row("start_station", m_dStartStation)("end_station", m_dEndStation);
}

DbRoadStationEquationC* DbRoadStationEquationC::CreateRoadStationEquation(DbDatabaseC* database,
                                                                          const DbRoadStationEquationC* prototype)
{
    return Create(database, prototype);
}

void DbRoadStationEquationC::Exchange(DbRowC& row)
{
    row("centreline_id", m_oCentreline)("scope_id", m_lStationScopeId);
    row("station_back", m_lStationBack)("station_ahead", m_lStationAhead);
}

DbRoadStationingC* DbRoadStationingC::CreateRoadStationing(DbDatabaseC* database, const DbRoadStationingC* prototype)
{
    return Create(database, prototype);
}

void DbRoadStationingC::Exchange(DbRowC& row)
{
    row("polyline_id", m_oPolyline)("segment_number", m_lSegmentNumber);
    row("station_from", m_lStationFrom)("station_to", m_lStationTo);
}

DbRoadSuperElevationC* DbRoadSuperElevationC::CreateRoadSuperElevation(DbDatabaseC* database,
                                                                       const DbRoadSuperElevationC* prototype)
{
    return Create(database, prototype);
}

void DbRoadSuperElevationC::Exchange(DbRowC& row)
{
    row("feature_id", m_oFeature).Time("station", m_dStation);
    row("super_elevation", m_dSuperElevation)("shift_right", m_dShiftRight)("shift_height", m_dShiftHeight);
}
} // namespace ODM
