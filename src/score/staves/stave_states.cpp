/*
 * Answers what is in force at a bar and position by copying the nearest earlier kept state and
 * walking on from there. At and Before both go through Find, which picks the list for the part,
 * and EnterBar, which walks to the start of the bar; they then apply that bar's own items. Lists
 * grow only at their end, and each begins with an entry for bar 0 that the searches rely on.
 * Callers get a copy, so walking it on leaves the kept states alone.
 */
#include "score/staves/stave_states.h"

#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"

#include <algorithm>

StaveStates::RulesInForce::RulesInForce(const MusicOptions& rules, const PartSelection& part)
    : isTransposing(rules.GetTransposingScore(part)),
      avoidsRemoteKeys(rules.GetRespellRemoteKeysInTransposingScore(part)),
      followsWrappedKeys(rules.GetAdjustTranspositionIfKeySigWraps()),
      omitsClefs(rules.GetOmitClefsInPart(part)), omittedClefs(rules.GetPartClefOmitRule(part)),
      omitsStavesWithoutLines(rules.GetOmitNoLinesStaveTypeChangesInPart(part)) {}

StaveStates::PartStates& StaveStates::Find(const PartSelection& part) {
    const MusicOptions& rules = stave_.GetMusic().GetEngravingRules();
    const RulesInForce inForce(rules, part);
    for (PartStates& states : parts_) {
        if (states.part != part.part) continue;
        // The first entry stays: it was made before any item was applied, so these settings have
        // not shaped it.
        if (!(states.rules == inForce))
            states.kept.erase(states.kept.begin() + 1, states.kept.end());
        states.rules = inForce;
        return states;
    }
    // Only the part number goes into the state, since that is what the lists are told apart by.
    PartSelection view(part.part);
    StaveState first(view, &stave_);
    first.SetEngravingRules(&rules);
    first.SetStaveType(stave_.GetInitialStaveType());
    return parts_.emplace_back(PartStates{part.part, inForce, {{0, first}}});
}

StaveState StaveStates::EnterBar(PartStates& states, int barIndex, StavesInForce staves) {
    // The bar before the target is always walked: what it leaves open reaches into the target.
    const int before = std::max(barIndex - 1, 0);
    const auto next = std::upper_bound(states.kept.begin(), states.kept.end(), before,
                                       [](int bar, const Entry& entry) { return bar < entry.bar; });
    // Settled before the loop, because push_back can invalidate the iterator. New states may only
    // be added when none lies further on, or the list would lose its order.
    const bool atEnd = next == states.kept.end();
    const int start = std::prev(next)->bar;
    StaveState state = std::prev(next)->state;
    // The kept state carries the setting of the call that made it, so the copy needs its own.
    state.SetStavesInForce(staves);

    const auto walk = [&](int index) {
        const Bar& bar = *stave_.GetBarAt(index);
        state.SetBar(&bar);
        for (const Item* item : bar.Items())
            item->ApplyToState(state, index);
        state.LeaveBar();
    };
    for (const int index : stave_.GetStateBars(start, before)) {
        walk(index);
        // The state after bar 7 is kept as entry 8, the state before that bar's items.
        if (atEnd) states.kept.push_back({index + 1, state});
    }
    if (barIndex > 0) walk(before);
    state.SetBar(stave_.GetBarAt(barIndex));
    return state;
}

StaveState StaveStates::At(const PartSelection& part, int barIndex, int16_t position,
                           StavesInForce staves) {
    if (barIndex >= stave_.GetNumBarEntries()) {
        barIndex = stave_.GetNumBarEntries() - 1;
        position = kPastBarEnd;
    }
    StaveState state = EnterBar(Find(part), barIndex, staves);
    for (const Item* item : stave_.GetBarAt(barIndex)->Items()) {
        if (item->Position() > position) break;
        // At the position itself a clef or key counts, but a note does not alter what another note
        // there finds.
        const bool countsHere = item->Position() < position || item->AffectsStaveStates();
        if (countsHere) item->ApplyToState(state, barIndex);
    }
    state.ReachPosition(position);
    return state;
}

StaveState StaveStates::Before(const PartSelection& part, int barIndex, const Item& item,
                               StavesInForce staves) {
    StaveState state = EnterBar(Find(part), barIndex, staves);
    for (const Item* earlier : stave_.GetBarAt(barIndex)->Items()) {
        if (earlier == &item) break;
        earlier->ApplyToState(state, barIndex);
    }
    state.ReachPosition(item.Position());
    // ReachPosition took only visitors from earlier positions; this adds visiting grace notes at
    // the chord's own position.
    if (const auto* const chord = As<NoteRest>(item)) state.ReachChord(*chord);
    return state;
}

// An entry for fromBar itself describes what comes before its items and stays right: after a
// change in bar 5, entry 5 is kept and entry 6 goes.
void StaveStates::Invalidate(int fromBar) {
    for (PartStates& states : parts_)
        std::erase_if(states.kept, [&](const Entry& entry) { return entry.bar > fromBar; });
}
