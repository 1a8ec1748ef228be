/*
 * Plays a score by rendering its bars to events shortly before they are due and handing them to
 * the output in blocks. Play checks and copies its arguments; Start then sets up devices,
 * libraries and the renderer and submits the first blocks. From then on OnBlockPlayed drives the
 * work: each block that was played makes room for another, until none is left and ReachEnd stops.
 * rendered_ lists bars whose events still wait in the renderer, and ring_ holds the blocks with
 * what SetDirection needs to turn round in mid-play. Callbacks hear of state, position and tempo
 * through Tell.
 */
#include "playback/player/midi_play.h"

#include "playback/playback_preferences.h"
#include "playback/player/stave_mix.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/playing_options.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numeric>
#include <thread>
#include <utility>

namespace {

// The bank goes ahead of the program, because devices apply a chosen bank at the next program
// change.
void SendPatch(PlayOutput& output, const MIDIPatch& patch, const OutputAddress& address) {
    const int control = kControlChange | address.channel;
    output.SendToPort(PackMessage(control, kBankHighController, patch.bankHigh), address.port);
    output.SendToPort(PackMessage(control, kBankLowController, patch.bankLow), address.port);
    output.SendToPort(PackMessage(kProgramChange | address.channel, patch.program), address.port);
}

bool IsNote(const MIDIEvent& event) {
    const int status = event.message & 0xf0;
    return event.kind == EventKind::Channel && (status == kNoteOn || status == kNoteOff);
}

} // namespace

MIDIPlay::MIDIPlay(const PlaybackPreferences& preferences)
    : preferences_(preferences), libraries_(preferences) {}

// The callbacks go first, so that none is told of the state change that Stop makes while this
// object is being destroyed.
MIDIPlay::~MIDIPlay() {
    callbacks_.clear();
    if (output_) Stop();
}

template <typename Call>
void MIDIPlay::Tell(Call call) {
    // They may come and go while they are told.
    const std::vector<MIDIPlayCallback*> callbacks = callbacks_;
    // Each one is looked up in the live list before its call. One that was removed by an earlier
    // callback is skipped, and one that was added waits for the next occasion.
    for (MIDIPlayCallback* const callback : callbacks)
        if (std::find(callbacks_.begin(), callbacks_.end(), callback) != callbacks_.end())
            call(*callback);
}

void MIDIPlay::RemoveCallback(MIDIPlayCallback& callback) {
    std::erase(callbacks_, &callback);
}

// state_ changes before anyone is told, so a callback that asks already finds the new state.
// Setting the same state again tells nobody.
void MIDIPlay::SetState(PlayerState state) {
    if (state == state_) return;
    const PlayerState before = state_;
    state_ = state;
    timeCode_.PlayerStateChanged(state);
    Tell([&](MIDIPlayCallback& callback) { callback.OnPlayStateChanged(before, state); });
}

// Stop must come before music_ and outputs_ are replaced, since it finishes the libraries with the
// old ones. Null detaches the score.
void MIDIPlay::AttachScore(const Music* music) {
    if (music == music_) return;
    Stop();
    music_ = music;
    outputs_ = music ? std::make_unique<EquipmentOutputs>(*music) : nullptr;
    traces_ = music ? std::make_unique<TracedBars>(*music) : nullptr;
}

// Edits that don't touch playback let the music go on, but traces_ hears of them in either case,
// as the next start relies on it.
void MIDIPlay::ScoreChanged(const ChangedBars& changes) {
    if (!music_) return;
    if (changes.PlaybackChanged()) Stop();
    traces_->OnEdit(changes);
}

// --- Transport --------------------------------------------------------------------------------

