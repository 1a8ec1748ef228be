/*
 * Finds the selected item at one edge of the selection: the earliest, the latest, or one on the
 * first or last stave. For a passage, PassageEdge walks the bars from the wanted end so that it
 * can stop early. For single items, FindSelectionEdge goes through the list once and compares
 * ranks. Either way the result is empty when no item on an ordinary stave qualifies.
 */
#include "view/commands/selection_edges.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"

#include <tuple>

namespace {

class PassageEdge {
public:
    // Fields are initialized in the order of their declaration, and staves_ is computed from
    // range_, so range_ must stay declared before it. The object keeps references and is meant to
    // be used at once.
    PassageEdge(const Music& music, const PartSelection& part, SelectionEdge edge)
        : music_(music), range_(music.GetSelectionList().GetRange()),
          staves_(range_.FilteredStaves(music, part)), edge_(edge),
          isBackwards_(edge == SelectionEdge::Latest || edge == SelectionEdge::LastStave) {}

    SelectedItem Find() const {
        const bool byStave =
            edge_ == SelectionEdge::FirstStave || edge_ == SelectionEdge::LastStave;
        if (!byStave) {
            // The first bar with a hit ends the search, as the bars after it lie further from the
            // edge.
            for (int bar = FirstBar(); IsInRange(bar); bar = NextBar(bar))
                if (const SelectedItem found = FindInColumn(bar)) return found;
            return {};
        }
        SelectedItem last;
        // If staves 2 and 5, met in that order, both have items, FirstStave returns the one on 2
        // at once. LastStave goes on, overwrites it and returns the one on 5. The break leaves
        // only the bars of one stave.
        for (int stave : staves_) {
            if (stave < 0) continue;
            for (int bar = FirstBar(); IsInRange(bar); bar = NextBar(bar)) {
                const SelectedItem found = FindInBar(stave, bar);
                if (!found) continue;
                if (!isBackwards_) return found;
                last = found;
                break;
            }
        }
        return last;
    }

private:
    // Both end bars belong to the passage: bars 3 to 5 are walked as 5, 4, 3 when searching
    // backwards, and as 3, 4, 5 otherwise.
    int FirstBar() const { return isBackwards_ ? range_.GetEndBar() : range_.GetStartBar(); }
    int NextBar(int bar) const { return isBackwards_ ? bar - 1 : bar + 1; }
    bool IsInRange(int bar) const {
        return bar >= range_.GetStartBar() && bar <= range_.GetEndBar() &&
               bar <= music_.GetNumBars();
    }

    SelectedItem FindInColumn(int bar) const {
        SelectedItem best;
        for (int stave : staves_) {
            if (stave < 0) continue;
            const SelectedItem found = FindInBar(stave, bar);
            // The comparisons are strict, so of two items at the same position the one on the
            // stave met first stays.
            const bool isBetter =
                found && (!best || (isBackwards_ ? found.item->Position() > best.item->Position()
                                                 : found.item->Position() < best.item->Position()));
            if (isBetter) best = found;
        }
        return best;
    }

    SelectedItem FindInBar(int staveNumber, int barIndex) const {
        Stave& stave = music_.GetStaveAt(staveNumber);
        Bar& bar = *stave.GetBarAt(barIndex);
        SelectedItem found;
        for (Item* item : bar.Items()) {
            // Forwards the first item inside the range is taken; backwards the loop runs on and
            // the last one remains. Both rely on the items of a bar being in order of position.
            if (!range_.ContainsPosition(barIndex, item->Position())) continue;
            found = {&stave, &bar, item, BitMask192::All()};
            if (!isBackwards_) break;
        }
        return found;
    }

    const Music& music_;
    const SelectionRange& range_;
    StaveSet staves_;
    SelectionEdge edge_;
    bool isBackwards_;
};

} // namespace

SelectedItem FindSelectionEdge(const Music& music, const PartSelection& part, SelectionEdge edge) {
    const MusicSelectionList& selection = music.GetSelectionList();
    if (selection.IsRange()) return PassageEdge(music, part, edge).Find();

    const auto rankOf = [&](const Selection& entry) {
        const int stave = entry.GetStaveNumber(music);
        const bool byStave = edge == SelectionEdge::FirstStave || edge == SelectionEdge::LastStave;
        // Tuples compare from left to right. An entry on stave 1 in bar 9 beats one on stave 3 in
        // bar 2 for FirstStave; for Earliest both staves count as 0, so bar 2 wins.
        return std::tuple(byStave ? stave : 0, entry.GetBarNumber(), entry.GetItem()->Position());
    };
    const bool wantsLast = edge == SelectionEdge::Latest || edge == SelectionEdge::LastStave;
    const Selection* best = nullptr;
    MusicSelectionListIterator walk(part, selection);
    while (const Selection* entry = walk.Next()) {
        // Must come before rankOf, which uses the bar item's position. Leaving out the system
        // stave is also what the cast to Stave at the end relies on.
        const bool counts = entry->IsBarItem() && entry->GetBar() && entry->GetStave() &&
                            !entry->GetStave()->IsSystemStave();
        if (!counts) continue;
        if (!best || (wantsLast ? rankOf(*entry) > rankOf(*best) : rankOf(*entry) < rankOf(*best)))
            best = entry;
    }
    if (!best) return {};
    return {static_cast<Stave*>(best->GetStave()), best->GetBar(), best->GetItem(),
            best->GetMask()};
}
