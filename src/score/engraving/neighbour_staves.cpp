/*
 * Works out how the chords of one stave get on with its other voices and with notes that cross
 * between it and the staves above and below. FindSurroundings decides which way a stem has to
 * point, while the other queries tell how far a visiting chord, or the dots of a host, must move
 * right. Guests and hosts are told apart by WhereShown, and AreGuestsLower settles which of them
 * acts as the lower voice. Only staves of the same instrument take part, and the sounding spans of
 * the latest bar are kept between calls to FindSurroundings.
 */
#include "score/engraving/neighbour_staves.h"

#include "score/bars/bar.h"
#include "score/engraving/shown_on.h"
#include "score/engraving/shown_rhythm.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/voice_offsets.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>

namespace {

// Voices() is a set of bits, so an item that belongs to the first voice and another one as well
// does not equal this.
constexpr uint8_t kFirstVoice = 1;

bool IsOfSameInstrument(const Stave& stave, const StaveState& state) {
    const StaveBase* const own = state.GetStave();
    // A system stave has to be ruled out before the cast to Stave.
    return own && !own->IsSystemStave() &&
           stave.GetInstrument() == static_cast<const Stave*>(own)->GetInstrument();
}

// Notes, rests and bar rests of all voices but the first.
std::vector<SoundingSpan> FindLowerVoices(const Bar& bar, const PartSelection& part) {
    std::vector<SoundingSpan> spans;
    for (const Item* item : bar.Items()) {
        if (!IsInVoice(*item, part) || item->Voices() == kFirstVoice) continue;
        const auto* chord = As<NoteRest>(item);
        // What is not a NoteRest, such as a bar rest, lasts to the end of the bar.
        spans.push_back({item->Position(), chord ? bar.GetNoteRestEnd(*chord) : kBarEnd});
    }
    return spans;
}

bool IsSoundingAt(const std::vector<SoundingSpan>& spans, int position) {
    return std::ranges::any_of(spans, [&](const SoundingSpan& span) {
        // The end is excluded: a note from 0 to 96 no longer sounds at 96.
        return position >= span.start && position < span.end;
    });
}

std::vector<SoundingSpan> FindNotes(const Bar& bar, ShownOn where) {
    std::vector<SoundingSpan> spans;
    for (const Item* item : bar.Items()) {
        const auto* noteRest = As<NoteRest>(item);
        if (!noteRest) continue;
        if (noteRest->HasNotes() && !noteRest->IsGraceNote() && WhereShown(*noteRest) == where)
            spans.push_back({noteRest->Position(), bar.GetNoteRestEnd(*noteRest)});
    }
    return spans;
}

// Those at the position of the chord, on another stave.
std::vector<const NoteRest*> FindNotesBeside(const ChordLayout& chord, const Stave& stave,
                                             const StaveState& state, ShownOn where) {
    std::vector<const NoteRest*> notes;
    if (chord.noteRest->IsRest() || chord.noteRest->IsGraceNote()) return notes;
    const int16_t position = chord.noteRest->Position();
    const ItemList& items = stave.GetBarAt(state.GetBarIndex())->Items();
    // The items are in order of position, so the search can stop at the first one beyond the
    // chord.
    for (int i = items.FindFirstAtOrAfter(position); i < items.Count(); ++i) {
        const Item& item = *items.At(i);
        if (item.Position() != position) break;
        const auto* noteRest = As<NoteRest>(item);
        if (!noteRest) continue;
        if (noteRest->HasNotes() && !noteRest->IsGraceNote() && WhereShown(*noteRest) == where)
            notes.push_back(noteRest);
    }
    return notes;
}

// Whether the guests in that half of the bar take the place of a lower voice: those from the stave
// below do, unless the hands cross. Where a beam leads home, their stems have to go there.
bool AreGuestsLower(const Bar& guests, const Bar& hosts, ShownOn where, int position) {
    const bool areFromBelow = where == ShownOn::StaveAbove;
    const int half = std::max(hosts.GetLength() / 2, 1);
    // Positions are rounded down to their half: in a bar of 768, position 500 gives 500 / 384 *
    // 384 = 384. The minimum of 1 above keeps an empty bar from dividing by zero.
    const int start = position / half * half;
    struct Heights {
        int sum = 0;
        int count = 0;
        bool haveFlags = false;
    };
    const auto measure = [&](const Bar& bar, ShownOn shownOn) {
        Heights heights;
        for (const Item* item : bar.Items()) {
            const auto* noteRest = As<NoteRest>(item);
            // A note counts in each half that it touches, even when it begins in the one before.
            if (!noteRest || item->Position() >= start + half) continue;
            if (!noteRest->HasNotes() || noteRest->IsGraceNote() ||
                WhereShown(*noteRest) != shownOn || bar.GetNoteRestEnd(*noteRest) <= start)
                continue;
            heights.haveFlags = heights.haveFlags || CountFlags(*noteRest) > 0;
            for (const Note& note : noteRest->Notes()) {
                heights.sum += note.Diat();
                ++heights.count;
            }
        }
        return heights;
    };
    const Heights there = measure(hosts, ShownOn::OwnStave);
    const Heights here = measure(guests, where);
    // With flagged guests both here and at home, a beam can join the two, so the heights of the
    // notes no longer matter.
    if (here.haveFlags && measure(guests, ShownOn::OwnStave).haveFlags) return areFromBelow;
    // Compares the average heights without dividing. Guests at 30 and 32 against a host at 35 give
    // 62 * 1 - 35 * 2 = -8, so the guests are lower. If either side has no notes, both products
    // are 0 and the stave that the guests come from decides.
    const int difference = here.sum * there.count - there.sum * here.count;
    return difference == 0 ? areFromBelow : difference < 0;
}

bool IsGuestLower(const NoteRest& guest, const NoteRest& host) {
    return AreGuestsLower(*guest.GetBar(), *host.GetBar(), WhereShown(guest), guest.Position());
}

// The argument tells where the others are: with them below, the stems go up.
ChordSurroundings StemsAwayFrom(bool below) {
    return {.free = below ? StemDirection::kForcedUp : StemDirection::kForcedDown};
}

} // namespace

