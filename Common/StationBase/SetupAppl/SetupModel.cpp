#include "Common/StationBase/SetupAppl/SetupModel.h"

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/Stations.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/SetupMethods.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Numerix/Inverse.h"
#include "Numerix/Measurement.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using SDI::CrsC;
using MeasT = SDI::WMXMeasDataC;
using SystemT = ABL::AppSystemInfoC;

constexpr unsigned long ARCHIVE_Setup = 142;
constexpr unsigned long ARCHIVE_Version = 5;

using InstrumentSetupT = WPI::InstrumentSetupC;
} // namespace

SetupModelC::SetupModelC() : SurveyModelC(nullptr)
{
    WPI::MeasConfigC config;
    if (UTL_VERIFY(config.Get()))
        SetConfig(config, false, false);
    UTL_VERIFY(m_oInstrumentSetup.Get());
}

SetupModelC::~SetupModelC() = default;

void SetupModelC::StoreToArchive()
{
    constexpr long UNUSED = 1;
    CPI::SystemArchiveC archive(0, ARCHIVE_Setup, ARCHIVE_Version);
    archive << menu.method << menu.coordSource << menu.jobName << menu.heightSource << UNUSED << menu.fixpoints
            << menu.jobDevice << menu.jobFile;
    UTL_VERIFY(archive.Store());
}

void SetupModelC::LoadFromArchive()
{
    CPI::SystemArchiveC archive(0, ARCHIVE_Setup);
    if (archive.Load()) {
        const auto version = archive.GetVersionNumber();
        if (version < 1 || version > ARCHIVE_Version) {
            menu.method = ME_SetAzimuth;
            menu.coordSource = CS_FixpointJob;
            menu.jobName.clear();
            menu.heightSource = HS_Entered;
        } else {
            // Earlier versions end earlier, which leaves the rest as it is.
            long unused = 0;
            menu.heightSource = HS_Entered;
            archive >> menu.method >> menu.coordSource >> menu.jobName >> menu.heightSource >> unused >>
                menu.fixpoints >> menu.jobDevice >> menu.jobFile;
        }
        if (m_bForceMeasureAllNow)
            menu.fixpoints = FP_AllNow;
        // A card may come back, a memory that the instrument does not have never does.
        if (menu.jobDevice == SystemT::DEV_Internal && !(SystemT::GetAvailableDevices() & SystemT::DEV_Internal))
            menu.jobDevice = SystemT::DEV_Card;
    }
    if (CCF::HasProperty(CCF::PROP_FIXPOINT_JOB))
        return;
    ABL::JobHelperC job;
    if (job.Open(ABL::JobHelperC::JUT_MeasJob))
        SetFixpointJob({*job.GetDatabaseInfo(), job.GetDatabaseDevice()});
    menu.coordSource = CS_MeasJob;
}

ABL::JobChoiceT SetupModelC::GetFixpointJob() const
{
    ABL::JobChoiceT job{{}, static_cast<ABL::AppSystemInfoC::eDevicesT>(menu.jobDevice)};
    job.info.SetJobName(menu.jobName);
    job.info.SetDatabaseName(UTL::ToUtf8(menu.jobFile));
    return job;
}

void SetupModelC::SetFixpointJob(const ABL::JobChoiceT& job)
{
    menu.jobName = job.info.GetJobName();
    menu.jobFile = UTL::FromUtf8(job.info.GetDatabaseName());
    menu.jobDevice = static_cast<long>(job.device);
}

void SetupModelC::SetForceMeasureAllNow(bool force)
{
    m_bForceMeasureAllNow = force;
    if (force)
        menu.fixpoints = FP_AllNow;
}

long SetupModelC::GetEffectiveCoordSource() const
{
    const bool isComputed =
        menu.method == ME_Resection || menu.method == ME_HelmertResection || menu.method == ME_LocalResection;
    return isComputed ? long{CS_Computed} : menu.coordSource;
}

std::optional<KnownPointT> SetupModelC::FindKnownPoint(const ODM::DbTechnicalPointRefC& point) const
{
    const auto found = std::ranges::find_if(
        m_vecKnownPoints, [&](const auto& p) { return p.source == point || (p.isThere && p.own == point); });
    return found == m_vecKnownPoints.end() || IsCorrected(*found) ? std::nullopt : std::optional(*found);
}

