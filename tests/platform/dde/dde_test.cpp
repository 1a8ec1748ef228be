#include "platform/dde.h"

#include <gtest/gtest.h>

namespace {

TEST(Dde, TextsComeBackInTwoPasses) {
    DWORD instance = 0;
    ASSERT_EQ(DdeInitializeA(&instance, nullptr, CBF_SKIP_ALLNOTIFICATIONS, 0), DMLERR_NO_ERROR);
    HSZ name = DdeCreateStringHandleA(instance, "Vellomar", CP_WINANSI);
    EXPECT_TRUE(DdeNameService(instance, name, nullptr, DNS_REGISTER));
    DdeKeepStringHandle(instance, name);
    DdeFreeStringHandle(instance, name);
    ASSERT_EQ(DdeQueryStringA(instance, name, nullptr, 0, CP_WINANSI), 8u);
    char text[9];
    EXPECT_EQ(DdeQueryStringA(instance, name, text, sizeof text, CP_WINANSI), 8u);
    EXPECT_STREQ(text, "Vellomar");
    EXPECT_FALSE(DdeConnect(instance, name, name, nullptr));
    EXPECT_EQ(DdeGetLastError(instance), DMLERR_NO_CONV_ESTABLISHED);
    DdeFreeStringHandle(instance, name);
}

} // namespace
