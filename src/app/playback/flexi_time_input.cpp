/*
 * Turns keys that are played along with the player into notation while the music runs. Begin opens
 * one edit, finds the staves, adds bars and makes the converter, the controls and the tempo
 * follower; Finish writes what is left and closes the edit. In between, OnMIDIIn turns the time of
 * a key into a position in the score, and Take hands it to the converter and adjusts the player's
 * speed. OnPlayPosition writes the bars left behind and starts afresh after a jump. Outside a
 * recording these callbacks do nothing.
 */
#include "app/playback/flexi_time_input.h"

#include "core/resources/res_id.h"
#include "midi/input/midi_in_play.h"
#include "score/bars/bar_position.h"
#include "score/bars/changed_bars.h"
#include "score/edits/append_bars.h"
#include "score/music_parts.h"
#include "score/options/renotation_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "sounds/keyboard_preferences.h"
#include "sounds/midi_connections.h"
#include "texts/recording.h"
#include "view/score_view.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t kMostStaves = 2; // hands
constexpr uint32_t kEarly = 150;  // ms

} // namespace

FlexiTimeInput::FlexiTimeInput(MIDIPlay& player, MIDIInPlay& input,
                               const KeyboardPreferences& preferences,
                               const MIDIImportOptions& options)
    : player_(player), input_(input), preferences_(preferences), options_(options) {
    // The destructor takes both registrations back, so the player and the input must live longer
    // than this object.
    player_.AddCallback(*this);
    input_.AddListener(*this);
}

FlexiTimeInput::~FlexiTimeInput() {
    input_.RemoveListener(*this);
    player_.RemoveCallback(*this);
}

// A range gives up to two staves and the exact start; a single selected entry gives one stave and
// the beginning of its bar. If no stave comes out of that, the first hands of the part are taken,
// from the start found so far, which is bar 1 without a selection. Bars are held at 1 or above and
// positions at 0 or above.
void FlexiTimeInput::FindStaves(const ScoreView& view) {
    const MusicSelectionList& selection = music_->GetSelectionList();
    staves_.clear();
    start_ = {1, 0};
    if (selection.IsRange()) {
        const SelectionRange& range = selection.GetRange();
        for (const int stave : range.FilteredStaves(*music_, view.GetPart()))
            if (stave >= 0 && staves_.size() < kMostStaves) staves_.push_back(stave);
        start_ = {std::max<int>(range.GetStartBar(), 1), std::max<int16_t>(range.GetStartSr(), 0)};
    } else if (const Selection* const entry = selection.GetFirst(view.GetPart())) {
        staves_.push_back(std::max(entry->GetStaveNumber(*music_), 0));
        start_.bar = std::max(entry->GetBarNumber(), 1);
    }
    if (staves_.empty()) staves_ = FindFirstHands(view);
}

// Both staves of a piano, when it comes first.
std::vector<int> FlexiTimeInput::FindFirstHands(const ScoreView& view) const {
    std::vector<int> hands;
    for (int i = 0; i < music_->GetNumStaves() && hands.size() < kMostStaves; ++i) {
        const Stave& stave = music_->GetStaveAt(i);
        if (!music_->GetParts().IsStaveInPart(view.GetPart().part, stave)) continue;
        const Instrument* const first =
            hands.empty() ? nullptr : music_->GetStaveAt(hands[0]).GetInstrument();
        // Ends at the first stave of another instrument: a piano on staves 0 and 1 gives both,
        // while a violin above a piano gives stave 0 alone. A first stave without an instrument
        // stays alone too.
        if (!hands.empty() && (!first || stave.GetInstrument() != first)) break;
        hands.push_back(i);
    }
    if (hands.empty()) hands.push_back(0);
    return hands;
}

// Finds the music and the staves itself, so it can be asked before Begin, which looks for them
// again. One stave whose equipment cannot play live input is enough for true; a stave without
// equipment does not count.
bool FlexiTimeInput::IsHeardLate(const ScoreView& view) {
    music_ = &view.GetMusic();
    FindStaves(view);
    return std::ranges::any_of(staves_, [&](int stave) {
        const MIDIEquipment* const output =
            FindEquipment(*music_, music_->GetStaveAt(stave).GetChannel());
        return output && !output->CanPlayLiveInput();
    });
}

