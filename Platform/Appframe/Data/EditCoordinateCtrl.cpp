#include "Appframe/Data/EditCoordinateCtrl.h"

#include "Appframe/Jobs/ConversionError.h"
#include "Baselink/CommonRecords.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Config.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Screenkit/StandardDialog.h"
#include "Shapecalc/RefCount.h"
#include "Toolbox/Log.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

#include <numbers>

namespace ABL {
namespace {
using CrsT = SDI::CrsC;
using L = GUI::ComboLineCtrlC;
const double NONE = GMP::GetQuietNAN4Double();

constexpr double MAX_ORDINATE = 1e8; // metres: any grid with its zone number in front

CrsT::SystemKindT SystemOf(EditCoordinateCtrlC::ViewCoordSysT view)
{
    switch (view) {
    case EditCoordinateCtrlC::VCS_WGS84Geodetic:
        return CrsT::SK_Ellipsoidal;
    case EditCoordinateCtrlC::VCS_WGS84Cartesian:
        return CrsT::SK_Cartesian;
    default:
        return CrsT::SK_Grid;
    }
}

CrsT::DatumKindT DatumOf(EditCoordinateCtrlC::ViewCoordSysT view)
{
    return view == EditCoordinateCtrlC::VCS_LocalGrid ? CrsT::DK_Local : CrsT::DK_WGS84;
}

std::optional<EditCoordinateCtrlC::ViewCoordSysT> FindWgs84View(const CrsT& crs)
{
    for (const auto view : {EditCoordinateCtrlC::VCS_WGS84Geodetic, EditCoordinateCtrlC::VCS_WGS84Cartesian})
        if (crs.GetSystemKind() == SystemOf(view) && crs.GetDatumKind() == DatumOf(view))
            return view;
    return std::nullopt;
}

// Latitude or longitude to 0.00001", which is 0.3 mm
class EditGeodeticCtrlC : public GUI::EditAngleCtrlC {
public:
    EditGeodeticCtrlC() { SetUnit(GUI::UnitAngleC::DegMinSec, 0, GUI::ConfigC::FullResolution); }

protected:
    StringC Format(double radians, bool) const override
    {
        constexpr long SECOND = 100'000, MINUTE = 60 * SECOND, DEGREE = 60 * MINUTE;
        if (!std::isfinite(radians))
            return GUI::NO_VALUE;
        const long steps = std::lround(std::abs(ToShown(radians)) * DEGREE);
        return (radians < 0 && steps > 0 ? L"-" : L"") + UTL::Format(L"%ld°%02ld'%02ld.%05ld\"", steps / DEGREE,
                                                                     steps / MINUTE % 60, steps / SECOND % 60,
                                                                     steps % SECOND);
    }
};

// The ordinates that a position has; NaN for the others
std::array<double, 3> GetOrdinates(const SDI::PositionC& position)
{
    const auto dimensions = position.GetNumOfDimensions();
    const auto& coords = position.GetCoords();
    const bool hasPlan = dimensions >= 2;
    const bool hasHeight = dimensions == 1 || dimensions == 3;
    return {hasPlan ? coords.GetOrd1() : NONE, hasPlan ? coords.GetOrd2() : NONE, hasHeight ? coords.GetOrd3() : NONE};
}
} // namespace

EditCoordinateCtrlC::EditCoordinateCtrlC()
    : m_poLink(std::make_shared<EditCoordinateCtrlC*>(this)),
      m_adGiven{NONE, NONE, NONE},
      m_oOrderObserver([this](unsigned short, unsigned long) { Relabel(); })
{
    for (int i = 0; i < 3; ++i) {
        m_apoFree[i] = std::make_unique<L>(L::IC_Distance);
        m_apoLines[i] = m_apoFree[i].get();
        m_apoLines[i]->SetEmpty();
        m_apoLines[i]->GetNumberInputCtrl()->SetRangeStd(-MAX_ORDINATE, MAX_ORDINATE);
    }
    m_apoLines[ORD_Height]->SetEmptyAllowed(true);
    m_oOrderObserver.Attach(GUI::ConfigC::Instance()->GetCoordOrderSubject());
    OrderLines();
    for (const auto& [line, label] :
         {std::pair(ORD_North, TXT::Northing), {ORD_East, TXT::Easting}, {ORD_Height, TXT::OrthoHeight}})
        m_apoLines[line]->GetTextCtrl()->SetTextTok(label, 0);
}

EditCoordinateCtrlC::~EditCoordinateCtrlC() = default;

void EditCoordinateCtrlC::AddToDialog(GUI::StandardDialogC* dialog)
{
    if (!dialog || m_poDialog)
        return;
    m_poDialog = dialog;
    for (auto& line : m_apoFree)
        dialog->AddCtrl(std::move(line));
    OrderLines();
    Relabel();
    if (CVT::GetActiveTransformationSet())
        OfferAllViews();
}

void EditCoordinateCtrlC::OfferAllViews()
{
    m_poDialog->SetFunctionKey(GUI::FunctionKeyI::F2, TXT::COORD,
                               [link = std::weak_ptr<EditCoordinateCtrlC*>(m_poLink)] {
                                   if (const auto control = link.lock())
                                       (*control)->SwitchView();
                               });
}

bool EditCoordinateCtrlC::IsEastFirst() const
{
    return m_eView == VCS_LocalGrid && GUI::ConfigC::Instance()->GetFormatGrid() == GUI::ConfigC::EastNorth;
}

GUI::ComboLineCtrlC* EditCoordinateCtrlC::GetLine(long index)
{
    if (index < 1 || index > 3)
        return nullptr;
    const bool isNorth = (index == 1) != IsEastFirst();
    const OrdinateT ordinate = index == 3 ? ORD_Height : isNorth ? ORD_North : ORD_East;
    static constexpr unsigned short LABELS[][3] = {{TXT::Northing, TXT::Easting, TXT::OrthoHeight},
                                                   {TXT::Latitude, TXT::Longitude, TXT::EllipHeight},
                                                   {TXT::WGS84X, TXT::WGS84Y, TXT::WGS84Z}};
    unsigned short label = LABELS[m_eView][ordinate];
    if (ordinate == ORD_Height && m_eView == VCS_LocalGrid &&
        m_oGiven.GetCRS().GetHeightKind() == SDI::CrsC::HK_Ellipsoidal)
        label = TXT::EllipHeight;
    m_apoLines[ordinate]->GetTextCtrl()->SetTextTok(label, 0);
    return m_apoLines[ordinate];
}

void EditCoordinateCtrlC::Relabel()
{
    for (long index = 1; index <= 3; ++index)
        GetLine(index);
}

// Latitude and X stay before longitude and Y, whatever the order of the grid
void EditCoordinateCtrlC::OrderLines()
{
    if (!m_poDialog)
        return;
    GUI::BaseCtrlC* const north = m_apoLines[ORD_North];
    GUI::BaseCtrlC* const east = m_apoLines[ORD_East];
    const auto* const focus = m_poDialog->GetFocusCtrl();
    if (m_eView == VCS_LocalGrid) {
        m_poDialog->SetEastNorthLines(east, north);
    } else {
        m_poDialog->SetEastNorthLines(nullptr, nullptr);
        m_poDialog->InsertBeforeCtrl(m_apoLines[ORD_Height], m_poDialog->RemoveCtrl(north));
        m_poDialog->InsertBeforeCtrl(m_apoLines[ORD_Height], m_poDialog->RemoveCtrl(east));
    }
    if (focus == north || focus == east)
        m_poDialog->SetFocusCtrl(IsEastFirst() ? east : north); // a line that is taken out loses it
}

// The kinds of input that the view needs; they start empty, with the states that they had
void EditCoordinateCtrlC::ShowView()
{
    const auto plan = m_eView == VCS_WGS84Geodetic ? L::IC_Angle : L::IC_Distance;
    for (const OrdinateT ordinate : {ORD_North, ORD_East}) {
        L& line = *m_apoLines[ordinate];
        if (line.GetInputControlType() == plan)
            continue;
        const auto state = line.GetCtrlState();
        const bool emptyAllowed = line.GetEmptyAllowed();
        if (plan == L::IC_Angle)
            line.SetInputCtrl(std::make_unique<EditGeodeticCtrlC>(), plan);
        else
            line.SetInputInputControlType(plan);
        line.SetCtrlState(state);
        line.SetEmptyAllowed(emptyAllowed);
        const double limit = plan == L::IC_Distance ? MAX_ORDINATE : std::numbers::pi / (ordinate == ORD_North ? 2 : 1);
        line.GetNumberInputCtrl()->SetRangeStd(-limit, limit);
    }
    SetHeightMandatory(m_bHeightMandatory);
    OrderLines();
}

bool EditCoordinateCtrlC::SetViewType(ViewCoordSysT view, SDI::CrsC::HeightKindT height)
{
    const SDI::PositionC position = GetPositionData();
    m_eView = m_eGivenView = view;
    m_eHeight = height;
    ShowView();
    return position.GetNumOfDimensions() == 0 ? (Relabel(), true) : SetPosition(position, false);
}

void EditCoordinateCtrlC::SwitchView()
{
    const SDI::PositionC position = GetPositionData();
    const ViewCoordSysT former = m_eView;
    bool isMissingFileTold = false;
    for (int others = 0; others < 2; ++others) {
        m_eView = static_cast<ViewCoordSysT>((m_eView + 1) % 3);
        SDI::PositionC shown = position;
        if (position.GetNumOfDimensions() > 0 && !ConvertPosition(shown)) {
            TellMissingModelFile(isMissingFileTold);
            continue;
        }
        m_bChangedInOtherView = IsChanged();
        ShowView();
        SetPositionData(shown);
        return;
    }
    m_eView = former;
    if (!isMissingFileTold)
        ShowMessage(MSG::ConversionFailed);
}

void EditCoordinateCtrlC::SetHeightMandatory(bool mandatory)
{
    m_bHeightMandatory = mandatory;
    m_apoLines[ORD_Height]->SetEmptyAllowed(!mandatory && m_eView != VCS_WGS84Cartesian);
}

void EditCoordinateCtrlC::SetCtrlState(long state)
{
    for (L* const line : m_apoLines)
        line->SetCtrlState(static_cast<GUI::BaseCtrlC::CtrlStateT>(state));
}

void EditCoordinateCtrlC::SetCtrlStateDependDimension(const SDI::PositionC& position, long state)
{
    const auto ordinates = GetOrdinates(position);
    for (int i = 0; i < 3; ++i)
        m_apoLines[i]->SetCtrlState(std::isnan(ordinates[i]) ? GUI::BaseCtrlC::CS_Disabled
                                                             : static_cast<GUI::BaseCtrlC::CtrlStateT>(state));
}

bool EditCoordinateCtrlC::ConvertPosition(SDI::PositionC& position) const
{
    const CrsT& crs = position.GetCRS();
    const bool isInView = crs.GetSystemKind() == SystemOf(m_eView) && crs.GetDatumKind() == DatumOf(m_eView);
    try {
        const CVT::ActiveCoordSysC converter;
        if (!isInView) {
            SDI::PositionC converted;
            if (m_eView == VCS_LocalGrid)
                converter.Convert2LocalGridPosition(position, converted);
            else if (m_eView == VCS_WGS84Geodetic)
                converter.Convert2WGS84EllipsoidalPosition(position, converted);
            else
                converter.Convert2WGS84CartesianPosition(position, converted);
            position = converted;
        }
        // A height that cannot be changed stays, and is labelled as what it is
        if (m_eView == VCS_LocalGrid && position.GetNumOfDimensions() == 3 &&
            position.GetCRS().GetHeightKind() != m_eHeight) {
            std::ignore = m_eHeight == CrsT::HK_Orthometric ? converter.Transform2OrthoHgt(position)
                                                            : converter.Transform2EllipsHgt(position);
        }
        return true;
    } catch (const CVT::ErrorC& error) {
        UTL_LOG_EXCEPTION(0L, error.what());
        return false;
    }
}

bool EditCoordinateCtrlC::SetPosition(const SDI::PositionC& position, bool resetView)
{
    m_bChangedInOtherView = false;
    if (resetView && m_eView != m_eGivenView) {
        m_eView = m_eGivenView;
        ShowView();
    }
    SDI::PositionC shown = position;
    if (position.GetNumOfDimensions() == 0 || !ConvertPosition(shown)) {
        const auto own = FindWgs84View(position.GetCRS());
        if (!own) {
            Empty();
            return false;
        }
        m_eView = *own;
        ShowView();
    }
    SetPositionData(shown);
    return true;
}

void EditCoordinateCtrlC::CorrectPosition(const SDI::PositionC& position)
{
    std::array<std::optional<double>, 3> changed;
    for (const OrdinateT ordinate : {ORD_North, ORD_East, ORD_Height}) {
        if (!IsShown(ordinate))
            changed[ordinate] = m_apoLines[ordinate]->GetValueStd();
    }
    const auto view = m_eView;
    SetPosition(position, false);
    for (const OrdinateT ordinate : {ORD_North, ORD_East, ORD_Height}) {
        if (changed[ordinate] && m_eView == view)
            m_apoLines[ordinate]->SetValueStd(*changed[ordinate]);
    }
}

void EditCoordinateCtrlC::SetPositionData(const SDI::PositionC& position)
{
    m_oGiven = position;
    m_adGiven = GetOrdinates(position);
    for (int i = 0; i < 3; ++i)
        m_apoLines[i]->SetValueStd(m_adGiven[i]);
    Relabel();
}

void EditCoordinateCtrlC::Empty()
{
    SetPositionData({});
}

// The ordinate is what the line was given
bool EditCoordinateCtrlC::IsShown(OrdinateT ordinate) const
{
    const double value = m_apoLines[ordinate]->GetValueStd();
    return value == m_adGiven[ordinate] || (std::isnan(value) && std::isnan(m_adGiven[ordinate]));
}

bool EditCoordinateCtrlC::IsChanged() const
{
    return m_bChangedInOtherView || !IsShown(ORD_North) || !IsShown(ORD_East) || !IsShown(ORD_Height);
}

const SDI::PositionC& EditCoordinateCtrlC::GetPositionData() const
{
    m_oPosition = m_oGiven;
    if (IsShown(ORD_North) && IsShown(ORD_East) && IsShown(ORD_Height))
        return m_oPosition;
    const double north = m_apoLines[ORD_North]->GetValueStd();
    const double east = m_apoLines[ORD_East]->GetValueStd();
    const double height = m_apoLines[ORD_Height]->GetValueStd();
    const bool hasPlan = !std::isnan(north) && !std::isnan(east);
    const bool hasHeight = !std::isnan(height);
    CrsT crs(SystemOf(m_eView), DatumOf(m_eView), hasHeight ? m_eHeight : CrsT::HK_None);
    if (hasHeight && (m_eView != VCS_LocalGrid))
        crs.SetHeightKind(CrsT::HK_Ellipsoidal);
    else if (hasHeight && m_oGiven.GetCRS().GetHeightKind() != CrsT::HK_None)
        crs.SetHeightKind(m_oGiven.GetCRS().GetHeightKind());
    if (!hasPlan)
        crs.SetSystemKind(hasHeight ? CrsT::SK_Vertical : CrsT::SK_None);
    m_oPosition.SetCRS(crs);
    m_oPosition.SetCoords({hasPlan ? north : 0, hasPlan ? east : 0, hasHeight ? height : 0});
    return m_oPosition;
}

// The plan is needed, and the height where it is mandatory
bool EditCoordinateCtrlC::GetPosition(SDI::PositionC& position) const
{
    position = GetPositionData();
    for (const L* const line : m_apoLines)
        if (line->IsEmpty() && !line->GetEmptyAllowed())
            return false;
    return position.GetNumOfDimensions() > 0;
}

GUI::InputValidationC::ResultT EditCoordinateCtrlC::ValidateInput(GUI::BaseCtrlC*& failed)
{
    for (long index = 1; index <= 3; ++index) {
        L* const line = GetLine(index);
        if (line->IsInvisible() || line->GetCtrlState() != GUI::BaseCtrlC::CS_ReadWrite)
            continue;
        if (const auto result = line->Validate(); result != GUI::InputValidationC::VR_Valid) {
            failed = line;
            return result;
        }
    }
    return GUI::InputValidationC::VR_Valid;
}

AntennaComboLineC::AntennaComboLineC(long id) : ComboLineCtrlC(IC_ComboBox)
{
    SetId(id);
    GetTextCtrl()->SetTextTok(TXT::Antenna, 0);
}

void AntennaComboLineC::SetAntennaKind(long kind)
{
    auto& antennas = *GetComboBoxInputCtrl();
    antennas.SetEmpty();
    if (kind != 2)
        return;
    for (const wchar_t* const name : CCF::c_aszZephStationAntennas)
        antennas.AddItemStr(name);
    CCF::ZephStnAntennaConfigC active;
    if (active.get() == CPI::RC_OK)
        antennas.SetSelectedStr(active.m_strName);
}

bool AntennaComboLineC::Activate()
{
    CCF::ZephStnAntennaConfigC active;
    if (IsEmpty() || active.get() != CPI::RC_OK)
        return false;
    active.m_strName = GetString();
    return active.activate() == CPI::RC_OK;
}
} // namespace ABL
