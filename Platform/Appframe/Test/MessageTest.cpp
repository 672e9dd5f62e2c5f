#include "Appframe/Shell/Message.h"

#include <gtest/gtest.h>

namespace {
using M = GUI::MessageDialogC;

TEST(Messages, ComeFromTheFrameworksTableWhateverTheTextApplication)
{
    const ABL::MsgDefC message(67, 10020, L"point 101", L"surplus");
    EXPECT_EQ(message.GetMessageType(), M::MT_Question);
    EXPECT_EQ(message.GetResultMask(), unsigned(M::MBR_Yes | M::MBR_No));
    EXPECT_EQ(message.GetText(), L"Delete point 101?");
}

TEST(Messages, ThatTheTableDoesNotHaveAreTextsOfTheApplication)
{
    const ABL::MsgDefC message(4211, 0);
    EXPECT_EQ(message.GetMessageType(), M::MT_Warning);
    EXPECT_EQ(message.GetResultMask(), unsigned(M::MBR_OK));
    EXPECT_EQ(message.GetText(), L"Turn off ONLY in main menu");
}

TEST(Messages, OfApplicationsFillInTheirArguments)
{
    const ABL::MsgDefC message(M::MT_Info, 10020001, 0, 6127, 0xFFFF, M::MBR_OK, 3);
    EXPECT_EQ(message.GetText(), L"3 measurements on pt - diff OK");
    EXPECT_TRUE(message.GetHelpText().empty());
}
} // namespace
