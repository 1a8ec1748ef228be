/*
 * Cuts, clears and refills what one voice holds in a bar, so that the result is written in
 * readable note values. Two coordinates are in play: items store bar positions, while lengths and
 * spans are reckoned in notated offsets within the tuplets around them, and the TupletList
 * converts between the two. SplitAt snaps a position and makes a boundary there, either by cutting
 * the item that sounds across it or by filling gaps with rests. ClearFromPosition removes a
 * stretch and refills it. New pieces and rests all enter the bar through InsertPiece.
 */
#include "score/bar_editor.h"

#include "score/bar.h"
#include "score/bar_rest.h"
#include "score/beam_groups.h"
#include "score/beat_iterator.h"
#include "score/note_rest.h"
#include "score/tuplet_list.h"

#include <algorithm>
#include <bit>
#include <climits>

namespace {

constexpr int kHalfNote = 512;
// A code stands for 1 << code ticks, and a dot adds half of that: 10 is 1024, and 8 with a dot is
// 384.
constexpr int kWholeNoteCode = 10;

NoteRest* AsNoteRest(Item* item) {
    return item && item->TypeId() == TypeCode::NoteRest ? static_cast<NoteRest*>(item) : nullptr;
}

bool IsGraceNote(const Item& item) {
    return item.TypeId() == TypeCode::NoteRest && static_cast<const NoteRest&>(item).IsGraceNote();
}

// Where an item that fills its voice ends, in the coordinates of the tuplets around it.
int NotatedEnd(const Item& item, const TupletList& tuplets, int barLength) {
    // An item of another type, such as a bar rest, has no end of its own here and counts as
    // lasting to the end of the bar.
    if (item.TypeId() != TypeCode::NoteRest) return barLength;
    return tuplets.ToNotatedOffset(item.Position()) +
           static_cast<const NoteRest&>(item).GetDuration();
}

} // namespace

BarEditor::BarEditor(Bar& bar, const BeamGroups& meter, const EditContext& edit)
    : bar_(bar), meter_(meter), edit_(edit) {}

BarEditContext BarEditor::Context() const {
    return bar_.Context(edit_);
}

void BarEditor::Remove(Item& item) {
    bar_.RemoveItem(item, edit_);
}

int BarEditor::InsertPiece(const NoteRest& model, const TupletList& tuplets, int at,
                           NoteValue value, const NoteList* tiedNotes, bool withBeams) {
    // The copy brings the model's notes along. Only the position is converted to the bar's
    // coordinates; the duration stays as notated.
    auto piece = std::make_shared<NoteRest>(model);
    piece->StorePosition(static_cast<int16_t>(tuplets.ToBarPosition(at)));
    piece->StoreDuration(value.Duration());
    for (Note& note : piece->BuildNotes()) {
        // Without a list all notes are tied on, because another piece follows. With one, only the
        // notes in it are.
        const bool tied = !tiedNotes || tiedNotes->Find(note) != NoteList::kNotFound;
        if (tied && !note.IsTied()) note.SetTied(true);
    }
    NoteRest& added = static_cast<NoteRest&>(*bar_.InsertItem(std::move(piece), edit_, false));
    StretchBrackets(added.Position(), tuplets);
    if (withBeams) UpdateBeams(added);
    return at + value.Duration();
}

void BarEditor::InsertRest(uint8_t voice, const TupletList& tuplets, int& at, NoteValue value) {
    at = InsertPiece(NoteRest(0, voice), tuplets, at, value, nullptr, false);
}

