#include "platform/dialogs/dialog_user.h"

#include "platform/display/control_commands.h"
#include "platform/time.h"

#include <gtest/gtest.h>

#include <deque>

namespace {

std::deque<std::string> g_commands;

void GiveNext(HWND, UINT, UINT_PTR, DWORD) {
    if (g_commands.empty()) g_commands = {"key esc"};
    const std::string command = g_commands.front();
    g_commands.pop_front();
    EXPECT_TRUE(platform::RunCommand(command).ends_with("ok\n")) << command;
}

} // namespace

DialogUser::DialogUser(std::initializer_list<std::string> commands)
    : timer_(SetTimer(nullptr, 0, 1, GiveNext)) {
    g_commands = commands;
}

DialogUser::~DialogUser() {
    KillTimer(nullptr, timer_);
}
