#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Settings/ConfigScreens.h"
#include "Appframe/Settings/DeviceScreens.h"
#include "Appframe/Settings/GnssLimits.h"
#include "Appframe/Settings/InterfaceModels.h"
#include "Appframe/Settings/SettingsPage.h"
#include "Appframe/Settings/StatusScreens.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Files/Archive.h"
#include "Registry/Texts.h"
#include "Registry/Texts10085.h"

#include <cmath>
#include <numbers>

namespace GPM {
namespace {
constexpr unsigned long KEY_Limits = 1;
}

LimitsT LimitsT::Load(const CCF::ConfigSetPtrT& set)
{
    LimitsT limits;
    CPI::ConfigSetArchiveC archive(GNSS_SURVEY, KEY_Limits);
    if (archive.SetConfigSetProxy(set) && archive.Load())
        archive >> limits.stopPositions >> limits.stopQuality >> limits.checksQuality >> limits.maxQuality;
    return limits;
}

bool LimitsT::Store(const CCF::ConfigSetPtrT& set) const
{
    CPI::ConfigSetArchiveC archive(GNSS_SURVEY, KEY_Limits, 1);
    archive << stopPositions << stopQuality << checksQuality << maxQuality;
    return archive.SetConfigSetProxy(set) && archive.Store();
}
} // namespace GPM

namespace ABL {
namespace {
using GPM::LimitsT;
using L = GUI::ComboLineCtrlC;
namespace T = TXT10085;

constexpr const wchar_t* NOTHING = L"-----";

SettingsPageC::EntriesT OffOn()
{
    return {{TXT::Off, 0}, {TXT::On, 1}};
}

SettingsPageC& AddPage(GUI::ControllerC& screen, ConfigModelC* model, unsigned short title)
{
    screen.SetModel(model);
    auto page = std::make_unique<SettingsPageC>(*model);
    auto& added = *page;
    page->SetTxtApplicationId(GPM::GNSS_SURVEY);
    page->SetTitleTok(title);
    screen.AddDialog(0, std::move(page), true);
    return added;
}

class OccupationModelC : public ConfigRecordModelC<CCF::OccupationConfigC> {
public:
    LimitsT m_oLimits;

    bool LoadConfigData() override
    {
        m_oLimits = LimitsT::Load(GetConfigSetProxy());
        return ConfigRecordModelC::LoadConfigData();
    }
    bool StoreConfigData() override
    {
        return m_oLimits.Store(GetConfigSetProxy()) && ConfigRecordModelC::StoreConfigData();
    }
};

GUI::LineT QualityLine(int label, double& value)
{
    return {.kind = L::IC_Distance,
            .label = label,
            .value = &value,
            .min = LimitsT::MIN_QUALITY,
            .max = LimitsT::MAX_QUALITY};
}

// Shows its lines anew every second
class StatusPageC : public GUI::StandardDialogC {
public:
    explicit StatusPageC(unsigned short title) : StandardDialogC(GPM::GNSS_SURVEY)
    {
        SetCaptionTok(TXT::STATUS);
        SetTitleTok(title);
        m_oTicks.Attach(m_oTimer.GetSubject());
        m_oTimer.SetTimerMs(1000, 1000);
    }

