#include "NimboCore/Settings/CalibrationData.h"

#include "Baselink/Files/File.h"
#include "Baselink/System.h"
#include "Sensorik/Common/CalDataController.h"

namespace NCF::CAL {
using namespace BSS::BIO;

namespace {
constexpr std::size_t STAMP_GAP = 7; // a time stamp takes 16 bytes

std::atomic<ICD::CalDataControllerC*> s_poController = nullptr;
std::optional<CountryBlockC> s_ooCountry;
std::optional<HistoryBlockC> s_ooHistory;
} // namespace

void setCalDataController(ICD::CalDataControllerC* poController)
{
    s_poController = poController;
}

bool hasCalDataController()
{
    return s_poController != nullptr;
}

std::recursive_mutex& getCalDataMutex()
{
    static std::recursive_mutex s_oMutex;
    return s_oMutex;
}

CountryBlockC& getCalDataObject()
{
    return s_ooCountry ? *s_ooCountry : s_ooCountry.emplace();
}

HistoryBlockC& getCalHistoryObject()
{
    return s_ooHistory ? *s_ooHistory : s_ooHistory.emplace();
}

void removeCalDataObject()
{
    s_ooCountry.reset();
}

void removeCalHistoryObject()
{
    s_ooHistory.reset();
}

BSS::TIM::TimeBaseT ToTimeBase(std::uint8_t ucStored)
{
    return ucStored <= BSS::TIM::TIMEBASE_GPS ? static_cast<BSS::TIM::TimeBaseT>(ucStored) : BSS::TIM::TIMEBASE_LOCAL;
}

RetCodeT BlockC::Load(const char* szWhat)
{
    if (!hasCalDataController())
        return CPI::RC_MISSING;
    const RetCodeT lCode = s_poController.load()->getCalData(this);
    if (lCode == RC_OK)
        return RC_OK;
    if (lCode == ICD::CalDataControllerC::RC_NO_BLOCK) {
        Save(); // in memory it is there, whatever the store does
        return RC_OK;
    }
    s_poController.load()->keepAside(szWhat);
    return Reset() == RC_OK ? lCode : CPI::RC_MISSING;
}

RetCodeT BlockC::Save() const
{
    if (!hasCalDataController())
        return CPI::RC_MISSING;
    if (s_poController.load()->setCalData(this) == RC_OK)
        return RC_OK;
    OAL::TellUser("The calibration data could not be stored: the instrument's memory is full or write-protected. New "
                  "values hold until it is switched off.");
    return CPI::RC_MISSING;
}

RetCodeT CountryBlockC::Reset()
{
    *this = CountryBlockC();
    return Save();
}

void CountryBlockC::writeData(std::uint8_t*& p) const
{
    outUint32_t(p, m_ulCountryCode);
    outDouble(p, m_dHeight);
}

void CountryBlockC::readData(const std::uint8_t*& p)
{
    m_ulCountryCode = inUint32_t(p);
    m_dHeight = inDouble(p);
}

RetCodeT HistoryBlockC::Reset()
{
    *this = HistoryBlockC();
    return Save();
}

void HistoryBlockC::writeData(std::uint8_t*& p) const
{
    outDouble(p, m_dCreationTime);
    for (const CalibrationInfoC& o : m_aoErrors) {
        outDouble(p, o.m_Date.m_dMjd);
        outUint8_t(p, o.m_Date.m_eTimeBase);
        p = std::fill_n(p, STAMP_GAP, 0);
        for (const double d : {o.m_dTemperature, o.m_dStdDev, o.m_dError})
            outDouble(p, d);
    }
    for (const double d : m_adCollimation)
        outDouble(p, d);
}

void HistoryBlockC::readData(const std::uint8_t*& p)
{
    m_dCreationTime = inDouble(p);
    for (CalibrationInfoC& o : m_aoErrors) {
        o.m_Date.m_dMjd = inDouble(p);
        o.m_Date.m_eTimeBase = ToTimeBase(inUint8_t(p));
        p += STAMP_GAP;
        for (double* pd : {&o.m_dTemperature, &o.m_dStdDev, &o.m_dError})
            *pd = inDouble(p);
    }
    for (double& d : m_adCollimation)
        d = inDouble(p);
}

} // namespace NCF::CAL
