#include "Applications/WMX/Traverse/StoreScreens.h"

#include "Appframe/Jobs/OpenJob.h"
#include "Applications/WMX/Traverse/AdjustXml.h"
#include "Applications/WMX/Traverse/MapView.h"
#include "Applications/WMX/Traverse/TraverseModel.h"
#include "Baselink/Files/File.h"
#include "Baselink/Resources.h"
#include "Screenkit/HourGlas.h"

namespace TRA {
namespace {
constexpr auto CARD = ABL::AppSystemInfoC::DEV_Card;

StringC ProposeName(const StringC& traverseId, std::size_t maxChars)
{
    const StringC suffix = L"_ADJ";
    return traverseId.substr(0, maxChars - suffix.size()) + suffix;
}

class AdjustStoreControllerC : public MapViewControllerC {
    enum LineIdT : long { ID_Job = 1, ID_SideShots, ID_UsesAffix, ID_Affix, ID_AffixPosition, ID_Progress };
    static constexpr unsigned short MAX_NAME = 16;

public:
    explicit AdjustStoreControllerC(TraverseModelC& model)
        : MapViewControllerC(model, T::StoreTitle), m_strJob(ProposeName(model.GetTraverseId(), MAX_NAME))
    {
        auto& config = model.GetConfigModel();
        auto& page = *(m_poPage = AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), T::GeneralTab));
        const auto addName = [&](long id, int label, StringC& value, unsigned short maxChars) {
            AddLine(page, {.id = id, .label = label, .value = &value, .maxChars = maxChars})
                ->GetStringInputCtrl()
                ->SetAllowedCharsDef(GUI::EditCtrlC::AC_RecordName);
        };
        page.SetHelpTok(T::StoreHelp);
        AddText(page, T::TraverseId, [id = model.GetTraverseId()] { return id; });
        addName(ID_Job, T::JobName, m_strJob, MAX_NAME);
        page.InsertEmptyLineHalf();
        AddSwitch(page, ID_SideShots, T::StoreSideShots, config.m_bStoreSideShots);
        auto* const usesAffix = AddSwitch(page, ID_UsesAffix, T::AffixIds, config.m_bAffixPointIds);
        addName(ID_Affix, T::Affix, config.m_oAffix, 4);
        AddChoice(page, ID_AffixPosition, T::AffixPosition, &config.m_bPrefix, {{T::Prefix, true}, {T::Suffix, false}});
        AddLine(page, {.id = ID_Progress, .kind = L::IC_ProgressBar, .label = T::Progress, .state = L::CS_FocusUnable});
        HideFunctionKey(F1);
        page.SetFunctionKey(F1, T::StoreKey, [this] { Store(); });
        usesAffix->Load();
        m_oAffixObserver.Attach(usesAffix->GetSubject());
        FollowAffix();
    }

private:
    void FollowAffix()
    {
        for (const long id : {ID_Affix, ID_AffixPosition})
            GetLine(*m_poPage, id)->SetInvisible(GetLine(*m_poPage, ID_UsesAffix)->GetSelectedId() == 0);
    }

    void ShowProgress(double done) const
    {
        auto& bar = *GetLine(*m_poPage, ID_Progress)->GetProgressBarInputCtrl();
        if (const long percent = 5 * std::lround(20 * done); percent != bar.GetValue())
            bar.SetValue(percent);
    }

    void Store()
    {
        if (!GetPages().TakeInput() || !WaitForCard())
            return;
        if (ABL::JobHelperC::DoesExist(m_strJob, CARD)) {
            ABL::ShowMessage(MSG::NameTaken, m_strJob);
            return void(m_poPage->SetFocus(ID_Job));
        }
        const bool isStored = WriteJob();
        ShowProgress(0);
        if (isStored)
            Close(EC_KEY_CONT);
    }

    // Half a job would block its name.
    bool WriteJob()
    {
        const GUI::HourGlasC busy;
        ODM::DbConnectionC connection;
        ODM::DbDatabaseInfoC info;
        ABL::OpenJobPtrT job;
        bool isCreated = false;
        unsigned long record = 0;
        const bool isStored = Write([&] {
            info.SetJobName(m_strJob);
            info.SetDescription(L"Trav. Adjustment");
            info.SetCreator(GetNames(m_oModel.m_oTraverse).operatorName);
            ABL::ConnectToJobs(connection, CARD);
            connection.CreateDatabase(info);
            isCreated = true;
            job = ABL::OpenJob(info, CARD);
            record = StoreAdjustment(m_oModel.m_oTraverse, m_oModel.m_oAdjustModel, m_oModel.GetConfigModel(),
                                     &job->database, [this](double done) { ShowProgress(done); })
                         .record.GetUniqueId();
        });
        job.reset();
        if (isStored) {
            m_oModel.m_oAdjustedJobInfo = info;
            m_oModel.m_lAdjustedApplicationId = record;
        } else if (isCreated) {
            Read([&] { connection.RemoveDatabase(info); });
        }
        return isStored;
    }

