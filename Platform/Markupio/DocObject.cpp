#include "Markupio/DocObject.h"

#include "Markupio/Controller.h"

#include <stdexcept>

namespace XML {
void AnyXMLDocObjectC::SetAttribute(const std::wstring& strName, const std::wstring& strValue)
{
    if (strName == L"name")
        return SetName(strValue);
    for (auto& [strKnown, strOld] : m_aoAttributes)
        if (strKnown == strName)
            return (void)(strOld = strValue);
    m_aoAttributes.emplace_back(strName, strValue);
}

const std::wstring* AnyXMLDocObjectC::GetAttributeByName(const std::wstring& strName) const
{
    if (strName == L"name")
        return m_strName.empty() ? nullptr : &m_strName;
    for (const auto& [strKnown, strValue] : m_aoAttributes)
        if (strKnown == strName)
            return &strValue;
    return nullptr;
}

bool AnyXMLDocObjectC::Process()
{
    if (!m_poController)
        throw std::runtime_error("An element that was not read from a file cannot be processed.");
    m_bStopped = false;
    OnProcessingBegin();
    for (DocObjectPtrT poChild = m_poController->GetFirstChild(*this); poChild && !m_bStopped;
         poChild = m_poController->GetNextChild(*poChild))
    {
        SetChild(poChild);
        OnChildBegin(poChild);
        const bool bGoOn = poChild->Process();
        OnChildEnd(poChild);
        if (!bGoOn)
            m_bStopped = true;
    }
    OnProcessingEnd();
    return !m_bStopped;
}
} // namespace XML
