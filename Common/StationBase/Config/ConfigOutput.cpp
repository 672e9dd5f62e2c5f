#include "Common/StationBase/Config/ConfigOutput.h"

namespace WBL {
bool ConfigRS232OutputModelC::GetInterface() const
{
    return m_bInterface;
}

void ConfigRS232OutputModelC::SetInterface(bool on)
{
    m_bInterface = on;
}

unsigned char ConfigRS232OutputModelC::GetPort() const
{
    return m_ucPort;
}

void ConfigRS232OutputModelC::SetPort(unsigned char port)
{
    m_ucPort = port;
}

StringC ConfigRS232OutputModelC::GetDeviceLastUsed() const
{
    return {};
}

bool ConfigQZFOutputModelC::GetProtokol() const
{
    return m_bProtokol;
}

void ConfigQZFOutputModelC::SetProtokol(bool on)
{
    m_bProtokol = on;
}

NCF::QZFOutputConfigItemC::QzfFormatT ConfigQZFOutputModelC::GetQZFFormat() const
{
    return m_eFormat;
}

void ConfigQZFOutputModelC::SetQZFFormat(NCF::QZFOutputConfigItemC::QzfFormatT format)
{
    m_eFormat = format;
}

bool ConfigQZFOutputModelC::LoadConfigData()
{
    NCF::QZFOutputConfigC config;
    NCF::QZFOutputConfigItemC item;
    item.m_bProtocol = true;
    if (config.get(GetConfigSetProxy()) == RC_OK && !config.m_vecItems.empty())
        item = config.m_vecItems.front();
    SetInterface(item.m_bInUse);
    SetPort(item.m_uiRS232PortNum);
    m_bProtokol = item.m_bProtocol;
    m_eFormat = item.m_eFormat;
    return true;
}

bool ConfigQZFOutputModelC::StoreConfigData()
{
    NCF::QZFOutputConfigItemC item;
    item.setDefault();
    item.m_bInUse = GetInterface();
    item.m_uiRS232PortNum = GetPort();
    item.m_bProtocol = m_bProtokol;
    item.m_eFormat = m_eFormat;
    NCF::QZFOutputConfigC config;
    config.m_vecItems = {item};
    return config.activate(GetConfigSetProxy()) == RC_OK;
}
} // namespace WBL
