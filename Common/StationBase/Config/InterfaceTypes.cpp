#include "Common/StationBase/Config/InterfaceTypes.h"

#include "Appframe/Settings/CommonPortCheck.h"
#include "Baselink/Configurator.h"
#include "Baselink/System.h"
#include "Common/StationBase/Config/ConfigOutput.h"
#include "Common/StationBase/Config/ConfigScreen.h"

namespace WBL {
namespace {
template <class ModelT>
UTL::RefPtrC<ABL::InterfaceModelC> New()
{
    return UTL::MakeRef<ModelT>();
}

template <CCF::PropertyT Property>
bool With()
{
    return CCF::HasProperty(Property);
}

template <CCF::PropertyT Property>
bool AccessoryWith()
{
    return CCF::HasProperty(Property) && !HasFewInterfaces();
}

bool SwitchOffNetPorts(const CCF::ConfigSetPtrT& set)
{
    bool isDone = true;
    for (const auto& port : ABL::DevicesModelC::GetPortList()) {
        if (ABL::CommonPortCheckC::GetPortType(port.ucPort) != ABL::CommonPortCheckC::PT_Network)
            continue;
        for (const auto* const user : GetPortUsers(port.ucPort, set)) {
            if (user->type <= NIT_RealTime || user->type == NIT_PositionOutput)
                isDone = user->SwitchOff(set) && isDone;
        }
    }
    return isDone;
}

// Switched off, it takes all with it that are on a network port
class InternetModelC : public ABL::SerialNetConfModelC {
public:
    bool StoreConfigData() override
    {
        const bool goesOff = GetItem().m_bInUse && !GetInterface();
        return (!goesOff || SwitchOffNetPorts(GetConfigSetProxy())) && InterfaceRecordModelC::StoreConfigData();
    }
};

constexpr InterfaceTypeT TYPES[] = {
    {NIT_QzfOutput, NCF::QZFOutputConfigC::ID, CTR::QzfInterface, TXT::InterfaceQzf, TXT::InterfaceQzf,
     With<CCF::PROP_QZF_OUTPUT>, New<ConfigQZFOutputModelC>},
    {NIT_Quorix, NCF::QuorixConfigC::ID, CTR::QuorixInterface, TXT::InterfaceQuorix, TXT::InterfaceQuorix,
     With<CCF::PROP_QUORIX>, New<ConfigQuorixOutputModelC>},
    {NIT_Tlk, NCF::TlkConfigC::ID, CTR::TlkInterface, TXT::InterfaceTlk, TXT::InterfaceTlk,
     AccessoryWith<CCF::PROP_TLK>, New<ConfigTLKOutputModelC>},
    {NIT_ExportJob, CCF::ExportJobConfigC::ID, CTR::ExportJobInterface, TXT::ExportJob, TXT::ExportJob,
     With<CCF::PROP_EXPORT_JOB>, New<ABL::ConfigExportToJobModelC>},
    {NIT_RealTime, CCF::RtmeInConfigC::ID, CTR::RealTimeMode, TXT::GPSRTK, TXT::RealTime,
     AccessoryWith<CCF::PROP_GPS_RTK>, New<ABL::ConfigRealTimeModeModelC>},
    {NIT_ZephAntenna, CCF::ZephAntennaConfigC::ID, CTR::AntennaInterface, TXT::InterfaceAntenna, TXT::InterfaceAntenna,
     AccessoryWith<CCF::PROP_REMOTE>, New<ABL::ConfigZephAntennaModelC>},
    {NIT_Internet, CCF::SerialNetConfigC::ID, CTR::InternetInterface, TXT::Internet, TXT::Internet,
     With<CCF::PROP_INTERNET>, New<InternetModelC>},
    {NIT_Instrument, NCF::RemoteInstrumentConfigC::ID, CTR::RemoteInstrument, TXT::InterfaceInstrument,
     TXT::InterfaceInstrument, With<CCF::PROP_REMOTE>, New<ConfigRemoteInstrumentModelC>},
    {NIT_PositionOutput, CCF::PositionOutputConfigC::ID, CTR::SendGga, TXT::SendGGANMEA, TXT::SendGGANMEA,
     [] { return false; }, New<ABL::PositionOutputModelC>}};
} // namespace

UTL::RefPtrC<ABL::InterfaceModelC> InterfaceTypeT::Load(const CCF::ConfigSetPtrT& set) const
{
    auto model = createModel();
    model->SetConfigSetProxy(set);
    model->LoadData();
    return model;
}

bool InterfaceTypeT::SwitchOff(const CCF::ConfigSetPtrT& set) const
{
    if (type == NIT_Instrument)
        return false;
    const auto model = Load(set);
    model->SetInterface(false);
    return model->SaveData();
}

std::span<const InterfaceTypeT> GetInterfaceTypes()
{
    return TYPES;
}

const InterfaceTypeT* FindInterfaceType(short type)
{
    const auto* const found = std::ranges::find(TYPES, type, &InterfaceTypeT::type);
    return found == std::end(TYPES) ? nullptr : found;
}

std::vector<const InterfaceTypeT*> GetPortUsers(unsigned char port, const CCF::ConfigSetPtrT& set)
{
    const auto bits = CCF::CommonConfiguratorC::c_poInstance->IsPortUsed(port, set);
    std::vector<const InterfaceTypeT*> users;
    for (const auto& type : TYPES) {
        if (bits & CCF::ITF::GetPortUseBit(type.record))
            users.push_back(&type);
    }
    return users;
}

bool HasFewInterfaces()
{
    return CCF::HasProperty(CCF::PROP_NO_ACCESSORIES) || CCF::HasProperty(CCF::PROP_ROAD_EDITION);
}

bool MaySwitchOffRemoteCommands()
{
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    if (!system || system->getCommonStatusController()->getRemoteControllerApp() == 0)
        return true;
    ABL::ShowMessage(MSG::RemoteApplicationConnected);
    return false;
}

// Whoever stands at the pole loses the instrument.
bool MaySwitchOffRemoteControl()
{
    return ABL::ShowMessage(MSG::AskEndRemoteMode) == ABL::AnswerT::MBR_Yes;
}
} // namespace WBL
