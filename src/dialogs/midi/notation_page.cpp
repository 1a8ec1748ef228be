/*
 * Shows how played notes are to be read and stores the answers in options_ and its notation part.
 * BuildControls turns stored values into what a user can edit, fractions into per cent and the
 * split pitch into a note and an octave, and Apply turns them back, so the two must change
 * together. EnableControls runs after every command because some boxes decide whether other fields
 * count. The box for metronome marks bypasses Apply and goes straight into the shared options.
 */
#include "dialogs/midi/notation_page.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/sr_control.h"
#include "dialogs/midi/tuplet_control.h"
#include "dialogs/sounds/note_combo.h"
#include "document/import/midi_import_options.h"
#include "gui/controls/int_edit_control.h"
#include "texts/midi_options.h"

#include <algorithm>
#include <cmath>

namespace {

enum Control {
    kShortest = 102,
    kShowsTempi = 106,
    kStaccato = 114,
    kTenutoThreshold = 117,
    kKeepsPrograms = 118,
    kKeepsControllers = 119,
    kKeepsOthers = 121,
    kStaccatoThreshold = 1000,
    kSplitOctave = 1009,
    kAdjusts = 1101,
    kTenuto = 1115,
    kJoinsOnDrums = 1116,
    kAutoSplit = 13503,
    kFixedSplit = 13504,
    kSplitNote = 13505,
};

// The tuplets that can be looked for, by their number of notes.
constexpr struct {
    int control;
    // Also the index into notation.tuplets: control 109 edits tuplets[6].
    size_t notes;
} kTuplets[] = {{13506, 3}, {13507, 5}, {109, 6}, {13508, 7}, {13509, 9}, {122, 10}};

constexpr int kHighestOctave = 8;
constexpr int kNotesInOctave = 12;
// Allows a threshold of up to 10 times, as the fields are divided by 100.
constexpr int kMostPercent = 1000;

} // namespace

NotationPage::NotationPage(GuiPropertySheet* sheet, MIDIImportOptions& options)
    : PropertySheetPage(ResId(3501_dialog), sheet, ResId(Texts::NotationPage)), options_(options) {}

NotationPage::~NotationPage() = default;

void NotationPage::BuildControls() {
    const RenotationOptions& notation = options_.notation;
    shortest_ = std::make_unique<SrControl>(this, nullptr, kShortest, notation.minNoteValue,
                                            u"Orlan Text", RhythmTextForm::NoteValue);
    CheckButton(notation.autoSplitPoint ? kAutoSplit : kFixedSplit, true);
    CheckButton(kAdjusts, notation.adjustRhythms);
    CheckButton(kStaccato, notation.staccato);
    CheckButton(kTenuto, notation.tenuto);
    CheckButton(kJoinsOnDrums, notation.joinNotesOnDrumStaves);
    const auto makePercent = [&](int id, float share) {
        auto field = std::make_unique<IntEditControl>(this, nullptr, id, 0, kMostPercent);
        // A stored 0.5 is shown as 50. Rounding matters because a float times 100 can land just
        // below the whole number, and a plain cast would then lose one per cent.
        field->SetValue(static_cast<int>(std::lround(share * 100)));
        return field;
    };
    staccato_ = makePercent(kStaccatoThreshold, notation.staccatoThreshold);
    tenuto_ = makePercent(kTenutoThreshold, notation.tenutoThreshold);

    // The split pitch has two steps to a semitone. A value of 120 is key 60, which gives note 0
    // and octave 60 / 12 - 1 = 4.
    const int key = notation.splitPitch / 2;
    splitNote_ = std::make_unique<NoteCombo>(this, nullptr, kSplitNote, false);
    splitNote_->SetSelection(key % kNotesInOctave);
    splitOctave_ = std::make_unique<GuiComboBox>(this, nullptr, kSplitOctave);
    for (int octave = 0; octave <= kHighestOctave; ++octave)
        splitOctave_->AddString(String(octave));
    // Keys 0 to 11 would give octave -1 and are shown as 0; key 127 would give 9 and is shown as
    // 8.
    splitOctave_->SetSelection(std::clamp(key / kNotesInOctave - 1, 0, kHighestOctave));
    // Apply pairs these controls with the table by index, so they must be made in its order.
    for (const auto& tuplet : kTuplets)
        tuplets_.push_back(
            std::make_unique<TupletControl>(this, tuplet.control, notation.tuplets[tuplet.notes]));

    CheckButton(kKeepsPrograms, options_.keepProgramsAndBanks);
    CheckButton(kKeepsControllers, options_.keepControllers);
    CheckButton(kKeepsOthers, options_.keepOtherMessages);
    EnableControls();
}

void NotationPage::EnableControls() {
    const bool adjusts = IsButtonChecked(kAdjusts);
    for (const int control : {kShortest, kStaccato, kTenuto})
        EnableControl(control, adjusts);
    // A threshold counts only if rhythms are adjusted at all and its own box is checked.
    EnableControl(kStaccatoThreshold, adjusts && IsButtonChecked(kStaccato));
    EnableControl(kTenutoThreshold, adjusts && IsButtonChecked(kTenuto));
    for (const int control : {kSplitNote, kSplitOctave})
        EnableControl(control, IsButtonChecked(kFixedSplit));
}

// The page beside it has the same box.
void NotationPage::Activate() {
    CheckButton(kShowsTempi, options_.showMetronomeMarks);
}

bool NotationPage::OnCommand(int id, int code, HWND control) {
    // Kept at the click, so that the page beside it shows the same when the user turns to it.
    if (id == kShowsTempi) options_.showMetronomeMarks = IsButtonChecked(kShowsTempi);
    EnableControls();
    return PropertySheetPage::OnCommand(id, code, control);
}

bool NotationPage::Apply() {
    constexpr int kUsualShortest = 64;
    RenotationOptions& notation = options_.notation;
    notation.adjustRhythms = IsButtonChecked(kAdjusts);
    notation.autoSplitPoint = IsButtonChecked(kAutoSplit);
    notation.staccato = IsButtonChecked(kStaccato);
    notation.tenuto = IsButtonChecked(kTenuto);
    notation.joinNotesOnDrumStaves = IsButtonChecked(kJoinsOnDrums);
    // A shortest note of zero or less is no usable value, so 64 takes its place.
    notation.minNoteValue = shortest_->GetValue() > 0 ? shortest_->GetValue() : kUsualShortest;
    notation.staccatoThreshold = static_cast<float>(staccato_->GetValue()) / 100;
    notation.tenutoThreshold = static_cast<float>(tenuto_->GetValue()) / 100;
    // The result must be on the doubled scale that BuildControls halves, and it has to fit a byte.
    notation.splitPitch = static_cast<uint8_t>(splitNote_->GetPitch(splitOctave_->GetSelection()));
    notation.tempoScale = 100;
    // Cleared first, so that kinds without a control, such as tuplets of 4 notes, do not keep an
    // earlier setting.
    notation.tuplets = {};
    for (size_t i = 0; i < tuplets_.size(); ++i)
        notation.tuplets[kTuplets[i].notes] = tuplets_[i]->GetComplexity();

    options_.keepProgramsAndBanks = IsButtonChecked(kKeepsPrograms);
    options_.keepControllers = IsButtonChecked(kKeepsControllers);
    options_.keepOtherMessages = IsButtonChecked(kKeepsOthers);
    return true;
}
