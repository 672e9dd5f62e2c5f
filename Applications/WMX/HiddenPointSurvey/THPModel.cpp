#include "Applications/WMX/HiddenPointSurvey/THPModel.h"

#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Applications/WMX/HiddenPointSurvey/ResultRecord.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/MeasResults.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Loans.h"
#include "Toolbox/Log.h"

namespace THP {
using SDI::PositionC;

PlaceT ToPlace(const PositionC& position)
{
    return {position.GetNorth(), position.GetEast(), position.GetHeight()};
}

THPModelC::THPModelC()
    : m_oRun(L"ApplThp", APPLICATION, GetVersion().getVersionAsInt(), [](ODM::DbApplicationC& record) {
          DbTHPMeasurementResultAccessorC result;
          result.AttachApplResult(&record);
          result.InitDefaults();
      })
{}

std::vector<PlaceT> THPModelC::GetGroundPlaces() const
{
    std::vector<PlaceT> places;
    for (const auto& reflector : GetReflectors())
        places.push_back(ScalePlan(reflector.place, GetStation(), 1 / WBL::GetGridScale()));
    return places;
}

PlaceT THPModelC::GetStation() const
{
    return ToPlace(GetSetup().GetStationPosition());
}

PlaceT THPModelC::GetHiddenPoint() const
{
    return ScalePlan(CalcHiddenPoint(GetConfigModel(), GetGroundPlaces()), GetStation(), WBL::GetGridScale());
}

PlaceT THPModelC::GetThirdReflector() const
{
    return ScalePlan(CalcThirdReflector(GetConfigModel(), GetGroundPlaces()), GetStation(), WBL::GetGridScale());
}

PolarT THPModelC::GetPolarValues(const PlaceT& target) const
{
    const double scale = WBL::GetGridScale();
    auto polar =
        CalcPolarValues(GetStation(), GetSetup().GetInstrumentHeight(), ScalePlan(target, GetStation(), 1 / scale));
    polar.horizontalDist *= scale;
    return polar;
}

void THPModelC::SetPlace(const PlaceT& place)
{
    PositionC position(SDI::LOCAL_GRID, {place.north, place.east, place.height});
    position.SetCoordinateClass(PositionC::CC_Measured);
    position.SetCoordinateSubClass(PositionC::CSC_Calculated);
    position.SetInstrumentGroup(PositionC::IG_TotalStation);
    SetPosition(position);
}

bool THPModelC::PrepareRun(WBL::MeasurementC& measurement)
{
    measurement.GetMeasResults()->SetApplicationSource(PositionC::CS_HiddenPoint);
    return m_oRun.Prepare(measurement);
}

void THPModelC::EndRun()
{
    m_oRun.End();
    m_aoReflectors = {};
    m_unMeasured = 0;
}

void THPModelC::AddReflector(PointsVecEntryT reflector)
{
    ABL::TransactionManagerC::RunRead([&] {
        reflector.time = reflector.record->GetResultTechPoint()->GetTimeStamp();
        return true;
    });
    m_aoReflectors.at(m_unMeasured++) = std::move(reflector);
}

// One that is not in the job any more counts as it was measured. After a card has come back its record is another.
void THPModelC::ReadReflectors()
{
    auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job)
        return;
    ABL::TransactionManagerC::RunRead([&] {
        for (auto& reflector : std::span(m_aoReflectors).first(m_unMeasured)) {
            if (!reflector.record.IsInDB()) {
                const auto point = ABL::DBCommonFunctionsC::GetMain(reflector.id, job);
                SDI::WMXMeasDataC meas;
                if (!point.IsNull() && point->GetTimeStamp() == reflector.time)
                    ABL::DBCommonFunctionsC::GetWmxMeasurmentForTechPnt(job, point, reflector.record, meas);
            }
            if (reflector.record.IsInDB())
                reflector.place = ToPlace(reflector.record->GetResultTechPoint()->GetPosition());
        }
        return true;
    });
}

// The user may have deleted one already, in the list of points.
bool THPModelC::DeleteReflectorsFrom(std::size_t first)
{
    const bool isDeleted = ABL::WriteToJob([&] {
        for (const auto& reflector : GetReflectors().subspan(first)) {
            if (!reflector.record.IsInDB())
                continue;
            ABL::DeletePoint(reflector.record->GetResultTechPoint());
            reflector.record->DeleteObject();
        }
        return true;
    });
    if (isDeleted)
        m_unMeasured = first;
    return isDeleted;
}

void THPModelC::RejectReflectorsFrom(std::size_t first)
{
    DeleteReflectorsFrom(first);
    m_unMeasured = first;
}

// A height or offset that has been typed meanwhile, or has come with another kind of distance, is the user's.
void THPModelC::PutPoleAway()
{
    WPI::MeasConfigC found, config;
    WPI::OffsetC offset;
    if (WPI::IsPoleAway() || !UTL_VERIFY(found.Get() && offset.Get()))
        return;
    m_oLoan.GiveBack();
    UTL_VERIFY(config.Get());
    if (found.GetReflectorHeight() != 0) {
        config.SetReflectorHeight(found.GetReflectorHeight(), found.GetReflectorHeightSource());
        UTL_VERIFY(config.Activate());
    }
    if (!offset.isZero())
        UTL_VERIFY(offset.Activate());
    WPI::PutPoleAway(m_oLoan);
}
} // namespace THP
