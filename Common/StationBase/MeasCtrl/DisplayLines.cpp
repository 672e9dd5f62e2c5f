#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Shell/Message.h"
#include "Common/StationBase/MeasCtrl/MeasLine.h"
#include "Common/StationBase/MeasCtrl/TimingLog.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Obsrecords/Position.h"
#include "Registry/Lines.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Config.h"
#include "Screenkit/Desktop.h"

#include <chrono>

// What measuring screens show and nobody can type. The lines that change settings are in SettingLines.cpp.
namespace WBL {
namespace {
using L = GUI::ComboLineCtrlC;
using ModelT = SurveyModelC;
using ValueT = ValueLineC::ValueT;
using MeasT = SDI::WMXMeasDataC;
constexpr int LENGTH = 5;
constexpr int ANGLE = 7;
constexpr auto CONFIG = &ModelT::GetConfigSubject;
constexpr auto SETUP = &ModelT::GetSetupSubject;
constexpr auto CORRECTION = &ModelT::GetCorrectionSubject;

// A value that counts while its status bit is set
ValueT Valid(const ModelT& model, unsigned long status, double (WPI::MeasDataC::*value)() const)
{
    const auto& meas = model.GetMeas();
    return meas.GetMeasurementStatus() & status ? ValueT((meas.*value)()) : std::nullopt;
}

// Only while distances are averaged
ValueT Averaged(const ModelT& model, double value)
{
    const bool isAverage = model.GetConfig().GetEDMMode() == MeasT::EM_Average && model.GetMeas().IsSlopeDistValid();
    return isAverage ? ValueT(value) : std::nullopt;
}

ValueT PlanOrdinate(const ModelT& model, double ordinate)
{
    return model.GetPosition().GetNumOfDimensions() >= 2 ? ValueT(ordinate) : std::nullopt;
}

ValueT Height(const ModelT& model)
{
    const auto& position = model.GetPosition();
    const int dimensions = position.GetNumOfDimensions();
    return dimensions == 1 || dimensions == 3 ? ValueT(position.GetHeight()) : std::nullopt;
}

ValueT SlopeDistanceOrLast(const ModelT& model)
{
    if (model.GetMeas().IsSlopeDistValid())
        return model.GetMeas().GetSlopeDistance();
    return model.GetLastSlopeDistance() > -1 ? ValueT(model.GetLastSlopeDistance()) : std::nullopt;
}

double GeometricPpm(const ModelT& model)
{
    const auto& correction = model.GetCorrection();
    return double(correction.GetHeightReductionPPM()) + correction.GetProjectionPPM() + correction.GetIndividualPPM();
}

// Makes a line that is nothing but its definition
class ValueLineFactoryC : public ABL::ComboLineFactoryI {
public:
    ValueLineFactoryC(unsigned short nameTok, const ValueLineC::DefT& def)
        : ComboLineFactoryI(def.id, nameTok), m_oDef(def)
    {
        ABL::ComboLineFactoryContainerC::RegisterFactory(def.id, this);
    }
    ~ValueLineFactoryC() override { ABL::ComboLineFactoryContainerC::UnRegisterFactory(GetLineId(), 0, this); }
    std::unique_ptr<GUI::ComboLineCtrlC> Create() override { return std::make_unique<ValueLineC>(m_oDef); }

private:
    const ValueLineC::DefT m_oDef;
};

// clang-format off
const ValueLineFactoryC s_aoValueLines[] = {
    {TXT::AddConstant, {LIN::ReflectorConstant, TXT::AddConstant, L::IC_SubDistance, 4,
        [](const ModelT& m) { return m.GetConfig().GetReflectorConstant(); }, CONFIG, 1}},
    {TXT::AngleRight, {LIN::AngleRight, TXT::AR, L::IC_AngleHz, ANGLE,
        [](const ModelT& m) { return Valid(m, MeasT::MS_HorizontalAngle, &WPI::MeasDataC::GetAngleRight); }}},
    {TXT::HzAngle, {LIN::HzAngle, TXT::Hz, L::IC_AngleHz, ANGLE,
        [](const ModelT& m) { return Valid(m, MeasT::MS_HorizontalAngle, &WPI::MeasDataC::GetHorizontalAngle); }}},
    {TXT::VAngle, {LIN::VAngle, TXT::V, L::IC_AngleV, ANGLE,
        [](const ModelT& m) { return Valid(m, MeasT::MS_VerticalAngle, &WPI::MeasDataC::GetVerticalAngle); }}},
    {TXT::Azimuth, {LIN::Azimuth, TXT::Azimuth, L::IC_Bearing, ANGLE,
        [](const ModelT& m) { return Valid(m, MeasT::MS_HorizontalAngle, &WPI::MeasDataC::GetAzimuth); }}},

    {TXT::HeightDiff, {LIN::HeightDiff, TXT::HtDiff, L::IC_Distance, LENGTH,
        [](const ModelT& m) { return Valid(m, MeasT::MS_HeightDiff, &WPI::MeasDataC::GetHeightDiff); }}},
    {TXT::SDLastRec, {LIN::LastSlopeDistance, TXT::SDLastRec, L::IC_Distance, LENGTH, SlopeDistanceOrLast}},
    {TXT::NoOfDists, {LIN::AveragedDistances, TXT::NoOfDists, L::IC_Integer, 0,
        [](const ModelT& m) { return Averaged(m, m.GetMeas().GetAveragedDistCount()); }}},
    {TXT::StdDev, {LIN::DistanceDeviation, TXT::StdDev, L::IC_SubDistance, LENGTH,
        [](const ModelT& m) { return Averaged(m, m.GetMeas().GetAveragedDistStdDev()); }}},

    {TXT::Easting, {LIN::Easting, TXT::Easting, L::IC_Distance, LENGTH,
        [](const ModelT& m) { return PlanOrdinate(m, m.GetPosition().GetEast()); }}},
    {TXT::Northing, {LIN::Northing, TXT::Northing, L::IC_Distance, LENGTH,
        [](const ModelT& m) { return PlanOrdinate(m, m.GetPosition().GetNorth()); }}},
    {TXT::Height, {LIN::Height, TXT::Height, L::IC_Distance, LENGTH, Height}},

    {TXT::StationEast, {LIN::StationEast, TXT::StationEast, L::IC_Distance, LENGTH,
        [](const ModelT& m) { return m.GetSetup().GetStationPosition().GetEast(); }, SETUP}},
    {TXT::StationNorth, {LIN::StationNorth, TXT::StationNorth, L::IC_Distance, LENGTH,
        [](const ModelT& m) { return m.GetSetup().GetStationPosition().GetNorth(); }, SETUP}},
    {TXT::StationHeight, {LIN::StationHeight, TXT::StationHt, L::IC_Distance, LENGTH,
        [](const ModelT& m) { return m.GetSetup().GetStationPosition().GetHeight(); }, SETUP}},
    {TXT::InstrumentHt, {LIN::InstrumentHeight, TXT::InstrumentHt, L::IC_Distance, LENGTH,
        [](const ModelT& m) { return m.GetSetup().GetInstrumentHeight(); }, SETUP}},

    {TXT::PPMAtmos, {LIN::AtmosphericPpm, TXT::PpmAtm, L::IC_Float, 10,
        [](const ModelT& m) { return m.GetCorrection().GetAtmosphericPPM(); }, CORRECTION, 1}},
    {TXT::PPMGeom, {LIN::GeometricPpm, TXT::PpmGeom, L::IC_Float, 10, GeometricPpm, CORRECTION, 1}},
    {TXT::PPMTotal, {LIN::TotalPpm, TXT::PpmTotal, L::IC_Float, 10,
        [](const ModelT& m) { return GeometricPpm(m) + m.GetCorrection().GetAtmosphericPPM(); }, CORRECTION, 1}},
};
// clang-format on

// Milliseconds, never 0
unsigned long GetTickCount()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count() | 1;
}

// Logs when a new distance begins to show and when it does, for the timing of a measurement.
class HorzDistCtrlC : public MeasLineC {
public:
    HorzDistCtrlC() : MeasLineC(LIN::HorizDistance, TXT::HorizDist, IC_Distance)
    {
        SetCtrlState(CS_FocusUnable);
        SetEmptyAllowed(true);
        SetEmpty();
    }

protected:
    void Show(const SurveyModelC& model) override
    {
        const auto distance = Valid(model, MeasT::MS_HorizontalDistance, &WPI::MeasDataC::GetHorizontalDistance);
        const bool isNew = distance && !IsShown(*distance, LENGTH);
        if (isNew)
            LogTime(209);
        ShowValue(distance, LENGTH);
        if (isNew)
            LogTime(210);
    }
};

// Tells when the last distance has failed, at most every 30 s.
class SlopeDistCtrlC : public ValueLineC {
public:
    SlopeDistCtrlC()
        : ValueLineC({LIN::SlopeDistance, TXT::SlopeDist, IC_Distance, LENGTH, [](const ModelT& m) {
                          return Valid(m, MeasT::MS_SlopeDistance, &WPI::MeasDataC::GetSlopeDistance);
                      }})
    {}

protected:
    void Show(const SurveyModelC& model) override
    {
        constexpr unsigned long PAUSE_MS = 30000;
        ValueLineC::Show(model);
        auto& survey = *GetSurvey();
        if (model.GetMeas().IsSlopeDistValid())
            return survey.clearTickForErrorMessage();
        const auto now = GetTickCount();
        const auto last = survey.getTickForErrorMessage();
        if (model.GetMeas().isSlopeDistanceValid() || (last != 0 && now - last <= PAUSE_MS))
            return;
        survey.setTickForErrorMessage(now);
        GUI::DesktopC::Post([] { ABL::ShowMessage(MSG::NoValidDistance); });
    }
};

class SetupTextLineC : public MeasLineC {
public:
    SetupTextLineC(unsigned short id, int label, const std::wstring& (WPI::InstrumentSetupC::*text)() const)
        : MeasLineC(id, label, IC_String, SETUP), m_fnText(text)
    {
        GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_PointId);
        GetStringInputCtrl()->SetCharsCountMax(ABL::MAX_POINT_ID);
        SetCtrlState(CS_FocusUnable);
    }

protected:
    void Show(const SurveyModelC& model) override { ShowText((model.GetSetup().*m_fnText)()); }

private:
    const std::wstring& (WPI::InstrumentSetupC::*const m_fnText)() const;
};

