/*
 * Checks that the page shown decides which command a button gives, that paging wraps around and
 * refuses a page out of range, and that a button with a command that does not turn the page
 * changes exactly one value.
 */
#include "commands/command.h"
#include "commands/keypad_pages.h"
#include "view/commands/keypad_commands.h"

#include <gtest/gtest.h>

namespace {

TEST(Keypad, PagesComeOneAfterTheOther) {
    KeypadPages keypad;
    const int staccatoButton = 1;
    EXPECT_EQ(keypad.GetCommand(staccatoButton), Command::Semiquaver);
    keypad.ShowNextPage();
    EXPECT_EQ(keypad.GetCommand(staccatoButton), Command::Staccato);
    // Pages count from 0, so kPages is one past the last, and the page shown stays.
    keypad.SetPage(KeypadPages::kPages);
    EXPECT_EQ(keypad.GetPage(), 1);
    keypad.SetPage(4);
    keypad.ShowNextPage();
    EXPECT_EQ(keypad.GetPage(), 0);
}

TEST(Keypad, EveryButtonChangesNotesOrThePage) {
    for (int page = 0; page < KeypadPages::kPages; ++page) {
        for (int button = 0; button < KeypadPages::kButtons; ++button) {
            const int command = KeypadPages::GetCommand(page, button);
            const bool turnsPage =
                command == Command::FirstKeypadPage || command == Command::NextKeypadPage;
            if (command == Command::None || turnsPage) continue;
            EXPECT_EQ(GetKeypadValues(command).size(), 1u) << "page " << page << ' ' << command;
        }
    }
}

} // namespace
