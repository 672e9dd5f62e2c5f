#pragma once

#include "Common/Veltrak/Shell/MenuConfig.h"
#include "Toolbox/Observer.h"

#include <array>

namespace VK {
// The information page of one set-out method: the lines that it offers, and the user's 16 of them in the active
// configuration set.
class InfoPageConfigC {
public:
    using MaskT = std::array<long, 16>;

    // Both kinds of empty line are offered behind the lines; half ones fill up the defaults.
    InfoPageConfigC(long setoutType, unsigned short nameTok, MenuConfigC lines, const std::vector<long>& defaults);
    virtual ~InfoPageConfigC() = default;

    // One of the road's own lines, to be offered by any variant
    static MenuItemT GetRoadLine(long lineId);

    long GetSetoutType() const { return m_lSetoutType; }
    unsigned short GetSetoutNameTok() const { return m_unNameTok; }

    // A line without a token has that of its factory.
    const MenuConfigC& GetLines() const { return m_aoLines; }

    // Null: not offered
    const MenuItemT* FindLine(long lineId) const;

    const MaskT& GetDefaultMask() const { return m_alDefaults; }

    // Only lines that are offered
    MaskT LoadInfoMask() const;

    // Announces EV_InfoMaskStored.
    bool StoreInfoMask(const MaskT&);

    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    const long m_lSetoutType;
    const unsigned short m_unNameTok;
    MenuConfigC m_aoLines;
    MaskT m_alDefaults;
    OBS::SubjectC m_oSubject;
};
} // namespace VK
