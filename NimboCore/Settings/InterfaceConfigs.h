#pragma once

#include "Baselink/CommonRecords.h"
#include "Baselink/Config.h"

#include <cstdint>
#include <string>
#include <vector>

// Which interface runs on which port. Activating a record takes its kind of interface off every port and puts it on
// that of the item in use; RC_FAILED when it cannot run there. An item whose port the instrument lacks is out of use,
// but stays written until there is another.
namespace NCF {
// Mode 1, port 1, not in use.
template <class Item>
struct NimboInterfItemC : CCF::InterfConfigItemC {
    NimboInterfItemC() { m_ucMode = 1; }
    void setDefault() override { static_cast<Item&>(*this) = Item(); }
};

// Output of data records.
struct QZFOutputConfigItemC : NimboInterfItemC<QZFOutputConfigItemC> {
    enum QzfFormatT : std::uint32_t {};
    bool m_bProtocol = false;
    QzfFormatT m_eFormat{};
    std::uint32_t m_ulFurther = 1;

    void Fields(CCF::RecordStreamC& s) { s(m_bInUse, m_ucMode, m_uiRS232PortNum, m_bProtocol, m_eFormat, m_ulFurther); }
};

// Remote commands.
struct QuorixConfigItemC : NimboInterfItemC<QuorixConfigItemC> {
    std::uint32_t m_ulFurther = 1;

    void Fields(CCF::RecordStreamC& s) { s(m_bInUse, m_ucMode, m_uiRS232PortNum, m_ulFurther); }
};

// Remote-control unit.
struct TlkConfigItemC : NimboInterfItemC<TlkConfigItemC> {
    // What was on the port when the unit was last switched on or off
    std::wstring m_strDevice;

    void Fields(CCF::RecordStreamC& s) { s(m_bInUse, m_ucMode, m_uiRS232PortNum, m_strDevice); }
};

struct RemoteInstrumentConfigItemC : NimboInterfItemC<RemoteInstrumentConfigItemC> {
    RemoteInstrumentConfigItemC() { m_uiRS232PortNum = 2; }

    // Kind and parameter; both 0: the maker's own instrument
    std::uint32_t m_ulKind1 = 0, m_ulKind2 = 0;

    // Only the maker's own has one
    std::string getInstrumentKey() const;
};

// These three have one item or none.
struct QZFOutputConfigC : CCF::UserConfigC<QZFOutputConfigC> {
    static constexpr unsigned short ID = CCF::ITF::QZF_OUTPUT_RECORD;
    static constexpr unsigned char VERSION = 2, OLDEST = 2;
    static constexpr std::size_t MAX_NUM_QZF_OUTPUT_CONFIG = 1;
    std::vector<QZFOutputConfigItemC> m_vecItems, m_vecWithoutPort;

    void Fields(CCF::RecordStreamC&);
    unsigned long IsPortUsed(unsigned char ucPort) const override { return CCF::GetItemsPortUse(*this, ucPort); }

private:
    RetCodeT checkDataConsistency(CCF::USR::CommonUserConfigSetC&) override;
    RetCodeT activateInSystem(CCF::USR::CommonUserConfigSetC&) override;
};

struct QuorixConfigC : CCF::UserConfigC<QuorixConfigC> {
    static constexpr unsigned short ID = CCF::ITF::QUORIX_RECORD;
    static constexpr unsigned char VERSION = 2, OLDEST = 1;
    static constexpr std::size_t MAX_NUM_QUORIX_CONFIG = 1;
    std::vector<QuorixConfigItemC> m_vecItems, m_vecWithoutPort;

    // In use on port 1
    QuorixConfigC() { m_vecItems.emplace_back().m_bInUse = true; }

    void Fields(CCF::RecordStreamC&);
    unsigned long IsPortUsed(unsigned char ucPort) const override { return CCF::GetItemsPortUse(*this, ucPort); }

private:
    RetCodeT checkDataConsistency(CCF::USR::CommonUserConfigSetC&) override;
    RetCodeT activateInSystem(CCF::USR::CommonUserConfigSetC&) override;
};

struct TlkConfigC : CCF::UserConfigC<TlkConfigC> {
    static constexpr unsigned short ID = CCF::ITF::TLK_RECORD;
    static constexpr unsigned char VERSION = 3, OLDEST = 2;
    static constexpr std::size_t MAX_NUM_TLK_CONFIG = 1;
    std::vector<TlkConfigItemC> m_vecItems, m_vecWithoutPort;

    void Fields(CCF::RecordStreamC&);
    unsigned long IsPortUsed(unsigned char ucPort) const override { return CCF::GetItemsPortUse(*this, ucPort); }

private:
    RetCodeT checkDataConsistency(CCF::USR::CommonUserConfigSetC&) override;
    RetCodeT activateInSystem(CCF::USR::CommonUserConfigSetC&) override;
};

// When it is read, it is in use exactly where the sensor is a remote instrument.
class RemoteInstrumentConfigC : public CCF::UserConfigC<RemoteInstrumentConfigC> {
public:
    static constexpr unsigned short ID = CCF::ITF::REMOTE_INSTRUMENT_RECORD;
    static constexpr unsigned char VERSION = 0, OLDEST = 0;

    const RemoteInstrumentConfigItemC& getConfigItem() const { return m_oItem; }
    void setConfigItem(const RemoteInstrumentConfigItemC& oItem) { m_oItem = oItem; }

    void Fields(CCF::RecordStreamC&);
    unsigned long IsPortUsed(unsigned char ucPort) const override;

private:
    RetCodeT checkDataConsistency(CCF::USR::CommonUserConfigSetC&) override;
    RetCodeT activateInSystem(CCF::USR::CommonUserConfigSetC&) override;

    RemoteInstrumentConfigItemC m_oItem;
};
} // namespace NCF
