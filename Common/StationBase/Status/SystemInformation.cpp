#include "Appframe/Settings/StatusScreens.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Baselink/Configurator.h"
#include "Baselink/Hardware.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"
#include "Common/StationBase/Status/ServiceCodes.h"
#include "Common/StationBase/Status/VersionText.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using CCF::HasProperty;

enum VersionEntryT {
    VE_Firmware = 0,
    VE_Build = 1,
    VE_Boot = 2,
    VE_MeasEngine = 3,
    VE_MeasEngineBoot = 4,
    VE_Navigation = 5,
    VE_EfInterface = 6,
    VE_Api = 7,
    VE_Qtk = 8,
    VE_Edm = 9,
    VE_Telescope = 10,
    VE_Zenscan = 11,
    VE_Keyboard = 12,
    VE_SensorBoard = 13
};

constexpr const wchar_t* FIXED_NUMBER = L"2774";

void Add(GUI::StandardDialogC& page, long id, int label, const StringC& text)
{
    AddLine(page, {.id = id, .label = label, .state = GUI::BaseCtrlC::CS_FocusUnable})->SetString(text);
}

void Add(GUI::StandardDialogC& page, long id, int label, bool has)
{
    Add(page, id, label, RSC::LoadTxt(0, has ? TXT::Yes : TXT::No));
}

// The kinds of satellites that the antenna may use
void AddGnssOptions(GUI::StandardDialogC& page, long firstId)
{
    const bool isExtended = HasProperty(1070) && HasProperty(1073);
    Add(page, firstId, TXT::GPSL2C, HasProperty(1068));
    Add(page, firstId + 1, TXT::GPSL5, isExtended);
    Add(page, firstId + 2, TXT::GLONASS, HasProperty(1069));
    Add(page, firstId + 3, TXT::GALILEO, isExtended);
    Add(page, firstId + 4, TXT::COMPASS, isExtended);
}

NSC::InstrumentInfoStatusC GetInstrumentInfo()
{
    NSC::InstrumentInfoStatusC info;
    if (const auto* const status = NMN::NimboSystemAccessorC::getNimboStatusController())
        UTL_VERIFY(status->getInstrumentInfo(info) == RC_OK);
    return info;
}

StringC ShortVersion(const SDI::VersionInfoC& version)
{
    return UTL::Format(L"V %d.%02d", version.getVersionNumber(), version.getRelease());
}

// "012", or "012.3" for a special version
StringC BuildText(const NCF::NimboVersionC& versions, const wchar_t* format)
{
    const auto special = versions.m_aoEntries[VE_Firmware].getSpecialInfo();
    const auto build = UTL::Format(format, versions.m_aoEntries[VE_Build].getBuildNumber());
    return special == 0 ? build : build + L'.' + std::to_wstring(special);
}

NCF::NimboVersionC GetVersions()
{
    NCF::NimboVersionC versions;
    if (auto* const configurator = NMN::NimboSystemAccessorC::getNimboConfigurator())
        configurator->getVersion(versions);
    return versions;
}
} // namespace

class WblInstrumentInfoDialogC : public ABL::InstrumentInfoDialogC {
public:
    WblInstrumentInfoDialogC()
    {
        SetHelpTok(TXT::InstrumentInfoHelp);
        const auto info = GetInstrumentInfo();
        m_poCLInstrType->SetString(UTL::FromUtf8(info.getInstrumentType()));
        m_poCLSerialNo->SetString(UTL::FromUtf8(info.getInstrumentSerialNum()));
        m_poCLEquipmentNo->SetString(UTL::FromUtf8(info.getEquipmentNumber()));
        constexpr unsigned short Ranges[] = {TXT::None, TXT::ShortRange, TXT::MediumRange, TXT::LongRange,
                                             TXT::ExtendedRange};
        const auto range = info.getReflectorlessClass();
        Add(*this, 6, TXT::Reflectless, RSC::LoadTxt(0, Ranges[range < std::size(Ranges) ? range : 0]));
        Add(*this, 7, TXT::QtkLabel, WPI::Sensor()->IsDeviceAvailable(NSC::DEV_TARGET_RECOGNITION));
        if (!HasProperty(CCF::PROP_NO_SEARCH_UNIT))
            Add(*this, 8, TXT::Zenscan, WPI::Sensor()->IsDeviceAvailable(NSC::DEV_FAST_SEARCH));
        if (HasProperty(CCF::PROP_NO_GNSS))
            return;
        if (!HasProperty(CCF::PROP_NO_ACCESSORIES))
            Add(*this, 9, TXT::GQR58, WPI::Sensor()->IsDeviceAvailable(NSC::DEV_LASER_GUIDE));
        Add(*this, 10, TXT::ExtdQuorix, HasProperty(CCF::PROP_EXTENDED_QUORIX));
        if (HasProperty(1030) && !HasProperty(CCF::PROP_NO_ACCESSORIES))
            AddGnssOptions(*this, 11);
    }
};

