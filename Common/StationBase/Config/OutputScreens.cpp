// The screens of data output, remote commands, remote-control unit, remote instrument and internet.
#include "Appframe/Settings/Interfaces.h"
#include "Baselink/Loan.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/Config/ConfigOutput.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "Common/StationBase/Config/DeviceKinds.h"
#include "Common/StationBase/Config/InterfaceTypes.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
struct OutputT {
    NIT_InterfaceType type;
    unsigned short title, help;

    // None: it is chosen
    unsigned short protocol;

    bool (*maySwitchOff)();
};
constexpr OutputT QZF{NIT_QzfOutput, TXT::QzfTitle, TXT::QzfHelp, ABL::NO_TOKEN, [] { return true; }};
constexpr OutputT QUORIX{NIT_Quorix, TXT::QuorixTitle, TXT::QuorixHelp, TXT::RS232QuorIX, MaySwitchOffRemoteCommands};
constexpr OutputT TLK{NIT_Tlk, TXT::TlkTitle, TXT::TlkHelp, TXT::ProtocolTlk, MaySwitchOffRemoteControl};
constexpr OutputT INSTRUMENT{NIT_Instrument, TXT::InstrumentInterface, TXT::NoHelpAvailable, TXT::RS232QuorIX, nullptr};

class ConfigRS232OutputControllerC : public ABL::InterfaceControllerC {
public:
    explicit ConfigRS232OutputControllerC(const OutputT& output)
        : InterfaceControllerC(
              FindInterfaceType(output.type)->createModel().Get(),
              {FindInterfaceType(output.type)->record, output.title, output.help, output.maySwitchOff != nullptr}),
          m_oOutput(output)
    {
        if (auto* const records = GetModelAs<ConfigQZFOutputModelC>())
            AddRecordLines(*records);
        else
            GetPage()
                .Add({.label = TXT::OutputProtocol, .state = SettingsPageC::L::CS_FocusUnable}, WhileOn())
                ->SetString(RSC::LoadTxt(0, output.protocol));
        if (output.type == NIT_Instrument || CCF::HasProperty(CCF::PROP_REMOTE))
            SetFunctionKey(F4, TXT::KeyDeviceControl, [this] { ConfigureDevice(); });
    }

protected:
    static constexpr long CTL_Device = 0;

    bool MaySwitchOff() override { return m_oOutput.maySwitchOff(); }

    // False: no screen has opened
    virtual bool ConfigureDevice()
    {
        DestroyController(CTL_Device);
        return AddController(CTL_Device,
                             CreatePortSettings(GetPortLines().GetDevice(), GetInterfaceModel().GetPort())) &&
               SetActiveController(CTL_Device);
    }

private:
    void AddRecordLines(ConfigQZFOutputModelC& model)
    {
        using M = ConfigQZFOutputModelC;
        GetPage().AddChoice(TXT::OutputProtocol, Field(model, &M::GetProtokol, &M::SetProtokol),
                            {{TXT::None, false}, {TXT::RS232QZF, true}}, WhileOn());
        GetPage().AddChoice(TXT::QZFFormat, Field(model, &M::GetQZFFormat, &M::SetQZFFormat),
                            {{TXT::QZF8PolarCart, 0},
                             {TXT::QZF16Polar, 1},
                             {TXT::QZF16Cartesian, 2},
                             {TXT::PtNEHtDate, 3},
                             {TXT::PtENHtDate, 4},
                             {TXT::PseudoNMEAGGA, 5},
                             {TXT::QZF8Polar, 6},
                             {TXT::QZF16Polar2, 7}},
                            WhileOn());
    }

    const OutputT& m_oOutput;
};

template <const OutputT& Output>
struct OutputControllerC : ConfigRS232OutputControllerC {
    OutputControllerC() : ConfigRS232OutputControllerC(Output) {}
};

// The controller's own radio takes settings only while the link runs over it: the link is put there for so long.
class ConfigRemoteInstrumentControllerC : public OutputControllerC<INSTRUMENT> {
public:
    // The instrument is always wanted.
    bool LoadConfigData() override
    {
        const bool isRead = OutputControllerC::LoadConfigData();
        GetInterfaceModel().SetInterface(true);
        return isRead;
    }

    void OnActiveControllerClosed(long, long) override { m_oLoan.GiveBack(); }

    void OnControllerClosed(long code) override
    {
        m_oLoan.GiveBack();
        OutputControllerC::OnControllerClosed(code);
    }

protected:
    bool ConfigureDevice() override
    {
        constexpr unsigned short INTERNAL_RADIO = 2004;
        const auto device = GetPortLines().GetDevice();
        if (device && device->getDeviceType() == INTERNAL_RADIO && GetInterfaceModel().IsActiveSet()) {
            m_oLoan.Borrow<NCF::RemoteInstrumentConfigC>();
            UTL_VERIFY(GetInterfaceModel().SaveData());
        }
        const bool isOpen = OutputControllerC::ConfigureDevice();
        if (!isOpen)
            m_oLoan.GiveBack();
        return isOpen;
    }

private:
    CCF::LoanC m_oLoan;
};

struct InternetControllerC : ABL::InterfaceControllerC {
    InternetControllerC()
        : InterfaceControllerC(FindInterfaceType(NIT_Internet)->createModel().Get(),
                               {CCF::SerialNetConfigC::ID, TXT::Internet})
    {}
};

template <class ControllerT, unsigned long Id>
using UnlistedCommandT = ABL::ControllerCommandFactoryC<ControllerT, Id, ABL::CT_Controller, ABL::NO_TOKEN,
                                                        ABL::NO_TOKEN, 0, ABL::DefaultExecuteTesterC>;

ABL::ControllerFactoryC<OutputControllerC<QZF>, CTR::QzfInterface> s_oQzf;
ABL::ControllerFactoryC<OutputControllerC<QUORIX>, CTR::QuorixInterface> s_oQuorix;
ABL::ControllerFactoryC<OutputControllerC<TLK>, CTR::TlkInterface> s_oTlk;
ABL::ControllerFactoryC<ConfigRemoteInstrumentControllerC, CTR::RemoteInstrument> s_oInstrument;
ABL::ControllerFactoryC<InternetControllerC, CTR::InternetInterface> s_oInternet;
UnlistedCommandT<OutputControllerC<QZF>, CMD::QzfInterface> s_oOutputCommand;
UnlistedCommandT<ConfigRemoteInstrumentControllerC, CMD::RemoteInstrument> s_oInstrumentCommand;
} // namespace
} // namespace WBL
