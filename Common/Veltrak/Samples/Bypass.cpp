#include "Common/Veltrak/Samples/Bypass.h"

#include "Alignbridge/Converter.h"
#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Samples/Steps.h"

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
const SMP::VariantC s_oOverlap("road-overlap", [](SMP::CardC& card) {
    std::string xml = BypassT().MakeLandXml();
    AddRoad(card, xml.insert(xml.find("<Profile>"), "<StaEquation staInternal='1400' staAhead='1380'/>"));
});

const SMP::StepC s_oProject("road-project", [] {
    AddSampleProject(L"Bypass Works", {SURVEY, ABL::AppSystemInfoC::DEV_Card}, APPL_Road, ROAD);
});
} // namespace
} // namespace VK