bool MIDIPlay::Play(const PerformanceOrder& order, const Range& range, int speedPercent) {
    if (!music_ || !output_ || music_->GetNumStaves() == 0) return false;
    // Entry 0 is the place before the first bar, so playing begins at entry 1 at the earliest.
    // These checks stand before Stop, so a refused call leaves music that is playing alone.
    const int firstEntry = std::max(range.from.playedBar, 1);
    if (firstEntry >= order.GetCount()) return false;

    Stop();
    order_ = order;
    range_ = range;
    speedPercent_ = speedPercent;
    // Start leaves the stopped state in its first step, so Stop really cleans up here, however far
    // Start came.
    try {
        Start(firstEntry);
    } catch (...) {
        Stop();
        throw;
    }
    return true;
}

void MIDIPlay::Start(int firstEntry) {
    SetState(PlayerState::Starting);
    const PlayingOptions& options = music_->GetPlaybackData().options;
    output_->SetPlayingOptions(options);
    output_->PrepareToPlay(true, range_.endTime, speedPercent_);
    timeCode_.PlayStarted(range_.startTime);
    // This does nothing in the stopped state, so it has to follow the change to Starting.
    UpdateStaveOutputs();
    sentMixes_.clear();
    for (int i = 0; i < music_->GetNumStaves(); ++i) {
        sentMixes_[i] = GetMix(i); // the music begins with them
        // Another score can have left a bank behind.
        output_->SendInitialSound(sentMixes_[i].address,
                                  music_->GetStaveAt(i).GetChannel().GetMIDIPatch().program);
    }
    // The renderer is given a plain pointer to these in StartRendering, so they have to be ready
    // before it.
    preparedLibraries_ = libraries_.Prepare(*music_, *outputs_, order_);

    std::vector<PerformanceOrderEntry> entries = order_.Entries();
    // Only the copy for the renderer is cut; order_ stays whole. Playing until entry 7 at position
    // 512 keeps entries 0 to 7 and lets the last one end at 512.
    if (range_.until && range_.until->playedBar < order_.GetCount()) {
        entries.resize(range_.until->playedBar + 1);
        entries.back().end = static_cast<int16_t>(range_.until->position);
    }
    entries_.resize(entries.size());
    // Playing forwards, entry i of the renderer is entry i of the order. SetDirection puts another
    // mapping here.
    std::iota(entries_.begin(), entries_.end(), 0);
    blocksMade_ = blocksPlayed_ = 0;
    lastTime_ = 0;
    StartRendering(entries, firstEntry, static_cast<int16_t>(range_.from.position),
                   range_.countInBars);
    // StartRendering lowers lastTime_ below 0 when something sounds before the first beat, so this
    // has to be taken after it.
    firstTime_ = lastTime_;
    SendStaveMix(kClickStave); // of which the music says nothing
    SendEarlyMessages();

    // Devices need a moment to change their sounds.
    const int delay = output_->GetStartDelay();
    // A negative delay of the output means no wait at all, whatever the options say. Otherwise the
    // longer one counts: 200 in the options and 500 from the output make 500 milliseconds.
    if (delay >= 0)
        std::this_thread::sleep_for(
            std::chrono::milliseconds(std::max(options.GetStartDelay(), delay)));
    output_->AfterStartDelay();
    // The first blocks are handed over before the output starts, so that it has music from its
    // first moment.
    SubmitBlocks();
    SetState(PlayerState::Playing);
    output_->Start();
}

void MIDIPlay::Stop() {
    if (state_ == PlayerState::Stopped) return;
    // The output stops before the blocks that it was handed are cleared.
    output_->Stop(music_ && music_->GetPlaybackData().options.GetResetControllers());
    for (RingSlot& slot : ring_)
        slot.block.Clear();
    // The renderer holds a pointer into the prepared libraries, so it goes before them.
    renderer_.reset();
    rendered_.clear();
    if (preparedLibraries_) libraries_.Finish(*music_, *outputs_, *output_);
    preparedLibraries_.reset();
    SetState(PlayerState::Stopped);
}

