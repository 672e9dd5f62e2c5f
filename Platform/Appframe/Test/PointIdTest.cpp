#include "Appframe/Measuring/PointId.h"

#include "Appframe/Measuring/FreeId.h"

#include <gtest/gtest.h>
#include <set>

namespace {
TEST(PointIds, CountInTheirLastDigits)
{
    const struct {
        const wchar_t* id;
        long increment;
        const wchar_t* next;
    } cases[] = {
        {L"PT009", 1, L"PT010"},
        {L"7", 1, L"8"},
        {L"A1B07C", 1, L"A1B08C"},
        {L"P99", 1, L"P100"},
        {L"TREE", 1, L"TREE1"},
        {L"110", -10, L"100"},
        {L"A-3", 5, L"A-8"},
        {L"9999999999999999", 1, nullptr}, // 17 characters
        {L"ABCDEFGHIJKLMN99", 1, nullptr},
        {L"ABCDEFGHIJKLMNOP", 1, nullptr},
        {L"P3", -5, nullptr},
    };
    for (const auto& [id, increment, next] : cases) {
        ABL::IDIncC counter;
        ASSERT_TRUE(counter.SetID(id));
        ASSERT_TRUE(counter.SetInc(increment));
        EXPECT_EQ(counter.GetIncCountMax() > 0, next != nullptr) << testing::PrintToString(id);
        EXPECT_EQ(counter.Inc(), next != nullptr) << testing::PrintToString(id);
        EXPECT_EQ(counter.GetID(), next ? next : id);
    }
}

TEST(PointIds, TellHowOftenTheyCanCount)
{
    ABL::IDIncC counter;
    ASSERT_TRUE(counter.SetID(L"ABCDEFGHIJKLMN95"));
    EXPECT_EQ(counter.GetIncCountMax(), 4u);
    ASSERT_TRUE(counter.SetInc(3));
    EXPECT_EQ(counter.GetIncCountMax(), 1u);
    EXPECT_FALSE(counter.SetID(L""));
    EXPECT_FALSE(counter.SetID(L"12345678901234567"));
    EXPECT_EQ(counter.GetID(), L"ABCDEFGHIJKLMN95");
}

TEST(PointIds, LoseTheirBeginningToAnAffix)
{
    EXPECT_EQ(ABL::AddAffix(L"1001", L"C", true), L"C1001");
    EXPECT_EQ(ABL::AddAffix(L"1001", L"_c", false), L"1001_c");
    EXPECT_EQ(ABL::AddAffix(L"ABCDEFGHIJKLMN", L"xyz", true), L"xyzBCDEFGHIJKLMN");
    EXPECT_EQ(ABL::AddAffix(L"A CDEFGHIJKLMNOP", L"_", false), L"CDEFGHIJKLMNOP_");
    EXPECT_EQ(ABL::AddAffix(L"1001", L"12345678901234567", true), L"1234567890123456");
}

TEST(PointIds, LoseTheirEndToANumber)
{
    const std::set<StringC> taken{L"1_1", L"ABCDEFGHIJKLMN_8", L"ABCDEFGHIJKLMN_9"};
    const auto isTaken = [&](const StringC& id) { return taken.contains(id); };
    EXPECT_EQ(ABL::MakeFreeId(L"1", isTaken), L"1_2");
    EXPECT_EQ(ABL::MakeFreeId(L"ABCDEFGHIJKLMNOP", isTaken, 8), L"ABCDEFGHIJKLM_10");
}
} // namespace
