#pragma once

#include "Screenkit/Controller.h"
#include "Screenkit/TabbedDialog.h"

#include <memory>
#include <vector>

namespace GUI {
// One tabbed dialog whose pages are controllers or dialogs. Pages are numbered from 0; the ids of AddController are
// free for children that cover the whole screen.
class TabbedControllerC : public ControllerC {
public:
    explicit TabbedControllerC(AppBaseC* parent = nullptr);
    ~TabbedControllerC() override;

    // Null: its CanRun refuses tabs
    template <class P>
    P* AddPage(std::unique_ptr<P>&& poPage, unsigned long appl, unsigned short tabTok)
    {
        return InsertPage(GetTabbedDialog()->GetPageCount(), std::move(poPage), appl, tabTok);
    }

    template <class P>
    P* InsertPage(short index, std::unique_ptr<P>&& poPage, unsigned long appl, unsigned short tabTok)
    {
        return TakePage(index, poPage.get(), TextT(tabTok, appl)) ? poPage.release() : nullptr;
    }

    // Null for a page that is only a dialog
    ControllerC* GetPageController(short index) const;

    TabbedDialogC* GetTabbedDialog() const { return m_poTabbedDialog; }

    // One of the caller's class, before the first page
    void SetTabbedDialog(std::unique_ptr<TabbedDialogC>);

    ControllerC* GetActiveController() const override;
    bool ConfirmClose(bool byUser) override;
    void OnControllerActivated() override;
    void Run() override;

    // False: the tab stays
    virtual bool OnPreSelectTab(unsigned char page);

    // Old page 255: the first one shown after a run
    virtual void OnTabChange(unsigned char page, unsigned char oldPage);
    virtual void OnPostSelectTab(unsigned char page);

private:
    friend class ControllerC;

    bool TakePage(short index, ControllerC*, const TextT& tab);
    bool TakePage(short index, BaseDialogC*, const TextT& tab);
    std::vector<ControllerC*> GetOpenControllers() const override;
    void EndPages(long code) override;
    void RunPages();

    std::vector<std::unique_ptr<ControllerC>> m_vpoPages;
    TabbedDialogC* m_poTabbedDialog = nullptr;
};
} // namespace GUI
