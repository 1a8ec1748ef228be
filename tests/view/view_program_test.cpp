#include "view/view_program.h"

#include <gtest/gtest.h>

#include <cstdlib>

// The program that people look at, and that the tests below drive.
TEST(ViewProgram, DISABLED_Runs) {
    const char* const staves = std::getenv("STAVES");
    const char* const bars = std::getenv("BARS");
    EXPECT_EQ(RunViewProgram(staves ? std::atoi(staves) : 4, bars ? std::atoi(bars) : 60), 0);
}
