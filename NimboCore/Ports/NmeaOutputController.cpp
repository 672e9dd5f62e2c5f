#include "NimboCore/Ports/NmeaOutputController.h"

#include "Baselink/PositionOutput.h"
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Toolbox/Log.h"
#include "Toolbox/Text.h"

#include <cmath>
#include <numeric>

namespace NMO {
namespace {
using BSS::HAL::GnssAntennaC;
using BSS::HAL::GnssFixT;

// Keeps the port open and under power.
class PositionOutputInterfaceC : public CDV::InterfaceBaseC {
public:
    CDV::InterfaceKindT getKind() const override { return CDV::POSITION_OUTPUT_INTERF; }
};

template <class... ArgsT>
std::string Print(std::wstring_view strFormat, const ArgsT&... args)
{
    return UTL::ToUtf8(UTL::Format(strFormat, args...));
}

// Degrees and minutes without a sign, as in 0936.0000000
std::string Angle(double dDegrees, std::wstring_view strFormat)
{
    constexpr long long MINUTE = 10'000'000;
    const long long n = std::llround(std::abs(dDegrees) * 60 * MINUTE);
    return Print(strFormat, n / (60 * MINUTE), n / MINUTE % 60, n % MINUTE);
}

// A number from 0 to 1023, or it is left out.
std::string StationNumber(const std::string& strId)
{
    const bool bNumber = !strId.empty() && strId.size() <= 4 &&
                         strId.find_first_not_of("0123456789") == std::string::npos && std::stoi(strId) <= 1023;
    return bNumber ? Print(L"%04d", std::stoi(strId)) : std::string();
}
} // namespace

// Number of satellites, dilution and age of the corrections are unknown. The height is the one above the ellipsoid, so
// the geoid's is 0.
std::string GgaSentence(const std::optional<GnssFixT>& ooFix, std::chrono::system_clock::time_point oTime)
{
    using namespace std::chrono;
    const hh_mm_ss oClock(floor<seconds>(oTime) - floor<days>(oTime));
    std::string str = Print(L"GPGGA,%02d%02d%02d.00,", static_cast<int>(oClock.hours().count()),
                            static_cast<int>(oClock.minutes().count()), static_cast<int>(oClock.seconds().count()));
    if (!ooFix)
        str += ",,,,0,,,,M,,M,,";
    else
        str += Angle(ooFix->dLatitude, L"%02lld%02lld.%07lld") + (ooFix->dLatitude < 0 ? ",S," : ",N,") +
               Angle(ooFix->dLongitude, L"%03lld%02lld.%07lld") + (ooFix->dLongitude < 0 ? ",W," : ",E,") +
               (ooFix->strReference.empty() ? "1" : "4") + Print(L",,,%.3f,M,0.0,M,,", ooFix->dHeight) +
               StationNumber(ooFix->strReference);
    const int iSum = std::accumulate(str.begin(), str.end(), 0, std::bit_xor());
    return Print(L"$%ls*%02X\r\n", UTL::FromUtf8(str), iSum);
}

NmeaOutputControllerC::NmeaOutputControllerC()
    : m_oObserver([this](unsigned short unEvent, unsigned long) {
          if (unEvent == CCF::PositionOutputConfigC::ID || unEvent == CCF::CommonConfiguratorC::WHOLE_SET)
              Configure();
      })
{
    m_oObserver.SetQueue(m_oTask.GetQueue());
}

NmeaOutputControllerC::~NmeaOutputControllerC()
{
    stop(BSS::TSK::PM_NORMAL);
}

RetCodeT NmeaOutputControllerC::start(BSS::TSK::StartModeT eMode)
{
    CCF::CommonConfiguratorC& oConfigurator = *CCF::CommonConfiguratorC::c_poInstance;
    m_oObserver.Attach(oConfigurator.getNewConfigSubject());
    m_oObserver.Attach(oConfigurator.getConfigSetArchiveSubject());
    m_oTask.Post([this] { Configure(); });
    return m_oTask.start(eMode);
}

RetCodeT NmeaOutputControllerC::stop(BSS::TSK::StopModeT eMode)
{
    m_oObserver.Detach();
    m_oInterval.stop();
    return m_oTask.stop(eMode);
}

RetCodeT NmeaOutputControllerC::waitForStop(BSS::TSK::StopModeT eMode)
{
    return m_oTask.waitForStop(eMode);
}

void NmeaOutputControllerC::Configure()
{
    auto* const poPorts = NMN::NimboSystemAccessorC::getNimboConfigurator()->getNimboInterfaceController();
    m_oInterval.stop();
    poPorts->removeInterface(CDV::POSITION_OUTPUT_INTERF);
    CCF::PositionOutputConfigC oConfig;
    if (oConfig.get() != RC_OK || !oConfig.m_vecItems.front().m_bInUse)
        return;
    m_ucPort = oConfig.m_vecItems.front().m_uiRS232PortNum;
    if (poPorts->addInterface(m_ucPort, std::make_unique<PositionOutputInterfaceC>()) == RC_OK)
        m_oInterval.start(0, static_cast<unsigned long>(std::max(oConfig.m_lSeconds, 1L)) * 1000);
    else
        UTL_LOG(UTL::LL_DEBUG, "Positions cannot go out on port %d\n", m_ucPort);
}

void NmeaOutputControllerC::Send()
{
    if (!GnssAntennaC::IsAttached())
        return;
    const std::string str = GgaSentence(GnssAntennaC::GetFix(), std::chrono::system_clock::now());
    NMN::NimboSystemAccessorC::getNimboConfigurator()->getNimboInterfaceController()->writeToPort(
        m_ucPort, reinterpret_cast<const unsigned char*>(str.data()), static_cast<unsigned short>(str.size()));
}
} // namespace NMO
