#include "Common/StationBase/SetupAppl/SetupStorage.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/SetupFit.h"
#include "Appframe/Measuring/Stations.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/SetupPosition.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/SetupFilter.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Registry/Messages.h"
#include "Registry/Messages604.h"
#include "Registry/Texts.h"
#include "Registry/Texts604.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Lines.h"
#include "Screenkit/MessageDialog.h"
#include "Toolbox/Compare.h"
#include "Toolbox/Log.h"

#include <cmath>
#include <optional>

namespace WBL {
namespace {
using ABL::TransactionManagerC;
using SDI::PositionC;
using SetupT = SDI::WMXSetupDataC;

SDI::InstrumentInfoDataC GetSensorInfo()
{
    WPI::InstrumentInfoC info;
    WPI::Sensor()->GetInstrumentInfo(info);
    return info;
}

bool AreNear(double a, double b)
{
    constexpr double TOLERANCE = 0.001;
    return std::abs(a - b) <= TOLERANCE;
}

void ShowConflict()
{
    ABL::ShowMessage(MSG::StationIdInUse);
}

// Asks for a station id until one is given that the job does not have elsewhere.
class RenameStationDialogC : public GUI::StandardDialogModalC {
    using L = GUI::ComboLineCtrlC;

public:
    RenameStationDialogC(ODM::DbDatabaseC* job, WPI::InstrumentSetupC& setup, bool quitAllowed)
        : m_poJob(job), m_oSetup(setup), m_bQuitAllowed(quitAllowed), m_strId(setup.GetStationId())
    {
        SetCaptionTok(TXT::SETUP);
        SetTitleTok(TXT::RenameStationID);
        SetHelpTok(TXT::RenameStationHelp);
        AddCtrl(std::make_unique<GUI::TextCtrlC>(TXT::RenameStationIntro));
        AddLine(
            *this,
            {.id = 1, .kind = L::IC_String, .label = TXT::StationID, .value = &m_strId, .maxChars = ABL::MAX_POINT_ID});
        SetFunctionKey(F1, {TXT::SET}, [this] { Rename(); });
        if (!quitAllowed)
            return;
        SetFunctionKey(F6, {TXT::BACK}, [this] { Close(EC_KEY_ESC); });
        SetFunctionKey(SHF6, {TXT::QUIT}, [this] {
            if (ABL::ShowMessage(MSG::AskLeaveSetup) == ABL::AnswerT::MBR_Yes)
                Close(EC_KEY_QUIT);
        });
    }

    bool ConfirmClose(bool byUser) override { return m_bQuitAllowed || !byUser; }

private:
    void Rename()
    {
        if (!TakeInput() || m_strId.empty())
            return;
        const auto before = m_oSetup.GetStationId();
        m_oSetup.SetStationId(m_strId);
        const auto station = FindStationPoint(m_poJob, m_strId);
        if (!station.IsNull() && !SameStationCoordinates(m_oSetup, station)) {
            m_oSetup.SetStationId(before);
            ShowConflict();
            return;
        }
        m_oSetup.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
        if (UTL_VERIFY(ActivateRemoteWmxIntrumentSetup(&m_oSetup)))
            Close(EC_KEY_CONT);
    }

