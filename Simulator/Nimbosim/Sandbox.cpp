#include "Simulator/Nimbosim/Sandbox.h"

#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Screenkit/Host.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/HostSettings.h"

#include <QDir>

using BSS::HAL::SimulationC;
using BSS::UTI::RegistryC;
using CDT::FIL::PathMapC;

namespace {
constexpr unsigned short INTERNAL = 0, CARD = 1;

void Use(const std::filesystem::path& oData, const std::filesystem::path& oSettings, bool bCard, bool bRemoteControl)
{
    PathMapC::setRoots(oData, oData / "Card");
    RegistryC::Instance().SetFile(oSettings);
    SimulationC::Instance().InsertCard(bCard);
    SimulationC::Instance().AttachRemoteControl(bRemoteControl);
}
} // namespace

SandboxC::SandboxC()
    : m_oFolder(QDir::tempPath() + "/wmx6271-simulator-XXXXXX"),
      m_oData(PathMapC::getRoot(INTERNAL).parent_path()),
      m_oSettings(RegistryC::Instance().GetFile()),
      m_bCard(SimulationC::Instance().IsMemoryAvailable(CARD)),
      m_bRemoteControl(SimulationC::Instance().IsRemoteControlAttached())
{
    if (!m_oFolder.isValid())
        throw std::runtime_error(m_oFolder.errorString().toStdString());
    const std::filesystem::path oOwn = m_oFolder.path().toStdString();
    Use(oOwn, oOwn / "settings.ini", true, false);
    CompleteHostSettings();
    GUI::HostC::SetScreenshotFolder(oOwn);
}

SandboxC::~SandboxC()
{
    Use(m_oData, m_oSettings, m_bCard, m_bRemoteControl);
    GUI::HostC::SetScreenshotFolder(GetScreenshotFolder().toStdString());
}
