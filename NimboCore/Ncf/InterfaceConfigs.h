#pragma once

#include "Baselink/CommonRecords.h"
#include "Baselink/Config.h"

#include <cstdint>
#include <string>
#include <vector>

namespace NCF {
class RemoteInstrumentConfigC;
struct QZFOutputConfigC;
struct QZFOutputConfigItemC;
struct QuorixConfigC;
struct QuorixConfigItemC;
struct RemoteInstrumentConfigItemC;
struct TlkConfigC;
struct TlkConfigItemC;
} // namespace NCF

namespace NCF {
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

// 2213; these three have one item or none
struct QZFOutputConfigC : CCF::UserConfigC<QZFOutputConfigC> {
    std::vector<QZFOutputConfigItemC> m_vecItems;
};

// 2214; new: one in use on port 1
struct QuorixConfigC : CCF::UserConfigC<QuorixConfigC> {
    std::vector<QuorixConfigItemC> m_vecItems;
};

// 2215
struct TlkConfigC : CCF::UserConfigC<TlkConfigC> {
    std::vector<TlkConfigItemC> m_vecItems;
};

// 2218
class RemoteInstrumentConfigC : public CCF::UserConfigC<RemoteInstrumentConfigC> {
public:
    const RemoteInstrumentConfigItemC& getConfigItem() const;
    void setConfigItem(const RemoteInstrumentConfigItemC&);
};
} // namespace NCF
