#include "Common/StationBase/Config/DeviceKinds.h"

#include "Baselink/Resources.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "NimboCore/Ports/DeviceProxies.h"
#include "Screenkit/Desktop.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using namespace CCF::ITF;
using namespace NCF::ITF;
using CCF::HasProperty;
using ServesT = DeviceKindT::ServesT;
using enum ABL::CommonPortCheckC::DeviceAnswerT;
using enum ABL::DevicesModelC::DMC_DeviceMgntConfig;
using enum ABL::DeviceScreenT;
using enum DeviceKindT::PrepareT;

// --- Uses

const ServesT::UsesT OUTPUT{DMC_SerialOutput};
const ServesT::UsesT DATA{DMC_RealTime, DMC_ExportJob, DMC_SerialOutput};
const ServesT::UsesT DIALLED{DMC_RealTime, DMC_ExportJob, DMC_Internet, DMC_SerialOutput};
const ServesT::UsesT LINK{DMC_ExportJob, DMC_SerialOutput, DMC_Instrument};
const ServesT::UsesT DATA_OR_LINK{DMC_RealTime, DMC_ExportJob, DMC_SerialOutput, DMC_Instrument};
const ServesT::UsesT ANY{DMC_RealTime, DMC_ExportJob, DMC_Internet, DMC_Antenna, DMC_SerialOutput, DMC_Instrument};

// --- Further conditions. On a controller port 0 takes a clip-on device, 1 a cable, 2 is its own radio.

template <unsigned char... Ports>
bool On(unsigned char port, const DeviceProxyC&)
{
    return ((port == Ports) || ...);
}

template <unsigned char... Ports>
bool NotOn(unsigned char port, const DeviceProxyC& device)
{
    return !On<Ports...>(port, device);
}

bool WithTlk(unsigned char, const DeviceProxyC&)
{
    return HasProperty(CCF::PROP_TLK);
}

bool HandleWithTlk(unsigned char port, const DeviceProxyC&)
{
    return port == 2 && HasProperty(CCF::PROP_TLK);
}

// Only the general ones are reached by cable.
bool PhoneFits(unsigned char port, const DeviceProxyC& phone)
{
    return port != 1 || phone.getName() == L"GSM" || phone.getName() == L"Modem";
}

bool PhoneFitsController(unsigned char port, const DeviceProxyC& device)
{
    if (device.getName() == L"GSM")
        return port != 2;
    const auto* const phone = dynamic_cast<const PhoneProxyC*>(&device);
    return port == 0 || (port > 2 && phone && phone->hasBluetooth());
}

bool OtherPhoneFits(unsigned char port, const DeviceProxyC& phone, const wchar_t* general)
{
    return phone.getName() != L"Orrin DM2" && (port != 1 || phone.getName() == general);
}

// --- The kinds: {on an instrument, on a controller, settings, status}

// clang-format off
const ServesT UNCHECKED{DA_Cable, ANY}, NEVER{};
const ServesT RADIO{DA_Radio, DATA}, RADIO_NO_CABLE{DA_Radio, DATA, NotOn<1>}, CLIP_ON{DA_Radio, DATA_OR_LINK, On<0>};
const ServesT TLK_RADIO{DA_Radio, OUTPUT, WithTlk}, LINK_BY_CABLE{DA_Radio, LINK, On<1>};

