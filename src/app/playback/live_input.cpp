/*
 * Keeps the sound of the MIDI keyboard in step with a stave of the score. Update works out a
 * place, turns it into a target (output address, patch, drum keys or transposition) and hands it
 * to the MIDI input; the window's notifications lead there, as do both ends of a recording. While
 * the recorded music is in the current view, the place comes from the recording instead of the
 * caret or selection, and a second target can take the low keys. BeginRecording and EndRecording
 * belong in pairs: the one appends staves, the other clears them.
 */
#include "app/playback/live_input.h"

#include "app/mainwindow/main_window_observers.h"
#include "core/tree/tree_node.h"
#include "playback/libraries/library_playback.h"
#include "playback/player/equipment_outputs.h"
#include "playback/states/stave_play_state.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note.h"
#include "score/options/renotation_options.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "sounds/keyboard_preferences.h"
#include "sounds/midi_equipment.h"
#include "sounds/percussion_maps.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>

LiveInput::LiveInput(const ScoreViewOwner& owner, MainWindowObservers& observers,
                     PlayOutput& output, const KeyboardPreferences& preferences,
                     const RenotationOptions& notation)
    : owner_(owner), observers_(observers), preferences_(preferences), notation_(notation),
      input_(output) {
    observers_.Add(*this);
}

LiveInput::~LiveInput() {
    observers_.Remove(*this);
}

void LiveInput::Load(const TreeNode& preferences) {
    SetThru(preferences.GetBool(u"MIDIThru", true));
    // The older value is only the default for the newer one: if both are stored,
    // InternalMIDITimeStamps wins.
    const bool hadOwnStamps = preferences.GetBool(u"MPWorkaround", false); // its older name
    WindowsMIDIInDevice::SetInternalTimeStamps(
        preferences.GetBool(u"InternalMIDITimeStamps", hadOwnStamps));
}

void LiveInput::SetThru(bool isOn) {
    isThru_ = isOn;
    input_.SetThru(isOn);
}

void LiveInput::Store(TreeNode& preferences) const {
    preferences.SetChild(std::make_unique<TreeNode>(u"MIDIThru", isThru_));
    preferences.SetChild(std::make_unique<TreeNode>(u"InternalMIDITimeStamps",
                                                    WindowsMIDIInDevice::HasInternalTimeStamps()));
}

// If the input throws, Update isn't reached and the exception goes on to the caller.
void LiveInput::Open() {
    input_.Open(GetEquipment().GetInputPort());
    Update();
}

void LiveInput::Update() {
    const ScoreView* const view = owner_.GetCurrentView();
    // Without staves there is nothing to index below, so the keyboard gets an empty target. place_
    // stays as it was.
    if (!view || view->GetMusic().GetNumStaves() == 0) return input_.SetTarget({});
    const Music& music = view->GetMusic();
    const bool isRecorded = &music == recordedMusic_;
    // place_ is also what FindPlace falls back on, so after a recording the keyboard stays on its
    // first stave until a caret or a selection says otherwise.
    place_ = isRecorded ? recorded_.front() : FindPlace(*view);
    const bool isSplit = isRecorded && hasTwoInstruments_;
    input_.SetTarget(MakeTarget(music, place_),
                     isSplit ? std::optional(MakeSplit(music)) : std::nullopt);
}

// Needs at least one stave, and two if there are two instruments, as Update takes the front one
// and MakeSplit the second. The music is remembered only to compare its address.
void LiveInput::BeginRecording(const Music& music, const std::vector<int>& staves, BarPlace start,
                               bool hasTwoInstruments) {
    recordedMusic_ = &music;
    for (const int stave : staves)
        recorded_.push_back({stave, start.bar, start.position});
    hasTwoInstruments_ = hasTwoInstruments;
    Update();
}

void LiveInput::EndRecording() {
    recordedMusic_ = nullptr;
    recorded_.clear();
    Update();
}

