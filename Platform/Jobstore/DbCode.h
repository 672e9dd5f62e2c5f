#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

namespace ODM {
class DbCodeAttributeDescriptorC;
class DbCodeAttributeInstanceC;
class DbCodeDescriptorC;
class DbCodeGroupC;
class DbCodeInstanceC;
class DbDatabaseC;
class DbFreeCodeC;
class DbVariantC;
} // namespace ODM

namespace ODM {
class DbCodeGroupC : public DbObjectC {
public:
    static DbCodeGroupC* CreateCodeGroup(DbDatabaseC*, const DbCodeGroupC* prototype = nullptr);
    const StringC& GetName() const;
    void SetName(const StringC&);
};
class DbCodeDescriptorC : public DbObjectC {
public:
    enum IntendedUseKindT : long { IU_None = 0, IU_FreeCode = 2, IU_PointCode = 3, IU_LineCode = 4, IU_AreaCode = 5 };
    enum StringableFlagT : long { SF_None = 0, SF_Line = 1, SF_Area = 2 };
    static DbCodeDescriptorC* CreateCodeDescriptor(DbDatabaseC*, const DbCodeDescriptorC* prototype = nullptr);
    const StringC& GetCodeId() const;
    void SetCodeId(const StringC&);
    const StringC& GetDescription() const;
    void SetDescription(const StringC&);
    const StringC& GetShortcut() const;
    void SetShortcut(const StringC&);
    IntendedUseKindT GetIntendedUse() const;
    void SetIntendedUse(long);
    StringableFlagT GetStringableFlag() const;
    void SetStringableFlag(long);
    const DbCodeGroupRefC& GetCodeGroup() const;
    void SetCodeGroup(const DbCodeGroupRefC&);
    double GetLastModificationTime() const;
    void SetLastModificationTime(double);
    double GetLastUsageTime() const;
    void SetLastUsageTime(double);
    const DbCodeAttributeDescriptorSetC* GetCodeAttributeDescriptorSet() const;
};
class DbCodeAttributeDescriptorC : public DbObjectC {
public:
    static DbCodeAttributeDescriptorC*
    CreateCodeAttributeDescriptor(DbDatabaseC*, const DbCodeAttributeDescriptorC* prototype = nullptr);
    const DbCodeDescriptorRefC& GetCodeDescriptor() const;
    void SetCodeDescriptor(const DbCodeDescriptorRefC&);
    const StringC& GetAttrDescrName() const;
    void SetAttrDescrName(const StringC&);
    long GetSequence() const;
    void SetSequence(long);
    const DbVariantC& GetDefaultValue() const;
    void SetDefaultValue(const DbVariantC&);
    const DbVariantC& GetMinimum() const;
    void SetMinimum(const DbVariantC&);
    const DbVariantC& GetMaximum() const;
    void SetMaximum(const DbVariantC&);
    bool GetMandatory() const;
    void SetMandatory(bool);
};

// A code given to a point, a free code or a feature
class DbCodeInstanceC : public DbObjectC {
public:
    enum OwnerTypeT : long { OT_None = 0, OT_AbstractPoint = 1, OT_FreeCode = 2, OT_Feature = 3 };
    static DbCodeInstanceC* CreateCodeInstance(DbDatabaseC*, const DbCodeInstanceC* prototype = nullptr);
    const DbCodeDescriptorRefC& GetDescriptor() const;
    void SetDescriptor(const DbCodeDescriptorRefC&);
    double GetLastEditTime() const;
    void SetLastEditTime(double);
    OwnerTypeT GetOwnerType() const;
    DbRefAnyC GetOwner() const;
    void SetOwner(const DbRefAnyC& owner);
    const DbCodeAttributeInstanceSetC* GetCodeAttributeInstanceSet() const;
};
class DbCodeAttributeInstanceC : public DbObjectC {
public:
    static DbCodeAttributeInstanceC* CreateCodeAttributeInstance(DbDatabaseC*,
                                                                 const DbCodeAttributeInstanceC* prototype = nullptr);
    const DbCodeInstanceRefC& GetCodeInstance() const;
    void SetCodeInstance(const DbCodeInstanceRefC&);
    const DbCodeAttributeDescriptorRefC& GetCodeAttributeDescriptor() const;
    void SetCodeAttributeDescriptor(const DbCodeAttributeDescriptorRefC&);
    const DbVariantC& GetAttributeValue() const;
    void SetAttributeValue(const DbVariantC&);

    // 0 fits; 1 type, 2 range, 3 missing though mandatory
    long CheckComplianceWithDescriptor() const;
};
class DbFreeCodeC : public DbObjectC {
public:
    static DbFreeCodeC* CreateFreeCode(DbDatabaseC*, const DbFreeCodeC* prototype = nullptr);
    double GetTimeStamp() const;
    void SetTimeStamp(double);
    const DbCodeInstanceSetC* GetCodeInstanceSet() const;
};
} // namespace ODM
