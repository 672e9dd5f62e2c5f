#include "Common/StationBase/SetupAppl/ResultsDialogs.h"

#include "Appframe/Measuring/FreeId.h"
#include "Common/StationBase/MeasCtrl/EditAzimuthCtrl.h"
#include "Common/StationBase/SetupAppl/TargetRecords.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Numerix/Angle.h"
#include "Numerix/Measurement.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

#include <cmath>

namespace WBL {
namespace {
using L = GUI::ComboLineCtrlC;

L* AddValue(GUI::StandardDialogC& dialog, long id, L::InputControlT kind, int label, short decimals = -1)
{
    return AddLine(dialog, {.id = id,
                            .kind = kind,
                            .label = label,
                            .state = L::CS_FocusUnable,
                            .decimals = decimals,
                            .emptyAllowed = true,
                            .startsEmpty = true});
}

void ShowValue(const GUI::StandardDialogC& dialog, long id, bool isKnown, double value)
{
    auto* const line = GetLine(dialog, id);
    isKnown ? void(line->SetValueStd(value)) : line->SetEmpty();
}

bool IsTransfer(const SetupModelC& model)
{
    return model.menu.method == SetupModelC::ME_OriHeightTransfer;
}

// The fullest one last
std::vector<long> GetResultKinds(const SetupModelC& model)
{
    using M = SetupModelC;
    if (model.menu.method == M::ME_LocalResection)
        return {M::RK_Resection_E_N_HT_ORI};
    const bool isTransfer = IsTransfer(model);
    std::vector<long> kinds;
    if (model.HasOrientation())
        kinds.push_back(isTransfer ? M::RK_OriHtTransfer_ORI : M::RK_Resection_E_N_ORI);
    if (model.HasStationHeight())
        kinds.push_back(isTransfer ? M::RK_OriHtTransfer_HT : M::RK_Resection_E_N_HT);
    if (model.HasOrientation() && model.HasStationHeight())
        kinds.push_back(isTransfer ? M::RK_OriHtTransfer_HT_ORI : M::RK_Resection_E_N_HT_ORI);
    if (kinds.empty())
        kinds.push_back(M::RK_NULL);
    return kinds;
}

short CountPoints(const SetupModelC& model, const ResultPartsT& parts)
{
    if (parts.orientation == parts.height)
        return parts.height ? model.CountTargets(false, false) : short{0};
    return model.CountTargets(parts.orientation, parts.height);
}
} // namespace

ResultsStationCoordsDialogC::ResultsStationCoordsDialogC(SetupModelC& model)
    : m_oModel(model), m_oLineObserver(&ResultsStationCoordsDialogC::OnLineChanged, this)
{
    SetHelpTok(TXT::SetupResultsHelp);
    auto* const id = AddLine(*this, {.id = LI_StationId,
                                     .kind = L::IC_String,
                                     .label = TXT::StationID,
                                     .state = IsTransfer(model) ? L::CS_ReadWrite : L::CS_FocusUnable,
                                     .maxChars = ABL::MAX_POINT_ID});
    AddValue(*this, LI_NoOfPoints, L::IC_Integer, TXT::NoOfPoints);
    auto* const choice = AddLine(*this, {.id = LI_Set, .kind = L::IC_ComboBox, .label = TXT::Set});
    AddValue(*this, LI_InstrumentHeight, L::IC_Distance, TXT::InstrumentHt);
    auto* const east = AddValue(*this, LI_Easting, L::IC_Distance, TXT::StnEasting);
    SetEastNorthLines(east, AddValue(*this, LI_Northing, L::IC_Distance, TXT::StnNorthing));
    AddValue(*this, LI_Height, L::IC_Distance, TXT::StnHeight);
    auto* const azimuth =
        AddLine(*this, ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(LIN::EditAzimuth, &model), LI_NewAzimuth);
    azimuth->GetTextCtrl()->SetTextTok(TXT::NewAzimuth, 0);
    azimuth->SetCtrlState(L::CS_FocusUnable);
    SetInitialFocusCtrl(LI_Set);
    m_oLineObserver.Attach(id->GetSubject());
    m_oLineObserver.Attach(choice->GetSubject());
}

void ResultsStationCoordsDialogC::ShowResult()
{
    const auto& setup = m_oModel.m_oInstrumentSetup;
    const auto& station = m_oModel.result.position;
    const bool hasPlace = m_oModel.result.state > 0 || m_oModel.result.hasHeight;
    RefreshControls();
    ShowValue(*this, LI_InstrumentHeight, true, setup.GetInstrumentHeight());
    ShowValue(*this, LI_Easting, hasPlace, station.GetEast());
    ShowValue(*this, LI_Northing, hasPlace, station.GetNorth());
    ShowValue(*this, LI_Height, m_oModel.HasStationHeight(), station.GetHeight());
    OfferParts();
    TakeChoice();
}

void ResultsStationCoordsDialogC::RefreshControls()
{
    GetLine(*this, LI_StationId)->SetString(m_oModel.m_oInstrumentSetup.GetStationId());
}

void ResultsStationCoordsDialogC::OfferParts()
{
    const auto kinds = GetResultKinds(m_oModel);
    auto* const line = GetLine(*this, LI_Set);
    line->GetComboBoxInputCtrl()->SetEmpty();
    for (const long kind : kinds)
        line->GetComboBoxInputCtrl()->AddItemTok(ResultPartsT::Of(kind).nameTok, 0, kind);
    line->SetSelectedId(kinds.back());
    line->SetCtrlState(kinds.size() > 1 ? L::CS_ReadWrite : L::CS_FocusUnable);
}

void ResultsStationCoordsDialogC::TakeChoice()
{
    const auto& parts = ResultPartsT::Of(GetLine(*this, LI_Set)->GetSelectedId());
    m_oModel.result.kind = parts.kind;
    m_oModel.result.pointCount = static_cast<unsigned short>(CountPoints(m_oModel, parts));
    m_oModel.result.turn = parts.orientation ? m_oModel.GetOrientationChange() : 0;
    ShowValue(*this, LI_NoOfPoints, true, m_oModel.result.pointCount);

    const auto& meas = m_oModel.GetMeas();
    const double oriented = MAT::AdjustAngle(MAT::GetFaceOne(meas).horizontal + m_oModel.result.turn);
    static_cast<EditAzimuthCtrlC*>(GetLine(*this, LI_NewAzimuth))
        ->SetAzimuth(parts.orientation ? oriented : meas.GetAzimuth());
}

void ResultsStationCoordsDialogC::TakeStationId()
{
    const auto id = GetLine(*this, LI_StationId)->GetString();
    if (!id.empty() && id != m_oModel.m_oInstrumentSetup.GetStationId())
        RenameTargetSetup(m_oModel, id);
    RefreshControls();
}

void ResultsStationCoordsDialogC::OnLineChanged(unsigned short event, unsigned long line)
{
    if (event == GUI::NC_ON_SELECTION_CHANGED)
        TakeChoice();
    else if (event == GUI::NC_ON_EDIT_END && line == LI_StationId)
        TakeStationId();
}

ResultsSigmaDialogC::ResultsSigmaDialogC(const SetupModelC& model) : m_oModel(model)
{
    SetHelpTok(TXT::StdDeviationsHelp);
    auto* const east = AddValue(*this, LI_SigmaEasting, L::IC_Distance, TXT::SigmaEasting);
    auto* const north = AddValue(*this, LI_SigmaNorthing, L::IC_Distance, TXT::SigmaNorthing);
    SetEastNorthLines(east, north);
    east->SetInvisible(IsTransfer(model));
    north->SetInvisible(IsTransfer(model));
    AddValue(*this, LI_SigmaHeight, L::IC_Distance, TXT::SigmaHeight);
    AddValue(*this, LI_DeltaHeight, L::IC_Distance, TXT::TransferDeltaHeight)->SetInvisible(!IsTransfer(model));
    AddValue(*this, LI_SigmaOrientation, L::IC_Angle, TXT::SigmaHzOrient);
    InsertEmptyLineHalf();
    AddValue(*this, LI_CalcScale, L::IC_Float, TXT::CalcScale, 7);
    AddValue(*this, LI_CalcPpm, L::IC_Float, TXT::CalcPPM, 1);
    AddLine(*this, {.id = LI_SetAs,
                    .kind = L::IC_ComboBox,
                    .label = TXT::SetAs,
                    .choices = {{TXT::GeometricPPM, SetupModelC::PK_GeometricPPM}, {TXT::None, SetupModelC::PK_None}}})
        ->SetSelectedId(SetupModelC::PK_GeometricPPM);
    AddValue(*this, LI_CurrentScale, L::IC_Float, TXT::CurrentScale, 12);
}

void ResultsSigmaDialogC::ShowResult(bool withScale)
{
    const auto& station = m_oModel.result.position;
    const auto& variances = station.GetQuality().GetQMatrix();
    ShowValue(*this, LI_SigmaEasting, m_oModel.HasPositionResiduals(), std::sqrt(variances.GetQ22()));
    ShowValue(*this, LI_SigmaNorthing, m_oModel.HasPositionResiduals(), std::sqrt(variances.GetQ11()));
    ShowValue(*this, LI_SigmaHeight, m_oModel.HasHeightResiduals(), std::sqrt(variances.GetQ33()));
    ShowValue(*this, LI_DeltaHeight, m_oModel.HasStationHeight(),
              m_oModel.m_oInstrumentSetup.GetStationPosition().GetHeight() - station.GetHeight());
    ShowValue(*this, LI_SigmaOrientation, m_oModel.HasHzResiduals(), m_oModel.result.setup.GetHorizOrientationStdDev());
    ShowValue(*this, LI_CalcScale, m_oModel.HasScale(), m_oModel.result.scale);
    ShowValue(*this, LI_CalcPpm, m_oModel.HasScale(), (m_oModel.result.scale - 1) * 1e6);
    for (const long id : {LI_CalcScale, LI_CalcPpm, LI_SetAs})
        GetLine(*this, id)->SetInvisible(!withScale);

    double scale = 1;
    double ppm = 0;
    const bool isKnown = m_oModel.GetScaleFactor(scale, ppm);
    ShowValue(*this, LI_CurrentScale, isKnown, scale);
    GetLine(*this, LI_CurrentScale)
        ->GetTextCtrl()
        ->SetTextTok(SetupModelC::IsScaleComputed() ? TXT::ComputdScale : TXT::CurrentScale, 0);
}

long ResultsSigmaDialogC::GetScaleSetAs() const
{
    return GetLine(*this, LI_SetAs)->GetSelectedId();
}
} // namespace WBL
