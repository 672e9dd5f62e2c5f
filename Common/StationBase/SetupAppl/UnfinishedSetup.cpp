#include "Common/StationBase/SetupAppl/UnfinishedSetup.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Files/Archive.h"
#include "Common/StationBase/MeasCtrl/Functions.h"
#include "Common/StationBase/SetupAppl/DynamicSetup.h"
#include "NimboCore/Wpi/Config.h"
#include "Registry/Commands.h"
#include "Registry/Messages604.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using BytesT = std::vector<unsigned char>;

constexpr unsigned long KEY_FormerSetup = 1;
constexpr std::size_t MAX_Bytes = 1024;

void Store(const BytesT& record)
{
    CPI::SystemArchiveC archive(CMD::SetupAppC, KEY_FormerSetup, 1);
    for (const auto byte : record)
        archive << byte;
    UTL_VERIFY(archive.Store());
}

// The station of the setup that was undone, until the user has heard of it
StringC s_strInterrupted;

// Empty: none
BytesT Load()
{
    BytesT record;
    CPI::SystemArchiveC archive(CMD::SetupAppC, KEY_FormerSetup);
    unsigned char byte = 0;
    if (archive.Load())
        while ((archive >> byte).IsGood())
            record.push_back(byte);
    return record;
}
} // namespace

void NoteUnfinishedSetup(const WPI::InstrumentSetupC& former)
{
    BytesT record(MAX_Bytes);
    CCF::RecordStreamC stream(record.data(), record.size(), WPI::InstrumentSetupC::VERSION);
    WPI::InstrumentSetupC(former).Fields(stream);
    record.resize(stream.GetLength());
    if (UTL_VERIFY(stream.IsGood()))
        Store(record);
}

void ForgetUnfinishedSetup()
{
    s_strInterrupted.clear();
    if (!Load().empty())
        Store({});
}

void UndoUnfinishedSetup()
{
    const auto record = Load();
    if (record.empty())
        return;
    WPI::InstrumentSetupC former;
    CCF::RecordStreamC stream(record.data(), record.size());
    former.Fields(stream);
    WPI::InstrumentSetupC unfinished;
    if (unfinished.Get() && unfinished.GetStationId() != former.GetStationId())
        DeleteUnfinishedStation(unfinished.GetStationId());
    s_strInterrupted = unfinished.GetStationId();
    UTL_VERIFY(stream.IsGood() && ActivateRemoteWmxIntrumentSetup(&former));
    Store({});
}

void TellInterruptedSetup()
{
    using GUI::FunctionKeyI;
    const auto interrupted = std::exchange(s_strInterrupted, {});
    WPI::InstrumentSetupC setup;
    if (interrupted.empty() || !UTL_VERIFY(setup.Get()))
        return;
    GUI::MessageDialogC message;
    ABL::MsgDefC(MSG604::SetupInterrupted, interrupted, setup.GetStationId()).ApplyTo(message);
    message.SetFunctionKey(FunctionKeyI::F1, {TXT::CONT});
    message.SetFunctionKey(FunctionKeyI::F4, {TXT::SETUP});
    message.Execute();
    if (message.GetResultAsFK() == FunctionKeyI::F4)
        GUI::DesktopC::Post([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::SetupAppC); });
}
} // namespace WBL
