// Fifty templates of fifty elements, and the step from one element to the next, in a job with 200 codes
#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/WMX/SurveyXSection/SurveyModel.h"
#include "Benchmarks/Instrument.h"

#include <benchmark/benchmark.h>
#include <stdexcept>

namespace {
using namespace SXS;

void AddCodes()
{
    ABL::TransactionManagerC::RunWrite([] {
        for (int number = 0; number < 200; ++number) {
            auto* const code =
                ODM::DbCodeDescriptorC::CreateCodeDescriptor(ABL::AppSystemInfoC::GetMeasJobDatabase(false));
            code->SetCodeId(L"CODE" + std::to_wstring(number));
            code->SetIntendedUse(CodeTypeT::IU_PointCode);
        }
        return true;
    });
}

TemplateCollectionC MakeTemplates()
{
    TemplateCollectionC templates(MAX_TEMPLATES);
    for (std::size_t place = 0; auto& t : templates) {
        t.m_strName = L"Template " + std::to_wstring(place++);
        t.m_vecElements.resize(MAX_ELEMENTS);
        for (std::size_t number = place; auto& element : t.m_vecElements) {
            element.m_strCodeName = L"CODE" + std::to_wstring(number++);
            element.m_strAttribute = L"Value";
        }
    }
    return templates;
}

void Measure(benchmark::State& state, const std::function<bool(SxsSurveyModelC&)>& work)
{
    const RunningInstrumentC instrument;
    On([&] {
        AddCodes();
        const auto model = UTL::MakeRef<SxsSurveyModelC>();
        model->GetTemplates() = MakeTemplates();
        if (!model->WriteTemplates() || !model->StartMeas())
            throw std::runtime_error("The templates were not written.");
        for (auto _ : state)
            if (!work(*model))
                state.SkipWithError("It failed.");
    });
}

void WriteTemplates(benchmark::State& state)
{
    Measure(state, [](auto& model) { return model.WriteTemplates(); });
}

void ReadTemplates(benchmark::State& state)
{
    Measure(state, [](auto& model) { return model.ReadTemplates() && model.GetTemplates().size() == MAX_TEMPLATES; });
}

void StepToNextElement(benchmark::State& state)
{
    Measure(state, [](auto& model) {
        model.NextElement();
        return !model.GetCodeOfElement().empty();
    });
}

BENCHMARK(WriteTemplates)->Iterations(10)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ReadTemplates)->Iterations(10)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(StepToNextElement)->Iterations(1000)->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
