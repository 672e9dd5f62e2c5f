// The two lists of the interfaces: the one that sets them, and their status.
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Settings/ConnectGsm.h"
#include "Appframe/Settings/Interfaces.h"
#include "Appframe/Settings/StatusScreens.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "Common/StationBase/Config/DeviceKinds.h"
#include "Common/StationBase/Config/InterfaceTypes.h"
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "NimboCore/Ports/DeviceProxies.h"
#include "NimboCore/Settings/InterfaceConfigs.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "NimboCore/System/NimboSystemAccessor.h"

namespace WBL {
namespace {
using ABL::CommonPortCheckC;
using ABL::DevicesModelC;
using CCF::HasProperty;
using CCF::ITF::DevicePtrT;

enum PortT : unsigned char { PORT_ClipOn = 0, PORT_Cable = 1, PORT_Hotshoe = 2 };

bool HasHotshoe()
{
    return NMN::NimboSystemAccessorC::getNimboConfigurator()->getSensorTypeProperties()->isKBXHotshoeAvailable();
}

// --- What both have

class WMXConfigInterfacesControllerC : public ABL::InterfacesControllerC {
public:
    void OnControllerActivated() override
    {
        InterfacesControllerC::OnControllerActivated();
        for (const auto& type : GetInterfaceTypes()) {
            if (type.isOffered())
                AddInterface(type.type);
        }
        RefreshAll();
    }

    void OnActiveControllerClosed(long id, long) override
    {
        DestroyController(id);
        RefreshAll();
    }

protected:
    // How an interface is; the device is that of its port, also while it is off
    struct StateT {
        const InterfaceTypeT* type = nullptr;
        bool isOn = false;
        unsigned char port = PORT_Hotshoe;
        DevicePtrT device{};

        bool Is(NIT_InterfaceType wanted) const { return type && type->type == wanted; }
    };

    StateT GetState(short id) const
    {
        StateT state{FindInterfaceType(id)};
        if (!state.type)
            return state;
        const auto model = state.type->Load(GetConfigSet());
        state.isOn = model->GetInterface();
        state.port = model->GetPort();
        state.device = DevicesModelC::GetDeviceOnPort(state.port, GetConfigSet());
        return state;
    }
    StateT GetSelected() const { return GetState(GetSelectedId()); }

    RowTextsT GetInterfaceInfo(short id) const override
    {
        const auto state = GetState(id);
        const auto name = RSC::LoadTxt(0, state.type->name);
        if (!state.isOn)
            return {name};
        return {name, DevicesModelC::GetPortShortName(state.port), GetDeviceText(state)};
    }

    void SetKey(short key, unsigned short label, bool isEnabled, std::function<void()> action)
    {
        SetFunctionKey(key, label, std::move(action));
        EnableFunctionKey(key, isEnabled);
    }

    // Null: nothing
    void Open(std::unique_ptr<GUI::ControllerC> screen)
    {
        constexpr long CTL_Screen = 3;
        DestroyController(CTL_Screen);
        if (AddController(CTL_Screen, std::move(screen)))
            SetActiveController(CTL_Screen);
    }

    // False: the user has been told
    static bool IsReachable(const StateT& state, MSG::MessageT otherwise)
    {
        if (!state.device || DevicesModelC::GetPorts()->isPortAccessable(state.port))
            return true;
        ABL::ShowMessage(otherwise, state.device->getName());
        return false;
    }

private:
    StringC GetDeviceText(const StateT& state) const
    {
        if (const auto service = state.Is(NIT_RealTime) ? GetAugmentation() : nullptr)
            return service;
        if (CommonPortCheckC::IsNetPort(state.port))
            return RSC::LoadTxt(0, TXT::Internet);
        if (state.Is(NIT_Instrument))
            return IsOwnInstrument() ? RSC::LoadTxt(0, TXT::WMX) : StringC();
        if (state.device || HasProperty(CCF::PROP_REMOTE))
            return DevicesModelC::GetDeviceTypeAsString(state.device.Get());
        return UTL::Format(RSC::LoadTxt(0, TXT::PortNumber),
                           static_cast<int>(DevicesModelC::GetPortNameNumber(state.port)));
    }

    // Null: the corrections do not come from satellites
    const wchar_t* GetAugmentation() const
    {
        constexpr const wchar_t* SERVICES[] = {L"Automatic SBAS", L"WAAS",       L"EGNOS", L"MSAS",
                                               L"EGNOS(Test)",    L"WAAS(Test)", L"GAGAN"};
        ABL::ConfigRealTimeModeModelC link;
        link.SetConfigSetProxy(GetConfigSet());
        CCF::SatSettingsConfigC satellites;
        if (!link.LoadData() || link.GetRealTimeData() != link.AUGMENTATION || satellites.get(GetConfigSet()) != RC_OK)
            return nullptr;
        const auto service = satellites.m_nSbasService;
        return service >= 0 && service < std::ssize(SERVICES) ? SERVICES[service] : nullptr;
    }

