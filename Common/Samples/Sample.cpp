#include "Common/Samples/Sample.h"

#include "Baselink/Files/PathMap.h"
#include "Baselink/Loader.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"

#include <dlfcn.h>
#include <fstream>
#include <set>

namespace SMP {
namespace {
namespace fs = std::filesystem;
constexpr const char* JOB_FOLDER = "Job";

template <class F>
using TableT = std::map<std::string, std::function<F>>;

template <class F>
TableT<F>& GetTable()
{
    static TableT<F>& table = *new TableT<F>; // outlives the modules that its functions lie in
    return table;
}

std::set<std::string>& GetVariants()
{
    static std::set<std::string>& variants = *new std::set<std::string>;
    return variants;
}

// A module that does not load is told of; its names are then unknown.
void LoadModules()
{
    std::error_code noFolder;
    for (const auto& module : fs::directory_iterator(LOD::LibraryC::GetFolder() / "samples", noFolder)) {
        if (module.path().extension() == ".so" && !dlopen(module.path().c_str(), RTLD_NOW))
            std::fprintf(stderr, "%s\n", dlerror());
    }
}

template <class F>
const std::function<F>& Find(const std::string& name)
{
    LoadModules();
    const auto found = GetTable<F>().find(name);
    if (found == GetTable<F>().end())
        throw std::runtime_error("There is no sample or step \"" + name + "\".");
    return found->second;
}

struct ScratchFolderT {
    explicit ScratchFolderT(fs::path folder) : path(std::move(folder)) { fs::remove_all(path); }
    ~ScratchFolderT()
    {
        std::error_code ignored;
        fs::remove_all(path, ignored);
    }
    const fs::path path;
};

std::vector<fs::path> ListFiles(const fs::path& root)
{
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
        if (entry.is_regular_file())
            files.push_back(entry.path().lexically_relative(root));
    }
    return files;
}

bool ShareAJobName(CardC& a, CardC& b)
{
    const auto present = b.GetJobs().ListDatabases();
    return std::ranges::any_of(a.GetJobs().ListDatabases(), [&](const auto& job) {
        return std::ranges::any_of(present, [&](const auto& other) {
            return UTL::Compare(job.info.GetJobName(), other.info.GetJobName(), true) == 0;
        });
    });
}
} // namespace

CardC::CardC(fs::path root) : m_oRoot(std::move(root))
{
    fs::create_directories(m_oRoot / JOB_FOLDER);
    m_oJobs.Connect((m_oRoot / JOB_FOLDER).c_str());
}

void CardC::AddJob(const StringC& name, long subKind, const std::function<void(ODM::DbDatabaseC&)>& fill)
{
    ODM::DbDatabaseInfoC info;
    info.SetJobName(name);
    info.SetSubKind(subKind);
    m_oJobs.CreateDatabase(info);
    ODM::DbDatabaseC job;
    job.UseConnection(&m_oJobs);
    job.Open(info);
    ODM::DbTransactionC transaction;
    transaction.Begin(true, false);
    fill(job);
    transaction.Commit();
}

void CardC::AddFile(const fs::path& name, std::string_view content)
{
    fs::create_directories((m_oRoot / name).parent_path());
    if (!(std::ofstream(m_oRoot / name, std::ios::binary) << content << std::flush))
        throw std::runtime_error("The file " + name.string() + " cannot be written.");
}

ODM::DbTechnicalPointRefC AddControlPoint(ODM::DbDatabaseC& job, const StringC& id, double east, double north,
                                          double height)
{
    const bool hasHeight = !std::isnan(height);
    SDI::PositionC position(hasHeight ? SDI::LOCAL_GRID : SDI::LOCAL_GRID_2D, {north, east, hasHeight ? height : 0});
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    auto* const owner = ODM::DbAbstractPointC::CreateAbstractPoint(&job);
    owner->SetPointId(id);
    auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
    point->SetAbstractPoint(owner);
    point->SetPosition(position);
    return point;
}

SampleC::SampleC(const std::string& name, std::function<void(CardC&)> build)
{
    GetTable<void(CardC&)>()[name] = std::move(build);
}

VariantC::VariantC(const std::string& name, std::function<void(CardC&)> build)
{
    const SampleC sample(name, std::move(build));
    GetVariants().insert(name);
}

StepC::StepC(const std::string& name, std::function<void()> run)
{
    GetTable<void()>()[name] = std::move(run);
}

std::vector<std::string> GetSampleNames()
{
    LoadModules();
    std::vector<std::string> names;
    for (const auto& [name, build] : GetTable<void(CardC&)>())
        if (!GetVariants().contains(name))
            names.push_back(name);
    return names;
}

// It is built beside the card, so that one that fails leaves nothing on it.
bool Lay(const std::string& sample)
{
    constexpr unsigned short CARD = 1;
    const auto& build = Find<void(CardC&)>(sample);
    CardC card(CDT::FIL::PathMapC::getRoot(CARD));
    const ScratchFolderT scratch(card.GetRoot().parent_path() / "Sample.part");
    CardC built(scratch.path);
    build(built);
    const auto files = ListFiles(scratch.path);
    const auto isTaken = [&](const fs::path& file) { return fs::exists(card.GetRoot() / file); };
    if (std::ranges::any_of(files, isTaken) || ShareAJobName(built, card))
        return false;
    for (const auto& file : files) {
        fs::create_directories((card.GetRoot() / file).parent_path());
        fs::rename(scratch.path / file, card.GetRoot() / file);
    }
    return true;
}

const std::function<void()>& GetStep(const std::string& name)
{
    return Find<void()>(name);
}
} // namespace SMP
