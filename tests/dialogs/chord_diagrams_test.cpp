/*
 * Tests the drawing of guitar chord diagrams, directly on the frame, and the dialogs that choose,
 * store and map them, by keys. For the dialogs a disabled test opens the modal window and shows
 * the outcome in a box that begins with "Chosen: ". An enabled test passes the name of that test
 * and a list of commands to ChoiceAfter, which runs them through DrivenProgram and cuts the
 * outcome from the list of windows. The frame tests need no window: Touch turns a string and a row
 * into the coordinates of a press or drag.
 */
#include "components/chord_diagram_library.h"
#include "components/chord_library_settings.h"
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/errors.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "dialogs/chords/choose_chord_diagram_dialog.h"
#include "dialogs/chords/dynamic_guitar_frame.h"
#include "dialogs/chords/guitar_frames_map_dialog.h"
#include "gui/application/gui_framework.h"
#include "score/chords/guitar_frame.h"
#include "score/chords/guitar_frame_list.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "support/driven_program.h"
#include "support/program_resources.h"
#include "support/test_application.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

constexpr int kCell = 21;

// Frets from the lowest string; "b" after those under a barre.
std::string ToText(const GuitarFrame& frame) {
    // Silent strings are "x" and open ones "0". Frets aren't separated, so the expected texts keep
    // to single digits.
    std::string text;
    for (int string = 0; string < frame.GetNumStrings(); ++string) {
        const int fret = frame.GetStringFret(string);
        text += fret < 0 ? "x" : std::to_string(fret);
        if (frame.GetFretState(string) == FrameString::UnderBarre) text += "b";
    }
    return text;
}

class DrawnChordDiagram : public testing::Test {
protected:
    DrawnChordDiagram() {
        BuildEmptyScore(music, 1, 1);
        StaveType* const guitar =
            music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
        // No string sounds at first, which is why untouched strings read "x" in the tests.
        frame = std::make_unique<DynamicGuitarFrame>(
            GuitarFrame(guitar, {0, 0, 0}, music.GetHouseStyle()), music.GetEngravingRules());
    }
    // Rows count from the top, row 0 is above the grid.
    bool Touch(int string, int row) {
        // Across, zero lies midway between the outer strings: string 0 is at -52 and string 5 at
        // 52. Upwards, it lies at the bottom of five rows, and half a cell more aims at the middle
        // of a row: row 3 gives 2 * 21 + 10 = 52, row 0 gives 115.
        return frame->PressOrDrag(music.GetEngravingRules(), (2 * string - 5) * kCell / 2,
                                  (5 - row) * kCell + kCell / 2);
    }

    Music music;
    std::unique_ptr<DynamicGuitarFrame> frame;
};

TEST_F(DrawnChordDiagram, ClicksStopOpenAndSilenceStrings) {
    EXPECT_TRUE(Touch(1, 3));
    // The result tells whether the diagram changed. Without a release this is a drag that hasn't
    // left its cell, so nothing does.
    EXPECT_FALSE(Touch(1, 3));
    // Ends the drag; otherwise the next touch would continue from string 1 instead of being a
    // click of its own.
    frame->Release();
    EXPECT_TRUE(Touch(5, 0));
    frame->Release();
    EXPECT_EQ(ToText(*frame), "x3xxx0");
    // A second click above the grid silences the string that the first one opened.
    EXPECT_TRUE(Touch(5, 0));
    frame->Release();
    EXPECT_EQ(ToText(*frame), "x3xxxx");
    // Strings run from 0 to 5, so this lies beside the grid.
    EXPECT_FALSE(Touch(7, 2));
}

TEST_F(DrawnChordDiagram, DragsAlongAFretMakeABarre) {
    // This fret comes to lie under the barre that follows, and has to be remembered there.
    Touch(4, 1);
    frame->Release();
    Touch(1, 3);
    EXPECT_TRUE(Touch(4, 3));
    // Leaving the row during the drag keeps the barre as it was.
    EXPECT_FALSE(Touch(4, 2));
    EXPECT_EQ(ToText(*frame), "x3b3b3b3bx");
    // A shorter barre gives back what it covered: string 3 is silent again and string 4 has its
    // fret 1.
    EXPECT_TRUE(Touch(2, 3));
    EXPECT_EQ(ToText(*frame), "x3b3bx1x");
    // Back where the drag began, one stopped string is left, without a barre.
    EXPECT_TRUE(Touch(1, 3));
    EXPECT_EQ(ToText(*frame), "x3xx1x");
}

