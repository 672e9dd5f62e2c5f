#include "Simulator/Nimbosim/Sandbox.h"

#include "Baselink/Files/File.h"
#include "Baselink/Files/IniFile.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Baselink/System.h"
#include "Common/Samples/Sample.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbTransaction.h"
#include "Jobstore/Latest.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Toolbox/Log.h"

#include <QDir>

using BSS::HAL::SimulationC;
using BSS::UTI::IniFileC;
using BSS::UTI::RegistryC;
using CDT::FIL::PathMapC;

namespace {
namespace fs = std::filesystem;
constexpr unsigned short INTERNAL = 0, CARD = 1;
constexpr const char* NAME = "wmx6271-simulator-";
constexpr const char* PACE = "Pace"; // of the simulated sensor: tests play shows faster

// It has its name only once it is held: else a program that starts at this moment would clear the folder.
constexpr const char *LOCK = "lock", *NEW_LOCK = "lock.new";

// The file in the folder that GoOn writes: the user's card, and the latest record of each job that was there
constexpr const char *STATE = "state.ini", *USER = "User", *HIS_CARD = "Card", *JOBS = "Jobs";

void Use(const fs::path& oData, const fs::path& oSettings, bool bCard)
{
    PathMapC::setRoots(oData, oData / "Card");
    RegistryC::Instance().SetFile(oSettings);
    SimulationC::Instance().InsertCard(bCard);
}

std::vector<fs::path> ListJobs(const fs::path& oFolder)
{
    std::vector<fs::path> vecJobs;
    std::error_code oNoFolder;
    for (const char* const szMemory : {"Internal", "Card"}) {
        for (const auto& oEntry : fs::directory_iterator(oFolder / szMemory / "Job", oNoFolder)) {
            if (oEntry.path().extension() == ".job")
                vecJobs.push_back(oEntry.path());
        }
    }
    return vecJobs;
}

IniFileC ReadState(const fs::path& oFolder)
{
    IniFileC oState;
    std::string strText;
    if (BSS::BIO::LoadFile(oFolder / STATE, strText))
        oState.Parse(strText);
    return oState;
}

// None: the job cannot be read
std::optional<unsigned long> FindLatest(const fs::path& oJob)
{
    try {
        return ODM::FindLatest(oJob);
    } catch (const ODM::DbErrorC& oError) {
        UTL_LOG_EXCEPTION(oError.GetKind(), oError.GetErrorString());
        return std::nullopt;
    }
}

// Those that have changed since the user has gone on. A job that cannot be read may be one of them.
std::vector<fs::path> FindJobsOfUser(const fs::path& oFolder)
{
    const IniFileC oState = ReadState(oFolder);
    std::vector<fs::path> vecJobs;
    if (!oState.Find(USER, HIS_CARD))
        return vecJobs;
    for (const fs::path& oJob : ListJobs(oFolder)) {
        const std::string* const pstrFormer = oState.Find(JOBS, oJob.lexically_relative(oFolder).string());
        const auto oulLatest = FindLatest(oJob);
        if (!oulLatest || *oulLatest > BSS::UTI::ToUnsigned(pstrFormer ? *pstrFormer : "0"))
            vecJobs.push_back(oJob);
    }
    return vecJobs;
}

StringC FindFreeName(const ODM::DbConnectionC& oJobs, const StringC& strWish)
{
    const auto vecTaken = oJobs.ListDatabases();
    const auto IsTaken = [&](const StringC& strName) {
        return std::ranges::any_of(
            vecTaken, [&](const auto& oEntry) { return UTL::Compare(oEntry.info.GetJobName(), strName, true) == 0; });
    };
    StringC strName = strWish;
    for (int i = 1; IsTaken(strName); ++i)
        strName = strWish + L'_' + std::to_wstring(i);
    return strName;
}

// Gives the job a name that is free on the card.
StringC Rename(const fs::path& oJob, const ODM::DbConnectionC& oCard)
{
    ODM::DbConnectionC oFolder;
    oFolder.Connect(oJob.parent_path().c_str());
    ODM::DbDatabaseC oDatabase;
    oDatabase.UseConnection(&oFolder);
    oDatabase.Open(oJob.stem().c_str());
    ODM::DbTransactionC oTransaction;
    oTransaction.Begin();
    const auto oRecord = oDatabase.GetJobObject();
    const StringC strName = FindFreeName(oCard, oRecord->GetName());
    oRecord->SetName(strName);
    oTransaction.Commit();
    oDatabase.FlushOutWriteBuffersToFiles();
    oDatabase.Close();
    return strName;
}

// Answers its name on the card. A damaged one cannot be given any; it is known by its file, and goes there as it is.
StringC Keep(const fs::path& oJob, SMP::CardC& oCard)
{
    StringC strName = FindFreeName(oCard.GetJobs(), UTL::FromUtf8(oJob.stem().string()));
    try {
        strName = Rename(oJob, oCard.GetJobs());
    } catch (const ODM::DbErrorC& oError) {
        UTL_LOG_EXCEPTION(oError.GetKind(), oError.GetErrorString());
    }
    const std::string strFile = oCard.GetJobs().ProduceUniqueDatabaseName(UTL::ToUtf8(strName)) + ".job";
    if (!BSS::BIO::CopyWhole(oJob, oCard.GetRoot() / "Job" / strFile))
        throw std::runtime_error("It cannot be written to " + oCard.GetRoot().string() + '.');
    fs::remove(oJob);
    return strName;
}

QStringList KeepJobsOfUser(const fs::path& oFolder)
{
    QStringList oNames;
    for (const fs::path& oJob : FindJobsOfUser(oFolder)) {
        SMP::CardC oCard(*ReadState(oFolder).Find(USER, HIS_CARD));
        oNames += QString::fromStdWString(Keep(oJob, oCard));
    }
    return oNames;
}
} // namespace

