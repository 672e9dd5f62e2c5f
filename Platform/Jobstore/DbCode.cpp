#include "Jobstore/DbCode.h"

#include "Jobstore/Records.h"

namespace ODM {
namespace {
bool IsText(const DbVariantC& value)
{
    return value.GetValueType() == DbVariantC::VT_WString || value.GetValueType() == DbVariantC::VT_ASCIIString;
}

bool IsNumber(const DbVariantC& value)
{
    const long type = value.GetValueType();
    return (type >= DbVariantC::VT_Char && type <= DbVariantC::VT_Double) || type == DbVariantC::VT_Boolean;
}

bool IsEmpty(const DbVariantC& value)
{
    return value.GetValueType() == DbVariantC::VT_Empty || (IsText(value) && value.GetWStringVal().empty());
}
} // namespace

DbCodeGroupC* DbCodeGroupC::CreateCodeGroup(DbDatabaseC* database, const DbCodeGroupC* prototype)
{
    return Create(database, prototype);
}

void DbCodeGroupC::Exchange(DbRowC& row)
{
    row("name", m_strName);
}

DbCodeDescriptorC* DbCodeDescriptorC::CreateCodeDescriptor(DbDatabaseC* database, const DbCodeDescriptorC* prototype)
{
    return Create(database, prototype);
}

const DbCodeAttributeDescriptorSetC* DbCodeDescriptorC::GetCodeAttributeDescriptorSet() const
{
    return GetSet<DbCodeAttributeDescriptorSetC>("descriptor_id");
}

void DbCodeDescriptorC::Exchange(DbRowC& row)
{
    row("group_id", m_oCodeGroup)("code_id", m_strCodeId)("description", m_strDescription);
    row("intended_use", m_eIntendedUse)("shortcut", m_strShortcut)("stringable", m_eStringableFlag);
    row.Time("modification_time", m_dLastModificationTime).Time("usage_time", m_dLastUsageTime);
}

DbCodeAttributeDescriptorC*
DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(DbDatabaseC* database,
                                                          const DbCodeAttributeDescriptorC* prototype)
{
    return Create(database, prototype);
}

void DbCodeAttributeDescriptorC::Exchange(DbRowC& row)
{
    row("descriptor_id", m_oCodeDescriptor)("sequence", m_lSequence)("name", m_strAttrDescrName);
    row.Blob("data", [&](DbFieldsC& fields) {
        fields("default", m_oDefaultValue)("minimum", m_oMinimum)("maximum", m_oMaximum)("mandatory", m_bMandatory);
    });
}

DbCodeInstanceC* DbCodeInstanceC::CreateCodeInstance(DbDatabaseC* database, const DbCodeInstanceC* prototype)
{
    return Create(database, prototype);
}

DbCodeInstanceC* DbCodeInstanceC::CreateCodeInstance(const DbRefAnyC& owner)
{
    auto* const instance = CreateBeside<DbCodeInstanceC>(owner);
    instance->SetOwner(owner);
    return instance;
}

DbCodeAttributeInstanceC* DbCodeAttributeInstanceC::CreateCodeAttributeInstance(const DbCodeInstanceRefC& owner)
{
    auto* const value = CreateBeside<DbCodeAttributeInstanceC>(owner);
    value->SetCodeInstance(owner);
    return value;
}

DbCodeInstanceC::OwnerTypeT DbCodeInstanceC::GetOwnerType() const
{
    return !m_oPoint.IsNull()      ? OT_AbstractPoint
           : !m_oFreeCode.IsNull() ? OT_FreeCode
           : !m_oFeature.IsNull()  ? OT_Feature
                                   : OT_None;
}

DbRefAnyC DbCodeInstanceC::GetOwner() const
{
    switch (GetOwnerType()) {
    case OT_AbstractPoint:
        return m_oPoint;
    case OT_FreeCode:
        return m_oFreeCode;
    default:
        return m_oFeature;
    }
}

void DbCodeInstanceC::SetOwner(const DbRefAnyC& owner)
{
    const DbAbstractPointRefC point(owner);
    const DbFreeCodeRefC freeCode(owner);
    const DbFeatureRefC feature(owner);
    if (!owner.IsNull() && point.IsNull() && freeCode.IsNull() && feature.IsNull())
        throw DbErrorC(DbErrorC::EK_InvalidArgument, "Only points, free codes and features can have a code.");
    Set(m_oPoint, point);
    Set(m_oFreeCode, freeCode);
    Set(m_oFeature, feature);
}

const DbCodeAttributeInstanceSetC* DbCodeInstanceC::GetCodeAttributeInstanceSet() const
{
    return GetSet<DbCodeAttributeInstanceSetC>("instance_id");
}

void DbCodeInstanceC::Exchange(DbRowC& row)
{
    row("descriptor_id", m_oDescriptor)("abstract_point_id", m_oPoint)("free_code_id", m_oFreeCode);
    row("feature_id", m_oFeature).Time("last_edit_time", m_dLastEditTime);
    row.Key("owner", [&] { return DbValueT(static_cast<long long>(GetOwner().GetUniqueId())); });
}

DbCodeAttributeInstanceC*
DbCodeAttributeInstanceC::CreateCodeAttributeInstance(DbDatabaseC* database, const DbCodeAttributeInstanceC* prototype)
{
    return Create(database, prototype);
}

long DbCodeAttributeInstanceC::CheckComplianceWithDescriptor() const
{
    enum { CC_Fits = 0, CC_Type = 1, CC_Range = 2, CC_Missing = 3 };
    if (m_oCodeAttributeDescriptor.IsNull())
        return CC_Fits;
    const DbCodeAttributeDescriptorC& descriptor = *m_oCodeAttributeDescriptor;
    if (IsEmpty(m_oAttributeValue))
        return descriptor.GetMandatory() ? CC_Missing : CC_Fits;
    // The type shows in the default or a limit; a descriptor without any of them takes everything.
    const DbVariantC* typed = &descriptor.GetDefaultValue();
    for (const DbVariantC* limit : {&descriptor.GetMinimum(), &descriptor.GetMaximum()})
        if (typed->GetValueType() == DbVariantC::VT_Empty)
            typed = limit;
    if (typed->GetValueType() != DbVariantC::VT_Empty && IsText(*typed) != IsText(m_oAttributeValue))
        return CC_Type;
    const double value = m_oAttributeValue.GetDoubleVal();
    if (!IsNumber(m_oAttributeValue))
        return CC_Fits;
    const bool below = IsNumber(descriptor.GetMinimum()) && value < descriptor.GetMinimum().GetDoubleVal();
    const bool above = IsNumber(descriptor.GetMaximum()) && value > descriptor.GetMaximum().GetDoubleVal();
    return below || above ? CC_Range : CC_Fits;
}

void DbCodeAttributeInstanceC::Exchange(DbRowC& row)
{
    row("instance_id", m_oCodeInstance)("attribute_id", m_oCodeAttributeDescriptor);
    row.Blob("value", [&](DbFieldsC& fields) { fields("value", m_oAttributeValue); });
}

DbFreeCodeC* DbFreeCodeC::CreateFreeCode(DbDatabaseC* database, const DbFreeCodeC* prototype)
{
    return Create(database, prototype);
}

const DbCodeInstanceSetC* DbFreeCodeC::GetCodeInstanceSet() const
{
    return GetSet<DbCodeInstanceSetC>("free_code_id");
}

void DbFreeCodeC::Exchange(DbRowC& row)
{
    row.Time("time_stamp", m_dTimeStamp);
}
} // namespace ODM
