#pragma once

#include <array>
#include <string>

namespace WBL {
// Watches typed digits for the codes that start a service action. The codes are settings of the instrument
class ServiceCodesC {
public:
    ServiceCodesC();

    // True: an action has been done after which the screen closes
    bool OnKey(wchar_t key);

private:
    struct CodeT {
        std::string code;
        std::string typed;

        // True when the code is complete
        bool Take(wchar_t key);
    };
    std::array<CodeT, 4> m_aoCodes;
};
} // namespace WBL
