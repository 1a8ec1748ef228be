/*
 * Chooses strings for pitches by adding up costs and taking the cheapest. ChooseString and
 * ChooseCommonString scan the strings for a single one; FindGrip looks for one string per note,
 * with Extend recursing over the notes and CostOf judging complete grips. ChooseStrings and
 * ChooseBeside build on FindGrip. Where costs are equal, the string tried first wins, so the order
 * that Turn gives matters.
 */
#include "score/notes/fret_chooser.h"

#include "score/notes/note_list.h"
#include "score/notes/pitch_spelling.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

FretChooser::FretChooser(const Tuning& tuning, const FretPreferences& wishes)
    : tuning_(tuning), wishes_(wishes),
      isFromAbove_(std::ranges::is_sorted(tuning, std::ranges::greater())) {}

int FretChooser::ChooseString(int pitch) const {
    if (wishes_.useOpenStrings) {
        const auto open = std::find(tuning_.begin(), tuning_.end(), pitch);
        if (open != tuning_.end()) return static_cast<int>(open - tuning_.begin());
    }
    // A string above the pitch costs more but is not refused, so a pitch below all strings still
    // gets an answer.
    constexpr int belowString = 100;
    const int middle = (wishes_.lowestFret + wishes_.highestFret) / 2;
    int best = 0;
    int lowestCost = INT_MAX;
    for (int place = 0; place < StringCount(); ++place) {
        const int string = Turn(place);
        const int fret = FretOf(pitch, string);
        const int cost =
            (fret < 0 ? belowString : 0) + CostOfString(string) + std::abs(fret - middle);
        if (cost >= lowestCost) continue;
        lowestCost = cost;
        best = string;
    }
    return best;
}

int FretChooser::ChooseCommonString(const std::vector<int>& pitches, Joint joint) const {
    const int middle = (wishes_.lowestFret + wishes_.highestFret) / 2;
    // There must be at least one pitch, as minmax has no result for an empty range.
    const auto [deepest, highest] = std::ranges::minmax(pitches);
    const int stretch = (highest - deepest) / 2;
    int best = kNoString;
    int lowestCost = INT_MAX;
    for (int place = 0; place < StringCount(); ++place) {
        const int string = Turn(place);
        const int lowest = FretOf(deepest, string);
        if (deepest < tuning_[string] || (joint == Joint::Stopped && lowest == 0)) continue;
        // A slide takes the hand along.
        if (joint == Joint::Legato && lowest > 0 && stretch > wishes_.span) continue;
        // Both ends of the passage are weighed: with the middle at fret 6, notes from fret 5 to 9
        // cost 1 and 3 besides the string.
        const int cost =
            CostOfString(string) + std::abs(lowest - middle) + std::abs(lowest + stretch - middle);
        if (cost >= lowestCost) continue;
        lowestCost = cost;
        best = string;
    }
    return best;
}

bool FretChooser::IsPlayable(const NoteList& notes) const {
    return notes.StringsDistinct() &&
           std::all_of(notes.begin(), notes.end(), [&](const Note& note) {
               return HasString(note.StringNum()) && FretOf(note.Chrom2(), note.StringNum()) >= 0;
           });
}

// The grip that is being built, and the best one so far.
struct FretChooser::Search {
    // The pitches and the start are references to the caller's vectors, so a search must not
    // outlive them. The string at grip[i] belongs to pitches[i].
    const std::vector<int>& pitches;
    int span;
    const Grip& start;
    Grip grip;
    Grip best;
    int lowestCost = INT_MAX;
};

int FretChooser::CostOf(const Search& search) const {
    int lowest = 0;
    int highest = 0;
    int cost = 0;
    for (size_t i = 0; i < search.grip.size(); ++i) {
        const int fret = FretOf(search.pitches[i], search.grip[i]);
        highest = std::max(highest, fret);
        // Open strings do not tie down the hand, so they are left out of the lowest fret.
        if (fret > 0 && (lowest == 0 || fret < lowest)) lowest = fret;
        if (fret == 0 && !wishes_.useOpenStrings) cost += 20;
        cost += CostOfString(search.grip[i]);
    }
    // With a preferred range of frets 5 to 9, frets 3 and 5 cost 2 for starting below it and 2 for
    // their spread, besides their strings.
    if (lowest > 0)
        cost += std::max({wishes_.lowestFret - lowest, lowest - wishes_.highestFret, 0});
    return cost + std::max(highest - lowest, 0);
}