class StationIdCtrlC : public SetupTextLineC {
public:
    StationIdCtrlC() : SetupTextLineC(LIN::StationId, TXT::StationID, &WPI::InstrumentSetupC::GetStationId) {}
};

class BSPointIdCtrlC : public SetupTextLineC {
public:
    BSPointIdCtrlC() : SetupTextLineC(LIN::BacksightId, TXT::BacksightID, &WPI::InstrumentSetupC::GetBacksightId) {}
};

// The sensor measures inclinations as long as such a line lives.
class TiltLineC : public MeasLineC {
public:
    TiltLineC(unsigned short id, int label, double (WPI::MeasDataC::*tilt)() const)
        : MeasLineC(id, label, IC_Angle), m_fnTilt(tilt)
    {
        SetCtrlState(CS_FocusUnable);
        SetEmptyAllowed(true);
        SetEmpty();
        WPI::Sensor()->ActivateIncline();
    }

    ~TiltLineC() override
    {
        auto* const sensor = WPI::Sensor();
        if (!sensor)
            return;
        sensor->Deactivate();
        if (ABL::SensorManagerC::IsActivated(0))
            sensor->Activate();
    }

protected:
    void Show(const SurveyModelC& model) override
    {
        UseUnit();
        auto* const sensor = WPI::Sensor();
        double length = 0, cross = 0;
        if (!sensor->GetInclineMeasurement(sensor->GetMeasHandleLast(), length, cross))
            return ShowValue(std::nullopt, ANGLE);
        if (length == 0 && cross == 0) {
            sensor->Deactivate();
            sensor->ActivateIncline();
        }
        ShowValue((model.GetMeas().*m_fnTilt)(), ANGLE);
    }

private:
    // Minutes and seconds are too coarse for a tilt: decimal degrees instead
    void UseUnit()
    {
        const auto& config = *GUI::ConfigC::Instance();
        const auto changes = config.GetChangeCount() + 1;
        if (std::exchange(m_ulUnitsShown, changes) == changes)
            return;
        const bool isSexagesimal = config.GetUnitAngle() == GUI::UnitAngleC::DegMinSec;
        GetAngleInputCtrl()->SetUnit(isSexagesimal ? GUI::UnitAngleC::Degree : config.GetUnitAngle(),
                                     isSexagesimal ? 4 : config.GetDecimalPlacesAngle(), GUI::ConfigC::FullResolution);
    }