void MIDIPlay::Pause() {
    if (state_ != PlayerState::Playing && state_ != PlayerState::Reversed) return;
    output_->Pause();
    // Paused hides the direction, so it is kept for Resume.
    pausedState_ = state_;
    SetState(PlayerState::Paused);
}

void MIDIPlay::Resume() {
    if (state_ != PlayerState::Paused) return;
    SetState(pausedState_);
    output_->Start();
}

// The new speed is kept in the stopped state too, but the output hears of it only otherwise. The
// time code takes a factor: 50 percent is 0.5.
void MIDIPlay::SetSpeed(int percent) {
    if (percent == speedPercent_) return;
    speedPercent_ = percent;
    if (state_ != PlayerState::Stopped) output_->SetSpeed(percent);
    timeCode_.SpeedChanged(static_cast<float>(percent) / 100);
    Tell([&](MIDIPlayCallback& callback) { callback.OnSpeedChanged(percent); });
}

// During the count-in the ticks less countIn_ are negative and held at 0, so the position stays at
// the start of the range.
PlayPosition MIDIPlay::GetPositionAt(uint32_t time) const {
    PlayPosition from = range_.from;
    from.playedBar = std::max(from.playedBar, 1);
    from.position = std::max(from.position, 0);
    return GetPositionAfter(from, std::max(GetTicksAt(time) - countIn_, 0));
}

// Walks on from entry to entry as long as the ticks reach the next one. From 256 in a whole bar of
// 1024, the next entry is 768 away, so 1000 ticks lead to position 232 there. The last entry takes
// what is left, and a place outside the order comes back unchanged.
PlayPosition MIDIPlay::GetPositionAfter(PlayPosition place, int32_t ticks) const {
    if (place.playedBar < 1 || place.playedBar >= order_.GetCount()) return place;
    const auto toNext = [&] {
        const PerformanceOrderEntry& entry = order_[place.playedBar];
        return entry.GetTimeToNext(*music_) - (place.position - std::max<int>(entry.start, 0));
    };
    while (place.playedBar + 1 < order_.GetCount() && ticks >= toNext()) {
        // toNext reads `place`, so the ticks have to be taken off before the entry changes.
        ticks -= toNext();
        ++place.playedBar;
        place.position = std::max<int>(order_[place.playedBar].start, 0);
    }
    place.bar = order_[place.playedBar].bar;
    place.position += ticks;
    return place;
}

// The bar that sounds is played to its end; the next one is the one before or after it.
void MIDIPlay::SetDirection(bool isReverse) {
    const PlayerState state = isReverse ? PlayerState::Reversed : PlayerState::Playing;
    if (state == state_ || (state_ != PlayerState::Playing && state_ != PlayerState::Reversed))
        return;

    const PlayOutput::TakenBack taken = output_->TakeBackBlocks();
    const int sounding = taken.current ? taken.current->label.playedBar : place_.playedBar;
    // The new rendering counts from 0 at the barline where the sounding bar ends. If that bar's
    // last event lies 240 before its end, it stands at -240, and an event at 0 rightly waits 240.
    lastTime_ = taken.current ? -ring_[taken.current->label.slot].rest : 0;
    // Blocks that were taken back give up their numbers, so the new ones fill the same slots of
    // the ring.
    blocksMade_ -= taken.count;
    std::vector<PerformanceOrderEntry> entries = order_.Entries();
    entries_.resize(entries.size());
    std::iota(entries_.begin(), entries_.end(), 0);
    int first = sounding + 1;
    if (isReverse) {
        // The music before the place is followed forwards, as for any start there.
        first = std::max(sounding - 1, 0);
        // With entry 5 sounding, first is 4 and entries_ becomes 0, 1, 2, 3, 4, 3, 2, 1. Rendering
        // starts at index 4, which is entry 4, and goes down from there; the part before it only
        // leads up to the start.
        entries_.resize(first);
        for (int entry = first; entry > 0; --entry)
            entries_.push_back(entry);
        entries.clear();
        for (const int entry : entries_)
            entries.push_back(order_[entry]);
    }
    SetState(state);
    preparedLibraries_ = libraries_.Prepare(*music_, *outputs_, order_);
    StartRendering(entries, first, kBarStart);
    // StartRendering has emptied keys_, so the keys come from the copy kept with the sounding
    // block. The note-offs go into the new renderer's events, hence after it and before the next
    // blocks are made.
    if (taken.current) ReleaseKeys(ring_[taken.current->label.slot].keys);
    SubmitBlocks();
}

