#include "Simulator/Nimbosim/RunLock.h"

#include <QFileInfo>
#include <QLockFile>

bool IsHeldByAnother(QLockFile& oLock)
{
    oLock.setStaleLockTime(0);
    if (oLock.tryLock() || oLock.error() != QLockFile::LockFailedError)
        return false;
    // Left by a program that was killed: Qt takes it over only where there is room for one more file.
    if (oLock.removeStaleLockFile()) {
        oLock.tryLock();
        return false;
    }
    qint64 iOwner = 0;
    QString strHost, strProgram;
    return oLock.getLockInfo(&iOwner, &strHost, &strProgram) && QFileInfo::exists("/proc/" + QString::number(iOwner));
}
