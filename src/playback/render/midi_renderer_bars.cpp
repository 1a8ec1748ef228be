/*
 * Renders the entries of a performance order into pending events and carries what each bar leaves
 * behind over to the next. The entries before the start run through the same state changes in
 * chase mode, where nothing is emitted; after that, a bar restores what a jump demands, plays the
 * system stave, then the staves, and sorts the new events. Tempo, metre, stave states and the
 * clock of the time code pass from bar to bar in members, so entries have to be rendered in their
 * order. Time moves on only when the caller advances it between bars.
 */
#include "playback/libraries/prepared_libraries.h"
#include "playback/render/bar_playback.h"
#include "playback/render/click_notes.h"
#include "playback/render/midi_renderer.h"
#include "playback/states/traced_bars.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace {

// Compares the written fractions, not the lengths: 3/4 and 6/8 differ although their bars are
// equally long.
bool IsSameTime(const Meter& a, const Meter& b) {
    return a.numerator == b.numerator && a.denominator == b.denominator;
}

} // namespace

void MIDIRenderer::BeginRender(const std::vector<PerformanceOrderEntry>& order) {
    // A copy, because the loop below writes firstNew and entered into the entries.
    order_ = order;
    for (size_t i = 1; i < order_.size(); ++i) {
        // An entry that goes on at 512 in the bar of the one before gets firstNew 512. GoesBack
        // then denies that it is a repeat, although its bar number is not higher.
        if (order_[i].GoesOnFrom(order_[i - 1]))
            order_[i].firstNew = order_[i].start;
        else if (!GoesBack(static_cast<int>(i))) // which begins as the bar did
            order_[i].entered = order_[i].start;
    }
    pending_.clear();
    holds_.clear();
    barTempi_.clear();
    expressions_.clear();
    // Puts an empty list under every bar that is gone back to; TakeExpressionOfBar fills it at the
    // first visit and ignores bars without one. The loop above has to be done by then, since
    // GoesBack reads firstNew.
    for (int i = 1; i < static_cast<int>(order_.size()); ++i)
        if (GoesBack(i)) expressions_[order_[i].bar];
    // Back to the default seed, so that the same order draws the same random numbers again.
    random_.seed();
    meter_.Reset();
    timeMap_ =
        options_.GetRubatoLevel() > 0 ? std::make_unique<ExpressiveTimeMap>(music_) : nullptr;
    staves_.clear();
    for (const auto& stave : music_.Staves())
        staves_.push_back(std::make_unique<StavePlayState>(*stave));
}

// BeginRender has to come first, as it makes the order and the states of the staves. The address
// of the traces is kept for RenderBar too, so they have to outlive the rendering.
void MIDIRenderer::PrepareStart(int entry, int16_t position, const TracedBars& traces,
                                int countInBars) {
    traces_ = &traces;
    tickOffset_ = 0;
    startPosition_ = 0;
    // Must hold one tempo at least: every bar begins with the last one of the bar before.
    tempi_ = {{0, MeterPlayState::kFirstTempo}};
    mode_ = Mode::Chase;
    // An entry past the end becomes the end. The search below then has an empty range, the whole
    // order is followed and nothing is sent.
    entry = std::min(entry, static_cast<int>(order_.size()));
    // Played backwards, the music comes to all that is before.
    const auto first = std::ranges::min_element(order_.begin() + entry, order_.end(), {},
                                                &PerformanceOrderEntry::played);
    // If the entries left are played as 7, 6, 5, the libraries start at 5.
    if (libraries_ && first != order_.end()) libraries_->StartAt(first->played, traces);
    for (entry_ = 0; entry_ < entry; ++entry_)
        FollowBar(entry_ + 1 == entry);
    // Not before the loop is done, or the bars that are merely followed would emit their events.
    mode_ = purpose_ == Purpose::Tempo ? Mode::TempoOnly : Mode::Normal;
    if (IsAtEnd()) return;

    startPosition_ = std::clamp<int>(position, 0, music_.GetBarLength(GetSpan().bar));
    SelectStave(-1);
    // Without a count-in the tempo is what the earlier bars left; RenderBar comes to the marks of
    // the first bar itself.
    SetTempo(countInBars > 0 ? FindTempoAtStart() : tempi_.back().tempo, startPosition_);
    // Outputs take 4/4 for granted.
    if (!IsSameTime(meter_.GetMeter(), Meter()))
        AddTimeSignature(meter_.GetMeter(), startPosition_);
    // Has to precede CountIn, which moves the time on: the sounds are thus set no later than the
    // first click.
    SendInitialSounds();
    if (countInBars > 0) CountIn(countInBars);
    SortEvents(pending_);
}

