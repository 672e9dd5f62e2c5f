#pragma once

#include "Screenkit/Controller.h"

#include <memory>

namespace GUI {
class AppBaseC;
class TabbedControllerC;
class TabbedDialogC;
} // namespace GUI

namespace GUI {
// One tabbed dialog whose pages are controllers or dialogs
class TabbedControllerC : public ControllerC {
public:
    explicit TabbedControllerC(AppBaseC* parent = nullptr);

    // Null: its CanRun refuses tabs
    template <class P>
    P* AddPage(std::unique_ptr<P>&&, unsigned long appl, unsigned short tabTok);

    template <class P>
    P* InsertPage(short index, std::unique_ptr<P>&&, unsigned long appl, unsigned short tabTok);

    // Null for a page that is only a dialog
    ControllerC* GetPageController(short index) const;

    TabbedDialogC* GetTabbedDialog() const;

    // One of the caller's class, before the first page
    void SetTabbedDialog(std::unique_ptr<TabbedDialogC>);

    // False: the tab stays
    virtual bool OnPreSelectTab(unsigned char page);

    virtual void OnTabChange(unsigned char page, unsigned char oldPage);
    virtual void OnPostSelectTab(unsigned char page);
};
} // namespace GUI