// --- Rendering --------------------------------------------------------------------------------

void MIDIPlay::StartRendering(const std::vector<PerformanceOrderEntry>& order, int first,
                              int16_t position, int countInBars) {
    // PrepareStart reads the traces, so they are brought up to date first.
    traces_->Update();
    rendered_.clear();
    keys_ = {};
    renderer_ = std::make_unique<MIDIRenderer>(*music_, *outputs_, MIDIRenderer::Purpose::Playing);
    renderer_->SetClick(preferences_.click); // the output lets it through or not
    renderer_->SetLibraries(preparedLibraries_.get());
    renderer_->SetSilentVoices(range_.silentVoices);
    // Once the music has turned round, its positions alone tell the time.
    if (state_ == PlayerState::Starting)
        renderer_->SetTimeCode(range_.framePeriod, range_.startTime);
    renderer_->BeginRender(order);
    renderer_->PrepareStart(first, position, *traces_, countInBars);
    // Nothing but the count-in has passed at this point, so the time is its length.
    countIn_ = renderer_->GetTime();
    if (renderer_->IsAtEnd()) return;
    RenderNextBar(position);
    // Grace notes before the first beat begin the playing.
    const std::vector<MIDIEvent>& events = renderer_->GetPending();
    // Pending events are in order of time, so the first is the earliest. If it lies at -60, time
    // runs from there and its delay is 0 instead of being cut off.
    if (!events.empty()) lastTime_ = std::min(lastTime_, events.front().time);
}

// Sounds and controllers of the start go ahead of the music, and what resets devices before them.
void MIDIPlay::SendEarlyMessages() {
    std::vector<MIDIEvent>& events = renderer_->GetPending();
    const auto isForDevice = [&](const MIDIEvent& event) {
        return event.IsSystemExclusive() && event.time <= countIn_;
    };
    for (const MIDIEvent& event : events)
        if (isForDevice(event))
            output_->SendSystemExclusive(event.data, event.kind == EventKind::SystemExclusivePart,
                                         event.port);
    // What was sent is taken out at once, or the first block would send it again.
    std::erase_if(events, isForDevice);
    // Notes and pedals stay behind for the blocks, as they must sound in time with the music.
    const auto isEarly = [&](const MIDIEvent& event) {
        return event.kind == EventKind::Channel && !IsNote(event) && !IsPedal(event.message) &&
               event.time <= 0;
    };
    for (const MIDIEvent& event : events)
        if (isEarly(event))
            output_->SendEventToPort(
                event.message, event.port,
                {static_cast<int32_t>(event.message & 15), event.staveIndex, event.patch});
    std::erase_if(events, isEarly);
}

// What is tied over the place where the music turns round would never end.
void MIDIPlay::ReleaseKeys(const HeldKeys& keys) {
    constexpr int32_t start = 0;
    const std::vector<MIDIEvent> noteOffs = keys.MakeNoteOffs(start);
    std::vector<MIDIEvent>& events = renderer_->GetPending();
    // Going before other events at the same time, a note-off can't cut a new note on the same key,
    // and the list stays sorted.
    const auto place = std::ranges::lower_bound(events, start, {}, &MIDIEvent::time);
    events.insert(place, noteOffs.begin(), noteOffs.end());
}

