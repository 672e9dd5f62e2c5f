#pragma once

#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

namespace ODM {
class DbCodeGroupC : public DbObjectC {
public:
    static DbCodeGroupC* CreateCodeGroup(DbDatabaseC*, const DbCodeGroupC* prototype = nullptr);
    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }

private:
    void Exchange(DbRowC& row) override;
    StringC m_strName;
};
class DbCodeDescriptorC : public DbObjectC {
public:
    enum IntendedUseKindT : long { IU_None = 0, IU_FreeCode = 2, IU_PointCode = 3, IU_LineCode = 4, IU_AreaCode = 5 };
    enum StringableFlagT : long { SF_None = 0, SF_Line = 1, SF_Area = 2 };
    static DbCodeDescriptorC* CreateCodeDescriptor(DbDatabaseC*, const DbCodeDescriptorC* prototype = nullptr);
    const StringC& GetCodeId() const { return m_strCodeId; }
    void SetCodeId(const StringC& value) { Set(m_strCodeId, value); }
    const StringC& GetDescription() const { return m_strDescription; }
    void SetDescription(const StringC& value) { Set(m_strDescription, value); }
    const StringC& GetShortcut() const { return m_strShortcut; }
    void SetShortcut(const StringC& value) { Set(m_strShortcut, value); }
    IntendedUseKindT GetIntendedUse() const { return m_eIntendedUse; }
    void SetIntendedUse(long value) { Set(m_eIntendedUse, static_cast<IntendedUseKindT>(value)); }
    StringableFlagT GetStringableFlag() const { return m_eStringableFlag; }
    void SetStringableFlag(long value) { Set(m_eStringableFlag, static_cast<StringableFlagT>(value)); }
    const DbCodeGroupRefC& GetCodeGroup() const { return m_oCodeGroup; }
    void SetCodeGroup(const DbCodeGroupRefC& value) { Set(m_oCodeGroup, value); }
    void SetLastModificationTime(double value) { Set(m_dLastModificationTime, value); }
    void SetLastUsageTime(double value) { Set(m_dLastUsageTime, value); }
    const DbCodeAttributeDescriptorSetC* GetCodeAttributeDescriptorSet() const;

private:
    void Exchange(DbRowC& row) override;
    StringC m_strCodeId;
    StringC m_strDescription;
    StringC m_strShortcut;
    IntendedUseKindT m_eIntendedUse{};
    StringableFlagT m_eStringableFlag{};
    DbCodeGroupRefC m_oCodeGroup;
    double m_dLastModificationTime = 0;
    double m_dLastUsageTime = 0;
};
class DbCodeAttributeDescriptorC : public DbObjectC {
public:
    static DbCodeAttributeDescriptorC*
    CreateCodeAttributeDescriptor(DbDatabaseC*, const DbCodeAttributeDescriptorC* prototype = nullptr);
    void SetCodeDescriptor(const DbCodeDescriptorRefC& value) { Set(m_oCodeDescriptor, value); }
    const StringC& GetAttrDescrName() const { return m_strAttrDescrName; }
    void SetAttrDescrName(const StringC& value) { Set(m_strAttrDescrName, value); }
    void SetSequence(long value) { Set(m_lSequence, value); }
    const DbVariantC& GetDefaultValue() const { return m_oDefaultValue; }
    void SetDefaultValue(const DbVariantC& value) { Set(m_oDefaultValue, value); }
    const DbVariantC& GetMinimum() const { return m_oMinimum; }
    void SetMinimum(const DbVariantC& value) { Set(m_oMinimum, value); }
    const DbVariantC& GetMaximum() const { return m_oMaximum; }
    void SetMaximum(const DbVariantC& value) { Set(m_oMaximum, value); }
    bool GetMandatory() const { return m_bMandatory; }
    void SetMandatory(bool value) { Set(m_bMandatory, value); }

private:
    void Exchange(DbRowC& row) override;
    DbCodeDescriptorRefC m_oCodeDescriptor;
    StringC m_strAttrDescrName;
    long m_lSequence = 0;
    DbVariantC m_oDefaultValue;
    DbVariantC m_oMinimum;
    DbVariantC m_oMaximum;
    bool m_bMandatory = false;
};

// A code given to a point, a free code or a feature
class DbCodeInstanceC : public DbObjectC {
public:
    enum OwnerTypeT : long { OT_None = 0, OT_AbstractPoint = 1, OT_FreeCode = 2, OT_Feature = 3 };
    static DbCodeInstanceC* CreateCodeInstance(DbDatabaseC*, const DbCodeInstanceC* prototype = nullptr);

    // In the job of the owner
    static DbCodeInstanceC* CreateCodeInstance(const DbRefAnyC& owner);
    const DbCodeDescriptorRefC& GetDescriptor() const { return m_oDescriptor; }
    void SetDescriptor(const DbCodeDescriptorRefC& value) { Set(m_oDescriptor, value); }
    double GetLastEditTime() const { return m_dLastEditTime; }
    void SetLastEditTime(double value) { Set(m_dLastEditTime, value); }
    OwnerTypeT GetOwnerType() const;
    DbRefAnyC GetOwner() const;
    void SetOwner(const DbRefAnyC& owner); // another kind of record: EK_InvalidArgument
    const DbCodeAttributeInstanceSetC* GetCodeAttributeInstanceSet() const;

private:
    void Exchange(DbRowC& row) override;
    DbCodeDescriptorRefC m_oDescriptor;
    double m_dLastEditTime = 0;
    // At most one of them is set.
    DbAbstractPointRefC m_oPoint;
    DbFreeCodeRefC m_oFreeCode;
    DbFeatureRefC m_oFeature;
};
class DbCodeAttributeInstanceC : public DbObjectC {
public:
    static DbCodeAttributeInstanceC* CreateCodeAttributeInstance(DbDatabaseC*,
                                                                 const DbCodeAttributeInstanceC* prototype = nullptr);

    // In the job of the code instance
    static DbCodeAttributeInstanceC* CreateCodeAttributeInstance(const DbCodeInstanceRefC& owner);
    const DbCodeInstanceRefC& GetCodeInstance() const { return m_oCodeInstance; }
    void SetCodeInstance(const DbCodeInstanceRefC& value) { Set(m_oCodeInstance, value); }
    const DbCodeAttributeDescriptorRefC& GetCodeAttributeDescriptor() const { return m_oCodeAttributeDescriptor; }
    void SetCodeAttributeDescriptor(const DbCodeAttributeDescriptorRefC& value)
    {
        Set(m_oCodeAttributeDescriptor, value);
    }
    const DbVariantC& GetAttributeValue() const { return m_oAttributeValue; }
    void SetAttributeValue(const DbVariantC& value) { Set(m_oAttributeValue, value); }

    // 0 fits; 1 type, 2 range, 3 missing though mandatory
    long CheckComplianceWithDescriptor() const;

private:
    void Exchange(DbRowC& row) override;
    DbCodeInstanceRefC m_oCodeInstance;
    DbCodeAttributeDescriptorRefC m_oCodeAttributeDescriptor;
    DbVariantC m_oAttributeValue;
};
class DbFreeCodeC : public DbObjectC {
public:
    static DbFreeCodeC* CreateFreeCode(DbDatabaseC*, const DbFreeCodeC* prototype = nullptr);
    double GetTimeStamp() const { return m_dTimeStamp; }
    void SetTimeStamp(double value) { Set(m_dTimeStamp, value); }
    const DbCodeInstanceSetC* GetCodeInstanceSet() const;

private:
    void Exchange(DbRowC& row) override;
    double m_dTimeStamp = 0;
};
} // namespace ODM
