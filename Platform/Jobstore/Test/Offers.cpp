// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbCoordParams.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"

namespace Offers {
void Use(const ODM::DbApplicationC& run)
{
    run.GetApplDomainKind();
    run.GetVersion();
    run.HasPointResults();
}

void Use(const ODM::DbPointResultC& result)
{
    result.GetPointResultFlag();
}

void Use(ODM::DbCodeDescriptorC& code)
{
    code.SetStringableFlag(code.SF_Line);
}

void Use(ODM::DbCodeAttributeDescriptorC& attribute)
{
    attribute.SetDefaultValue({});
    attribute.SetMinimum({});
    attribute.SetMaximum({});
    attribute.SetMandatory(true);
}

void Use(const ODM::DbFreeCodeC& code)
{
    code.GetTimeStamp();
}

void Use(ODM::DbAffine2dTrfParamC& parameters)
{
    parameters.SetA0(0);
    parameters.SetA1(0);
    parameters.SetA2(0);
    parameters.SetB0(0);
    parameters.SetB1(0);
    parameters.SetB2(0);
    parameters.SetX0(0);
    parameters.SetY0(0);
}

void Use(ODM::DbAffineCol3dTrfParamC& parameters)
{
    parameters.SetHeightKind(SDI::CrsC::HK_Ellipsoidal);
    parameters.SetNumObservations(0);
    parameters.SetNumPositions(0);
    parameters.SetA11(0);
    parameters.SetA12(0);
    parameters.SetA21(0);
    parameters.SetA22(0);
    parameters.SetA31(0);
    parameters.SetA32(0);
    parameters.SetLambda0(0);
    parameters.SetPhi0(0);
    parameters.SetX0(0);
    parameters.SetY0(0);
    parameters.SetZ0(0);
    parameters.SetCharacteristicDistance(0);
    parameters.SetSigmaXY(0);
    parameters.SetSigmaZ(0);
}

template <class T>
void SetOrigin(T& parameters)
{
    parameters.SetFalseEasting(0);
    parameters.SetFalseNorthing(0);
    parameters.SetLambda0(0);
}

void Use(ODM::DbLambertPrjParamC& parameters)
{
    SetOrigin(parameters);
    parameters.SetPhi0(0);
    parameters.SetScale(1);
}

void Use(ODM::DbCustomizedPrjParamC& parameters)
{
    parameters.SetCustPrjKind(1);
}

void Use(ODM::DbObliqueMercatorPrjParamC& parameters)
{
    SetOrigin(parameters);
    parameters.SetPhi0(0);
    parameters.SetAngle(0);
    parameters.SetScale(1);
    parameters.SetAngleChoice(1);
}

void Use(ODM::DbCassiniSoldnerPrjParamC& parameters)
{
    SetOrigin(parameters);
    parameters.SetPhi0(0);
}

void Use(ODM::DbMercatorPrjParamC& parameters)
{
    SetOrigin(parameters);
}

void Use(ODM::DbLambert2PrjParamC& parameters)
{
    SetOrigin(parameters);
    parameters.SetPhi0(0);
    parameters.SetPhi1(0);
    parameters.SetPhi2(0);
}

void Use(ODM::DbPolarStereographicPrjParamC& parameters)
{
    SetOrigin(parameters);
    parameters.SetPhi0(0);
    parameters.SetScale0(1);
}

void Use(ODM::DbRectifiedSkewedOrthoPrjParamC& parameters)
{
    SetOrigin(parameters);
    parameters.SetPhi0(0);
    parameters.SetAngle(0);
    parameters.SetScale0(1);
    parameters.SetAngleChoice(1);
    parameters.SetRectify(true);
}

void Use(ODM::DbDoubleStereographicPrjParamC& parameters)
{
    SetOrigin(parameters);
    parameters.SetPhi0(0);
    parameters.SetScale(1);
}

void Use(ODM::DbTransformationSetC& system)
{
    system.GetModificationTime();
    system.ModifyStatus(system.GetStatus(), 0);
}

void Use(const ODM::DbTransformationC& transformation)
{
    transformation.GetTransformationKind();
    transformation.GetModificationTime();
}

void Use(const ODM::DbProjectionC& projection)
{
    projection.GetProjectionKind();
    projection.GetModificationTime();
}

void Use(ODM::DbEllipsoidC& ellipsoid)
{
    ellipsoid.ModifyStatus(ellipsoid.GetStatus(), 0);
}

void Use(const ODM::DbGeoidModelC& model)
{
    model.GetOriginalFileName();
}

void Use(const ODM::DbControlPointPairC& pair)
{
    pair.GetTransformation();
}

void Use(ODM::DbDatabaseInfoC& info, const ODM::DbConnectionC& connection)
{
    info.Clear();
    connection.GetAddress();
}

void Use(ODM::DbDatabaseC& database, ODM::DbJobRefC& job)
{
    database.GetJobObject(job);
    database.SetSpecificParameter("SecurityLevel", database.GetSpecificParameter("SecurityLevel"));
}

void Use(ODM::DbFeatureC& feature)
{
    feature.GetModificationTime();
    feature.SetGenericResult(ODM::DbGenericResultC());
    feature.GetParentFeatureRelationSet();
}

void AddPath(ODM::DbDatabaseC* database)
{
    auto& path = *ODM::DbRoadPathStationC::CreateRoadPathStation(database);
    path.SetStartStation(0);
    path.SetEndStation(100);
}

void Use(ODM::DbVariantC& value)
{
    value.GetUCharVal();
    value.GetShortVal();
    value.GetUShortVal();
    value.GetULongVal();
    value.SetASCIIStringVal("text");
}

class AccessorC : public ODM::DbGenericResultAccessorC {
public:
    ODM::DbFeatureRefC GetLine() const { return GetFeature("line"); }
};

void Use(AccessorC& accessor)
{
    accessor.InitDefaults();
    accessor.GetLine();
    accessor.Detach();
}

void Use(const ODM::DbSetupApplResultsAccessorC& results)
{
    results.GetEnteredAzimuth();
    results.GetDeltaOrientationCorrection();
    results.GetSigmaHzOrientation();
    results.GetSigmaEast();
    results.GetSigmaNorth();
    results.GetSigmaHeight();
    results.GetJobName();
    results.GetOperator();
    results.GetLogFileName();
    results.GetPointCount();
}

void Use(const ODM::DbSetupPointResultAccessorC& results)
{
    results.GetDeltaHorizDist();
    results.GetDeltaSlopeDist();
    results.GetDeltaHeight();
    results.GetDeltaEast();
    results.GetDeltaNorth();
    results.GetErrorFlag();
}

void Use(const ODM::DbTechnicalPointGenResultAccessorC& notes)
{
    notes.GetPointAnnotation(0);
    notes.GetLineworkFlag();
}

void Use(ODM::DbJobC& job)
{
    job.SetSubKind(1);
}

void Use(const ODM::DbWMXMeasurementC& measurement, const ODM::DbWMXCorrectionC& correction)
{
    measurement.GetMeasurementResult();
    correction.GetModificationTime();
}

void Use(const ODM::DbDatabaseC* database, ODM::DbGpsReferenceStationC& station)
{
    ODM::DbGpsReferenceStationC::CreateRefForGPSMeasData(database, {});
    station.SetAntennaHeight({});
}

void Use(ODM::DbTechnicalPointIteratorC& iterator)
{
    iterator.Reset(true);
    iterator.StepBack();
}

void Use(ODM::DbAbstractPointC& point)
{
    point.ModifyStatus(point.GetStatus(), 0);
}

void Use(ODM::DbTechnicalPointC& point)
{
    point.SetCoordinateClass(SDI::PositionC::CC_Control);
}
} // namespace Offers