// The field controller of a remote instrument
class CalyraInstrumentInfoDialogC : public ABL::InstrumentInfoDialogC {
public:
    CalyraInstrumentInfoDialogC()
    {
        SetHelpTok(TXT::InstrumentInfoHelp);
        ShowNumbers();
        auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
        const auto* const features = configurator ? configurator->getSensorTypeProperties() : nullptr;
        if (features && features->hasPps())
            Add(*this, 8, TXT::PPS, HasProperty(CCF::PROP_PPS));
        if (features && features->hasEventInput())
            Add(*this, 9, TXT::EventInput, HasProperty(CCF::PROP_EVENT_INPUT));
        if (features && features->hasEthernet())
            Add(*this, 10, TXT::Ethernet, HasProperty(CCF::PROP_ETHERNET));
        if (features && features->hasExtendedZod())
            Add(*this, 11, TXT::ExtdZOD, HasProperty(CCF::PROP_EXTENDED_ZOD));
        if (!HasProperty(CCF::PROP_NO_GNSS))
            AddGnssOptions(*this, 12);
    }

private:
    void ShowNumbers()
    {
        auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController();
        if (!hardware)
            return;
        const auto& memory = hardware->getNvRamController();
        char type[21]{};
        char equipment[21]{};
        unsigned long serial = 0;
        UTL_VERIFY(memory.getSensorType(type) == CPI::RC_OK);
        memory.getSerialNo(serial);
        memory.getEquipmentNo(equipment);
        m_poCLInstrType->SetString(UTL::FromUtf8(type));
        m_poCLSerialNo->SetString(std::to_wstring(serial));
        m_poCLEquipmentNo->SetString(UTL::FromUtf8(equipment));
    }
};

class WblVersionDialogC : public ABL::VersionDialogC {
public:
    WblVersionDialogC()
    {
        SetHelpTok(TXT::FirmwareVersionsHelp);
        const auto versions = GetVersions();
        const auto* const entries = versions.m_aoEntries;
        m_poCLFirmwareVersion->SetString(ShortVersion(entries[VE_Firmware]));
        m_poCLFixedNumber->SetString(FIXED_NUMBER);
        m_poCLBuild->SetString(BuildText(versions, L"%03d"));
        if (HasProperty(CCF::PROP_SENSOR_BOARD))
            Add(*this, 5, TXT::BuildSensorb, UTL::Format(L"%03d", entries[VE_SensorBoard].getBuildNumber()));
        AddSensors(entries);
        InsertEmptyLineHalf();
        Add(*this, 10, TXT::Boot, ShortVersion(entries[VE_Boot]));
        Add(*this, 11, TXT::API, ShortVersion(entries[VE_Api]));
        if (!HasProperty(CCF::PROP_ANGLES_ONLY))
            Add(*this, 12, TXT::EFInterface, ShortVersion(entries[VE_EfInterface]));
        Add(*this, 13, TXT::KeyboardDisplay, ShortVersion(entries[VE_Keyboard]));
    }

private:
    // One telescope has all its sensors in one.
    void AddSensors(const SDI::VersionInfoC* entries)
    {
        auto* const configurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
        if (configurator && configurator->getSensorTypeProperties()->isTolvikTelescopeAvailable()) {
            InsertEmptyLine();
            Add(*this, 6, TXT::TelescopeFw, ShortVersion(entries[VE_Telescope]));
            InsertEmptyLine();
            return;
        }
        if (WPI::Sensor()->IsDeviceAvailable(NSC::DEV_TARGET_RECOGNITION))
            Add(*this, 7, TXT::QtkLabel, ShortVersion(entries[VE_Qtk]));
        Add(*this, 8, TXT::EDM, ShortVersion(entries[VE_Edm]));
        if (WPI::Sensor()->IsDeviceAvailable(NSC::DEV_FAST_SEARCH))
            Add(*this, 9, TXT::ZS, ShortVersion(entries[VE_Zenscan]));
    }
};