const NeighbourStaves::OtherVoices& NeighbourStaves::FindOtherVoices(const Bar& bar,
                                                                     const StaveState& state) {
    // The chords of a bar share one search; the lists last until another bar is asked for.
    if (otherVoices_.bar == &bar) return otherVoices_;
    otherVoices_ = {&bar, FindLowerVoices(bar, styles_.GetPart()), {}, {}};
    // Stems don't change from note to note: guests count in the whole half of the bar.
    const int half = std::max(bar.GetLength() / 2, 1);
    const auto findGuests = [&](const Neighbour& from, ShownOn where) {
        if (!from.stave || !IsOfSameInstrument(*from.stave, state))
            return std::vector<SoundingSpan>();
        std::vector<SoundingSpan> notes = FindNotes(*from.stave->GetBarAt(bar.GetIndex()), where);
        // Each span grows to whole halves. With a half of 384, a guest from 400 to 500 counts from
        // 384 to 768, and one that ends at 384 does not reach into the second half.
        for (SoundingSpan& note : notes)
            note = {note.start / half * half, (note.end + half - 1) / half * half};
        return notes;
    };
    otherVoices_.fromAbove = findGuests(above_, ShownOn::StaveBelow);
    otherVoices_.fromBelow = findGuests(below_, ShownOn::StaveAbove);
    return otherVoices_;
}

// The first voice has stems in both directions only where it is alone. Notes from a neighbour stave
// are no voice: where they meet others, the stems of both point away from each other.
ChordSurroundings NeighbourStaves::FindSurroundings(const NoteRest& noteRest,
                                                    const StaveState& state,
                                                    const Neighbour* cross) {
    const Bar& bar = *state.GetBar();
    const auto sounds = [&](const std::vector<SoundingSpan>& spans) {
        return IsSoundingAt(spans, noteRest.Position());
    };
    if (cross) {
        const Bar& hosts = *cross->stave->GetBarAt(bar.GetIndex());
        // Here the hosts have to sound at the very position of the guest; their spans are not
        // widened to halves. Beside silence the stem is free.
        if (!sounds(FindNotes(hosts, ShownOn::OwnStave))) return {};
        // A guest that is not the lower one has the hosts below it, so its stem goes up.
        return StemsAwayFrom(
            !AreGuestsLower(bar, hosts, WhereShown(noteRest), noteRest.Position()));
    }
    if (noteRest.Voices() != kFirstVoice) return {.sharesStave = true};
    const OtherVoices& others = FindOtherVoices(bar, state);
    // The stave's own voices come before guests: where a lower voice sounds, even with a rest,
    // visitors no longer decide the stems.
    if (sounds(others.own)) return {.sharesStave = true};
    const auto keepFrom = [&](const Neighbour& from, ShownOn where) {
        const Bar& guests = *from.stave->GetBarAt(bar.GetIndex());
        return StemsAwayFrom(AreGuestsLower(guests, bar, where, noteRest.Position()));
    };
    // When guests arrive from both sides, those from above are the ones to avoid.
    if (sounds(others.fromAbove)) return keepFrom(above_, ShownOn::StaveBelow);
    if (sounds(others.fromBelow)) return keepFrom(below_, ShownOn::StaveAbove);
    return {};
}

