/*
 * Walks through the items of a bar by position and lets each make effects, which the play state
 * then performs on the renderer. On a stave, the messages for its sound library are merged into
 * this walk, so that they reach the state before the notes that need them. PlayStaveBar puts the
 * library changes and grace notes into the state first, because PlayRange reads the changes from
 * there. After a jump, TakeLinesInForce replaces the effects that depend on the place in the
 * score.
 */
#include "playback/render/bar_playback.h"

#include "playback/items/item_playback.h"
#include "playback/items/neighbour_signs.h"
#include "playback/libraries/prepared_libraries.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/bars/repeated_bar.h"
#include "score/items/item.h"
#include "score/lines/line.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace {

// The loops stop at the first item whose position is not below this. A span that goes to the end
// of its bar gets a limit past it, so that items standing at the very end still count.
int EndOf(const PerformanceOrderEntry& span) {
    return span.end == kBarEnd ? kPastBarEnd : span.end;
}

// Changes the state alone and sends nothing, so it also serves bars that are merely followed.
void FollowLibraryMessage(const LibraryMessage& message, StavePlayState& state) {
    switch (message.kind) {
    case LibraryMessage::Kind::KeySwitch:
        state.SetKeySwitch(message.number);
        break;
    case LibraryMessage::Kind::Controller:
        state.NoteController(message.number, message.value);
        break;
    case LibraryMessage::Kind::Program:
        state.SelectSound({.program = message.number});
        break;
    case LibraryMessage::Kind::OwnProgram:
        state.SelectSound(MIDIPatch::None());
        break;
    }
}

// A program is taken from the state and not from the message, so FollowLibraryMessage has to come
// first.
void SendLibraryMessage(const LibraryMessage& message, const StavePlayState& state,
                        MIDIRenderer& renderer) {
    const int position = message.position;
    switch (message.kind) {
    case LibraryMessage::Kind::KeySwitch:
        renderer.AddKeySwitch(message.number, position);
        break;
    case LibraryMessage::Kind::Controller:
        renderer.AddControlChange(message.number, message.value, position);
        break;
    case LibraryMessage::Kind::Program:
    case LibraryMessage::Kind::OwnProgram:
        renderer.AddProgramChange(state.GetSound(), position);
        break;
    }
}

// Goes through what a bar tells the library of its stave, step by step with its items.
class LibraryMessages {
public:
    LibraryMessages(StavePlayState& state, MIDIRenderer& renderer, BarPlayback playback)
        : state_(state), renderer_(renderer), sounds_(playback == BarPlayback::Sounding) {
        // Without changes both pointers stay null, and PlayBefore finds nothing to do. Otherwise
        // they point into the list that the state refers to, which has to stay in place during the
        // walk.
        if (!state.GetLibraryChanges()) return;
        next_ = state.GetLibraryChanges()->messages.data();
        end_ = next_ + state.GetLibraryChanges()->messages.size();
    }
    // At one place, notes come last: they sound with what is sent there.
    void PlayBefore(const Item& item) { PlayBefore(item.Position() + (item.IsRhythmic() ? 1 : 0)); }
    // With a message at 48, a note at 48 gives the limit 49 and the message goes out first;
    // another item at 48 gives 48 and the message waits. The list has to be sorted by position.
    // `next_` moves forward only, so no message is handled twice.
    void PlayBefore(int position) {
        for (; next_ != end_ && next_->position < position; ++next_) {
            FollowLibraryMessage(*next_, state_);
            // What lies before the place where the renderer starts isn't sent, but the renderer
            // still has to learn which sound is in force.
            if (sounds_ && next_->position >= renderer_.GetStartPosition())
                SendLibraryMessage(*next_, state_, renderer_);
            else
                renderer_.FollowSound(state_.GetSound());
        }
    }

private:
    StavePlayState& state_;
    MIDIRenderer& renderer_;
    const bool sounds_;
    const LibraryMessage* next_ = nullptr;
    const LibraryMessage* end_ = nullptr;
};

