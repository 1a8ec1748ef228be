// The windows around the score, in the running editor.
#include "support/driven_program.h"
#include "support/program_folder.h"
#include "support/tool_window.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <sstream>

namespace {

const std::vector<std::string> kScore{ProgramFile("Manuscript paper/Piano.vlm")};

bool IsKeypadShown(DrivenProgram& editor) {
    return IsShown(editor, "Keypad");
}

// The inner block ends the first editor before the second one starts, so what the second shows is
// what the first one stored.
TEST(ToolWindows, TheKeypadComesWithAScoreUntilTheUserClosesIt) {
    {
        DrivenProgram editor(ProgramFile("vellomar"), kScore);
        editor.Send("idle 3300\n");
        EXPECT_TRUE(IsKeypadShown(editor));
        editor.Send("choose 4827\n"); // all tool windows hidden
        EXPECT_FALSE(IsKeypadShown(editor));
        editor.Send("choose 4827\n");
        EXPECT_TRUE(IsKeypadShown(editor));
        editor.Send("choose 1106\n"); // no score
        EXPECT_FALSE(IsKeypadShown(editor));
        editor.Send("key ctrl+n\nidle\nkey alt+f\nidle\n");
        EXPECT_TRUE(IsKeypadShown(editor));
        // The user's own closing, unlike the hiding above, has to be remembered: the next editor
        // starts without the keypad.
        editor.Send("choose 1123\n");
        EXPECT_FALSE(IsKeypadShown(editor));
        editor.Send("quit\n");
        EXPECT_EQ(editor.WaitForEnd(), 0);
    }
    DrivenProgram editor(ProgramFile("vellomar"), kScore);
    editor.Send("idle 3300\n");
    EXPECT_FALSE(IsKeypadShown(editor));
    // Shows the keypad again, which also leaves the stored state as the test found it.
    editor.Send("choose 1123\n");
    EXPECT_TRUE(IsKeypadShown(editor));
    editor.Send("quit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

// The middle of a control, "X Y".
std::string PlaceOf(DrivenProgram& editor, const std::string& id) {
    std::istringstream windows(editor.Send("windows\n"));
    for (std::string line; std::getline(windows, line);) {
        std::istringstream words(line);
        std::string handle, parent, kind, control;
        int x = 0, y = 0, width = 0, height = 0;
        words >> handle >> parent >> kind >> control >> x >> y >> width >> height;
        if (control == id)
            return std::to_string(x + width / 2) + " " + std::to_string(y + height / 2);
    }
    ADD_FAILURE() << "no control " << id;
    // Still two numbers, so the caller's command stays complete after the failure has been noted.
    return "0 0";
}

TEST(ToolWindows, TheMixerIsHeardWhileTheScorePlays) {
    // Set only while the editor starts, since a program takes its environment over at that moment.
    setenv("VELLOMAR_MIDI", "test", 1);
    const std::vector<std::string> arguments{"data/Example Scores/String Quartet.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    unsetenv("VELLOMAR_MIDI");
    editor.Send("idle 3300\nchoose 4276\nidle\nkey space\nidle 300\n");
    const std::string start = editor.Send("midisent\n");
    // C2 changes the program on the third channel; hexadecimal 29 is 41, the viola of General MIDI
    // counted from 0. B2 07 64 sets that channel's volume to 100.
    EXPECT_NE(start.find("C2 29"), std::string::npos) << start; // a viola, on its own channel
    EXPECT_NE(start.find("B2 07 64"), std::string::npos) << start;

    const std::string fader = PlaceOf(editor, "4034"); // the viola's, whose middle is half as loud
    editor.Send("move " + fader + "\npress left\nrelease left\nidle\n");
    const std::string moved = editor.Send("midisent\n");
    // Hexadecimal 3F is 63, half of the full 127.
    EXPECT_NE(moved.find("B2 07 3F"), std::string::npos) << moved;

    const std::string remote = editor.Send("midi B1 07 20\nidle\nmidisent\n"); // another's fader
    EXPECT_NE(remote.find("B1 07 20"), std::string::npos) << remote;

    // The panel shows its sound; a new one is heard when it has been typed.
    editor.Send("key space\nidle\nclick " + PlaceOf(editor, "130") + "\nidle\n");
    // The reply to this midisent is not looked into: it covers the time up to the typing. The
    // click that follows takes the keyboard from the field, and only then must the new program go
    // out, 71 or hexadecimal 47.
    editor.Send("click " + PlaceOf(editor, "3058") + "\nkey ctrl+a\ntext 71\nidle\nmidisent\n");
    editor.Send("click " + PlaceOf(editor, "4035") + "\nidle\n");
    const std::string typed = editor.Send("midisent\n");
    EXPECT_NE(typed.find("C2 47"), std::string::npos) << typed;
}

TEST(ToolWindows, StavesGoWhileTheMixerChangesOne) {
    const std::vector<std::string> arguments{"data/Example Scores/String Quartet.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    editor.Send("idle 3300\nchoose 4276\nidle\n");
    editor.Send("click " + PlaceOf(editor, "130") + "\nidle\n"); // the panel
    // The staves are deleted and brought back here, so the deletion can be repeated while an entry
    // in the mixer is unfinished.
    editor.Send("choose 1251\nchoose 1210\nidle\nkey alt+y\nidle\nchoose 1201\nidle\n");
    editor.Send("click " + PlaceOf(editor, "4045") + "\nidle\n"); // the cello
    // No return key follows: the number is still being typed when the staves go.
    editor.Send("click " + PlaceOf(editor, "3058") + "\nkey ctrl+a\ntext 71\nidle\n");
    editor.Send("choose 1202\nidle\n"); // they are deleted once more
    // Leaving the field ends the entry for a staff that is no longer there. The editor must
    // survive this and still show the mixer.
    editor.Send("click 400 400\nidle\n");
    EXPECT_TRUE(IsShown(editor, "Mixer"));
}

// The tabs round the number keep 414 from being found within 4140. A missing control is no failure
// here but gives words that match no expected text, so AwaitText can go on asking until it comes.
std::string TextOf(DrivenProgram& editor, const std::string& id) {
    std::istringstream windows(editor.Send("idle 300\nwindows\n"));
    for (std::string line; std::getline(windows, line);)
        if (line.find('\t' + id + '\t') != std::string::npos)
            return line.substr(line.rfind('\t') + 1);
    return "no control " + id;
}

TEST(ToolWindows, TheMixersPanelBelongsToAStripInSight) {
    const std::vector<std::string> arguments{"data/Example Scores/String Quartet.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    editor.Send("idle 3300\nchoose 4276\nidle\n");
    editor.Send("click " + PlaceOf(editor, "130") + "\nidle\n");  // the panel
    editor.Send("click " + PlaceOf(editor, "4045") + "\nidle\n"); // the cello
    const std::string program = "3058";
    EXPECT_EQ(TextOf(editor, program), "42");
    // The window's right edge, until the click and the first violin are left.
    std::istringstream windows(editor.Send("windows\n"));
    int left = 0, top = 0, width = 0;
    const std::string window = "GuiPopupWindow\t0\t";
    for (std::string line; std::getline(windows, line);)
        if (const size_t at = line.find(window); at != line.npos && line.ends_with("\tMixer"))
            std::istringstream(line.substr(at + window.size())) >> left >> top >> width;
    // Without the window's place the drag below would take hold of something else.
    ASSERT_GT(width, 0);
    const auto at = [&](int x) { return std::to_string(x) + ' ' + std::to_string(top + 60); };
    // Two pixels inside the right edge, where the border can be caught. Dragging it 300 to the
    // left puts the cello's strip out of sight, so the panel has to turn to another one, whose
    // program is 48.
    const int edge = left + width - 2;
    editor.Send("move " + at(edge) + "\nidle\npress left\nidle\nmove " + at(edge - 300) +
                "\nidle\nrelease left\nidle\n");
    EXPECT_EQ(TextOf(editor, program), "48");
}

// The properties window looks through a large selection bit by bit, which takes a busy machine a
// while. Answers the last text when the awaited one never comes.
std::string AwaitText(DrivenProgram& editor, const std::string& id, const std::string& awaited) {
    // The loop needs no pause of its own, as each reading begins with an idle.
    constexpr int mostTries = 50;
    std::string text = TextOf(editor, id);
    for (int i = 0; i < mostTries && text != awaited; ++i)
        text = TextOf(editor, id);
    return text;
}

TEST(ToolWindows, PropertiesOfAllThatIsSelectedAreSetInOneStep) {
    const std::string general = "7930", x = "414";
    const std::vector<std::string> arguments{"data/Example Scores/Song.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    editor.Send("idle 3300\nchoose 4122\nidle\n");
    editor.Send("click " + PlaceOf(editor, general) + " left\nkey ctrl+a\n");
    // Two dashes stand for values that differ within the selection.
    EXPECT_EQ(AwaitText(editor, x, "--"), "--");
    editor.Send("click " + PlaceOf(editor, x) + " left\nkey ctrl+a\ntext 1.5\nkey return\n");
    EXPECT_EQ(AwaitText(editor, x, "1.5"), "1.5");
    // A single undo has to bring the differing values back. Had each object been changed in a step
    // of its own, the field would not show the dashes of the whole selection again.
    editor.Send("key ctrl+z\n"); // the score has the keyboard again
    EXPECT_EQ(AwaitText(editor, x, "--"), "--");
    // It is meant for what is selected now, not after the click.
    editor.Send("click " + PlaceOf(editor, x) + " left\nkey ctrl+a\ntext 2\nclick 400 90\n");
    editor.Send("key ctrl+a\n");
    EXPECT_EQ(AwaitText(editor, x, "2"), "2");
}

TEST(ToolWindows, ANewTextIsMovedBeforeItHasWords) {
    const std::string general = "7930", x = "414";
    const std::vector<std::string> arguments{"data/Example Scores/String Quartet.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    editor.Send("idle 3300\nchoose 4122\nidle\n");
    editor.Send("click " + PlaceOf(editor, general) + " left\nkey tab\nidle\n");
    editor.Send("key ctrl+shift+t\nidle\n");
    editor.Send("click " + PlaceOf(editor, x) + " left\nkey ctrl+a\ntext 1.5\nkey return\n");
    EXPECT_EQ(AwaitText(editor, x, "1.5"), "1.5");
    // The words come after the move and must not undo it.
    editor.Send("text pizz.\nkey esc\nidle\n");
    EXPECT_EQ(AwaitText(editor, x, "1.5"), "1.5");
    // Three steps back, two forward and one back leave the score two steps behind, where the move
    // is no longer in force.
    editor.Send("key ctrl+z ctrl+z ctrl+z ctrl+y ctrl+y ctrl+z\nidle\n");
    EXPECT_NE(TextOf(editor, x), "1.5");
}

TEST(ToolWindows, PropertiesOfAScoreThatClosesAreForgotten) {
    DrivenProgram editor(ProgramFile("vellomar"), kScore);
    // The score closes soon after its properties were shown. The second wait gives work still
    // pending for it time to run, and the exit code of 0 shows that the editor came through.
    editor.Send("idle 3300\nchoose 4122\nidle 1000\nchoose 1106\n");
    editor.Send("key ctrl+n\nidle\nkey alt+f\nidle 1000\nquit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

} // namespace
