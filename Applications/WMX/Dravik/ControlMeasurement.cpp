#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/Dravik/MachinePc.h"
#include "Applications/WMX/Dravik/SingleMeasShot.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Registry/Lines.h"
#include "Registry/Messages10140.h"
#include "Registry/Texts.h"
#include "Registry/Texts10140.h"
#include "Screenkit/Lines.h"
#include "Toolbox/Log.h"

namespace DVK {
namespace {
namespace T = TXT10140;
using L = GUI::ComboLineCtrlC;
using MeasT = SDI::WMXMeasDataC;

// The items of MID_D_CtrlMeasResults
struct CtrlMeasResultT {
    double across;
    double height;
    StringC pointId;
    I16 code;
    double value1;
    double value2;
};

class ControlMeasResultDlgC : public GUI::StandardDialogC {
public:
    explicit ControlMeasResultDlgC(const CtrlMeasResultT& result) : StandardDialogC(APPLICATION)
    {
        SetTitleTok(T::ControlResultTitle);
        HideFunctionKey(F1);
        SetFunctionKey(F4, {TXT::OK, 0}, [this] { Close(EC_KEY_CONT); });
        InsertEmptyLineHalf();
        AddDeviation(T::DevAcross, result.across, T::Right, T::Left);
        AddDeviation(T::DevHeight, result.height, T::Above, T::Below);
        InsertEmptyLineHalf();
        Add(L::IC_String, T::Point).SetString(result.pointId.size() < 2 ? L"0" : result.pointId.substr(1));
        Add(L::IC_Integer, T::Code).SetValueStd(result.code);
        Add(L::IC_Distance, T::Value1).SetValueStd(result.value1);
        Add(L::IC_Distance, T::Value2).SetValueStd(result.value2);
    }

private:
    GUI::ExtendedComboLineCtrlC& Add(L::InputControlT kind, unsigned short label)
    {
        auto& line = *AddCtrl(std::make_unique<GUI::ExtendedComboLineCtrlC>(kind));
        line.GetTextCtrl()->SetTextTok(label);
        line.SetCtrlState(L::CS_FocusUnable);
        return line;
    }

    void AddDeviation(unsigned short label, double value, unsigned short positive, unsigned short negative)
    {
        auto& line = Add(L::IC_Distance, label);
        line.SetValueStd(value);
        if (value != 0)
            line.SetSymbol(RSC::LoadTxt(APPLICATION, value > 0 ? positive : negative).substr(0, 1));
    }
};

class ControlMeasControllerC : public SingleMeasShotC {
public:
    explicit ControlMeasControllerC(MachinePcC& pc) : SingleMeasShotC(pc)
    {
        SetTitleTok(T::ControlTitle);
        SetFunctionKey(F1, T::MEAS,
                       [this] { StartShot([this](const auto& meas, const auto& at) { Send(meas, at); }); });
        GetSurveyModel()->SetPointId(L"1");
        auto& page = *AddDialog(DLG_Measure, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
        page.InsertEmptyLine();
        ABL::AddNumberedLine(page, LIN::PointId, GetSurveyModel());
        ABL::AddNumberedLine(page, LIN::ReflectorHeight, GetSurveyModel());
        page.InsertEmptyLine();
        ABL::AddNumberedLine(page, LIN::Reflector, GetSurveyModel());
    }

private:
    enum DialogT : long { DLG_Measure, DLG_Result };

    void OnControllerActivated() override
    {
        Borrow([](WPI::MeasConfigC& config) {
            MLK::UseReflector(config, MeasT::RK_Mini);
            config.SetQTKMode(MeasT::AM_Lock);
            config.SetReflectorHeight(0, MeasT::DS_Entered);
        });
        SingleMeasShotC::OnControllerActivated();
        Tell(T::AimAtControlPoint);
    }

    void Send(const WPI::MeasDataC& meas, const SDI::PositionC& position)
    {
        const auto answer = m_oPc.SendPoint(MID_C_CtrlMeas, L"C" + GetSurveyModel()->GetPointId(), meas, position);
        WBL::LockOut();
        if (const auto items = answer ? MID_D_CtrlMeasResults.Unpack(*answer) : std::nullopt)
            ShowResult(std::make_from_tuple<CtrlMeasResultT>(*items));
        else if (answer && answer->GetMsgId() == MID_D_CtrlMeasOutOfTol.id)
            ABL::ShowMessage(MSG10140::ControlOutOfTolerance);
        else
            TellNoResult(answer.has_value());
    }

    static void TellNoResult(bool hasAnswered)
    {
        if (hasAnswered)
            UTL_LOG(UTL::LL_APPLFILE, "Message ID unknown\n");
        Tell(T::NoAnswer);
    }

    void ShowResult(const CtrlMeasResultT& result)
    {
        DestroyDialog(DLG_Result);
        AddDialog(DLG_Result, std::make_unique<ControlMeasResultDlgC>(result));
        SetActiveDialog(DLG_Result);
        Tell(T::OkForNextPoint);
    }

    // Control points are in no job, so nobody else counts their ids on.
    void OnActiveDialogClosed(long id, long code) override
    {
        ABL::IDIncC next;
        if (id == DLG_Result && code == EC_KEY_CONT && next.SetID(GetSurveyModel()->GetPointId()) && next.Inc())
            GetSurveyModel()->SetPointId(next.GetID());
    }
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeControlMeasurement(MachinePcC& pc)
{
    return std::make_unique<ControlMeasControllerC>(pc);
}
} // namespace DVK
