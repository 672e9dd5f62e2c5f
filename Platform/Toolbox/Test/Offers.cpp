// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Toolbox/Compare.h"
#include "Toolbox/Log.h"
#include "Toolbox/Observer.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/VersionInfo.h"

namespace Offers {
void Compare(double a, double b)
{
    CTT::IsLessEqual(a, b);
    CTT::IsGreaterEqual(a, b);
    CTT::RoundToInt(a);
}

void Use(UTL::LogSinkI& sink)
{
    sink.SetMask(UTL::LL_TRACE);
}

void Use(OBS::MultipleObserverC& observer, OBS::SubjectC* subject)
{
    observer.Detach(subject);
}

void Use(const UTL::RefCounterC& counted)
{
    counted.AddRef();
    counted.addRef();
    counted.Release();
    counted.release();
}

void Use(UTL::RefPtrC<UTL::RefCounterC>& pointer)
{
    pointer.get();
    pointer.reset();
}

void Use(SDI::VersionInfoC& version, unsigned long& packed)
{
    version.buildVersionInfo(1, 2, 3, 0, SDI::VersionInfoC::SI_Release);
    version.getVersionAsInt(packed);
}
} // namespace Offers