    template <class GetT>
    void Add(L::InputControlT kind, int label, GetT get)
    {
        GUI::AddLine(*this, {.id = ++m_lLines,
                             .kind = kind,
                             .label = label,
                             .value = {get, [](const auto&) {}},
                             .state = L::CS_FocusUnable,
                             .emptyAllowed = true});
    }

private:
    long m_lLines = 0;
    GUI::TimerC m_oTimer;
    OBS::ObserverC m_oTicks{[this](unsigned short, unsigned long) { RefreshControls(); }};
};

SDI::PositionC GetAntennaPosition()
{
    return GPM::EpochT::GetLast().value_or(GPM::EpochT()).position;
}

StringC GeodeticText(bool isLatitude)
{
    constexpr long long SECOND = 100000, MINUTE = 60 * SECOND, DEGREE = 60 * MINUTE;
    const auto position = GetAntennaPosition();
    if (position.GetNumOfDimensions() == 0)
        return NOTHING;
    const double angle = isLatitude ? position.GetCoords().GetOrd1() : position.GetCoords().GetOrd2();
    const long long n = std::llround(std::abs(angle) * 180 / std::numbers::pi * DEGREE);
    wchar_t text[48];
    std::swprintf(text, std::size(text), L"%lld°%02lld'%02lld.%05lld\"%lc", n / DEGREE, n / MINUTE % 60,
                  n / SECOND % 60, n % SECOND, (isLatitude ? L"NS" : L"EW")[angle < 0]);
    return text;
}
} // namespace

// --- Settings

ConfigAntennaControllerC::ConfigAntennaControllerC()
{
    auto* const model = new ConfigRecordModelC<CCF::AntennaConfigC>;
    auto& antenna = model->GetRecord();
    auto& page = AddPage(*this, model, TXT::AntennaAntennaHeights);
    page.Add({.label = TXT::Antenna, .value = &antenna.m_strName, .maxChars = 16, .emptyAllowed = true});
    page.Add({.kind = L::IC_Distance, .label = TXT::AntennaHt, .value = &antenna.m_fHeight, .min = -100, .max = 100});
}

ConfigPointOccupationControllerC::ConfigPointOccupationControllerC()
{
    auto* const model = new OccupationModelC;
    auto& settings = model->GetRecord();
    const auto stopsBy = [&settings](long criterion) -> SettingsPageC::RuleT {
        return {.visible = [&settings, criterion] {
            return settings.m_bAutoStop && settings.m_lStopCriterion == criterion;
        }};
    };
    auto& page = AddPage(*this, model, TXT::PointOccupationSettings);
    page.AddChoice(T::AutoOccupy, &settings.m_bAutoOccupy, OffOn());
    page.AddChoice(T::AutoStop, &settings.m_bAutoStop, OffOn());
    page.AddChoice(T::StopCriterion, &settings.m_lStopCriterion,
                   {{T::Positions, GPM::SC_Positions}, {TXT::ShortQuality3D, GPM::SC_Quality}},
                   {.visible = [&settings] { return settings.m_bAutoStop; }});
    page.Add({.kind = L::IC_Integer,
              .label = T::Positions,
              .value = &model->m_oLimits.stopPositions,
              .min = 1,
              .max = LimitsT::MAX_POSITIONS},
             stopsBy(GPM::SC_Positions));
    page.Add(QualityLine(TXT::ShortQuality3D, model->m_oLimits.stopQuality), stopsBy(GPM::SC_Quality));
    page.AddChoice(T::AutoStore, &settings.m_bAutoStore, OffOn());
}

QualityControlControllerC::QualityControlControllerC()
{
    auto* const model = new OccupationModelC;
    auto& limits = model->m_oLimits;
    auto& page = AddPage(*this, model, TXT::QualityControlSettings);
    page.AddChoice(T::ChecksQuality, &limits.checksQuality, OffOn());
    page.Add(QualityLine(T::MaxQuality, limits.maxQuality), {.visible = [&limits] { return limits.checksQuality; }});
}

ConfigSatSettingsControllerC::ConfigSatSettingsControllerC()
{
    auto* const model = new ConfigRecordModelC<CCF::SatSettingsConfigC>;
    auto& settings = model->GetRecord();
    auto& page = AddPage(*this, model, TXT::SatelliteSettings);
    page.Add({.kind = L::IC_Angle,
              .label = T::CutOffAngle,
              .value = &settings.m_dCutOffAngle,
              .min = 0,
              .max = std::numbers::pi / 2});
    page.AddChoice(T::Augmentation, &settings.m_nSbasService, {{TXT::Off, 0}, {TXT::Automatic, 1}});
}

// A port can be set up before the antenna is there.
ConfigRealTimeModeControllerC::ConfigRealTimeModeControllerC()
    : InterfaceControllerC(new ConfigRealTimeModeModelC,
                           {.interfaceId = CCF::RtmeInConfigC::ID, .title = TXT::RealTimeMode})
{
    auto* const model = GetModelAs<ConfigRealTimeModeModelC>();
    GetPage().SetTxtApplicationId(GPM::GNSS_SURVEY);
    GetPage().AddChoice(
        T::Prediction,
        {[model] { return model->IsPredictionUsed(); }, [model](bool on) { model->SetPredictionUsed(on); }}, OffOn(),
        WhileOn());
}

ConfigNmeaGgaSendControllerC::ConfigNmeaGgaSendControllerC()
    : InterfaceControllerC(new PositionOutputModelC,
                           {.interfaceId = CCF::PositionOutputConfigC::ID, .title = TXT::SendGGANMEA})
{
    GetPage().SetTxtApplicationId(GPM::GNSS_SURVEY);
    GetPage().Add({.kind = L::IC_Integer,
                   .label = T::GgaInterval,
                   .value = &GetModelAs<PositionOutputModelC>()->GetRecord().m_lSeconds,
                   .min = 1,
                   .max = 3600},
                  WhileOn());
}

// Of the device on the port of the real-time link; a cable has neither channel nor number.
ConfigRoverCtrlC::ConfigRoverCtrlC()
{
    ConfigRealTimeModeModelC link;
    auto* const model = new DeviceModelC;
    if (link.LoadConfigData() && link.GetInterface())
        model->SetDevice(DevicesModelC::GetDeviceOnPort(link.GetPort(), {}));
    const auto* const device = model->GetDevice().Get();
    auto& page = AddPage(*this, model, TXT::RadioChannelGSMStation);
    page.Add({.label = TXT::Device,
              .value = {[model] { return DevicesModelC::GetDeviceTypeAsString(model->GetDevice().Get()); },
                        [](const StringC&) {}},
              .state = L::CS_FocusUnable});
    if (dynamic_cast<const CCF::ITF::PhoneProxyC*>(device))
        page.Add({.label = TXT::Number, .value = &model->m_oLink.strNumber, .maxChars = 20, .emptyAllowed = true});
    else if (dynamic_cast<const CCF::ITF::RadioProxyC*>(device))
        page.Add(
            {.kind = L::IC_Integer, .label = TXT::Channel, .value = &model->m_oLink.ulChannel, .min = 0, .max = 99});
}

// --- State

GPSStatusPositionControllerC::GPSStatusPositionControllerC()
{
    auto page = std::make_unique<StatusPageC>(T::AntennaPosition);
    page->Add(L::IC_String, T::Latitude, [] { return GeodeticText(true); });
    page->Add(L::IC_String, T::Longitude, [] { return GeodeticText(false); });
    page->Add(L::IC_Distance, T::EllipsoidalHeight, [] {
        const auto position = GetAntennaPosition();
        return position.GetNumOfDimensions() == 3 ? position.GetHeight() : std::nan("");
    });
    page->InsertEmptyLineHalf();
    page->Add(L::IC_Distance, TXT::ShortQuality3D, [] { return GPM::GetQuality(GetAntennaPosition()); });
    AddDialog(0, std::move(page), true);
}

// No corrections reach the simulated antenna.
StatusRealTimeCtrlC::StatusRealTimeCtrlC()
{
    auto page = std::make_unique<StatusPageC>(TXT::RealTimeStatus);
    page->Add(L::IC_String, T::Mode, [] {
        CCF::RtmeInConfigC link;
        const bool isOn = link.get() == CPI::RC_OK && std::ranges::any_of(link.m_vecItems, &CCF::RtmeInItemC::m_bInUse);
        return GUI::TextT(isOn ? T::Rover : TXT::None).Resolve(GPM::GNSS_SURVEY);
    });
    for (const int label : {T::DataAge, T::LastMessage})
        page->Add(L::IC_String, label, [] { return StringC(NOTHING); });
    AddDialog(0, std::move(page), true);
}

GPSSatelliteControllerC::GPSSatelliteControllerC()
{
    auto* const model = new ConfigModelC;
    auto& page = AddPage(*this, model, TXT::SatelliteStatus);
    page.SetCaptionTok(TXT::STATUS);
    page.AddText(T::NoSatellites);
}
} // namespace ABL