SandboxC::SandboxC()
    : m_oFolder(QDir::tempPath() + '/' + NAME + "XXXXXX"),
      m_oLock(m_oFolder.filePath(NEW_LOCK)),
      m_oData(PathMapC::getRoot(INTERNAL).parent_path()),
      m_oSettings(RegistryC::Instance().GetFile()),
      m_bCard(SimulationC::Instance().IsMemoryAvailable(CARD))
{
    if (!m_oFolder.isValid())
        throw std::runtime_error(m_oFolder.errorString().toStdString());
    QFile::rename(m_oFolder.filePath(NEW_LOCK), m_oFolder.filePath(LOCK));
    const fs::path oOwn = m_oFolder.path().toStdString();
    const unsigned long ulPace = RegistryC::Instance().GetDword("Settings", PACE, 1);
    Use(oOwn, oOwn / "settings.ini", true);
    CompleteHostSettings();
    RegistryC::Instance().SetDword("Settings", PACE, ulPace);
}

SandboxC::~SandboxC()
{
    Use(m_oData, m_oSettings, m_bCard);
}

void SandboxC::GoOn() const
{
    if (HasGoneOn())
        return;
    const fs::path oFolder = GetFolder().toStdString();
    IniFileC oState;
    oState.Set(USER, HIS_CARD, (m_oData / "Card").string());
    for (const fs::path& oJob : ListJobs(oFolder))
        oState.Set(JOBS, oJob.lexically_relative(oFolder).string(), std::to_string(FindLatest(oJob).value_or(0)));
    BSS::BIO::SaveFile(oFolder / STATE, oState.ToText());
}

bool SandboxC::HasGoneOn() const
{
    return QFile::exists(m_oFolder.filePath(STATE));
}

QStringList SandboxC::FindHisJobs() const
{
    QStringList oNames;
    for (const fs::path& oJob : FindJobsOfUser(GetFolder().toStdString())) {
        ODM::DbConnectionC oFolder;
        oFolder.Connect(oJob.parent_path().c_str());
        oNames += QString::fromStdWString(oFolder.ReadDatabase(oJob.stem()).info.GetJobName());
    }
    return oNames;
}

QStringList SandboxC::KeepHisJobs()
{
    m_oFolder.setAutoRemove(false);
    const QStringList oKept = KeepJobsOfUser(GetFolder().toStdString());
    m_oFolder.setAutoRemove(true);
    return oKept;
}

void SandboxC::ClearLeft()
{
    for (const QFileInfo& oFolder : QDir(QDir::tempPath()).entryInfoList({NAME + QString('*')}, QDir::Dirs)) {
        const QString strLock = oFolder.filePath() + '/' + LOCK;
        if (!QFile::exists(strLock))
            continue;
        const RunLockC oLock(strLock);
        if (oLock.IsHeldByAnother())
            continue;
        try {
            if (const QStringList oKept = KeepJobsOfUser(oFolder.filePath().toStdString()); !oKept.isEmpty())
                OAL::TellUser(
                    "The simulator was ended while you worked on the data of a key sequence. Your jobs are on "
                    "your memory card: " +
                    oKept.join(", ").toStdString());
        } catch (const std::exception& oError) {
            OAL::TellUser("Jobs in " + oFolder.filePath().toStdString() + " cannot be kept. " + oError.what());
            continue;
        }
        QDir(oFolder.filePath()).removeRecursively();
    }
}
