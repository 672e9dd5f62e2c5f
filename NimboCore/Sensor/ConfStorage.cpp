#include "NimboCore/Sensor/ConfStorage.h"

namespace TMC {

void ConfStorageC::setReflectorKind(SDI::WMXMeasDataC::ReflectorKindT eKind)
{
    const std::lock_guard oGuard(m_oMutex);
    m_eReflectorKind = eKind;
}

SDI::WMXMeasDataC::ReflectorKindT ConfStorageC::getReflectorKind() const
{
    const std::lock_guard oGuard(m_oMutex);
    return m_eReflectorKind;
}

void ConfStorageC::setReflectorName(const std::wstring& strName)
{
    const std::lock_guard oGuard(m_oMutex);
    m_strReflectorName = strName.substr(0, 16);
}

std::wstring ConfStorageC::getReflectorName() const
{
    const std::lock_guard oGuard(m_oMutex);
    return m_strReflectorName;
}

RetCodeT ConfStorageC::setDefaultMeasKind(bool bRunning)
{
    const std::lock_guard oGuard(m_oMutex);
    m_bRunning = bRunning;
    return RC_OK;
}

bool ConfStorageC::isDefaultMeasRunning() const
{
    const std::lock_guard oGuard(m_oMutex);
    return m_bRunning;
}

RetCodeT ConfStorageC::getBeepSettings(BeepSettingsT& oSettings)
{
    const std::lock_guard oGuard(m_oMutex);
    oSettings = m_oBeepSettings;
    return RC_OK;
}

RetCodeT ConfStorageC::setBeepSettings(const BeepSettingsT& oSettings)
{
    if (!(oSettings.dSectorAngle > 0))
        return CPI::RC_INVALID_VALUE;
    const std::lock_guard oGuard(m_oMutex);
    m_oBeepSettings = oSettings;
    return RC_OK;
}

ConfStorageC* getConfStorage()
{
    static ConfStorageC s_oStorage;
    return &s_oStorage;
}

} // namespace TMC
