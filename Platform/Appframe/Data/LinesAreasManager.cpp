#include "Appframe/Data/LinesAreasManager.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/Ids.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Registry/Texts603.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Desktop.h"

namespace ABL {
namespace {
std::unique_ptr<LinesAreasManagerC> s_poManager;
constexpr unsigned long DELETED = ODM::DbTechnicalPointC::TPS_Deleted;

// Null when that is closed
JobIdT GetJobOf(const auto& feature)
{
    const auto job = FindOpenJob(feature);
    return job ? job->GetId() : JobIdT();
}

ODM::DbCodeDescriptorRefC GetCodeOf(const ODM::DbFeatureC& feature)
{
    const auto code = ODM::Each(feature.GetCodeInstanceSet()).GetElement();
    return code.IsNull() ? ODM::DbCodeDescriptorRefC() : code->GetDescriptor();
}

ODM::DbCodeDescriptorRefC GetCode(bool isArea, const StringC& codeId, bool create)
{
    const auto use = isArea ? ODM::DbCodeDescriptorC::IU_AreaCode : ODM::DbCodeDescriptorC::IU_LineCode;
    return DBCommonFunctionsC::GetCode(codeId, use, create, nullptr, false);
}

// One that was begun and has no point may still get it: its id is taken too.
StringC GetFreeId(bool isArea, ODM::DbDatabaseC& job)
{
    const auto isTaken = [features = ODM::DbFeatureExtentC(&job)](const StringC& id) {
        ODM::DbFeatureC pattern;
        pattern.SetFeatureId(id);
        ODM::DbFeatureIteratorC it;
        return features.Find(it, pattern, {ODM::SO_Ascending, 1}) && it.Not_done() &&
               it.GetElement()->GetFeatureId() == id;
    };
    IdGeneratorC ids(isArea ? IdGeneratorC::TC_Area : IdGeneratorC::TC_Line, nullptr, &job);
    auto id = ids.GetNextPtID();
    while (!id.empty() && isTaken(id))
        id = ids.GetNextPtID();
    return id;
}

void CloseOthers(bool isArea, ODM::DbDatabaseC& job)
{
    TransactionManagerC::RunRead([&] {
        for (const auto& feature : LinesAreasManagerC::Instance()->GetOpen(isArea, &job))
            LinesAreasManagerC::Instance()->Close(feature);
        return true;
    });
}

// With the code used last. A screen whose points join nothing has no other sign of it.
template <bool IsArea>
void Begin()
{
    CodeConfigSetC codes;
    codes.LoadTempConfig();
    LinesAreasManagerC::Start(IsArea, IsArea ? codes.GetLastStoredAreaCode() : codes.GetLastStoredLineCode());
    StringC name;
    TransactionManagerC::RunRead([&] {
        for (const auto& begun :
             LinesAreasManagerC::Instance()->GetOpen(IsArea, AppSystemInfoC::GetMeasJobDatabase(false)))
            name = LinesAreasManagerC::GetName(*begun);
        return true;
    });
    if (!name.empty())
        GUI::DesktopC::MessageShow(UTL::Format(RSC::LoadTxt(DATA_TEXTS, TXT603::LineBegins), name),
                                   GUI::MessageDialogC::MT_Note, true);
}

template <bool IsArea>
void End()
{
    CloseOthers(IsArea, *AppSystemInfoC::GetMeasJobDatabase(false));
}

class MeasJobTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override
    {
        return DefaultExecuteTesterC::CanExecute() && AppSystemInfoC::GetMeasJobDatabase(false) != nullptr;
    }
};

// Something of the kind is open.
template <bool IsArea>
class OpenTesterC : public MeasJobTesterC {
public:
    bool CanExecute() const override
    {
        return MeasJobTesterC::CanExecute() && TransactionManagerC::RunRead([] {
                   return !LinesAreasManagerC::Instance()
                               ->GetOpen(IsArea, AppSystemInfoC::GetMeasJobDatabase(false))
                               .empty();
               });
    }
};

namespace T = TXT603;
FunctionCommandFactoryC<Begin<false>, CMD::StartLine, T::FuncBeginLine, T::BeginLine, DATA_TEXTS, MeasJobTesterC>
    s_oBeginLine;
FunctionCommandFactoryC<Begin<true>, CMD::StartArea, T::FuncBeginArea, T::BeginArea, DATA_TEXTS, MeasJobTesterC>
    s_oBeginArea;
FunctionCommandFactoryC<End<false>, CMD::EndLine, T::FuncEndLine, T::EndLine, DATA_TEXTS, OpenTesterC<false>>
    s_oEndLine;
FunctionCommandFactoryC<End<true>, CMD::CloseArea, T::FuncCloseArea, T::CloseArea, DATA_TEXTS, OpenTesterC<true>>
    s_oCloseArea;
} // namespace

LinesAreasManagerC* LinesAreasManagerC::Instance()
{
    if (!s_poManager)
        s_poManager = std::make_unique<LinesAreasManagerC>();
    return s_poManager.get();
}

void LinesAreasManagerC::Cleanup()
{
    s_poManager.reset();
}

// Until it has a point it counts as deleted: it is in no list or file, and its code is free.
void LinesAreasManagerC::Start(bool isArea, const StringC& codeId, const StringC& featureId)
{
    auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job)
        return;
    CloseOthers(isArea, *job);
    TransactionManagerC::RunWrite([&] {
        const auto code = GetCode(isArea, codeId, true);
        const ODM::DbFeatureRefC feature(ODM::DbFeatureC::CreateFeature(job));
        feature->SetFeatureId(featureId.empty() ? GetFreeId(isArea, *job) : featureId);
        feature->SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
        feature->ModifyStatus(DELETED, 0);
        if (!code.IsNull()) {
            ODM::DbCodeInstanceRefC instance(ODM::DbCodeInstanceC::CreateCodeInstance(job));
            instance->SetDescriptor(code);
            instance->SetOwner(feature);
        }
        return isArea ? Instance()->OpenArea(feature) : Instance()->OpenLine(feature);
    });
}

