#pragma once

#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbPoint.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXMeasData.h"

#include <optional>

namespace WBL {
// From the station to a point, or the difference between two such; empty: not known. Radians, metres
struct CheckValuesT {
    std::optional<double> azimuth;
    std::optional<double> horizDist;
    std::optional<double> heightDiff;
};

// A point of the job, where it should be seen from the station, and how far the measurement is from that
class CheckPointPanelModelC : public SurveyModelC {
public:
    enum LoadResultT { LR_Ok, LR_NoPoint, LR_HeightOnly, LR_Failed };

    // Failed: the user was told. Without coordinates a stored measurement to the point gives the azimuth
    LoadResultT LoadPoint(const ODM::DbTechnicalPointRefC&);

    // With the present measurement
    CheckValuesT GetDifferences() const;

    const ODM::DbTechnicalPointRefC& GetPoint() const { return m_oPoint; }
    const CheckValuesT& GetCalculated() const { return m_oCalculated; }
    bool HasCoordinates() const { return m_oCheckPosition.GetNumOfDimensions() >= 2; }

    // Somebody has said where the station is, or has measured from there
    bool IsStationPlaced() const;

    // It has coordinates, and a direction from the station
    bool CanBeBacksight() const;
    bool IsHeightOnly() const { return m_oCheckPosition.GetNumOfDimensions() == 1; }

    // Circle readings of the point; empty: it has neither coordinates nor a measurement
    std::optional<CirclesT> GetDirection(double reflectorHeight) const;

private:
    bool ConvertPosition();
    void Calculate();

    ODM::DbTechnicalPointRefC m_oPoint;

    // In the local grid; without dimensions when it cannot be used
    SDI::PositionC m_oCheckPosition;

    CheckValuesT m_oCalculated;

    // Stored measurement to a point without coordinates
    std::optional<SDI::WMXMeasDataC> m_ooStoredMeas;
};

// The point that the station in force was oriented with; null reference: none, or no job
ODM::DbTechnicalPointRefC FindBacksightPoint();

// What a check has found, in the job
class DbCheckRecPointApplResultsAccessorC : public ODM::DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    const char* GetAccessorName() const override { return "CheckRecordedPointApplResults"; }
    void InitDefaults() override;
    void SetPointID(const ODM::DbTechnicalPointRefC& value) { Set("_PointID", {V::VT_TechPointRef, value}); }
    void SetReflectorHeight(double value) { SetLength("_ReflectorHeight", value); }
    void SetReflector(const StringC& value) { Set("_Reflector", {V::VT_WString, value}); }
    void SetStationID(const StringC& value) { Set("_StationID", {V::VT_WString, value}); }
    void SetDateTime(double value) { Set("_DataAndTime", {V::VT_Double, value, V::PQ_Time}); }
    void SetCalcAz(double value) { SetAngle("_CalcAz", value); }
    void SetCalcHDist(double value) { SetLength("_CalcHDist", value); }
    void SetCalcHeightDiff(double value) { SetLength("_CalcHeightDiff", value); }
    void SetDeltaAz(double value) { SetAngle("_DeltaAz", value); }
    void SetDeltaHDist(double value) { SetLength("_DeltaHDist", value); }
    void SetDeltaHeightDiff(double value) { SetLength("_DeltaHeightDiff", value); }
    void SetMeasAz(double value) { SetAngle("_MeasAz", value); }
    void SetMeasHDist(double value) { SetLength("_MeasHDist", value); }
    void SetMeasHeightDiff(double value) { SetLength("_MeasHeightDiff", value); }

    // -1: not measured. Readers of the jobs expect all three as lengths
    void SetMeasSlopeDist(double value) { SetLength("_MeasSlopeDist", value); }
    void SetMeasVerticalAngle(double value) { SetLength("_MeasAngleV", value); }
    void SetMeasAngleRight(double value) { SetLength("_MeasAngleRight", value); }

private:
    using V = ODM::DbVariantC;
    void SetLength(const char* key, double value) { Set(key, {V::VT_Double, value, V::PQ_Length}); }
    void SetAngle(const char* key, double value) { Set(key, {V::VT_Double, value, V::PQ_Angle}); }
};
} // namespace WBL