// Who counts in knows how fast the music begins, which its first bar can tell.
double MIDIRenderer::FindTempoAtStart() {
    // A trial run: the mode, the tempi and a copy of the metre state stand in while the system
    // stave is followed, and all is put back, so that RenderBar finds the bar as if it had not
    // been played.
    const Mode mode = std::exchange(mode_, Mode::Chase);
    const std::vector<TempoChange> before = tempi_;
    MeterPlayState meter = meter_;
    PerformanceOrderEntry span = GetSpan();
    // One tick past the start, because the end itself no longer counts: a tempo written right at
    // the start is found as well.
    span.end = static_cast<int16_t>(startPosition_ + 1);
    PlayRange(*music_.GetSystemStave().GetBarAt(span.bar), meter, *this, span,
              BarPlayback::Followed);
    const double tempo = tempi_.back().tempo;
    tempi_ = before;
    mode_ = mode;
    return tempo;
}

// Whole bars, and what an upbeat lacks to one.
void MIDIRenderer::CountIn(int bars) {
    const Meter& meter = music_.GetTimeSignatureInForce(GetSpan().bar).GetMeter();
    const int length = meter.GetBarLength();
    // In 4/4 a bar has 1024 ticks. An upbeat of 256 lacks 768, so one bar of count-in lasts 1792
    // ticks and the upbeat falls on the fourth beat.
    const int missing = std::max(length - music_.GetBarLength(GetSpan().bar), 0);
    const int time = bars * length + missing;
    SelectStave(-1);
    const int start = startPosition_;
    // Positions are turned into times by way of startPosition_. With a start at 512 the clicks
    // would come 512 ticks too early if it were not 0 meanwhile.
    startPosition_ = 0;
    RenderClicks({.end = time, .bar = length}, meter, music_.GetSystemStave().GetClick(), *this);
    startPosition_ = start;
    AdvanceTime(time);
}

// The notes of the bar before the start count too: a melody goes on from them.
void MIDIRenderer::FollowBar(bool isLast) {
    const PerformanceOrderEntry& span = GetSpan();
    // Only the last tempo is carried over; the earlier ones belong to positions of the previous
    // bar.
    tempi_ = {{0, tempi_.back().tempo}};
    SelectStave(-1);
    // As in RenderBar, what a jump restores comes before the bar is played, so that the bar's own
    // marks have the last word.
    TakeTempoOfBar(span);
    TakeMeterOfBar(span.bar);
    PlayRange(*music_.GetSystemStave().GetBarAt(span.bar), meter_, *this, span,
              BarPlayback::Followed);
    TakeExpressionOfBar(span);
    TakeLinesOfBar(span);
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        // A stave that leaves nothing behind in this bar is passed over but for its library
        // messages, which keeps a start far into the score quick. The bar right before the start
        // is followed in full.
        if (!isLast && !traces_->HasTraces(i, span.bar)) {
            FollowLibraryMessages(*staves_[i], *this, span);
            continue;
        }
        SelectStave(i);
        PlayStaveBar(*staves_[i], *this, span, -1,
                     isLast ? BarPlayback::Followed : BarPlayback::FollowedWithoutNotes);
    }
}

// True for a jump to the same or an earlier bar, provided that the bar is entered at its
// beginning. After bar 8, bar 5 with firstNew 0 goes back; with firstNew 512 it does not.
bool MIDIRenderer::GoesBack(int entry) const {
    return entry > 0 && order_[entry].bar <= order_[entry - 1].bar && order_[entry].firstNew <= 0;
}