const NeighbourStaves::Neighbour* NeighbourStaves::Find(const NoteRest& noteRest,
                                                        const StaveState& state) const {
    const ShownOn where = WhereShown(noteRest);
    if (where == ShownOn::OwnStave) return nullptr;
    const Neighbour& there = where == ShownOn::StaveAbove ? above_ : below_;
    // A chord whose neighbour stave is absent or of another instrument is treated as staying at
    // home, and so is one whose neighbour has a stave type of another category.
    if (!there.stave || !IsOfSameInstrument(*there.stave, state)) return nullptr;
    const StaveType* const type =
        there.stave->GetStaveTypeAt(state.GetBarIndex(), noteRest.Position(), styles_.GetPart());
    const bool isSameKind =
        type && state.GetStaveType() && type->Category == state.GetStaveType()->Category;
    return isSameKind ? &there : nullptr;
}

int NeighbourStaves::OffsetAsGuest(const ChordLayout& guest, const Neighbour& there,
                                   const StaveState& state) const {
    constexpr int gap = 4;
    int offset = 0;
    for (const NoteRest* const host :
         FindNotesBeside(guest, *there.stave, state, ShownOn::OwnStave)) {
        const bool isLower = IsGuestLower(*guest.noteRest, *host);
        const Bar& bar = *host->GetBar();
        // The host is laid out as it will look at home: among its own voices if it has company
        // there, otherwise with its stem away from the guest.
        const bool sharesStave =
            host->Voices() != kFirstVoice ||
            IsSoundingAt(FindLowerVoices(bar, styles_.GetPart()), host->Position());
        const ChordLayout chord = LayOutChord(*host, state, styles_,
                                              sharesStave ? ChordSurroundings{.sharesStave = true}
                                                          : StemsAwayFrom(isLower));
        // One stem would hold both, and the beam would seem to be for both.
        if (NeedTwoStems(chord, guest, bar)) offset = std::max(offset, chord.headWidth + gap);
        // SeparateVoices takes the upper chord first, so the roles are swapped here and swapped
        // back when the offsets are read.
        const VoiceOffsets offsets =
            isLower ? SeparateVoices(chord, guest) : SeparateVoices(guest, chord);
        const int own = isLower ? offsets.lower : offsets.upper;
        const int others = isLower ? offsets.upper : offsets.lower;
        // The host stays where it is.
        offset = std::max(offset, own == 0 && others > 0 ? chord.headWidth + gap : own);
    }
    return offset;
}

int NeighbourStaves::RoomAsGuest(const ChordLayout& guest, const Neighbour& there,
                                 const StaveState& state) const {
    constexpr int dotWidth = 8;
    int dots = 0;
    for (const NoteRest* const host :
         FindNotesBeside(guest, *there.stave, state, ShownOn::OwnStave)) {
        const ChordLayout chord =
            LayOutChord(*host, state, styles_, StemsAwayFrom(IsGuestLower(*guest.noteRest, *host)));
        // For two dots, a note gap of 10 and a dot gap of 12 this makes 10 + 8 + 12 = 30. The
        // widest row counts, not the sum over several hosts.
        if (host->Dots() > 0 && HidesDots(guest, chord))
            dots = std::max(dots, styles_.Rules().GetNoteDotGap() + dotWidth +
                                      (host->Dots() - 1) * styles_.Rules().GetDotDotGap());
    }
    return OffsetAsGuest(guest, there, state) + dots;
}

int NeighbourStaves::EndOfGuestsAtDots(const ChordLayout& host, const StaveState& state) const {
    if (host.noteRest->Dots() == 0) return 0;
    int end = 0;
    const auto passGuests = [&](const Neighbour& from, ShownOn where) {
        if (!from.stave || !IsOfSameInstrument(*from.stave, state)) return;
        const bool isFromBelow = where == ShownOn::StaveAbove;
        // The view is turned round: the host's own stave is now the one that the guest goes to, so
        // OffsetAsGuest can be used again. It reads nothing but the stave of this.
        const Neighbour here{static_cast<const Stave*>(state.GetStave()), isFromBelow ? 1 : -1};
        for (const NoteRest* const guest : FindNotesBeside(host, *from.stave, state, where)) {
            const bool isLower = IsGuestLower(*guest, *host.noteRest);
            // The guest's stem points away from the host, opposite to the host's in OffsetAsGuest.
            const ChordLayout chord = LayOutChord(*guest, state, styles_, StemsAwayFrom(!isLower));
            if (HidesDots(chord, host))
                end = std::max(end, OffsetAsGuest(chord, here, state) + chord.headWidth);
        }
    };
    passGuests(above_, ShownOn::StaveBelow);
    passGuests(below_, ShownOn::StaveAbove);
    return end;
}
