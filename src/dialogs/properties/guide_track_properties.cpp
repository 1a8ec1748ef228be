/*
 * Edits which staves serve as melody, right hand and left hand, along with two text flags and an
 * identifier. BuildControls reads the options of the score, EnableControls follows two check
 * boxes, and Apply writes the options back. A new identifier is the exception: it goes into the
 * score as soon as its button is pressed. Staves are passed around as indices from 0, and the
 * combo boxes list them in that order.
 */
#include "dialogs/properties/guide_track_properties.h"

#include "document/guide_staves.h"
#include "document/score.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/dialogs/gui_property_sheet.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/staves/stave.h"

namespace {

constexpr int kTemplate = 1861; // of the module
constexpr int kTitle = 1;

enum Control {
    kNewIdentifier = 324,
    kJapaneseText = 1002,
    kJapaneseLyrics = 1003,
    kIdentifier = 1005,
    kExportedBars = 1007,
    kMelody = 1009,
    kLeftHand = 1011,
    kRightHand = 1013,
    kNoGuideTracks = 1014,
    kUsesHands = 1015,
};

// "2: Piano"
String GetStaveName(const Stave& stave, int index) {
    const Instrument* const instrument = stave.GetInstrument();
    // A stave without an instrument still gets its number, with an empty name after it, so that
    // rows and stave indices stay in step.
    const String name =
        instrument ? instrument->GetNameText(Instrument::FullName, {}).GetPlainText({}) : String();
    return String(index + 1) + u": " + name;
}

} // namespace

YamahaPelluxProperties::YamahaPelluxProperties(GuiPropertySheet* sheet, Score& score, void* module)
    : PropertySheetPage(ResId(kTemplate, module), sheet, ResId(kTitle, module).GetString()),
      score_(score) {}

// Defined here because the header only declares GuiComboBox, and a unique_ptr needs the complete
// type to delete its object.
YamahaPelluxProperties::~YamahaPelluxProperties() = default;

std::unique_ptr<GuiComboBox> YamahaPelluxProperties::ListStaves(int id, int selected,
                                                                bool hasNone) {
    auto list = std::make_unique<GuiComboBox>(this, nullptr, id);
    if (hasNone) list->AddString(String());
    const Music& music = score_.GetMusic();
    for (int i = 0; i < music.GetNumStaves(); ++i)
        list->AddString(GetStaveName(music.GetStaveAt(i), i));
    // The empty row at the top moves the staves down by one. With it, -1 selects row 0 and stave 2
    // selects row 3; without it, stave 2 is row 2.
    list->SetSelection(selected + (hasNone ? 1 : 0));
    return list;
}

void YamahaPelluxProperties::BuildControls() {
    const PelluxOptions& options = score_.GetPelluxOptions();
    const String identifier = options.GetScoreGuid();
    SetControlText(kIdentifier, identifier);
    // The button works only while there is no identifier, so an existing one cannot be replaced
    // from here.
    EnableControl(kNewIdentifier, identifier.IsEmpty());
    SetControlText(kExportedBars, String(options.GetNumber(PelluxOptions::kExportEntries)));
    CheckButton(kJapaneseLyrics, options.GetFlag(PelluxOptions::kJapaneseLyrics));
    CheckButton(kJapaneseText, options.GetFlag(PelluxOptions::kJapaneseText));
    // The check box says the opposite of the flag, here and in Apply.
    CheckButton(kNoGuideTracks, !options.GetFlag(PelluxOptions::kGuideTracksSet));
    const GuideStaves staves = GetGuideStaves(options, score_.GetMusic());
    CheckButton(kUsesHands, staves.useHands);
    melody_ = ListStaves(kMelody, staves.melody, true);
    rightHand_ = ListStaves(kRightHand, staves.rightHand, false);
    leftHand_ = ListStaves(kLeftHand, staves.leftHand, false);
    EnableControls();
}

void YamahaPelluxProperties::EnableControls() {
    const bool hasTracks = !IsButtonChecked(kNoGuideTracks);
    EnableControl(kMelody, hasTracks);
    EnableControl(kUsesHands, hasTracks);
    // The hands need both: guide tracks at all, and the box that asks for hands.
    for (const int id : {kRightHand, kLeftHand})
        EnableControl(id, hasTracks && IsButtonChecked(kUsesHands));
}

bool YamahaPelluxProperties::OnCommand(int id, int, HWND) {
    if (id == kNoGuideTracks || id == kUsesHands) EnableControls();
    if (id == kNewIdentifier) {
        SetControlText(kIdentifier, score_.GetPelluxOptions().InitScoreGUID());
        EnableControl(kNewIdentifier, false);
        // Marked here, since Apply takes its copy for comparison later, when the identifier is
        // already in it, and would see no difference.
        score_.SetModified(true);
    }
    return false;
}

bool YamahaPelluxProperties::Apply() {
    PelluxOptions& options = score_.GetPelluxOptions();
    // Compared at the end, so that accepting the page without a change does not mark the score as
    // modified.
    const PelluxOptions before = options;
    options.SetFlag(PelluxOptions::kJapaneseLyrics, IsButtonChecked(kJapaneseLyrics));
    options.SetFlag(PelluxOptions::kJapaneseText, IsButtonChecked(kJapaneseText));
    const bool hasTracks = !IsButtonChecked(kNoGuideTracks);
    options.SetFlag(PelluxOptions::kGuideTracksSet, hasTracks);
    // With guide tracks off, the stored staves and the flag for hands are left as they are.
    if (hasTracks) {
        options.SetFlag(PelluxOptions::kUseGuideTracks, IsButtonChecked(kUsesHands));
        // Takes back the shift of the empty row: row 0 becomes -1, for no melody, and row 3
        // becomes stave 2. The lists for the hands have no such row, so there the row is the
        // stave.
        options.SetStave(PelluxOptions::kMelodyStave, melody_->GetSelection() - 1);
        options.SetStave(PelluxOptions::kRightHandStave, rightHand_->GetSelection());
        options.SetStave(PelluxOptions::kLeftHandStave, leftHand_->GetSelection());
    }
    if (!options.Equals(before)) score_.SetModified(true);
    return true;
}