const DeviceKindT
    OTHER{UNCHECKED, UNCHECKED},
    NOT_FOR_PORTS{NEVER, NEVER},
    CABLE{{DA_Cable, DATA}, {DA_Cable, DATA_OR_LINK, NotOn<0, 2>}, Serial, Serial},
    OWN_CABLE{{DA_Cable, OUTPUT}, {DA_Cable, LINK, NotOn<0, 2>}, Serial, Serial},
    BLUVANE{UNCHECKED, UNCHECKED, Serial},
    ANTENNA{UNCHECKED, {DA_Cable, {DMC_Antenna}, On<3, 4, 5, 6>}},

    OTHER_RADIO{UNCHECKED, UNCHECKED, Radio, Radio},
    CLIP_ON_RADIO{RADIO, CLIP_ON, Radio, Radio},
    SORREN{RADIO_NO_CABLE, CLIP_ON, Radio, Radio},
    TALVOR{RADIO, {DA_Radio, DATA_OR_LINK, On<0, 1>}, Radio, Radio},
    ARVALE_RXO{UNCHECKED, CLIP_ON, Radio, Radio},
    FENIX_3X{RADIO, RADIO, Radio, Radio},
    INTERNAL_MODEM{UNCHECKED, {DA_Radio, LINK, On<2>}, Radio, Radio},
    KIVRA{{DA_Radio, OUTPUT, On<2>}, CLIP_ON, Radio, Radio},

    GSM{{DA_Phone, DIALLED, PhoneFits}, {DA_Phone, DIALLED, PhoneFitsController}, Phone, Phone},
    TDMA{{DA_Phone, DIALLED, [](unsigned char port, const DeviceProxyC& o) { return OtherPhoneFits(port, o, L"TDMA"); }},
         {DA_Phone, DIALLED, On<0, 1>}, Phone, Phone},
    CDMA{{DA_Phone, DIALLED, [](unsigned char port, const DeviceProxyC& o) { return OtherPhoneFits(port, o, L"CDMA"); }},
         {DA_Phone, DIALLED,
          [](unsigned char port, const DeviceProxyC& o) { return o.getName() == L"CDMA" ? port != 2 : port == 0; }},
         Phone, Phone},
    GATEWAY{{DA_Cable, {DMC_RealTime}, NotOn<1>}, {DA_Cable, DIALLED, On<0>}, Gateway, Gateway},
    NET_PORT{NEVER, NEVER, NetPort, NetPort},

    RADIO_MODEM{TLK_RADIO, LINK_BY_CABLE, Radio, Radio, PR_CommandMode},
    SELVIN{{DA_Radio, OUTPUT, [](unsigned char port, const DeviceProxyC& o) {
               return WithTlk(port, o) && !HasProperty(CCF::PROP_NO_APPLICATIONS); }},
           {DA_Radio, LINK, [](unsigned char port, const DeviceProxyC&) {
               return port == 1 && !HasProperty(CCF::PROP_NO_APPLICATIONS); }},
           Wireless, Serial, PR_CommandMode, false, false},
    TORVAD{TLK_RADIO, NEVER, Wireless, Serial, PR_Nothing, false, false},
    RADIO_HANDLE{{DA_Radio, OUTPUT, HandleWithTlk}, NEVER, Radio, Radio, PR_Transceiver},
    WAVEGRIP_9{{DA_Radio, OUTPUT, On<2>}, NEVER, Radio, Radio, PR_Transceiver},
    WIRELESS_HANDLE{{DA_Radio, OUTPUT, [](unsigned char port, const DeviceProxyC&) {
                        return port == 2 && (HasProperty(CCF::PROP_TLK) || HasProperty(CCF::PROP_NO_SEARCH_UNIT) ||
                                             HasProperty(CCF::PROP_NO_ANTENNA)); }},
                    NEVER, Wireless, Serial, PR_Nothing, false, false};
// clang-format on

// A visit that is not named here ends in a more general one.
struct KindVisitorC : NimboDeviceProxyVisitorC {
    void visitRS232(RS232ProxyC*) override { kind = &CABLE; }
    void visitBluvane(RS232ProxyC*) override { kind = &BLUVANE; }
    void visitRx6271(DeviceProxyC*) override { kind = &NOT_FOR_PORTS; }
    void visitOmbrel(DeviceProxyC*) override { kind = &ANTENNA; }
    void visitRadio(RadioProxyC*) override { kind = &OTHER_RADIO; }
    void visitTolcrestRadio(RadioProxyC*) override { kind = &CLIP_ON_RADIO; }
    void visitTolcrestRFMRadio(RadioProxyC*) override { kind = &CLIP_ON_RADIO; }
    void visitArvaleRadio(RadioProxyC*) override { kind = &CLIP_ON_RADIO; }
    void visitFenix3RRadio(RadioProxyC*) override { kind = &CLIP_ON_RADIO; }
    void visitSorren3ARadio(RadioProxyC*) override { kind = &SORREN; }
    void visitSorren2AxRadio(RadioProxyC*) override { kind = &SORREN; }
    void visitSorren2AxeRadio(RadioProxyC*) override { kind = &SORREN; }
    void visitTalvor5Radio(RadioProxyC*) override { kind = &TALVOR; }
    void visitArvaleRxoRadio(RadioProxyC*) override { kind = &ARVALE_RXO; }
    void visitFenix3XRadio(RadioProxyC*) override { kind = &FENIX_3X; }
    void visitInternalModem(ModemProxyC*) override { kind = &INTERNAL_MODEM; }
    void visitKivra23(ModemProxyC*) override { kind = &KIVRA; }
    void visitPhone(PhoneProxyC*) override { kind = &GSM; }
    void visitPhoneUS(PhoneProxyC*) override { kind = &TDMA; }
    void visitPhoneCdma(PhoneProxyC*) override { kind = &CDMA; }
    void visitZephRelay(DeviceProxyC*) override { kind = &GATEWAY; }
    void visitNetPortDevice(DeviceProxyC*) override { kind = &NET_PORT; }
    void visitQzf(QzfProxyC*) override { kind = &OWN_CABLE; }
    void visitQuorix(QuorixProxyC*) override { kind = &OWN_CABLE; }
    void visitDravel(DravelProxyC*) override { kind = &RADIO_MODEM; }
    void visitMarnel(MarnelProxyC*) override { kind = &RADIO_MODEM; }
    void visitSelvin(SelvinProxyC*) override { kind = &SELVIN; }
    void visitTorvad(TorvadProxyC*) override { kind = &TORVAD; }
    void visitWavegrip6271(Wavegrip6271ProxyC*) override { kind = &RADIO_HANDLE; }
    void visitWavegrip15(Wavegrip15ProxyC*) override { kind = &RADIO_HANDLE; }
    void visitWavegrip9(Wavegrip9ProxyC*) override { kind = &WAVEGRIP_9; }
    void visitWavegrip16(Wavegrip16ProxyC*) override { kind = &WIRELESS_HANDLE; }