    bool IsOwnInstrument() const
    {
        NCF::RemoteInstrumentConfigC instrument;
        return instrument.get(GetConfigSet()) == RC_OK && instrument.getConfigItem().m_ulKind2 == 0;
    }
};

// --- Setting them. USE stores at once

class WmxConfigInterfacesEditCtrlC : public WMXConfigInterfacesControllerC {
public:
    WmxConfigInterfacesEditCtrlC()
    {
        GetListDialog().SetCaptionTok(TXT::CONFIGURE);
        GetListDialog().SetHelpTok(TXT::InterfacesHelp);
        m_oConnection.SetControledFk(this, SHF4);
    }

    bool LoadConfigData() override
    {
        return !HasProperty(CCF::PROP_FIXED_COMMAND_PORT) || ABL::TellIfNotStored(UseFixedCommandPort());
    }

protected:
    // A device is reached only by the set that is in force.
    void UpdateFunctionKeys() override
    {
        constexpr unsigned long GNSS = 1;
        const auto state = GetSelected();
        const bool isInForce = GetModelAs<ABL::ConfigModelC>()->IsActiveSet();
        const auto device =
            CommonPortCheckC::IsNetPort(state.port) ? DevicesModelC::GetNetPortDevice(state.port) : state.device;
        const bool isUsable = device && state.isOn && GetKind(*device).isConfigurable;
        const bool isNeeded =
            state.Is(NIT_Instrument) || (state.Is(NIT_RealTime) && ABL::SensorManagerC::IsActivated(GNSS));
        SetKey(F3, TXT::EDIT, state.type != nullptr, [this] { Edit(); });
        SetKey(F4, TXT::KeyDeviceControl, isInForce, [this] { Control(); });
        SetKey(F5, TXT::USE, state.type && !isNeeded, [this] { Use(); });
        if (!isUsable)
            HideFunctionKey(F4);
        if (state.Is(NIT_Quorix) && HasProperty(CCF::PROP_FIXED_COMMAND_PORT))
            HideFunctionKey(F5);
        m_oConnection.UseDevice(isUsable && isInForce ? device : DevicePtrT(), state.port);
    }

private:
    bool UseFixedCommandPort() const
    {
        const auto present = DevicesModelC::GetDeviceOnPort(PORT_Cable, GetConfigSet());
        if (!dynamic_cast<NCF::ITF::QuorixProxyC*>(present.Get())) {
            const auto cable = DevicesModelC::FindDevice(L"RS232 Quorix");
            if (!cable || !DevicesModelC::PutDeviceOnPort(cable, PORT_Cable, GetConfigSet()))
                return false;
        }
        const auto state = GetState(NIT_Quorix);
        return (state.isOn && state.port == PORT_Cable) || SwitchOn(*state.type, PORT_Cable);
    }

    // Where the command port is fixed, there is only the cable to set.
    void Edit()
    {
        const auto state = GetSelected();
        if (!HasProperty(CCF::PROP_FIXED_COMMAND_PORT) || state.Is(NIT_QzfOutput))
            Open(ABL::ControllerFactoryContainerC::CreateController(state.type->controller));
        else if (dynamic_cast<CCF::ITF::RS232ProxyC*>(state.device.Get()))
            Open(std::make_unique<ABL::ConfigDeviceControllerC>(state.device, ABL::DeviceScreenT::Serial));
    }

    void Control()
    {
        const auto state = GetSelected();
        if (IsReachable(state, MSG::PortNotConfigurable))
            Open(CreatePortSettings(state.device, state.port));
    }

    void Use()
    {
        const auto state = GetSelected();
        if (state.Is(NIT_Tlk) && state.isOn)
            DisableTLKMode(GetConfigSet());
        else if (state.Is(NIT_Tlk))
            EnableTLKMode(GetConfigSet());
        else if (!state.isOn)
            CheckAndSwitchOn(*state.type, GetUsablePort(state.port));
        else if (!state.Is(NIT_Quorix) || MaySwitchOffRemoteCommands())
            ABL::TellIfNotStored(state.type->SwitchOff(GetConfigSet()));
        RefreshAll();
    }

    // In place of one that this instrument does not have
    static unsigned char GetUsablePort(unsigned char port)
    {
        const bool isController = HasProperty(CCF::PROP_REMOTE);
        if (port == PORT_ClipOn && !isController)
            return HasHotshoe() ? PORT_Hotshoe : PORT_Cable;
        if (CommonPortCheckC::GetPortType(port) == CommonPortCheckC::PT_Unknown)
            return isController ? PORT_ClipOn : PORT_Cable;
        return port;
    }

