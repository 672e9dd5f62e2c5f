#pragma once

#include <QString>
#include <QStringList>

// What the command line asks for.
struct HostOptionsT {
    // No sound
    bool bBeepOff = false;

    // Starts the firmware at once
    bool bAutoStart = false;

    // Allows a second instance
    bool bMultInst = false;

    // Quits when the firmware has ended
    bool bAutoStop = false;

    // Lays all samples on the card first
    bool bSamples = false;

    // PLAY=<file>: the key sequence that is played as soon as the instrument is ready
    QString strPlay;

    // What cannot be understood; else empty
    QString strFault;
};

// Switches in any letter case, with or without a leading - or /.
HostOptionsT ParseOptions(const QStringList& oArgs);

// Somebody sits in front and can answer a question.
bool IsAttended(const HostOptionsT&);
