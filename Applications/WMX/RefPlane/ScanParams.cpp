#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/RefPlane/Lines.h"
#include "Applications/WMX/RefPlane/ScanGrid.h"
#include "Applications/WMX/RefPlane/Screens.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Messages.h"
#include "Registry/Messages10035.h"
#include "Registry/Texts.h"
#include "Registry/Texts10035.h"
#include "Screenkit/Opener.h"

namespace REP {
namespace {
namespace T = TXT10035;
using L = GUI::ComboLineCtrlC;
using CornersT = std::pair<VecT, VecT>;

// The records count in 32 bits.
constexpr std::uint64_t MAX_POINTS = std::numeric_limits<std::int32_t>::max();

// In plane coordinates. None: the user has given up, or the sensor is silent
std::optional<VecT> MeasurePerimeterPoint(const RefPlaneModelC& model, ABL::MessageIdT prompt)
{
    for (; ABL::ShowMessage(prompt) == ABL::AnswerT::MBR_OK; prompt = MSG10035::SightMissesPlane) {
        if (!WBL::CheckSensorConnection(true))
            break;
        WPI::MeasDataC meas;
        if (!WPI::Sensor()->GetMeasurementRunning(SEN::NEWEST, meas)) {
            ABL::ShowMessage(MSG::InstrumentSilent);
            break;
        }
        if (const auto corner = model.Intersect(meas))
            return model.GetPlane().Convert2PlaneCoords(*corner);
    }
    return {};
}

std::optional<CornersT> DefinePerimeter(const RefPlaneModelC& model)
{
    constexpr double MAX_DIAGONAL = 10000;
    ABL::SensorManagerC sensor;
    sensor.Activate();
    for (;;) {
        const auto first = MeasurePerimeterPoint(model, MSG10035::AimAtCorner1);
        const auto second = first ? MeasurePerimeterPoint(model, MSG10035::AimAtCorner2) : std::nullopt;
        if (!second)
            return {};
        if ((*second - *first).Length() <= MAX_DIAGONAL)
            return CornersT{*first, *second};
        ABL::ShowMessage(MSG10035::CornersTooFar);
    }
}

class DefScanParamDialogC : public GUI::StandardDialogC {
public:
    explicit DefScanParamDialogC(const RefPlaneModelC& model)
        : StandardDialogC(APPLICATION), m_oParams(model.GetScanParams())
    {
        const bool isHorizontal = model.GetPlane().IsHorizontal();
        const bool isVertical = model.GetPlane().IsVertical();
        SetTitleTok(T::GridTitle);
        ABL::IDIncC ids = m_oParams.GetIds();
        ABL::CountToFreeId(ids, &model.GetJob());
        m_oParams.startId = ids.GetID();
        AddCtrl(std::make_unique<GUI::TextCtrlC>(GUI::TextT(T::SpacingText)));
        AddSpacing(ID_SpacingX, isHorizontal || isVertical ? T::SpacingX : T::SpacingAcross, m_oParams.spacingX);
        AddSpacing(ID_SpacingZ,
                   isHorizontal ? T::SpacingZ
                   : isVertical ? T::SpacingUp
                                : T::SpacingUpSlope,
                   m_oParams.spacingZ);
        InsertEmptyLineHalf();
        AddLine(*this,
                {.id = ID_StartId, .label = T::StartId, .value = &m_oParams.startId, .maxChars = ABL::MAX_POINT_ID});
        const GUI::ValueT increment([this] { return m_oParams.idIncrement; },
                                    [this](unsigned long typed) {
                                        if (typed > 0)
                                            m_oParams.idIncrement = typed;
                                    });
        AddLine(*this, {.kind = L::IC_Integer, .label = T::IdIncrement, .value = increment, .min = 0, .max = 10000});
        InsertEmptyLineHalf();
        m_poArea = AddOutput(*this, L::IC_Area, T::Area);
        m_poPoints = AddOutput(*this, L::IC_Integer, T::GridPoints);
    }

