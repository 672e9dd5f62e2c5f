#include "NimboCore/Remote/Procedures.h"

#include "Baselink/Hardware.h"
#include "NimboCore/Settings/CalibrationData.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/ServiceController.h"

#include <cmath>

namespace COM {

namespace {
using NCF::CAL::CountryBlockC;
using NMN::NimboSystemAccessorC;

// An implementation reads its parameters, asks atEnd(), and only then acts.
RetCodeT TestConnection(ParamReaderC& oParams, ParamWriterC&)
{
    return oParams.atEnd() ? RC_OK : CPI::RC_INVALID_VALUE;
}

RetCodeT GetVersion(ParamReaderC& oParams, ParamWriterC& oValues)
{
    if (!oParams.atEnd())
        return CPI::RC_INVALID_VALUE;
    auto* poConfigurator = NimboSystemAccessorC::getNimboConfigurator();
    if (!poConfigurator || !poConfigurator->getCentralServices())
        return CPI::RC_MISSING;
    const SDI::VersionInfoC oFirmware = poConfigurator->getCentralServices()->getVersion().m_aoEntries[0];
    for (const unsigned long ul : {oFirmware.getVersionNumber(), oFirmware.getRelease(), oFirmware.getBuildNumber()})
        oValues.write(static_cast<std::int32_t>(ul));
    return RC_OK;
}

CountryBlockC ReadCountry()
{
    const std::lock_guard oGuard(NCF::CAL::getCalDataMutex());
    return NCF::CAL::getCalDataObject();
}

// In force once it is saved.
template <class T>
RetCodeT ChangeCountry(T CountryBlockC::*pMember, T value)
{
    const std::lock_guard oGuard(NCF::CAL::getCalDataMutex());
    CountryBlockC oBlock = NCF::CAL::getCalDataObject();
    oBlock.*pMember = value;
    if (const RetCodeT lCode = oBlock.saveCalData(); lCode != RC_OK)
        return lCode;
    NCF::CAL::getCalDataObject() = oBlock;
    BSS::HAL::CountryCodeC::setCode(oBlock.m_ulCountryCode);
    return RC_OK;
}

RetCodeT GetCountryCode(ParamReaderC& oParams, ParamWriterC& oValues)
{
    if (!oParams.atEnd())
        return CPI::RC_INVALID_VALUE;
    oValues.write(static_cast<std::int32_t>(ReadCountry().m_ulCountryCode));
    return RC_OK;
}

RetCodeT SetCountryCode(ParamReaderC& oParams, ParamWriterC&)
{
    std::int32_t lCode = 0;
    if (!oParams.read(lCode) || !oParams.atEnd() || lCode < 0)
        return CPI::RC_INVALID_VALUE;
    return ChangeCountry(&CountryBlockC::m_ulCountryCode, static_cast<std::uint32_t>(lCode));
}

RetCodeT GetHeightValue(ParamReaderC& oParams, ParamWriterC& oValues)
{
    if (!oParams.atEnd())
        return CPI::RC_INVALID_VALUE;
    oValues.write(ReadCountry().m_dHeight);
    return RC_OK;
}

RetCodeT SetHeightValue(ParamReaderC& oParams, ParamWriterC&)
{
    constexpr double LIMIT = 100; // metres, as for the instrument height
    double dHeight = 0;
    if (!oParams.read(dHeight) || !oParams.atEnd() || std::abs(dHeight) > LIMIT)
        return CPI::RC_INVALID_VALUE;
    return ChangeCountry(&CountryBlockC::m_dHeight, dHeight);
}

RetCodeT GetRaisedInstrumentHeight(ParamReaderC& oParams, ParamWriterC& oValues)
{
    if (!oParams.atEnd())
        return CPI::RC_INVALID_VALUE;
    NCF::InstrumentSetupConfigC oSetup;
    if (const RetCodeT lCode = oSetup.get(); lCode != RC_OK)
        return lCode;
    constexpr double PER_METRE = 1e6; // finer digits of the instrument height are those of its single precision
    oValues.write(std::round((oSetup.GetInstrumentHeight() + ReadCountry().m_dHeight) * PER_METRE) / PER_METRE);
    return RC_OK;
}

RetCodeT NameApplication(ParamReaderC& oParams, ParamWriterC&)
{
    constexpr std::int32_t LAST_APPLICATION = 4;
    std::int32_t lApplication = 0;
    if (!oParams.read(lApplication) || !oParams.atEnd() || lApplication < 0 || lApplication > LAST_APPLICATION)
        return CPI::RC_INVALID_VALUE;
    auto* poStatus = NimboSystemAccessorC::getNimboStatusController();
    if (!poStatus)
        return CPI::RC_MISSING;
    poStatus->setRemoteControllerApp(static_cast<unsigned short>(lApplication));
    return RC_OK;
}

// Sorted by number.
constexpr ProcedureEntryT PROCEDURES[] = {{1000, TestConnection},
                                          {1001, GetVersion},
                                          {1003, GetCountryCode},
                                          {1004, SetCountryCode},
                                          {1005, GetHeightValue},
                                          {1006, SetHeightValue},
                                          {1007, GetRaisedInstrumentHeight},
                                          {1009, NameApplication}};
} // namespace

ProcedureT FindProcedure(std::uint16_t unNumber)
{
    const auto* poEntry = std::ranges::lower_bound(PROCEDURES, unNumber, {}, &ProcedureEntryT::unNumber);
    return poEntry != std::end(PROCEDURES) && poEntry->unNumber == unNumber ? poEntry->pFunction : nullptr;
}

} // namespace COM
