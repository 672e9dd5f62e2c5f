#pragma once

#include "Toolbox/Text.h"

namespace DXF {
// The characters of a drawing's names: its header says which, in the variables $ACADVER and $DWGCODEPAGE
class CodePageC {
public:
    void SetVersion(std::string_view);
    void SetName(std::string_view);

    // What the code page lacks becomes U+FFFD.
    StringC Decode(const std::string& bytes) const;

private:
    bool m_bUnicode = false; // from version AC1021 on
    std::string m_strCharset = "CP1252";
};
} // namespace DXF
