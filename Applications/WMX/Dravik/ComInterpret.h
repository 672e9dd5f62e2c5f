#pragma once

#include "Appframe/Jobs/DbHelpers.h"
#include "Applications/WMX/Dravik/Transfer.h"
#include "Common/MessageLink/ComCommand.h"

namespace DVK {
class DravikApplC;

// Carries out the commands of the machine PC.
class ComInterpretC {
public:
    explicit ComInterpretC(DravikApplC& application) : m_oApplication(application) {}

    void InterpretMsg(const ComProtocolC& command);

private:
    using ReplyT = MLK::ReplyT;
    using RequestT = const ComProtocolC&;

    ReplyT Dispatch(RequestT);

    ReplyT InterpretTestDravik(RequestT);
    ReplyT InterpretInitInstrument(RequestT);
    ReplyT InterpretGetSetupResults(RequestT);
    ReplyT InterpretGetInstrumentInfo(RequestT);
    ReplyT InterpretSetConfiguration(RequestT, const StringC& name);
    ReplyT InterpretTrackingStart(RequestT);
    ReplyT InterpretTrackingStartAtPos(RequestT, double east, double north, double height);
    ReplyT InterpretTrackingStop(RequestT);
    ReplyT InterpretSearchManual(RequestT);
    ReplyT InterpretSearchManualInWin(RequestT, double east1, double north1, double height1, double east2,
                                      double north2, double height2);
    ReplyT InterpretTiepointCheck(RequestT);
    ReplyT InterpretSetTimeAndDate(RequestT, I32 seconds);
    ReplyT InterpretStartDravik(RequestT);
    ReplyT InterpretStopDravik(RequestT); // and the shutdown
    ReplyT InterpretGetJobInfo(RequestT, const StringC& name);
    ReplyT InterpretUploadJob(RequestT, const std::string& name, U16 parts, U16 part, const BlockT&);
    ReplyT InterpretUploadSet(RequestT, U16 parts, U16 part, const BlockT&);
    ReplyT InterpretDownloadJob(RequestT, const std::string& name, U16 part);
    ReplyT InterpretDownloadCnfSet(RequestT, const StringC& name, U16 part);
    ReplyT InterpretDownloadTrfSet(RequestT, U16 part);

    DravikApplC& m_oApplication;
    TransferC m_oTransfer;
};
} // namespace DVK