// Whoever goes back to repeat a passage plays it as fast as before, whatever has slowed down since,
// and swings if it did then.
void MIDIRenderer::TakeTempoOfBar(const PerformanceOrderEntry& span) {
    const double tempo = tempi_.back().tempo;
    // Stores only at the first visit and otherwise finds what was stored then. If bar 5 began at
    // 120 and the music has slowed to 90 by bar 8, the repeat starts at 120 again. A later visit
    // that does not go back keeps the current tempo.
    const auto [known, isFirstTime] = barTempi_.try_emplace(
        span.bar, BarTempo{tempo, meter_.GetMarkedTempo(), meter_.GetSwing(kBarEnd)});
    if (isFirstTime || !GoesBack(entry_)) return;
    meter_.SetMarkedTempo(known->second.marked);
    meter_.SetSwing(known->second.swing, kBarEnd);
    if (known->second.tempo == tempo) return;
    SelectStave(-1);
    SetTempo(known->second.tempo, startPosition_);
}

// A repeat begins as softly as the first time, and with the bow if it did then. Sample libraries
// see to their sounds themselves.
void MIDIRenderer::TakeExpressionOfBar(const PerformanceOrderEntry& span) {
    if (span.firstNew > 0 || purpose_ == Purpose::Tempo) return;
    // Comes before the expression is stored below, so that a repeat of a song's first bar gets the
    // reset values too.
    if (!GoesBack(entry_) && BeginsSong(music_, span.bar))
        for (int i = 0; i < music_.GetNumStaves(); ++i) {
            SelectStave(i);
            BeginSong(*staves_[i], span);
        }
    const auto known = expressions_.find(span.bar);
    if (known == expressions_.end()) return;
    // Still empty means the first visit. The list is filled in the order of the staves, by which
    // it is read again below.
    if (known->second.empty()) {
        for (const auto& state : staves_)
            known->second.push_back(state->GetExpression());
        return;
    }
    if (!GoesBack(entry_)) return;
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        SelectStave(i);
        TakeExpression(*staves_[i], known->second[i], span);
    }
}

// As loud as alone, and with the stave's own sound.
void MIDIRenderer::BeginSong(StavePlayState& state, const PerformanceOrderEntry& span) {
    // A newly made state supplies the expression that the stave has by itself; only the stave type
    // is kept from the current one.
    StavePlayState::Expression own = StavePlayState(state.GetStave()).GetExpression();
    own.staveType = state.GetStaveType();
    TakeExpression(state, own, span);
}

// Of the stave that is selected.
void MIDIRenderer::TakeExpression(StavePlayState& state,
                                  const StavePlayState::Expression& expression,
                                  const PerformanceOrderEntry& span) {
    const Bar* const bar = state.GetStave().GetBarAt(span.bar);
    if (!bar) return;
    const bool hasLibrary = libraries_ && libraries_->Find(state.GetStave(), span.played);
    state.SetBar(bar);
    state.SetPosition(span.start);
    state.ExpireEffects(*this, true); // lines that a jump leaves have the last word before it
    // Read after the effects have expired, since it is what the device now plays. SetExpression
    // replaces the sound; with a library the former one is put back, so no program change follows.
    // Otherwise one is sent only if the sound differs.
    const MIDIPatch sound = state.GetSound();
    state.SetExpression(expression);
    if (hasLibrary) state.SelectSound(sound);
    if (!(state.GetSound() == sound)) AddProgramChange(state.GetSound(), startPosition_);
}

// Matters after jumps alone: lines that are in force where the music lands began in bars that were
// not played just before.
void MIDIRenderer::TakeLinesOfBar(const PerformanceOrderEntry& span) {
    if (entry_ == 0 || purpose_ == Purpose::Tempo) return;
    const PerformanceOrderEntry& before = order_[entry_ - 1];
    // Bar 5 after bar 4 is no jump only if bar 4 was played to its end; if it was left early, the
    // lines are taken anew.
    const bool isNextBar = before.bar + 1 == span.bar && before.end == kBarEnd;
    if (isNextBar || order_[entry_].GoesOnFrom(before)) return;
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        SelectStave(i);
        TakeLinesInForce(*staves_[i], *this, span);
    }
}

