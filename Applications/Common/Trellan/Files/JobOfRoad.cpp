#include "Applications/Common/Trellan/Files/JobOfRoad.h"

#include "Alignbridge/Converter.h"
#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/Common/Trellan/Files/Folder.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbRecord.h"
#include "Screenkit/HourGlas.h"

namespace VKE {
namespace {
using ABL::JobChoiceT;

struct RoadFileRecordC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "RoadFile"; }

    KeyT<StringC> Name{this, "_Name"};
};

// In a transaction
std::vector<ODM::DbFeatureRefC> GetCentrelines(ODM::DbDatabaseC& job)
{
    using ODM::DbFeatureC;
    std::vector<ODM::DbFeatureRefC> lines;
    for (const ODM::DbFeatureRefC& layer :
         ODM::DbFeatureExtentC(&job).Select(ODM::DbFeatureTypeFilterC(DbFeatureC::FT_Layer)))
        for (const ODM::DbFeatureRelationRefC& relation : Each(layer->GetChildFeatureRelationSet()))
            if (relation->GetRolesOfChildFlag() & ODM::DbFeatureRelationC::FR_Centreline)
                lines.push_back(relation->GetChildFeature());
    return lines;
}

// What a job's centreline tells of its road
struct RoadNameT {
    StringC alignment;
    StringC file; // empty: not known, as in jobs of other programs. Then their own name tells it
};

// "Axis (Main)"
StringC Describe(const RoadNameT& road)
{
    if (road.alignment.empty())
        return road.file;
    return road.alignment + (road.file.empty() || road.file == road.alignment ? L"" : L" (" + road.file + L")");
}

// Which roads a job holds, as seen from the open one
class ContentsC {
public:
    ContentsC(const VKEditorModelC& model, const JobChoiceT& choice)
    {
        ABL::JobHelperC job;
        m_bRead = job.Open(choice.info, choice.device) && ABL::TransactionManagerC::RunRead([&] {
                      for (const ODM::DbFeatureRefC& line : GetCentrelines(*job.GetDatabase()))
                          Add(model, ReadName(*line), choice.info.GetJobName());
                      return true;
                  });
    }

    bool HoldsRoad() const { return m_bOwn && !m_oOther; }

    // It held the road when the file had another name, as far as one can tell.
    bool HeldRoad() const { return m_bHeld; }

    // There is nothing else in it.
    bool IsFree() const { return m_bRead && !m_oOther; }
    const std::optional<RoadNameT>& GetOther() const { return m_oOther; }

private:
    static RoadNameT ReadName(const ODM::DbFeatureC& centreline)
    {
        const auto* const stored = centreline.PeekGenericResult(RoadFileRecordC().GetAccessorName());
        ODM::DbGenericResultC record = stored ? *stored : ODM::DbGenericResultC();
        return {centreline.GetFeatureId(), RoadFileRecordC(&record).Name};
    }

    // Of several other roads the first is named.
    void Add(const VKEditorModelC& model, const RoadNameT& road, const StringC& jobName)
    {
        const StringC& alignment = model.GetRoad().header.alignmentName;
        const bool isSameAlignment =
            road.alignment == (alignment.empty() ? jobName : alignment).substr(0, LandXmlToMqX::CENTRELINE_NAME);
        const StringC file = GetBaseName(model.GetFile());
        if (isSameAlignment && (road.file.empty() ? jobName == CutJobName(file) : road.file == file)) {
            m_bOwn = true;
        } else if (!m_oOther) {
            m_oOther = road;
            m_bHeld = isSameAlignment && FindRoadFile(road.file.empty() ? jobName : road.file).empty();
        }
    }

    bool m_bRead = false;
    bool m_bOwn = false;
    bool m_bHeld = false;
    std::optional<RoadNameT> m_oOther;
};

// Of several that of the last conversion
std::optional<JobChoiceT> FindJob(const VKEditorModelC& model)
{
    const SettingsT& settings = model.GetConfig();
    std::optional<JobChoiceT> found;
    int best = 0;
    for (const auto device : {ABL::AppSystemInfoC::DEV_Card, ABL::AppSystemInfoC::DEV_Internal}) {
        ABL::DatabaseListIteratorC jobs(device, 0, long(settings.jobType));
        for (unsigned long i = 0; i < jobs.GetItemCount(); ++i) {
            jobs.SetIndex(i);
            const JobChoiceT job{*jobs.GetDbDatabaseInfo(), device};
            const ContentsC contents(model, job);
            const bool isLast = job.info.GetJobName() == settings.jobName && device == settings.jobDevice;
            const int rank = contents.HoldsRoad() ? 3 + isLast : contents.HeldRoad() ? 1 + isLast : 0;
            if (rank > best)
                found = job;
            best = std::max(best, rank);
        }
    }
    return found;
}

// Without a road. False also when it cannot be read
bool IsEmptyJob(const ODM::DbDatabaseInfoC& info)
{
    ABL::JobHelperC job;
    return job.Open(info, ABL::AppSystemInfoC::DEV_Card) && ABL::TransactionManagerC::RunRead([&] {
               return ODM::DbFeatureExtentC(job.GetDatabase()).GetCount() == 0 &&
                      ODM::DbTechnicalPointExtentC(job.GetDatabase()).GetCount() == 0;
           });
}
} // namespace

StringC CutJobName(const StringC& name)
{
    constexpr std::size_t LONGEST = 16;
    return name.substr(name.size() - std::min(name.size(), LONGEST));
}

bool IsJobNameTaken(const StringC& name, const SettingsT& settings)
{
    ABL::DatabaseListIteratorC jobs(ABL::AppSystemInfoC::DEV_Card, 0, long(settings.jobType));
    return jobs.Search(name, false) && !IsEmptyJob(*jobs.GetDbDatabaseInfo());
}

void ChooseJob(const VKEditorModelC& model)
{
    const GUI::HourGlasC busy;
    SettingsT& settings = model.GetConfig();
    const bool isChosen = !settings.jobFile.empty() && ContentsC(model, settings.GetJob()).IsFree();
    if (isChosen)
        return;
    if (const auto job = FindJob(model))
        return settings.SetJob(*job);
    const StringC name = CutJobName(GetBaseName(model.GetFile()));
    ODM::DbDatabaseInfoC info;
    info.SetJobName(IsJobNameTaken(name, settings) ? StringC() : name);
    settings.SetJob({info, ABL::AppSystemInfoC::DEV_Card});
}

bool MayReplaceRoad(const VKEditorModelC& model)
{
    const JobChoiceT job = model.GetConfig().GetJob();
    const auto other = ContentsC(model, job).GetOther();
    const RoadNameT own{model.GetRoad().header.alignmentName, GetBaseName(model.GetFile())};
    return !other || IsYes(ABL::ShowMessage(M::AskReplaceRoad, job.info.GetJobName(), Describe(*other), Describe(own)));
}

void NoteRoadFile(const VKEditorModelC& model, ODM::DbDatabaseC& job)
{
    for (ODM::DbFeatureRefC& line : GetCentrelines(job))
        RoadFileRecordC(line->GetGenericResult(RoadFileRecordC().GetAccessorName())).Name =
            GetBaseName(model.GetFile());
}
} // namespace VKE
