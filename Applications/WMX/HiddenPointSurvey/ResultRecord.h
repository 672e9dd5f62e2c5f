#pragma once

#include "Jobstore/DbGenericResult.h"

namespace THP {
// The application's record in the job. With a reflector's measurement it has only the flag, false; with that of a
// hidden point it tells how the point came about.
class DbTHPMeasurementResultAccessorC : public ODM::DbGenericResultAccessorC {
    using V = ODM::DbVariantC;

public:
    static constexpr const char* NAME = "WMXTHPMeasResult";
    static constexpr const char* c_szKEY_bHidePointFlag = "_bHidePointFlag";
    static constexpr const char* c_szKEY_NOOFREFL = "_THPNoOfRefl";
    static constexpr const char* c_szKEY_RODLENGTH = "_THPRodLength";
    static constexpr const char* c_szKEY_DIST_R1R2 = "_THPDistR1R2";
    static constexpr const char* c_szKEY_DIST_R1R3 = "_THPDistR1R3";
    static constexpr const char* c_szKEY_AZIMUTH_R1R2 = "_THPAzimuthR1R2";
    static constexpr const char* c_szKEY_MEAS_TOLERANCE = "_THPMeasToler";
    static constexpr const char* c_szKEY_PTID_HIDDENPT = "_THPPtIdHdPt";
    static constexpr const char* c_szKEY_PTID_AUX1 = "_THPPtIdAux1";
    static constexpr const char* c_szKEY_PTID_AUX2 = "_THPPtIdAux2";
    static constexpr const char* c_szKEY_PTID_AUX3 = "_THPPtIdAux3";

    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    const char* GetAccessorName() const override { return NAME; }

    void InitDefaults() override
    {
        SetHidePointFlag(false);
        SetNoOfReflectors(2);
        SetRodLength(0);
        SetDistanceR1R2(0);
        SetDistanceR1R3(0);
        SetAzimuthR1R2(0);
        SetMeasTolerance(0);
        SetHidddenPointPtId({});
        SetAux1PtId({});
        SetAux2PtId({});
        SetAux3PtId({});
    }

    bool GetHidePointFlag() const { return Get(c_szKEY_bHidePointFlag, false); }
    void SetHidePointFlag(bool value) { Set(c_szKEY_bHidePointFlag, {V::VT_Boolean, value}); }
    unsigned short GetNoOfReflectors() const { return Get<unsigned short>(c_szKEY_NOOFREFL, 0); }
    void SetNoOfReflectors(unsigned short value) { Set(c_szKEY_NOOFREFL, {V::VT_UShort, value}); }
    double GetRodLength() const { return Get(c_szKEY_RODLENGTH, 0.0); }
    void SetRodLength(double value) { Set(c_szKEY_RODLENGTH, {V::VT_Double, value, V::PQ_Length}); }
    double GetDistanceR1R2() const { return Get(c_szKEY_DIST_R1R2, 0.0); }
    void SetDistanceR1R2(double value) { Set(c_szKEY_DIST_R1R2, {V::VT_Double, value, V::PQ_Length}); }
    double GetDistanceR1R3() const { return Get(c_szKEY_DIST_R1R3, 0.0); }
    void SetDistanceR1R3(double value) { Set(c_szKEY_DIST_R1R3, {V::VT_Double, value, V::PQ_Length}); }
    double GetAzimuthR1R2() const { return Get(c_szKEY_AZIMUTH_R1R2, 0.0); }
    void SetAzimuthR1R2(double value) { Set(c_szKEY_AZIMUTH_R1R2, {V::VT_Double, value, V::PQ_Angle}); }
    double GetMeasTolerance() const { return Get(c_szKEY_MEAS_TOLERANCE, 0.0); }
    void SetMeasTolerance(double value) { Set(c_szKEY_MEAS_TOLERANCE, {V::VT_Double, value}); }
    StringC GetHidddenPointPtId() const { return GetText(c_szKEY_PTID_HIDDENPT); }
    void SetHidddenPointPtId(const StringC& id) { Set(c_szKEY_PTID_HIDDENPT, {V::VT_WString, id}); }
    StringC GetAux1PtId() const { return GetText(c_szKEY_PTID_AUX1); }
    void SetAux1PtId(const StringC& id) { Set(c_szKEY_PTID_AUX1, {V::VT_WString, id}); }
    StringC GetAux2PtId() const { return GetText(c_szKEY_PTID_AUX2); }
    void SetAux2PtId(const StringC& id) { Set(c_szKEY_PTID_AUX2, {V::VT_WString, id}); }
    StringC GetAux3PtId() const { return GetText(c_szKEY_PTID_AUX3); }
    void SetAux3PtId(const StringC& id) { Set(c_szKEY_PTID_AUX3, {V::VT_WString, id}); }
};
} // namespace THP
