#pragma once

#include "Toolbox/RefCounter.h"

#include <string>
#include <vector>

namespace XML {
class AnyXMLDocObjectC;
class ControllerC;
class XMLOutStreamC;
} // namespace XML

namespace XML {
class ControllerC;
class XMLOutStreamC;
class AnyXMLDocObjectC;
using RGCRefCntC = UTL::RefCounterC;
template <class T>
using RGCRefC = UTL::RefPtrC<T>;
using DocObjectPtrT = RGCRefC<AnyXMLDocObjectC>;

// One element
class AnyXMLDocObjectC : public RGCRefCntC {
public:
    // Empty, without a controller
    AnyXMLDocObjectC();

    virtual ~AnyXMLDocObjectC();

    // The tag
    void SetType(const std::wstring&);

    const std::wstring& GetType() const;

    // Written as the attribute "name", before all others
    void SetName(const std::wstring&);

    const std::wstring& GetName() const;

    // "name" becomes GetName
    virtual void SetAttribute(const std::wstring& strName, const std::wstring& strValue);

    // Null when it is not set
    const std::wstring* GetAttributeByName(const std::wstring&) const;

    // Appends
    void SetChild(DocObjectPtrT);

    const std::vector<DocObjectPtrT>& GetChildren() const;
    void AppendText(const std::wstring&);

    // The element's own text, null when it has none
    const std::wstring* GetLastTextBlock() const;

    // Walks the children, see below; false = stopped
    virtual bool Process();

    void StopProcessing(bool = true);
    bool IsStopped() const;
    virtual void OnProcessingBegin() {}
    virtual void OnProcessingEnd() {}
    virtual void OnChildBegin(DocObjectPtrT) {}
    virtual void OnChildEnd(DocObjectPtrT) {}

    // Null for objects made for writing
    ControllerC* GetController() const;

    // This element with everything below it
    bool ExportToXML(XMLOutStreamC&) const;
};
using DocObjectC = AnyXMLDocObjectC;
using XMLDocObjectC = AnyXMLDocObjectC;
} // namespace XML
