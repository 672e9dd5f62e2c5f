#include "Common/StationBase/CheckAdjust/Accept.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Shell/Message.h"
#include "Common/StationBase/CheckAdjust/Config.h"
#include "Common/StationBase/CheckAdjust/Determination.h"
#include "Common/StationBase/CheckAdjust/ResultRecord.h"
#include "Common/StationBase/MeasCtrl/ApplicationRun.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Jobstore/DbMeasurement.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Messages.h"

namespace WBL {
namespace {
using Cal = NCF::CalibrationConfigC;
using RecordT = DbCheckAndAdjustApplResultsAccessorC;

struct ErrorKeysT {
    ErrorT error;
    RecordT::AngleT RecordT::*before, RecordT::*after, RecordT::*accuracy;
};
constexpr ErrorKeysT KEYS[] = {
    {ERR_CompLength, &RecordT::CompLengthOld, &RecordT::CompLengthNew, &RecordT::CompLengthAccuracy},
    {ERR_CompCross, &RecordT::CompCrossOld, &RecordT::CompCrossNew, &RecordT::CompCrossAccuracy},
    {ERR_VIndex, &RecordT::VIndexOld, &RecordT::VIndexNew, &RecordT::VIndexAccuracy},
    {ERR_HzCollimation, &RecordT::HzCollimationOld, &RecordT::HzCollimationNew, &RecordT::HzCollimationAccuracy},
    {ERR_QtkHz, &RecordT::QtkHzOld, &RecordT::QtkHzNew, &RecordT::QtkHzAccuracy},
    {ERR_QtkV, &RecordT::QtkVOld, &RecordT::QtkVNew, &RecordT::QtkVAccuracy},
    {ERR_TiltAxis, &RecordT::TiltAxisOld, &RecordT::TiltAxisNew, &RecordT::TiltAxisAccuracy}};

void WriteResult(ODM::DbApplicationC& application, const DeterminationC& determination, const Cal& before,
                 const Cal& after)
{
    RecordT record;
    record.AttachApplResult(&application);
    record.CalibrationDataUniqueId = MeasJobInfoC::Instance()->GetCalibration()->GetUniqueId();
    for (const ErrorT error : determination.GetUsedErrors()) {
        const auto& keys = *std::ranges::find(KEYS, error, &ErrorKeysT::error);
        record.*keys.before = GetError(before, error);
        record.*keys.after = GetError(after, error);
        record.*keys.accuracy = determination.GetErrorStdDev(error);
    }
    record.DateTime = determination.GetDate().m_dMjd;
    if (const auto temperature = determination.GetInternalTemp())
        record.InternalTemp = *temperature;
    record.NumOfMeasurements = determination.GetNumOfMeas();
}

bool WriteCalibration(const Cal& calibration)
{
    auto* const jobInfo = MeasJobInfoC::Instance();
    WPI::InstrumentInfoC instrument;
    WPI::Sensor()->GetInstrumentInfo(instrument);
    return (jobInfo->InstrumentInfoEqual(instrument) || jobInfo->CreateInstrumentInfo(instrument)) &&
           jobInfo->CreateCalibration(calibration);
}

// The application record; null: the job has nothing of the adjustment
ODM::DbApplicationRefC Record(const DeterminationC& determination, const Cal& before, const Cal& after,
                              MeasurementC& measurement)
{
    ODM::DbApplicationRefC application;
    const bool isStored = ABL::WriteToJob([&] {
        if (!WriteCalibration(after))
            return false;
        application = measurement.CreateApplication(L"ApplCheckAndAdjust", ODM::DbApplicationC::AD_Survey,
                                                    APPL_CheckAndAdjust, GetFirmwareVersion());
        if (application.IsNull())
            return false;
        WriteResult(*application, determination, before, after);
        return true;
    });
    return isStored ? application : ODM::DbApplicationRefC();
}
} // namespace

bool AcceptAdjustment(const DeterminationC& determination, MeasurementC& measurement, ABL::AppConfigModelC& log)
{
    Cal before;
    const bool isRead = before.get() == CPI::RC_OK;
    Cal after = determination.ApplyTo(before);
    if (!isRead || after.activate() != CPI::RC_OK) {
        ABL::ShowMessage(MSG::AdjustmentNotActivated);
        return false;
    }

    auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
    const auto application = job && !ABL::IsMeasJobOnMissingCard() ? Record(determination, before, after, measurement)
                                                                   : ODM::DbApplicationRefC();
    if (application.IsNull()) {
        MeasJobInfoC::Cleanup(); // so that the job learns of the new values before its next point
        ABL::ShowMessage(MSG::AdjustmentNotRecorded);
    } else {
        log.GenerateLogfile(job, application);
    }
    return true;
}
} // namespace WBL
