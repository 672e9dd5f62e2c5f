#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <cmath>
#include <limits>
#include <map>
#include <string>
#include <type_traits>
#include <utility>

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
    requires std::is_arithmetic_v<T> DbVariantC(long type, T number, long quantity = PQ_None)
        : m_lType(type), m_lQuantity(quantity)
    {
        if constexpr (std::is_floating_point_v<T>)
            SetReal(number);
        else
            SetInteger(static_cast<long long>(number));
    }

    DbVariantC(long type, const StringC& text);
    DbVariantC(long type, const std::string& text);

    // Null: empty
    DbVariantC(long type, const wchar_t* text);
    DbVariantC(long type, const char* text);

    DbVariantC(long type, const DbTechnicalPointRefC&);
    DbVariantC(long type, const DbFeatureRefC&);
    ValueTypeT GetValueType() const { return static_cast<ValueTypeT>(m_lType); }
    PhysicalQuantityKindT GetPhysicalQuantityKind() const { return static_cast<PhysicalQuantityKindT>(m_lQuantity); }

    // Converted to what is asked for, cut to its range
    template <class T>
    T GetNumber() const
    {
        if constexpr (std::is_floating_point_v<T>)
            return static_cast<T>(IsReal() ? m_dNumber : static_cast<double>(m_llNumber));
        else if constexpr (std::is_same_v<T, bool>)
            return IsReal() ? m_dNumber != 0 : m_llNumber != 0;
        else
            return ToRange<T>();
    }
    unsigned char GetUCharVal() const { return GetNumber<unsigned char>(); }
    short GetShortVal() const { return GetNumber<short>(); }
    unsigned short GetUShortVal() const { return GetNumber<unsigned short>(); }
    long GetLongVal() const { return GetNumber<long>(); }
    unsigned long GetULongVal() const { return GetNumber<unsigned long>(); }
    float GetFloatVal() const { return GetNumber<float>(); }
    double GetDoubleVal() const { return GetNumber<double>(); }
    bool GetBooleanVal() const { return GetNumber<bool>(); }

    // Good while the variant lives unchanged
    const StringC& GetWStringVal() const { return m_strText; }
    const std::string& GetASCIIStringVal() const { return m_strAscii; }

    // Null when the record is gone
    DbTechnicalPointRefC GetTechPointRefVal() const;
    DbFeatureRefC GetFeatureRefVal() const;
    void SetWStringVal(const StringC& text);
    void SetASCIIStringVal(const std::string& text);

private:
    friend class DbFieldsC;
    friend class ResultsC;
    friend class DbGenericResultC;
    bool IsReal() const { return m_lType == VT_Float || m_lType == VT_Double; }
    void SetReal(double value);
    void SetInteger(long long value);

    template <class T>
    T ToRange() const
    {
        using L = std::numeric_limits<T>;
        if (!IsReal()) {
            // Values of 64 bits without sign lie in the same bits.
            if constexpr (sizeof(T) == sizeof(m_llNumber))
                return static_cast<T>(m_llNumber);
            else
                return static_cast<T>(std::clamp<long long>(m_llNumber, L::min(), L::max()));
        }
        if (std::isnan(m_dNumber))
            return 0;
        if (m_dNumber <= static_cast<double>(L::min()))
            return L::min();
        return m_dNumber >= static_cast<double>(L::max()) ? L::max() : static_cast<T>(m_dNumber);
    }

    long m_lType = VT_Empty;
    long m_lQuantity = PQ_None;
    long long m_llNumber = 0;
    double m_dNumber = 0;
    StringC m_strText; // both spellings of a text
    std::string m_strAscii;
    DbRefAnyC m_oReference;
};

// A named record of variants; copyable value
class DbGenericResultC {
public:
    // The size is not needed
    explicit DbGenericResultC(const char* name = nullptr, unsigned long size = 0);
    DbGenericResultC(const DbGenericResultC& other) : m_strName(other.m_strName), m_aoValues(other.m_aoValues) {}
    DbGenericResultC& operator=(const DbGenericResultC& other);

    const std::string& GetName() const { return m_strName; }

    // False: no such key, value unchanged
    bool GetVariant(const char* key, DbVariantC& value) const;

    // Adds or replaces; keys to 32 characters
    void FW_setVariantIntern(const char* key, const DbVariantC& value);

