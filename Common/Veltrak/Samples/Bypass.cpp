#include "Common/Veltrak/Samples/Bypass.h"

#include "Alignbridge/Converter.h"
#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Shell/Configuration.h"

namespace VK {
namespace {
constexpr const wchar_t *ROAD = L"Bypass", *SURVEY = L"Bypass Survey";

// The design as a file and as a road job, and a job for the measurements
void AddRoad(SMP::CardC& card, const std::string& landXml)
{
    constexpr const char* FILE_NAME = "Data/XML/Bypass.xml";
    card.AddFile(FILE_NAME, landXml);
    card.AddJob(SURVEY, JOB_Points, [](ODM::DbDatabaseC&) {});
    card.AddJob(ROAD, JOB_Road, [&](ODM::DbDatabaseC& job) {
        const auto converter = LandXmlToMqX::ConverterI::CreateInstance();
        converter->SetInputFile(card.GetRoot() / FILE_NAME);
        converter->SetTarget(&job, ROAD);
        converter->Convert();
    });
}

const SMP::SampleC s_oRoad("road", [](SMP::CardC& card) { AddRoad(card, BypassT().MakeLandXml()); });

// In its place: the chainages go back from 1400 to 1380.
const SMP::SampleC s_oOverlap("road-overlap", [](SMP::CardC& card) {
    std::string xml = BypassT().MakeLandXml();
    AddRoad(card, xml.insert(xml.find("<Profile>"), "<StaEquation staInternal='1400' staAhead='1380'/>"));
});

// The project "Bypass Works" with these jobs, as the one used last
const SMP::StepC s_oProject("road-project", [] {
    constexpr DeviceT CARD = ABL::AppSystemInfoC::DEV_Card;
    const SessionC session;
    ProjectInfoC jobs;
    jobs.dataJob = jobs.measJob = {SURVEY, CARD};
    jobs.designJobs[APPL_Road] = {ROAD, CARD};
    ProjectManagerC& projects = *ProjectManagerC::Instance();
    if (!projects.AddNewProject({{L"Bypass Works", CARD}, {}, {}}, jobs) || !projects.ReadProjectInfo())
        throw std::runtime_error("The project of the sample \"road\" cannot be made.");
    projects.UpdateLastUsedTime();
});
} // namespace
} // namespace VK
