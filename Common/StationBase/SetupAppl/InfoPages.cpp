#include "Common/StationBase/SetupAppl/InfoPages.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Data/CopyPoint.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using CodeT = ODM::DbCodeDescriptorC;
using GUI::AddLine;
using GUI::GetLine;
using L = GUI::ComboLineCtrlC;

// In a transaction; null: none
ODM::DbCodeDescriptorRefC GetPointCode(const ODM::DbTechnicalPointRefC& point)
{
    const auto instance = point.IsNull() ? ODM::DbCodeInstanceRefC() : ABL::CodesStoreC::GetCodeInstance(point);
    return instance.IsNull() ? ODM::DbCodeDescriptorRefC() : instance->GetDescriptor();
}

StringC GetCodeId(const ODM::DbCodeDescriptorRefC& code)
{
    return code.IsNull() ? StringC() : code->GetCodeId();
}
} // namespace

void PointInfoDialogC::AddCode(ODM::DbDatabaseC* job)
{
    auto line = std::make_unique<ABL::PointCodeCtrlC>(job);
    m_poCodeLine = line.get();
    line->SetModel(m_poCode.Get());
    AddLine(*this, std::move(line), LI_Code);
    AddLine(*this, ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(LIN::CodeDescription, m_poCode.Get()),
            LI_Description);
}

void PointInfoDialogC::AddCoordinates(int eastTok, int northTok, int heightTok)
{
    const auto add = [this](LineT id, int label) {
        return AddLine(*this, {.id = id,
                               .kind = L::IC_Distance,
                               .label = label,
                               .state = L::CS_FocusUnable,
                               .emptyAllowed = true,
                               .startsEmpty = true});
    };
    auto* const east = add(LI_East, eastTok);
    auto* const north = add(LI_North, northTok);
    add(LI_Height, heightTok);
    SetEastNorthLines(east, north);
}

void PointInfoDialogC::ShowPosition(const SDI::PositionC& position)
{
    const auto show = [this](LineT id, bool isKnown, double value) {
        if (auto* const line = GetLine(*this, id))
            line->SetValueStd(isKnown ? value : GUI::NoBound);
    };
    const auto dimensions = position.GetNumOfDimensions();
    show(LI_East, dimensions >= 2, position.GetEast());
    show(LI_North, dimensions >= 2, position.GetNorth());
    show(LI_Height, dimensions == 3, position.GetHeight());
}

void PointInfoDialogC::ShowCodeOf(const ODM::DbTechnicalPointRefC& point)
{
    if (m_poCodeLine->GetCodeId() != m_strShownCode)
        return;
    ODM::DbCodeDescriptorRefC code;
    StringC id;
    ABL::TransactionManagerC::RunRead([&] {
        code = GetPointCode(point);
        id = GetCodeId(code);
        return true;
    });
    m_poCode->SetCodeValue(id, CodeT::IU_PointCode);
    m_poCode->SetCodeDescriptorRef(code);
    m_poCodeLine->ShowCode(id);
    m_strShownCode = m_poCodeLine->GetCodeId();
}

bool PointInfoDialogC::StoreCode(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job) const
{
    const auto id = m_poCodeLine->GetCodeId();
    if (id == GetCodeId(GetPointCode(point)))
        return true;
    if (id.empty()) {
        if (!m_poCodeLine->IsTypedCode() && !m_strShownCode.empty())
            ABL::CodesStoreC(point).ClearCodeInstance();
        return true;
    }
    auto code = ABL::CopyPointHelperC::CopyCodeDescriptor(m_poCodeLine->GetCode(false), job);
    if (code.IsNull())
        code = ABL::DBCommonFunctionsC::GetCode(id, CodeT::IU_PointCode, true, job, false);
    return !code.IsNull() && ABL::CodesStoreC(point).Store(code);
}

// --- Station

