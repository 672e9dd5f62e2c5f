#pragma once

#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbTransaction.h"
#include "Screenkit/Host.h"

#include <filesystem>

// The card that is in goes, and the one that was put aside comes; an empty one at first.
inline void SwapCards()
{
    constexpr long PATIENCE_MS = 30000;
    const auto card = CDT::FIL::PathMapC::getRoot(1);
    const auto aside = card.parent_path() / "CardAside", out = card.parent_path() / "CardOut";
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    GUI::HostC::WaitIdle(PATIENCE_MS);
    std::filesystem::create_directories(aside);
    std::filesystem::rename(card, out);
    std::filesystem::rename(aside, card);
    std::filesystem::rename(out, aside);
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    GUI::HostC::WaitIdle(PATIENCE_MS);
}

// In the screen thread, while the card is out: a colleague changes the job in a copy, which takes its place.
inline void ChangeInOffice(const StringC& name, const std::function<void(ODM::DbDatabaseC&)>& change)
{
    namespace fs = std::filesystem;
    const auto card = CDT::FIL::PathMapC::getRoot(1) / "Job", office = card.parent_path().parent_path() / "Office";
    fs::create_directories(office);
    for (const auto& file : fs::directory_iterator(card)) {
        if (file.path().extension() == ".job")
            fs::copy_file(file, office / file.path().filename());
    }
    ODM::DbConnectionC connection;
    connection.Connect((office.string() + "/").c_str());
    ODM::DbDatabaseInfoC info;
    info.SetJobName(name);
    ODM::DbDatabaseC job;
    job.UseConnection(&connection);
    job.Open(info);
    const std::string file = job.GetDBName() + ".job";
    ODM::DbTransactionC transaction;
    transaction.Begin();
    change(job);
    transaction.Commit();
    job.Close();
    fs::copy_file(office / file, card / file, fs::copy_options::overwrite_existing);
    fs::remove_all(office);
}
