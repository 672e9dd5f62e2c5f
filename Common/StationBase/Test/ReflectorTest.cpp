#include "Common/StationBase/ReflectorManagement/ReflectorLine.h"
#include "Common/StationBase/ReflectorManagement/ReflectorManagement.h"
#include "Common/StationBase/Test/TestStation.h"

namespace {
using WBL::MakeUserReflector;
using ConfigT = WPI::MeasConfigC;

class Reflectors : public TestStationC {
protected:
    void SetUp() override { SwitchOn(); }
};

TEST_F(Reflectors, AreSortedByNameWithTheReflectorlessOneLast)
{
    On([] {
        ConfigT config;
        WBL::ReflectorListIteratorC list(&config);
        EXPECT_EQ(list.GetElementStr(), L"Circular Prism");
        list.AddDefinition(MakeUserReflector(L"Zebra", L"", 0.0345, ConfigT::RT_Prism));
        EXPECT_EQ(list.GetElementStr(), L"Zebra");
        list.Reset(true);
        EXPECT_EQ(list.GetElementStr(), L"Reflectorless");
        list.Reset(false);
        EXPECT_EQ(list.GetElementStr(), L"360 Prism");
    });
}

// Whatever happens to the reflector in use, the instrument has one with a constant.
TEST_F(Reflectors, TheOneInUseCanBeRenamedAndDeleted)
{
    On([] {
        ConfigT config;
        WBL::ReflectorListIteratorC list(&config);
        list.AddDefinition(MakeUserReflector(L"Pole", L"me", 0.02, ConfigT::RT_Prism));
        ASSERT_TRUE(list.AcceptCurrent());
        list.ReplaceCurrent(MakeUserReflector(L"Long Pole", L"me", 0.03, ConfigT::RT_Tape));
        EXPECT_EQ(config.GetReflector(), L"Long Pole");
        EXPECT_FLOAT_EQ(config.GetReflectorConstant(), 0.03F);
        EXPECT_EQ(config.GetReflectorKind(), SDI::WMXMeasDataC::RK_UserTape);
        ConfigT::ReflectorDefinitionC found;
        EXPECT_FALSE(config.GetReflectorDef(L"Pole", found));

        ASSERT_TRUE(list.Delete());
        EXPECT_EQ(config.GetReflector(), L"Circular Prism");
        EXPECT_EQ(list.GetElementStr(), L"Korvel Mini Prism") << "the one before it";
    });
}

TEST_F(Reflectors, ANameIsTakenInEachLanguage)
{
    On([] {
        ConfigT config;
        WBL::ReflectorListIteratorC list(&config);
        EXPECT_TRUE(list.NameExists(L"Korvel Mini Prism", true)) << "as shown";
        EXPECT_TRUE(list.NameExists(L"Mini Prism", true)) << "as kept";
        EXPECT_FALSE(list.NameExists(L"Circular Prism", false)) << "its own name";
        for (int i = 0; i < 9; ++i)
            list.AddDefinition(MakeUserReflector(std::to_wstring(i), L"", 0, 0));
        EXPECT_FALSE(list.IsUserListFull());
        list.AddDefinition(MakeUserReflector(L"9", L"", 0, 0));
        EXPECT_TRUE(list.IsUserListFull());
    });
}

// The line works on a copy; its owner takes the list over.
TEST_F(Reflectors, TheListOfALineReplacesTheUsersReflectors)
{
    On([] {
        ConfigT edited, target;
        target.SetReflectorDef(MakeUserReflector(L"Old", L"", 0.01, ConfigT::RT_Prism));
        ASSERT_TRUE(target.SetReflector(L"Old"));
        edited.SetReflectorDef(MakeUserReflector(L"New", L"", 0.02, ConfigT::RT_Prism));
        const WBL::ReflectorComboLineC line(&edited);
        line.GetReflectorDefinitionList(&target);
        ConfigT::ReflectorDefinitionC found;
        EXPECT_TRUE(target.GetReflectorDef(L"New", found));
        EXPECT_FALSE(target.GetReflectorDef(L"Old", found));
        EXPECT_EQ(target.GetReflector(), L"Circular Prism");

        // The one in use follows its new name.
        ASSERT_TRUE(target.SetReflector(L"New") && edited.SetReflector(L"New"));
        WBL::ReflectorListIteratorC(&edited).ReplaceCurrent(MakeUserReflector(L"Newer", L"", 0.02, ConfigT::RT_Prism));
        line.GetReflectorDefinitionList(&target);
        EXPECT_EQ(target.GetReflector(), L"Newer");
    });
}
} // namespace
