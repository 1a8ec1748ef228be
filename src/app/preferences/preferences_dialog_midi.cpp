#include "app/preferences/preferences_dialog_midi.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_track_bar.h"
#include "texts/preferences.h"

namespace {

enum Control {
    kChordTime = 2158,
    kWrittenPitch = 2166,
    kSoundingPitch = 2165,
    kDrumMap = 2077,
    kNoDrumMap = 2081,
    kKeepFingering = 2157,
    kOpenStrings = 2005,
    kLowestFret = 2012,
    kHighestFret = 2016,
    kSpan = 2042,
    kSoundDrags = 2035,
};

constexpr PreferenceBox kBoxes[] = {
    {kWrittenPitch, [](Preferences& it) -> bool& { return it.keyboard.playsWrittenPitch; }, false,
     kSoundingPitch},
    {kDrumMap, [](Preferences& it) -> bool& { return it.keyboard.usesStaveDrumMap; }, false,
     kNoDrumMap},
    {kKeepFingering, [](Preferences& it) -> bool& { return it.view.keepsFingering; }},
    {kOpenStrings, [](Preferences& it) -> bool& { return it.frets.useOpenStrings; }},
    {kSoundDrags, [](Preferences& it) -> bool& { return it.view.soundsDraggedNotes; }},
};

constexpr int kShortestChordTime = 10; // ms
constexpr int kLongestChordTime = 400;
constexpr int kHighestPossible = 255;

} // namespace

PreferencesDialogMIDI::PreferencesDialogMIDI(GuiPropertySheet* sheet, Preferences& preferences)
    : PreferencesPage(ResId(3901_dialog), sheet, Texts::MIDIPage, preferences, kBoxes) {}

PreferencesDialogMIDI::~PreferencesDialogMIDI() = default;

void PreferencesDialogMIDI::BuildControls() {
    chordTime_ = std::make_unique<GuiTrackBar>(this, kChordTime, nullptr);
    chordTime_->SetRange(kShortestChordTime, kLongestChordTime);
    chordTime_->SetPosition(GetPreferences().keyboard.longestGap);
    const FretPreferences& frets = GetPreferences().frets;
    ShowField(kLowestFret, String(frets.lowestFret));
    ShowField(kHighestFret, String(frets.highestFret));
    ShowField(kSpan, String(frets.span));
}

bool PreferencesDialogMIDI::Apply() {
    StoreBoxes();
    GetPreferences().keyboard.longestGap = chordTime_->GetPosition();
    FretPreferences& frets = GetPreferences().frets;
    StoreNumber(kLowestFret, frets.lowestFret, 0, kHighestPossible);
    StoreNumber(kHighestFret, frets.highestFret, 0, kHighestPossible);
    StoreNumber(kSpan, frets.span, 0, kHighestPossible);
    return true;
}
