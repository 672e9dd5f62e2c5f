#pragma once

namespace GUI {
// A dialog that looks at the keys for the field that is being edited on it
class EditKeysI {
public:
    virtual ~EditKeysI() = default;

    // False: the field does not get it
    virtual bool OnEditKey(wchar_t key, bool pressed) = 0;
};
} // namespace GUI
