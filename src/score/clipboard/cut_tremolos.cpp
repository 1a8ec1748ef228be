/*
 * Replaces pairs of chords joined by a tremolo that would straddle a barline once the music has
 * moved by a time, with shorter pairs that fit bar by bar. The partner of each such chord is
 * looked up, the moved start and end are compared by bar, and new pieces are built where they
 * differ. The pieces keep the time of the source, so whoever pastes them still adds the move. The
 * result is the full list of entries with the pieces in it, or an empty list when nothing was cut.
 */
#include "score/clipboard/cut_tremolos.h"

#include "score/edit_context.h"
#include "score/music.h"
#include "score/notes/duration.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <map>

namespace {

using Entries = std::vector<PasteSelection>;

// The one that a tremolo leads to; none when it has another length. Entries of one bar of a stave
// stand together.
size_t FindSecondChord(const Entries& entries, size_t first) {
    const PasteSelection& entry = entries[first];
    const auto& chord = static_cast<const NoteRest&>(*entry.item);
    for (size_t i = first + 1; i < entries.size(); ++i) {
        const PasteSelection& other = entries[i];
        if (other.stave != entry.stave || other.bar != entry.bar) break;
        const NoteRest* const second = other.GetChord();
        // The first chord of the same voices that starts where this one ends settles the search:
        // with another length it is no partner, and looking further would be pointless.
        if (second && second->Voices() == chord.Voices() &&
            other.GetStart() == entry.GetStart() + chord.GetDuration())
            return second->GetDuration() == chord.GetDuration() ? i : entries.size();
    }
    return entries.size();
}

void AddPiece(const PasteSelection& whole, int32_t start, int duration, bool isFirst, bool isLast,
              Entries& pieces) {
    auto piece = std::make_shared<NoteRest>(static_cast<const NoteRest&>(*whole.item));
    piece->StorePosition(static_cast<int16_t>(start - whole.barStart));
    piece->StoreDuration(duration);
    // Articulations stay on the pair that begins the tremolo, and ties on the very last piece:
    // each other piece is followed by a further piece, not by the tied note.
    if (!isFirst) piece->SetArtic(0, BarEditContext(EditContext(), 0));
    if (!isLast)
        for (Note& note : piece->BuildNotes())
            note.SetTied(false);
    pieces.push_back(whole);
    pieces.back().item = std::move(piece);
}

// In each bar both chords last half of the time, as one or several tremolos.
Entries Cut(const Music& music, const PasteSelection& first, const PasteSelection& second,
            int32_t way) {
    Entries pieces;
    const int32_t start = first.GetStart();
    const int32_t end = second.GetEnd();
    for (int32_t at = start; at < end;) {
        // The move serves just to find the bar; at itself stays in the time of the source.
        const BarPlace place = music.PositionToBar(at + way);
        const int length = place.bar <= music.GetNumBars() ? music.GetBarLength(place.bar)
                                                           : music.GetLengthOfNewBars();
        const int room = std::min(end - at, length - place.position);
        NoteValue value = NoteValue::FromDuration(room / 2);
        // One dot at most, so a pair can be shorter than the room. If half of 14 sixteenths comes
        // out as a double-dotted quarter, each chord gets 6, and the next turn fills the 2 that
        // remain.
        value.dots = std::min(value.dots, 1);
        const int half = value.Duration();
        if (2 * half > room) return {};
        AddPiece(first, at, half, at == start, false, pieces);
        AddPiece(second, at + half, half, at == start, at + 2 * half == end, pieces);
        at += 2 * half;
    }
    return pieces;
}

} // namespace

Entries CutTremolosAtBarlines(const Music& music, const Entries& entries, int32_t way) {
    std::map<size_t, Entries> cut; // by what they take the place of
    for (size_t i = 0; i < entries.size(); ++i) {
        const NoteRest* const chord = entries[i].GetChord();
        if (!chord || chord->DoubleTremolos() == 0) continue;
        const size_t second = FindSecondChord(entries, i);
        if (second == entries.size()) continue;
        const int32_t start = entries[i].GetStart() + way;
        // The end is exclusive. In bars of 1024, a tremolo from 512 to 1024 has its last moment at
        // 1023 and stays whole.
        const int32_t last = entries[second].GetEnd() + way - 1;
        if (music.PositionToBar(start).bar == music.PositionToBar(last).bar) continue;
        Entries pieces = Cut(music, entries[i], entries[second], way);
        if (pieces.empty()) continue;
        cut[i] = std::move(pieces);
        // An empty list makes the loop below drop the second chord: its pieces already stand where
        // the first one was.
        cut[second] = {};
    }
    Entries all;
    for (size_t i = 0; !cut.empty() && i < entries.size(); ++i) {
        const auto found = cut.find(i);
        if (found == cut.end())
            all.push_back(entries[i]);
        else
            all.insert(all.end(), found->second.begin(), found->second.end());
    }
    return all;
}
