#include "Appframe/Settings/ConfigScreens.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "NimboCore/Sensor/Config.h"

namespace WBL {
namespace {
using OffsetT = WPI::OffsetC;
using ConfigOffsetModelC = ABL::ConfigRecordModelC<OffsetT>;

class ConfigOffsetControllerC : public SettingsControllerC<ConfigOffsetModelC> {
public:
    ConfigOffsetControllerC()
    {
        enum ModeT : long { Permanent = 0, ResetAfterRecord = 1 };
        auto& offset = Model().GetRecord();
        auto& page = AddOnlyPage(TXT::OffsetsTitle, TXT::OffsetsHelp);
        const auto addOffset = [&page](unsigned short label, GUI::ValueT value) {
            page.Add({.kind = SettingsPageC::L::IC_Distance, .label = label, .value = value, .min = -100, .max = 100});
        };
        page.AddChoice(TXT::OffsetMode, Field(offset, &OffsetT::GetOffsetMode, &OffsetT::SetOffsetMode),
                       {{TXT::ResetAfterREC, ResetAfterRecord}, {TXT::Permanent, Permanent}});
        page.InsertEmptyLine(12);
        addOffset(TXT::OffsetCross, Field(offset, &OffsetT::GetOffsetRight, &OffsetT::SetOffsetRight));
        addOffset(TXT::OffsetLength, Field(offset, &OffsetT::GetOffsetLength, &OffsetT::SetOffsetLength));
        addOffset(TXT::OffsetHeight, Field(offset, &OffsetT::GetOffsetUp, &OffsetT::SetOffsetUp));
        SetFunctionKey(F5, TXT::OFS0, [this] { ResetOffsets(); });
    }

private:
    void ResetOffsets()
    {
        auto& offset = Model().GetRecord();
        offset.SetOffsetRight(0);
        offset.SetOffsetLength(0);
        offset.SetOffsetUp(0);
        Model().Modified();
        RefreshActiveDialog();
    }
};

const ScreenFactoriesC<ConfigOffsetControllerC, CMD::Offsets, CTR::Offsets> s_oFactories({TXT::CONFOffsets,
                                                                                          TXT::OffsetsMenu});
} // namespace
} // namespace WBL
