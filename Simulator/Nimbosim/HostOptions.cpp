#include "Simulator/Nimbosim/HostOptions.h"

#include <QGuiApplication>
#include <utility>

HostOptionsT ParseOptions(const QStringList& oArgs)
{
    HostOptionsT oOptions;
    const std::pair<const char*, bool*> oSwitches[] = {{"BEEPOFF", &oOptions.bBeepOff},
                                                       {"AUTOSTART", &oOptions.bAutoStart},
                                                       {"MULTINST", &oOptions.bMultInst},
                                                       {"AUTOSTOP", &oOptions.bAutoStop},
                                                       {"SAMPLES", &oOptions.bSamples}};
    for (const QString& strArg : oArgs) {
        QString strSwitch = strArg;
        if (strSwitch.startsWith('-') || (strSwitch.startsWith('/') && !strSwitch.mid(1).contains('/')))
            strSwitch.remove(0, strSwitch.startsWith("--") ? 2 : 1);
        if (strSwitch.startsWith("PLAY=", Qt::CaseInsensitive)) {
            oOptions.strPlay = strSwitch.mid(5);
            if (oOptions.strPlay.isEmpty())
                oOptions.strFault = "PLAY= needs the file of a key sequence.";
            continue;
        }
        bool bKnown = false;
        for (const auto& [szName, pValue] : oSwitches) {
            if (strSwitch.compare(szName, Qt::CaseInsensitive) == 0)
                bKnown = *pValue = true;
        }
        if (!bKnown)
            oOptions.strFault = "There is no switch \"" + strArg + "\".";
    }
    return oOptions;
}

bool IsAttended(const HostOptionsT& oOptions)
{
    return !oOptions.bAutoStop && QGuiApplication::platformName() != "offscreen";
}