StationCoordsDialogC::StationCoordsDialogC(SetupModelC& model)
    : PointInfoDialogC(model),
      m_oHeightObserver([this](unsigned short event, unsigned long line) { OnHeightTyped(event, line); })
{
    SetHelpTok(TXT::StationPageHelp);
    AddLine(*this, {.id = LI_Id, .label = TXT::StationID, .state = L::CS_FocusUnable, .maxChars = ABL::MAX_POINT_ID});
    AddLine(*this,
            {.id = LI_InstrumentHeight, .kind = L::IC_Distance, .label = TXT::InstrumentHt, .min = -100, .max = 100});
    const bool isFixpoint = model.menu.coordSource == SetupModelC::CS_FixpointJob;
    AddCode((isFixpoint ? model.m_oFixpointJobHelper : model.m_oMeasJobHelper).GetDatabase());
    AddCoordinates(TXT::StnEasting, TXT::StnNorthing, TXT::StnHeight);
    AddLine(*this, {.id = LI_Scale,
                    .kind = L::IC_Float,
                    .label = SetupModelC::IsScaleComputed() ? TXT::ComputdScale : TXT::CurrentScale,
                    .state = L::CS_FocusUnable,
                    .decimals = 7});
    if (model.station.isHeightMissing) {
        GetLine(*this, LI_Height)->SetCtrlState(L::CS_ReadWrite);
        GetLine(*this, LI_Height)->SetEmptyAllowed(false);
    }
    for (const auto line : {LI_InstrumentHeight, LI_Height})
        m_oHeightObserver.Attach(GetLine(*this, line)->GetSubject());
    StationCoordsDialogC::RefreshControls();
}

void StationCoordsDialogC::RefreshControls()
{
    const auto& setup = m_oModel.m_oInstrumentSetup;
    double scale = 1;
    double ppm = 0;
    m_oModel.GetScaleFactor(scale, ppm);
    GetLine(*this, LI_Id)->SetString(setup.GetStationId());
    GetLine(*this, LI_InstrumentHeight)->SetValueStd(setup.GetInstrumentHeight());
    GetLine(*this, LI_Scale)->SetValueStd(scale);
    ShowCodeOf(m_oModel.station.point);
    ShowPosition(setup.GetStationPosition());
}

void StationCoordsDialogC::OnHeightTyped(unsigned short event, unsigned long line)
{
    auto& setup = m_oModel.m_oInstrumentSetup;
    if (event != GUI::NC_ON_EDIT_END || GetLine(*this, line)->IsEmpty() || !UTL_VERIFY(setup.Get()))
        return;
    const double height = GetLine(*this, line)->GetValueStd();
    if (line == LI_InstrumentHeight) {
        setup.SetInstrumentHeight(static_cast<float>(height));
    } else {
        auto station = setup.GetStationPosition();
        station.GetCoords().SetOrd3(height);
        setup.SetStationPosition(station);
    }
    UTL_VERIFY(ActivateRemoteWmxIntrumentSetup(&setup));
}

// --- Backsight

BacksightInfoDialogC::BacksightInfoDialogC(SetupModelC& model)
    : PointInfoDialogC(model),
      m_oBacksightObserver([this](unsigned short, unsigned long) { RefreshControls(); }, OBS::UM_IMMEDIATE)
{
    AddLine(*this, {.id = LI_Id, .label = TXT::BacksightID, .state = L::CS_FocusUnable, .emptyAllowed = true});
    InsertEmptyLine();
    InsertEmptyLineHalf();
    AddCode(model.m_oFixpointJobHelper.GetDatabase());
    InsertEmptyLineHalf();
    if (model.menu.method != SetupModelC::ME_SetAzimuth)
        AddCoordinates(TXT::BSEasting, TXT::BSNorthing, TXT::BSHeight);
    m_oBacksightObserver.Attach(&model.backsight.subject);
}

void BacksightInfoDialogC::RefreshControls()
{
    GetLine(*this, LI_Id)->SetString(m_oModel.backsight.id);
    ShowCodeOf(m_oModel.backsight.point);
    ShowPosition(m_oModel.backsight.position);
}
} // namespace WBL