    double (WPI::MeasDataC::*const m_fnTilt)() const;
    unsigned long m_ulUnitsShown = 0;
};

class LTiltCtrlC : public TiltLineC {
public:
    LTiltCtrlC() : TiltLineC(LIN::TiltLength, TXT::TiltL, &WPI::MeasDataC::GetInclinationLength) {}
};

class TTiltCtrlC : public TiltLineC {
public:
    TTiltCtrlC() : TiltLineC(LIN::TiltCross, TXT::TiltT, &WPI::MeasDataC::GetInclinationCross) {}
};

const ABL::ComboLineFactoryC<BSPointIdCtrlC, LIN::BacksightId, TXT::BacksightPtID> s_oBacksightId;
const ABL::ComboLineFactoryC<HorzDistCtrlC, LIN::HorizDistance, TXT::HorizDist> s_oHorizDist;
const ABL::ComboLineFactoryC<SlopeDistCtrlC, LIN::SlopeDistance, TXT::SlopeDist> s_oSlopeDist;
const ABL::ComboLineFactoryC<StationIdCtrlC, LIN::StationId, TXT::StationID> s_oStationId;
const ABL::ComboLineFactoryC<LTiltCtrlC, LIN::TiltLength, TXT::LongitudinalTilt> s_oTiltL;
const ABL::ComboLineFactoryC<TTiltCtrlC, LIN::TiltCross, TXT::TransversalTilt> s_oTiltT;
} // namespace
} // namespace WBL
