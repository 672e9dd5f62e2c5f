#pragma once

#include "Applications/Common/COGO/Screens/Host.h"
#include "Applications/Common/COGO/Shell/Config.h"
#include "Screenkit/Application.h"

namespace COG {
// Coordinate geometry: begin panel, menus, and the one configuration that its functions share
class CogoApplicationC : public HostC<GUI::ApplicationC> {
private:
    struct EntryT;
    class MenuC;

    void OnInitApplication() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnActiveDialogClosed(long id, long code) override;

    void AddMenus();
    void AddMenu(long id, unsigned short title, unsigned long number, const std::vector<EntryT>&);
    bool AddBeginPanel();
    void Start(unsigned short controller);
    EntryT Function(unsigned short selection, unsigned short text, unsigned short controller, bool isOffered = true);

    const UTL::RefPtrC<ConfigModelC> m_poConfig = UTL::MakeRef<ConfigModelC>();
};
} // namespace COG