// The key below the upper stave: middle C, where that has a treble clef.
MIDIInPlay::Split LiveInput::MakeSplit(const Music& music) const {
    constexpr int kQuarterTones = 2;
    constexpr int kStepsBelowMiddle = 6;
    const StaveState& upper = music.GetStaveAt(recorded_[0].stave)
                                  .GetPartStateAtBar(PartSelection(), recorded_[0].bar, 0);
    // Both ways give quarter tones, which are halved for a key number: 120 becomes key 60. In a
    // treble clef the middle line is B, and six steps down (A, G, F, E, D, C) reach middle C.
    const int pitch = notation_.autoSplitPoint
                          ? NaturalPitch(upper.GetMiddleStep() - kStepsBelowMiddle)
                          : notation_.splitPitch;
    return {pitch / kQuarterTones, MakeTarget(music, recorded_[1])};
}

LiveInput::Place LiveInput::FindPlace(const ScoreView& view) const {
    const Music& music = view.GetMusic();
    // The range is checked first because place_ can stem from a score with more staves, and
    // GetStaveAt needs a stave that exists.
    const auto isHere = [&](int stave) {
        return stave >= 0 && stave < music.GetNumStaves() &&
               music.GetParts().IsStaveInPart(view.GetPart().part, music.GetStaveAt(stave));
    };
    const Caret& caret = owner_.GetCaret();
    if (caret.mode != Caret::None && isHere(caret.stave))
        return {caret.stave, caret.bar, caret.position};

    SelectionRange range;
    if (music.GetSelectionList().GetBoundingRange(view.GetPart(), range))
        for (const int stave : range.FilteredStaves(music, view.GetPart()))
            if (isHere(stave)) return {stave, range.GetStartBar(), range.GetStartSr()};

    if (isHere(place_.stave)) return place_;
    Place first;
    // Stops at the last stave even if none is in the part: with three such staves it returns stave
    // 2. Update has made sure that there is at least one.
    while (first.stave + 1 < music.GetNumStaves() && !isHere(first.stave))
        ++first.stave;
    return first;
}

MIDIInPlay::Target LiveInput::MakeTarget(const Music& music, const Place& place) const {
    const Stave& stave = music.GetStaveAt(place.stave);
    const StaveChannel& channel = stave.GetChannel();
    const EquipmentOutputs outputs(music);
    MIDIInPlay::Target target{outputs.GetAddress(channel),
                              {channel.GetChannelNumber(), place.stave, channel.GetMIDIPatch()}};
    // A remembered place can lie beyond the end of this music: bar 40 of 10 becomes bar 10.
    const int bar = std::clamp(place.bar, 0, music.GetNumBars());
    const StaveState& state = stave.GetPartStateAtBar(PartSelection(), bar, place.position);
    const StaveType* const type = state.GetStaveType();
    StavePlayState played(stave);
    played.SetStaveType(type);
    // Another sound of the stave replaces channel and patch here, before the volume and the drum
    // map are worked out from target.sound.
    if (const OtherSound other = played.FindOtherSound(outputs); other.IsUsed()) {
        target.address.channel = target.sound.channel = other.channel;
        target.sound.patch = other.patch;
    }
    target.needsVolume = LibraryPlayback::NeedsVolume(stave, target.sound, outputs);

    const PitchMap* const drums = type ? type->GetPitchMap() : nullptr;
    constexpr int kQuarterTones = 2;
    // A drum map excludes transposition. If the map isn't wanted, a drum stave is treated like the
    // others. Transposition comes in quarter tones too, so -4 gives -2 semitones.
    if (drums && preferences_.usesStaveDrumMap)
        target.keys = BuildPercussionThruMap(*drums, outputs.GetDeviceType(channel),
                                             target.sound.patch, target.sound.channel);
    else if (preferences_.playsWrittenPitch)
        target.transposition = state.GetTranspositionChromatic(true) / kQuarterTones;
    return target;
}
