#pragma once

#include "Screenkit/Lines.h"
#include "Screenkit/Model.h"
#include "Toolbox/Observer.h"

#include <functional>
#include <vector>

namespace ABL {
// Settings that depend on each other. Every edit goes into the model at once, then all lines show the model anew; so a
// value that the user has not touched stays as it is, also one that its list does not offer.
//     AddChoice(TXT::Mode, &model.mode, {{TXT::On, 1}, {TXT::Off, 0}});
//     Add({.kind = L::IC_Integer, .label = TXT::Time, .value = &model.time}, {.enabled = [&] { return model.mode; }});
class SettingsPageC : public GUI::StandardDialogC {
public:
    using L = GUI::ComboLineCtrlC;

    struct RuleT {
        // Empty: always
        std::function<bool()> enabled{};
        std::function<bool()> visible{};

        // After the model has got what the user changed
        std::function<void()> changed{};
    };

    // An entry of a list: ids are 0 or more
    struct EntryT {
        GUI::TextT text;
        long id;
        bool isOffered = true;
    };
    using EntriesT = std::vector<EntryT>;

    // The model outlives the page
    explicit SettingsPageC(GUI::ModelC& model);

    // The page gives the lines their ids
    L* Add(const GUI::LineT&, RuleT);
    L* Add(const GUI::LineT& line) { return Add(line, {}); }
    L* AddChoice(const GUI::TextT& label, GUI::ValueT, const EntriesT&, RuleT);
    L* AddChoice(const GUI::TextT& label, GUI::ValueT value, const EntriesT& entries)
    {
        return AddChoice(label, std::move(value), entries, {});
    }
    L* AddSlider(const GUI::TextT& label, std::function<long()> get, std::function<void(long)> set, long min, long max,
                 RuleT);
    GUI::TextCtrlC* AddText(const GUI::TextT&);

    // In place of those that the list has
    static void Offer(L&, const EntriesT&);

    void RefreshControls() override;

    // The model has all values already: it is only marked to be stored
    void UpdateData() override;

private:
    struct RowT {
        L* line;
        GUI::BaseCtrlC::CtrlStateT state;
        RuleT rule;
    };
    void OnLineEvent(unsigned short event, unsigned long id);

    GUI::ModelC& m_oModel;
    std::vector<RowT> m_vecRows;
    OBS::MultipleObserverC m_oLineObserver{&SettingsPageC::OnLineEvent, this, OBS::UM_IMMEDIATE};
};
} // namespace ABL
