#pragma once

#include "Screenkit/Controller.h"

#include <memory>

namespace ABL {
class ControllerFactoryI {
public:
    virtual ~ControllerFactoryI();

    // Null unless IsAvailable()
    virtual std::unique_ptr<GUI::ControllerC> CreateController(GUI::ControllerC* parent) = 0;

    // Default true
    virtual bool IsAvailable() const;
};

class ControllerFactoryContainerC {
public:
    static ControllerFactoryContainerC* Instance();

    // Not owned; false when the id is taken: the first stays. applId is 0 in all registrations
    static bool RegisterFactory(unsigned short id, ControllerFactoryI* factory, unsigned short applId);

    // With a factory: only when it is the registered one
    static void UnRegisterFactory(unsigned short id, unsigned short applId,
                                  const ControllerFactoryI* factory = nullptr);

    // It is registered and can be made now
    static bool IsAvailable(unsigned short id, unsigned short applId = 0);

    // Null when unknown or not available
    static std::unique_ptr<GUI::ControllerC> CreateController(unsigned short id, unsigned short applId = 0,
                                                              GUI::ControllerC* parent = nullptr);
};

// A static object registers the controller
template <class ControllerT, unsigned short Id>
class ControllerFactoryC : public ControllerFactoryI {
public:
    ControllerFactoryC() { ControllerFactoryContainerC::RegisterFactory(Id, this, 0); }
    ~ControllerFactoryC() override { ControllerFactoryContainerC::UnRegisterFactory(Id, 0, this); }

    std::unique_ptr<GUI::ControllerC> CreateController(GUI::ControllerC* parent) override
    {
        if (!IsAvailable())
            return nullptr;
        auto controller = std::make_unique<ControllerT>();
        if (parent)
            controller->SetParent(parent);
        return controller;
    }
};
} // namespace ABL
