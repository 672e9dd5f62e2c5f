// The measured data of a LandXML document: setups and observations of the total station, and GNSS.
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Applications/Common/LandXmlExport/LxmlConverter.h"
#include "Jobstore/ApplicationTypes.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"

#include <set>

namespace EXP {
namespace {
using SDI::PositionC;
using MeasT = SDI::WMXMeasDataC;
using U = LxmlUnitsC;

// What the observations of a setup are
struct ObservedT {
    unsigned long setup;
    const char* purpose;
    bool isKnownPoint; // the target is that, not what was measured to it
    bool hasBacksight; // the document has a Backsight for it
};

const ObservedT& GetObserved(unsigned long application)
{
    static constexpr ObservedT ALL[] = {
        {0, "normal", false, false},
        {ODM::AT_KnownAzimuth, "backsight", false, true},
        {ODM::AT_KnownBacksight, "backsight", true, true},
        {ODM::AT_Resection, "resection", true, false},
        {ODM::AT_HelmertResection, "resection", true, false},
        {ODM::AT_LocalResection, "resection", true, false},
        {ODM::AT_OriHeightTransfer, "backsight", true, false},
    };
    const auto* const found = std::ranges::find(ALL, application, &ObservedT::setup);
    return found == std::end(ALL) ? ALL[0] : *found;
}

std::string MakeId(const char* prefix, unsigned long uniqueId)
{
    return prefix + std::to_string(uniqueId);
}

bool IsDeleted(const ODM::DbTechnicalPointRefC& point)
{
    return !point.IsNull() && point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted;
}

LxmlWriterC::AttributesT Describe(const std::string& id, const ODM::DbInstrumentInfoC& instrument)
{
    const auto& data = instrument.GetInstrumentInfoData();
    const std::string& serial = data.GetInstrumentSerialNum();
    const std::string& family = data.GetInstrumentFamily();
    return {{"id", id},
            {"manufacturer", LxmlWriterC::MAKER},
            {"model", family.empty() ? data.GetInstrumentType() : family + " " + data.GetInstrumentType()},
            {"serialNumber", serial.starts_with('\x01') ? "123456" : serial}};
}

void WriteCorrection(LxmlWriterC& out, const ODM::DbWMXCorrectionC& record)
{
    const auto& data = record.GetWMXCorrectionData();
    const std::pair<const char*, std::string> properties[] = {
        {"oID", std::to_string(record.GetUniqueId())},
        {"referenceRadius", U::Number(data.GetReferenceRadius())},
        {"offsetCentralMeridian", U::Number(data.GetOffsetCentralMeridian())},
        {"scaleFactorCentralMeridian", U::Number(data.GetScaleFactorCentralMeridian())},
        {"dryTemperature", out.GetUnits().Temperature(data.GetDryTemp())},
        {"wetTemperature", out.GetUnits().Temperature(data.GetWetTemp())},
        {"pressure", out.GetUnits().Pressure(data.GetPressure())},
        {"refractionCoefficient", U::Number(data.GetRefractionCoefficient())},
        {"atmosphericPPM", U::Number(data.GetAtmosphericPPM())},
        {"projectionPPM", U::Number(data.GetProjectionPPM())},
        {"heightReductionPPM", U::Number(data.GetHeightReductionPPM())},
        {"individualPPM", U::Number(data.GetIndividualPPM())},
    };
    out.WriteFeatureStart("WMXCorrection");
    for (const auto& [label, value] : properties)
        out.WriteProperty(label, value);
    out.End();
}

void WriteSetupFeature(LxmlWriterC& out, const ODM::DbWMXInstrumentSetupC& setup)
{
    using D = SDI::WMXSetupDataC;
    out.WriteFeatureStart("WMXSetup");
    out.WriteProperty("type",
                      GetWord(setup.GetWMXSetupData().GetSetupMethod(),
                              {{D::SM_KnownAzimuth, "knownAzimuth"},
                               {D::SM_KnownBacksight, "knownBacksight"},
                               {D::SM_Resection, "resection"},
                               {D::SM_HelmertResection, "resectionHelmert"},
                               {D::SM_OriHeightTransfer, "orientationAndHeightTransfer"},
                               {D::SM_Unused6, "localCoordinates"},
                               {D::SM_Default, "system"},
                               {D::SM_LocalResection, "localResection"},
                               {D::SM_SetAzimuth, setup.GetBackSideTechPoint().IsNull() ? "unknown" : "knownAzimuth"}},
                              "unknown"));
    out.End();
}

void WriteObservationInfo(LxmlWriterC& out, const ODM::DbWMXMeasurementC& measurement)
{
    const auto& meas = measurement.GetWMXMeasData();
    const auto& units = out.GetUnits();
    if (meas.GetOffsetLength() != 0 || meas.GetOffsetRight() != 0 || meas.GetOffsetUp() != 0)
        out.WriteEmpty("OffsetVals", {{"offsetInOut", units.Length(meas.GetOffsetLength())},
                                      {"offsetLeftRight", units.Length(meas.GetOffsetRight())},
                                      {"offsetUpDown", units.Length(meas.GetOffsetUp())}});
    out.WriteFeatureStart("observationInfo");
    if (const auto& correction = measurement.GetWMXCorrection(); !correction.IsNull())
        out.WriteProperty("WMXCorrectionRef", std::to_string(correction.GetUniqueId()));
    out.WriteProperty("EDMType", GetWord(meas.GetEDMKind(),
                                         {{MeasT::EK_None, "unknown"},
                                          {MeasT::EK_IR, "reflector"},
                                          {MeasT::EK_RL, "reflectorLess"},
                                          {MeasT::EK_LR, "longRange"}},
                                         "none"));
    out.WriteProperty("reflectorName", meas.GetReflectorName());
    out.WriteProperty("reflectorConstant", units.Length(meas.GetReflectorConstant()));
    out.End();
}
} // namespace

// Ids are unique in a document: a setup that goes on under another calibration has that one's number behind its own.
void LxmlConverterC::ExportSurvey()
{
    auto measurements = SortMeasurements();
    std::set<unsigned long> written;
    for (const auto& calibration : ODM::DbWMXCalibrationExtentC(&m_oJob).SetupIterator()) {
        const bool hasDetails = !calibration->GetInstrumentInfo().IsNull();
        WriteSurveyStart();
        if (hasDetails)
            WriteInstrumentDetails(*calibration);
        for (const auto& [setup, ofSetup] : measurements[calibration.GetUniqueId()]) {
            const std::string suffix = written.insert(setup).second ? "" : MakeId("_", calibration.GetUniqueId());
            WriteInstrumentSetup(ofSetup, MakeId("WMXSetupID_", setup) + suffix,
                                 If(hasDetails, MakeId("WMX_", calibration.GetUniqueId())));
        }
        m_oOut->End();
    }
}

std::map<unsigned long, LxmlConverterC::SetupsT> LxmlConverterC::SortMeasurements()
{
    std::map<unsigned long, SetupsT> sorted;
    for (const auto& measurement : ODM::DbWMXMeasurementExtentC(&m_oJob).SetupIterator()) {
        m_oRun.Step();
        if (IsDeleted(measurement->GetResultTechPoint()))
            continue;
        const auto& setup = measurement->GetWMXInstrumentSetup();
        const auto& calibration = measurement->GetWMXCalibration();
        if (calibration.IsNull() || setup.IsNull() || IsDeleted(setup->GetStationTechPoint()))
            CountLeftOut();
        else
            sorted[calibration.GetUniqueId()][setup.GetUniqueId()].push_back(measurement);
    }
    return sorted;
}

void LxmlConverterC::WriteInstrumentDetails(const ODM::DbWMXCalibrationC& calibration)
{
    const auto& errors = calibration.GetWMXCalibrationData();
    auto attributes = Describe(MakeId("WMX_", calibration.GetUniqueId()), *calibration.GetInstrumentInfo());
    attributes.push_back({"horizCollimation", m_oUnits.Angle(errors.GetHzCollimationError())});
    attributes.push_back({"vertCollimation", m_oUnits.Angle(errors.GetVerticalIndexError())});
    m_oOut->Start("Equipment");
    m_oOut->Start("InstrumentDetails", attributes);
    m_oOut->Start("Corrections");
    for (const auto& correction : ODM::DbWMXCorrectionExtentC(&m_oJob).SetupIterator())
        WriteCorrection(*m_oOut, *correction);
    m_oOut->End();
    m_oOut->End();
    m_oOut->End();
}

void LxmlConverterC::WriteInstrumentSetup(const MeasurementsT& measurements, const std::string& id,
                                          const std::optional<XmlTextC>& instrument)
{
    const auto setup = measurements.front()->GetWMXInstrumentSetup();
    const auto station = setup->GetStationTechPoint();
    m_oOut->Start("InstrumentSetup",
                  {{"id", id},
                   {"instrumentDetailsID", instrument},
                   {"stationName", ReadPointId(station)},
                   {"instrumentHeight", m_oUnits.Length(setup->GetWMXSetupData().GetInstrumentHeight())},
                   {"orientationAzimuth", m_oUnits.Angle(setup->GetWMXSetupData().GetDeltaAzimuthCorrection(), 6)}});
    WriteSetupFeature(*m_oOut, *setup);
    const LxmlWriterC::AttributesT attributes{{"pntRef", MakePointName(station)},
                                              {"timeStamp", LxmlWriterC::TimeStamp(setup->GetModificationTime())}};
    if (const auto place = station.IsNull() ? std::nullopt : GetReader().GetPlace(station->GetPosition()))
        m_oOut->WritePlace("InstrumentPoint", attributes, place);
    else
        m_oOut->WriteEmpty("InstrumentPoint", attributes);
    for (const auto& measurement : measurements) {
        m_oRun.Step();
        WriteRawObservation(*measurement, id);
        CountRecord();
    }
    m_oOut->End();
}

void LxmlConverterC::WriteRawObservation(const ODM::DbWMXMeasurementC& measurement, const std::string& setupId)
{
    const auto& meas = measurement.GetWMXMeasData();
    const auto& observed =
        GetObserved(measurement.GetApplication().IsNull() ? 0 : measurement.GetApplication()->GetApplType());
    PointT target = measurement.GetResultTechPoint();
    if (!target.IsNull() && observed.isKnownPoint)
        target = ABL::DBCommonFunctionsC::GetMain(ReadPointId(target), &m_oJob);
    if (observed.hasBacksight)
        WriteBacksight(measurement, target, setupId);
    m_oOut->Start("RawObservation",
                  {{"setupID", setupId},
                   {"purpose", observed.purpose},
                   {"targetHeight", m_oUnits.Length(meas.GetReflectorHeight())},
                   {"horizAngle", m_oUnits.Angle(meas.GetHorizontalAngle())},
                   {"zenithAngle", m_oUnits.Angle(meas.GetVerticalAngle())},
                   {"horizDistance", If(meas.IsHorizontalDistValid(), m_oUnits.Length(meas.GetHorizontalDistance()))},
                   {"slopeDistance", If(meas.IsSlopeDistValid(), m_oUnits.Length(meas.GetSlopeDistance()))},
                   {"directFace", meas.GetFaceKind() == MeasT::FK_Face1 ? "true" : "false"},
                   {"timeStamp", LxmlWriterC::TimeStamp(meas.GetTimeStamp())}});
    if (!target.IsNull())
        WriteTargetPoint(target);
    WriteObservationInfo(*m_oOut, measurement);
    m_oOut->End();
}

void LxmlConverterC::WriteBacksight(const ODM::DbWMXMeasurementC& measurement, const PointT& target,
                                    const std::string& setupId)
{
    const auto& meas = measurement.GetWMXMeasData();
    const StringC name = ReadPointId(measurement.GetResultTechPoint());
    m_oOut->Start("Backsight", {{"azimuth", m_oUnits.Angle(meas.GetHorizontalAngle())},
                                {"targetHeight", m_oUnits.Length(meas.GetReflectorHeight())},
                                {"circle", m_oUnits.Angle(meas.GetHorizontalAngle())},
                                {"setupID", setupId}});
    if (const auto place = target.IsNull() ? std::nullopt : GetReader().GetPlace(target->GetPosition()))
        m_oOut->WritePlace("BacksightPoint", {{"name", name}, {"pntRef", MakePointName(target)}}, place, " >");
    else
        m_oOut->WriteEmpty("BacksightPoint", {{"name", name}});
    m_oOut->End();
}

ODM::DbFilterT<ODM::DbTechnicalPointC> LxmlConverterC::GetGnssFilter()
{
    return ODM::DbTechPointInstrumentGroupFilterC(PositionC::IG_Gnss) &&
           ODM::DbTechPointCoordinateClassFilterC(ODM::CCF_Measured | ODM::CCF_Navigated) &&
           ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted);
}

