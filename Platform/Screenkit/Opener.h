#pragma once

#include "Screenkit/Controller.h"

#include <map>

namespace GUI {
// As a child of the owner, in place of a former one with that id. False: none was given, or it cannot run there
inline bool Open(AppBaseC& owner, long id, std::unique_ptr<ControllerC> screen)
{
    if (!screen)
        return false;
    owner.DestroyController(id);
    return owner.AddController(id, std::move(screen)) && owner.SetActiveController(id);
}

// A screen that is one dialog
inline std::unique_ptr<ControllerC> MakeScreenOf(std::unique_ptr<BaseDialogC> dialog)
{
    auto screen = std::make_unique<ControllerC>();
    screen->AddDialog(0, std::move(dialog), true);
    return screen;
}

// A controller or application whose children live for one use: each is opened with what is to happen when it closes.
template <class BaseT>
class OpenerC : public BaseT {
public:
    explicit OpenerC(unsigned long txtApplicationId) { this->SetTxtApplicationId(txtApplicationId); }

    template <class C>
    void Open(std::unique_ptr<C> child, std::type_identity_t<std::function<void(C&, long code)>> onClosed = {})
    {
        const long id = ++m_lLastId;
        auto* const opened = this->AddController(id, std::move(child));
        m_oOpen[id] = [opened, onClosed = std::move(onClosed)](long code) {
            if (onClosed)
                onClosed(*opened, code);
        };
        this->SetActiveController(id);
    }

protected:
    void OnActiveControllerClosed(long id, long code) override
    {
        const auto child = m_oOpen.extract(id);
        if (!child)
            return BaseT::OnActiveControllerClosed(id, code);
        child.mapped()(code);
        this->DestroyController(id);
        if (code == FunctionKeyI::EC_KEY_QUIT)
            OnChildQuit();
    }

    virtual void OnChildQuit() { this->Close(FunctionKeyI::EC_KEY_QUIT); }

private:
    std::map<long, std::function<void(long code)>> m_oOpen;
    long m_lLastId = 1000; // above the ids of children that stay
};
} // namespace GUI
