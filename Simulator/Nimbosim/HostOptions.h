#pragma once

#include <QStringList>
struct HostOptionsT;

struct HostOptionsT {
    bool bBeepOff = false, bAutoStart = false, bMultInst = false, bAutoStop = false;
};
HostOptionsT ParseOptions(const QStringList& oArgs);
