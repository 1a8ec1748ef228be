/*
 * Starts this test binary a second time as a demo program and drives it from outside through its
 * control socket. The child runs the disabled test, which stays in the demo's message loop, while
 * the parent pipes commands through the drive tool and searches the printed window and menu lines.
 * A last quit command ends the child, whose exit status carries the result of its own test run.
 */
#include "platform/display/demo_program.h"
#include "support/start_program.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>

namespace {

// The program that the test below starts and drives.
TEST(DemoProgram, DISABLED_Runs) {
    EXPECT_EQ(RunDemoProgram(), 0);
}

// The commands go through a file named after the socket. The process id in that name keeps test
// runs side by side apart.
std::string DriveDemo(const std::string& socket, const std::string& commands) {
    std::string script = socket + ".txt";
    std::ofstream(script) << commands;
    std::string output;
    FILE* drive = popen(("tools/drive " + socket + " < " + script).c_str(), "r");
    char block[1000];
    while (size_t count = std::fread(block, 1, sizeof(block), drive))
        output.append(block, count);
    EXPECT_EQ(pclose(drive), 0) << output;
    unlink(script.c_str());
    return output;
}

TEST(Control, DrivesAProgramFromOutside) {
    std::string socket = "/tmp/vellomar-demo." + std::to_string(getpid());
    // In the child this path still means the same executable.
    const pid_t demo = StartProgram(
        {"/proc/self/exe", "--gtest_filter=DemoProgram*", "--gtest_also_run_disabled_tests"},
        {"VELLOMAR_CONTROL=" + socket, "VELLOMAR_DISPLAY=headless:1600x1000"});
    const char* picture = std::getenv("DEMO_PICTURE"); // to look at what the program shows
    std::string save = picture ? "png " + std::string(picture) + "\n" : "";
    std::string output =
        DriveDemo(socket, "idle\nwindows\nkey ctrl+n\nidle\nmenu\nchoose 401\nidle\n" + save +
                              "choose 301\nidle\nmenu\nwindows\n");
    EXPECT_NE(output.find("DemoFrame\t0\t0\t0\t1600\t1000\tshown\tDemo\n"), std::string::npos)
        << output;
    EXPECT_NE(output.find("101\tFile/New\ton\tunchecked\n"), std::string::npos);
    EXPECT_NE(output.find("201\tEdit/Undo\toff\tunchecked\n"), std::string::npos);
    EXPECT_NE(output.find("301\tView/Rulers\ton\tchecked\n"), std::string::npos);
    // The demo opens two documents itself and Ctrl+N adds the third. Window ids count from 10000,
    // so the third has 10002.
    EXPECT_NE(output.find("10002\tWindow/3 Sonata 3\ton\tchecked\n"), std::string::npos);
    struct stat file {};
    EXPECT_EQ(stat(socket.c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0777, 0600u);

    DriveDemo(socket, "quit\n");
    // Starting from -1 keeps a failed wait from passing as exit status 0.
    int status = -1;
    waitpid(demo, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_NE(stat(socket.c_str(), &file), 0); // the socket goes with its program
}

} // namespace
