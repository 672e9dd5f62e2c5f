#pragma once

#include "Toolbox/RefCounter.h"

#include <string>
#include <utility>
#include <vector>

namespace pugi {
struct xml_node_struct;
}

namespace XML {
class ControllerC;
class XMLOutStreamC;
class AnyXMLDocObjectC;
using RGCRefCntC = UTL::RefCounterC;
template <class T>
using RGCRefC = UTL::RefPtrC<T>;
using DocObjectPtrT = RGCRefC<AnyXMLDocObjectC>;

// One element of a document that is read or written
class AnyXMLDocObjectC : public RGCRefCntC {
public:
    // Empty, without a controller
    AnyXMLDocObjectC() = default;

    // The tag
    void SetType(const std::wstring& strType) { m_strType = strType; }
    const std::wstring& GetType() const { return m_strType; }

    // Written as the attribute "name", before all others
    void SetName(const std::wstring& strName) { m_strName = strName; }
    const std::wstring& GetName() const { return m_strName; }

    // "name" becomes GetName; a value set before is replaced.
    virtual void SetAttribute(const std::wstring& strName, const std::wstring& strValue);

    // Null when it is not set
    const std::wstring* GetAttributeByName(const std::wstring& strName) const;

    // All but "name", in the order of setting
    const std::vector<std::pair<std::wstring, std::wstring>>& GetAttributes() const { return m_aoAttributes; }

    // Appends
    void SetChild(DocObjectPtrT poChild) { m_apoChildren.push_back(std::move(poChild)); }
    const std::vector<DocObjectPtrT>& GetChildren() const { return m_apoChildren; }

    void AppendText(const std::wstring& strText) { m_strText += strText; }

    // The element's own text, null when it has none
    const std::wstring* GetLastTextBlock() const { return m_strText.empty() ? nullptr : &m_strText; }

    // Reads the children one after the other, each with everything below it. False: somebody stopped the reading, which
    // ends it for the whole document. Without a controller it throws std::runtime_error.
    virtual bool Process();
    void StopProcessing(bool bStop = true) { m_bStopped = bStop; }

    // What derived elements override
    virtual void OnProcessingBegin() {}
    virtual void OnProcessingEnd() {}
    virtual void OnChildBegin(DocObjectPtrT) {}
    virtual void OnChildEnd(DocObjectPtrT) {}

    // Null for objects made for writing
    ControllerC* GetController() const { return m_poController; }

    // This element with everything below it
    bool ExportToXML(XMLOutStreamC&) const;

private:
    friend class ControllerC;

    std::wstring m_strType;
    std::wstring m_strName;
    std::wstring m_strText;
    std::vector<std::pair<std::wstring, std::wstring>> m_aoAttributes;
    std::vector<DocObjectPtrT> m_apoChildren;
    ControllerC* m_poController = nullptr;
    pugi::xml_node_struct* m_poNode = nullptr; // in the controller's document
    bool m_bStopped = false;
};
using DocObjectC = AnyXMLDocObjectC;
using XMLDocObjectC = AnyXMLDocObjectC;
} // namespace XML