// A jump can lead to another one.
void MIDIRenderer::TakeMeterOfBar(int bar) {
    const Meter& meter = music_.GetTimeSignatureInForce(bar).GetMeter();
    // Compared with the metre that was last in force, so bars without a change add no event.
    if (IsSameTime(meter, meter_.GetMeter())) return;
    SelectStave(-1);
    AddTimeSignature(meter, startPosition_);
    meter_.SetMeter(meter);
}

void MIDIRenderer::SendInitialSounds() {
    constexpr int percent = 100;
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        // What stands before the start in its bar counts too.
        StavePlayState state(*staves_[i]);
        PerformanceOrderEntry before = GetSpan();
        before.end = static_cast<int16_t>(startPosition_);
        if (startPosition_ > 0) Follow(state, before);
        SelectStave(i);
        AddProgramChange(state.GetSound(), startPosition_);
        AddVolume(channel_->GetVolume(), startPosition_);
        if (options_.GetSendPanData()) AddPan(channel_->GetPan(), startPosition_);
        // The distance scaled by a percentage: 50 with an average reverb of 40 gives 20.
        if (options_.GetSendReverbData())
            AddReverb(channel_->GetDistance() * options_.GetAverageReverb() / percent,
                      startPosition_);
        // Added after the stave's own volume and pan, so that a value which the music has set for
        // the same controller follows them.
        for (const auto& [controller, value] : state.GetControllers())
            AddControlChange(controller, value, startPosition_);
        if (state.GetKeySwitch() >= 0) AddKeySwitch(state.GetKeySwitch(), startPosition_);
        state.ResumeEffects(*this);
    }
}

// The earliest tick that an active effect of any stave still waits for, or the time up to which
// all is rendered if none waits. With time 4096 and an effect waiting since 3900, the answer is
// 3900.
int32_t MIDIRenderer::GetWaitingTick() const {
    int32_t tick = GetTime();
    for (const auto& state : staves_)
        for (const auto& effect : state->GetActiveEffects())
            tick = std::min(tick, effect->GetWaitingTick());
    return tick;
}

// Neither the time nor the entry moves here: the caller passes the answer to AdvanceTime and then
// calls AdvanceEntry. PrepareStart must have run, since the tempo goes on from the last one in
// tempi_.
int MIDIRenderer::RenderBar(int16_t startPosition) {
    PerformanceOrderEntry span = GetSpan();
    const int barLength = music_.GetBarLength(span.bar);
    // The later of both starts counts. Only startPosition_ is clamped to the bar; the span keeps
    // its start as it is for the range that is played.
    span.start = std::max(span.start, startPosition);
    startPosition_ = std::clamp<int>(span.start, 0, barLength);
    tempi_ = {{startPosition_, tempi_.back().tempo}};

    // Has to be set before anything is added, because SortNewEvents takes all from this index on
    // as new.
    firstNew_ = pending_.size();
    TakeTempoOfBar(span);
    TakeMeterOfBar(span.bar);
    TakeExpressionOfBar(span);
    TakeLinesOfBar(span);
    AddBarMarkers(span);
    // Before the staves, so that the tempi and the metre of the bar are known when their notes are
    // placed.
    RenderSystemStave(span);
    if (hasClick_) AddBarClicks(span);
    if (timeMap_ && span.bar > 0) timeMap_->PrepareBar(span.bar, meter_.GetMeter());
    RenderStaves(span);
    SelectStave(-1);
    // After all staves, each of which may have added holds while it was played.
    PlayTempoHolds();
    // A full 4/4 bar entered at 256 answers 1024 - 256 = 768; a pause of 512 after it makes that
    // 1280. A span that ends before the start answers 0, not a negative time.
    int end = std::max(std::min<int>(span.end, barLength), startPosition_);
    if (PausesAfter(span)) end += span.GetPause(music_);
    // The frame markers read the tempo events in the order of time, so sorting comes first.
    SortNewEvents();
    if (framePeriod_ > 0) AddFrameMarkers(end);
    if (hasQuarterTones_) BendQuarterTones();
    return end - startPosition_;
}

