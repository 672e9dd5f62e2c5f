#include "Jobstore/DbPoint.h"

#include "Jobstore/PointQueries.h"
#include "Jobstore/Records.h"
#include "Jobstore/Results.h"

namespace ODM {
namespace {
void ExchangeQuality(DbFieldsC& fields, SDI::PositionC& position)
{
    using Q = SDI::QMatrixC;
    using C = SDI::CoordinateQualityC;
    C quality = position.GetQuality();
    SDI::UndulationMementoC undulation = position.GetUndulationMemento();
    // Most positions need no more than an empty blob.
    if (fields.IsReading() || quality != C()) {
        Q q = quality.GetQMatrix();
        fields("status", quality, &C::GetStatus, &C::SetStatus)("m0", quality, &C::GetMeanError, &C::SetMeanError);
        fields("11", q, &Q::GetQ11, &Q::SetQ11)("12", q, &Q::GetQ12, &Q::SetQ12)("13", q, &Q::GetQ13, &Q::SetQ13);
        fields("22", q, &Q::GetQ22, &Q::SetQ22)("23", q, &Q::GetQ23, &Q::SetQ23)("33", q, &Q::GetQ33, &Q::SetQ33);
        quality.SetQMatrix(q);
    }
    if (fields.IsReading() || undulation != SDI::UndulationMementoC()) {
        float value = undulation.GetUndulation();
        long datum = undulation.GetDatumKind();
        bool valid = undulation.IsValid();
        fields("undulation", value)("undulation datum", datum)("undulation valid", valid);
        undulation = SDI::UndulationMementoC(value, datum, static_cast<long>(valid));
    }
    position.SetQuality(quality);
    position.SetUndulationMemento(undulation);
}

void ExchangePosition(DbRowC& row, SDI::PositionC& position)
{
    using P = SDI::PositionC;
    using R = SDI::CrsC;
    using O = SDI::CoordinatePointC;
    if (row.GetMode() == DbRowC::RM_Read)
        position = P();
    row("class", position, &P::GetCoordinateClass, &P::SetCoordinateClass);
    row("sub_class", position, &P::GetCoordinateSubClass, &P::SetCoordinateSubClass);
    row("source_pos", position, &P::GetCoordinateSourcePos, &P::SetCoordinateSourcePos);
    row("source_hgt", position, &P::GetCoordinateSourceHgt, &P::SetCoordinateSourceHgt);
    row("instrument_group", position, &P::GetInstrumentGroup, &P::SetInstrumentGroup);
    R& crs = position.GetCRS();
    row("system_kind", crs, &R::GetSystemKind, &R::SetSystemKind)("datum_kind", crs, &R::GetDatumKind,
                                                                  &R::SetDatumKind);
    row("height_kind", crs, &R::GetHeightKind, &R::SetHeightKind);
    O& ordinates = position.GetCoords();
    row("ord1", ordinates, &O::GetOrd1, &O::SetOrd1)("ord2", ordinates, &O::GetOrd2, &O::SetOrd2);
    row("ord3", ordinates, &O::GetOrd3, &O::SetOrd3);
    row.Blob("quality", [&](DbFieldsC& fields) { ExchangeQuality(fields, position); });
}
} // namespace

DbAbstractPointC* DbAbstractPointC::CreateAbstractPoint(DbDatabaseC* database, const DbAbstractPointC* prototype)
{
    return Create(database, prototype);
}

void DbAbstractPointC::SetPointId(const StringC& id)
{
    if (id.size() > MAX_POINT_ID)
        throw DbErrorC(DbErrorC::EK_InvalidArgument, "Point id '" + UTL::ToUtf8(id) + "' is too long.");
    Set(m_strPointId, id);
}

const DbCodeInstanceSetC* DbAbstractPointC::GetCodeInstanceSet() const
{
    return GetSet<DbCodeInstanceSetC>("abstract_point_id");
}

const DbTechnicalPointSetC* DbAbstractPointC::GetTechnicalPointSet() const
{
    return GetSet<DbTechnicalPointSetC>("abstract_id");
}

void DbAbstractPointC::Exchange(DbRowC& row)
{
    row("point_id", m_strPointId)("status", m_ulStatus);
}

DbTechnicalPointC* DbTechnicalPointC::CreateTechnicalPoint(DbDatabaseC* database, const DbTechnicalPointC* prototype)
{
    return Create(database, prototype);
}

const DbWMXMeasurementSetC* DbTechnicalPointC::GetWMXMeasurementSet() const
{
    return GetSet<DbWMXMeasurementSetC>("result_point_id");
}

DbGenericResultC* DbTechnicalPointC::GetGenericResult(const char*)
{
    return OpenResult(ResultsC::RS_Result, nullptr);
}

void DbTechnicalPointC::Exchange(DbRowC& row)
{
    row("abstract_id", m_oAbstractPoint)("creator_id", m_oCreatorApplication).Time("time_stamp", m_dTimeStamp);
    row("status", m_ulStatus)("averaging_status", m_ulAveragingStatus);
    ExchangePosition(row, m_oPosition);
    row.Blob("gps", [&](DbFieldsC& fields) {
        if (fields.IsReading())
            m_bGPSMeasData = !fields.GetFields().empty();
        if (fields.IsReading() || m_bGPSMeasData)
            ODM::Exchange(fields, m_oGPSMeasData);
    });
    row.Key("point_id", [&] {
        return DbValueT(m_oAbstractPoint.IsNull() ? std::string() : UTL::ToUtf8(m_oAbstractPoint->GetPointId()));
    });
}
} // namespace ODM
