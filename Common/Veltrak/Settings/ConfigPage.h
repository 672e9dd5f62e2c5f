#pragma once

#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/Screens.h"

namespace VK {
// A page of settings. A variant adds, drops and reorders lines by overriding the first two functions.
class ConfigPageC : public GUI::StandardDialogC {
public:
    // In place of a line's id
    static constexpr long SPACE = -1;

    void OnInitDialog() override;
    void RefreshControls() override;

protected:
    explicit ConfigPageC(long panelId);

    virtual std::vector<long> GetLineIds() const = 0;

    // The caller gives the line its id. Null: this instrument has no such line.
    virtual std::unique_ptr<L> CreateCtrl(long lineId) = 0;

    // After every refresh and every choice of the user: what depends on other lines
    virtual void FollowChoices() {}

    // The first value when the line is not there
    template <class Enum>
    Enum GetChoice(long lineId) const
    {
        const L* const line = GetLine(*this, lineId);
        return static_cast<Enum>(line ? std::max(line->GetSelectedId(), 0L) : 0);
    }

    static std::unique_ptr<L> MakeChoice(const GUI::TextT& label, GUI::ValueT value, std::vector<GUI::ChoiceT> choices);
    static std::unique_ptr<L> MakeDistance(const GUI::TextT& label, GUI::ValueT value, double min, double max);

private:
    OBS::MultipleObserverC m_oObserver{[this](unsigned short, unsigned long) { FollowChoices(); }, OBS::UM_IMMEDIATE};
};

// Announces what has changed when it closes.
class BaseConfigControllerC : public ABL::AppConfigControllerC {
protected:
    explicit BaseConfigControllerC(unsigned long modelId);
    void OnControllerClosed(long code) override;
};
} // namespace VK
