/*
 * Sends keys to modal dialogs and compares their answers with a table. A disabled test opens one
 * dialog and, when it is accepted, puts the answer into words with Tell. AnswerWhatTheUserChooses
 * lists the name of such a test, the keys and the expected words, and ChoiceAfter connects them
 * through DrivenProgram. The filter test at the end goes another way: it creates its dialog
 * without a modal loop and calls the command handler itself, so it can look at the settings
 * between two commands.
 */
#include "core/logging/errors.h"
#include "core/resources/resource.h"
#include "core/tree/tree_node.h"
#include "dialogs/create_bars_dialog.h"
#include "dialogs/files/print_dialog.h"
#include "dialogs/filter/filter_dialog.h"
#include "dialogs/goto_bar_dialog.h"
#include "dialogs/goto_page_dialog.h"
#include "dialogs/instruments/create_instrument_dialog.h"
#include "dialogs/layout/format_sections_dialog.h"
#include "dialogs/signatures/clef_styles_dialog.h"
#include "dialogs/signatures/key_signature_dialog.h"
#include "dialogs/signatures/time_signature_dialog.h"
#include "dialogs/signatures/transposition_dialog.h"
#include "dialogs/signatures/tuplet_dialog.h"
#include "dialogs/transpose_dialog.h"
#include "gui/application/gui_framework.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "support/driven_program.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

// Shows what was chosen in a box, where the tests read it.
void Tell(const String& choice) {
    // ChoiceAfter searches for this prefix and skips its eight characters, so the two have to
    // agree.
    ShowMessage(u"Chosen: " + choice);
}

// What the program told after the commands; empty when it told nothing.
std::string ChoiceAfter(const char* dialog, const std::string& commands) {
    // The table gives the bare name: "GoToBar" stands for Dialogs.DISABLED_GoToBar. A new dialog
    // test has to be named in the same way to be found.
    DrivenProgram program(std::string("Dialogs.DISABLED_") + dialog);
    const std::string windows = program.Send("idle\n" + commands + "\nidle\nwindows\n");
    const size_t at = windows.find("Chosen: ");
    // The answer ends with its line. Time signatures still come through whole, since their
    // expected text has a backslash and an n where the line would break.
    return at == std::string::npos ? "" : windows.substr(at + 8, windows.find('\n', at) - at - 8);
}

} // namespace

// The DISABLED_ tests wait in a modal loop, so a normal run has to pass them over.
TEST(Dialogs, DISABLED_GoToBar) {
    Start();
    GotoBarDialog dialog(nullptr);
    // A cancelled dialog tells nothing, which the table would expect as an empty choice. Bar
    // numbers end at 32767, so 40000 is answered with that.
    if (dialog.DoModal()) Tell(String(dialog.GetBarNumber()));
}

TEST(Dialogs, DISABLED_GoToPage) {
    Start();
    GotoPageDialog dialog(nullptr);
    // Pages may go beyond that limit. A 0 doesn't close the dialog, and the number typed next is
    // the one that counts.
    if (dialog.DoModal()) Tell(String(dialog.GetPageNumber()));
}

TEST(Dialogs, DISABLED_Print) {
    Start();
    PrintDialog dialog(nullptr, PrintSettings(), {210, 297});
    if (!dialog.DoModal()) return;
    const PrintSettings& settings = dialog.GetSettings();
    // Range, copies and format, then a word for either option that is on. With no range the text
    // starts with a space, as in " 1 0 collated backwards". A range of "x" isn't accepted, so
    // nothing is told.
    Tell(settings.GetRange() + u' ' + String(static_cast<int>(settings.copies)) + u' ' +
         String(static_cast<int>(settings.format)) + (settings.collate ? u" collated" : u"") +
         (settings.isLastPageFirst ? u" backwards" : u""));
}

TEST(Dialogs, DISABLED_Clef) {
    Start();
    Music music;
    BuildEmptyScore(music, 1, 1);
    ClefStylesDialog dialog(nullptr, music);
    if (dialog.DoModal())
        Tell(dialog.GetChosenStyle().Text() + (dialog.IsRepeated() ? u"" : u" once"));
}

