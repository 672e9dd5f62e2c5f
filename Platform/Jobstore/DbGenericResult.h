#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <string>
#include <type_traits>

namespace ODM {
class DbApplicationC;
class DbGenericResultAccessorC;
class DbGenericResultC;
class DbPointResultC;
class DbSetupApplResultsAccessorC;
class DbSetupPointResultAccessorC;
class DbTechnicalPointC;
class DbTechnicalPointGenResultAccessorC;
class DbVariantC;
class DbWMXMeasurementC;
} // namespace ODM

namespace ODM {
// One typed value
class DbVariantC {
public:
    enum ValueTypeT : long {
        VT_Empty = 0,
        VT_Char = 1,
        VT_UChar = 2,
        VT_Short = 3,
        VT_UShort = 4,
        VT_Long = 5,
        VT_ULong = 6,
        VT_Float = 7,
        VT_Double = 8,
        VT_WString = 9,
        VT_ASCIIString = 10,
        VT_Boolean = 11,
        VT_TechPointRef = 12,
        VT_FeatureRef = 14
    };
    enum PhysicalQuantityKindT : long { PQ_None = 0, PQ_Length = 1, PQ_Time = 4, PQ_Angle = 9 };
    DbVariantC();

    // (8, 12.5, 1)
    template <class T>
    requires std::is_arithmetic_v<T> DbVariantC(long type, T number, long quantity = PQ_None);

    DbVariantC(long type, const StringC& text);
    DbVariantC(long type, const std::string& text);

    // Null: empty
    DbVariantC(long type, const wchar_t* text);
    DbVariantC(long type, const char* text);

    DbVariantC(long type, const DbTechnicalPointRefC&);
    DbVariantC(long type, const DbFeatureRefC&);
    ValueTypeT GetValueType() const;
    PhysicalQuantityKindT GetPhysicalQuantityKind() const;
    char GetCharVal() const;
    unsigned char GetUCharVal() const;
    short GetShortVal() const;
    unsigned short GetUShortVal() const;
    long GetLongVal() const;
    unsigned long GetULongVal() const;
    float GetFloatVal() const;
    double GetDoubleVal() const;
    bool GetBooleanVal() const;

    // Good while the variant lives unchanged
    const StringC& GetWStringVal() const;
    const std::string& GetASCIIStringVal() const;

    DbTechnicalPointRefC GetTechPointRefVal() const;
    DbFeatureRefC GetFeatureRefVal() const;
    void SetWStringVal(const StringC& text);
    void SetASCIIStringVal(const std::string& text);
};

// A named record of variants; copyable value
class DbGenericResultC {
public:
    // The size is not needed
    explicit DbGenericResultC(const char* name = nullptr, unsigned long size = 0);

    const std::string& GetName() const;

    // False: no such key, value unchanged
    bool GetVariant(const char* key, DbVariantC& value) const;

    // Adds or replaces; keys to 32 characters
    void FW_setVariantIntern(const char* key, const DbVariantC& value);

    void Remove(const char* key);
    bool IsEmpty() const;
};

// Base of the applications' typed accessors
class DbGenericResultAccessorC {
public:
    explicit DbGenericResultAccessorC(DbGenericResultC* result = nullptr);
    virtual ~DbGenericResultAccessorC();

    // Name of the record; the base answers ""
    virtual const char* GetAccessorName() const;

    // The base does nothing; never called by the library
    virtual void InitDefaults();

    // A record in hand
    void Attach(DbGenericResultC* result);

    void AttachApplSettings(DbApplicationC*);
    void AttachApplResult(DbApplicationC*);
    void AttachPointResult(DbPointResultC*);
    void AttachWMXMeasResult(DbWMXMeasurementC*);
    void AttachTechPointGenResult(DbTechnicalPointC*);
    DbGenericResultC* Detach();

    // Null while not attached
    DbGenericResultC* GetGenericResult() const;

    bool GetVariant(const char* key, DbVariantC& value) const;

    // Not attached: EK_NullReference with the text
    void AssertPointer(const char* text) const;

protected:
    // one-line getters and setters

    // Converts between the number types
    template <class T>
    requires std::is_arithmetic_v<T> T Get(const char* key, T missing)
    const;

    StringC GetText(const char* key) const;
    std::string GetAscii(const char* key) const;
    DbTechnicalPointRefC GetPoint(const char* key) const;
    DbFeatureRefC GetFeature(const char* key) const;

    // AssertPointer, then FW_setVariantIntern
    void Set(const char* key, const DbVariantC& value);
};
} // namespace ODM

namespace ODM {
// Result of an "ApplSetup" record
class DbSetupApplResultsAccessorC : public DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    double GetEnteredAzimuth() const;
    void SetEnteredAzimuth(double);
    double GetDeltaOrientationCorrection() const;
    void SetDeltaOrientationCorrection(double);
    double GetSigmaHzOrientation() const;
    void SetSigmaHzOrientation(double);
    double GetSigmaEast() const;
    void SetSigmaEast(double);
    double GetSigmaNorth() const;
    void SetSigmaNorth(double);
    double GetSigmaHeight() const;
    void SetSigmaHeight(double);
    double GetCalculatedScale() const;
    void SetCalculatedScale(double);
    const StringC& GetJobName() const;
    void SetJobName(const StringC&);
    const StringC& GetOperator() const;
    void SetOperator(const StringC&);
    const StringC& GetLogFileName() const;
    void SetLogFileName(const StringC&);
    const StringC& GetSolutionType() const;
    void SetSolutionType(const StringC&);
    bool GetSolutionTypeFlag() const;
    void SetSolutionTypeFlag(bool);
    long GetTargetMeasMode() const;
    void SetTargetMeasMode(long);
    long GetResultInfo() const;
    void SetResultInfo(long);
    long GetHeightWeightingKind() const;
    void SetHeightWeightingKind(long);
    long GetPointCount() const;
    void SetPointCount(long);

    // Targets n = 1 … 10
    DbTechnicalPointRefC GetCtrlPntN(int n) const;
    void SetCtrlPntN(int n, const DbTechnicalPointRefC&);

    DbTechnicalPointRefC GetTargetPntN(int n) const;
    void SetTargetPntN(int n, const DbTechnicalPointRefC&);
    long GetTargetNUsage(int n) const;
    void SetTargetNUsage(int n, long use);
};

// Point result of a setup target
class DbSetupPointResultAccessorC : public DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    double GetDeltaAzimuth() const;
    void SetDeltaAzimuth(double);
    double GetDeltaHorizDist() const;
    void SetDeltaHorizDist(double);
    double GetDeltaSlopeDist() const;
    void SetDeltaSlopeDist(double);
    double GetDeltaHeight() const;
    void SetDeltaHeight(double);
    double GetDeltaEast() const;
    void SetDeltaEast(double);
    double GetDeltaNorth() const;
    void SetDeltaNorth(double);
    const DbTechnicalPointRefC& GetTargetSourceRef() const;
    void SetTargetSourceRef(const DbTechnicalPointRefC&);
    const StringC& GetUseFlag() const;
    void SetUseFlag(const StringC&);
    const StringC& GetErrorFlag() const;
    void SetErrorFlag(const StringC&);
    long GetUseFlagDef() const;
    void SetUseFlagDef(long);
};
class DbTechnicalPointGenResultAccessorC : public DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;

    // Index 0 …
    StringC GetPointAnnotation(short index) const;
    void SetPointAnnotation(short index, const StringC& text);
};
} // namespace ODM
