#include "Common/Language/Phrasebook.h"

#include "Common/Language/TextTable.h"

#include <new>

namespace {

TokenIndexC s_oIndex;

void FindTexts(const char16_t** ppTexts)
{
    const char16_t* poText = TEXT_TABLE;
    for (std::uint32_t i = 0; i < TokenIndexC::COUNT; ++i) {
        ppTexts[i] = poText;
        while (*poText++ != 0) {
        }
    }
}

} // namespace

TokenIndexC::~TokenIndexC()
{
    Unload();
}

const char16_t* TokenIndexC::GetText(std::uint32_t ulToken)
{
    const std::uint32_t ulIndex = ulToken - FIRST_TOKEN;
    if (ulIndex >= COUNT)
        return u"xx";
    const char16_t** const ppTexts = GetTexts();
    return ppTexts ? ppTexts[ulIndex] : u"xxx";
}

void TokenIndexC::SetRerouting(ReroutingT pRerouting)
{
    m_pRerouting = pRerouting;
}

void TokenIndexC::Unload()
{
    delete[] m_ppTexts.exchange(nullptr);
}

const char16_t** TokenIndexC::GetTexts()
{
    if (const char16_t** const ppTexts = m_ppTexts)
        return ppTexts;
    const std::lock_guard oLock(m_oBuilding);
    if (const char16_t** const ppTexts = m_ppTexts)
        return ppTexts;
    const char16_t** const ppTexts = new (std::nothrow) const char16_t*[COUNT];
    if (!ppTexts)
        return nullptr;
    FindTexts(ppTexts);
    // There before the call, which may itself look up texts.
    m_ppTexts = ppTexts;
    if (const ReroutingT pRerouting = m_pRerouting)
        pRerouting(ppTexts);
    return ppTexts;
}

const char16_t* getToken(std::uint32_t ulToken)
{
    return s_oIndex.GetText(ulToken);
}

const unsigned short* getTokenListForPreloading()
{
    return PRELOAD_TOKENS;
}

ReroutingT setRerouting(ReroutingT pRerouting)
{
    s_oIndex.SetRerouting(pRerouting);
    return pRerouting;
}

bool unload()
{
    s_oIndex.Unload();
    return true;
}
