#include "Common/StationBase/SetupAppl/OnePointLocalisation.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Shell/Message.h"
#include "Jobstore/DbDatabase.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/HourGlas.h"
#include "Screenkit/Lines.h"
#include "Toolbox/Log.h"
#include "Unitswap/Determination.h"
#include "Unitswap/Error.h"

#include <array>
#include <cmath>

namespace WBL {
namespace {
using GUI::GetLine;
using GUI::TextT;
using SDI::PositionC;
using L = GUI::ComboLineCtrlC;

CVT::TransformationControlPointC MakeControlPoint(const StringC& id, const PositionC& position, int coordinateClass)
{
    return {id, coordinateClass, position.GetCRS(), position.GetCoords(), position.GetQuality()};
}
} // namespace

OnePointLocalisationModelC::OnePointLocalisationModelC()
{
    using PairT = CVT::ControlPointPairC;
    m_oControlPointPair.ModifyStatus(PairT::PS_Position | PairT::PS_Height, 0);
}

bool OnePointLocalisationModelC::SetSourcePoint(const PositionC& position, const StringC& pointId)
{
    PositionC global;
    try {
        CVT::ActiveCoordSysC().Convert2WGS84CartesianPosition(position, global);
    } catch (const CVT::ErrorC&) {
        return false;
    }
    m_oControlPointPair.SetSourcePoint(MakeControlPoint(pointId, global, global.GetCoordinateClass()));
    return true;
}

bool OnePointLocalisationModelC::CheckCoordSysName() const
{
    if (!ABL::CheckCoordSysName(m_strCoordSysName))
        return false;
    const bool isTaken = !ABL::FindCoordSysRecord<ODM::DbTransformationSetC>(m_strCoordSysName).IsNull();
    if (isTaken)
        ABL::ShowMessage(MSG::NameTaken, m_strCoordSysName);
    return !isTaken;
}

double OnePointLocalisationModelC::GetHeightScaleFactor() const
{
    constexpr double POLAR_RADIUS = 6399593.625758493;
    constexpr double SECOND_ECCENTRICITY = 0.006739496742276434; // squared
    const auto& source = m_oControlPointPair.GetSourcePoint();
    PositionC position(source.GetCoordinateReferenceSystem(), source.GetCoordinatePoint());
    try {
        CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(position, position);
    } catch (const CVT::ErrorC&) {
        position = {};
    }
    const double latitude = position.GetCoords().GetOrd1();
    const double height = position.GetCoords().GetOrd3();
    const double meanRadius = POLAR_RADIUS / (1 + SECOND_ECCENTRICITY * std::pow(std::cos(latitude), 2));
    return (height + meanRadius) / meanRadius;
}

bool OnePointLocalisationModelC::DetermineTransformation()
{
    CVT::ControlPointPairSetC pairs;
    pairs.AddControlPointPair(m_oControlPointPair);
    CVT::Helmert2dTrfParamC helmert;
    helmert.SetFlags(helmert.FIX_ROTATION | helmert.FIX_SCALE);
    helmert.SetRotation(0);
    helmert.SetScale(1);
    helmert.SetModelKind(helmert.ABOUT_CENTROID);
    CVT::Approx1dTrfParamC height;
    height.SetHeightKind(SDI::CrsC::HK_Orthometric);
    CVT::TransverseMercatorPrjParamC projection;
    std::array<double, 4> accuracies{};
    std::array<double, 3> heightAccuracies{};
    double sigma = 0;
    double heightSigma = 0;
    try {
        CVT::DeterminationC determination;
        determination.InitOneStep(nullptr);
        determination.DetermineOneStep(pairs, helmert, height, accuracies.data(), sigma, heightAccuracies.data(),
                                       heightSigma, projection);
    } catch (const CVT::ErrorC&) {
        return false;
    }

    helmert.SetScale(GetHeightScaleFactor());
    m_oSystem = {.kind = ODM::DbTransformationSetC::TS_OneStep,
                 .heightKind = SDI::CrsC::HK_Orthometric,
                 .position = helmert,
                 .height = height,
                 .projection = projection,
                 .pairs = pairs};
    return true;
}

bool OnePointLocalisationModelC::StoreCoordinateSystem()
{
    if (!CheckCoordSysName())
        return false;
    const GUI::HourGlasC busy;
    m_oSystem.name = m_strCoordSysName;
    const auto stored = ABL::StoreCoordSys(m_oSystem);
    return stored && ABL::AppSystemInfoC::SetCurrentTransformationSet(*stored, true);
}

OnePointLocalisationDialogC::OnePointLocalisationDialogC(OnePointLocalisationModelC& model) : m_oModel(model)
{
    constexpr unsigned short MAX_NAME = 16;
    SetTitleTok(TXT::ZephStationOnePtOneStep);
    SetHelpTok(TXT::OnePointLocalisationHelp);
    AddLine(*this, {.id = ID_CoordSysName, .kind = L::IC_String, .label = TXT::CoordSysName, .maxChars = MAX_NAME});
    InsertEmptyLine();
    AddLine(*this, {.id = ID_StationID,
                    .kind = L::IC_String,
                    .label = TXT::StationID,
                    .value = &model.m_strStationID,
                    .state = L::CS_FocusUnable});
    InsertEmptyLine();
    m_oStationCoords.SetViewType(ABL::EditCoordinateCtrlC::VCS_LocalGrid, SDI::CrsC::HK_Orthometric);
    m_oStationCoords.SetHeightMandatory(true);
    m_oStationCoords.AddToDialog(this);
    HideFunctionKey(F2);
}

void OnePointLocalisationDialogC::RefreshControls()
{
    StandardDialogC::RefreshControls();
    ABL::JobHelperC job;
    if (UTL_VERIFY(job.Open(ABL::JobHelperC::JUT_MeasJob)))
        GetLine(*this, ID_CoordSysName)->SetString(job.GetDatabaseInfo()->GetJobName());
    m_oStationCoords.Empty();
}

void OnePointLocalisationDialogC::UpdateData()
{
    m_oModel.m_strCoordSysName = GetLine(*this, ID_CoordSysName)->GetString();
    PositionC local;
    m_oStationCoords.GetPosition(local);
    m_oModel.m_oControlPointPair.SetDestinationPoint(
        MakeControlPoint(m_oModel.m_strStationID, local, PositionC::CC_Control));
    StandardDialogC::UpdateData();
}

bool OnePointLocalisationDialogC::CheckInput()
{
    if (GetLine(*this, ID_CoordSysName)->GetString().empty()) {
        ABL::ShowMessage(MSG::InputMissing, TextT(TXT::CoordSysName).Resolve());
        SetFocus(ID_CoordSysName);
        return false;
    }
    GUI::BaseCtrlC* failed = nullptr;
    if (m_oStationCoords.ValidateInput(failed) == GUI::InputValidationC::VR_Valid)
        return true;
    SetFocusCtrl(failed);
    return false;
}

OnePointLocalisationControllerC::OnePointLocalisationControllerC(OnePointLocalisationModelC* model)
{
    constexpr long DLG_Main = 1;
    SetModel(model);
    m_poDialog = AddDialog(DLG_Main, std::make_unique<OnePointLocalisationDialogC>(*model), true);
    SetFunctionKey(F1, {TXT::CONT});
}

void OnePointLocalisationControllerC::OnF1Pressed()
{
    if (!m_poDialog->CheckInput())
        return;
    m_poDialog->UpdateData();
    if (GetModelAs<OnePointLocalisationModelC>()->CheckCoordSysName())
        Close(EC_KEY_CONT);
    else
        m_poDialog->SetFocus(OnePointLocalisationDialogC::ID_CoordSysName);
}
} // namespace WBL
