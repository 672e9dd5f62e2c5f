#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/Dravik/MachinePc.h"
#include "Applications/WMX/Dravik/SingleMeasShot.h"
#include "Baselink/Resources.h"
#include "Registry/Lines.h"
#include "Registry/Messages10140.h"
#include "Registry/Texts.h"
#include "Registry/Texts10140.h"
#include "Screenkit/Lines.h"

namespace DVK {
namespace {
namespace T = TXT10140;
using ABL::AnswerT;
using L = GUI::ComboLineCtrlC;
using MeasT = SDI::WMXMeasDataC;

class MachineConfigControllerC : public SingleMeasShotC {
public:
    explicit MachineConfigControllerC(MachinePcC& pc) : SingleMeasShotC(pc)
    {
        auto& page = *AddDialog(DLG_Measure, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
        page.SetFunctionKey(F1, T::MEAS,
                            [this] { StartShot([this](const auto& meas, const auto& at) { Send(meas, at); }); });
        page.InsertEmptyLine();
        m_poId = AddLine(page, {.id = 1, .label = {TXT::PointID, 0}, .value = &m_strPoint, .state = L::CS_FocusUnable});
        m_poHeight = ABL::AddNumberedLine(page, LIN::ReflectorHeight, GetSurveyModel());
        page.InsertEmptyLine();
        ABL::AddNumberedLine(page, LIN::Reflector, GetSurveyModel());

        auto& result = *AddDialog(DLG_Result, std::make_unique<GUI::StandardDialogC>(APPLICATION));
        result.SetTitleTok(T::MachineResultTitle);
        result.SetFunctionKey(F4, {TXT::OK, 0}, [this] { BeginPrisms(); });
        result.InsertEmptyLine();
        result.InsertEmptyLine();
        result.AddCtrl(std::make_unique<GUI::TextCtrlC>(GUI::TextT(T::APointsAccepted)));
        result.InsertEmptyLine();
        AddLine(result, {.id = 2,
                         .kind = L::IC_Distance,
                         .label = T::MachineResult,
                         .value = &m_dResult,
                         .state = L::CS_FocusUnable});
    }

private:
    enum DialogT : long { DLG_Measure, DLG_Result };
    static constexpr int A_POINTS = 4, B_POINTS = 2;

    void OnControllerActivated() override
    {
        Borrow([](WPI::MeasConfigC& config) { MLK::UseReflector(config, MeasT::RK_Mini); });
        SetTitleTok(T::APointsTitle);
        m_poHeight->SetInvisible(false);
        GoTo(0);
        SingleMeasShotC::OnControllerActivated();
        Tell(T::AimAtA1);
        if (!m_oPc.SendCommand(MID_C_SlipfConfigStart()))
            Tell(T::NoAnswer);
    }

    bool ConfirmClose(bool byUser) override
    {
        return !byUser || ABL::ShowMessage(MSG10140::AskLeaveMachineConfig) == AnswerT::MBR_Yes;
    }

    void OnActiveDialogClosed(long id, long code) override
    {
        if (id == DLG_Result && code == EC_KEY_ESC && !Close(EC_KEY_CONT, true))
            GoTo(0);
    }

    // The A points count from 0, the prisms follow.
    void GoTo(int point)
    {
        m_iPoint = point;
        m_strPoint =
            point < A_POINTS ? L"A" + std::to_wstring(point + 1) : L"B" + std::to_wstring(point - A_POINTS + 1);
        m_poId->Load();
    }

    void BeginPrisms()
    {
        Borrow([](WPI::MeasConfigC& config) {
            MLK::UseReflector(config, MeasT::RK_Rapt27);
            config.SetReflectorHeight(0, MeasT::DS_Entered);
        });
        SetTitleTok(T::BPointsTitle);
        m_poHeight->SetInvisible(true);
        GoTo(A_POINTS);
        SetActiveDialog(DLG_Measure);
        Tell(T::AimAtB1);
    }

    void Send(const WPI::MeasDataC& meas, const SDI::PositionC& position)
    {
        const bool isPrism = m_iPoint >= A_POINTS;
        const auto answer = m_oPc.SendPoint(MID_C_SlipfConfig, (isPrism ? L"." : L"") + m_strPoint, meas, position)
                                .value_or(ComProtocolC());
        const auto result = MID_D_SlipfConfigRes.Unpack(answer);
        if (answer.GetMsgId() == MID_A_MPCOk.id) {
            isPrism ? OnPrismTaken() : OnPointTaken();
        } else if (!isPrism && result) {
            std::tie(m_dResult) = *result;
            SetActiveDialog(DLG_Result);
        } else if (!isPrism && answer.GetMsgId() == MID_D_SlipfOutOfTol.id) {
            ABL::ShowMessage(MSG10140::PointsDoNotFit);
            GoTo(0);
        } else {
            Tell(T::NoAnswer);
        }
    }

    void OnPointTaken()
    {
        GetDialog(DLG_Measure)->ShowMsgStr(UTL::Format(RSC::LoadTxt(APPLICATION, T::PointMeasured), m_strPoint));
        GoTo((m_iPoint + 1) % A_POINTS);
    }

    void OnPrismTaken()
    {
        if (m_iPoint + 1 < A_POINTS + B_POINTS) {
            GoTo(m_iPoint + 1);
            GetDialog(DLG_Measure)->ShowMsgStr({});
            if (ABL::ShowMessage(MSG10140::AskB2) != AnswerT::MBR_No)
                return;
        }
        if (ABL::ShowMessage(MSG10140::MachineConfigComplete) != AnswerT::MBR_OK)
            return;
        const bool isTold = m_oPc.SendCommand(MID_C_SlipfConfigEnd()).has_value();
        Close(EC_KEY_CONT);
        if (!isTold)
            Tell(T::NoAnswer);
    }

    int m_iPoint = 0;
    StringC m_strPoint;
    double m_dResult = 0;
    L* m_poId;
    L* m_poHeight;
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeMachineConfiguration(MachinePcC& pc)
{
    return std::make_unique<MachineConfigControllerC>(pc);
}
} // namespace DVK