    void SetCorners(const CornersT& corners)
    {
        m_oCorners = corners;
        ShowGrid();
    }

    const ScanParamsT& GetParams() const { return m_oParams; }
    ScanGridT GetGrid() const { return {m_oCorners.first, m_oCorners.second, m_oParams.spacingX, m_oParams.spacingZ}; }

    bool CheckScanParams()
    {
        if (!TakeInput())
            return false;
        const ScanGridT grid = GetGrid();
        if (grid.GetColumns() < 2 || grid.GetRows() < 2)
            return Refuse(MSG10035::SpacingTooWide, ID_SpacingX);
        if (grid.GetNoOfGridPoints() > std::min<std::uint64_t>(m_oParams.GetIds().GetIncCountMax(), MAX_POINTS))
            return Refuse(MSG10035::TooFewIds, ID_StartId);
        return true;
    }

private:
    enum LineIdT : long { ID_SpacingX = 1, ID_SpacingZ, ID_StartId };

    void AddSpacing(long id, int label, double& spacing)
    {
        auto* const line = AddLine(
            *this,
            {.id = id, .kind = L::IC_Distance, .label = label, .value = &spacing, .min = 0.001, .max = 9999.999});
        m_oSpacingObserver.Attach(line->GetSubject());
    }

    void OnSpacingChanged(unsigned short event, unsigned long)
    {
        if (event != GUI::NC_ON_EDIT_END)
            return;
        for (const long id : {ID_SpacingX, ID_SpacingZ}) {
            if (L& line = *GetLine(*this, id); !line.IsEmpty())
                line.Store();
        }
        ShowGrid();
    }

    void ShowGrid()
    {
        const ScanGridT grid = GetGrid();
        const auto points = grid.GetNoOfGridPoints();
        ShowValue(*m_poArea, grid.GetScanArea());
        ShowValue(*m_poPoints, points <= MAX_POINTS ? std::optional<double>(points) : std::nullopt);
    }

    bool Refuse(const ABL::MessageIdT& message, LineIdT line)
    {
        ABL::ShowMessage(message);
        SetFocus(line);
        return false;
    }

    ScanParamsT m_oParams;
    CornersT m_oCorners;
    L* m_poArea;
    L* m_poPoints;
    OBS::MultipleObserverC m_oSpacingObserver{&DefScanParamDialogC::OnSpacingChanged, this};
};

class DefScanParamControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    explicit DefScanParamControllerC(RefPlaneModelC& model)
        : OpenerC(APPLICATION),
          m_oModel(model),
          m_poDialog(AddDialog(0, std::make_unique<DefScanParamDialogC>(model), true))
    {
        SetFunctionKey(F1, TXT::START, [this] { Start(); });
    }

private:
    void OnControllerActivated() override
    {
        ControllerC::OnControllerActivated();
        if (!AimAtCorners())
            Close(EC_KEY_ESC);
    }

    bool ConfirmClose(bool byUser) override
    {
        if (!byUser || ABL::ShowMessage(MSG10035::AskCornersAgain) != ABL::AnswerT::MBR_Yes)
            return true;
        AimAtCorners();
        return false;
    }

    bool AimAtCorners()
    {
        const auto corners = DefinePerimeter(m_oModel);
        if (corners)
            m_poDialog->SetCorners(*corners);
        return corners.has_value();
    }

    void Start()
    {
        if (!m_poDialog->CheckScanParams())
            return;
        m_oModel.SetScanParams(m_poDialog->GetParams());
        if (WBL::CheckSensorConnection(true))
            Open(MakeScanScreen(m_oModel, m_poDialog->GetGrid()), [this](auto&, long code) { Close(code); });
    }

    RefPlaneModelC& m_oModel;
    DefScanParamDialogC* const m_poDialog;
};
} // namespace

ScreenT MakeScanParamScreen(RefPlaneModelC& model)
{
    return std::make_unique<DefScanParamControllerC>(model);
}
} // namespace REP