void LxmlConverterC::ExportGnssSurvey()
{
    const StationsT stations = WriteReferenceSetups();
    for (const auto& instrument : ODM::DbInstrumentInfoExtentC(&m_oJob).SetupIterator()) {
        if (instrument->GetInstrumentGroup() == PositionC::IG_Gnss)
            WriteReceiver(instrument, stations);
    }
}

LxmlConverterC::StationsT LxmlConverterC::WriteReferenceSetups()
{
    StationsT stations;
    const ODM::DbGpsReferenceStationExtentC all(&m_oJob);
    if (all.IsEmpty())
        return stations;
    WriteSurveyStart();
    WriteEquipmentStub("NA");
    for (const auto& station : all.SetupIterator()) {
        const PointT point = station->GetStationPoint();
        m_oOut->Start("GPSSetup", {{"id", MakeId("RefStationId-", station.GetUniqueId())},
                                   {"antennaHeight", m_oUnits.Length(station->GetAntennaHeight().GetHeight())},
                                   {"stationName", ReadPointId(point)}});
        if (!point.IsNull()) {
            WriteGpsPosition(point, false);
            if (const auto position = GetReader().ToWgs84Cartesian(point->GetPosition()))
                stations[station.GetUniqueId()] = *position;
        }
        m_oOut->End();
    }
    m_oOut->End();
    return stations;
}

