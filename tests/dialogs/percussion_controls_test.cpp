/*
 * The controls for percussion staves, pitch lists and tablature are checked here in two ways. The
 * clicks on the percussion stave need a window that runs, so a DrivenProgram is started with the
 * name of the disabled test, gets clicks and keys as text, and hands back a list of windows in
 * which the closing message is looked for. The other tests create a dialog in their own process,
 * put a control on it and call its methods directly. Framework and resources have to be started
 * before a dialog is made.
 */
#include "core/logging/errors.h"
#include "dialogs/controls/tabbed_stave_control.h"
#include "dialogs/sounds/note_combo.h"
#include "dialogs/sounds/percussion_stave_control.h"
#include "dialogs/sounds/pitch_combo.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/gui_dialog.h"
#include "platform/dialogs.h"
#include "score/housestyle/stave_type.h"
#include "support/driven_program.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

constexpr int kNewEntryDialog = 1601; // has two lists
constexpr int kMessageDialog = 750;
constexpr int kBox = 101; // in it, makes room for the stave

// Three sounds: a bass drum, and two above the stave.
class StaveDialog : public GuiDialog, public PercussionStaveControlCallback {
public:
    StaveDialog() : GuiDialog(ResId(kMessageDialog)) {
        BuildEmptyScore(music_, 1, 1);
        type_.Category = StaveType::Percussion;
        PitchMap sounds(13);
        // The map has positions 0 to 12 with 5 in the middle, so position 3 lies two below the
        // middle and position 12 seven above it.
        sounds.SetCentralPosIndex(5);
        const auto add = [&](int position, const WChar* name, uint16_t head) {
            DrumKitSound sound;
            sound.Sound = name;
            sound.NoteHead = head;
            sounds.At(position).push_back(sound);
        };
        // Two sounds share position 12, so a click there can only be told apart by where it falls
        // across the stave, not by its height.
        add(3, u"Bass Drum 1", 0);
        add(12, u"Crash Cymbal 1", 1);
        add(12, u"Splash Cymbal", 0);
        type_.SetPitchMap(sounds);
    }

    void BuildControls() override {
        stave_ = std::make_unique<PercussionStaveControl>(this, kBox, type_, music_, *this);
        stave_->SetBounds(0, 0, 300, 90);
        // The sound is taken from the map that type_ holds, not from the constructor's local one,
        // which is gone by now.
        stave_->SelectSound(&type_.GetPitchMap()->At(3)[0]);
    }
    void PercussionStaveClicked(const DrumKitSound* sound, int position, int) override {
        // Clicks add up in one string, in the order they came. A click on no head arrives with a
        // null sound, which is written as a word so that it shows up in the result.
        told_ += (sound ? sound->Sound : String(u"nothing")) + u' ' + String(position) + u' ';
    }
    bool OnCommand(int id, int, HWND) override {
        if (id == IDOK) EndModal(true);
        return false;
    }
    const String& GetTold() const { return told_; }

private:
    Music music_;
    StaveType type_;
    // Declared behind music_ and type_, which are handed to the control, so that it is destroyed
    // before them.
    std::unique_ptr<PercussionStaveControl> stave_;
    String told_;
};

} // namespace

TEST(PercussionControls, DISABLED_Stave) {
    Start();
    StaveDialog dialog;
    dialog.DoModal();
    ShowMessage(u"Clicked: " + dialog.GetTold());
}

TEST(PercussionControls, AStaveTellsWhichHeadWasClicked) {
    DrivenProgram program("PercussionControls.DISABLED_Stave");
    // The second and third click have the same height and differ by 100 across, which picks the
    // one or the other cymbal; the fourth hits no head. Enter then closes the dialog with IDOK,
    // the message box appears, and "windows" reads its text.
    const std::string told =
        program.Send("idle\nclick 490 352\nclick 454 304\nclick 554 304\nclick 400 340\nidle\n"
                     "key enter\nidle\nwindows\n");
    const char* const clicked =
        "Clicked: Bass Drum 1 3 Crash Cymbal 1 12 Splash Cymbal 12 nothing 0";
    EXPECT_NE(told.find(clicked), std::string::npos) << told;
}

TEST(PercussionControls, PitchesAreListedFromTheTopAndSpeltAsAsked) {
    Start();
    GuiDialog dialog{ResId(kNewEntryDialog)};
    dialog.Create();
    PitchCombo pitches(&dialog, 1024, nullptr, true);
    // Pitches count two to a semitone: 122 is twice 61, the key between C4 and D4. Spelt as Db it
    // is step 36, a D; as C# it is step 35, five octaves of seven steps above C-1. The spelling
    // changes the step but not the pitch.
    pitches.SetPitch(122);
    EXPECT_EQ(pitches.GetText(), u"Db4");
    EXPECT_EQ(pitches.GetDiatonicStep(), 36);
    pitches.SetUseFlats(false);
    EXPECT_EQ(pitches.GetText(), u"C#4");
    EXPECT_EQ(pitches.GetDiatonicStep(), 35);
    EXPECT_EQ(pitches.GetPitch(), 122);
    EXPECT_EQ(pitches.GetCount(), 127);
    EXPECT_EQ(pitches.GetItemText(126), u"C-1");

    // A blank entry must not shift the notes behind it: A in octave 4 is 138, twice 69, with and
    // without one.
    for (const bool hasBlank : {false, true}) {
        NoteCombo notes(&dialog, nullptr, 1025, hasBlank);
        notes.SelectString(u"A");
        EXPECT_EQ(notes.GetPitch(4), 138);
        notes.Clear();
    }
}

TEST(TabbedStaveControl, AClickChoosesTheStringUnderIt) {
    struct Listener : TabbedStaveControlCallback {
        void TabStringClicked(int string) override { told.push_back(string); }
        std::vector<int> told;
    } listener;
    Start();
    GuiDialog dialog{ResId(kMessageDialog)};
    dialog.Create();
    StaveType guitar;
    guitar.Category = StaveType::Tab;
    guitar.SetStaveLines(6);
    TabbedStaveControl stave(&dialog, kBox, guitar, &listener);
    stave.SetBounds(0, 0, 100, 90); // the strings stand in the middle
    // The clicks go from the bottom upwards and the numbers told rise with them, so string 0 is
    // the lowest line. Four clicks give three strings, so one of them falls on no string and must
    // not be told.
    for (const int y : {80, 77, 40, 2})
        stave.OnMouseDown(0, {}, 50, y);
    EXPECT_EQ(listener.told, (std::vector{0, 3, 5}));
}
