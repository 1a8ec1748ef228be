/*
 * Evens out the chords of a passage on two staves. It collects the places where each hand plays
 * one chord of the same length, takes the fullest of them as the measure for both hands, and moves
 * notes from a hand that has too many to one that has too few. The grips point to the copied
 * chords, so the changes are made in the copied music itself.
 */
#include "arranging/hands.h"

#include "score/clipboard/paste_selection.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace {

constexpr int kHands = 2;

struct Grip { // what both hands play at once
    NoteRest* chords[kHands] = {};
    bool isPlain = true; // one chord each, of the same length

    int Count(int hand) const { return chords[hand]->Notes().Count(); }
    int CountAll() const { return Count(0) + Count(1); }
};

std::vector<Grip> FindGrips(const CopiedMusic& copied, int upper) {
    std::map<std::pair<int, int>, Grip> places;
    for (const PasteSelection& entry : copied.entries) {
        auto* chord = As<NoteRest>(entry.item);
        if (entry.IsOfSystem() || !chord) continue;
        if (!chord->HasNotes() || chord->IsGraceNote()) continue;
        Grip& grip = places[{entry.bar, chord->Position()}];
        NoteRest*& there = grip.chords[entry.stave - upper];
        // A second chord of the same stave at this place, as another voice brings it, rules the
        // place out for good.
        grip.isPlain = grip.isPlain && !there;
        there = chord;
    }
    std::vector<Grip> grips;
    for (const auto& [place, grip] : places)
        if (grip.isPlain && grip.chords[0] && grip.chords[1] &&
            grip.chords[0]->GetDuration() == grip.chords[1]->GetDuration())
            grips.push_back(grip);
    return grips;
}

// What the left hand has most often where the chords are fullest.
int FindUsualCount(const std::vector<Grip>& grips, int fullest) {
    std::map<int, int> times;
    for (const Grip& grip : grips)
        if (grip.CountAll() == fullest) ++times[grip.Count(1)];
    // There is at least one entry, as the fullest count comes from these same grips. When two
    // counts are equally frequent, the smaller wins: the map is in ascending order and the first
    // maximum is taken.
    return std::ranges::max_element(times, {}, [](const auto& entry) { return entry.second; })
        ->first;
}

void MoveNote(NoteRest& from, int note, NoteRest& to) {
    // Inserted before it is removed, because it is read from the chord that loses it.
    to.BuildNotes().Insert(from.Notes()[note]);
    from.BuildNotes().RemoveAt(note);
}

} // namespace

void EvenOutHands(CopiedMusic& copied) {
    const int upper = copied.GetLowestStave();
    const auto isBeyond = [&](const PasteSelection& entry) {
        return entry.stave >= upper + kHands;
    };
    // A third stave would fall outside the two places that a grip has for chords.
    if (std::ranges::any_of(copied.entries, isBeyond)) return;
    const std::vector<Grip> grips = FindGrips(copied, upper);
    if (grips.empty()) return;
    int fullest = 0;
    for (const Grip& grip : grips)
        fullest = std::max(fullest, grip.CountAll());
    const int left = FindUsualCount(grips, fullest);
    const int right = fullest - left;
    for (const Grip& grip : grips) {
        // With 5 notes at the fullest places and 2 of them on the left, the right hand keeps 3. A
        // place with 4 and 1 becomes 3 and 2, while one with 3 and 1 stays, since neither hand has
        // too many. The note next to the other hand moves, so the hands don't cross.
        while (grip.Count(0) > right && grip.Count(1) < left)
            MoveNote(*grip.chords[0], 0, *grip.chords[1]);
        while (grip.Count(1) > left && grip.Count(0) < right)
            MoveNote(*grip.chords[1], grip.Count(1) - 1, *grip.chords[0]);
    }
}
