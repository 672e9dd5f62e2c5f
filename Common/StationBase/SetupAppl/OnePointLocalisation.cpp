#include "Common/StationBase/SetupAppl/OnePointLocalisation.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/Message.h"
#include "Jobstore/DbDatabase.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/EditUnits.h"
#include "Screenkit/HourGlas.h"
#include "Screenkit/Lines.h"
#include "Toolbox/Log.h"
#include "Unitswap/Determination.h"
#include "Unitswap/Error.h"

#include <array>
#include <cmath>

namespace WBL {
namespace {
using ABL::TransactionManagerC;
using GUI::GetLine;
using GUI::TextT;
using SDI::PositionC;
using L = GUI::ComboLineCtrlC;

CVT::TransformationControlPointC ToConversion(const ODM::DbTransformationControlPointC& point)
{
    return {point.GetPointId(), static_cast<int>(point.GetCoordinateClass()), point.GetCRS(), point.GetCoords(),
            point.GetQuality()};
}

CVT::ControlPointPairC ToConversion(const ODM::DbControlPointPairC& stored)
{
    CVT::ControlPointPairC pair;
    pair.ModifyStatus(static_cast<std::uint32_t>(stored.GetStatus() & 0xFF), 0);
    pair.SetSourcePoint(ToConversion(stored.GetSourcePoint()));
    pair.SetDestinationPoint(ToConversion(stored.GetDestinationPoint()));
    pair.SetDestinationResidual(stored.GetDestinationResidual());
    return pair;
}

ODM::DbTransformationControlPointC MakeControlPoint(const StringC& id, const PositionC& position, long coordinateClass)
{
    ODM::DbTransformationControlPointC point;
    point.SetPointId(id);
    point.SetCoordinateClass(coordinateClass);
    point.SetCRS(position.GetCRS());
    point.SetCoords(position.GetCoords());
    point.SetQuality(position.GetQuality());
    return point;
}

// The part of a coordinate system that has this name; null: none
template <class RecordT>
ODM::DbRefT<RecordT> FindByName(ODM::DbDatabaseC* systems, const StringC& name)
{
    constexpr long BY_NAME = 1;
    RecordT pattern;
    pattern.SetName(name);
    ODM::DbIteratorT<RecordT> found;
    ODM::DbExtentT<RecordT>(systems).Find(found, pattern, {ODM::SO_Ascending, BY_NAME});
    return found.GetElement();
}

// An existing one of that name is used again
ODM::DbTransformationRefC MakeTransformation(ODM::DbDatabaseC* systems, const StringC& name, double now)
{
    constexpr unsigned long IS_PART = 1;
    auto transformation = FindByName<ODM::DbTransformationC>(systems, name);
    if (transformation.IsNull())
        transformation = ODM::DbTransformationC::CreateTransformation(systems);
    transformation->SetName(name);
    transformation->ModifyStatus(IS_PART, 0);
    transformation->SetModificationTime(now);
    return transformation;
}

ODM::DbProjectionRefC MakeProjection(ODM::DbDatabaseC* systems, const StringC& name, double now)
{
    constexpr unsigned long BELONGS_TO_SYSTEM = 2;
    auto projection = FindByName<ODM::DbProjectionC>(systems, name);
    if (projection.IsNull())
        projection = ODM::DbProjectionC::CreateProjection(systems);
    projection->SetName(name);
    projection->ModifyStatus(BELONGS_TO_SYSTEM, 0);
    projection->SetModificationTime(now);
    return projection;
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
    const auto refuse = [](unsigned long message, const StringC& what) {
        ABL::ShowMessage(ABL::MsgDefC(message, 0, what));
        return false;
    };
    const auto& name = m_strCoordSysName;
    if (name.empty())
        return refuse(MSG::InputMissing, TextT(TXT::CoordSysName).Resolve());
    for (const StringC& reserved :
         {TextT(TXT::WGS1984).Resolve(), StringC(L"WGS84"), TextT(TXT::None_6368).Resolve(), StringC(L"<None>")})
    {
        if (name == reserved)
            return refuse(MSG::NameTaken, name);
    }

    const GUI::HourGlasC busy;
    bool isTaken = false;
    const bool isRead = TransactionManagerC::RunRead([&] {
        isTaken = !FindByName<ODM::DbTransformationSetC>(ABL::AppSystemInfoC::GetCoordSysDatabase(), name).IsNull();
        return true;
    });
    return isTaken ? refuse(MSG::NameTaken, name) : isRead;
}

double OnePointLocalisationModelC::GetHeightScaleFactor() const
{
    constexpr double POLAR_RADIUS = 6399593.625758493;
    constexpr double SECOND_ECCENTRICITY = 0.006739496742276434; // squared
    const auto& source = m_oControlPointPair.GetSourcePoint();
    PositionC position(source.GetCRS(), source.GetCoords());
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
    constexpr long HOLD_ROTATION_AND_SCALE = 12;
    CVT::ControlPointPairSetC pairs;
    pairs.AddControlPointPair(ToConversion(m_oControlPointPair));
    CVT::Helmert2dTrfParamC helmert;
    helmert.SetFlags(HOLD_ROTATION_AND_SCALE);
    helmert.SetRotation(0);
    helmert.SetScale(1);
    helmert.SetModelKind(2);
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

    m_oHelmertParam.SetFlags(helmert.GetFlags());
    m_oHelmertParam.SetModelKind(helmert.GetModelKind());
    m_oHelmertParam.SetRotationOriginX(helmert.GetRotOrgX());
    m_oHelmertParam.SetRotationOriginY(helmert.GetRotOrgY());
    m_oHelmertParam.SetRotation(helmert.GetRotation());
    m_oHelmertParam.SetShiftDX(helmert.GetShiftDX());
    m_oHelmertParam.SetShiftDY(helmert.GetShiftDY());
    m_oHelmertParam.SetScale(GetHeightScaleFactor());

    m_oHeightParam.SetFlags(height.GetFlags());
    m_oHeightParam.SetHeightKind(height.GetHeightKind());
    m_oHeightParam.SetParA(height.GetParA());
    m_oHeightParam.SetParB(height.GetParB());
    m_oHeightParam.SetParC(height.GetParC());
    m_oHeightParam.SetX0(height.GetX0());
    m_oHeightParam.SetY0(height.GetY0());

    m_oProjectionParam.SetFalseEasting(projection.GetFalseE());
    m_oProjectionParam.SetFalseNorthing(projection.GetFalseN());
    m_oProjectionParam.SetLambda0(projection.GetLambda0());
    m_oProjectionParam.SetPhi0(projection.GetPhi0());
    m_oProjectionParam.SetScale0(projection.GetScale0());
    m_oProjectionParam.SetZoneWidth(projection.GetZoneWidth());
    return true;
}

bool OnePointLocalisationModelC::StoreCoordinateSystem()
{
    if (!CheckCoordSysName())
        return false;
    const GUI::HourGlasC busy;
    auto* const systems = ABL::AppSystemInfoC::GetCoordSysDatabase();
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    ODM::DbTransformationSetRefC set;
    const bool isStored = TransactionManagerC::RunWrite(
        [&] {
            const auto projection = MakeProjection(systems, m_strCoordSysName + L"~Map", now);
            projection->SetProjectionParameters(m_oProjectionParam);
            const auto position = MakeTransformation(systems, m_strCoordSysName + L"~2d", now);
            position->SetTransformationParameters(m_oHelmertParam);
            const auto height = MakeTransformation(systems, m_strCoordSysName + L"~1d", now);
            height->SetTransformationParameters(m_oHeightParam);

            ODM::DbHybrid3dTrfParamC both;
            both.SetHeightKind(SDI::CrsC::HK_Orthometric);
            both.SetLocationTransformation(position);
            both.SetHeightTransformation(height);
            const auto transformation = MakeTransformation(systems, m_strCoordSysName, now);
            transformation->SetTransformationParameters(both);
            for (auto former : ODM::Each(transformation->GetControlPointPairSet()))
                former.DeleteObject();
            ODM::DbControlPointPairC::CreateControlPointPair(systems, &m_oControlPointPair)
                ->SetTransformation(transformation);

            set = ODM::DbTransformationSetC::CreateTransformationSet(systems);
            set->SetName(m_strCoordSysName);
            set->SetKind(ODM::DbTransformationSetC::TS_OneStep);
            set->SetTargetDatum(SDI::CrsC::DK_Local);
            set->SetResidualDistributionKind(0);
            set->SetModificationTime(now);
            set->SetProjection(projection);
            set->SetReferenceEllipsoid(FindByName<ODM::DbEllipsoidC>(systems, TextT(TXT::WGS1984).Resolve()));
            set->SetProjectedTransformation(transformation);
            return true;
        },
        false);
    if (!isStored)
        return false;

    ODM::DbTransformationSetC stored;
    return TransactionManagerC::RunRead([&] {
               stored = *set;
               return true;
           }) &&
           ABL::AppSystemInfoC::SetCurrentTransformationSet(stored, true);
}

OnePointLocalisationDialogC::OnePointLocalisationDialogC(OnePointLocalisationModelC& model) : m_oModel(model)
{
    constexpr unsigned short MAX_NAME = 16;
    SetTitleTok(TXT::ZephStationOnePtOneStep);
    SetHelpTok(TXT::ThePositionIsMeasuredWithGNSSAndBecomes);
    AddLine(*this, {.id = ID_CoordSysName, .kind = L::IC_String, .label = TXT::CoordSysName, .maxChars = MAX_NAME});
    InsertEmptyLine();
    AddLine(*this, {.id = ID_StationID,
                    .kind = L::IC_String,
                    .label = TXT::StationID_6598,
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
    return m_oStationCoords.ValidateInput(failed) == GUI::InputValidationC::VR_Valid;
}

OnePointLocalisationControllerC::OnePointLocalisationControllerC(OnePointLocalisationModelC* model)
{
    constexpr long DLG_Main = 1;
    SetModel(model);
    m_poDialog = AddDialog(DLG_Main, std::make_unique<OnePointLocalisationDialogC>(*model), true);
    SetFunctionKey(F1, {TXT::CONT_6222});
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