TEST_F(DrawnChordDiagram, ShapesMoveAlongTheNeck) {
    Touch(0, 1);
    frame->Release();
    Touch(1, 0);
    frame->Release();
    // Fret 1 is the lowest that a stopped string can have, so the shape stays.
    EXPECT_FALSE(frame->LowerPosition());
    // Only stopped strings move: fret 1 becomes 2, while the open string stays 0.
    EXPECT_TRUE(frame->RaisePosition(music.GetEngravingRules()));
    EXPECT_EQ(ToText(*frame), "20xxxx");
    // Ends because RaisePosition returns false once the shape can go no higher, here at fret 19.
    while (frame->RaisePosition(music.GetEngravingRules()))
        ;
    EXPECT_EQ(frame->GetLowestFret(), 19);
    EXPECT_EQ(frame->MakeFrame()->GetFirstFret(5), 19);
}

// The 8 is the length of "Chosen: ", and the outcome runs to the end of that line. It is empty
// when no such box is open, for instance after the dialog was cancelled.
std::string ChoiceAfter(const char* test, const std::string& commands) {
    DrivenProgram program(test);
    const std::string windows = program.Send("idle\n" + commands + "\nidle\nwindows\n");
    const size_t at = windows.find("Chosen: ");
    return at == std::string::npos ? "" : windows.substr(at + 8, windows.find('\n', at) - at - 8);
}

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

} // namespace

// DISABLED_ keeps this out of a normal run, where the modal dialog would wait for keys that nobody
// sends.
TEST(ChordDialogs, DISABLED_Choose) {
    Start();
    Music music;
    BuildEmptyScore(music, 1, 1);
    ChooseChordDiagramDialog dialog(nullptr, music, nullptr);
    if (!dialog.DoModal()) return;
    const GuitarFrame& frame = *dialog.GetChosenFrame();
    // Name, frets and greatest separation, as in "C x32010 4". The last is read from the score's
    // rules, not from the dialog, so typing 5 there shows that the choice reached the score.
    ShowMessage(u"Chosen: " + frame.GetChordNameText() + u' ' + String(ToText(frame).c_str()) +
                u' ' + String(music.GetEngravingRules().GetMaxSeparation()));
}

TEST(ChordDialogs, OfferTheShapesOfAChord) {
    const struct {
        const char* commands;
        const char* choice;
    } cases[] = {
        {"key enter", "C x32010 4"},
        {"key alt+c\nkey down\nkey down\nkey down\nkey tab\nkey down\nkey enter", "Dm xx0231 4"},
        // The bass follows the root, until it is chosen.
        {"key alt+o\nkey down\nkey down\nkey down\nkey down\nkey down\nkey down\nkey enter",
         "C/E 032010 4"},
        // Drawn by hand, and kept in no library.
        {"key alt+e\nidle\nkey alt+k\nkey enter\nidle\nkey enter", "C x32010 4"},
        {"key alt+r\ntext 5\nkey enter", "C x32010 5"},
    };
    // A new DrivenProgram for each row keeps the choices of one from showing up in the next.
    for (const auto& each : cases)
        EXPECT_EQ(ChoiceAfter("ChordDialogs.DISABLED_Choose", each.commands), each.choice)
            << each.commands;
}

TEST(ChordDialogs, DISABLED_KeepInLibrary) {
    Start();
    const TestApplication application; // libraries lie in its folder
    Music music;
    BuildEmptyScore(music, 1, 1);
    StaveType* const guitar =
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    for (const WChar* const name : {u"Alpha", u"Mine"}) {
        ChordDiagramLibrary library;
        library.SetName(name);
        ASSERT_TRUE(library.Save());
    }
    // Mine is the library shown at first, so Alpha can receive a diagram only after Mine is gone.
    GetChordLibrarySettings() = {.showLib = true, .libName = u"Mine"};
    ChooseChordDiagramDialog(nullptr, music, nullptr).DoModal();
    String text;
    // Counts by reading the saved libraries again. The result of DoModal doesn't matter here, as
    // diagrams are stored while the dialog is open and stay when it is left with Escape.
    for (const String& listed : ChordDiagramLibrary().ListLibraries()) {
        ChordDiagramLibrary library;
        library.Load(listed);
        GuitarFrameList found;
        library.FindDiagrams({0, 0, 0}, *guitar, music.GetHouseStyle(),
                             ChordDiagramLibrary::Respell::No, found);
        text += library.GetName() + u' ' + String(found.Count()) + u' ';
    }
    ShowMessage(u"Chosen: " + text);
}