    void CheckAndSwitchOn(const InterfaceTypeT& type, unsigned char port) const
    {
        auto device = DevicesModelC::GetDeviceOnPort(port, GetConfigSet());
        const auto result = CommonPortCheckC::Create({type.record, port, device, GetConfigSet()})->Execute();
        if (result == CommonPortCheckC::PC_Refused)
            return;
        if (result == CommonPortCheckC::PC_WrongDevice)
            device = {};
        ABL::TellIfNotStored(DevicesModelC::PutDeviceOnPort(ChooseDevice(type, port, device), port, GetConfigSet()) &&
                             SwitchOn(type, port));
    }

    // The one that the interface had last, else the port's, else the usual one
    DevicePtrT ChooseDevice(const InterfaceTypeT& type, unsigned char port, const DevicePtrT& present) const
    {
        if (CommonPortCheckC::IsNetPort(port))
            return {};
        if (const auto former = DevicesModelC::FindDevice(type.Load(GetConfigSet())->GetDeviceLastUsed()))
            return former;
        if (present || type.type == NIT_ZephAntenna || (port == PORT_Hotshoe && HasProperty(CCF::PROP_REMOTE)))
            return present;
        return DevicesModelC::FindDevice(port == PORT_Cable && type.type != NIT_Internet ? L"RS232" : L"GSM");
    }

    bool SwitchOn(const InterfaceTypeT& type, unsigned char port) const
    {
        const auto model = type.Load(GetConfigSet());
        model->SetInterface(true);
        model->SetPort(port);
        return model->SaveData();
    }

    ABL::ConnectGsmImplC m_oConnection;
};

// --- Their status

class WmxConfigInterfacesStatusCtrlC : public WMXConfigInterfacesControllerC {
public:
    WmxConfigInterfacesStatusCtrlC()
    {
        GetListDialog().SetCaptionTok(TXT::STATUS);
        GetListDialog().SetHelpTok(TXT::InterfacesStatusHelp);
        m_oDeviceObserver.Attach(DevicesModelC::GetPorts()->getDeviceSubject());
    }

    void OnControllerActivated() override
    {
        WMXConfigInterfacesControllerC::OnControllerActivated();
        if (HasHotshoe() && !HasProperty(CCF::PROP_REMOTE) && !HasFewInterfaces())
            AddInterface(NIT_ZephStation);
        RefreshAll();
    }

protected:
    RowTextsT GetInterfaceInfo(short id) const override
    {
        if (id != NIT_ZephStation)
            return WMXConfigInterfacesControllerC::GetInterfaceInfo(id);
        const auto name = RSC::LoadTxt(0, TXT::ZephStation);
        if (ABL::CommandFactoryContainerC::ExecuteCommand(CMD::IsAntennaConnected) != 1)
            return {name};
        return {name, std::to_wstring(PORT_Hotshoe), L"Ombrel"};
    }

    void UpdateFunctionKeys() override
    {
        const auto state = GetSelected();
        SetKey(F3, TXT::IFACE, state.isOn && (state.Is(NIT_RealTime) || state.Is(NIT_Internet)),
               [this] { ShowInterface(); });
        SetKey(F5, TXT::DEVCE,
               CommonPortCheckC::IsNetPort(state.port) ||
                   (state.isOn && state.device && GetKind(*state.device).hasStatus),
               [this] { ShowDevice(); });
    }

private:
    void ShowInterface()
    {
        const auto state = GetSelected();
        auto screen = ABL::ControllerFactoryContainerC::CreateController(state.Is(NIT_RealTime) ? CTR::RealTimeStatus
                                                                                                : CTR::InternetStatus);
        if (auto* const internet = screen ? screen->GetModelAs<ABL::StatusInternetModelC>() : nullptr)
            internet->SetDevice(state.device);
        Open(std::move(screen));
    }

    void ShowDevice()
    {
        const auto state = GetSelected();
        const auto device =
            CommonPortCheckC::IsNetPort(state.port) ? DevicesModelC::GetNetPortDevice(state.port) : state.device;
        if (!device) { // taken off its port since the key was offered
            ABL::ShowMessage(ABL::MsgDefC(TXT::NoRealTimeDevice, 0));
            Close(EC_KEY_ESC);
        } else if (IsReachable(state, MSG::PortUnreachable)) {
            Open(CreateDeviceStatus(device));
        }
    }

    // An antenna or a radio handle has come or gone.
    OBS::ObserverC m_oDeviceObserver{&WmxConfigInterfacesStatusCtrlC::RefreshAll, this};
};

const ScreenFactoriesC<WmxConfigInterfacesEditCtrlC, CMD::Interfaces, CTR::Interfaces> s_oEdit({TXT::CONFInterfaces,
                                                                                                TXT::Interfaces});
const ABL::ControllerCommandFactoryC<WmxConfigInterfacesStatusCtrlC, CMD::InterfacesStatus, ABL::CT_Controller,
                                     TXT::STATInterfaces, TXT::InterfacesStatus, 0, ABL::DefaultExecuteTesterC>
    s_oStatus;
} // namespace
} // namespace WBL