BarPlace FlexiTimeInput::Begin(const ScoreView& view) {
    music_ = &view.GetMusic();
    FindStaves(view);
    const int32_t part = view.GetPart().part;
    edit_ = std::make_unique<EditContext>(
        music_->GetHistory().Begin(ResId(Texts::FlexiTimeRecording).GetString(), part));

    const RenotationOptions& options = options_.notation;
    // Enough bars for the recording, counted from its start: starting in bar 5 with a minimum of 8
    // and 10 bars there, 5 + 8 - 1 - 10 = 2 are missing, which makes bar 12 the last. The room
    // left below Music::kMostBars limits this.
    const int missing = start_.bar + options.minimumBars - 1 - music_->GetNumBars();
    const int room = Music::kMostBars - music_->GetNumBars();
    AppendBars(*music_, std::min(missing, room), music_->GetLengthOfNewBars(), *edit_);
    ShowWrittenBars();

    // All four positions begin at the same place, since later ones are compared with them or kept
    // from falling behind them.
    startPosition_ = lastPosition_ = meantPosition_ = playedPosition_ =
        music_->GetBarStartPosition(start_.bar) + start_.position;
    std::vector<Stave*> targets;
    for (const int stave : staves_)
        targets.push_back(&music_->GetStaveAt(stave));
    // The equipment of the first stave decides for both hands; without any, the converter gets no
    // type.
    const MIDIEquipment* const output = FindEquipment(*music_, targets[0]->GetChannel());
    converter_ = std::make_unique<MIDINotationConverter>(
        *music_, std::move(targets), options, *edit_, output ? output->type : nullptr,
        preferences_.usesStaveDrumMap ? DrumPlaces::Keys::ArePlaces : DrumPlaces::Keys::AreSounds);
    converter_->SetStrings(preferences_.strings);
    converter_->SetStart(startPosition_);
    if (!options.replace) converter_->KeepNotes();
    controls_.emplace(options_);
    if (HasTwoInstruments()) converter_->SetLeftHand(MIDIInPlay::kLowerChannel);
    // The player still has the speed at which something was played before.
    tempo_ = std::make_unique<TempoFollower>(
        *music_, options.flexibility, music_->GetPlaybackData().options.GetPlaybackTempoPercent());
    return start_;
}

// True just for two staves with different instruments. Two staves of one piano are not split by
// channel in Begin.
bool FlexiTimeInput::HasTwoInstruments() const {
    return staves_.size() == 2 && music_->GetStaveAt(staves_[0]).GetInstrument() !=
                                      music_->GetStaveAt(staves_[1]).GetInstrument();
}

std::map<int, uint8_t> FlexiTimeInput::GetReplacedVoices() const {
    const RenotationOptions& options = options_.notation;
    std::map<int, uint8_t> voices;
    if (!options.replace) return voices;
    // Each voice is a bit, so voice 2 gives 1 << 2 = 4, and with multiple voices all bits are set.
    // Without replacing the map stays empty.
    for (const int stave : staves_)
        voices[stave] =
            options.useMultipleVoices ? kAllVoices : static_cast<uint8_t>(1 << options.voice);
    return voices;
}

// The edit goes on: its end so far lets the views and the spacing catch up.
void FlexiTimeInput::ShowWrittenBars() {
    EditHistory& history = music_->GetHistory();
    history.Begin(String(), edit_->part);
    history.End(*edit_);
    // Changes shown once are forgotten, so that the next call reports only the bars written since.
    // The edit itself stays open until Finish.
    edit_->Changes().Reset();
}

// Events count from the start of the input, while the player is asked with absolute times, so the
// two are added.
uint32_t FlexiTimeInput::GetTime(const MIDIInEvent& event) const {
    return input_.GetStartTime() + static_cast<uint32_t>(event.time);
}

// While the bars before the start are counted, a key that comes a little early is meant for it.
std::optional<int32_t> FlexiTimeInput::FindPosition(uint32_t time) const {
    if (player_.IsCountingIn(time)) {
        // If the count ends at 2000 ms, a key at 1900 is meant for the start, as 2050 is past the
        // end; one at 1800 is not, as 1950 is still counted, and it gets no position.
        const bool isMeant = !player_.IsCountingIn(time + kEarly);
        return isMeant ? std::optional(startPosition_) : std::nullopt;
    }
    const PlayPosition place = player_.GetPositionAt(time);
    return music_->GetBarStartPosition(place.bar) + place.position;
}

// Just before a repeat goes back, or an ending is left out, keys are meant for where it goes on.
bool FlexiTimeInput::IsBeforeJump(uint32_t time) const {
    if (player_.IsCountingIn(time)) return false;
    const PlayPosition now = player_.GetPositionAt(time);
    const PlayPosition soon = player_.GetPositionAt(time + kEarly);
    // Going from bar 8 to 9 is no jump. From 8 back to 5, or from 8 to 10 past an ending, is one,
    // as the bar played changes but the next written bar does not follow.
    return soon.playedBar != now.playedBar && soon.bar != now.bar + 1;
}

