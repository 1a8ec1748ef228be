/*
 * Tests the gallery dialog from outside: a disabled test shows it in a process of its own, and the
 * other tests send that process keys, clicks and texts and read the list of windows it answers.
 * FieldsOf and TextOf pick a control's data from such a list, and Placed uses it to turn points
 * within a control into points on the screen. The cases of the long test share one dialog, so
 * their order matters.
 */
#include "gui/dialog_gallery.h"
#include "support/driven_program.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <sstream>
#include <string>
#include <vector>

namespace {

constexpr int kName = 11;
constexpr int kHeard = 80;
// Its line marks the end of one list when several answers arrive together, so this control has to
// stay the last one listed.
constexpr int kLast = 81; // in the list of windows

// The fields of a control's line in the answer to the command "windows"; empty without such a line.
std::vector<std::string> FieldsOf(const std::string& windows, int id) {
    std::istringstream lines(windows);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream text(line);
        std::vector<std::string> fields;
        for (std::string field; std::getline(text, field, '\t');)
            fields.push_back(field);
        // Makes the indexes below valid for short lines too: 3 is the id, 4 and 5 the left and top
        // edge, 9 the text. An empty text at the end of a line gives no field by itself.
        fields.resize(10);
        if (fields[3] == std::to_string(id)) return fields;
    }
    return {};
}

std::string TextOf(const std::string& windows, int id) {
    const std::vector<std::string> fields = FieldsOf(windows, id);
    return fields.empty() ? "" : fields[9];
}

// Replaces places like "@50+10+20", counted from a control's corner, by those on the screen.
std::string Placed(const std::string& windows, std::string commands) {
    for (size_t at; (at = commands.find('@')) != std::string::npos;) {
        int id = 0, x = 0, y = 0, length = 0;
        // %n yields the number of characters read, so exactly the place is replaced. With control
        // 50 at 100, 200, "@50+10+20" has length 9 and becomes "110 220". For an id that is not
        // listed, at() below throws and the test fails.
        std::sscanf(commands.c_str() + at, "@%d+%d+%d%n", &id, &x, &y, &length);
        const std::vector<std::string> fields = FieldsOf(windows, id);
        commands.replace(at, static_cast<size_t>(length),
                         std::to_string(std::stoi(fields.at(4)) + x) + " " +
                             std::to_string(std::stoi(fields.at(5)) + y));
    }
    return commands;
}

} // namespace

// The program that the tests below start and drive.
TEST(DialogGallery, DISABLED_Runs) {
    // Decides the exit code that the driving tests check: 0 after OK, 1 after Cancel or Escape.
    EXPECT_TRUE(RunDialogGallery());
}

TEST(DialogGallery, ControlsTellWhatTheUserDoes) {
    DrivenProgram program("DialogGallery.DISABLED_Runs");
    const struct {
        const char* input;
        int control;
        const char* text;
    } cases[] = {
        {"text Ann", kHeard, "typed Ann"},
        // A label's key leads to its field. Arrows step, and stop at the limits.
        {"key alt+b\ntext 98", 13, "98"},
        {"click @14+7+4", 13, "99"},
        {"click @14+7+4", 13, "99"},
        {"click @17+7+15", 16, "1.40"},
        // Only digits, and no number above 100.
        {"key alt+d\ntext 1x000", 19, "100"},
        {"key alt+k\nkey ctrl+shift+f5", kHeard, "key Ctrl+Shift+F5"},
        {"click @36+40+10\nkey down\nkey enter", kHeard, "chose Treble"},
        {"click @36+40+10\nkey up\nkey enter", kHeard, "chose Bass"},
        {"click @37+25+10\ntext 2", 37, "32"},
        {"text 5", 37, "32"},
        {"click @50+20+20", kHeard, "selected Flute"},
        {"click @51+20+48", kHeard, "row 1"},
        {"click @52+65+10", kHeard, "tab 1"},
        {"key ctrl+tab", kHeard, "tab 2"},
        {"key ctrl+tab", kHeard, "tab 0"},
        {"key shift+tab", kHeard, "tab 2"},
        {"click @61+80+8", kHeard, "scrolled to 10"},
        {"click @60+82+10\nkey right", kHeard, "volume 91"},
        {"move @81+36+9\npress left\nmove @81+62+9", kHeard, "pan 50"}, // attracted
        {"move @81+106+9\nrelease left", kHeard, "pan 91"},
    };
    // Read once for all cases, which works as long as no case moves a control.
    const std::string places = program.Send("idle\nwindows\n");
    std::string commands;
    // Each input is followed by its own list, which catches the state before the next input
    // changes it.
    for (const auto& each : cases)
        commands += Placed(places, each.input) + "\nidle\nwindows\n";
    std::istringstream answers(program.Send(commands));
    for (const auto& each : cases) {
        std::string windows;
        // The lists come back without a separator, so lines are gathered until the last control
        // has appeared. If the answers run out first, the list stays incomplete and the comparison
        // below is made with what there is.
        for (std::string line; FieldsOf(windows, kLast).empty() && std::getline(answers, line);)
            windows += line + '\n';
        EXPECT_EQ(TextOf(windows, each.control), each.text) << each.input;
    }
}

TEST(DialogGallery, GoesOnAfterAHandlerThrew) {
    DrivenProgram program("DialogGallery.DISABLED_Runs");
    std::string windows = program.Send("idle\nkey alt+t\nidle\nwindows\n");
    EXPECT_NE(windows.find("The dialog is out of tune."), std::string::npos);
    // Escape closes the message and not the dialog: the name field still takes text afterwards,
    // and Enter then ends the dialog with OK.
    windows = program.Send("key escape\nidle\nkey alt+n\ntext on\nidle\nwindows\n");
    EXPECT_EQ(windows.find("The dialog is out of tune."), std::string::npos);
    EXPECT_EQ(TextOf(windows, kName), "on");
    program.Send("key enter\n");
    EXPECT_EQ(program.WaitForEnd(), 0);
}

TEST(DialogGallery, EscapeGivesItUp) {
    DrivenProgram program("DialogGallery.DISABLED_Runs");
    program.Send("idle\nkey escape\n");
    EXPECT_EQ(program.WaitForEnd(), 1);
}
