#include "Appframe/Shell/PlugIn.h"
#include "Applications/Common/DetermineCoordSys/Panels.h"

namespace DET {
namespace {
enum StepT : long {
    STEP_None = -1,
    STEP_Begin = 0,
    STEP_Type = 1,
    STEP_Parameters = 2,
    STEP_Pairs = 10,
    STEP_Residuals = 11,
    STEP_Store = 12,
    STEP_CommonPoint = 20,
    STEP_Rotation = 21,
    STEP_Scale = 22,
    STEP_CrdSys = 23
};

struct WayT {
    PanelPtrT (*make)(ModelT&);
    StepT back, next;
};

WayT GetWay(long step, const ModelT& model)
{
    const bool isPairs = model.method == MethodT::Pairs, isClassic = model.system.kind == CLASSIC_3D;
    const std::map<long, WayT> ways{
        {STEP_Begin, {MakeBeginPanel, STEP_None, isPairs && model.takenOver ? STEP_Pairs : STEP_Type}},
        {STEP_Type, {MakeTrafoTypePanel, STEP_Begin, STEP_Parameters}},
        {STEP_Parameters, {MakeParameterPanel, STEP_Type, isPairs ? STEP_Pairs : STEP_CommonPoint}},
        {STEP_Pairs, {MakePairTablePanel, STEP_Parameters, STEP_Residuals}},
        {STEP_Residuals, {MakeResidualPanel, STEP_Pairs, STEP_Store}},
        {STEP_Store, {MakeStorePanel, STEP_Residuals, STEP_None}},
        {STEP_CommonPoint, {MakeCommonPointPanel, STEP_Parameters, isClassic ? STEP_CrdSys : STEP_Rotation}},
        {STEP_Rotation, {MakeRotationPanel, STEP_CommonPoint, STEP_Scale}},
        {STEP_Scale, {MakeScalePanel, STEP_Rotation, STEP_CrdSys}},
        {STEP_CrdSys, {MakeCrdSysPanel, isClassic ? STEP_CommonPoint : STEP_Scale, STEP_None}}};
    return ways.at(step);
}

// Ties a local grid to WGS 84. Each step is made anew when the user comes to it; the model keeps what was entered.
class DetCrdSysApplicationC : public GUI::ApplicationC {
    void OnInitApplication() override
    {
        SetTxtApplicationId(APPLICATION);
        SetCaptionTok(T::Caption);
        m_oModel.config->LoadConfigData();
        m_oModel.method = m_oModel.config->method;
        AddController(STEP_Begin, MakeBeginPanel(m_oModel), true);
    }

    void OnActiveControllerClosed(long step, long code) override
    {
        const WayT way = GetWay(step, m_oModel);
        const StepT next = code == EC_KEY_CONT ? way.next : code == EC_KEY_ESC ? way.back : STEP_None;
        if (next == STEP_None)
            return void(Close(code));
        SetCaptionTok(m_oModel.method == MethodT::Pairs ? T::Caption : T::OnePointCaption);
        if (next > STEP_CommonPoint) {
            // In the lists of the later steps, too, any point can be corrected.
            if (step > STEP_CommonPoint && ReadPairsAnew(m_oModel))
                return LeadBack(step);
            if (code == EC_KEY_CONT)
                ProposeChoices(next);
            KeepChosenPoints(m_oModel, next > STEP_Rotation);
        }
        if (code == EC_KEY_ESC) {
            m_lLedBackFrom = STEP_None;
            m_oModel.onePoint.scale = m_dScale; // not one that was only typed
        }
        m_dScale = m_oModel.onePoint.scale;
        GoFrom(step, next);
    }

    // Those of the settings. Who was led back from a later step gets his own again, but for another common point.
    void ProposeChoices(StepT next)
    {
        const auto getId = [](const PPR::PointT& point) { return point.GetPointId(); };
        if (next <= m_lLedBackFrom &&
            getId(m_oModel.chosen.front().GetSourcePoint()) == getId(m_oModel.onePoint.source))
            return;
        m_lLedBackFrom = STEP_None;
        if (next == STEP_Rotation)
            ProposeRotation(m_oModel);
        if (next == STEP_Scale)
            ProposeScale(m_oModel);
    }

    void GoFrom(long step, StepT next)
    {
        AddController(next, GetWay(next, m_oModel).make(m_oModel));
        SetActiveController(next);
        DestroyController(step);
    }

    // What was determined from points that have moved meanwhile is determined again.
    void LeadBack(long step)
    {
        m_lLedBackFrom = std::max(m_lLedBackFrom, step);
        GoFrom(step, m_oModel.method == MethodT::Pairs ? STEP_Pairs : STEP_CommonPoint);
    }

    void Resume() override
    {
        const long step = GetActiveControllerID();
        const StepT choice = m_oModel.method == MethodT::Pairs ? STEP_Pairs : STEP_CommonPoint;
        if (step > choice && ReadPairsAnew(m_oModel))
            LeadBack(step);
        ApplicationC::Resume();
    }

    ModelT m_oModel;
    long m_lLedBackFrom = STEP_None;

    // That of the way from one point, as the last CONT has left it
    double m_dScale = 1;
};

// Like a configuration set, the coordinate system must not change under another application.
using DetCrdSysExecTesterC = ABL::CnfSetMgmtExecTesterC;

ABL::PlugInC<DetCrdSysApplicationC, APPLICATION, DetCrdSysExecTesterC> s_oPlugIn(GetVersion());
} // namespace

PanelC::PanelC(ModelT& model, unsigned short title, unsigned short help)
    : m_oModel(model),
      m_oSystem(model.system),
      m_oPage(*AddDialog(0, std::make_unique<PageC>(*model.config, help), true))
{
    SetTxtApplicationId(APPLICATION);
    m_oPage.SetTitleTok(title);
    SetFunctionKey(F1, {TXT::CONT});
    SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
}

void PanelC::OnF1Pressed()
{
    if (Accept())
        Close(EC_KEY_CONT);
}

void PanelC::Open(long id, PanelPtrT child)
{
    AddController(id, std::move(child));
    SetActiveController(id);
}

void PanelC::Resume()
{
    m_oPage.ReadAnew();
    ControllerC::Resume();
}

void PanelC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    m_oPage.RefreshControls();
}
} // namespace DET

extern "C" unsigned long Start10030(int a, int b)
{
    return DET::s_oPlugIn.Start(a, b);
}