// Renders one more bar into the pending events and notes where it ends. The entry is read before
// AdvanceEntry moves on. False means that nothing is left to render.
bool MIDIPlay::RenderNextBar(int16_t startPosition) {
    if (!renderer_ || renderer_->IsAtEnd()) return false;
    const int entry = renderer_->GetEntry();
    renderer_->AdvanceTime(renderer_->RenderBar(startPosition));
    renderer_->AdvanceEntry();
    rendered_.push_back({entry, renderer_->GetTime()});
    return true;
}

// Takes the first rendered bar, which must exist, and moves its events from the renderer into a
// block with the delays between them.
void MIDIPlay::MakeBlock(EventBlock& block) {
    const RenderedBar bar = rendered_.front();
    rendered_.pop_front();
    const bool isLast = rendered_.empty();
    // For a bar that ends at 1024, its own note-off at 1024 still belongs to it, while a note of
    // the next bar at 1024 waits. The last bar takes whatever is left.
    const auto belongs = [&](const MIDIEvent& event) {
        return isLast || event.time < bar.end ||
               (event.time == bar.end && event.playedBar == bar.entry);
    };
    block.Clear();
    // What is told of them shall still be right when the music has turned round.
    const auto toEntry = [&](int rendered) {
        const bool isKnown = rendered >= 0 && rendered < static_cast<int>(entries_.size());
        return isKnown ? entries_[rendered] : rendered;
    };
    block.label = {toEntry(bar.entry), blocksMade_, blocksMade_ % kRingSize};
    std::vector<MIDIEvent>& events = renderer_->GetPending();
    auto next = events.begin();
    for (; next != events.end() && belongs(*next); ++next) {
        keys_.Follow(*next);
        next->playedBar = toEntry(next->playedBar);
        // Time moves on only when the block takes the event. From 100, an event at 160 that isn't
        // taken leaves lastTime_ alone, so the next one at 200 gets the full delay of 100.
        if (block.AppendEvent(*next, std::max(next->time - lastTime_, 0)))
            lastTime_ = std::max(lastTime_, next->time);
    }
    events.erase(events.begin(), next);
    // The rest and the keys describe the end of this block, from where SetDirection goes on if it
    // turns round while the block sounds.
    ring_[block.label.slot].rest = bar.end - lastTime_;
    ring_[block.label.slot].keys = keys_;
}

// The next bar can have grace notes before its barline, and glissandi come from further back.
bool MIDIPlay::IsFirstBarComplete() const {
    return rendered_.size() > 1 && renderer_->GetWaitingTick() >= rendered_.front().end;
}

// Keeps kBlocksAhead blocks with the output as long as there is music. A slot is used again after
// kRingSize blocks, so the ring must not be smaller than that number, or a block would be
// overwritten before it was played.
void MIDIPlay::SubmitBlocks() {
    while (blocksMade_ - blocksPlayed_ < kBlocksAhead) {
        // The condition does the work: bars are rendered until the first one is complete or none
        // is left. At the end of the music the remaining bars go out as they are.
        while (!IsFirstBarComplete() && RenderNextBar()) {
        }
        if (rendered_.empty()) return;
        EventBlock& block = ring_[blocksMade_ % kRingSize].block;
        MakeBlock(block);
        // MakeBlock numbers the block with blocksMade_, so the count goes up after it.
        ++blocksMade_;
        output_->SubmitBlock(block);
    }
}

// --- What the output tells --------------------------------------------------------------------

void MIDIPlay::OnBlockPlayed(const EventBlock::Label& block) {
    if (state_ == PlayerState::Stopped) return;
    // The maximum keeps a report that comes late from lowering the count.
    blocksPlayed_ = std::max(blocksPlayed_, block.number + 1);
    try {
        SubmitBlocks();
    } catch (...) {
        Stop();
        throw;
    }
    // SubmitBlocks has just had its chance, so equal counts mean that the music is over.
    if (blocksPlayed_ >= blocksMade_) ReachEnd();
}