// The grace notes of the next bar come before it.
void MIDIRenderer::BendQuarterTones() {
    const bool isLast = entry_ + 1 >= static_cast<int>(order_.size());
    // The time is still that of the start of this bar, so its events are left until the next call,
    // when the next bar's grace notes are there. The last entry leaves nothing over.
    quarterTones_.Bend(pending_, isLast ? INT_MAX : GetTime());
}

// Not when the music is played backwards.
bool MIDIRenderer::PausesAfter(const PerformanceOrderEntry& span) const {
    const size_t next = static_cast<size_t>(entry_) + 1;
    // The next entry has to be the direct successor in playing order as well; a jump away from the
    // end of a piece makes no pause.
    return span.endsPiece && next < order_.size() && order_[next].played == span.played + 1;
}

// Its last notes lead to none of the next song.
bool MIDIRenderer::EndsSong(const PerformanceOrderEntry& span) const {
    const size_t next = static_cast<size_t>(entry_) + 1;
    // The end of the order counts as the end of a song. A jump back to the first bar of a song
    // does not, as the bar has to be a later one.
    return next >= order_.size() ||
           (order_[next].bar > span.bar && BeginsSong(music_, order_[next].bar));
}

// Only few events of earlier bars come later than the first new one.
void MIDIRenderer::SortNewEvents() {
    const auto firstNew = pending_.begin() + static_cast<ptrdiff_t>(firstNew_);
    // Without new events there would be no earliest one to look at below.
    if (firstNew == pending_.end()) return;
    const auto isEarlier = [](const MIDIEvent& a, const MIDIEvent& b) { return a.time < b.time; };
    const auto earliest = std::min_element(firstNew, pending_.end(), isEarlier);
    // Relies on the events before firstNew_ being in order already. With old events at 0, 500,
    // 1000 and 1030 and the earliest new one at 1020, sorting begins at 1030 and leaves the first
    // three alone.
    SortEvents(
        {std::lower_bound(pending_.begin(), firstNew, *earliest, isEarlier), pending_.end()});
}

void MIDIRenderer::AddBarMarkers(const PerformanceOrderEntry& span) {
    if (purpose_ != Purpose::Playing) return;
    SelectStave(-1);
    const int barLength = music_.GetBarLength(span.bar);
    const int end = std::min<int>(span.end, barLength);
    AddMarker(MetaType::BarStart, startPosition_);
    // One tick before the end, at 1023 in a bar of 1024, and so still within the bar; never before
    // the start.
    AddMarker(MetaType::BarEnd, std::max(end - 1, startPosition_));
    if (span.start < 1) AddMarker(MetaType::Position, 0);
    AddMarker(MetaType::BarEndPosition, end);
}

// A bar that is shorter than its metre is an upbeat: its beats are those of the end of a full one.
void MIDIRenderer::AddBarClicks(const PerformanceOrderEntry& span) {
    const int barLength = music_.GetBarLength(span.bar);
    const Meter& meter = music_.GetTimeSignatureInForce(span.bar).GetMeter();
    // A bar shorter than the first group of beats gets no clicks. In 3/4 a bar of 512 ticks has an
    // upbeat value of 768 - 512 = 256, so it clicks as beats two and three.
    if (barLength < meter.GetGroupLength(0)) return;
    RenderClicks({.start = startPosition_,
                  .end = std::min<int>(span.end, barLength),
                  .bar = barLength,
                  .upbeat = std::max(meter.GetBarLength() - barLength, 0)},
                 meter, music_.GetSystemStave().GetClick(), *this);
}

void MIDIRenderer::SetTimeCode(int64_t framePeriod, int64_t startTime) {
    // 25 frames a second are a period of 4000. The clock set here is carried on from bar to bar by
    // AddFrameMarkers.
    framePeriod_ = framePeriod;
    clock_ = startTime;
}

