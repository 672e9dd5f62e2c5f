#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <string>

namespace ODM {
// One run of an application that stored results
class DbApplicationC : public DbObjectC {
public:
    // Names chosen
    enum ApplDomainKindT : long { AD_None = 0, AD_Calculation = 1, AD_Survey = 2 };

    // The application number
    using ApplTypeT = unsigned long;

    // Set at creation (name chosen)
    enum InfoFlagT : unsigned long { AI_Incomplete = 1 };

    enum LinkedObjectStatusT : unsigned long { LO_PointResults = 1, LO_Measurements = 8 };
    DbApplicationC() = default;
    DbApplicationC(const StringC& name, long domainKind, ApplTypeT type);
    static DbApplicationC* CreateApplication(DbDatabaseC*, const DbApplicationC* prototype = nullptr);

    // The name given at construction
    const StringC& GetApplId() const { return m_strApplId; }

    ApplDomainKindT GetApplDomainKind() const { return m_eApplDomainKind; }
    ApplTypeT GetApplType() const { return m_ulApplType; }
    unsigned long GetVersion() const { return m_ulVersion; }
    void SetVersion(unsigned long value) { Set(m_ulVersion, value); }
    double GetCreationTime() const { return m_dCreationTime; }
    void SetCreationTime(double value) { Set(m_dCreationTime, value); }
    double GetModificationTime() const { return m_dModificationTime; }
    void SetModificationTime(double value) { Set(m_dModificationTime, value); }
    const DbInstrumentInfoRefC& GetInstrumentInfo() const { return m_oInstrumentInfo; }
    void SetInstrumentInfo(const DbInstrumentInfoRefC& value) { Set(m_oInstrumentInfo, value); }
    const DbWMXInstrumentSetupRefC& GetInstrumentSetup() const { return m_oInstrumentSetup; }
    void SetInstrumentSetup(const DbWMXInstrumentSetupRefC& value) { Set(m_oInstrumentSetup, value); }
    unsigned long GetApplInfoFlag() const { return m_ulApplInfoFlag; }
    void ModifyApplInfoFlag(unsigned long set, unsigned long clear) { Modify(m_ulApplInfoFlag, set, clear); }
    unsigned long GetLinkedObjectStatus() const { return m_ulLinkedObjectStatus; }
    void ModifyLinkedObjectStatus(unsigned long set, unsigned long clear)
    {
        Modify(m_ulLinkedObjectStatus, set, clear);
    }
    bool HasPointResults() const;
    const DbPointResultSetC* GetPointResultSet() const;
    const DbWMXMeasurementSetC* GetWMXMeasurementSet() const;

private:
    void Exchange(DbRowC& row) override;
    StringC m_strApplId;
    ApplDomainKindT m_eApplDomainKind = AD_None;
    ApplTypeT m_ulApplType = 0;
    unsigned long m_ulVersion = 0;
    double m_dCreationTime = 0;
    double m_dModificationTime = 0;
    DbInstrumentInfoRefC m_oInstrumentInfo;
    DbWMXInstrumentSetupRefC m_oInstrumentSetup;
    unsigned long m_ulApplInfoFlag = AI_Incomplete;
    unsigned long m_ulLinkedObjectStatus = 0;
};

// What an application found out about a point
class DbPointResultC : public DbObjectC {
public:
    static DbPointResultC* CreatePointResult(DbDatabaseC*, const DbPointResultC* prototype = nullptr);
    const DbApplicationRefC& GetApplication() const { return m_oApplication; }
    void SetApplication(const DbApplicationRefC& value) { Set(m_oApplication, value); }
    const DbTechnicalPointRefC& GetTechnicalPoint() const { return m_oTechnicalPoint; }
    void SetTechnicalPoint(const DbTechnicalPointRefC& value) { Set(m_oTechnicalPoint, value); }
    const std::string& GetRoleName() const { return m_strRoleName; }
    void SetRoleName(const std::string& value) { Set(m_strRoleName, value); }
    double GetTimeStamp() const { return m_dTimeStamp; }
    void SetTimeStamp(double value) { Set(m_dTimeStamp, value); }
    DbGenericResultC* GetGenericResult(const char* name);

    // 2: not used for the mean
    unsigned long GetPointResultFlag() const { return m_ulPointResultFlag; }
    void ModifyPointResultFlag(unsigned long set, unsigned long clear) { Modify(m_ulPointResultFlag, set, clear); }

private:
    void Exchange(DbRowC& row) override;
    DbApplicationRefC m_oApplication;
    DbTechnicalPointRefC m_oTechnicalPoint;
    std::string m_strRoleName;
    double m_dTimeStamp = 0;
    unsigned long m_ulPointResultFlag = 0;
};
} // namespace ODM
