#pragma once

#include "Screenkit/Model.h"

#include <memory>

namespace ABL {
class ComboLineFactoryContainerC;
class ComboLineFactoryI;
class MeasCtrlBaseC;
class SurveyModelC;
} // namespace ABL
namespace GUI {
class ComboLineCtrlC;
}
namespace OBS {
class SubjectC;
}

namespace ABL {
class ComboLineFactoryI {
public:
    ComboLineFactoryI(unsigned short lineId, unsigned short nameTok, long reserved = 0);
    virtual ~ComboLineFactoryI();

    // How the line is offered in lists
    virtual unsigned short GetNameTok() const;

    // Null when not available
    virtual std::unique_ptr<GUI::ComboLineCtrlC> Create() = 0;

    // True
    virtual bool IsAvailable() const;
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

    static std::unique_ptr<GUI::ComboLineCtrlC> CreateComboLineCtrl(unsigned short lineId, GUI::ModelC* model,
                                                                    unsigned long appl = 0);
};

template <class CtrlC, unsigned short LineId, unsigned short NameTok, long Reserved = 0, unsigned long Appl = 0>

// A static object registers the line
class ComboLineFactoryC : public ComboLineFactoryI {
public:
    ComboLineFactoryC();
    ~ComboLineFactoryC() override;
    std::unique_ptr<GUI::ComboLineCtrlC> Create() override;
};

// Second base of lines that follow a survey model
class MeasCtrlBaseC : public GUI::ModelHandlerC {
public:
    // Null when none is set
    SurveyModelC* GetModel() const;

protected:
    // Notifications: ModelMessage
    void AttachModel(OBS::SubjectC*);

    // Notifications: GuiCtrlMessage
    void AttachGuiCtrl(OBS::SubjectC*);

    // Notifications: UtilCtrlMessage
    void AttachUtil(OBS::SubjectC*);

    // All four: nothing
    virtual void ModelMessage(unsigned short code, unsigned long value);

    virtual void GuiCtrlMessage(unsigned short code, unsigned long value);
    virtual void UtilCtrlMessage(unsigned short code, unsigned long value);
    virtual void OnAccessRestrictionChanged();
};
} // namespace ABL
namespace GUI {
using ABL::ComboLineFactoryContainerC;
}