class CalyraVersionDialogC : public ABL::VersionDialogC {
public:
    CalyraVersionDialogC()
    {
        SetHelpTok(TXT::FirmwareVersionsHelp);
        const auto versions = GetVersions();
        const auto* const entries = versions.m_aoEntries;
        m_poCLFirmwareVersion->SetString(ShortVersion(entries[VE_Firmware]));
        m_poCLFixedNumber->SetString(FIXED_NUMBER);
        m_poCLBuild->SetString(BuildText(versions, L"%d"));
        InsertEmptyLine();
        if (!HasProperty(CCF::PROP_NO_GNSS_ENGINE)) {
            Add(*this, 5, TXT::MeasEngine, GnssVersionText(entries[VE_MeasEngine]));
            Add(*this, 6, TXT::MeasEngBoot, GnssVersionText(entries[VE_MeasEngineBoot]));
            Add(*this, 9, TXT::Navigation, ShortVersion(entries[VE_Navigation]));
        }
        Add(*this, 10, TXT::API, ShortVersion(entries[VE_Api]));
        if (!HasProperty(CCF::PROP_ANGLES_ONLY))
            Add(*this, 12, TXT::EFInterface, ShortVersion(entries[VE_EfInterface]));
    }
};

// Survey and setup are part of the firmware; the others have versions of their own
class WblApplVersionDialogC : public ABL::ApplVersionDialogC {
public:
    WblApplVersionDialogC()
    {
        SetHelpTok(TXT::ApplicationVersionsHelp);
        const auto version = ShortVersion(GetVersions().m_aoEntries[VE_Firmware]);
        AddOwn(101, TXT::Survey, version);
        AddOwn(102, TXT::Setup, version);
    }

private:
    void AddOwn(long id, int label, const StringC& version)
    {
        auto line = GUI::MakeLine({.id = id, .label = label, .state = GUI::BaseCtrlC::CS_FocusUnable});
        line->SetString(version);
        if (m_poCLFirst)
            InsertBeforeCtrl(m_poCLFirst, std::move(line));
        else
            AddCtrl(std::move(line));
    }
};

// The remote instrument
class CalyraModelDialogC : public GUI::StandardDialogC {
public:
    CalyraModelDialogC()
    {
        SetHelpTok(TXT::NoHelpAvailable);
        const auto info = GetInstrumentInfo();
        Add(*this, 1, TXT::Model, UTL::FromUtf8(info.getInstrumentType()));
        Add(*this, 2, TXT::Reflectless, info.isDeviceAvailable(NSC::DEV_REFLECTORLESS));
        Add(*this, 3, TXT::QtkLabel, info.isDeviceAvailable(NSC::DEV_TARGET_RECOGNITION));
        if (!HasProperty(CCF::PROP_NO_SEARCH_UNIT))
            Add(*this, 4, TXT::Zenscan, info.isDeviceAvailable(NSC::DEV_FAST_SEARCH));
        if (!HasProperty(CCF::PROP_NO_GNSS_ENGINE))
            Add(*this, 5, TXT::GQR58, info.isDeviceAvailable(NSC::DEV_LASER_GUIDE));
    }
};

class SystemInfoTabbedDialogC : public ABL::SystemInfoTabbedDialogBaseC {
public:
    SystemInfoTabbedDialogC()
    {
        SetTitleTok(TXT::SystemInformation);
        SetCaptionTok(TXT::STATUS);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
        if (HasProperty(CCF::PROP_REMOTE)) {
            AddPage(std::make_unique<CalyraInstrumentInfoDialogC>(), TXT::Instrument);
            AddPage(std::make_unique<CalyraVersionDialogC>(), TXT::Firmware);
        } else {
            AddPage(std::make_unique<WblInstrumentInfoDialogC>(), TXT::Instrument);
            AddPage(std::make_unique<WblVersionDialogC>(), TXT::Firmware);
        }
        if (!HasProperty(CCF::PROP_NO_APPLICATIONS))
            AddPage(std::make_unique<WblApplVersionDialogC>(), TXT::Application);
        if (HasProperty(CCF::PROP_REMOTE))
            AddPage(std::make_unique<CalyraModelDialogC>(), TXT::Model);
    }

    bool OnKeyPress(wchar_t key, bool pressed) override
    {
        if (!pressed && m_oServiceCodes.OnKey(key))
            Close(EC_KEY_CONT);
        return SystemInfoTabbedDialogBaseC::OnKeyPress(key, pressed);
    }

private:
    ServiceCodesC m_oServiceCodes;
};

class VersionControllerC : public GUI::ControllerC {
public:
    VersionControllerC() { UTL_VERIFY(AddDialog(1, std::make_unique<SystemInfoTabbedDialogC>(), true)); }
};

namespace {
ABL::ControllerCommandFactoryC<VersionControllerC, CMD::SystemInformation, ABL::CT_Controller,
                               TXT::STATSystemInformation, TXT::SystemInformationStatus, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
ABL::ControllerFactoryC<VersionControllerC, CTR::SystemInformation> s_oController;
} // namespace
} // namespace WBL
