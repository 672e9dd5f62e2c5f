#pragma once

#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/Model.h"
#include "Toolbox/Observer.h"

#include <memory>

namespace GUI {
class StandardDialogC;
}

// Lines that screens, display masks and information pages know by number. The same number may exist for several
// applications; 0 stands for the system's own.
namespace ABL {
class ComboLineFactoryI {
public:
    ComboLineFactoryI(unsigned short lineId, unsigned short nameTok, long reserved = 0);
    virtual ~ComboLineFactoryI() = default;

    // How the line is offered in lists
    virtual unsigned short GetNameTok() const { return m_unNameTok; }
    unsigned short GetLineId() const { return m_unLineId; }

    // Null when not available
    virtual std::unique_ptr<GUI::ComboLineCtrlC> Create() = 0;

    virtual bool IsAvailable() const { return true; }

private:
    const unsigned short m_unLineId;
    const unsigned short m_unNameTok;
};

class ComboLineFactoryContainerC {
public:
    static ComboLineFactoryContainerC* Instance();

    // Not owned; false when taken
    static bool RegisterFactory(unsigned short lineId, ComboLineFactoryI*, unsigned long appl = 0);

    // With a factory: only when it is the registered one
    static void UnRegisterFactory(unsigned short lineId, unsigned long appl = 0, const ComboLineFactoryI* = nullptr);

    // Null: unknown
    static ComboLineFactoryI* GetFactory(unsigned short lineId, unsigned long appl = 0);

    // The line, following the model when one is given. Null: unknown, not available, or it refuses the model
    static std::unique_ptr<GUI::ComboLineCtrlC> CreateComboLineCtrl(unsigned short lineId, GUI::ModelC* model,
                                                                    unsigned long appl = 0);

    struct LineT {
        unsigned short id;
        unsigned long appl;
        unsigned short nameTok;
    };

    // Those that can be made now and have a name, by application and number
    static std::vector<LineT> GetAvailable();
};

// Adds the line of that number on the model, with the number as its id. Null: it cannot be made
GUI::ComboLineCtrlC* AddNumberedLine(GUI::StandardDialogC&, unsigned short lineId, GUI::ModelC* model);

// A static object registers the line
template <class CtrlC, unsigned short LineId, unsigned short NameTok, long Reserved = 0, unsigned long Appl = 0>
class ComboLineFactoryC : public ComboLineFactoryI {
public:
    ComboLineFactoryC() : ComboLineFactoryI(LineId, NameTok, Reserved)
    {
        ComboLineFactoryContainerC::RegisterFactory(LineId, this, Appl);
    }
    ~ComboLineFactoryC() override { ComboLineFactoryContainerC::UnRegisterFactory(LineId, Appl, this); }
    std::unique_ptr<GUI::ComboLineCtrlC> Create() override { return std::make_unique<CtrlC>(); }
};

} // namespace ABL
namespace GUI {
using ABL::ComboLineFactoryContainerC;
}
