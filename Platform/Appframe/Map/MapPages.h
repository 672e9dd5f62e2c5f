#pragma once

#include "Appframe/Map/MapController.h"

#include <functional>

namespace ABL {
// Pages of which one is a map: it is drawn and fitted each time that it comes to the front.
template <class TabsC>
class MapPagesC : public TabsC {
public:
    template <class... Args>
    explicit MapPagesC(std::function<void()> draw, Args&&... args)
        : TabsC(std::forward<Args>(args)...), m_fnDraw(std::move(draw))
    {}

    bool OnPreSelectTab(unsigned char page) override
    {
        if (auto* const map = dynamic_cast<MapDialogC*>(this->GetDialogAtTabIndex(page))) {
            m_fnDraw();
            map->SetInitialRect();
        }
        return TabsC::OnPreSelectTab(page);
    }

private:
    const std::function<void()> m_fnDraw;
};
} // namespace ABL
