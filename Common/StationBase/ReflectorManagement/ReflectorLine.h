#pragma once

#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Toolbox/Text.h"

#include <memory>

namespace WBL {
class ReflectorListIteratorC;

// Name in the user's language
StringC GetReflectorNameStr(const WPI::MeasConfigC::ReflectorDefinitionC&);

// Choice of a reflector, with NEW, EDIT, DEL in its list
class ReflectorComboLineC : public GUI::ComboLineCtrlC {
public:
    // Not owned; edited in place, put into force by its owner
    explicit ReflectorComboLineC(WPI::MeasConfigC* = nullptr);
    ~ReflectorComboLineC() override;

    // While the list is open: nothing
    void SetData(WPI::MeasConfigC*);

    // Its name is the one for MeasConfigC::SetReflector
    bool GetSelectedReflector(WPI::MeasConfigC::ReflectorDefinitionC&) const;

    // False: there is none of that name any more
    bool SetSelectedReflector(const StringC& name);

    // The line's user reflectors replace the target's
    void GetReflectorDefinitionList(WPI::MeasConfigC* target) const;

    // The list works on the configuration meanwhile: leave that alone
    bool IsListOpen() const;

private:
    // The input stands on it, so it goes last.
    const std::unique_ptr<ReflectorListIteratorC> m_poReflectors;
};
} // namespace WBL
