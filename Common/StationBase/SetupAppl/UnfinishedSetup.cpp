#include "Common/StationBase/SetupAppl/UnfinishedSetup.h"

#include "Appframe/Measuring/Stations.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Files/Archive.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/DynamicSetup.h"
#include "NimboCore/Sensor/Config.h"
#include "Registry/Commands.h"
#include "Registry/Messages604.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
constexpr unsigned long KEY_FormerSetup = 1;
constexpr std::size_t MAX_Bytes = 1024;

struct NoteT {
    // Of the setup that is being made. The former one is in force while another program stands above that.
    // Without a former record: of the setup that was undone, until the user has heard of it
    StringC station;

    // The record of the former setup; empty: none is being made
    std::vector<unsigned char> former;
};

void Store(const NoteT& note)
{
    constexpr unsigned long VERSION = 2;
    CPI::SystemArchiveC archive(CMD::Setup, KEY_FormerSetup, VERSION);
    archive << note.station;
    for (const auto byte : note.former)
        archive << byte;
    UTL_VERIFY(archive.Store());
}

NoteT Load()
{
    NoteT note;
    CPI::SystemArchiveC archive(CMD::Setup, KEY_FormerSetup);
    if (!archive.Load())
        return note;
    if (archive.GetVersionNumber() > 1)
        archive >> note.station;
    for (unsigned char byte = 0; (archive >> byte).IsGood();)
        note.former.push_back(byte);
    return note;
}
} // namespace

void NoteUnfinishedSetup(const WPI::InstrumentSetupC& former, const StringC& station)
{
    NoteT note{station, std::vector<unsigned char>(MAX_Bytes)};
    CCF::RecordStreamC stream(note.former.data(), note.former.size(), WPI::InstrumentSetupC::VERSION);
    WPI::InstrumentSetupC(former).Fields(stream);
    note.former.resize(stream.GetLength());
    if (UTL_VERIFY(stream.IsGood()))
        Store(note);
}

void ForgetUnfinishedSetup()
{
    if (const auto note = Load(); !note.station.empty() || !note.former.empty())
        Store({});
}

void GiveUpUnfinishedSetup()
{
    if (!Load().former.empty())
        Store({});
}

void UndoUnfinishedSetup()
{
    auto [station, record] = Load();
    if (record.empty())
        return;
    WPI::InstrumentSetupC former;
    CCF::RecordStreamC stream(record.data(), record.size());
    former.Fields(stream);
    WPI::InstrumentSetupC unfinished;
    if (station.empty() && unfinished.Get())
        station = unfinished.GetStationId();
    if (station != former.GetStationId())
        DeleteUnfinishedStation(station);
    UTL_VERIFY(stream.IsGood() && ActivateRemoteWmxIntrumentSetup(&former));
    Store({station, {}});
}

void TellInterruptedSetup()
{
    using GUI::FunctionKeyI;
    const auto [interrupted, former] = Load();
    if (interrupted.empty() || !former.empty())
        return;
    Store({});
    WPI::InstrumentSetupC setup;
    if (!UTL_VERIFY(setup.Get()))
        return;
    GUI::MessageDialogC message;
    const auto text = ABL::IsUnplaced(setup, setup.GetStationPosition())
                          ? ABL::MsgDefC(MSG604::FirstSetupInterrupted, interrupted)
                          : ABL::MsgDefC(MSG604::SetupInterrupted, interrupted, setup.GetStationId());
    text.ApplyTo(message);
    message.SetFunctionKey(FunctionKeyI::F1, {TXT::CONT});
    message.SetFunctionKey(FunctionKeyI::F4, {TXT::SETUP});
    message.Execute();
    if (message.GetResultAsFK() == FunctionKeyI::F4)
        GUI::DesktopC::Post([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Setup); });
}
} // namespace WBL
