#pragma once

#include "Toolbox/Text.h"

namespace GUI {
class BaseDialogC;
}
namespace RCL {
class LayerC;
}

namespace VK {
// Titles and help texts by PanelIdT; some follow the active set-out type. Empty: none.
class PanelInfoC {
public:
    virtual ~PanelInfoC() = default;
    virtual StringC GetTitleStr(long panelId) const;
    virtual StringC GetHelpStr(long panelId) const;
};

// What the screens that view and edit a design call its lines, and which pages they have
class PanelInfoViewEditC {
public:
    virtual ~PanelInfoViewEditC() = default;
    virtual StringC GetTitleStr() const;
    virtual StringC GetNumStringlineStr() const;
    virtual unsigned GetNumStringline(const RCL::LayerC&) const;
    virtual StringC GetChainagePromptStr(const RCL::LayerC&) const;
    virtual StringC GetChainagePageStr(const RCL::LayerC&) const;
    virtual bool IsLayerPageVisible() const { return true; }
    virtual bool IsLinesPageVisible() const { return true; }
};

// Of the active variant; the road's while there is none
StringC GetDialogTitleStr(long panelId);
StringC GetDialogHelpStr(long panelId);

// Gives the dialog the panel's id, title and help, and the road's texts.
void SetPanel(GUI::BaseDialogC&, long panelId);
} // namespace VK
