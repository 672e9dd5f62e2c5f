#include "Common/StationBase/SetupAppl/Resection.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/SetupUpdateHelper.h"
#include "Appframe/Measuring/Stations.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/AdditionalInfo.h"
#include "Common/StationBase/SetupAppl/MeasureTarget.h"
#include "Common/StationBase/SetupAppl/SetupApp.h"
#include "Common/StationBase/SetupAppl/SetupMethods.h"
#include "Common/StationBase/SetupAppl/SetupPosition.h"
#include "Common/StationBase/SetupAppl/SetupRecords.h"
#include "Common/StationBase/SetupAppl/SetupResults.h"
#include "Common/StationBase/SetupAppl/SetupStorage.h"
#include "Common/StationBase/SetupAppl/TargetRecords.h"
#include "Registry/Texts.h"
#include "Registry/Texts604.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/HourGlas.h"
#include "Toolbox/Log.h"

#include <cmath>

namespace WBL {
namespace {
using SDI::PositionC;
using MeasT = SDI::WMXMeasDataC;

void TakeHeight(PositionC& position, const PositionC& from)
{
    position.GetCoords().SetOrd3(from.GetHeight());
    auto quality = position.GetQuality();
    auto variances = quality.GetQMatrix();
    variances.SetQ33(from.GetQuality().GetQMatrix().GetQ33());
    quality.SetQMatrix(variances);
    position.SetQuality(quality);
}

PositionC GetNewStation(const SetupModelC& model, const ResultPartsT& parts)
{
    const auto& present = model.m_oInstrumentSetup.GetStationPosition();
    auto station = parts.position || parts.height ? model.result.position : present;
    if (!parts.height)
        TakeHeight(station, present);
    station.SetInstrumentGroup(PositionC::IG_TotalStation);
    station.SetCoordinateClass(PositionC::CC_Reference);
    station.SetCoordinateSubClass(PositionC::CSC_TotalStation);
    station.SetCoordinateSourcePos(GetTargetSetupSource(model));
    station.SetCoordinateSourceHgt(GetTargetSetupSource(model));
    return station;
}

WPI::InstrumentSetupC GetNewSetup(const SetupModelC& model)
{
    const auto& parts = ResultPartsT::Of(model.result.kind);
    const auto& result = model.result.setup;
    auto setup = model.m_oInstrumentSetup;
    setup.SetStationPosition(GetNewStation(model, parts));
    if (parts.position)
        setup.SetStationCenteringPositionAccuracy(result.GetStationCenteringPositionAccuracy());
    if (parts.orientation) {
        setup.SetHorizOrientationCorrection(result.GetHorizOrientationCorrection());
        setup.SetHorizOrientationStdDev(result.GetHorizOrientationStdDev());
        setup.SetHorizOrientationSource(MeasT::DS_Calculated);
        setup.SetDeltaAngleRightCorrection(0);
        setup.SetDeltaAzimuthCorrection(0);
        setup.SetDeltaAzimuthSource(MeasT::DS_Calculated);
        setup.SetOrientationFace(WPI::InstrumentSetupC::OF_Face1);
        setup.SetBacksightId({});
    }
    ABL::SetPlaced(setup, true);
    if (model.menu.fixpoints != SetupModelC::FP_AllNow)
        setup.ModifySetupStatus(SDI::WMXSetupDataC::SS_Complete, 0);
    setup.SetSetupMethod(FindSetupMethod(model.menu.method)->code);
    setup.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    return setup;
}

// A station that the job had before keeps its id only while it keeps its place. False: the user has given no other
bool CheckStationPointMoved(SetupModelC& model)
{
    constexpr double TOLERANCE = 0.005;
    PositionC stored;
    if (!model.records.wasStationThere || !ReadPosition(model.records.station, stored))
        return true;
    const auto& now = model.m_oInstrumentSetup.GetStationPosition();
    const double moved = std::hypot(now.GetEast() - stored.GetEast(), now.GetNorth() - stored.GetNorth(),
                                    now.GetHeight() - stored.GetHeight());
    return moved <= TOLERANCE ||
           RenameStationOnConflict(model.m_oMeasJobHelper.GetDatabase(), model.m_oInstrumentSetup, false, true,
                                   model.records.setup) == GUI::FunctionKeyI::EC_KEY_CONT;
}

// All geometric corrections become one individual ppm, which takes the computed scale in.
WPI::CorrectionC WithScale(WPI::CorrectionC correction, double scale)
{
    const float ppm =
        correction.GetHeightReductionPPM() + correction.GetProjectionPPM() + correction.GetIndividualPPM();
    correction.SetIndividualPPM(ppm + static_cast<float>((scale - 1) * 1e6));
    correction.SetHeightReductionPPM(0);
    correction.SetProjectionPPM(0);
    correction.SetOffsetCentralMeridian(0);
    correction.SetScaleFactorCentralMeridian(1);
    correction.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    return correction;
}

// Empty when the height is that of the result, or of the station that was chosen
StringC DescribeKeptHeight(const SetupModelC& model)
{
    const auto& parts = ResultPartsT::Of(model.result.kind);
    if (parts.height || !(parts.position || model.station.isHeightMissing))
        return {};
    const double height = model.m_oInstrumentSetup.GetStationPosition().GetHeight();
    return UTL::Format(L"\n" + RSC::LoadTxt(604, TXT604::KeepsHeight),
                       GUI::EditDistanceCtrlC::Value2String(height, true));
}

// What was measured while the setup was open follows its result. Before: the corrections before the scale was set
bool UpdateSetupMeasurements(const SetupModelC& model, const WPI::CorrectionC& before, const WPI::CorrectionC& now)
{
    ABL::ResectionUpdaterC updater(model.m_oMeasJobHelper.GetDatabase(), model.records.setup);
    updater.SetUpdateParameter(model.m_oInstrumentSetup.GetStationPosition(), model.result.turn);
    return updater.UpdateSetup(before, now);
}

// Into the instrument and the job; false: the instrument may have a part of it
bool ApplyResult(SetupModelC& model, const WPI::CorrectionC& before, ResultsTabbedControllerC& results)
{
    const bool setsScale = model.HasScale() && model.result.scaleSetAs == SetupModelC::PK_GeometricPPM;
    auto correction = WithScale(before, model.result.scale);
    model.m_oInstrumentSetup = GetNewSetup(model);
    if (!CheckStationPointMoved(model) || !UTL_VERIFY(ActivateRemoteWmxIntrumentSetup(&model.m_oInstrumentSetup)) ||
        !UTL_VERIFY(setsScale ? correction.Activate() : correction.Get()) ||
        !UTL_VERIFY(model.m_oInstrumentSetup.Get()))
        return false;
    return StoreSetupResults(model, [&] {
        return results.StoreStationCode() &&
               (model.menu.fixpoints == SetupModelC::FP_AllNow || UpdateSetupMeasurements(model, before, correction));
    });
}
} // namespace

ResectionControllerC::ResectionControllerC(SetupModelC* model) : m_oModel(*model)
{
    SetModel(model);
    model->ClearResult();
    model->result.prefersFirst = true;
    model->records.application.Clear();
    AddController(SRS_MeasureTargetController, std::make_unique<MeasureTargetControllerC>(model), true);
}

void ResectionControllerC::OnActiveControllerClosed(long id, long code)
{
    const bool isBack = code == EC_KEY_ESC;
    if (code == SetupModelC::EC_KEY_CALC) {
        Calculate();
    } else if (code == SetupModelC::EC_KEY_SURV || (isBack && id == SRS_ResultsController)) {
        MeasureAgain();
    } else if (code == SetupModelC::EC_KEY_INFO) {
        ShowInfo();
    } else if (isBack && id == SRS_InfoController) {
        LeaveInfo();
    } else if (code != SetupModelC::EC_KEY_SET) {
        const bool staysOpen =
            m_oModel.menu.fixpoints == SetupModelC::FP_Continue && !m_oModel.records.application.IsNull();
        Close(isBack && staysOpen ? long{EC_KEY_CONT} : code);
    } else if (SetStationResult()) {
        Close(EC_KEY_CONT);
    } else {
        ShowResults();
    }
}

void ResectionControllerC::OnControllerClosed(long code)
{
    const bool isKept = m_bSet || code == EC_KEY_CONT || m_oModel.menu.fixpoints == SetupModelC::FP_Continue;
    if (!isKept && !m_oModel.records.application.IsNull())
        DiscardTargetSetup(m_oModel);
    ControllerC::OnControllerClosed(code);
}

void ResectionControllerC::Resume()
{
    ControllerC::Resume();
    const auto active = GetActiveControllerID();
    if (active == SRS_MeasureTargetController || !FollowKnownPoints(m_oModel)) // its line follows the points itself
        return;
    SetActiveController(active); // on the screen again, under what the calculation may tell
    GetController(active)->Close(m_oModel.HasEnoughTargets() ? SetupModelC::EC_KEY_CALC : SetupModelC::EC_KEY_SURV);
}

void ResectionControllerC::Calculate()
{
    if (!ChooseCorrectedPoints(m_oModel))
        return MeasureAgain();
    m_oModel.Calculate(true);
    ShowResults();
}

void ResectionControllerC::MeasureAgain()
{
    SetActiveController(SRS_MeasureTargetController);
}

void ResectionControllerC::ShowResults()
{
    if (!GetController(SRS_ResultsController))
        AddController(SRS_ResultsController, std::make_unique<ResultsTabbedControllerC>(&m_oModel));
    SetActiveController(SRS_ResultsController);
}

void ResectionControllerC::ShowInfo()
{
    m_unTargetsCalculated = m_oModel.m_oTargets.size();
    if (!GetController(SRS_InfoController))
        AddController(SRS_InfoController, std::make_unique<AdditionalInfoTabbedControllerC>(&m_oModel));
    SetActiveController(SRS_InfoController);
}

// The result that can be set is always that of the targets as they are used.
void ResectionControllerC::LeaveInfo()
{
    const auto& targets = m_oModel.m_oTargets;
    const auto isAsCalculated = [](const SetupTargetT& target) { return target.eUse == target.eUseCalculated; };
    if (targets.size() == m_unTargetsCalculated && std::ranges::all_of(targets, isAsCalculated))
        ShowResults();
    else
        Calculate();
}

bool ResectionControllerC::SetStationResult()
{
    auto& results = *static_cast<ResultsTabbedControllerC*>(GetController(SRS_ResultsController));
    const auto present = m_oModel.m_oInstrumentSetup;
    WPI::CorrectionC correction;
    {
        const GUI::HourGlasC busy;
        FormerSetupC former;
        if (!UTL_VERIFY(correction.Get()))
            return false;
        if (!ApplyResult(m_oModel, correction, results)) {
            m_oModel.m_oInstrumentSetup = present;
            UTL_VERIFY(correction.Activate());
            return false;
        }
        former.Keep();
    }
    m_bSet = true;
    m_oModel.former = InForceT::Read(); // there is no way back any more
    m_oModel.window.KeepAzimuth();
    const bool wasOpen = m_oModel.menu.fixpoints != SetupModelC::FP_AllNow;
    AnnounceSetup(RSC::LoadTxt(0, ResultPartsT::Of(m_oModel.result.kind).nameTok),
                  DescribeKeptHeight(m_oModel) + (wasOpen ? RSC::LoadTxt(0, TXT::PointsWillBeUpdated) : StringC()));
    CheckEarlierBacksights();
    return true;
}

// Earlier setups may refer to points that have come or moved with this one.
void ResectionControllerC::CheckEarlierBacksights() const
{
    auto* const job = m_oModel.m_oMeasJobHelper.GetDatabase();
    std::vector<KnownPointT> known;
    if (m_oModel.menu.method == SetupModelC::ME_Resection || m_oModel.menu.method == SetupModelC::ME_HelmertResection)
        ABL::DBCommonFunctionsC::CheckUnknownBacksightPoint(job, m_oModel.records.station, false);
    else if (const auto station = m_oModel.FindKnownPoint(m_oModel.station.point))
        known.push_back(*station);
    for (const auto& target : m_oModel.m_oTargets)
        known.push_back(target.oKnown);
    CheckSetupsOn(known, job, m_oModel.m_oInstrumentSetup.GetStationId());
}

void LocalResectionControllerC::Calculate()
{
    if (m_oModel.CalcLocalResection())
        ShowResults();
    else
        MeasureAgain();
}

void LocalResectionControllerC::MeasureAgain()
{
    std::ranges::for_each(m_oModel.m_oTargets, DiscardMeasurement);
    m_oModel.m_oTargets.clear();
    m_oModel.ClearResult();
    ResectionControllerC::MeasureAgain();
}
} // namespace WBL
