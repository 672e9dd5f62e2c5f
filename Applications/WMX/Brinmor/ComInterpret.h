#pragma once

#include "Applications/WMX/Brinmor/LinkMessages.h"
#include "Common/MessageLink/BlockDownload.h"
#include "Common/MessageLink/ComCommand.h"

namespace BMR {
class WmxBrinmorApplC;

// Carries out the commands of the rover, or of the participant.
class ComInterpretC {
public:
    using ReplyT = MLK::ReplyT;

    explicit ComInterpretC(WmxBrinmorApplC& application) : m_oApplication(application) {}

    ReplyT InterpretCommand(const ComProtocolC&);

    // Answers and events of the rover
    void InterpretNews(const ComProtocolC&);

private:
    using RequestT = const ComProtocolC&;

    ReplyT Refuse() const;

    // The application (ComInterpret.cpp)
    ReplyT InterpretTestLink(RequestT);
    ReplyT InterpretStartApplication(RequestT);
    ReplyT InterpretStopApplication(RequestT); // and the shutdown
    ReplyT InterpretGetApplStatus(RequestT);
    ReplyT InterpretGetSoftwareVersion(RequestT);
    ReplyT InterpretGetSetupResults(RequestT);
    ReplyT InterpretGetAngles(RequestT);
    ReplyT InterpretClockSync(RequestT);
    ReplyT InterpretNotPossible(RequestT);

    // The log file
    ReplyT InterpretSetLogging(RequestT, bool on);
    ReplyT InterpretDownloadLogFile(RequestT, U16 block);
    ReplyT InterpretDeleteLogFile(RequestT);

    // Tracking, telescope and search (TrackCommands.cpp)
    ReplyT InterpretStartTracking(RequestT, bool isAutomatic);
    ReplyT InterpretStopTracking(RequestT);
    ReplyT InterpretPositTelescope(RequestT, double east, double north, double height);
    ReplyT InterpretPositTelescopeAngles(RequestT, double hz, double v);
    ReplyT InterpretSearchPrism(RequestT, U8 mode);
    ReplyT InterpretSetSearchWindow(RequestT, U8 kind, double centreHz, double centreV, double rangeHz, double rangeV);
    ReplyT InterpretSetSearchStrategy(RequestT, U8 strategy);
    ReplyT InterpretGetSearchStrategy(RequestT);
    ReplyT InterpretSetBenchingHeight(RequestT, double height);
    ReplyT InterpretCalcResection(RequestT, bool isNew, double east, double north, double height, double hz, double v,
                                  double slope);

    // Settings of the measurement (SettingsCommands.cpp)
    ReplyT InterpretSetReflectorHeight(RequestT, double height);
    ReplyT InterpretGetReflectorHeight(RequestT);
    ReplyT InterpretSetOperationRange(RequestT, U16 min, U16 max);
    ReplyT InterpretGetOperationRange(RequestT);
    ReplyT InterpretSetAtmPpm(RequestT, double ppm);
    ReplyT InterpretGetAtmPpm(RequestT);
    ReplyT InterpretSetGeoPpm(RequestT, double scale, double offset, double heightPpm, double individualPpm);
    ReplyT InterpretGetGeoPpm(RequestT);
    ReplyT InterpretSetRefractiveCorr(RequestT, bool on, double radius, double coefficient);
    ReplyT InterpretGetRefractiveCorr(RequestT);
    ReplyT InterpretSetLowVisMode(RequestT, U8 mode);
    ReplyT InterpretGetLowVisMode(RequestT);
    ReplyT InterpretSetReflector(RequestT, const std::string& name);
    ReplyT InterpretGetReflector(RequestT);
    ReplyT InterpretGetReflectorList(RequestT);

    WmxBrinmorApplC& m_oApplication;
    MLK::BlockDownloadC m_oDownload;
};

inline ComProtocolC Ok(const ComProtocolC& request)
{
    return MID_WMX_A_Ok(request.GetHeader());
}
} // namespace BMR