    StringC m_strJob;
    GUI::StandardDialogC* m_poPage;
    OBS::ObserverC m_oAffixObserver{&AdjustStoreControllerC::FollowAffix, this};
};

class AdjustReportControllerC : public GUI::ControllerC {
    enum LineIdT : long { ID_Folder = 3, ID_File = 5 };
    static constexpr unsigned short MAX_NAME = 12;

public:
    explicit AdjustReportControllerC(TraverseModelC& model)
        : m_oModel(model), m_strFile(ProposeName(model.GetTraverseId(), MAX_NAME))
    {
        SetTxtApplicationId(APPLICATION);
        SetTitleTok(T::ReportTitle);
        SetFunctionKey(F1, {TXT::CONT});
        HideFunctionKey(SHF2);
        auto& dialog = *(m_poDialog = AddDialog(1, std::make_unique<GUI::StandardDialogC>(APPLICATION), true));
        dialog.SetHelpTok(T::ReportHelp);
        AddText(dialog, T::TraverseId, [id = model.GetTraverseId()] { return id; });
        dialog.InsertEmptyLine();
        AddText(dialog, T::Device, [] { return RSC::LoadTxt(0, TXT::CFCard); });
        AddChoice(dialog, ID_Folder, T::Folder, &model.GetConfigModel().m_eReportFolder,
                  {Choice(T::DataFolder, ReportFolderT::Data), Choice(TXT::Root, ReportFolderT::Root)});
        dialog.InsertEmptyLineHalf();
        AddText(dialog, T::Format, [] { return Text(T::Xml); });
        dialog.InsertEmptyLine();
        AddLine(dialog, {.id = ID_File, .label = T::FileName, .value = &m_strFile, .maxChars = MAX_NAME});
    }

private:
    void OnF1Pressed() override
    {
        if (!m_poDialog->TakeInput() || !WaitForCard())
            return;
        if (m_strFile.find_first_of(L"/\\") != StringC::npos || m_strFile.find(L"..") != StringC::npos) {
            ABL::ShowMessage(M::BadFileName);
            return void(m_poDialog->SetFocus(ID_File));
        }
        const auto name = UTL::ToLower(m_strFile).ends_with(L".xml") ? m_strFile : m_strFile + L".xml";
        const auto path = GetFolder() / UTL::ToUtf8(name);
        std::error_code ignored;
        if (std::filesystem::exists(path, ignored) && !IsConfirmed(M::AskToOverwriteFile, name))
            return;
        const GUI::HourGlasC busy;
        std::string report;
        ABL::OpenJobPtrT job;
        if (!Read([&] { report = MakeReport(OpenAdjustment(job)); }, &M::ReportNotWritten))
            return;
        std::filesystem::create_directory(path.parent_path(), ignored);
        BSS::BIO::SaveFile(path, report) ? void(Close(EC_KEY_CONT)) : void(ABL::ShowMessage(M::ReportNotWritten));
    }

    // The card's jobs lie in a folder of its root.
    std::filesystem::path GetFolder() const
    {
        const auto root =
            std::filesystem::path(ABL::AppSystemInfoC::GetDatabasePath(CARD, 0)).parent_path().parent_path();
        return m_oModel.GetConfigModel().m_eReportFolder == ReportFolderT::Data ? root / "Data" : root;
    }

    TraverseT OpenAdjustment(ABL::OpenJobPtrT& job) const
    {
        if (GetState(m_oModel.m_oTraverse) == StateT::Adjusted)
            return m_oModel.m_oTraverse;
        job = ABL::OpenJob(m_oModel.m_oAdjustedJobInfo, CARD);
        return {&job->database,
                ODM::DbApplicationExtentC(&job->database).CreateRefForUniqueId(m_oModel.m_lAdjustedApplicationId)};
    }

    TraverseModelC& m_oModel;
    StringC m_strFile;
    GUI::StandardDialogC* m_poDialog;
};
} // namespace

ControllerPtrT MakeStoreScreen(TraverseModelC& model)
{
    return std::make_unique<AdjustStoreControllerC>(model);
}

ControllerPtrT MakeReportScreen(TraverseModelC& model)
{
    return std::make_unique<AdjustReportControllerC>(model);
}
} // namespace TRA
