#pragma once

#include "Markupio/DocObject.h"

#include <filesystem>
#include <string>

namespace XML {
class ControllerC;
class XMLOutStreamC;
} // namespace XML

namespace XML {
// Reads a file
class ControllerC {
public:
    // A new, empty object
    using FactoryT = AnyXMLDocObjectC* (*)();

    explicit ControllerC(const std::filesystem::path&);

    // Replaces; null takes it back
    void RegisterDocObjectType(const std::wstring& strTag, FactoryT);

    // For all other tags; default: a plain AnyXMLDocObjectC
    void RegisterStdDocObjectType(FactoryT);

    // Empty when the file is missing or not well-formed
    DocObjectPtrT GetRoot();

    DocObjectPtrT GetFirstChild(const AnyXMLDocObjectC& oParent);

    // Empty after the last
    DocObjectPtrT GetNextChild(const AnyXMLDocObjectC& oChild);

    // Why there is no root, with the line
    const std::string& GetError() const;
};

// Writes a file
class XMLOutStreamC {
public:
    explicit XMLOutStreamC(const std::filesystem::path&);

    // Closes
    ~XMLOutStreamC();

    // True when the file is complete
    bool Close();
};
} // namespace XML
