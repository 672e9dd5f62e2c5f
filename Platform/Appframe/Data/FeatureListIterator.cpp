#include "Appframe/Data/FeatureListIterator.h"

#include "Appframe/Jobs/CommonDbListIterator.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/EditUnits.h"

namespace ABL {
namespace {
constexpr unsigned long DELETED = 1;
constexpr unsigned long LINES = 1UL << GMP::GeometryBaseC::GT_POLYLINE2D | 1UL << GMP::GeometryBaseC::GT_POLYLINE3D;
constexpr unsigned long AREAS = 1UL << GMP::GeometryBaseC::GT_AREA2D;
enum ColumnT : short { CO_Name = 0, CO_Date = 1, CO_Time = 2 };

ODM::DbFeatureSortCriterionC SortCriterion(short order)
{
    constexpr long Creation = 0;
    constexpr long FeatureId = 1;
    using F = DMPointFilterSettingC;
    const bool isDown = order == F::SO_IdDown || order == F::SO_TimeDown;
    const bool isById = order == F::SO_IdUp || order == F::SO_IdDown;
    return {isDown ? ODM::SO_Descending : ODM::SO_Ascending, isById ? FeatureId : Creation};
}
} // namespace

GenericFeatureListIteratorC::GenericFeatureListIteratorC(long featureType, ODM::DbDatabaseC* database)
    : CommonDbListIteratorC(database), m_lFeatureType(featureType)
{}

GenericFeatureListIteratorC::GenericFeatureListIteratorC(unsigned long geometryTypes, ODM::DbDatabaseC* database,
                                                         const DMLineFilterSettingC& filter, bool noneEntry)
    : CommonDbListIteratorC(database),
      m_lFeatureType(ODM::DbFeatureC::FT_Geometry),
      m_ulGeometryTypes(geometryTypes),
      m_oFilter(filter)
{
    if (noneEntry)
        SelectNone(true);
}

LineListIteratorC::LineListIteratorC(ODM::DbDatabaseC* database, const DMLineFilterSettingC& filter, bool noneEntry)
    : GenericFeatureListIteratorC(LINES, database, filter, noneEntry)
{}

AreaListIteratorC::AreaListIteratorC(ODM::DbDatabaseC* database, const DMAreaFilterSettingC& filter, bool noneEntry)
    : GenericFeatureListIteratorC(AREAS, database, filter, noneEntry)
{}

void GenericFeatureListIteratorC::Select(std::vector<unsigned long>& ids)
{
    ODM::DbFeatureFilterListC filters;
    filters.AppendFilter(ODM::DbFeatureTypeFilterC(m_lFeatureType));
    const bool isOfLinesOrAreas = m_lFeatureType == ODM::DbFeatureC::FT_Geometry;
    filters.AppendFilter(
        ODM::DbFeatureStatusFilterC(0, DELETED | (isOfLinesOrAreas ? ODM::DbFeatureC::FS_Auxiliary : 0UL)));
    if (m_ulGeometryTypes != 0)
        filters.AppendFilter(ODM::DbFeatureGeometryTypeFilterC(m_ulGeometryTypes));
    ids = ODM::DbFeatureExtentC(GetDatabase()).GetUniqueIds(filters, SortCriterion(m_oFilter.GetSortOrder()));
    if (m_oFilter.GetFunctionalityMode() == DFM_References)
        std::erase_if(ids, [&](unsigned long id) {
            return std::ranges::find(m_oFilter.GetReferencesToShow(), id) == m_oFilter.GetReferencesToShow().end();
        });
}

ODM::DbFeatureRefC GenericFeatureListIteratorC::GetCurrentFeatureRef() const
{
    ODM::DbFeatureRefC feature;
    const auto id = GetCurrentUniqueId();
    if (id != 0)
        TransactionManagerC::RunRead([&] {
            feature = ODM::DbFeatureExtentC(GetDatabase()).CreateRefForUniqueId(id);
            return true;
        });
    return feature;
}

const StringC& GenericFeatureListIteratorC::GetElementStr() const
{
    return GetCachedText([](ODM::DbDatabaseC* job, unsigned long id) {
        const auto feature = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(id);
        return feature.IsNull() ? StringC() : feature->GetFeatureId();
    });
}

bool GenericFeatureListIteratorC::Delete()
{
    const auto feature = GetCurrentFeatureRef();
    const bool isDeleted = !feature.IsNull() && TransactionManagerC::RunWrite([&] {
        feature->ModifyStatus(DELETED, 0);
        return true;
    });
    if (isDeleted)
        Refresh();
    return isDeleted;
}

GenericFeatureListCtrlC::GenericFeatureListCtrlC(long, GenericFeatureListIteratorC* iterator)
{
    SetIterator(iterator);
}

void GenericFeatureListCtrlC::SetUpColumns()
{
    SetCols({TXT::Name, TXT::Date, TXT::Time}, {{{CO_Name, 150}, {CO_Date, 80}, {CO_Time, 80}}});
}

void GenericFeatureListCtrlC::OnShow()
{
    if (!std::exchange(m_bSetUp, true))
        SetUpColumns();
    ListDynCtrlC::OnShow();
}

bool GenericFeatureListCtrlC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    const auto* const features = dynamic_cast<GenericFeatureListIteratorC*>(iterator);
    const auto feature = features ? features->GetCurrentFeatureRef() : ODM::DbFeatureRefC();
    return !feature.IsNull() && TransactionManagerC::RunRead([&] {
        row->SetCellStr(CO_Name, feature->GetFeatureId());
        row->SetCellStr(CO_Date, GUI::EditDateCtrlC::Date2String(feature->GetCreationTime(), false));
        row->SetCellStr(CO_Time, GUI::EditTimeCtrlC::Time2String(feature->GetCreationTime(), false));
        return true;
    });
}
} // namespace ABL