void LinesAreasManagerC::End(bool isArea, const StringC& codeId)
{
    auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job)
        return;
    ODM::DbFeatureRefC ended;
    TransactionManagerC::RunRead([&] {
        const auto code = GetCode(isArea, codeId, false);
        for (const auto& feature : Instance()->GetOpen(isArea, job)) {
            if (GetCodeOf(*feature) == code && (codeId.empty() || !code.IsNull()))
                ended = feature;
        }
        return true;
    });
    if (!ended.IsNull())
        Instance()->Close(ended);
}

bool LinesAreasManagerC::Continue(const ODM::DbFeatureRefC& feature)
{
    auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job || feature.IsNull() || GetJobOf(feature) != GetJobOf(job))
        return false;
    bool isArea = false;
    TransactionManagerC::RunRead([&] {
        isArea = feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA2D;
        return true;
    });
    CloseOthers(isArea, *job);
    return isArea ? Instance()->OpenArea(feature) : Instance()->OpenLine(feature);
}

void LinesAreasManagerC::CloseAllLines()
{
    Instance()->m_oState.lines.clear();
    Changed();
}

void LinesAreasManagerC::CloseAllAreas()
{
    Instance()->m_oState.areas.clear();
    Changed();
}

void LinesAreasManagerC::SetState(const StateT& state)
{
    m_oState = state;
    Changed();
}

std::vector<ODM::DbFeatureRefC> LinesAreasManagerC::GetOpen(bool isArea, ODM::DbDatabaseC* job) const
{
    std::vector<ODM::DbFeatureRefC> features;
    const auto& open = isArea ? m_oState.areas : m_oState.lines;
    const auto ids = job ? open.find(GetJobOf(job)) : open.end();
    if (ids == open.end())
        return features;
    const ODM::DbFeatureExtentC extent(job);
    for (const auto id : ids->second) {
        if (const auto feature = extent.CreateRefForUniqueId(id); !feature.IsNull())
            features.push_back(feature);
    }
    return features;
}

StringC LinesAreasManagerC::GetName(const ODM::DbFeatureC& feature)
{
    const auto code = GetCodeOf(feature);
    return feature.GetFeatureId() + (code.IsNull() ? StringC() : L" " + code->GetCodeId());
}

StringC LinesAreasManagerC::GetOpenNames()
{
    const auto* const manager = Instance();
    auto* const job = AppSystemInfoC::GetMeasJobDatabase(true);
    if (!job || (manager->m_oState.lines.empty() && manager->m_oState.areas.empty()))
        return {};
    const auto [known, isNew] = Instance()->m_aoNames.try_emplace(GetJobOf(job));
    auto& names = known->second;
    if (isNew)
        TransactionManagerC::RunRead([&] {
            for (const bool isArea : {false, true})
                for (const auto& feature : manager->GetOpen(isArea, job))
                    names += (names.empty() ? L"" : L", ") + GetName(*feature);
            return true;
        });
    return names;
}

void LinesAreasManagerC::Changed()
{
    Instance()->m_aoNames.clear();
    GetSubject()->Notify();
}

OBS::SubjectC* LinesAreasManagerC::GetSubject()
{
    static auto* const subject = new OBS::SubjectC;
    return subject;
}

bool LinesAreasManagerC::Open(FeaturesT& open, const ODM::DbFeatureRefC& feature)
{
    const auto job = GetJobOf(feature);
    if (feature.IsNull() || job.IsNull())
        return false;
    open[job].insert(feature.GetUniqueId());
    Changed();
    return true;
}

bool LinesAreasManagerC::Has(const FeaturesT& open, const ODM::DbFeatureRefC& feature)
{
    return std::ranges::any_of(open, [&](const auto& job) {
        return job.second.contains(feature.GetUniqueId()) && job.first == GetJobOf(feature);
    });
}

void LinesAreasManagerC::Close(FeaturesT& open, const ODM::DbFeatureRefC& feature)
{
    if (open[GetJobOf(feature)].erase(feature.GetUniqueId()) > 0)
        Changed();
}

bool LinesAreasManagerC::IsOpen(const ODM::DbFeatureRefC& feature) const
{
    return IsLineOpen(feature) || IsAreaOpen(feature);
}

void LinesAreasManagerC::Close(const ODM::DbFeatureRefC& feature)
{
    CloseLine(feature);
    CloseArea(feature);
}

bool LinesAreasManagerC::OpenLine(const ODM::DbFeatureRefC& line)
{
    return Open(m_oState.lines, line);
}

bool LinesAreasManagerC::IsLineOpen(const ODM::DbFeatureRefC& line) const
{
    return Has(m_oState.lines, line);
}

void LinesAreasManagerC::CloseLine(const ODM::DbFeatureRefC& line)
{
    Close(m_oState.lines, line);
}

bool LinesAreasManagerC::OpenArea(const ODM::DbFeatureRefC& area)
{
    return Open(m_oState.areas, area);
}

bool LinesAreasManagerC::IsAreaOpen(const ODM::DbFeatureRefC& area) const
{
    return Has(m_oState.areas, area);
}

void LinesAreasManagerC::CloseArea(const ODM::DbFeatureRefC& area)
{
    Close(m_oState.areas, area);
}
} // namespace ABL
