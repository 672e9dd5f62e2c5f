#include "Appframe/Settings/StatusScreens.h"

#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Settings/AppConfig.h"
#include "Appframe/Settings/CommonPortCheck.h"
#include "Baselink/Loader.h"
#include "Baselink/Resources.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

namespace ABL {
namespace {
constexpr auto Display = GUI::BaseCtrlC::CS_FocusUnable;

GUI::ComboLineCtrlC* AddDisplayLine(GUI::StandardDialogC& dialog, long id, const GUI::TextT& label,
                                    const StringC& text = {})
{
    auto* const line = GUI::AddLine(dialog, {.id = id, .label = label, .state = Display});
    line->SetString(text);
    return line;
}

StringC VersionText(unsigned long application)
{
    SDI::VersionInfoC version;
    return AppConfigModelC::ReadAppVersion(application, version)
               ? UTL::Format(L"%d.%02d", version.getVersionNumber(), version.getRelease())
               : StringC(L"-----");
}
} // namespace

void GnssStatusControllerC::OnControllerActivated()
{
    if (!GPM::MeasurementGpsC::CheckMeasEngine())
        return void(Close(EC_KEY_ESC));
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    ControllerC::OnControllerActivated();
}

StatusInternetModelC::DataTypeT StatusInternetModelC::GetDataType() const
{
    const auto* const phone = dynamic_cast<const CCF::ITF::PhoneProxyC*>(m_oDevice.Get());
    return !phone ? DT_Other : phone->isGprsMode() ? DT_PacketData : DT_Phone;
}

StatusInternetControllerC::StatusInternetControllerC()
{
    SetModel(new StatusInternetModelC);
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
}

void StatusInternetControllerC::OnInitController()
{
    constexpr unsigned short TYPES[] = {TXT::SerialPort, TXT::Phone, TXT::PacketData};
    const auto& model = *GetModelAs<StatusInternetModelC>();
    const auto& device = model.GetDevice();
    auto& dialog = *AddDialog(0, std::make_unique<GUI::StandardDialogC>(), true);
    dialog.SetCaptionTok(TXT::STATUS);
    dialog.SetTitleTok(TXT::Internet);
    AddDisplayLine(dialog, 1, TXT::State,
                   RSC::LoadTxt(0, device && device->isConnected() ? TXT::Connected : TXT::NotConnected));
    AddDisplayLine(dialog, 2, TXT::Device, DevicesModelC::GetDeviceTypeAsString(device.Get()));
    AddDisplayLine(dialog, 3, TXT::Type, RSC::LoadTxt(0, TYPES[model.GetDataType()]));
}

StatusLoggingTabbedDlgC::StatusLoggingTabbedDlgC(StatusLoggingControllerC*)
{
    SetTitleTok(TXT::LoggingStatus);
}

void StatusLoggingTabbedDlgC::AddReferencePage()
{
    auto page = std::make_unique<GUI::StandardDialogC>();
    const auto reference = GPM::GetReferenceStation();
    AddDisplayLine(*page, 1, TXT::StationID, reference.empty() ? L"-----" : reference);
    AddPage(std::move(page), TXT::REF);
}

StatusLoggingGeneralDlgC::StatusLoggingGeneralDlgC(StatusLoggingControllerC*)
    : m_poCLFile(GUI::MakeLine({.id = 1, .label = TXT::FileName, .state = Display}))
{}

StatusLoggingGeneralDlgC::~StatusLoggingGeneralDlgC() = default;

InstrumentInfoDialogC::InstrumentInfoDialogC()
    : m_poCLInstrType(AddDisplayLine(*this, 1, TXT::Type)),
      m_poCLSerialNo(AddDisplayLine(*this, 2, TXT::SerialNo)),
      m_poCLEquipmentNo(AddDisplayLine(*this, 3, TXT::EquipmentNo))
{}

VersionDialogC::VersionDialogC()
    : m_poCLFirmwareVersion(AddDisplayLine(*this, 1, TXT::Firmware)),
      m_poCLFixedNumber(AddDisplayLine(*this, 2, TXT::Number)),
      m_poCLBuild(AddDisplayLine(*this, 3, TXT::Build))
{}

ApplVersionDialogC::ApplVersionDialogC()
{
    long id = 1;
    for (const auto& application : LOD::APP::AppLoadManagerC::getInstance()->getLoadedApps()) {
        auto* const line =
            AddDisplayLine(*this, id, RSC::LoadTxt(application.getId(), 1), VersionText(application.getId()));
        if (id == 1)
            m_poCLFirst = line;
        ++id;
    }
}
} // namespace ABL
