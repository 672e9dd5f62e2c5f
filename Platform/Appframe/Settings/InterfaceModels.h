#pragma once

#include "Appframe/Settings/Config.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/PositionOutput.h"

namespace ABL {
// Whether an interface is on, and on which port
class InterfaceModelC : public ConfigModelC {
public:
    bool GetInterface() const { return m_bInterface; }
    void SetInterface(bool on) { m_bInterface = on; }
    unsigned char GetPort() const { return m_ucPort; }
    void SetPort(unsigned char port) { m_ucPort = port; }

    // Empty: the interface keeps none
    virtual StringC GetDeviceLastUsed() const { return {}; }

private:
    bool m_bInterface = false;
    unsigned char m_ucPort = 0;
};

// Of the first item of a record; off and port 1 until it has one. All else in the record stays.
template <class RecordT>
class InterfaceRecordModelC : public InterfaceModelC {
public:
    bool LoadConfigData() override
    {
        const bool isRead = m_oRecord.get(GetConfigSetProxy()) == CPI::RC_OK;
        SetInterface(GetItem().m_bInUse);
        SetPort(GetItem().m_uiRS232PortNum);
        return isRead;
    }

    bool StoreConfigData() override
    {
        auto item = GetItem();
        item.m_bInUse = GetInterface();
        item.m_uiRS232PortNum = GetPort();
        m_oRecord.m_vecItems.resize(std::max<std::size_t>(m_oRecord.m_vecItems.size(), 1));
        m_oRecord.m_vecItems.front() = item;
        return m_oRecord.activate(GetConfigSetProxy()) == CPI::RC_OK;
    }

    RecordT& GetRecord() { return m_oRecord; }

protected:
    using ItemT = typename decltype(RecordT::m_vecItems)::value_type;
    ItemT GetItem() const { return m_oRecord.m_vecItems.empty() ? ItemT() : m_oRecord.m_vecItems.front(); }

private:
    RecordT m_oRecord;
};

using ConfigExportToJobModelC = InterfaceRecordModelC<CCF::ExportJobConfigC>;
using ConfigZephAntennaModelC = InterfaceRecordModelC<CCF::ZephAntennaConfigC>;
using PositionOutputModelC = InterfaceRecordModelC<CCF::PositionOutputConfigC>;
using SerialNetConfModelC = InterfaceRecordModelC<CCF::SerialNetConfigC>;

enum RealTimeModeT { RTM_Rover = 0, RTM_Reference = 1, RTM_None = 2 };

// The link that brings GNSS corrections
class ConfigRealTimeModeModelC : public InterfaceRecordModelC<CCF::RtmeInConfigC> {
public:
    static constexpr long AUGMENTATION = 13;

    RealTimeModeT GetRealTimeMode() const { return GetInterface() ? RTM_Rover : RTM_None; }

    // The kind of corrections; AUGMENTATION: from satellites
    long GetRealTimeData() const { return GetItem().m_ucMode; }

    StringC GetDeviceLastUsed() const override { return GetItem().m_strDevice; }

    // Corrections that come late are predicted; false while the link is off
    bool IsPredictionUsed() const { return GetInterface() && m_bPrediction; }
    void SetPredictionUsed(bool on) { m_bPrediction = on; }

    bool LoadConfigData() override;
    bool StoreConfigData() override;

private:
    bool m_bPrediction = false;
};
} // namespace ABL
