/*
 * Decides which way a chord's stem may go, given what else sounds on its stave at its position.
 * Find sends visitors, for which FindHost names a stave, to FindOfVisitor and the others to
 * FindAtHome. The answer says that the voice decides, forces a side, or is empty, which leaves the
 * direction to the chord's own notes. AreVisitorsLower settles who lies lower where a visitor
 * meets the stave's own notes; both parties ask it, one negating the answer, so that their stems
 * part. FindAtHome works from spans that FindCompany keeps for the latest bar, while FindOfVisitor
 * collects its own at each call.
 */
#include "score/engraving/chord_surroundings.h"

#include "score/bars/bar.h"
#include "score/engraving/shown_rhythm.h"
#include "score/engraving/stem_length.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <functional>

namespace {

constexpr uint8_t kFirstVoice = 1;

const Stave& StaveOf(const Bar& bar) {
    return static_cast<const Stave&>(bar.GetStave());
}

// Spans are half open: a note that ends at 48 doesn't meet one that starts there.
bool IsSoundingAt(const std::vector<SoundingSpan>& spans, int position) {
    return std::ranges::any_of(spans, [&](const SoundingSpan& span) {
        return position >= span.start && position < span.end;
    });
}

// Those of a home that stand on a stave.
std::vector<const NoteRest*> FindNotesAndRests(const Bar& home, const Stave& stave,
                                               const PartSelection& part) {
    std::vector<const NoteRest*> found;
    for (const Item* const item : home.Items()) {
        const auto* const noteRest = As<NoteRest>(item);
        // Staves are compared by address. Grace notes and items hidden in this part neither claim
        // a side nor count in any mean.
        if (noteRest && !noteRest->IsGraceNote() && !noteRest->IsHiddenIn(part) &&
            &FindShowingStave(*noteRest, part) == &stave)
            found.push_back(noteRest);
    }
    return found;
}

// That push others aside.
std::vector<const NoteRest*> FindNotes(const Bar& home, const Stave& stave,
                                       const PartSelection& part) {
    std::vector<const NoteRest*> notes = FindNotesAndRests(home, stave, part);
    std::erase_if(notes, [](const NoteRest* one) { return one->IsRest(); });
    return notes;
}

std::vector<SoundingSpan> FindSpans(const std::vector<const NoteRest*>& notes) {
    std::vector<SoundingSpan> spans;
    for (const NoteRest* const note : notes)
        spans.push_back({note->Position(), note->GetBar()->GetNoteRestEnd(*note)});
    return spans;
}

// Each chord counts once, by the middle between its outer notes, however many lie inside. The 0
// for an empty list only avoids dividing by zero.
double MeanStep(const std::vector<const NoteRest*>& chords) {
    double sum = 0;
    for (const NoteRest* const chord : chords)
        sum += (chord->GetTopNote().Diat() + chord->GetBottomNote().Diat()) / 2.0;
    return chords.empty() ? 0 : sum / static_cast<double>(chords.size());
}

// Stems don't change from note to note: what comes and goes counts in the whole half of the bar.
SoundingSpan FindHalves(const NoteRest& chord) {
    // Widens outwards to whole halves. In a bar of 192, a chord from 60 to 100 becomes 0 to 192,
    // as 60 / 96 is 0 and (100 + 95) / 96 is 2; one from 0 to 96 stays in the first half. The
    // minimum of 1 keeps a very short bar from dividing by zero.
    const Bar& bar = *chord.GetBar();
    const int half = std::max(bar.GetLength() / 2, 1);
    return {chord.Position() / half * half, (bar.GetNoteRestEnd(chord) + half - 1) / half * half};
}

// Notes, rests and bar rests of all voices but the first.
std::vector<SoundingSpan> FindLowerVoices(const Bar& bar, const PartSelection& part) {
    // A mask of voices, filled in a pass of its own because a visitor late in the bar also widens
    // the spans of earlier chords of its voice.
    uint8_t visiting = 0; // voices that wander between the staves
    for (const Item* const item : bar.Items())
        if (const auto* const chord = As<NoteRest>(item); chord && FindHost(*chord, part))
            visiting |= chord->Voices();
    std::vector<SoundingSpan> spans;
    for (const Item* const item : bar.Items()) {
        // Skips what belongs to the first voice alone; an item that has further voices as well
        // still counts.
        if (!IsInVoice(*item, part) || item->Voices() == kFirstVoice) continue;
        const auto* const chord = As<NoteRest>(item);
        if (!chord)
            spans.push_back({item->Position(), kBarEnd});
        else if (!FindHost(*chord, part))
            spans.push_back((visiting & chord->Voices()) != 0
                                ? FindHalves(*chord)
                                : SoundingSpan{chord->Position(), bar.GetNoteRestEnd(*chord)});
    }
    return spans;
}

// The argument says where the others lie: with them below, the stem goes up.
ChordSurroundings StemsAwayFrom(bool below) {
    return {.free = below ? StemDirection::kForcedUp : StemDirection::kForcedDown};
}

} // namespace

