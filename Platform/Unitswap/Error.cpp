#include "Unitswap/Error.h"

#include "Toolbox/Text.h"

namespace CVT {

ErrorC::ErrorC(int kind, const std::wstring& text)
    : m_iKind(kind), m_strText(text), m_strWhat("coordinate conversion error " + std::to_string(kind))
{
    if (!text.empty())
        m_strWhat += ": " + UTL::ToUtf8(text);
}
} // namespace CVT