TEST(Dialogs, DISABLED_KeySignature) {
    Start();
    Music music;
    BuildEmptyScore(music, 1, 1);
    KeysignatureDialog dialog(nullptr, music);
    if (!dialog.DoModal()) return;
    // The usual case stays short, "0 major". Words are added for an open key, a missing double
    // barline and a signature for one staff.
    Tell(String(dialog.GetSharps()) + (dialog.IsOpenKey() ? u" open" : u"") +
         (dialog.IsMajor() ? u" major" : u" minor") +
         (dialog.HasDoubleBarline() ? u"" : u" plain") +
         (dialog.IsOneStaffOnly() ? u" here" : u""));
}

TEST(Dialogs, DISABLED_TimeSignature) {
    Start();
    Music music;
    BuildEmptyScore(music, 1, 1);
    TimeSignatureDialog dialog(nullptr, music);
    if (!dialog.DoModal()) return;
    // The beam groups count eighths, whatever the denominator: 3/4 gives 2,2,2 and 7/8 gives
    // 2,2,3. For 31/1 they are nine times 24 and twice 16, together 248, which is 31 * 8.
    Tell(dialog.GetTimeSignatureText() + u' ' + String(dialog.GetBeamGroups().Top()) + u'/' +
         String(dialog.GetDenominator()) + u' ' +
         BeamGroups::ToText(dialog.GetBeamGroups().GetGroups()) + u' ' +
         String(dialog.GetPickUpLength()) + (dialog.IsAnnounced() ? u"" : u" silent"));
}

TEST(Dialogs, DISABLED_Instruments) {
    Start();
    // The dialog offers what is loaded here, so this comes before it is made.
    LoadInstrumentsAndEnsembles(LoadTreeNodeResource(ResId(141)).get(),
                                LoadTreeNodeResource(ResId(142)).get());
    Music music;
    // The score starts without staves, so the names told at the end are those of the chosen
    // instruments.
    BuildEmptyScore(music, 0, 1);
    CreateInstrumentDialog dialog(nullptr, music);
    if (!dialog.DoModal()) return;
    // The answer is taken from the score after the change. An instrument with two staves appears
    // twice, as in "Piano.Piano.Voice."
    dialog.ApplyTo(music, EditContext());
    String staves;
    for (const auto& stave : music.Staves())
        staves += stave->GetInstrument()->GetDefaultInstrumentName() + u'.';
    Tell(staves);
}

TEST(Dialogs, DISABLED_Bars) {
    Start();
    CreateBarsDialog dialog(nullptr, u"Orlan"_s, 100);
    // The count is at least 1, even when 0 is typed. A number that is far too large brings up a
    // message and leaves the dialog open; the keys close the message, select the old text and type
    // 9.
    if (dialog.DoModal()) Tell(String(dialog.GetCount()) + u" of " + String(dialog.GetLength()));
}

TEST(Dialogs, DISABLED_Tuplet) {
    Start();
    TupletDialog dialog(nullptr);
    if (!dialog.DoModal()) return;
    const TupletDialog::Answer& answer = dialog.GetAnswer();
    // Format and bracket are two digits without a space: "7 in 4 20" means format 2 and bracket 0.
    // When one number is typed the dialog finds the other, 4 for 7 and 6 for 4.
    Tell(String(answer.left) + u" in " + String(answer.right) + u' ' +
         String(static_cast<int>(answer.format)) + String(static_cast<int>(answer.bracket)) +
         (answer.hasFixedSpan ? u" whole" : u""));
}

TEST(Dialogs, DISABLED_TransposingInstrument) {
    Start();
    TranspositionDialog dialog(nullptr);
    if (!dialog.DoModal()) return;
    const TransposingInterval transposed = dialog.GetTransposed();
    const TransposingInterval concert = dialog.GetConcert();
    // The second number of a pair counts quarter tones. B flat is a step and two semitones down,
    // so -1 and -4; an octave is 7 and 24.
    Tell(String(transposed.diat) + u' ' + String(transposed.chrom2) + u", " + String(concert.diat) +
         u' ' + String(concert.chrom2));
}

