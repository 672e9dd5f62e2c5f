#include "Common/Language/Phrasebook.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

namespace {

int s_nRerouted = 0;

void ReplaceFirstText(const char16_t** ppTexts)
{
    ++s_nRerouted;
    ppTexts[0] = u"Replaced";
}

// The library as the language manager sees it: loaded by name, its functions found by theirs.
class Phrasebook : public testing::Test {
protected:
    void SetUp() override
    {
        m_pLibrary = dlopen(PHRASEBOOK, RTLD_NOW);
        ASSERT_NE(m_pLibrary, nullptr) << dlerror();
        Find(m_pGetToken, "getToken");
        Find(m_pPreload, "getTokenListForPreloading");
        Find(m_pSetRerouting, "setRerouting");
        Find(m_pUnload, "unload");
        m_pSetRerouting(nullptr);
        m_pUnload();
        s_nRerouted = 0;
    }

    template <class T>
    void Find(T& pFunction, const char* pcName)
    {
        pFunction = reinterpret_cast<T>(dlsym(m_pLibrary, pcName));
        ASSERT_NE(pFunction, nullptr) << pcName;
    }

    void* m_pLibrary = nullptr;
    decltype(&getToken) m_pGetToken = nullptr;
    decltype(&getTokenListForPreloading) m_pPreload = nullptr;
    decltype(&setRerouting) m_pSetRerouting = nullptr;
    decltype(&unload) m_pUnload = nullptr;
};

TEST_F(Phrasebook, AnswersTheTextOfEachToken)
{
    const std::pair<unsigned, std::u16string> CASES[] = {
        {4000, u"Auto Position"}, {9687, u"MODE"}, {6546, u""}, {8988, u""}, {3999, u"xx"}, {9688, u"xx"}, {0, u"xx"}};
    for (const auto& [ulToken, strText] : CASES)
        EXPECT_EQ(m_pGetToken(ulToken), strText) << ulToken;
}

TEST_F(Phrasebook, ReroutesOnceForEachBuildOfTheIndex)
{
    m_pSetRerouting(ReplaceFirstText);
    m_pGetToken(3999);
    EXPECT_EQ(s_nRerouted, 0);
    EXPECT_EQ(m_pGetToken(4000), std::u16string(u"Replaced"));
    m_pGetToken(4001);
    EXPECT_EQ(s_nRerouted, 1);

    EXPECT_TRUE(m_pUnload());
    EXPECT_TRUE(m_pUnload());
    m_pGetToken(4001);
    EXPECT_EQ(s_nRerouted, 2);
}

TEST_F(Phrasebook, ListsTheTokensToLoadFirst)
{
    std::map<unsigned short, int> oCount;
    const unsigned short* pTokens = m_pPreload();
    EXPECT_EQ(pTokens[0], 8377);
    std::size_t uiLength = 0;
    for (; pTokens[uiLength] != 0; ++uiLength)
        ++oCount[pTokens[uiLength]];
    EXPECT_EQ(uiLength, 3883U);
    EXPECT_EQ(oCount.size(), 3881U);
    EXPECT_EQ(oCount[6354], 2);
    EXPECT_EQ(oCount[6355], 2);
}

} // namespace