// Where a beam leads home, their stems have to go there.
bool AreVisitorsLower(const Bar& home, const Bar& host, int position, const PartSelection& part) {
    // Also the answer when the heights decide nothing.
    const bool areFromBelow = IsAbove(StaveOf(host), StaveOf(home));
    // All positions in one half get the same answer: in a bar of 192, position 120 gives 96, and
    // whatever sounds between 96 and 192 is measured.
    const int half = std::max(host.GetLength() / 2, 1);
    const int start = position / half * half;
    struct Heights {
        int sum = 0;
        int count = 0;
        bool haveFlags = false;
    };
    // The first bar is where the chords live, the second where they are shown: (home, host)
    // measures the visitors, (home, home) what stayed behind.
    const auto measure = [&](const Bar& bar, const Bar& shownIn) {
        Heights heights;
        for (const NoteRest* const chord : FindNotes(bar, StaveOf(shownIn), part)) {
            // Overlap is enough: a chord held over from the first half counts in the second too.
            if (chord->Position() >= start + half || bar.GetNoteRestEnd(*chord) <= start) continue;
            heights.haveFlags = heights.haveFlags || CountFlags(*chord) > 0;
            for (const Note& note : chord->Notes()) {
                heights.sum += note.Diat();
                ++heights.count;
            }
        }
        return heights;
    };
    const Heights there = measure(host, host);
    const Heights here = measure(home, host);
    // Flags on the visitors and on notes left at home mean that a beam may join them, so the side
    // of the home stave outweighs the heights.
    if (here.haveFlags && measure(home, home).haveFlags) return areFromBelow;
    // Compares the two means without division or rounding. Visitors at 30 and 32 against one note
    // at 35 give 62 * 1 - 35 * 2 = -8, so they are lower. If either side has no notes, both
    // products are 0 and the side they come from decides.
    const int difference = here.sum * there.count - there.sum * here.count;
    return difference == 0 ? areFromBelow : difference < 0;
}

// Bars are told apart by address alone, so the music must not change while a finder is in use. The
// reference that it returns is refilled by the next call for another bar.
const SurroundingsFinder::Company& SurroundingsFinder::FindCompany(const Bar& bar) {
    if (company_.bar == &bar) return company_;
    company_ = {&bar, FindLowerVoices(bar, part_), {}, {}};
    for (const NoteRest* const visitor : FindVisitors(bar, part_)) {
        // A visiting rest doesn't turn the stems of the first voice.
        if (visitor->IsRest() || visitor->IsGraceNote() || visitor->IsHiddenIn(part_)) continue;
        const Bar& home = *visitor->GetBar();
        auto& spans =
            IsAbove(StaveOf(home), StaveOf(bar)) ? company_.fromAbove : company_.fromBelow;
        spans.push_back(FindHalves(*visitor));
    }
    return company_;
}

// The first voice has stems in both directions only where it is alone. Visitors are no voice: where
// they meet others, the stems of both point away from each other.
ChordSurroundings SurroundingsFinder::Find(const NoteRest& noteRest, const Bar& bar) {
    const Stave* const host = FindHost(noteRest, part_);
    return host ? FindOfVisitor(noteRest, *host) : FindAtHome(noteRest, bar);
}

ChordSurroundings SurroundingsFinder::FindAtHome(const NoteRest& noteRest, const Bar& bar) {
    // Lower voices never give way to visitors; their own voice settles the stem.
    if (noteRest.Voices() != kFirstVoice) return {.sharesStave = true};
    const Company& company = FindCompany(bar);
    const int position = noteRest.Position();
    // Asked before the visitors, so a second voice at home outweighs them.
    if (IsSoundingAt(company.voices, position)) return {.sharesStave = true};
    // Called only once a visitor from that side is known to sound here, which is why the stave
    // there is taken for granted.
    const auto keepFrom = [&](StaveSide side) {
        const Stave& next = *FindNextStave(StaveOf(bar), side, part_);
        return StemsAwayFrom(
            AreVisitorsLower(*next.GetBarAt(bar.GetIndex()), bar, position, part_));
    };
    // Where visitors come from both sides at once, those from above decide.
    if (IsSoundingAt(company.fromAbove, position)) return keepFrom(StaveSide::Above);
    if (IsSoundingAt(company.fromBelow, position)) return keepFrom(StaveSide::Below);
    return {};
}

// The tests run by precedence: another voice from the same home, then the stave's own notes and
// rests, then visitors from the opposite side. The first that sounds at this position decides.
ChordSurroundings SurroundingsFinder::FindOfVisitor(const NoteRest& noteRest,
                                                    const Stave& host) const {
    const Bar& home = *noteRest.GetBar();
    const Bar& there = *host.GetBarAt(home.GetIndex());
    const int position = noteRest.Position();
    // Two voices of one hand keep to two sides, as at home: the higher one has its stems up.
    std::vector<const NoteRest*> own = FindNotes(home, host, part_);
    const auto isOther = [&](const NoteRest* one) { return one->Voices() != noteRest.Voices(); };
    // Puts the chord's own voice in front and the others behind; these must be copied before they
    // are cut off.
    const auto firstOther = std::ranges::stable_partition(own, std::not_fn(isOther)).begin();
    const std::vector<const NoteRest*> others(firstOther, own.end());
    own.erase(firstOther, own.end());
    if (IsSoundingAt(FindSpans(others), position)) {
        // The means cover all that each voice shows here in the bar, not just this moment, so the
        // voices don't swap sides from note to note. At equal height the voice decides.
        const double difference = MeanStep(own) - MeanStep(others);
        return difference == 0 ? ChordSurroundings{.sharesStave = true}
                               : StemsAwayFrom(difference > 0);
    }
    // Rests of the stave count as they do between voices at home, a bar rest doesn't.
    if (IsSoundingAt(FindSpans(FindNotesAndRests(there, host, part_)), position))
        return StemsAwayFrom(!AreVisitorsLower(home, there, position, part_));
    // On a middle stave, visitors come from both sides.
    const bool isFromAbove = IsAbove(StaveOf(home), host);
    const Stave* const opposite =
        FindNextStave(host, isFromAbove ? StaveSide::Below : StaveSide::Above, part_);
    // There is no opposite stave when the host is the outermost one.
    if (opposite &&
        IsSoundingAt(FindSpans(FindNotes(*opposite->GetBarAt(home.GetIndex()), host, part_)),
                     position))
        return StemsAwayFrom(isFromAbove);
    return {};
}
