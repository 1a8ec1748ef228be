#pragma once

// A frame with one view of a sample score, to be looked at and driven. To see it, start
//   view_test --gtest_filter=ViewProgram.* --gtest_also_run_disabled_tests
int RunViewProgram(int staves, int bars);