// The line goes to the end with the music, so that playing begins anew the next time.
void MIDIPlay::ReachEnd() {
    if (state_ == PlayerState::Playing && !range_.until) {
        const PerformanceOrderEntry& last = order_.Entries().back();
        const int length = music_->GetBarLength(last.bar);
        // This has to come before Stop, as OnPosition ignores positions in the stopped state.
        OnPosition(order_.GetCount() - 1, last.bar, ResolveBarPosition(last.end, 0, length), false);
    }
    Stop();
}

void MIDIPlay::OnPosition(int playedBar, int bar, int position, bool isLate) {
    if (state_ == PlayerState::Stopped) return; // it was never heard, and the score can be another
    if (playedBar < 0 || playedBar >= order_.GetCount()) return;
    // SetDirection falls back on this place when the output names no current block.
    place_ = {playedBar, bar, position};
    Tell([&](MIDIPlayCallback& callback) { callback.OnPlayPosition(place_, isLate); });
}

void MIDIPlay::OnTimeCode(int64_t time, bool isLate) {
    timeCode_.TimeCode(time, isLate);
    Tell([&](MIDIPlayCallback& callback) { callback.OnPlayTime(time); });
}

void MIDIPlay::ReportTempo(float beatsPerMinute) {
    // Changes that round to the same number aren't told: after 119.6 gave 120, 120.3 is silent.
    const int tempo = static_cast<int>(std::lround(beatsPerMinute));
    if (tempo == tempo_) return;
    tempo_ = tempo;
    Tell([&](MIDIPlayCallback& callback) { callback.OnTempoChanged(tempo); });
}

void MIDIPlay::OnStaveLevel(int staveIndex, int level) {
    Tell([&](MIDIPlayCallback& callback) { callback.OnStaveLevel(staveIndex, level); });
}

// --- Who is heard -----------------------------------------------------------------------------

StaveOutput MIDIPlay::GetStaveOutput(int staveIndex) const {
    // Staves chosen for this playing override the mixer: neither solo nor mute is asked. Without a
    // choice, solo comes before the stave's own mute mode.
    if (!range_.staves.empty()) {
        const bool isChosen = std::find(range_.staves.begin(), range_.staves.end(), staveIndex) !=
                              range_.staves.end();
        return isChosen ? StaveOutput::Sounds : StaveOutput::Silent;
    }
    const StaveChannel& channel = GetMixChannel(*music_, staveIndex);
    if (IsSilencedBySolo(*music_, channel)) return StaveOutput::Silent;
    switch (channel.GetMuteMode()) {
    case MuteMode::Sounds:
        return StaveOutput::Sounds;
    case MuteMode::HalfMuted:
        return StaveOutput::Dimmed;
    case MuteMode::Muted:
        return StaveOutput::Silent;
    }
    return StaveOutput::Sounds;
}

// The range decides if it says anything; otherwise the click sounds unless the mixer mutes it
// fully, so half muted still counts as on.
bool MIDIPlay::HasClick() const {
    return range_.hasClick.value_or(GetMixMute(*music_, kClickStave) != MuteMode::Muted);
}

void MIDIPlay::UpdateStaveOutputs() {
    if (!music_ || state_ == PlayerState::Stopped) return;
    for (int i = 0; i < music_->GetNumStaves(); ++i)
        output_->SetStaveMute(i, GetStaveOutput(i));
    output_->SetStaveMute(kClickStave, HasClick() ? StaveOutput::Sounds : StaveOutput::Silent);
}

void MIDIPlay::SendStaveMix(int staveIndex) {
    if (!music_ || state_ == PlayerState::Stopped) return;
    if (staveIndex == kClickStave && !HasClick()) return; // drums may have its channel
    const SentMix mix = GetMix(staveIndex);
    const SentMix sent = std::exchange(sentMixes_[staveIndex], mix);
    // A new address has heard neither volume nor pan, so both are sent there even if their values
    // are the same. Otherwise only what changed goes out.
    const bool isElsewhere = !(mix.address == sent.address);
    if (isElsewhere || mix.volume != sent.volume)
        output_->SetStaveVolume(staveIndex, mix.volume, mix.address);
    if (isElsewhere || mix.pan != sent.pan) output_->SetStavePan(staveIndex, mix.pan, mix.address);
}