// Rests of power-of-two lengths that never cross a larger boundary than they have to: counted from
// `low`, they grow up to the largest boundary in the span and shrink after it.
void BarEditor::FillRestsBinary(uint8_t voice, const TupletList& tuplets, int from, int to, int low,
                                int high, bool dotted) {
    int at = std::max(from, low);
    to = std::min(to, high);
    if (at >= to) return;
    // A whole beat of three units gets a single dotted rest: 384 has 7 trailing zero bits, so code
    // 8 with a dot, 256 + 128.
    if (dotted && at == low && to == high) {
        const int code = std::countr_zero(static_cast<unsigned>(to - at)) + 1;
        return InsertRest(voice, tuplets, at, {code, 1});
    }

    const auto first = static_cast<unsigned>(at - low);
    const auto last = static_cast<unsigned>(to - low);
    // The highest bit in which the two ends differ marks the largest boundary between them. From
    // 128 to 896 that is 512: `growing` is 384, written as 128 then 256, and `shrinking` is 384,
    // written as 256 then 128.
    const unsigned half = std::bit_floor(first ^ last) - 1;
    const unsigned growing = (~first & half) + 1;
    const unsigned shrinking = last & half;
    for (int code = 0; code < 32; ++code)
        if (growing >> code & 1) InsertRest(voice, tuplets, at, {code, 0});
    // The last loop starts below the whole note, so longer remainders are first used up in whole
    // rests: 2560 gives two of them and a 512.
    for (unsigned whole = shrinking / kWholeNote; whole > 0; --whole)
        InsertRest(voice, tuplets, at, {kWholeNoteCode, 0});
    for (int code = kWholeNoteCode - 1; code >= 0; --code)
        if (shrinking >> code & 1) InsertRest(voice, tuplets, at, {code, 0});
}

void BarEditor::FillRests(uint8_t voice, const TupletList& tuplets, int from, int to) {
    if (from >= to) return;
    // Offsets inside a tuplet count from its own start and don't line up with the beats of the
    // bar, so only powers of two guide the rests.
    if (!tuplets.IsEmpty()) return FillRestsBinary(voice, tuplets, from, to, 0, to);

    BeatIterator beat(meter_);
    while (beat.Start() < to) {
        const int start = beat.Start();
        const int unit = beat.Unit();
        if (!beat.IsSimple()) {
            // Three units become one dotted rest only if the beat lies wholly in the span.
            // Otherwise each unit is filled by itself: with units of 128, a beat from 384 to 768
            // that is free from 512 gets two rests of 128.
            const bool whole = start >= from && to >= beat.End() && unit <= kHalfNote;
            const int step = whole ? 3 * unit : unit;
            for (int at = start; at < beat.End(); at += step)
                FillRestsBinary(voice, tuplets, from, to, at, at + step, whole);
            beat.Next();
            continue;
        }
        // Simple beats join, up to a whole note.
        int end = std::min(beat.End(), to);
        beat.Next();
        // A beat that `to` cuts short is not joined; the next round takes it up.
        while (beat.IsSimple() && beat.End() <= std::min(start + kWholeNote, to)) {
            end = beat.End();
            beat.Next();
        }
        // Counting from the first beat and not from `from` keeps rests on the beat grid. With
        // beats of 256, a span from 256 to 1024 gets 256 and then 512.
        FillRestsBinary(voice, tuplets, from, to, start, end);
    }
}

void BarEditor::FillEmptyBar() {
    // Items at negative positions don't count as music.
    const bool hasMusic = std::any_of(bar_.Items().begin(), bar_.Items().end(), [](Item* item) {
        return item->IsRhythmic() && item->Position() >= 0;
    });
    if (hasMusic) return;

    // An incomplete bar is an upbeat: it has the last groups of the time signature.
    std::vector<int> groups = meter_.GetGroupLengths();
    if (bar_.GetLength() < meter_.BarLength()) std::reverse(groups.begin(), groups.end());
    // The index below is taken modulo the number of groups, which must not be 0.
    if (groups.empty()) groups.push_back(bar_.GetLength());
    int remaining = bar_.GetLength();
    for (size_t i = 0; remaining > 0; ++i) {
        const int wanted = std::min(groups[i % groups.size()], remaining);
        const NoteValue value = NoteValue::FromDuration(wanted);
        // The value may not match what was wanted, so the count falls by what it really lasts and
        // the next round takes the rest.
        remaining -= value.Duration();
        // InsertRest moves its argument forward while this loop works back from the end of the
        // bar, hence the copy.
        int at = remaining;
        InsertRest(1, TupletList(), at, value);
    }
}