// The items of the bar, with those of other places that count there. At one position, dynamics
// come first, and the notes that a bar repeat stands for last.
std::vector<const Item*> FindPlayedItems(const Bar& bar, const Stave& stave, int barNumber,
                                         const MIDIRenderer& renderer) {
    std::vector<const Item*> items = FindNeighbourSigns(stave, barNumber, renderer);
    std::vector<const Item*> own = FindSoundingItems(bar);
    if (items.empty()) return own;
    std::ranges::copy(own, std::back_inserter(items));
    // A stable sort keeps the signs from other places, which were put in first, ahead of the bar's
    // own items at the same position, and leaves the order within both groups as it was.
    std::ranges::stable_sort(items, {}, &Item::Position);
    return items;
}

// These kinds depend on which lines stand over a place in the score. TakeLinesInForce ends them
// and makes them anew after a jump; other kinds are left alone.
bool HoldsInItsPlace(const PlayEffect& effect) {
    switch (effect.SortKey()) {
    case EffectOrder::SustainPedal:
    case EffectOrder::Transpose:
    case EffectOrder::NoteLength:
    case EffectOrder::Trill:
        return true;
    default:
        return false;
    }
}

template <typename State>
void PlayItem(const Item& item, State& state, MIDIRenderer& renderer,
              const PerformanceOrderEntry& span, BarPlayback playback) {
    const bool sounds =
        playback == BarPlayback::Sounding && IsInPlayRange(item, state, renderer, span);
    // Effects that are over end before the new item acts, even if the item itself is left out on
    // this pass.
    state.ExpireEffects(renderer, sounds);
    if (!item.PlaysOnPass(span.pass)) return;
    PlaySet effects;
    MakePlaybackEvents(item, state, renderer, effects);
    // For an item before the place of entry, effects that set something may still be performed,
    // but those that add to what is there are dropped.
    if (item.Position() < span.entered)
        effects.RemoveIf([](const auto& effect) { return effect->AddsUp(); });
    if (!effects.IsEmpty()) state.ProcessEffects(std::move(effects), renderer, sounds);
}

} // namespace

void PlayRange(const Bar& bar, MeterPlayState& state, MIDIRenderer& renderer,
               const PerformanceOrderEntry& span, BarPlayback playback) {
    state.SetBar(&bar);
    // The start of a span can lie before 0. The bar itself is begun at 0 at the earliest, while
    // the position below keeps the true start.
    state.BeginBar(std::max<int>(span.start, 0));
    state.SetPosition(span.start);
    state.ExpireEffects(renderer, true);
    for (const Item* item : bar.Items()) {
        // Leaving the loop here relies on the items being sorted by position.
        if (item->Position() >= EndOf(span)) break;
        if (item->Position() < span.firstNew) continue;
        state.SetPosition(item->Position());
        // A gradual change of tempo is brought up to the item before the item acts, as the item
        // may set a tempo itself.
        state.ApplyTempoSlopes(renderer, state.GetTime().position);
        PlayItem(*item, state, renderer, span, playback);
    }
    state.SetPosition(span.end);
    // Carries a gradual change on from the last item to the end of the span.
    state.ApplyTempoSlopes(renderer, state.GetTime().position);
}

void PlayRange(const Bar& bar, StavePlayState& state, MIDIRenderer& renderer,
               const PerformanceOrderEntry& span, BarPlayback playback) {
    state.SetBar(&bar);
    state.SetPosition(span.start);
    // Ends what is over by the start of the span, before a new item can add effects.
    state.ExpireEffects(renderer, true);
    const PlayedBarChanges* const changes = state.GetLibraryChanges();
    LibraryMessages messages(state, renderer, playback);
    const auto play = [&](const Item& item) {
        if (item.Position() < span.firstNew) return;
        // Comes before the two tests below: messages due here have to be followed even if the item
        // is silent or left out, since later items depend on them.
        messages.PlayBefore(item);
        if (changes && changes->IsSilent(item)) return;
        if (playback == BarPlayback::FollowedWithoutNotes && item.IsRhythmic()) return;
        state.SetPosition(item.Position());
        PlayItem(item, state, renderer, span, playback);
    };

    for (const Item* item : FindPlayedItems(bar, state.GetStave(), span.bar, renderer)) {
        if (item->Position() >= EndOf(span)) break;
        play(*item);
    }
    // Messages that stand after the last item, or in a bar without items, are still due.
    messages.PlayBefore(EndOf(span));
    state.SetPosition(span.end);
    // Effects that end with the span are ended now and don't wait for the next item, which may be
    // in another bar.
    state.ExpireEffects(renderer, true);
}