// The tempi of the bar are all known now.
void MIDIRenderer::AddFrameMarkers(int barEnd) {
    constexpr int64_t microsecondsPerUnit = 10;
    struct Stretch {
        int32_t start;
        int64_t tempo;
    };
    const int32_t first = GetBarStartTick() + startPosition_;
    const int32_t last = GetBarStartTick() + barEnd;
    // Goes on with the tempo of the bar before until the first change; at least 1, because it is a
    // divisor below. A change right at the start leaves this stretch without length and thus
    // without frames.
    std::vector<Stretch> stretches{{first, std::max<int64_t>(frameTempo_, 1)}};
    for (const MIDIEvent& event : pending_)
        if (event.metaType == MetaType::Tempo && event.time >= first && event.time < last)
            stretches.push_back({event.time, event.GetValue()});
    for (size_t i = 0; i < stretches.size(); ++i) {
        const auto [start, tempo] = stretches[i];
        const int32_t end = i + 1 < stretches.size() ? stretches[i + 1].start : last;
        const int64_t perTick = microsecondsPerUnit * kQuarterNote;
        // At 500000 microseconds a quarter note, 1024 ticks are 1024 * 500000 / 2560 = 200000
        // units, which is two seconds.
        const int64_t next = clock_ + (end - start) * tempo / perTick;
        // Rounds up to a multiple of the period: with 4000, a clock of 5000 gives 8000 and one of
        // 8000 stays. A frame that falls exactly on the end of a stretch is left to the next one,
        // so none comes twice.
        const int64_t firstFrame = (clock_ + framePeriod_ - 1) / framePeriod_ * framePeriod_;
        for (int64_t frame = firstFrame; frame < next; frame += framePeriod_) {
            const auto ticks = static_cast<int32_t>((frame - clock_) * perTick / tempo);
            MIDIEvent event = MakeEvent(start + ticks - GetBarStartTick(), 0);
            event.SetTimeCode(frame);
            AddEvent(std::move(event));
        }
        clock_ = next;
        frameTempo_ = tempo;
    }
    // Sorts again, as the markers were appended behind events that come later than they do.
    SortNewEvents();
}

void MIDIRenderer::Follow(StavePlayState& state, const PerformanceOrderEntry& span) {
    // The state that is passed in need not be one of staves_, so the renderer's mode, stave and
    // channel are lent to it and restored. Chase mode keeps it from emitting anything, even in the
    // midst of a rendering.
    const Mode mode = std::exchange(mode_, Mode::Chase);
    const int stave = std::exchange(staveIndex_, music_.GetStaveNumber(state.GetStave()));
    const StaveChannel* const channel = std::exchange(channel_, &state.GetStave().GetChannel());
    if (BeginsSong(music_, span.bar)) BeginSong(state, span);
    PlayStaveBar(state, *this, span, -1, BarPlayback::Followed);
    mode_ = mode;
    staveIndex_ = stave;
    channel_ = channel;
}

void MIDIRenderer::RenderSystemStave(const PerformanceOrderEntry& span) {
    SelectStave(-1);
    if (const Bar* const bar = music_.GetSystemStave().GetBarAt(span.bar))
        PlayRange(*bar, meter_, *this, span, BarPlayback::Sounding);
}

void MIDIRenderer::RenderStaves(const PerformanceOrderEntry& span) {
    const bool isLast = EndsSong(span);
    // -1 tells the staves that no bar follows for their notes to lead into. The test of isLast
    // comes first because the last entry has no successor to read.
    const int nextBar = isLast || PausesAfter(span) ? -1 : order_[entry_ + 1].bar;
    const int32_t end = GetBarStartTick() + std::min<int>(span.end, music_.GetBarLength(span.bar));
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        if (purpose_ == Purpose::Tempo && !traces_->HasTraces(i, span.bar)) {
            // Grace notes collected for this bar must not be carried into a later one that is
            // rendered.
            staves_[i]->ClearGraceNotes();
            continue;
        }
        SelectStave(i);
        PlayStaveBar(*staves_[i], *this, span, nextBar, BarPlayback::Sounding);
        if (isLast) staves_[i]->FinishEffects(*this);
        // After a song's last bar every held note ends, since INT_MAX lies beyond all of them.
        // Otherwise the limit is a little before the end of the bar, so that notes reaching it can
        // be tied over.
        staves_[i]->EndHeldNotes(*this, isLast ? INT_MAX : end - kTieTolerance);
    }
}
