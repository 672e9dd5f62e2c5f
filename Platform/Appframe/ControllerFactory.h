#pragma once

#include <memory>

namespace ABL {
class ControllerFactoryContainerC;
class ControllerFactoryI;
} // namespace ABL
namespace GUI {
class ControllerC;
}

namespace ABL {
class ControllerFactoryI {
public:
    explicit ControllerFactoryI(unsigned short controllerId);
    virtual ~ControllerFactoryI();

    // Null unless IsAvailable()
    virtual std::unique_ptr<GUI::ControllerC> CreateController(GUI::ControllerC* parent) = 0;

    // Default true
    virtual bool IsAvailable() const;
};
class ControllerFactoryContainerC {
public:
    static ControllerFactoryContainerC* Instance();

    // applId 0 in all registrations
    static bool RegisterFactory(unsigned short id, ControllerFactoryI* factory, unsigned short applId);

    // Guard as above
    static void UnRegisterFactory(unsigned short id, unsigned short applId,
                                  const ControllerFactoryI* factory = nullptr);

    static std::unique_ptr<GUI::ControllerC> CreateController(unsigned short id, unsigned short applId = 0,
                                                              GUI::ControllerC* parent = nullptr);
};

// A static object registers the controller
template <class ControllerT, unsigned short Id>
class ControllerFactoryC : public ControllerFactoryI {
public:
    ControllerFactoryC();
    ~ControllerFactoryC() override;

    // default-constructs; SetParent(parent) when one is given
    std::unique_ptr<GUI::ControllerC> CreateController(GUI::ControllerC* parent) override;
};
} // namespace ABL