void FlexiTimeInput::OnMIDIIn(const MIDIInEvent& event) {
    if (!IsRecording() || preferences_.filter.RejectsMIDIEvent(event)) return;
    const uint32_t time = GetTime(event);
    if (!event.IsNoteOn() && !event.IsNoteOff()) {
        // A pedal that went down while bars were counted holds the first notes.
        return controls_->Take(event, FindPosition(time).value_or(startPosition_));
    }
    const auto isOfKey = [&](const EarlyKey& early) {
        return early.event.GetKey() == event.GetKey();
    };
    // A strike shortly before a jump waits until the player has jumped. A release waits as well if
    // its key is in the list, as it would otherwise reach the converter before its strike.
    if (event.IsNoteOn() ? IsBeforeJump(time) : std::ranges::any_of(earlyKeys_, isOfKey)) {
        earlyKeys_.push_back({event, player_.GetTicksAt(time)});
        return;
    }
    // A note without a position was played too early in the count, and is dropped.
    if (const std::optional<int32_t> position = FindPosition(time)) Take(event, *position);
}

void FlexiTimeInput::Take(const MIDIInEvent& event, int32_t position) {
    const NoteInputFilter& filter = preferences_.filter;
    int32_t& struck = struckTimes_[static_cast<size_t>(event.GetKey())];
    // The release is compared with the last strike of the same key: with a minimum of 50, a key
    // struck at 1000 and released at 1030 was only brushed, and its note is forgotten without
    // moving any position.
    const bool isTooShort =
        event.IsNoteOff() && filter.usesDuration && event.time - struck < filter.duration.minimum;
    if (isTooShort) return converter_->ForgetNote(event);
    if (event.IsNoteOn()) tempo_->AddOnset(position);
    // The player's lateness is taken off, but the result never goes back: after 1000, a key at
    // 1010 with a lateness of 20 would give 990 and stays at 1000. The converter thus gets its
    // events in order.
    meantPosition_ = std::max(position - tempo_->GetLateness(), meantPosition_);
    converter_->ProcessEvent(event, meantPosition_);
    WriteBarsBehind(position);
    lastPosition_ = std::max({lastPosition_, position, meantPosition_});
    // Only strikes steer the tempo; a release says little about the beat.
    if (!event.IsNoteOn()) return;
    struck = event.time;
    const int speed = tempo_->Follow(position, player_.GetSpeed());
    if (speed != player_.GetSpeed()) player_.SetSpeed(speed);
}

// A bar is written when the next one has begun: notes can come late, and those that follow tell
// which hand was on its way to them.
void FlexiTimeInput::WriteBarsBehind(int32_t position) {
    // A crotchet is held back so that late notes still find their bar unwritten. The views are
    // brought up to date only if something was written.
    if (converter_->WriteBarsBefore(position - kQuarterNote)) ShowWrittenBars();
}

void FlexiTimeInput::OnPlayPosition(const PlayPosition& place, bool) {
    if (!IsRecording()) return;
    const int32_t position = music_->GetBarStartPosition(place.bar) + std::max(place.position, 0);
    // A forward jump: the next bar played is more than one bar further in the score, as when
    // playing goes from bar 3 to 5. The last condition asks for an earlier place to compare with.
    const bool leavesOut =
        place.playedBar == played_.playedBar + 1 && place.bar > played_.bar + 1 && played_.bar > 0;
    if (position < playedPosition_ || leavesOut) {
        // The pass so far is closed at the last position heard before the converter gets its new
        // start. lastPosition_ and meantPosition_ must be set anew too, or the maximum in Take
        // would hold keys at the old, later place after a repeat.
        converter_->Finish(lastPosition_);
        converter_->SetStart(position);
        lastPosition_ = meantPosition_ = position;
        // The list is emptied before its keys are taken. The first key lands on the place jumped
        // to and the others keep their distance from it: ticks 100 and 130 become position and
        // position + 30.
        for (const std::vector<EarlyKey> keys = std::exchange(earlyKeys_, {});
             const EarlyKey& key : keys)
            Take(key.event, position + key.ticks - keys[0].ticks);
    }
    // Kept only now, because the test for a jump above needs the place before this one.
    played_ = place;
    playedPosition_ = position;
    WriteBarsBehind(position);
}

void FlexiTimeInput::OnTempoChanged(int beatsPerMinute) {
    if (IsRecording()) converter_->GetTiming().SetTempo(static_cast<float>(beatsPerMinute));
}

void FlexiTimeInput::Finish() {
    if (!IsRecording()) return;
    // The converter and the controls both write into the edit, so they finish and are released
    // before the edit is ended. Keys that still wait for a jump are dropped.
    converter_->Finish(lastPosition_);
    converter_.reset();
    controls_->Write(music_->GetStaveAt(staves_[0]), startPosition_, lastPosition_,
                     options_.notation.replace, *edit_);
    controls_.reset();
    tempo_.reset();
    earlyKeys_.clear();
    played_ = {};
    music_->GetHistory().End(*edit_);
    edit_.reset();
}
