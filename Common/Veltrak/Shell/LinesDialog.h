#pragma once

#include "Common/Veltrak/Shell/Screens.h"

namespace VK {
// A dialog whose lines depend on the method, the settings and each other. RefreshControls builds it anew when the list
// of their ids has changed. What the user enters or chooses is stored at once, by the line's own binding.
class LinesDialogC : public GUI::StandardDialogC {
public:
    static constexpr long EMPTY_LINE = 0, HALF_LINE = 1;

    explicit LinesDialogC(PanelIdT);
    void RefreshControls() override;

protected:
    virtual std::vector<long> GetCtrlIds() const = 0;

    // Null: left out
    virtual std::unique_ptr<GUI::BaseCtrlC> CreateCtrl(long id) = 0;

    // The user has changed that line, and its value is stored.
    virtual void OnValueChanged(long) {}

    virtual void OnListRequested(long) {}

    // Calls OnValueChanged; later where what is entered counts later
    virtual void TellOfChange(long id) { OnValueChanged(id); }

    // At the next refresh, though the ids are the same
    void RequestRebuild() { m_alShown.clear(); }

private:
    void Rebuild();
    void OnLineEvent(unsigned short event, unsigned long id);

    std::vector<long> m_alShown;
    OBS::MultipleObserverC m_oLineObserver{&LinesDialogC::OnLineEvent, this, OBS::UM_IMMEDIATE};
};
} // namespace VK