TEST(Dialogs, DISABLED_Sections) {
    Start();
    Music music;
    BuildEmptyScore(music, 6, 1);
    if (!FormatSectionsDialog(nullptr, music, PartSelection()).DoModal()) return;
    String tops;
    // Lists the staves that begin a section, counted from 0. The keys mark 1, 2, 3 and 4, but the
    // fourth mark pushes out the first, which leaves "234".
    for (int i = 0; i < music.GetNumStaves(); ++i)
        if (music.GetStaveAt(i).TopOfSection().Get(kFullScore)) tops += String(i);
    Tell(tops + (music.GetEngravingRules().GetBottomSection(kFullScore) ? u" below" : u""));
}

TEST(Dialogs, DISABLED_Transpose) {
    Start();
    TransposeDialog dialog(nullptr, true);
    if (!dialog.DoModal()) return;
    const SelectionEditor::Interval& interval = dialog.GetInterval();
    // An octave up is the default, 7 steps and 24 quarter tones. A minor third down is -2 and -6,
    // as three semitones are six quarter tones.
    Tell(String(interval.steps) + u' ' + String(interval.quarterTones) +
         (interval.keys ? u" with keys" : u""));
}

TEST(Dialogs, AnswerWhatTheUserChooses) {
    // Rows stand alone and may be in any order. Most dialogs have one for plain Enter, which fixes
    // the defaults, and others for keys that change them. Where a message is expected, "idle"
    // stands between the Enter that brings it up and the Enter that closes it.
    const struct {
        const char* dialog;
        const char* commands;
        const char* choice;
    } cases[] = {
        {"GoToBar", "text 12\nkey enter", "12"},
        {"GoToBar", "text 40000\nkey enter", "32767"},
        {"GoToPage", "text 0\nkey enter\nidle\ntext 2\nkey enter", "2"},
        {"GoToPage", "text 40000\nkey enter", "40000"},
        {"Print", "key alt+p\nkey tab\ntext 2-4\nkey alt+k\nkey enter", "2-4 1 2"},
        {"Print", "key alt+p\nkey tab\ntext x\nkey enter", ""},
        {"Print", "key alt+f\nkey alt+l\nkey enter", " 1 0 collated backwards"},
        {"Clef", "key enter", "clef.treble"},
        {"Clef", "key down\nkey alt+r\nkey enter", "clef.bass once"},
        {"KeySignature", "key enter", "0 major"},
        {"KeySignature", "key down\nkey down\nkey alt+n\nkey alt+d\nkey enter", "2 minor plain"},
        {"KeySignature", "key down\nkey right\nkey alt+o\nkey enter", "-1 major here"},
        {"KeySignature", "key right\nkey enter", "0 open major"},
        {"Bars", "text 0\nkey enter", "1 of 0"},
        {"Bars",
         "text 99999999999\nkey enter\nidle\nkey enter\nidle\nkey ctrl+a\ntext 9\nkey enter",
         "9 of 0"},
        {"Bars", "text 3\nkey alt+a\ntext 5\nkey enter", "3 of 512"},
        {"Tuplet", "text 7\nkey alt+t\nkey alt+e\nkey enter", "7 in 4 20"},
        {"Tuplet", "text 9:4\nkey enter\nidle\nkey enter\nidle\nkey ctrl+a\ntext 4\nkey enter",
         "4 in 6 12"},
        {"Tuplet", "key alt+l\nkey enter", "3 in 2 12 whole"},
        {"Transpose", "key enter", "7 24 with keys"},
        // A minor third down, without the keys.
        {"Transpose",
         "key alt+d\nkey tab\nkey down\nkey tab\nkey up\nkey up\nkey up\nkey up\nkey up\nkey "
         "alt+k\n"
         "key enter",
         "-2 -6"},
        // A clarinet; a piccolo that sounds an octave higher at concert pitch too.
        {"TransposingInstrument", "key alt+a\ntext B flat\nkey tab\nkey up\nkey enter",
         "-1 -4, 0 0"},
        {"TransposingInstrument", "key alt+i\nkey down\nkey alt+c\nkey alt+i\nkey down\nkey enter",
         "7 24, 7 24"},
        // The fourth stave of one's own takes the place of the first.
        {"Sections",
         "key down\nkey space\nkey down\nkey space\nkey down\nkey space\nkey down\n"
         "key space\nkey end\nkey space\nkey enter",
         "234 below"},
        // The list keeps the focus.
        {"Instruments", "key alt+i\nkey alt+a\nkey down\nkey alt+a\nkey enter", "Piccolo.Flute."},
        {"Instruments",
         "key alt+f\ntext Keyb\nkey alt+i\ntext Piano\nkey alt+a\n"
         "key alt+f\ntext Singers\nkey alt+i\ntext Voice\nkey alt+a\nkey enter",
         "Piano.Piano.Voice."},
        {"TimeSignature", "key enter", "4\\n\\4 4/4 4,4 0"},
        {"TimeSignature", "key alt+6\nkey alt+a\nkey enter", "6\\n\\8 6/8 3,3 0 silent"},
        {"TimeSignature", "key alt+o\nkey tab\ntext 2+2+3\nkey tab\nkey 8\nkey enter",
         "2+2+3\\n\\8 7/8 2,2,3 0"},
        {"TimeSignature", "key alt+o\nkey tab\ntext 40\nkey tab\nkey 2\nkey 1\nkey enter",
         "31\\n\\1 31/1 24,24,24,24,24,24,24,24,24,16,16 0"}, // no bar is longer
        {"TimeSignature", "key alt+o\nkey tab\nkey delete\nkey enter", "1\\n\\4 1/4 2 0"},
        {"TimeSignature", "key alt+o\nkey tab\ntext 3+\nkey enter", "3\\n\\4 3/4 2,2,2 0"},
        {"TimeSignature", "key alt+b\ntext 43\nkey enter", "4\\n\\4 4/4 4,4 384"},
        {"TimeSignature", "key alt+r\nidle\ntext 3+3+2\nkey enter\nidle\nkey enter",
         "4\\n\\4 4/4 3,3,2 0"},
    };
    // The commands are printed with a failure, because many rows share a dialog.
    for (const auto& each : cases)
        EXPECT_EQ(ChoiceAfter(each.dialog, each.commands), each.choice) << each.commands;
}