// The next note on every free string within reach of the frets that are held. Branches that cannot
// become cheaper than the best grip are left out.
void FretChooser::Extend(Search& search, int low, int high) const {
    const size_t note = search.grip.size();
    if (note == search.pitches.size()) {
        const int cost = CostOf(search);
        if (cost >= search.lowestCost) return;
        search.lowestCost = cost;
        search.best = search.grip;
        return;
    }
    // CostOf adds nothing negative to the costs of the strings, so their sum so far can rule out a
    // branch early. This relies on CostOfString not being negative.
    int soFar = 0;
    for (int string : search.grip)
        soFar += CostOfString(string);
    for (int place = 0; place < StringCount(); ++place) {
        const int string = Turn(place);
        const int fret = FretOf(search.pitches[note], string);
        const bool isFree =
            std::find(search.grip.begin(), search.grip.end(), string) == search.grip.end();
        if (!isFree || fret < 0) continue;
        // The first notes are bound to the strings of the start; the later ones may choose.
        if (note < search.start.size() && string != search.start[note]) continue;
        if (soFar + CostOfString(string) >= search.lowestCost) continue;
        // Zero at both ends means that no fret is held yet, and the first fretted note then sets
        // both.
        const bool holdsNothing = low == 0 && high == 0;
        // How far the hand would stretch with this fret: when it holds 5 to 7, both fret 3 and
        // fret 9 make it 4.
        const int reach = fret < low ? high - fret : fret > high ? fret - low : 0;
        if (fret > 0 && !holdsNothing && reach > search.span) continue;
        search.grip.push_back(string);
        Extend(search, holdsNothing ? fret : std::min(low, fret), std::max(high, fret));
        search.grip.pop_back();
    }
}

FretChooser::Grip FretChooser::FindGrip(const std::vector<int>& pitches, int span,
                                        const Grip& start) const {
    // An empty grip tells the callers that none was found, and each note needs a string of its
    // own.
    if (static_cast<int>(pitches.size()) > StringCount()) return {};
    Search search{pitches, span, start, {}, {}};
    Extend(search, 0, 0);
    return search.best;
}

int FretChooser::ChooseForHeld(const Held& note, const std::vector<Held>& others) const {
    if (!HasString(note.string)) return note.string;
    // Counts the other notes that are in the way: those on the same string and those out of reach.
    // With a span of 4, frets 3 and 8 conflict. Notes of equal pitch do not count.
    const auto countBad = [&](int string) {
        const int fret = FretOf(note.pitch, string);
        return std::ranges::count_if(others, [&](const Held& other) {
            if (!HasString(other.string)) return false;
            const int otherFret = FretOf(other.pitch, other.string);
            const bool isReached =
                fret == 0 || otherFret == 0 || std::abs(fret - otherFret) <= wishes_.span;
            return other.pitch != note.pitch && (other.string == string || !isReached);
        });
    };
    int best = note.string;
    auto fewest = countBad(best);
    // Goes through the order of Turn backwards until a string has no conflict. A string must be
    // strictly better to replace the present one, so a note without conflicts stays where it is.
    for (int place = StringCount() - 1; place >= 0 && fewest > 0; --place) {
        const int string = Turn(place);
        if (note.pitch < tuning_[static_cast<size_t>(string)]) continue;
        const auto bad = countBad(string);
        if (bad >= fewest) continue;
        fewest = bad;
        best = string;
    }
    return best;
}

std::vector<int> FretChooser::ChooseBeside(const std::vector<Held>& held,
                                           const std::vector<int>& pitches) const {
    Grip start;
    std::vector<int> all;
    for (const Held& each : held) {
        start.push_back(each.string);
        all.push_back(each.pitch);
    }
    all.insert(all.end(), pitches.begin(), pitches.end());
    Grip grip = FindGrip(all, wishes_.span, start);
    // The held notes came first in the search, so cutting off their strings leaves those of the
    // new pitches, in order.
    if (!grip.empty()) grip.erase(grip.begin(), grip.begin() + static_cast<int>(held.size()));
    return grip;
}

bool FretChooser::ChooseStrings(NoteList& notes) const {
    // Having nothing to place counts as success; without a tuning the notes keep the strings they
    // have.
    if (notes.IsEmpty() || tuning_.empty()) return true;
    std::vector<int> pitches;
    for (const Note& note : notes)
        pitches.push_back(note.Chrom2());
    // Each round that finds no grip, even at twice the span, gives up the first remaining note.
    // The count of dropped notes keeps strings and list aligned: after one, grip[0] belongs to
    // notes[1]. The result is true only if no note was given up.
    for (int dropped = 0; dropped < notes.Count(); ++dropped) {
        Grip grip = FindGrip(pitches, wishes_.span);
        if (grip.empty()) grip = FindGrip(pitches, 2 * wishes_.span);
        if (grip.empty() && pitches.size() == 1) grip = {Turn(0)}; // below all strings
        if (!grip.empty()) {
            for (size_t i = 0; i < grip.size(); ++i)
                notes[dropped + static_cast<int>(i)].SetStringNum(grip[i]);
            return dropped == 0;
        }
        notes[dropped].SetStringNum(kNoString);
        pitches.erase(pitches.begin());
    }
    return false;
}
