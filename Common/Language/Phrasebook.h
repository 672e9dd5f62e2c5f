#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>

// May change entries of the index; entry k is the text of token 4000 + k.
using ReroutingT = void (*)(const char16_t** ppTexts);

// Where the text of each token begins in the text table. Built by the first lookup.
class TokenIndexC {
public:
    static constexpr std::uint32_t FIRST_TOKEN = 4000;
    static constexpr std::uint32_t COUNT = 5688;

    ~TokenIndexC();
    // "xx" for an unknown token, "xxx" when there is no memory for the index. Never null.
    const char16_t* GetText(std::uint32_t ulToken);
    // Called after each build of the index; null for none.
    void SetRerouting(ReroutingT pRerouting);
    void Unload();

private:
    const char16_t** GetTexts();

    std::mutex m_oBuilding;
    std::atomic<const char16_t**> m_ppTexts = nullptr;
    std::atomic<ReroutingT> m_pRerouting = nullptr;
};

extern "C" {
// The text of a token, valid until the library is unloaded.
const char16_t* getToken(std::uint32_t ulToken);

// The language manager here asks for getToken alone. The others are offered to one outside this tree, which finds them
// by their names.
const unsigned short* getTokenListForPreloading();
ReroutingT setRerouting(ReroutingT pRerouting);
// Frees the index; the next lookup builds it again. Always true.
bool unload();
}