// What was looked for is there again when the user resets the dialog and then gives up.
TEST(Dialogs, ResettingAFilterForgetsNothingUntilItIsUsed) {
    Start();
    Music music;
    BuildEmptyScore(music, 1, 1);
    // Numbers of the buttons and controls in the dialog's resources; they have to follow any
    // change there.
    constexpr int find = 1, reset = 3, textBox = 1019, words = 1014;
    constexpr size_t textPage = 2;
    // Whether the text page is shown before the reset, and whether its box is ticked after it. In
    // the last round neither happens, so the reset must work without that page ever being
    // selected.
    const std::pair<bool, bool> whenTextShows[] = {{true, false}, {false, true}, {false, false}};
    for (const auto& [before, behind] : whenTextShows) {
        FilterSettings settings;
        settings.text = u"dolce";
        settings.voices = 1;
        PropertySheetPageList pages;
        FilterDialog dialog(nullptr, FilterDialog::Purpose::Find, music, pages, settings);
        dialog.Create();
        if (before) dialog.SelectPage(textPage);
        // Resetting empties the dialog alone. The caller's settings keep "dolce" and voice 1, so
        // that giving up loses nothing.
        dialog.OnCommand(reset, 0, nullptr);
        EXPECT_EQ(settings.text, u"dolce");
        EXPECT_EQ(settings.voices, 1);
        if (behind) {
            // Setting the check mark doesn't run the handler, so the command is sent as a click
            // would send it. The words that then appear must be empty, not those from before the
            // reset.
            dialog.CheckButton(textBox, true);
            dialog.OnCommand(textBox, 0, nullptr);
            EXPECT_EQ(pages[textPage]->GetControlText(words), u"");
        }
        // Find is what writes to the settings, including the text, whichever pages were seen.
        dialog.OnCommand(find, 0, nullptr);
        EXPECT_EQ(settings.text, u"");
        EXPECT_EQ(settings.voices, kAllVoices);
    }
}
