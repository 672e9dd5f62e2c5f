#include "Applications/WMX/SurveyXSection/Template.h"

#include "Applications/WMX/SurveyXSection/Config.h"
#include "Applications/WMX/SurveyXSection/Sequence.h"

#include <gmock/gmock.h>

namespace {
using namespace SXS;
using testing::ElementsAre;
using enum SxsMethodT;
using enum SxsDirectionT;

SettingsT Settings(SxsMethodT method, SxsDirectionT direction)
{
    SettingsT settings;
    settings.m_eMethod = method;
    settings.m_eDirection = direction;
    return settings;
}

struct WayT {
    SxsMethodT method;
    SxsDirectionT direction;
    std::size_t elements;
    std::vector<std::size_t> way; // over three sections
};

class Sequence : public testing::TestWithParam<WayT> {};

TEST_P(Sequence, RunsThroughThreeSectionsAndStepsBackToItsBeginning)
{
    const auto& [method, direction, elements, way] = GetParam();
    const auto settings = Settings(method, direction);
    SequenceC sequence(elements, settings);
    for (std::size_t step = 0; step < way.size(); ++step) {
        EXPECT_EQ(sequence.GetElement(), way[step]) << step;
        sequence.NextElement(settings);
    }
    for (std::size_t step = way.size(); step-- > 0;) {
        sequence.PreviousElement(settings);
        EXPECT_EQ(sequence.GetElement(), way[step]) << step;
    }
    sequence.PreviousElement(settings);
    EXPECT_EQ(sequence.GetElement(), way[0]);
}

INSTANTIATE_TEST_SUITE_P(Ways, Sequence,
                         testing::Values(WayT{ZigZag, Forward, 3, {0, 1, 2, 2, 1, 0, 0, 1, 2}},
                                         WayT{ZigZag, Backward, 3, {2, 1, 0, 0, 1, 2, 2, 1, 0}},
                                         WayT{SameDirection, Forward, 3, {0, 1, 2, 0, 1, 2, 0, 1, 2}},
                                         WayT{SameDirection, Backward, 3, {2, 1, 0, 2, 1, 0, 2, 1, 0}},
                                         WayT{ZigZag, Backward, 1, {0, 0, 0}},
                                         WayT{SameDirection, Forward, 1, {0, 0, 0}}));

TEST(Templates, StandInTheOrderOfTheirNames)
{
    TemplateCollectionC templates;
    for (const auto* const name : {L"Road", L"ditch", L"Dam", L"Wall"}) {
        TemplateC added;
        added.m_strName = name;
        const auto place = InsertTemplate(templates, added);
        EXPECT_EQ(templates.at(place).m_strName, name);
    }
    std::vector<StringC> names;
    std::ranges::transform(templates, std::back_inserter(names), &TemplateC::m_strName);
    EXPECT_THAT(names, ElementsAre(L"Dam", L"ditch", L"Road", L"Wall"));
}

TemplateElementC Element(const StringC& attribute, unsigned char number)
{
    TemplateElementC element;
    element.m_strAttribute = attribute;
    element.m_ucAttribute = number;
    return element;
}

// A record has room for the number of one attribute.
TEST(Templates, KeepTheValuesOfOneAttribute)
{
    struct CaseT {
        const char* what;
        std::vector<TemplateElementC> before;
        unsigned char number;
        std::vector<StringC> values;
        bool isShown;
    };
    SettingsT settings;
    settings.m_ucAttribute = 2;
    settings.m_bShowAttribute = false;
    for (const auto& [what, before, number, values, isShown] :
         {CaseT{"no values: as the settings say", {Element({}, 0), Element({}, 0)}, 2, {L"", L""}, false},
          CaseT{"values of another attribute stay", {Element({}, 2), Element(L"Oak", 0)}, 0, {L"", L"Oak"}, true},
          CaseT{"new ones replace them", {Element(L"Oak", 0), Element(L"1.2", 2)}, 2, {L"", L"1.2"}, true}})
    {
        TemplateC t;
        t.m_bShowAttribute = true;
        t.m_vecElements = before;
        SettleAttribute(t, settings);
        EXPECT_EQ(t.m_bShowAttribute, isShown) << what;
        for (std::size_t i = 0; i < values.size(); ++i) {
            EXPECT_EQ(t.m_vecElements[i].m_strAttribute, values[i]) << what;
            EXPECT_EQ(t.m_vecElements[i].m_ucAttribute, number) << what;
        }
    }
}
} // namespace