// The longest value that may stand here. Within a beat it has to start on a multiple of its half;
// across beats it has to start and end where beats do, or in the middle of simple ones.
NoteValue BarEditor::ChoosePiece(const TupletList& tuplets, int from, int to) const {
    constexpr int longest = 4096;
    BeatIterator beat(meter_);
    int start = 0;
    // In a tuplet, its whole notated length is treated as a single beat.
    int end = bar_.GetContextNotatedLength(tuplets);
    bool startsOnBeat = from == 0;
    if (tuplets.IsEmpty()) {
        beat.AdvanceTo(from);
        start = beat.Start();
        end = beat.End();
        startsOnBeat = from == start || (beat.IsSimple() && from == beat.Middle());
    }
    const auto endsOnBeat = [&](int position) {
        if (!tuplets.IsEmpty()) return false;
        // The copy leaves `beat` at `from` for the next candidate.
        BeatIterator there = beat;
        there.AdvanceTo(position);
        return position == there.Start() || (there.IsSimple() && position == there.Middle());
    };

    // The smallest value, one tick, is the fallback, so that RenotateSpan always moves on.
    NoteValue best{0, 0};
    for (int code = 1; 1 << code < longest; ++code) {
        const int half = 1 << (code - 1);
        // Candidates grow steadily: 2, 3, 4, 6, 8, 12 and so on. That is why the first one to pass
        // `to` ends the search.
        for (int dots = 0; dots <= 1; ++dots) {
            const int pieceEnd = from + (dots ? 3 * half : 2 * half);
            if (pieceEnd > to) return best;
            if (pieceEnd <= end) {
                // The start is counted in halves of the candidate. A plain value on the fourth of
                // four halves would cross a stronger boundary, as would a dotted one on the
                // seventh of eight. From 192 in a beat of 512 the answer is 64: with a dot, the
                // count is 6 halves of 32, which is refused.
                const int count = (from - start) / half;
                const bool fits =
                    (from - start) % half == 0 && count % 4 != 3 && !(dots && count % 8 == 6);
                if (!fits) return best;
                best = {code, dots};
            } else if (!startsOnBeat) {
                // A piece that starts off the beat may not leave its beat. One that starts on it
                // may, and lengths that end badly are passed over while longer ones are still
                // tried.
                return best;
            } else if (endsOnBeat(pieceEnd)) {
                best = {code, dots};
            }
        }
    }
    return best;
}

void BarEditor::RenotateSpan(const NoteRest& model, const TupletList& tuplets, int from, int to,
                             const NoteList* tiedNotes) {
    while (from < to) {
        const NoteValue value = ChoosePiece(tuplets, from, to);
        const bool isLast = from + value.Duration() >= to;
        // Inner pieces tie all their notes to the next. With simple beats of 256, a note from 192
        // to 512 becomes 64 tied to 256.
        from = InsertPiece(model, tuplets, from, value, isLast ? tiedNotes : nullptr, true);
    }
}

// What stands around a position in a voice: grace notes do not count.
struct BarEditor::Boundary {
    Item* here = nullptr; // at the position, or the last one before it
    Item* next = nullptr;
};

BarEditor::Boundary BarEditor::FindBoundary(int position, uint8_t voice) const {
    Boundary found;
    for (Item* item : bar_.Items()) {
        if (!item->IsRhythmic() || item->Voices() != voice || IsGraceNote(*item)) continue;
        // The items must be in order of position, since the search ends at the first one beyond.
        if (item->Position() > position) {
            found.next = item;
            break;
        }
        found.here = item;
    }
    return found;
}

