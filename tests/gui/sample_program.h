#pragma once

// A small program made of the framework's classes: a frame with menu, toolbar and status bar, and
// two documents that write into their titles what happens to them. To look at it, start
//   gui_test --gtest_filter=SampleProgram.* --gtest_also_run_disabled_tests
int RunSampleProgram(int argumentCount, char** arguments);

enum SampleCommand {
    kSampleNew = 101,
    kSampleClose = 102,
    kSampleQuit = 103,
    kSampleThrow = 201,
    kSampleFullScreen = 301,
    kSampleTile = 401,
};