    const ABL::JobPtrC m_poJob;
    WPI::InstrumentSetupC& m_oSetup;
    const bool m_bQuitAllowed;
    StringC m_strId;
};

// Empty: the user gives no answer.
std::optional<bool> IsSameMark(const ODM::DbTechnicalPointRefC& station, const WPI::InstrumentSetupC& setup, bool isNew,
                               bool wasSetUp)
{
    using GUI::FunctionKeyI;
    PositionC stored;
    if (!ReadPosition(station, stored))
        return std::nullopt;
    if (!isNew && wasSetUp) {
        ShowConflict();
        return std::nullopt;
    }
    const auto& now = setup.GetStationPosition();
    const double distance = std::hypot(now.GetEast() - stored.GetEast(), now.GetNorth() - stored.GetNorth(),
                                       now.GetHeight() - stored.GetHeight());
    constexpr unsigned long TEXTS = 604;
    GUI::MessageDialogC question;
    ABL::MsgDefC(wasSetUp ? MSG604::AskStationElsewhere : MSG604::AskUnsetElsewhere, setup.GetStationId(),
                 GUI::EditDistanceCtrlC::Value2String(distance, true))
        .ApplyTo(question);
    question.SetFunctionKey(FunctionKeyI::F2, {TXT604::MoveKey, TEXTS});
    question.SetFunctionKey(FunctionKeyI::F4, {TXT604::RenameKey, TEXTS});
    question.Execute();
    const auto answer = question.GetResultAsFK();
    return answer == FunctionKeyI::F2 || answer == FunctionKeyI::F4 ? std::optional(answer == FunctionKeyI::F2)
                                                                    : std::nullopt;
}

// A point of the station's own id that was measured from there is another mark.
bool HasMeasuredNamesake(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& station)
{
    return TransactionManagerC::RunRead([&] {
        for (const auto& setup : ODM::DbWMXInstrumentSetupExtentC(job).SetupIterator()) {
            if (!(setup->GetStationTechPoint() == station))
                continue;
            for (const auto& measurement : ODM::DbWMXMeasurementExtentC(job).Select(ODM::DbWMXMeasSetupFilterC(setup)))
            {
                const auto& point = measurement->GetResultTechPoint();
                if (!point.IsNull() && point->GetAbstractPoint() == station->GetAbstractPoint() &&
                    !(point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
                    return true;
            }
        }
        return false;
    });
}

// "1" becomes "1_1"; the user is told.
bool GiveIdAway(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& station)
{
    StringC former, id;
    const bool isDone = TransactionManagerC::RunWrite([&] {
        former = station->GetAbstractPoint()->GetPointId();
        id = ABL::MakeFreeId(former, [job](const StringC& free) {
            return !ABL::DBCommonFunctionsC::GetAbstractPoint(free, job).IsNull();
        });
        station->SetAbstractPoint(ABL::DBCommonFunctionsC::OpenAbstractPoint(id, job));
        return true;
    });
    if (isDone)
        GUI::DesktopC::MessageShow(UTL::Format(RSC::LoadTxt(604, TXT604::UnsetStationRenamed), former, id),
                                   GUI::MessageDialogC::MT_Note, true);
    return isDone;
}

bool MoveStation(ODM::DbDatabaseC* job, const WPI::InstrumentSetupC& setup)
{
    ABL::SetupFitC fit(job, setup.GetStationId(), setup.GetStationPosition());
    if (!fit.Apply()) {
        ABL::ShowMessage(MSG::PointsNotUpdated);
        return false;
    }
    fit.Tell();
    return !CreateStationPoint(job, setup).IsNull();
}
} // namespace

PositionC::CoordinateSourceEnumT GetCoordinateSource(SetupT::SetupMethodT method)
{
    switch (method) {
    case SetupT::SM_KnownAzimuth:
    case SetupT::SM_SetAzimuth:
        return PositionC::CS_SetupAzimuth;
    case SetupT::SM_KnownBacksight:
        return PositionC::CS_SetupBacksight;
    case SetupT::SM_OriHeightTransfer:
        return PositionC::CS_SetupOriHeight;
    case SetupT::SM_Resection:
    case SetupT::SM_HelmertResection:
    case SetupT::SM_LocalResection:
        return PositionC::CS_SetupResection;
    default:
        return PositionC::CS_SetupOther;
    }
}

bool UpdateMeasJobInfo(bool report)
{
    auto* const info = MeasJobInfoC::Instance();
    const auto instrument = GetSensorInfo();
    WPI::CalibrationC calibration;
    WPI::CorrectionC correction;
    UTL_VERIFY(calibration.Get() && correction.Get());
    return (info->InstrumentInfoEqual(instrument) || info->CreateInstrumentInfo(instrument, report)) &&
           (info->CalibrationEqual(calibration) || info->CreateCalibration(calibration, report)) &&
           (info->CorrectionEqual(ToRecord(correction)) || info->CreateCorrection(ToRecord(correction), report));
}

ODM::DbTechnicalPointRefC FindStationPoint(ODM::DbDatabaseC* job, const StringC& id)
{
    ODM::DbTechnicalPointRefC station;
    TransactionManagerC::RunRead([&] {
        const auto filter = ODM::DbTechPointIdFilterC(id) && ODM::DbTechPointStatusFilterC(0, 1) &&
                            ODM::DbTechPointCoordinateClassFilterC(ODM::CCF_StationReference);
        station = ODM::DbTechnicalPointExtentC(job).Select(filter).GetElement();
        return true;
    });
    return station;
}

ODM::DbWMXInstrumentSetupRefC FindSetupOfStation(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& station)
{
    ODM::DbWMXInstrumentSetupRefC found;
    TransactionManagerC::RunRead([&] {
        for (const auto& setup : ODM::DbWMXInstrumentSetupExtentC(job).SetupIterator({ODM::SO_Descending, 0})) {
            if (setup->GetStationTechPoint() == station) {
                found = setup;
                break;
            }
        }
        return true;
    });
    return found;
}

bool SameStationCoordinates(const WPI::InstrumentSetupC& setup, const ODM::DbTechnicalPointRefC& station)
{
    return TransactionManagerC::RunRead([&] {
        const auto& stored = station->GetPosition();
        const auto& now = setup.GetStationPosition();
        return stored.GetCRS() == now.GetCRS() && AreNear(stored.GetNorth(), now.GetNorth()) &&
               AreNear(stored.GetEast(), now.GetEast()) && AreNear(stored.GetHeight(), now.GetHeight());
    });
}

std::optional<double> FindStationHeight(ODM::DbDatabaseC* job, const StringC& id, PositionC place)
{
    const auto station = FindStationPoint(job, id);
    PositionC stored;
    if (!ReadPosition(station, stored) || stored.GetNumOfDimensions() != 3 || !ConvertToLocalGrid(place, false) ||
        !AreNear(stored.GetNorth(), place.GetNorth()) || !AreNear(stored.GetEast(), place.GetEast()))
        return std::nullopt;
    return stored.GetHeight();
}

bool SameSetupData(const ODM::DbWMXInstrumentSetupRefC& stored, const WPI::InstrumentSetupC& setup)
{
    return TransactionManagerC::RunRead([&] {
        auto data = stored->GetWMXSetupData();
        if (!CCF::HasProperty(CCF::PROP_REMOTE)) {
            data.SetCreationTime(setup.GetCreationTime());
            return data.IsEqual(setup);
        }
        using CTT::EqualIngoreDigits;
        constexpr int ANGLES = 13;
        constexpr int HEIGHTS = 5;
        return data.GetSetupMethod() == setup.GetSetupMethod() &&
               EqualIngoreDigits(data.GetHorizOrientationCorrection(), setup.GetHorizOrientationCorrection(), ANGLES) &&
               EqualIngoreDigits(data.GetDeltaAzimuthCorrection(), setup.GetDeltaAzimuthCorrection(), ANGLES) &&
               EqualIngoreDigits(data.GetDeltaAngleRightCorrection(), setup.GetDeltaAngleRightCorrection(), ANGLES) &&
               EqualIngoreDigits(data.GetInstrumentHeight(), setup.GetInstrumentHeight(), HEIGHTS);
    });
}

bool SameInstrument(const ODM::DbWMXInstrumentSetupRefC& setup)
{
    const auto info = GetSensorInfo();
    const auto* const status = NMN::NimboSystemAccessorC::getNimboStatusController();
    if (CCF::HasProperty(CCF::PROP_REMOTE) && status) {
        SDI::InstrumentInfoDataC standard;
        status->getDefaultInstrumentInfo(standard);
        if (info.IsEqual(standard))
            return true;
    }
    return TransactionManagerC::RunRead([&] {
        const auto& stored = setup->GetInstrumentInfo();
        return !stored.IsNull() &&
               stored->GetInstrumentInfoData().GetInstrumentSerialNum() == info.GetInstrumentSerialNum();
    });
}

ODM::DbTechnicalPointRefC CreateStationPoint(ODM::DbDatabaseC* job, const WPI::InstrumentSetupC& setup)
{
    auto station = FindStationPoint(job, setup.GetStationId());
    const bool isStored = TransactionManagerC::RunWrite([&] {
        if (station.IsNull()) {
            station = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            station->SetAbstractPoint(ABL::DBCommonFunctionsC::OpenAbstractPoint(setup.GetStationId(), job));
        }
        auto position = setup.GetStationPosition();
        position.SetInstrumentGroup(PositionC::IG_TotalStation);
        position.SetCoordinateClass(PositionC::CC_Reference);
        position.SetCoordinateSourcePos(GetCoordinateSource(setup.GetSetupMethod()));
        position.SetCoordinateSourceHgt(GetCoordinateSource(setup.GetSetupMethod()));
        station->SetPosition(position);
        station->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
        return true;
    });
    return isStored ? station : ODM::DbTechnicalPointRefC();
}

ODM::DbWMXInstrumentSetupRefC CreateDbSetup(ODM::DbDatabaseC* job, const WPI::InstrumentSetupC& setup,
                                            const ODM::DbTechnicalPointRefC& station)
{
    const auto instrument = MeasJobInfoC::Instance()->GetInstrumentInfo();
    if (station.IsNull() || instrument.IsNull())
        return {};
    ODM::DbWMXInstrumentSetupRefC record;
    const bool isStored = TransactionManagerC::RunWrite([&] {
        const double now = GUI::EditTimeCtrlC::GetActualTime();
        SetupT data = setup;
        data.SetCreationTime(now);
        record = ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(job);
        record->SetWMXSetupData(data);
        record->SetInstrumentInfo(instrument);
        record->SetStationTechPoint(station);
        record->SetModificationTime(now);
        return true;
    });
    return isStored ? record : ODM::DbWMXInstrumentSetupRefC();
}

long RenameStationOnConflict(ODM::DbDatabaseC* job, WPI::InstrumentSetupC& setup, bool quitAllowed, bool isNew,
                             const ODM::DbWMXInstrumentSetupRefC& record)
{
    const auto station = FindStationPoint(job, setup.GetStationId());
    const ABL::StationsC stations(job, record);
    if (stations.IsIdle(station.GetUniqueId()) && !CreateStationPoint(job, setup).IsNull())
        return GUI::FunctionKeyI::EC_KEY_CONT;
    const bool isUnplaced = stations.IsUnplaced(station.GetUniqueId());
    const auto isSame =
        isUnplaced && HasMeasuredNamesake(job, station) ? false : IsSameMark(station, setup, isNew, !isUnplaced);
    if ((isSame == true && MoveStation(job, setup)) || (isSame == false && isUnplaced && GiveIdAway(job, station)))
        return GUI::FunctionKeyI::EC_KEY_CONT;
    return RenameStationDialogC(job, setup, quitAllowed).Execute();
}
} // namespace WBL
