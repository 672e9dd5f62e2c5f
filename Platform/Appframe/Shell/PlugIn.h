#pragma once

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/StartApplication.h"
#include "Toolbox/VersionInfo.h"

namespace ABL {
class PlugInI {
public:
    virtual ~PlugInI() = default;
    virtual SDI::VersionInfoC GetVersion() const = 0;
};

// The one static object of an application's plug-in: offers the application as the command of its number, named by its
// texts 0 (command lists) and 1 (menus).
template <class ApplicationT, unsigned long Number, class TesterT = DefaultExecuteTesterC>
class PlugInC : public ApplicationCommandFactoryC<ApplicationT, Number, CT_Application, 0, 1, Number, TesterT>,
                public PlugInI {
public:
    explicit PlugInC(const SDI::VersionInfoC& version) : m_oVersion(version) {}
    SDI::VersionInfoC GetVersion() const override { return m_oVersion; }

    // For the plug-in's exported function Start<Number>; see StartApplication
    static unsigned long Start(int a, int b)
    {
        return StartApplication(std::make_unique<ApplicationT>(), std::make_unique<TesterT>(), Number, a, b);
    }

private:
    const SDI::VersionInfoC m_oVersion;
};
} // namespace ABL
