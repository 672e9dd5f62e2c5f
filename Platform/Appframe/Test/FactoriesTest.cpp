#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"

#include <gtest/gtest.h>

namespace {
int s_nRuns = 0;
void Run()
{
    ++s_nRuns;
}

class RefusingTesterC : public UTL::ExecuteTesterI {
public:
    bool CanExecute() const override { return GetCommandId() != 99001; }
};

template <unsigned long Id>
using FactoryT = ABL::FunctionCommandFactoryC<Run, Id, 1, 2, 10999, RefusingTesterC>;
using ContainerT = ABL::CommandFactoryContainerC;

TEST(Commands, RunByNumberWhateverTheTesterSays)
{
    const FactoryT<99001> factory;
    s_nRuns = 0;
    EXPECT_FALSE(factory.SilentQueryCanExecute());
    EXPECT_EQ(ContainerT::ExecuteCommand(99001), 0);
    EXPECT_EQ(s_nRuns, 1);

    const auto command = ContainerT::CreateCommandObject(99001);
    ASSERT_TRUE(command);
    EXPECT_EQ(command->GetCommandId(), 99001u);
    EXPECT_EQ(command->GetCommandType(), ABL::CT_Function);
    EXPECT_FALSE(command->CanExecute());
}

TEST(Commands, KeepTheFirstFactoryOfANumber)
{
    auto first = std::make_unique<FactoryT<99002>>();
    {
        const FactoryT<99002> second;
        EXPECT_EQ(ContainerT::GetFactory(99002), first.get());
    }
    EXPECT_EQ(ContainerT::GetFactory(99002), first.get());
    first.reset();
    EXPECT_EQ(ContainerT::GetFactory(99002), nullptr);
    EXPECT_EQ(ContainerT::GetMenuTok(99002), ABL::NO_TOKEN);
    EXPECT_FALSE(ContainerT::CreateCommandObject(99002));
}

class MissingFactoryC : public FactoryT<99003> {
public:
    bool IsAvailable() const override { return false; }
};

TEST(Commands, AreNotMadeWhenTheInstrumentDoesNotHaveThem)
{
    MissingFactoryC factory;
    s_nRuns = 0;
    EXPECT_FALSE(ContainerT::CreateCommandObject(99003));
    EXPECT_FALSE(factory.CanExecute());
    ContainerT::ExecuteCommand(99003);
    EXPECT_EQ(s_nRuns, 0);
}

class ScreenC : public GUI::ControllerC {};

TEST(Controllers, AreMadeByNumberWhileTheirLibraryIsThere)
{
    {
        const ABL::ControllerFactoryC<ScreenC, 9901> factory;
        const auto screen = ABL::ControllerFactoryContainerC::CreateController(9901);
        EXPECT_TRUE(dynamic_cast<ScreenC*>(screen.get()));
        EXPECT_FALSE(ABL::ControllerFactoryContainerC::CreateController(9901, 10040));
    }
    EXPECT_FALSE(ABL::ControllerFactoryContainerC::CreateController(9901));
}
} // namespace
