#include "Markupio/Controller.h"

#include "Baselink/Files/File.h"
#include "Toolbox/Text.h"

#include <exception>
#include <pugixml.hpp>

namespace XML {
namespace {
constexpr int MAX_DEPTH = 100;

std::string GetLine(std::string_view strBytes, std::ptrdiff_t iOffset)
{
    const auto itEnd = strBytes.begin() + std::min(iOffset, static_cast<std::ptrdiff_t>(strBytes.size()));
    return "line " + std::to_string(1 + std::count(strBytes.begin(), itEnd, '\n'));
}

bool IsTooDeep(const pugi::xml_node& oRoot)
{
    struct DepthT : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node&) override { return depth() < MAX_DEPTH; }
    } oDepth;
    return !pugi::xml_node(oRoot).traverse(oDepth);
}

// Control characters cannot stand in a document.
std::string ToText(const std::wstring& strText)
{
    std::wstring strAllowed = strText;
    std::erase_if(strAllowed, [](wchar_t c) { return c < L' ' && c != L'\t' && c != L'\n' && c != L'\r'; });
    return UTL::ToUtf8(strAllowed);
}

void Append(pugi::xml_node oParent, const AnyXMLDocObjectC& oObject)
{
    pugi::xml_node oNode = oParent.append_child(ToText(oObject.GetType()).c_str());
    if (!oObject.GetName().empty())
        oNode.append_attribute("name") = ToText(oObject.GetName()).c_str();
    for (const auto& [strName, strValue] : oObject.GetAttributes())
        oNode.append_attribute(ToText(strName).c_str()) = ToText(strValue).c_str();
    if (const std::wstring* pstrText = oObject.GetLastTextBlock())
        oNode.append_child(pugi::node_pcdata).set_value(ToText(*pstrText).c_str());
    for (const DocObjectPtrT& poChild : oObject.GetChildren())
        if (poChild)
            Append(oNode, *poChild);
}
} // namespace

ControllerC::ControllerC(const std::filesystem::path& oPath) : m_poDocument(std::make_unique<pugi::xml_document>())
{
    if (!BSS::BIO::LoadFile(oPath, m_strBytes)) {
        m_strError = "the file cannot be read";
        return;
    }
    const pugi::xml_parse_result oResult = m_poDocument->load_buffer(m_strBytes.data(), m_strBytes.size());
    if (!oResult)
        m_strError = GetLine(m_strBytes, oResult.offset) + ": " + oResult.description();
    else if (IsTooDeep(m_poDocument->document_element()))
        m_strError = "elements are nested too deeply";
    if (!m_strError.empty())
        m_poDocument->reset();
    const std::string strRoot = m_poDocument->document_element().name();
    m_strPrefix = strRoot.substr(0, strRoot.find(':') + 1);
}

ControllerC::~ControllerC() = default;

void ControllerC::RegisterDocObjectType(const std::wstring& strTag, FactoryT pfnFactory)
{
    if (pfnFactory)
        m_aoFactories[strTag] = pfnFactory;
    else
        m_aoFactories.erase(strTag);
}

DocObjectPtrT ControllerC::GetRoot()
{
    return Make(m_poDocument->document_element().internal_object());
}

DocObjectPtrT ControllerC::GetFirstChild(const AnyXMLDocObjectC& oParent)
{
    return Make(pugi::xml_node(oParent.m_poNode)
                    .find_child([](const pugi::xml_node& oNode) { return oNode.type() == pugi::node_element; })
                    .internal_object());
}

DocObjectPtrT ControllerC::GetNextChild(const AnyXMLDocObjectC& oChild)
{
    pugi::xml_node oNode = pugi::xml_node(oChild.m_poNode).next_sibling();
    while (oNode && oNode.type() != pugi::node_element)
        oNode = oNode.next_sibling();
    return Make(oNode.internal_object());
}

std::string ControllerC::GetPlace(const AnyXMLDocObjectC& oObject) const
{
    return GetLine(m_strBytes, std::max<std::ptrdiff_t>(0, pugi::xml_node(oObject.m_poNode).offset_debug()));
}

DocObjectPtrT ControllerC::Make(pugi::xml_node_struct* poNode)
{
    if (!poNode)
        return {};
    const pugi::xml_node oNode(poNode);
    const std::string_view strName = oNode.name();
    const std::wstring strTag =
        UTL::FromUtf8(strName.substr(strName.starts_with(m_strPrefix) ? m_strPrefix.size() : 0));
    const auto itFactory = m_aoFactories.find(strTag);
    const FactoryT pfnFactory = itFactory != m_aoFactories.end() ? itFactory->second : m_pfnStandard;
    DocObjectPtrT poObject = pfnFactory ? pfnFactory() : new AnyXMLDocObjectC;
    if (!poObject)
        return {};
    poObject->m_poController = this;
    poObject->m_poNode = poNode;
    poObject->SetType(strTag);
    for (const pugi::xml_attribute& oAttribute : oNode.attributes())
        poObject->SetAttribute(UTL::FromUtf8(oAttribute.name()), UTL::FromUtf8(oAttribute.value()));
    for (const pugi::xml_node& oText : oNode.children())
        if (oText.type() == pugi::node_pcdata || oText.type() == pugi::node_cdata)
            poObject->AppendText(UTL::FromUtf8(oText.value()));
    return poObject;
}

XMLOutStreamC::XMLOutStreamC(const std::filesystem::path& oPath)
    : m_oPath(oPath), m_poDocument(std::make_unique<pugi::xml_document>()), m_iExceptions(std::uncaught_exceptions())
{}

XMLOutStreamC::~XMLOutStreamC()
{
    if (std::uncaught_exceptions() == m_iExceptions)
        Close();
}

bool XMLOutStreamC::Close()
{
    if (!m_poDocument)
        return m_bComplete;
    struct WriterT : pugi::xml_writer {
        std::string strBytes;
        void write(const void* pvData, std::size_t unSize) override
        {
            strBytes.append(static_cast<const char*>(pvData), unSize);
        }
    } oWriter;
    m_poDocument->save(oWriter, "  ", pugi::format_default, pugi::encoding_utf8);
    m_bComplete = m_poDocument->document_element() && BSS::BIO::SaveFile(m_oPath, oWriter.strBytes);
    m_poDocument.reset();
    return m_bComplete;
}

bool AnyXMLDocObjectC::ExportToXML(XMLOutStreamC& oStream) const
{
    if (!oStream.m_poDocument || m_strType.empty())
        return false;
    Append(*oStream.m_poDocument, *this);
    return true;
}
} // namespace XML
