/*
 * Checks the dialogs for parts by working them from outside. The tests named Shown open a dialog,
 * wait for the user and then tell the result in a message. The others start one of them in a
 * second program, click and type there, and read the message from the list of its windows. Both
 * sides must therefore agree on the test names and on the wording of the message.
 */
#include "core/logging/errors.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "dialogs/layout/auto_layout_dialog.h"
#include "dialogs/parts/virtual_part_appearance_dialog.h"
#include "dialogs/parts/virtual_part_edit_dialog.h"
#include "document/score.h"
#include "gui/application/gui_framework.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/instrument_list.h"
#include "score/music_parts.h"
#include "score/options/distance_text.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/undo/edit_history.h"
#include "support/driven_controls.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

const std::string kOtherStaves = "200";
const std::string kStavesOfPart = "201";
const std::string kTabs = "3";
constexpr int kLayoutTab = 120; // pixels from the left
constexpr int kHouseStyleTab = 185;

class PartDialogs : public testing::Test {
protected:
    void Open(const char* dialog) {
        // The prefix keeps these tests out of ordinary runs, where they would wait for a user. A
        // second call replaces the program that ran before, so each dialog starts from a fresh
        // score.
        program.emplace(std::string("PartDialogsShown.DISABLED_") + dialog);
        program->Send("idle\n");
    }
    // What the program tells when the dialog has closed.
    std::string Accept() {
        DrivenControls(*program).Click("OK");
        const std::string windows = program->Send("windows\n");
        // Cuts out the rest of the line after the seven characters of the mark. If the message
        // isn't there, the whole list is returned, and the failed check then prints which windows
        // were open.
        const size_t at = windows.find("Parts: ");
        return at == std::string::npos ? windows
                                       : windows.substr(at + 7, windows.find('\n', at) - at - 7);
    }

    std::optional<DrivenProgram> program;
};

// Two parts, whose staves are 7 and 6 mm high; only the second one ends its pages by itself.
struct TwoParts {
    TwoParts() {
        BuildEmptyScore(music, 2, 4);
        for (int i = 0; i < 2; ++i)
            parts.push_back(music.GetParts().Add({&music.GetStaveAt(i)}, EditContext()));
        // These contexts have no history, so the preparation leaves no step and the message can
        // say whether the dialog made one.
        const EditContext ofSecond(PartSelection(parts[1]), nullptr);
        rules.SetStaveHeightmm(6, ofSecond);
        options.SetUseAutoPageBreaks(false, EditContext(PartSelection(parts[0]), nullptr));
    }
    // Puts the state of both parts into one line for the test to compare: stave height, style of
    // multirests, automatic page breaks and whether there is a step to undo.
    void Tell() const {
        String told = u"Parts: ";
        for (const int32_t part : parts)
            told += String(rules.GetStaveHeightmm(part), 2, true) + u" mm style " +
                    String(rules.GetMultiRestStyle(part)) +
                    (options.GetUseAutoPageBreaks(part) ? u" auto, " : u", ");
        ShowMessage(told + (music.GetHistory().UndoSteps().Newest() ? u"one step" : u"no step"));
    }

    // Must stay ahead of the references, which are taken from it.
    Score score;
    Music& music = score.GetMusic();
    MusicOptions& rules = music.GetEngravingRules();
    ScoreOptions& options = score.GetScoreOptions();
    std::vector<int32_t> parts;
};

} // namespace

TEST(PartDialogsShown, DISABLED_Look) {
    Start();
    // Heights set in millimetres have no short form in inches. 7 mm are 0.2756 inches, and a
    // rounded 0.28 written back would make 7.11 mm, so a field that wasn't touched must not be
    // stored.
    SetDistanceUnit(DistanceUse::Document, DistanceUnit::Inch);
    TwoParts two;
    VirtualPartAppearanceDialog(nullptr, two.score, two.parts, nullptr).Run();
    two.Tell();
}

TEST(PartDialogsShown, DISABLED_AutoLayout) {
    Start();
    TwoParts two;
    AutoLayoutDialog(nullptr, two.options, two.music, two.parts).DoModal();
    two.Tell();
}

// For a score of flute and piano.
TEST(PartDialogsShown, DISABLED_Staves) {
    Start();
    LoadInstrumentsAndEnsembles(LoadTreeNodeResource(ResId(141_tree)).get(),
                                LoadTreeNodeResource(ResId(142_tree)).get());
    Music music;
    // Each instrument goes behind the staves that are there already: the flute gets stave 0, the
    // piano 1 and 2.
    for (const WChar* const name : {u"Flute", u"Piano"})
        music.GetInstruments().Create(*GetDefaultInstruments().FindByName(name),
                                      music.GetNumStaves(), EditContext());
    VirtualPartEditDialog dialog(nullptr, music);
    dialog.DoModal();
    String told = u"Parts:";
    for (const Stave* const stave : dialog.GetChosenStaves())
        told += u' ' + String(music.GetStaveNumber(*stave));
    ShowMessage(told);
}

TEST_F(PartDialogs, StavesOfAnInstrumentComeTogether) {
    Open("Staves");
    DrivenControls controls(*program);
    controls.Click(kOtherStaves, 10, 34); // the piano's second one
    // Adds both staves of the piano though only one was clicked, which leaves the flute alone in
    // this list.
    controls.Click("&Add >");
    controls.Click(kOtherStaves);
    controls.Click("&Add >");
    controls.Click(kStavesOfPart, 10, 20); // the piano's first one goes again
    controls.Click("< &Remove");
    // Removing takes just the stave that was clicked: of 0, 1 and 2, the piano's first one is
    // gone.
    EXPECT_EQ(Accept(), "0 2");
}

TEST_F(PartDialogs, LookChangesOnlyWhatTheUserChanges) {
    Open("Look");
    // Visiting the pages fills their controls. That alone must change nothing, even where the two
    // parts differ.
    DrivenControls(*program).Click(kTabs, kLayoutTab);
    DrivenControls(*program).Click(kTabs, kHouseStyleTab);
    EXPECT_EQ(Accept(), "7 mm style 0, 6 mm style 0 auto, no step");

    Open("Look");
    DrivenControls(*program).Click(kTabs, kLayoutTab);
    DrivenControls(*program).Click("2001");
    // Two steps down the list lead from style 0 to style 2.
    program->Send("key down down\nidle\n");
    // The style reaches both parts in a single step, while their different heights and page breaks
    // stay.
    EXPECT_EQ(Accept(), "7 mm style 2, 6 mm style 2 auto, one step");
}

TEST_F(PartDialogs, AutoLayoutLeavesAloneWhatTheUserLeavesAlone) {
    Open("AutoLayout");
    EXPECT_EQ(Accept(), "7 mm style 0, 6 mm style 0 auto, no step");

    Open("AutoLayout");
    DrivenControls(*program).Click("1001"); // the parts differ: one click unticks it
    // Only the page breaks of the second part have changed; the first one had none.
    EXPECT_EQ(Accept(), "7 mm style 0, 6 mm style 0, one step");
}
