#pragma once

#include "Applications/Common/Trellan/Shell/Ids.h"
#include "Registry/Texts.h"
#include "Screenkit/Opener.h"

namespace VKE {
class ChangeHolderC {
public:
    // No open screen holds a change, or the user gives it up.
    static bool MayQuit();

protected:
    ~ChangeHolderC() = default;

    // It holds something that is not in the road yet.
    virtual bool IsChanged() const { return m_bChanged; }
    bool MayDropChange() const;

    bool m_bChanged = false;
};

// A screen with CONT that asks before ESC loses a change
template <class BaseT>
class EditorC : public GUI::OpenerC<BaseT>, public ChangeHolderC {
protected:
    EditorC() : GUI::OpenerC<BaseT>(APPLICATION)
    {
        this->SetFunctionKey(this->F1, {TXT::CONT});
        this->HideFunctionKey(this->SHF2);
    }

    bool ConfirmClose(bool byUser) override { return !byUser || MayDropChange(); }
    void OnF1Pressed() override { this->Close(this->EC_KEY_CONT); }
};
} // namespace VKE
