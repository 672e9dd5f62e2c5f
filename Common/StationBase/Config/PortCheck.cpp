#include "Appframe/Jobs/AppSystemInfo.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "Common/StationBase/Config/DeviceKinds.h"
#include "Common/StationBase/Config/InterfaceTypes.h"

namespace WBL {
namespace {
using ABL::DevicesModelC;
using OthersT = std::vector<const InterfaceTypeT*>;

bool Holds(const OthersT& others, NIT_InterfaceType type)
{
    return std::ranges::count(others, type, &InterfaceTypeT::type) > 0;
}

StringC NamesOf(const OthersT& others)
{
    StringC names;
    for (const auto* const other : others)
        names += (names.empty() ? L"" : L", ") + RSC::LoadTxt(0, other->conflictName);
    return names;
}

// The instrument and a controller for a remote one differ in their devices only.
template <DeviceKindT::ServesT DeviceKindT::*Serves>
class PortCheckC : public ABL::CommonPortCheckC {
public:
    DeviceAnswerT CheckDevice() const override
    {
        const auto& [interfaceId, port, device, set] = GetRequest();
        if (!device)
            return DA_Cable;
        return (GetKind(*device).*Serves).Check(DevicesModelC::GetDeviceMgntConfig(interfaceId), port, *device);
    }

    long Execute() override
    {
        const auto types = GetInterfaceTypes();
        const auto wanted = std::ranges::find(types, GetRequest().interfaceId, &InterfaceTypeT::record);
        if (wanted == types.end() || !DevicesModelC::GetPorts())
            return PC_Refused;
        const auto others = FindOthers(*wanted);
        if (!CanBeHad(*wanted, others) || !MakeRoom(others))
            return PC_Refused;
        return CheckDevice() == DA_CannotServe ? PC_WrongDevice : PC_Usable;
    }

private:
    // Those that are in the way. On a controller ports 1 and 6 are one socket
    OthersT FindOthers(const InterfaceTypeT& wanted) const
    {
        constexpr unsigned char CABLE = 1, ITS_TWIN = 6;
        const auto& [interfaceId, port, device, set] = GetRequest();
        auto others = GetPortUsers(port, set);
        if (CCF::HasProperty(CCF::PROP_REMOTE) && (port == CABLE || port == ITS_TWIN))
            std::ranges::copy(GetPortUsers(port == CABLE ? ITS_TWIN : CABLE, set), std::back_inserter(others));
        const auto sharers = CCF::ITF::GetPortSharers(wanted.record);
        std::erase_if(others, [=](const auto* other) { return sharers & CCF::ITF::GetPortUseBit(other->record); });
        return others;
    }

    // False: the user has been told why not
    bool CanBeHad(const InterfaceTypeT& wanted, const OthersT& others) const
    {
        const auto& [interfaceId, port, device, set] = GetRequest();
        auto& ports = *DevicesModelC::GetPorts();
        const bool isInForce = !set || set->isActive();
        const auto conflict = ports.conflictCheck(port, interfaceId);
        if (Holds(others, NIT_Instrument)) {
            ABL::ShowMessage(MSG::UsedByRemoteInstrument, DevicesModelC::GetPortName(port));
        } else if (conflict == CPI::RC_NOT_AVAILABLE || (isInForce && !ports.isPortAccessable(port))) {
            ABL::ShowMessage(MSG::PortUnreachable, RSC::LoadTxt(0, wanted.name));
        } else if (conflict != RC_OK && isInForce) {
            TellTaken(others.empty() ? RSC::LoadTxt(0, TXT::AnotherInterface) : NamesOf(others));
        } else {
            return true;
        }
        return false;
    }

    // Nothing is switched off before the user has agreed to all.
    bool MakeRoom(const OthersT& others) const
    {
        if (others.empty())
            return true;
        const auto names = NamesOf(others);
        if (ABL::ShowMessage(MSG::AskFreePort, names, names) != ABL::AnswerT::MBR_Yes ||
            (Holds(others, NIT_Quorix) && !MaySwitchOffRemoteCommands()) ||
            (Holds(others, NIT_Tlk) && !MaySwitchOffRemoteControl()))
            return false;
        for (const auto* const other : others) {
            if (!other->SwitchOff(GetRequest().set)) {
                TellTaken(NamesOf({other}));
                return false;
            }
        }
        return true;
    }

    static void TellTaken(const StringC& by) { ABL::ShowMessage(MSG::PortTaken, by, by); }
};

template <class CommandT, unsigned long Id>
using CheckFactoryT = ABL::CommandFactoryC<CommandT, Id, ABL::CT_Plain, ABL::NO_TOKEN, ABL::NO_TOKEN, 0>;

class WBLCommonInterFaceCheckC : public ABL::CommonInterFaceCheckC {
public:
    long Execute() override { return FindInterfaceType(NIT_Tlk)->Load(GetCommonConfigSetProxy())->GetInterface(); }
};

CheckFactoryT<PortCheckC<&DeviceKindT::onInstrument>, CMD::PortCheck> s_oInstrumentCheck;
CheckFactoryT<PortCheckC<&DeviceKindT::onController>, CMD::PortCheckOfController> s_oControllerCheck;
CheckFactoryT<WBLCommonInterFaceCheckC, CMD::PortOfRemoteControl> s_oRemoteControlCheck;
} // namespace
} // namespace WBL
