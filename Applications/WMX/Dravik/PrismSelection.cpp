#include "Appframe/Shell/Message.h"
#include "Applications/WMX/Dravik/MachinePc.h"
#include "Applications/WMX/Dravik/SingleMeasShot.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Registry/Messages10140.h"
#include "Registry/Texts10140.h"

namespace DVK {
namespace {
namespace T = TXT10140;

class PrismSelectControllerC : public SingleMeasShotC {
public:
    explicit PrismSelectControllerC(MachinePcC& pc) : SingleMeasShotC(pc)
    {
        SetTitleTok(T::PrismTitle);
        SetFunctionKey(F1, T::B1, [this] { Select(L"B1"); });
        SetFunctionKey(F3, T::B2, [this] { Select(L"B2"); });
        auto& page = *AddDialog(0, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
        const std::vector<int> paragraphs[] = {
            {T::WhichPrism}, {T::B1Measures, T::B1Tells}, {T::B2Measures, T::B2Tells}};
        for (const auto& paragraph : paragraphs) {
            page.InsertEmptyLineHalf();
            for (const int token : paragraph)
                page.AddCtrl(std::make_unique<GUI::TextCtrlC>(GUI::TextT(token)));
        }
    }

private:
    void OnControllerActivated() override
    {
        SingleMeasShotC::OnControllerActivated();
        Tell(T::AimAtPrism);
    }

    void OnControllerClosed(long code) override
    {
        SingleMeasShotC::OnControllerClosed(code);
        WBL::LockIn();
    }

    void Select(const StringC& prism)
    {
        StartShot([=, this](const auto& meas, const auto& position) {
            const auto answer = m_oPc.SendPrismSelection(prism, meas, position);
            if (answer && answer->GetMsgId() == MID_A_MPCOk.id) {
                ABL::ShowMessage(MSG10140::PrismTaken);
                Close(EC_KEY_CONT);
            } else {
                Tell(T::NoAnswer);
                WBL::LockOut();
            }
        });
    }
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakePrismSelection(MachinePcC& pc)
{
    return std::make_unique<PrismSelectControllerC>(pc);
}
} // namespace DVK
