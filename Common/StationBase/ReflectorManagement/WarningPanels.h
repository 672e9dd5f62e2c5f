#pragma once

#include "Screenkit/StandardDialog.h"

#include <initializer_list>

// Why a reflector cannot be made or deleted. Show them with GUI::BaseDialogC::Show; OK closes them.
namespace WBL {
class ReflectorWarningC : public GUI::StandardDialogC {
public:
    // An empty text is half a line of space.
    ReflectorWarningC(unsigned short helpTok, const StringC& heading, std::initializer_list<StringC> lines);
    void OnF4Pressed() override;
};

class WarningPanel065C : public ReflectorWarningC {
public:
    explicit WarningPanel065C(const StringC& name);
};

class WarningPanel066C : public ReflectorWarningC {
public:
    WarningPanel066C();
};

class WarningPanel068C : public ReflectorWarningC {
public:
    explicit WarningPanel068C(const StringC& name);
};

class WarningPanel069C : public ReflectorWarningC {
public:
    WarningPanel069C();
};
} // namespace WBL
