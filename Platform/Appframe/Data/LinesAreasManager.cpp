#include "Appframe/Data/LinesAreasManager.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Jobstore/DbFeature.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/EditUnits.h"

namespace ABL {
namespace {
std::unique_ptr<LinesAreasManagerC> s_poManager;

// Null when that is closed
JobIdT GetJobOf(const ODM::DbFeatureRefC& feature)
{
    const auto job = FindOpenJob(feature);
    return job ? job->GetId() : JobIdT();
}

// The line or area that carries the code
ODM::DbFeatureRefC FindOpen(const ODM::DbCodeDescriptorRefC& code, bool isArea)
{
    const auto& manager = *LinesAreasManagerC::Instance();
    for (const auto& feature :
         ODM::DbFeatureExtentC(AppSystemInfoC::GetMeasJobDatabase(false)).SetupIterator({ODM::SO_Descending, 0}))
    {
        if (!(isArea ? manager.IsAreaOpen(feature) : manager.IsLineOpen(feature)))
            continue;
        const auto codes = ODM::Each(feature->GetCodeInstanceSet());
        if (codes.Not_done() ? codes.GetElement()->GetDescriptor() == code : code.IsNull())
            return feature;
    }
    return {};
}

ODM::DbCodeDescriptorRefC GetCode(bool isArea, const StringC& codeId, bool create)
{
    const auto use = isArea ? ODM::DbCodeDescriptorC::IU_AreaCode : ODM::DbCodeDescriptorC::IU_LineCode;
    return DBCommonFunctionsC::GetCode(codeId, use, create, nullptr, false);
}

// With the code used last
void StartFeature(bool isArea)
{
    CodeConfigSetC codes;
    codes.LoadTempConfig();
    LinesAreasManagerC::Start(isArea, isArea ? codes.GetLastStoredAreaCode() : codes.GetLastStoredLineCode());
}

void StartLine()
{
    StartFeature(false);
}

void StartArea()
{
    StartFeature(true);
}

class AlwaysC : public UTL::ExecuteTesterI {
public:
    bool CanExecute() const override { return AppSystemInfoC::GetMeasJobDatabase(false) != nullptr; }
};
FunctionCommandFactoryC<StartLine, CMD::StartLine, NO_TOKEN, NO_TOKEN, 0, AlwaysC> s_oLineCommand;
FunctionCommandFactoryC<StartArea, CMD::StartArea, NO_TOKEN, NO_TOKEN, 0, AlwaysC> s_oAreaCommand;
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

void LinesAreasManagerC::Start(bool isArea, const StringC& codeId, const StringC& featureId)
{
    auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job)
        return;
    IdGeneratorC ids(isArea ? IdGeneratorC::TC_Area : IdGeneratorC::TC_Line, nullptr, job);
    TransactionManagerC::RunWrite([&] {
        const auto code = GetCode(isArea, codeId, true);
        End(isArea, codeId);
        const ODM::DbFeatureRefC feature(ODM::DbFeatureC::CreateFeature(job));
        feature->SetFeatureId(featureId.empty() ? ids.GetNextPtID() : featureId);
        feature->SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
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
    TransactionManagerC::RunRead([&] {
        const auto code = GetCode(isArea, codeId, false);
        if (const auto open = FindOpen(code, isArea); !open.IsNull() && (codeId.empty() || !code.IsNull()))
            isArea ? Instance()->CloseArea(open) : Instance()->CloseLine(open);
        return true;
    });
}

void LinesAreasManagerC::CloseAllLines()
{
    Instance()->m_aoLines.clear();
}

void LinesAreasManagerC::CloseAllAreas()
{
    Instance()->m_aoAreas.clear();
}

bool LinesAreasManagerC::Open(FeaturesT& open, const ODM::DbFeatureRefC& feature)
{
    const auto job = GetJobOf(feature);
    if (feature.IsNull() || job.IsNull())
        return false;
    open[job].insert(feature.GetUniqueId());
    return true;
}

bool LinesAreasManagerC::IsOpen(const FeaturesT& open, const ODM::DbFeatureRefC& feature)
{
    return std::ranges::any_of(open, [&](const auto& job) {
        return job.second.contains(feature.GetUniqueId()) && job.first == GetJobOf(feature);
    });
}

void LinesAreasManagerC::Close(FeaturesT& open, const ODM::DbFeatureRefC& feature)
{
    open[GetJobOf(feature)].erase(feature.GetUniqueId());
}

bool LinesAreasManagerC::OpenLine(const ODM::DbFeatureRefC& line)
{
    return Open(m_aoLines, line);
}

bool LinesAreasManagerC::IsLineOpen(const ODM::DbFeatureRefC& line) const
{
    return IsOpen(m_aoLines, line);
}

void LinesAreasManagerC::CloseLine(const ODM::DbFeatureRefC& line)
{
    Close(m_aoLines, line);
}

bool LinesAreasManagerC::OpenArea(const ODM::DbFeatureRefC& area)
{
    return Open(m_aoAreas, area);
}

bool LinesAreasManagerC::IsAreaOpen(const ODM::DbFeatureRefC& area) const
{
    return IsOpen(m_aoAreas, area);
}

void LinesAreasManagerC::CloseArea(const ODM::DbFeatureRefC& area)
{
    Close(m_aoAreas, area);
}
} // namespace ABL