void PlayStaveBar(StavePlayState& state, MIDIRenderer& renderer, const PerformanceOrderEntry& span,
                  int nextBar, BarPlayback playback) {
    const Stave& stave = state.GetStave();
    const Bar* const bar = stave.GetBarAt(span.bar);
    if (!bar) return;

    PreparedLibraries* const libraries = renderer.GetLibraries();
    // The bar is found by `span.bar`, its changes by `span.played`. Setting null matters too: it
    // takes away the changes of the bar played before.
    state.SetLibraryChanges(libraries ? libraries->Find(stave, span.played) : nullptr);
    // Done for followed bars as well, so that no grace notes of an earlier bar stay behind.
    state.ClearGraceNotes();
    if (playback == BarPlayback::Sounding) {
        // A bar that repeats another takes its grace notes from the one it stands for.
        const Bar* const repeated = FindRepeatedBar(*bar);
        state.GatherGraceNotes(repeated ? *repeated : *bar, stave.GetBarAt(span.bar - 1), kBarStart,
                               kBarEnd, 0);
        // If the span stops before the end of the bar, the next bar doesn't follow on it and takes
        // no time from it. Otherwise its first grace notes are gathered with the length of this
        // bar as offset, which makes them count from the start of this one.
        const Bar* const next = span.end == kBarEnd ? stave.GetBarAt(nextBar) : nullptr;
        if (next) state.GatherGraceNotes(*next, bar, kBarStart, 1, bar->GetLength());
    }
    PlayRange(*bar, state, renderer, span, playback);
}

void TakeLinesInForce(StavePlayState& state, MIDIRenderer& renderer,
                      const PerformanceOrderEntry& span) {
    const Stave& stave = state.GetStave();
    const Bar* const bar = stave.GetBarAt(span.bar);
    if (!bar) return;
    state.SetBar(bar);
    state.SetPosition(span.start);
    // What was carried along from before the jump ends first; otherwise it would stay in force
    // beside the lines gathered below.
    state.FinishEffects(renderer, HoldsInItsPlace);

    PlaySet lines;
    for (const int index : stave.GetStateBars(1, span.bar)) {
        const Bar& before = *stave.GetBarAt(index);
        for (const Item* const item : before.Items()) {
            const auto* line = As<Line>(item);
            if (!line || !item->PlaysOnPass(span.pass)) continue;
            // Compared in time from the start of the score, since a line may end bars after the
            // one that holds it. One that ends exactly here is over.
            if (line->GetEnd() <= state.GetTime().Total()) continue;
            PlaySet effects;
            MakePlaybackEvents(*item, state, renderer, effects);
            for (auto& effect : effects) {
                if (!HoldsInItsPlace(*effect)) continue;
                // The state stands at the place of the jump, but the effect belongs to the start
                // of its line. A line that starts at 1008 in a bar that starts at 960 gets 960 and
                // 48.
                effect->SetTime(
                    {before.GetStartPosition(), line->GetStart() - before.GetStartPosition()});
                lines.Insert(std::move(effect));
            }
        }
    }
    state.ProcessEffects(std::move(lines), renderer, true);
}

void FollowLibraryMessages(StavePlayState& state, const MIDIRenderer& renderer,
                           const PerformanceOrderEntry& span) {
    PreparedLibraries* const libraries = renderer.GetLibraries();
    const PlayedBarChanges* const changes =
        libraries ? libraries->Find(state.GetStave(), span.played) : nullptr;
    if (!changes) return;
    // The bar is passed as a whole, so positions don't matter here. The order does: a later
    // message replaces an earlier one of its kind.
    for (const LibraryMessage& message : changes->messages)
        FollowLibraryMessage(message, state);
}
