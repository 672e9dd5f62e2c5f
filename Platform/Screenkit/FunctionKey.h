#pragma once

#include "Screenkit/Controls/TextCtrl.h"

#include <array>
#include <concepts>
#include <functional>
#include <optional>

namespace GUI {

// Receives keys; all empty but SHIFT F1
class FunctionKeyI {
public:
    enum FncKeys : short { FK_NONE = -1, F1 = 0, F2, F3, F4, F5, F6, SHF1 = 6, SHF2, SHF3, SHF4, SHF5, SHF6 };

    // Exit codes of screens
    enum : long { EC_KEY_CONT = 1, EC_KEY_ESC = 2, EC_KEY_QUIT = 3 };

    virtual ~FunctionKeyI() = default;
    virtual void OnF1Pressed() {}
    virtual void OnF2Pressed() {}
    virtual void OnF3Pressed() {}
    virtual void OnF4Pressed() {}
    virtual void OnF5Pressed() {}
    virtual void OnF6Pressed() {}

    // HELP: shows the active dialog's help text
    virtual void OnSHF1Pressed();

    virtual void OnSHF2Pressed() {}
    virtual void OnSHF3Pressed() {}
    virtual void OnSHF4Pressed() {}
    virtual void OnSHF5Pressed() {}
    virtual void OnSHF6Pressed() {}
};

// One key of the key bar
struct FKDef {
    // Blank: no label, does nothing, hides what lies below
    FKDef() = default;

    // Null: whoever defines the key
    FKDef(const TextT& label, bool enabled = true, FunctionKeyI* handler = nullptr)
        : label(label), enabled(enabled), handler(handler)
    {}

    // {311, 10040}
    template <std::integral A>
    requires(!std::same_as<A, bool>) FKDef(int tok, A appl) : FKDef(TextT(tok, appl)) {}

    TextT label;
    bool enabled = true;
    FunctionKeyI* handler = nullptr;

    // When set, runs in place of the handler's function
    std::function<void()> action;

    // Token 0xFFFF and no text
    bool IsBlank() const { return label.IsEmpty(); }
};

// Defines keys; base of applications, controllers, dialogs, tables
class FunctionKeyEventI : public FunctionKeyI {
public:
    FunctionKeyEventI() = default;
    ~FunctionKeyEventI() override;

    // 0..5 F1..F6, 6..11 SHIFT F1..F6
    void SetFunctionKey(short key, const FKDef&);

    void SetFunctionKey(short key, const TextT& label, std::function<void()> action);
    FKDef GetFunctionKey(short key) const;

    // Keeps the rest of the definition; without one: nothing
    void EnableFunctionKey(short key, bool);

    // As a blank definition
    void HideFunctionKey(short key);

    // None defined: the keys below show through
    void ResetFunctionKeys();

    // Called when these keys come into force; show them anew
    virtual void ActivateFunctionKeys();

    virtual void DeactivateFunctionKeys() {}

    // As defined here; empty: what lies below shows through
    const std::optional<FKDef>& GetDefinition(short key) const;

private:
    std::array<std::optional<FKDef>, 12> m_aoKeys;
};
} // namespace GUI
using GUI::FKDef;
using FncKeys = GUI::FunctionKeyI::FncKeys;