    void Remove(const char* key);
    bool IsEmpty() const { return m_aoValues.empty(); }
    const std::map<std::string, DbVariantC, std::less<>>& GetValues() const { return m_aoValues; }

private:
    friend class DbGenericResultAccessorC;
    friend class ResultsC;
    void BeginChange();

    std::string m_strName;
    std::map<std::string, DbVariantC, std::less<>> m_aoValues;
    DbObjectC* m_poHost = nullptr; // the stored record that it belongs to
    bool m_bChanged = false;
};

// Base of the applications' typed accessors
class DbGenericResultAccessorC {
public:
    explicit DbGenericResultAccessorC(DbGenericResultC* result = nullptr) : m_poResult(result) {}
    virtual ~DbGenericResultAccessorC() = default;

    // Name of the record; the base answers ""
    virtual const char* GetAccessorName() const { return ""; }

    // The base does nothing; never called by the library
    virtual void InitDefaults() {}

    // A record in hand
    void Attach(DbGenericResultC* result) { m_poResult = result; }

    void AttachApplSettings(DbApplicationC*);
    void AttachApplResult(DbApplicationC*);
    void AttachPointResult(DbPointResultC*);
    void AttachWMXMeasResult(DbWMXMeasurementC*);
    void AttachTechPointGenResult(DbTechnicalPointC*);
    DbGenericResultC* Detach() { return std::exchange(m_poResult, nullptr); }

    // Null while not attached
    DbGenericResultC* GetGenericResult() const { return m_poResult; }

    bool GetVariant(const char* key, DbVariantC& value) const;

    // Not attached: EK_NullReference with the text
    void AssertPointer(const char* text) const;

protected:
    // one-line getters and setters

    // Converts between the number types
    template <class T>
    requires std::is_arithmetic_v<T> T Get(const char* key, T missing)
    const
    {
        DbVariantC value;
        return GetVariant(key, value) ? value.GetNumber<T>() : missing;
    }

    StringC GetText(const char* key) const;
    DbTechnicalPointRefC GetPoint(const char* key) const;
    DbFeatureRefC GetFeature(const char* key) const;

    // AssertPointer, then FW_setVariantIntern
    void Set(const char* key, const DbVariantC& value);

private:
    DbGenericResultC* m_poResult;
};

