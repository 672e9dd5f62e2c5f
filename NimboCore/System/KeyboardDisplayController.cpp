#include "NimboCore/System/KeyboardDisplayController.h"

namespace NIO::KDM {

RetCodeT KeyboardDisplayControllerC::getSwVersion(short& nVersion, short& nRelease, short& nBuild)
{
    nVersion = 1;
    nRelease = 0;
    nBuild = 0;
    return RC_OK;
}

} // namespace NIO::KDM