MIDIPlay::SentMix MIDIPlay::GetMix(int staveIndex) const {
    const StaveChannel& channel = GetMixChannel(*music_, staveIndex);
    return {channel.GetVolume(), PanToController(channel.GetPan()), outputs_->GetAddress(channel)};
}

void MIDIPlay::EndReverb() {
    if (!music_ || !output_->AreDevicesOpen()) return;
    for (int i = 0; i < music_->GetNumStaves(); ++i) {
        const StaveChannel& channel = music_->GetStaveAt(i).GetChannel();
        const OutputAddress address = outputs_->GetAddress(channel);
        // The number of the controller is asked for each stave, since it depends on the outputs of
        // its channel.
        const int controller = outputs_->GetControllers(channel).reverb;
        output_->SendEventToPort(PackMessage(kControlChange | address.channel, controller),
                                 address.port, {address.channel, i, channel.GetMIDIPatch()});
    }
}

void MIDIPlay::PreviewSound(int staveIndex, uint8_t key) {
    if (!music_ || !output_->AreDevicesOpen()) return;
    const StaveChannel& channel = GetMixChannel(*music_, staveIndex);
    const MIDIPatch& patch = channel.GetMIDIPatch();
    const OutputAddress address = outputs_->GetAddress(channel);
    // While music plays or is paused, no test note sounds; the stave just takes the new sound, and
    // with the preference set the device gets the patch at once.
    if (state_ != PlayerState::Stopped) {
        output_->SetStaveSound(staveIndex, patch); // for its next note
        if (preferences_.immediateProgramChanges) SendPatch(*output_, patch, address);
        return;
    }
    output_->Audition(address, {.keys = {key},
                                .velocity = 127,
                                .duration = 700,
                                .staveIndex = staveIndex,
                                .patch = patch});
}

// An empty list gives the decision back to the mixer. During playing the change is heard at once.
void MIDIPlay::SetStaves(std::vector<int> staves) {
    range_.staves = std::move(staves);
    UpdateStaveOutputs();
}

void MIDIPlay::PlayNoteRestNow(const NoteRest& chord, StavePlayState state) {
    const bool isSilent = state_ == PlayerState::Stopped || state_ == PlayerState::Paused;
    if (!music_ || !output_ || !isSilent || !output_->AreDevicesOpen()) return;
    PlayOutput::AuditionNotes notes;
    notes.staveIndex = music_->GetStaveNumber(state.GetStave());
    notes.patch = state.GetSound();
    // Notes whose style isn't playable are left out. Two steps of the mapped pitch make one key,
    // so 120 and 121 both give key 60.
    for (const Note& note : chord.Notes())
        if (music_->GetHouseStyle().GetNoteStyle(note.NoteStyle()).Playable)
            notes.keys.push_back(state.MapNotePitch(note, *outputs_) / 2);
    if (notes.keys.empty()) return;
    const Stave& stave = state.GetStave();
    OutputAddress address = outputs_->GetAddress(stave.GetChannel());
    // Another sound brings its own channel and patch but keeps the stave's port. This precedes
    // SendVolume, so that the volume reaches the channel on which the notes will sound.
    if (const OtherSound other = state.FindOtherSound(*outputs_); other.IsUsed()) {
        address.channel = other.channel;
        notes.patch = other.patch;
    }
    LibraryPlayback::SendVolume(stave, {address.channel, notes.staveIndex, notes.patch},
                                notes.velocity, *outputs_, *output_);
    output_->Audition(address, notes);
}
