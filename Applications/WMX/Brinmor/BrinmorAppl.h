#pragma once

#include "Applications/WMX/Brinmor/ComInterface.h"
#include "Applications/WMX/Brinmor/ComInterpret.h"
#include "Applications/WMX/Brinmor/Config.h"
#include "Applications/WMX/Brinmor/MainTrack.h"
#include "Common/MessageLink/LogFileSink.h"

namespace BMR {
// The GNSS link: a rover at the pole works the station.
class WmxBrinmorApplC : public MLK::LinkApplicationC {
public:
    ApplStatusT GetApplStatus() const;

    // What has set the station up, as the rover is told
    StationSetupStatusT GetStationSetupStatus() const { return m_eSetupStatus; }
    void SetStationSetupStatus(StationSetupStatusT status) { m_eSetupStatus = status; }

    ComInterfaceC& GetComInterface() { return *m_oCom; }
    WmxConfigModelC& GetConfigModel() { return m_oConfig; }
    MLK::LogFileSinkC& GetLog() { return *m_oLog; }

    MainTrackControllerC& GetMainTrack() { return *m_poTrack; }

    // To begin something on the tracking screen. Null while it turns or searches, or somebody works in another program
    MainTrackControllerC* GetFreeMainTrack();

    // As soon as its message boxes have gone
    void CloseAppl(bool shutsDown);

private:
    enum ScreenT : long { CTL_MainTrack = 0 };

    void OnInitApplication() override;
    void OnApplicationActivated() override;
    void OnApplicationClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnMessageShown(const MLK::ShownMessageT&) override;
    void OnClosing() override;
    void Suspend() override;
    void Resume() override;

    void BorrowMeasSettings();

    WmxConfigModelC m_oConfig;
    StationSetupStatusT m_eSetupStatus = StationSetupStatusT::None;
    WPI::InstrumentSetupC m_oSetupBelow; // when another program was opened above
    std::optional<MLK::LogFileSinkC> m_oLog;
    ComInterpretC m_oInterpreter{*this};
    std::optional<ComInterfaceC> m_oCom;
    MainTrackControllerC* m_poTrack = nullptr;
    CCF::LoanC m_oLoan;
};
} // namespace BMR