TEST(ChordDialogs, KeepDiagramsInTheLibraryThatIsShown) {
    // Shared by two rows that differ in how they leave the list of libraries. Either way the
    // deletion stands, and the next diagram goes to Alpha.
    const std::string deleteMine = "key alt+i\nidle\nkey alt+d\nidle\nkey y\nidle\n";
    const struct {
        std::string commands;
        const char* libraries;
    } cases[] = {
        {"key alt+a\nidle\nkey escape", "Alpha 0 Mine 1 "},
        {deleteMine + "key tab\nkey enter\nidle\nkey alt+a\nidle\nkey escape", "Alpha 1 "},
        {deleteMine + "key escape\nidle\nkey alt+a\nidle\nkey escape", "Alpha 1 "},
    };
    for (const auto& each : cases)
        EXPECT_EQ(ChoiceAfter("ChordDialogs.DISABLED_KeepInLibrary", each.commands), each.libraries)
            << each.commands;
}

// Five diagrams, the last for strings that the score doesn't know, and four characters.
TEST(ChordDialogs, DISABLED_MapCharacters) {
    Start();
    Music music;
    BuildEmptyScore(music, 1, 1);
    StaveType* const guitar =
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    TreeNode root;
    TreeNode& frames = *root.AddChild(u"GuitarFrames");
    for (int i = 0; i < 4; ++i)
        frames.AddChild(GuitarFrame(guitar, {i, 0, i}, music.GetHouseStyle()).ToTreeNode());
    frames.AddChild(String())->AddChild(u"StaveTypeIndex", u"Theorbo");
    TreeNode& characters = *root.AddChild(u"Characters");
    // Rows name their diagram by its place in the list, counted from 0. Diagram 3 has no
    // character, and 4 is the one for unknown strings.
    for (const int frame : {1, 2, 4, 0}) {
        TreeNode& row = *characters.AddChild(String());
        row.AddChild(u"Source")->AddChild(String())->AddChild(u"Font", u"Chords");
        row.AddChild(u"MapTo", int32_t{frame});
    }
    const DiskFolder folder = DiskFolder::GetSpecialFolder(SpecialFolder::ApplicationData);
    folder.EnsureExists();
    const DiskFile file(folder, u"Map", u"txt");
    ASSERT_TRUE(WriteConfigurationFile(root, file.GetPathString(), TreeNodeForm::Text8));
    if (!GuitarFramesMapDialog(nullptr, file, music).DoModal()) return;

    // Reads the file again, so that the answer shows what was saved and not what the dialog held.
    const std::unique_ptr<TreeNode> written = ReadConfigurationFile(file.GetPathString());
    String text;
    for (int i = 0; i < written->FindChild(u"Characters")->ChildCount(); ++i)
        text += String(written->FindChild(u"Characters")->GetChild(i)->GetInt(u"MapTo")) + u' ';
    // The last diagram must keep the name of its strings through loading and saving, though no
    // stave type matches it.
    const TreeNode& kept = *written->FindChild(u"GuitarFrames");
    ShowMessage(u"Chosen: " + text +
                kept.GetChild(kept.ChildCount() - 1)->GetString(u"StaveTypeIndex"));
}

TEST(ChordDialogs, MapsOfCharactersFollowTheirDiagrams) {
    // Deleting a diagram shifts those behind it. Without number 2 the row that pointed to it goes
    // too, 1 and 0 stay, and 4 becomes 3: "1 2 4 0" turns into "1 3 0".
    const struct {
        const char* commands;
        const char* choice;
    } cases[] = {
        {"key enter", "1 2 4 0 Theorbo"},
        // The third diagram goes, after a question, and what stood for it.
        {"key alt+d\nkey down\nkey down\nkey down\nkey alt+l\nidle\nkey enter\nidle\n"
         "key alt+s\nkey tab\nkey enter",
         "1 3 0 Theorbo"},
        // A row without a font cannot be saved.
        {"key alt+a\nkey alt+s\nidle\nkey enter\nidle\nkey alt+r\nkey alt+s\nkey tab\nkey enter",
         "1 2 4 0 Theorbo"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(ChoiceAfter("ChordDialogs.DISABLED_MapCharacters", each.commands), each.choice)
            << each.commands;
}
