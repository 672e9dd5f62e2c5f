#pragma once

#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Settings/DeviceScreens.h"

#include <optional>

// What the screens and the port check know of each kind of device.
namespace WBL {
struct DeviceKindT {
    // Where the kind can serve: for one of the uses, and when the further condition holds
    struct ServesT {
        using AnswerT = ABL::CommonPortCheckC::DeviceAnswerT;
        using UsesT = std::vector<ABL::DevicesModelC::DMC_DeviceMgntConfig>;

        AnswerT answer = ABL::CommonPortCheckC::DA_CannotServe;
        UsesT uses{};
        bool (*holds)(unsigned char port, const CCF::ITF::DeviceProxyC&) = nullptr;

        AnswerT Check(ABL::DevicesModelC::DMC_DeviceMgntConfig, unsigned char port,
                      const CCF::ITF::DeviceProxyC&) const;
    };

    // What a radio needs before it takes settings
    enum PrepareT { PR_Nothing, PR_CommandMode, PR_Transceiver };

    ServesT onInstrument{}, onController{};

    // None: "not supported"
    std::optional<ABL::DeviceScreenT> settings{}, status{};
    PrepareT prepare = PR_Nothing;

    // The list of the interfaces offers CTRL, its status screen DEVCE
    bool isConfigurable = settings.has_value();
    bool hasStatus = status.has_value();
};

const DeviceKindT& GetKind(CCF::ITF::DeviceProxyC&);

// The screen of the device, after a radio has been prepared; a radio is back in data mode when that closes. Null: it
// has none, which the message line says, or the user has given up.
std::unique_ptr<GUI::ControllerC> CreateDeviceSettings(const CCF::ITF::DevicePtrT&);
std::unique_ptr<GUI::ControllerC> CreateDeviceStatus(const CCF::ITF::DevicePtrT&);

// CTRL: for the device, or without one for a network port. Null also when there is neither, which the user is told
std::unique_ptr<GUI::ControllerC> CreatePortSettings(const CCF::ITF::DevicePtrT&, unsigned char port);
} // namespace WBL
