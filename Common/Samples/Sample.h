#pragma once

#include "Jobstore/DbDatabase.h"

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

// Prepared data, for key sequences and for users who want to try an application. A library keeps its own in a folder
// Samples/, as static objects; the build finds them.
//
//     const SMP::SampleC s_oSite("site", [](SMP::CardC& card) {
//         card.AddJob(L"Site", 0, [](ODM::DbDatabaseC& job) { SMP::AddControlPoint(job, L"P1", 2000, 1000, 100); });
//     });
namespace SMP {
// An empty memory card for a sample to fill. Failures are thrown.
class CardC {
public:
    explicit CardC(std::filesystem::path root);

    // Fill runs inside a transaction. The sub kind is that of ODM::DbDatabaseInfoC.
    void AddJob(const StringC& name, long subKind, const std::function<void(ODM::DbDatabaseC&)>& fill);

    // "Data/XML/Bypass.xml"
    void AddFile(const std::filesystem::path& name, std::string_view content);

    // For what makes jobs and files by itself
    ODM::DbConnectionC& GetJobs() { return m_oJobs; }
    const std::filesystem::path& GetRoot() const { return m_oRoot; }

private:
    const std::filesystem::path m_oRoot;
    ODM::DbConnectionC m_oJobs;
};

// Inside a transaction. Without height when that is NaN
ODM::DbTechnicalPointRefC AddControlPoint(ODM::DbDatabaseC&, const StringC& id, double east, double north,
                                          double height);

// Jobs and files. Build runs before the instrument is switched on.
struct SampleC {
    SampleC(const std::string& name, std::function<void(CardC&)> build);
};

// One that takes another's place, with the same names: for the key sequence that asks for it only.
struct VariantC {
    VariantC(const std::string& name, std::function<void(CardC&)> build);
};

// What a key sequence needs done before its first key, such as settings, the active job or a station. It runs in the
// screen thread and shows no message.
struct StepC {
    StepC(const std::string& name, std::function<void()> run);
};

// Without the variants: all of them have room on one card.
std::vector<std::string> GetSampleNames();

// Onto the instrument's card, whole or not at all. False: the card has one of its files or job names already. Throws
// for an unknown name and when it fails.
bool Lay(const std::string& sample);

// Throws for an unknown name.
const std::function<void()>& GetStep(const std::string& name);
} // namespace SMP