// Result of an "ApplSetup" record
class DbSetupApplResultsAccessorC : public DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    const char* GetAccessorName() const override { return "SetupApplResults"; }
    double GetEnteredAzimuth() const { return Get("_EnteredAzimuth", 0.0); }
    void SetEnteredAzimuth(double value)
    {
        Set("_EnteredAzimuth", {DbVariantC::VT_Double, value, DbVariantC::PQ_Angle});
    }
    double GetDeltaOrientationCorrection() const { return Get("_DeltaOrientationCorrection", 0.0); }
    void SetDeltaOrientationCorrection(double value)
    {
        Set("_DeltaOrientationCorrection", {DbVariantC::VT_Double, value, DbVariantC::PQ_Angle});
    }
    double GetSigmaHzOrientation() const { return Get("_SigmaHzOrientation", 0.0); }
    void SetSigmaHzOrientation(double value)
    {
        Set("_SigmaHzOrientation", {DbVariantC::VT_Double, value, DbVariantC::PQ_Angle});
    }
    double GetSigmaEast() const { return Get("_SigmaEast", 0.0); }
    void SetSigmaEast(double value) { Set("_SigmaEast", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length}); }
    double GetSigmaNorth() const { return Get("_SigmaNorth", 0.0); }
    void SetSigmaNorth(double value) { Set("_SigmaNorth", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length}); }
    double GetSigmaHeight() const { return Get("_SigmaHeight", 0.0); }
    void SetSigmaHeight(double value) { Set("_SigmaHeight", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length}); }
    void SetCalculatedScale(double value) { Set("_CalculatedScale", {DbVariantC::VT_Double, value}); }
    StringC GetJobName() const { return GetText("_JobName"); }
    void SetJobName(const StringC& value) { Set("_JobName", {DbVariantC::VT_WString, value}); }
    StringC GetOperator() const { return GetText("_Operator"); }
    void SetOperator(const StringC& value) { Set("_Operator", {DbVariantC::VT_WString, value}); }
    StringC GetLogFileName() const { return GetText("_LogFileName"); }
    void SetLogFileName(const StringC& value) { Set("_LogFileName", {DbVariantC::VT_WString, value}); }
    void SetSolutionType(const StringC& value) { Set("_SolutionType", {DbVariantC::VT_WString, value}); }
    bool GetSolutionTypeFlag() const { return Get("_SolutionTypeFlag", false); }
    void SetSolutionTypeFlag(bool value) { Set("_SolutionTypeFlag", {DbVariantC::VT_Boolean, value}); }
    long GetTargetMeasMode() const { return Get("_TargetMeasMode", 0L); }
    void SetTargetMeasMode(long value) { Set("_TargetMeasMode", {DbVariantC::VT_Long, value}); }

    // Bits of what the setup has taken from its targets. All else it has from its station's point, its backsight or the
    // setup before; and nothing at all when it was given up.
    enum ResultInfoT : long { RI_None = 0, RI_Position = 1, RI_Height = 2, RI_Orientation = 4, RI_All = 7 };
    long GetResultInfo() const { return Get("_ResultInfo", 0L); }
    void SetResultInfo(long value) { Set("_ResultInfo", {DbVariantC::VT_Long, value}); }
    static bool HasTaken(const DbApplicationRefC& setup, long parts);
    void SetHeightWeightingKind(long value) { Set("_HeightWeightingKind", {DbVariantC::VT_Long, value}); }
    long GetPointCount() const { return Get("_PointCount", 0L); }
    void SetPointCount(long value) { Set("_PointCount", {DbVariantC::VT_Long, value}); }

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
    const char* GetAccessorName() const override { return "SetupPointResult"; }
    double GetDeltaAzimuth() const { return Get("_DeltaAzimuth", 0.0); }
    void SetDeltaAzimuth(double value) { Set("_DeltaAzimuth", {DbVariantC::VT_Double, value, DbVariantC::PQ_Angle}); }
    double GetDeltaHorizDist() const { return Get("_DeltaHorizDist", 0.0); }
    void SetDeltaHorizDist(double value)
    {
        Set("_DeltaHorizDist", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length});
    }
    double GetDeltaSlopeDist() const { return Get("_DeltaSlopeDist", 0.0); }
    void SetDeltaSlopeDist(double value)
    {
        Set("_DeltaSlopeDist", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length});
    }
    double GetDeltaHeight() const { return Get("_DeltaHeight", 0.0); }
    void SetDeltaHeight(double value) { Set("_DeltaHeight", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length}); }
    double GetDeltaEast() const { return Get("_DeltaEast", 0.0); }
    void SetDeltaEast(double value) { Set("_DeltaEast", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length}); }
    double GetDeltaNorth() const { return Get("_DeltaNorth", 0.0); }
    void SetDeltaNorth(double value) { Set("_DeltaNorth", {DbVariantC::VT_Double, value, DbVariantC::PQ_Length}); }
    DbTechnicalPointRefC GetTargetSourceRef() const { return GetPoint("_TargetSourceRef"); }
    void SetTargetSourceRef(const DbTechnicalPointRefC& value)
    {
        Set("_TargetSourceRef", {DbVariantC::VT_TechPointRef, value});
    }
    StringC GetUseFlag() const { return GetText("_UseFlag"); }
    void SetUseFlag(const StringC& value) { Set("_UseFlag", {DbVariantC::VT_WString, value}); }
    StringC GetErrorFlag() const { return GetText("_ErrorFlag"); }
    void SetErrorFlag(const StringC& value) { Set("_ErrorFlag", {DbVariantC::VT_WString, value}); }
    void SetUseFlagDef(long value) { Set("_UseFlagDef", {DbVariantC::VT_Long, value}); }
};
class DbTechnicalPointGenResultAccessorC : public DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    const char* GetAccessorName() const override { return "TechnicalPointGenResult"; }

    // Index 0 …
    StringC GetPointAnnotation(short index) const;
    void SetPointAnnotation(short index, const StringC& text);

    // What the point did to its line or area, in words
    StringC GetLineworkFlag() const { return GetText("_LineworkFlag"); }
    void SetLineworkFlag(const StringC& text) { Set("_LineworkFlag", {DbVariantC::VT_WString, text}); }
};
} // namespace ODM
