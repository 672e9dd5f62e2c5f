#pragma once

#include "Markupio/DocObject.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>

namespace pugi {
class xml_document;
}

namespace XML {
// Reads a file, whole, when it is made. The objects must not outlive it while they are processed. Tags come without the
// namespace prefix of the root.
class ControllerC {
public:
    // A new, empty object
    using FactoryT = AnyXMLDocObjectC* (*)();

    explicit ControllerC(const std::filesystem::path& oPath);
    ~ControllerC();
    ControllerC(const ControllerC&) = delete;
    ControllerC& operator=(const ControllerC&) = delete;

    // Replaces; null takes it back. It counts for elements that are fetched from now on.
    void RegisterDocObjectType(const std::wstring& strTag, FactoryT pfnFactory);

    // For all other tags; default: a plain AnyXMLDocObjectC
    void RegisterStdDocObjectType(FactoryT pfnFactory) { m_pfnStandard = pfnFactory; }

    // Empty when the file is missing or not well-formed, or has elements nested deeper than 100 levels
    DocObjectPtrT GetRoot();

    // Empty after the last
    DocObjectPtrT GetFirstChild(const AnyXMLDocObjectC& oParent);
    DocObjectPtrT GetNextChild(const AnyXMLDocObjectC& oChild);

    // Why there is no root, with the line
    const std::string& GetError() const { return m_strError; }

    // "line 12", of an element that was read here
    std::string GetPlace(const AnyXMLDocObjectC&) const;

private:
    DocObjectPtrT Make(pugi::xml_node_struct* poNode);

    std::unique_ptr<pugi::xml_document> m_poDocument;
    std::string m_strBytes;
    std::string m_strError;
    std::string m_strPrefix; // "lx:"
    std::map<std::wstring, FactoryT> m_aoFactories;
    FactoryT m_pfnStandard = nullptr;
};

// Writes a file: UTF-8, indented by two blanks. It replaces the old one as a whole when it is closed.
class XMLOutStreamC {
public:
    explicit XMLOutStreamC(const std::filesystem::path& oPath);

    // Closes, but leaves the old file when an exception goes through
    ~XMLOutStreamC();
    XMLOutStreamC(const XMLOutStreamC&) = delete;
    XMLOutStreamC& operator=(const XMLOutStreamC&) = delete;

    // True when the file is complete
    bool Close();

private:
    friend class AnyXMLDocObjectC;
    const std::filesystem::path m_oPath;
    std::unique_ptr<pugi::xml_document> m_poDocument; // null after closing
    const int m_iExceptions;
    bool m_bComplete = false;
};
} // namespace XML
