#pragma once

#include "Screenkit/StandardDialog.h"

#include <vector>

namespace WBL {
// The lines of a backsight. What the user enters there, he enters in face I; in face II a key or tap says so.
class BacksightLinesC : public GUI::StandardDialogC {
public:
    void AllowChanges(bool isFace1);
    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool OnMouseClick(bool inside, bool penDown, const GUI::PointT&) override;

protected:
    explicit BacksightLinesC(std::vector<long> entered) : m_vecEntered(std::move(entered)) {}

private:
    // When the line with the focus is locked; true: told
    bool TellLocked() const;

    const std::vector<long> m_vecEntered;
};
} // namespace WBL