void LxmlConverterC::WriteReceiver(const ODM::DbInstrumentInfoRefC& receiver, const StationsT& stations)
{
    constexpr long BY_TIME = 2;
    const std::string id = MakeId("GPS_", receiver.GetUniqueId());
    WriteSurveyStart();
    m_oOut->Start("Equipment");
    m_oOut->WriteEmpty("GPSReceiverDetails", Describe(id, *receiver));
    m_oOut->End();
    std::vector<PointT> points;
    for (const auto& point :
         ODM::DbTechnicalPointExtentC(&m_oJob).Select(GetGnssFilter(), {ODM::SO_Ascending, BY_TIME})) {
        m_oRun.Step();
        if (point->GetCreatorApplication().IsNull() || point->GetCreatorApplication()->GetInstrumentInfo() != receiver)
            continue;
        const double antenna = point->HasGPSMeasData() ? point->GetGPSMeasData().GetAntHeight().GetHeight() : 0;
        m_oOut->Start("GPSSetup", {{"id", MakeId("GPSSetupID_", point.GetUniqueId())},
                                   {"GPSReceiverDetailsID", id},
                                   {"antennaHeight", m_oUnits.Length(antenna)},
                                   {"stationName", ReadPointId(point)}});
        WriteGpsPosition(point, true);
        m_oOut->End();
        CountRecord();
        points.push_back(point);
    }
    for (const auto& point : points) {
        m_oRun.Step();
        WriteGpsVector(point, stations);
    }
    m_oOut->End();
}