std::optional<KnownPointT> SetupModelC::ChooseKnownPoint(const ODM::DbTechnicalPointRefC& point)
{
    auto known = FindKnownPoint(point);
    if (known)
        return known;
    known = WBL::ChooseKnownPoint(point, m_oMeasJobHelper.GetDatabase(),
                                  point == station.point ? KnownUseT::Station : KnownUseT::Sight, records.application);
    if (known) {
        std::erase_if(m_vecKnownPoints, [&](const auto& former) { return former.source == known->source; });
        m_vecKnownPoints.push_back(*known);
    }
    return known;
}

bool SetupModelC::ApplyOrientation()
{
    UTL_VERIFY(m_oInstrumentSetup.Get());
    // An azimuth that is typed in is that of the line of sight; a known point may lie beside its reflector.
    const bool isTyped = menu.method == ME_SetAzimuth;
    const double reading =
        isTyped ? GetMeas().GetHorizontalAngle() : MAT::ReduceToPoint(GetMeas()).GetHorizontalAngle();
    const double azimuth = isTyped ? backsight.azimuth : inverse.azimuth;
    const double turn = reading - azimuth;

    auto setup = m_oInstrumentSetup;
    setup.SetBacksightId(backsight.id);
    setup.SetHorizOrientationStdDev(0);
    setup.ModifySetupStatus(0, SDI::WMXSetupDataC::SS_Dynamic | SDI::WMXSetupDataC::SS_Complete);
    ABL::SetPlaced(setup, !station.isUnplaced);
    setup.SetHorizOrientationCorrection(setup.GetHorizOrientationCorrection() - turn);
    setup.SetHorizOrientationSource(MeasT::DS_Calculated);
    setup.SetDeltaAngleRightCorrection(-azimuth);
    setup.SetDeltaAzimuthCorrection(0);
    setup.SetDeltaAzimuthSource(MeasT::DS_Calculated);
    setup.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    setup.SetOrientationFace(GetMeas().GetFaceKind() == MeasT::FK_Face2 ? InstrumentSetupT::OF_Face2
                                                                        : InstrumentSetupT::OF_Face1);
    if (const auto* const method = FindSetupMethod(menu.method))
        setup.SetSetupMethod(method->code);
    if (!UTL_VERIFY(ActivateRemoteWmxIntrumentSetup(&setup)))
        return false;

    orientation.reading = reading;
    orientation.turn = turn;
    UTL_VERIFY(m_oInstrumentSetup.Get());
    return true;
}

bool SetupModelC::IsScaleComputed()
{
    WPI::CorrectionC correction;
    return correction.Get() && correction.GetGeometricCalcMode() == WPI::CorrectionC::GCM_Automatic;
}

// Where the station will be, as far as it is known
bool SetupModelC::GetStationPosition(SDI::PositionC& position) const
{
    const bool isHeightFound = menu.method == ME_OriHeightTransfer && result.hasHeight && !m_oTargets.empty();
    if (GetEffectiveCoordSource() == CS_Computed || isHeightFound) {
        position = result.position;
        return true;
    }
    if (menu.coordSource == CS_Retain) {
        position = m_oInstrumentSetup.GetStationPosition();
        return true;
    }
    return !station.point.IsNull() && ABL::TransactionManagerC::RunRead(
                                          [&] {
                                              position = station.point->GetPosition();
                                              return true;
                                          },
                                          true);
}

bool SetupModelC::GetScaleFactor(double& scale, double& ppm) const
{
    constexpr double PPM = 1e-6;
    scale = 1;
    ppm = 0;
    if (IsScaleComputed()) {
        SDI::PositionC station;
        if (!GetStationPosition(station))
            return false;
        if (station.GetCRS().GetHeightKind() == CrsC::HK_None) {
            station.GetCoords().SetOrd3(0);
            station.GetCRS().SetHeightKind(CrsC::HK_Orthometric);
        }
        double projection = 0;
        double height = 0;
        if (MAT::CalcGeometricPPM(station, projection, height, ppm) != MAT::RC_OK)
            return false;
    } else {
        WPI::CorrectionC correction;
        if (!correction.Get())
            return false;
        ppm = correction.GetHeightReductionPPM() + correction.GetProjectionPPM() + correction.GetIndividualPPM();
    }
    scale = 1 + ppm * PPM;
    return true;
}
} // namespace WBL