int BarEditor::FindWrittenPosition(int position, uint8_t voice) const {
    const auto at = static_cast<int16_t>(position);
    const NoteRest* here = bar_.FindNoteRestItem(at, voice);
    // A note or rest that already starts here keeps its place, even where snapping would move it.
    if (here && here->Position() == position) return position;
    return bar_.BuildTupletList(at, voice).SnapToWritten(position);
}

int BarEditor::SplitAt(int position, uint8_t voice, CutInto kind) {
    position = FindWrittenPosition(position, voice);
    MakeBoundary(position, voice, kind);
    // Callers have to go on with this answer, as the boundary may not be where they asked for it.
    return position;
}

void BarEditor::MakeBoundary(int position, uint8_t voice, CutInto kind) {
    const TupletList tuplets = bar_.BuildTupletList(static_cast<int16_t>(position), voice);
    Boundary around = FindBoundary(position, voice);
    // Whatever began before the tuplet does not reach into it.
    if (around.here && around.here->Position() < tuplets.InnermostStart()) around.here = nullptr;

    if (position >= bar_.GetLength()) {
        // At or past the bar's end there is nothing to cut; only the gap after the last note or
        // rest is filled.
        const NoteRest* last = AsNoteRest(around.here);
        if (last) FillRests(voice, tuplets, bar_.GetNoteRestEnd(*last), position);
        return;
    }

    const int contextEnd = bar_.GetContextEnd(tuplets);
    // An item beyond the tuplet must not set the end of a gap inside it.
    const bool nextIsInside = around.next && around.next->Position() < contextEnd;
    const int nextStart = nextIsInside ? tuplets.ToNotatedOffset(around.next->Position())
                                       : bar_.GetContextNotatedLength(tuplets);
    const int cut = tuplets.ToNotatedOffset(position);
    const NoteRest* noteRest = AsNoteRest(around.here);
    // A bar rest at this position doesn't count as a boundary and is still broken up into rests
    // below.
    if (noteRest && noteRest->Position() == position) return;
    if (around.here && NotatedEnd(*around.here, tuplets, bar_.GetLength()) > cut)
        return CutAt(cut, *around.here, tuplets, kind);
    // Separate calls on either side keep a rest from running across the cut.
    if (!around.here) FillRests(voice, tuplets, 0, cut);
    FillRests(voice, tuplets, cut, nextStart);
}

void BarEditor::CutAt(int cut, Item& sounding, const TupletList& tuplets, CutInto kind) {
    // Removing the item would otherwise destroy it, while its notes and voice are still needed
    // below.
    const std::shared_ptr<Item> old = bar_.Items().Share(&sounding);
    const NoteRest* noteRest = AsNoteRest(old.get());
    const int start = tuplets.ToNotatedOffset(std::max<int>(old->Position(), 0));
    const int end = NotatedEnd(*old, tuplets, bar_.GetLength());
    Remove(*old);
    if (kind == CutInto::Rests || !noteRest || noteRest->IsRest()) {
        FillRests(old->Voices(), tuplets, start, cut);
        FillRests(old->Voices(), tuplets, cut, end);
        return;
    }
    NoteList tied;
    noteRest->GetTiedNotes(tied);
    // The first part is tied throughout to the second, and the second keeps only the ties that the
    // note had. A note from 0 to 512 cut at 256 becomes two tied pieces of 256.
    RenotateSpan(*noteRest, tuplets, start, cut, nullptr);
    RenotateSpan(*noteRest, tuplets, cut, end, &tied);
}

