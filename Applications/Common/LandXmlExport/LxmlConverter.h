#pragma once

#include "Applications/Common/LandXmlExport/LxmlWriter.h"
#include "Common/Converters/BaseConverter.h"

#include <map>
#include <unordered_map>

namespace EXP {
struct LxmlSettingsT : BaseSettingsT {
    LxmlSettingsT() { m_ulContent |= Survey | GnssSurvey; }

    LxmlVersionT m_eVersion = LxmlVersionT::V10;
};

// A job as a LandXML document
class LxmlConverterC : public BaseConverterC {
public:
    // Time: that of the document, a modified Julian date
    LxmlConverterC(ODM::DbDatabaseC& job, const LxmlSettingsT& settings, const LxmlUnitsC& units, double time,
                   RunC& run)
        : BaseConverterC(job, settings, run), m_oSettings(settings), m_oUnits(units), m_dTime(time)
    {}

private:
    using NameT = LxmlWriterC::NameT;
    using PointT = ODM::DbTechnicalPointRefC;

    void BeginDocument(std::ostream&) override;
    void EndDocument() override { m_oOut->End(); }
    void BeginSection(BaseSettingsT::ContentT) override;
    void EndSection(BaseSettingsT::ContentT) override;
    bool WritePoint(const PointT&) override;
    void WriteFeature(const FeatureT&) override;
    unsigned long CountRecords() override;
    void ExportRecords() override;

    // None: nothing in the document can be referred to for this point
    NameT MakePointName(const PointT&);
    bool AddGeodeticPosition(const SDI::PositionC&, LxmlWriterC::AttributesT&) const;
    void WritePointFeatures(const PointT&, const CodesT&, const StringC& name);
    void WriteTargetPoint(const PointT&);
    void WriteSurveyStart(const char* name = "");
    void WriteEquipmentStub(const char* id);
    void ExportFreeCodes();

    // The total station, in LxmlSurvey.cpp. Measurements by the unique ids of calibration and setup
    using MeasurementsT = std::vector<ODM::DbWMXMeasurementRefC>;
    using SetupsT = std::map<unsigned long, MeasurementsT>;
    void ExportSurvey();
    std::map<unsigned long, SetupsT> SortMeasurements();
    void WriteInstrumentDetails(const ODM::DbWMXCalibrationC&);
    void WriteInstrumentSetup(const MeasurementsT&, const std::string& id, const std::optional<XmlTextC>& instrument);
    void WriteRawObservation(const ODM::DbWMXMeasurementC&, const std::string& setupId);
    void WriteBacksight(const ODM::DbWMXMeasurementC&, const PointT& target, const std::string& setupId);

    // GNSS, likewise. Reference stations in WGS 84 cartesian coordinates by their unique ids
    using StationsT = std::map<unsigned long, SDI::PositionC>;
    static ODM::DbFilterT<ODM::DbTechnicalPointC> GetGnssFilter();
    void ExportGnssSurvey();
    StationsT WriteReferenceSetups();
    void WriteReceiver(const ODM::DbInstrumentInfoRefC&, const StationsT&);
    void WriteGpsPosition(const PointT&, bool withQuality);
    void WriteGpsVector(const PointT&, const StationsT&);

    const LxmlSettingsT& m_oSettings;
    const LxmlUnitsC m_oUnits;
    const double m_dTime;
    std::optional<LxmlWriterC> m_oOut;
    std::unordered_map<StringC, unsigned long> m_aulNamed; // exported point that has the id; 0: none
};
} // namespace EXP
