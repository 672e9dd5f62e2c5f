#include "Common/StationBase/Config/ConfigOutput.h"

#include "NimboCore/Sensor/Config.h"
#include "Toolbox/Log.h"

#include <optional>

namespace WBL {
namespace {
template <class Record>
using ItemT = typename decltype(Record::m_vecItems)::value_type;

// Of the model's set; none: the interface has never been set
template <class Record>
std::optional<ItemT<Record>> ReadItem(const ConfigRS232OutputModelC& model)
{
    Record record;
    if (record.get(model.GetConfigSetProxy()) != RC_OK || record.m_vecItems.empty())
        return std::nullopt;
    return record.m_vecItems.front();
}

// Switch and port into the model
template <class Record>
std::optional<ItemT<Record>> Load(ConfigRS232OutputModelC& model)
{
    const auto item = ReadItem<Record>(model);
    model.SetInterface(item && item->m_bInUse);
    model.SetPort(item ? item->m_uiRS232PortNum : 1);
    return item;
}

// With one item, which has the model's switch and port
template <class Record>
Record MakeRecord(const ConfigRS232OutputModelC& model)
{
    ItemT<Record> item;
    item.setDefault();
    item.m_bInUse = model.GetInterface();
    item.m_uiRS232PortNum = model.GetPort();
    Record record;
    record.m_vecItems = {item};
    return record;
}
} // namespace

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
    const auto item = Load<NCF::QZFOutputConfigC>(*this);
    m_bProtokol = !item || item->m_bProtocol;
    m_eFormat = item ? item->m_eFormat : NCF::QZFOutputConfigItemC::QzfFormatT{};
    return true;
}

bool ConfigQZFOutputModelC::StoreConfigData()
{
    auto record = MakeRecord<NCF::QZFOutputConfigC>(*this);
    record.m_vecItems.front().m_bProtocol = m_bProtokol;
    record.m_vecItems.front().m_eFormat = m_eFormat;
    return record.activate(GetConfigSetProxy()) == RC_OK;
}

bool ConfigQuorixOutputModelC::LoadConfigData()
{
    Load<NCF::QuorixConfigC>(*this);
    return true;
}

bool ConfigQuorixOutputModelC::StoreConfigData()
{
    return MakeRecord<NCF::QuorixConfigC>(*this).activate(GetConfigSetProxy()) == RC_OK;
}

StringC ConfigTLKOutputModelC::GetDeviceLastUsed() const
{
    const auto item = ReadItem<NCF::TlkConfigC>(*this);
    return item ? item->m_strDevice : StringC();
}

bool ConfigTLKOutputModelC::LoadConfigData()
{
    Load<NCF::TlkConfigC>(*this);
    return true;
}

bool ConfigTLKOutputModelC::StoreConfigData()
{
    if (MakeRecord<NCF::TlkConfigC>(*this).activate(GetConfigSetProxy()) != RC_OK)
        return false;
    WPI::MeasConfigC config;
    if (GetInterface() && UTL_VERIFY(config.Get(GetConfigSetProxy())) &&
        UTL_VERIFY(config.SetQTKMode(SDI::WMXMeasDataC::AM_Lock)))
        UTL_VERIFY(config.Activate(GetConfigSetProxy()));
    return true;
}

bool ConfigRemoteInstrumentModelC::LoadConfigData()
{
    NCF::RemoteInstrumentConfigC record;
    const bool isRead = record.get(GetConfigSetProxy()) == RC_OK;
    SetInterface(record.getConfigItem().m_bInUse);
    SetPort(record.getConfigItem().m_uiRS232PortNum);
    return isRead;
}

bool ConfigRemoteInstrumentModelC::StoreConfigData()
{
    NCF::RemoteInstrumentConfigC record;
    if (record.get(GetConfigSetProxy()) != RC_OK)
        return false;
    auto item = record.getConfigItem();
    item.m_bInUse = GetInterface();
    item.m_uiRS232PortNum = GetPort();
    record.setConfigItem(item);
    return record.activate(GetConfigSetProxy()) == RC_OK;
}
} // namespace WBL
