#include "Simulator/Nimbosim/RunLock.h"

#include <QFile>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

RunLockC::RunLockC(const QString& strFile)
    : m_iFile(::open(QFile::encodeName(strFile).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0644)),
      m_bHeldByAnother(m_iFile >= 0 && ::flock(m_iFile, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
{}

// The file stays: whoever took it away could take it from a program that has just opened it.
RunLockC::~RunLockC()
{
    if (m_iFile >= 0)
        ::close(m_iFile);
}