void BarEditor::MergeRestsFrom(NoteRest& rest, int to) {
    if (rest.HasNotes() || bar_.GetNoteRestEnd(rest) >= to) return;
    const std::shared_ptr<Item> old = bar_.Items().Share(&rest);
    const TupletList tuplets = bar_.BuildTupletList(rest.Position(), rest.Voices());
    int index = bar_.Items().IndexOf(&rest);
    // What the voice holds before `to` goes, notes too. The answer may lie beyond `to` if the last
    // rest did, and the new rests then reach as far.
    const int end = ClearVoiceSpan(index, old->Voices(), to, to);
    const NoteList none;
    RenotateSpan(NoteRest(0, old->Voices()), tuplets, tuplets.ToNotatedOffset(old->Position()), end,
                 &none);
}

// Deletes what the voice holds from an item on: everything before `through`, then the rests up to
// the next note, nothing at or after `limit`. Grace notes at the start belong to what comes there.
// Leaves the index at the first item that stays, and answers the furthest notated end of what went.
int BarEditor::ClearVoiceSpan(int& index, uint8_t voice, int through, int limit) {
    const ItemList& items = bar_.Items();
    if (index >= items.Count()) return 0;
    const TupletList tuplets = bar_.BuildTupletListBefore(*items.At(index), voice);
    limit = std::min(limit, bar_.GetContextEnd(tuplets));
    const int16_t start = items.At(index)->Position();

    int furthest = 0;
    // Removal brings the next item to the same index, so the index moves on only past items that
    // stay.
    while (Item* item = items.At(index)) {
        if (item->Position() >= limit) break;
        const bool isTuplet = item->TypeId() == TypeCode::Tuplet;
        const bool staysBefore = item->Position() == start && IsGraceNote(*item);
        if (item->Voices() != voice || !(isTuplet || item->IsRhythmic()) || staysBefore) {
            ++index;
            continue;
        }
        if (isTuplet) {
            if (item->Position() >= through) break;
            TupletList inside = tuplets;
            item->ApplyToTuplets(inside, voice);
            const int end = inside.IsEmpty() ? item->Position() : inside.Innermost().end;
            // A separate index keeps this one on the bracket, which is removed after its content.
            // The content goes entirely, even beyond `through`.
            int content = index + 1;
            ClearVoiceSpan(content, voice, INT_MAX, end);
            furthest = std::max(furthest, tuplets.ToNotatedOffset(end));
        } else {
            const NoteRest* noteRest = AsNoteRest(item);
            // Rests go on being cleared here. With `through` at 512, a note at 0, rests at 256 and
            // 512 and a note at 768, the first three go and the answer is 768.
            if (noteRest && noteRest->HasNotes() && item->Position() >= through) break;
            furthest = std::max(furthest, NotatedEnd(*item, tuplets, bar_.GetLength()));
            TrimBrackets(item->Position(), tuplets);
        }
        Remove(*item);
    }
    return furthest;
}

void BarEditor::ClearFromPosition(int position, uint8_t voice, int through, int refillFrom,
                                  const TupletList& tuplets, bool stopAtTuplets) {
    const ItemList& items = bar_.Items();
    const auto isStart = [&](const Item& item) {
        if (item.Voices() != voice) return false;
        // If tuplets are not to stop the search, a bracket at the position itself is passed over
        // and clearing starts with its content.
        if (item.TypeId() == TypeCode::Tuplet) return stopAtTuplets || item.Position() > position;
        return item.IsRhythmic() && (item.Position() > position || !IsGraceNote(item));
    };
    int index = items.FindFirstAtOrAfter(static_cast<int16_t>(position));
    while (index < items.Count() && !isStart(*items.At(index)))
        ++index;
    // With nothing to clear in this tuplet or bar, no rests are added either.
    if (index == items.Count() || items.At(index)->Position() >= bar_.GetContextEnd(tuplets))
        return;
    const int end = ClearVoiceSpan(index, voice, through, INT_MAX);
    // Clearing may have taken rests beyond `through`, so the refill runs to the furthest end that
    // was removed and leaves no hole before the next note.
    FillRests(voice, tuplets, refillFrom, end);
}
