#include "Markupio/Controller.h"

#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace XML {
class DocumentTest : public testing::Test {
protected:
    const fs::path m_oPath = fs::current_path() / "road.xml";
    void Write(const std::string& text) { std::ofstream(m_oPath, std::ios::binary) << text; }
    std::string Read()
    {
        std::ifstream file(m_oPath, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

namespace {
std::vector<std::wstring> g_met;

// Writes down what it meets, and stops at the tag Stop.
class ListingC : public AnyXMLDocObjectC {
public:
    static AnyXMLDocObjectC* Create() { return new ListingC; }
    void SetAttribute(const std::wstring& name, const std::wstring& value) override
    {
        AnyXMLDocObjectC::SetAttribute(name, value);
        g_met.push_back(GetType() + L"." + name + L"=" + value);
    }
    void OnProcessingBegin() override { GetController()->RegisterDocObjectType(L"Special", &CreateSpecial); }
    void OnProcessingEnd() override
    {
        GetController()->RegisterDocObjectType(L"Special", nullptr);
        if (GetType() == L"Stop")
            StopProcessing();
        g_met.push_back(L"/" + GetType() + (GetLastTextBlock() ? L" " + *GetLastTextBlock() : L""));
    }

private:
    static AnyXMLDocObjectC* CreateSpecial()
    {
        auto* special = new ListingC;
        special->AppendText(L"special:");
        return special;
    }
};

DocObjectPtrT Make(const std::wstring& type, const std::wstring& text = L"")
{
    DocObjectPtrT object = new AnyXMLDocObjectC;
    object->SetType(type);
    object->AppendText(text);
    return object;
}
} // namespace

TEST_F(DocumentTest, ReadsElementsInOrderUntilOneStops)
{
    Write("<?xml version='1.0'?><!-- road --><LandXML date='1'><Special>s</Special><A name='x' b='&lt;2'>5.5 6</A>"
          "<Deep><Stop/><Never/></Deep><NeverToo/></LandXML>");
    ControllerC controller(m_oPath);
    controller.RegisterStdDocObjectType(&ListingC::Create);
    g_met.clear();
    const DocObjectPtrT root = controller.GetRoot();
    ASSERT_TRUE(root);
    EXPECT_FALSE(root->Process());
    EXPECT_EQ(g_met, (std::vector<std::wstring>{L"LandXML.date=1", L"/Special special:s", L"A.name=x", L"A.b=<2",
                                                L"/A 5.5 6", L"/Stop", L"/Deep", L"/LandXML"}));
    EXPECT_EQ(root->GetChildren()[1]->GetName(), L"x");
}

TEST_F(DocumentTest, TagsComeWithoutTheNamespaceOfTheRoot)
{
    Write("<lx:LandXML xmlns:lx='road'><lx:Line><Other/><my:Line/></lx:Line></lx:LandXML>");
    ControllerC controller(m_oPath);
    controller.RegisterStdDocObjectType(&ListingC::Create);
    g_met.clear();
    ASSERT_TRUE(controller.GetRoot()->Process());
    EXPECT_EQ(g_met,
              (std::vector<std::wstring>{L"LandXML.xmlns:lx=road", L"/Other", L"/my:Line", L"/Line", L"/LandXML"}));
}

TEST_F(DocumentTest, WhatWasWrittenIsReadAgain)
{
    const std::wstring text = L"5 < 6 & \u00e4\u4e16 \"quoted\"";
    DocObjectPtrT root = Make(L"Road");
    root->SetAttribute(L"length", text);
    root->SetAttribute(L"name", L"B 27");
    root->SetChild(Make(L"Point", text));
    {
        XMLOutStreamC stream(m_oPath);
        EXPECT_TRUE(root->ExportToXML(stream));
        EXPECT_TRUE(stream.Close());
    }
    EXPECT_NE(Read().find("<Road name=\"B 27\" length="), std::string::npos) << Read();
    ControllerC controller(m_oPath);
    const DocObjectPtrT read = controller.GetRoot();
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetName(), L"B 27");
    EXPECT_EQ(*read->GetAttributeByName(L"length"), text);
    EXPECT_EQ(*controller.GetFirstChild(*read)->GetLastTextBlock(), text);
}

TEST_F(DocumentTest, AFailureWhileWritingLeavesTheOldFile)
{
    Write("old");
    try {
        XMLOutStreamC stream(m_oPath);
        Make(L"Road")->ExportToXML(stream);
        throw std::runtime_error("no intersection");
    } catch (const std::runtime_error&) {
    }
    EXPECT_EQ(Read(), "old");
}

TEST_F(DocumentTest, RefusesBadFiles)
{
    std::string deep;
    for (int i = 0; i < 50000; ++i)
        deep += "<a>";
    std::string closed = deep;
    for (int i = 0; i < 50000; ++i)
        closed += "</a>";
    const struct {
        std::string text;
        const char* error;
    } cases[] = {{"", ""}, {"<a>\n<b>\n</a>", "line 3"}, {"plain", ""}, {deep, ""}, {closed, "deep"}};
    for (const auto& file : cases) {
        Write(file.text);
        ControllerC controller(m_oPath);
        EXPECT_FALSE(controller.GetRoot()) << file.text.substr(0, 20);
        EXPECT_NE(controller.GetError().find(file.error), std::string::npos) << controller.GetError();
        EXPECT_FALSE(controller.GetError().empty());
    }
    fs::remove(m_oPath);
    EXPECT_FALSE(ControllerC(m_oPath).GetRoot());

    // Nothing outside the file is fetched, and entities do not grow.
    Write("<!DOCTYPE a [<!ENTITY e SYSTEM \"/etc/passwd\"><!ENTITY b \"&e;&e;\">]><a>&e;&b;</a>");
    ControllerC controller(m_oPath);
    EXPECT_EQ(*controller.GetRoot()->GetLastTextBlock(), L"&e;&b;");
}
} // namespace XML