    const DeviceKindT* kind = &OTHER;
};

// --- Their screens

bool ShallRetry(MSG::MessageT trouble, const DeviceProxyC& device)
{
    return ABL::ShowMessage(trouble, device.getName(), device.getName()) == ABL::AnswerT::MBR_Retry;
}

bool SwitchToCommandMode(RS232ProxyC& radio)
{
    do {
        if (radio.startSwitchToCommandMode() != RC_OK)
            continue;
        ABL::ShowMessage(MSG::SwitchToCommandMode, radio.getName());
        if (radio.endSwitchToCommandMode() == RC_OK)
            return true;
    } while (ShallRetry(MSG::DeviceSilent, radio));
    return false;
}

bool AwaitTransceiver(RadioProxyC& radio)
{
    for (unsigned char mode = 0; radio.getTransceiverMode(mode) != RC_OK;) {
        if (!ShallRetry(MSG::DeviceNotReady, radio))
            return false;
    }
    return true;
}

// However it closes, the radio carries data again.
class CommandModeControllerC : public ABL::ConfigDeviceControllerC {
public:
    using ConfigDeviceControllerC::ConfigDeviceControllerC;

    void OnControllerClosed(long code) override
    {
        auto& radio = dynamic_cast<RS232ProxyC&>(*GetModelAs<ABL::DeviceModelC>()->GetDevice());
        UTL_VERIFY(radio.switchToDataMode() == RC_OK);
        ConfigDeviceControllerC::OnControllerClosed(code);
    }
};

// Phones of other classes take no settings from here.
bool TakesSettings(const DeviceKindT& kind, const DeviceProxyC& device)
{
    constexpr unsigned short PHONE_CLASSES[] = {12, 38, 41};
    return kind.settings && (&kind != &GSM || std::ranges::count(PHONE_CLASSES, device.getDeviceProxyClass()) > 0);
}

std::nullptr_t TellNotSupported(const DeviceProxyC& device)
{
    GUI::DesktopC::MessageShow(UTL::Format(RSC::LoadTxt(0, TXT::DeviceNotSupported), device.getName()),
                               GUI::MessageDialogC::MT_Note, true);
    return nullptr;
}
} // namespace

ServesT::AnswerT ServesT::Check(ABL::DevicesModelC::DMC_DeviceMgntConfig use, unsigned char port,
                                const DeviceProxyC& device) const
{
    return std::ranges::count(uses, use) > 0 && (!holds || holds(port, device)) ? answer : DA_CannotServe;
}

const DeviceKindT& GetKind(DeviceProxyC& device)
{
    KindVisitorC visitor;
    device.accept(&visitor);
    return *visitor.kind;
}

std::unique_ptr<GUI::ControllerC> CreateDeviceSettings(const DevicePtrT& device)
{
    const auto& kind = GetKind(*device);
    if (!TakesSettings(kind, *device))
        return TellNotSupported(*device);
    if (kind.prepare == PR_CommandMode) {
        return SwitchToCommandMode(dynamic_cast<RS232ProxyC&>(*device))
                   ? std::make_unique<CommandModeControllerC>(device, *kind.settings)
                   : nullptr;
    }
    if (kind.prepare == PR_Transceiver && !AwaitTransceiver(dynamic_cast<RadioProxyC&>(*device)))
        return nullptr;
    return std::make_unique<ABL::ConfigDeviceControllerC>(device, *kind.settings);
}

std::unique_ptr<GUI::ControllerC> CreateDeviceStatus(const DevicePtrT& device)
{
    const auto& kind = GetKind(*device);
    if (!kind.status)
        return TellNotSupported(*device);
    return std::make_unique<ABL::StatusDeviceCtrlC>(device, *kind.status);
}

std::unique_ptr<GUI::ControllerC> CreatePortSettings(const DevicePtrT& device, unsigned char port)
{
    if (const auto configured = device ? device : ABL::DevicesModelC::GetNetPortDevice(port))
        return CreateDeviceSettings(configured);
    ABL::ShowMessage(ABL::MsgDefC(TXT::NoDeviceConfigured, 0));
    return nullptr;
}
} // namespace WBL
