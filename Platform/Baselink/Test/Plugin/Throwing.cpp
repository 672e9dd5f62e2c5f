// An application that throws while it is loaded.
#include <stdexcept>

struct LicenceT {
    LicenceT() { throw std::runtime_error("no licence"); }
} g_oLicence;