void LxmlConverterC::WriteGpsPosition(const PointT& point, bool withQuality)
{
    const auto position = GetReader().ToWgs84(point->GetPosition());
    const auto geodetic = position ? position->GetCoords() : SDI::CoordinatePointC(NAN, NAN, NAN);
    const auto angle = [this](double radians) {
        return m_oSettings.m_eVersion == LxmlVersionT::V10 ? m_oUnits.Angle(radians, 9) : U::Degrees(radians, 9);
    };
    m_oOut->Start("GPSPosition", {{"pntRef", MakePointName(point)},
                                  {"wgsLatitude", angle(geodetic.GetOrd1())},
                                  {"wgsLongitude", angle(geodetic.GetOrd2())},
                                  {"wgsHeight", m_oUnits.Length(geodetic.GetOrd3(), 4)}});
    WriteTargetPoint(point);
    if (withQuality) {
        const auto& quality = point->GetPosition().GetQuality();
        const auto& q = quality.GetQMatrix();
        m_oOut->WriteEmpty("GPSQCInfoLevel2", {{"covarianceXX", U::Number(q.GetQ11(), 10)},
                                               {"covarianceXY", U::Number(q.GetQ12(), 10)},
                                               {"covarianceXZ", U::Number(q.GetQ13(), 10)},
                                               {"covarianceYY", U::Number(q.GetQ22(), 10)},
                                               {"covarianceYZ", U::Number(q.GetQ23(), 10)},
                                               {"covarianceZZ", U::Number(q.GetQ33(), 10)},
                                               {"RMS", m_oUnits.Length(quality.GetMeanError())}});
    }
    m_oOut->End();
}

void LxmlConverterC::WriteGpsVector(const PointT& point, const StationsT& stations)
{
    const auto station = stations.find(point->HasGPSMeasData() ? point->GetGPSMeasData().GetReferenceStationId() : 0);
    const auto position = station == stations.end() ? std::nullopt : GetReader().ToWgs84Cartesian(point->GetPosition());
    if (!position)
        return;
    const auto &from = station->second.GetCoords(), &to = position->GetCoords();
    m_oOut->Start("GPSVector", {{"setupID_A", MakeId("RefStationId-", station->first)},
                                {"setupID_B", MakeId("GPSSetupID_", point.GetUniqueId())},
                                {"dX", m_oUnits.Length(to.GetOrd1() - from.GetOrd1())},
                                {"dY", m_oUnits.Length(to.GetOrd2() - from.GetOrd2())},
                                {"dZ", m_oUnits.Length(to.GetOrd3() - from.GetOrd3())}});
    WriteTargetPoint(point);
    m_oOut->End();
}
} // namespace EXP
