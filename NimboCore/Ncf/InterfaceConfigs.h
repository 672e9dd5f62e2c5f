#pragma once

#include "Baselink/CommonRecords.h"
#include "Baselink/Config.h"

#include <cstdint>
#include <string>
#include <vector>

namespace NCF {
// Output of data records.
struct QZFOutputConfigItemC : CCF::InterfConfigItemC {
    enum QzfFormatT : std::uint32_t {};
    bool m_bProtocol = false;
    QzfFormatT m_eFormat{};
    std::uint32_t m_ulFurther = 1;
};
struct QuorixConfigItemC : CCF::InterfConfigItemC {
    std::uint32_t m_ulFurther = 1;
};
struct TlkConfigItemC : CCF::InterfConfigItemC {
    std::wstring m_strDevice;
};

// Both 0: the maker's own instrument
struct RemoteInstrumentConfigItemC : CCF::InterfConfigItemC {
    std::uint32_t m_ulKind1 = 0, m_ulKind2 = 0;
};

// Items of the interface records: one or none.
template <class Item>
void InterfaceItemFields(CCF::RecordStreamC& s, std::vector<Item>& vecItems)
{
    bool bItem = !vecItems.empty();
    s(bItem);
    if (s.IsReading())
        vecItems.resize(bItem);
    for (Item& oItem : vecItems)
        s(oItem.m_bInUse, oItem.m_ucMode, oItem.m_uiRS232PortNum);
}

struct QZFOutputConfigC : CCF::UserConfigC<QZFOutputConfigC> {
    static constexpr unsigned short ID = 2213;
    static constexpr unsigned char VERSION = 2, OLDEST = 1;
    std::vector<QZFOutputConfigItemC> m_vecItems;

    void Fields(CCF::RecordStreamC& s)
    {
        InterfaceItemFields(s, m_vecItems);
        if (s.GetMinor() < 2)
            return;
        for (auto& oItem : m_vecItems)
            s(oItem.m_bProtocol, oItem.m_eFormat, oItem.m_ulFurther);
    }
};

struct QuorixConfigC : CCF::UserConfigC<QuorixConfigC> {
    static constexpr unsigned short ID = 2214;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;
    std::vector<QuorixConfigItemC> m_vecItems;

    void Fields(CCF::RecordStreamC& s) { InterfaceItemFields(s, m_vecItems); }
};

struct TlkConfigC : CCF::UserConfigC<TlkConfigC> {
    static constexpr unsigned short ID = 2215;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;
    std::vector<TlkConfigItemC> m_vecItems;

    void Fields(CCF::RecordStreamC& s) { InterfaceItemFields(s, m_vecItems); }
};

class RemoteInstrumentConfigC : public CCF::UserConfigC<RemoteInstrumentConfigC> {
public:
    static constexpr unsigned short ID = 2218;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    const RemoteInstrumentConfigItemC& getConfigItem() const { return m_oItem; }
    void setConfigItem(const RemoteInstrumentConfigItemC& oItem) { m_oItem = oItem; }

    void Fields(CCF::RecordStreamC& s)
    {
        s(m_oItem.m_bInUse, m_oItem.m_ucMode, m_oItem.m_uiRS232PortNum, m_oItem.m_ulKind1, m_oItem.m_ulKind2);
    }

private:
    RemoteInstrumentConfigItemC m_oItem;
};
} // namespace NCF
