/*
 * Writes played notes into the score, one voice and one bar at a time. WriteBar sets the limits of
 * the bar and the voice mask that the other steps read, cuts the notes into chords wherever
 * something begins or ends, empties the voice, and writes each region, a tuplet or the space
 * between tuplets, as rests, grace notes and tied pieces. These gather in items_ until PutIntoBar
 * spells them and hands them to the bar. What goes on beyond the bar is returned as continuations,
 * ready for the next one.
 */
#include "transcription/score_writer.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/notes/chord_mark.h"
#include "score/notes/note_rest.h"
#include "score/notes/pitch_spelling.h"
#include "score/options/renotation_options.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "transcription/drum_places.h"

#include <algorithm>
#include <map>

// What sounds from one place to the next at which something begins or ends.
struct ScoreWriter::Chord {
    struct Member {
        const PlayedNote* played;
        int32_t playedLength; // its share
        bool isTied;
    };

    int32_t start;
    int32_t end;
    std::vector<Member> notes;
};

// A tuplet, or what lies between two of them. Written positions count from the start of the bar, or
// of the tuplet.
struct ScoreWriter::Region {
    int32_t start;
    int32_t end;
    // Null between tuplets; otherwise it points into the caller's list, which has to outlive the
    // region.
    const HeardTuplet* tuplet;
    RhythmNotation notation;
    // For a tuplet its whole written length; how long it sounds is end minus start.
    int writtenEnd;

    int ToWritten(int32_t time, int32_t barStart) const;
    int32_t ToTime(int written, int32_t barStart) const {
        return tuplet ? tuplet->start + tuplet->ToTime(written) : barStart + written;
    }
};

namespace {

// Times in tuplets are rounded: the written place is the round number beside it.
int NudgeToValue(int written) {
    // Looks for a multiple of a plain or dotted unit, from 1024 and 1536 down to 16 and 24, at
    // most 2 away: 127 becomes 128, and 40 stays as it is. All units are multiples of 8, so no
    // more than one such number is in reach.
    for (int code = 10; code >= 4; --code)
        for (const int unit : {1 << code, 3 << (code - 1)})
            for (const int distance : {0, 1, -1, 2, -2})
                if ((written + distance) % unit == 0) return written + distance;
    return written;
}

} // namespace

int ScoreWriter::Region::ToWritten(int32_t time, int32_t barStart) const {
    if (!tuplet) return std::clamp(time, start, end) - barStart;
    // The end is taken as it is, so that rounding can't leave a gap before it.
    if (time >= end) return writtenEnd;
    return std::min(NudgeToValue(tuplet->ToWritten(std::max(time, start) - start)), writtenEnd);
}

std::vector<ScoreWriter::Chord> ScoreWriter::MakeChords(const PlayedNotes& notes,
                                                        const HeardTuplets& tuplets) const {
    std::vector<int32_t> cuts{barStart_, barEnd_};
    const auto cut = [&](int32_t position) {
        if (barStart_ < position && position < barEnd_) cuts.push_back(position);
    };
    for (const PlayedNote& note : notes) {
        cut(note.start);
        cut(note.GetEnd(barEnd_));
    }
    for (const HeardTuplet& tuplet : tuplets) {
        cut(tuplet.start);
        cut(tuplet.GetEnd());
    }
    std::ranges::sort(cuts);
    const auto unique = std::ranges::unique(cuts);
    cuts.erase(unique.begin(), unique.end());

    std::vector<Chord> chords;
    size_t first = 0; // those before it are over
    for (size_t i = 0; i + 1 < cuts.size(); ++i) {
        Chord chord{cuts[i], cuts[i + 1], {}};
        while (first < notes.size() && !notes[first].SoundsAt(chord.start))
            ++first;
        // The notes have to be sorted by start, as the loop stops at the first that begins later.
        for (size_t j = first; j < notes.size() && notes[j].start <= chord.start; ++j) {
            const PlayedNote& note = notes[j];
            if (!note.SoundsAt(chord.start)) continue;
            const bool isTied = !note.isEnded || note.GetEnd() > chord.end;
            const int32_t before = chord.start - note.start;
            // The key went down later than the start by the shift, so less has sounded by now:
            // start 0, shift 10 and a played length of 300 leave 300 - 246 = 54 for a chord at
            // 256.
            const int32_t sounded = before > 0 ? before - note.shift : 0;
            int32_t share = note.isEnded ? std::max(note.playedLength - sounded, 0) : 0;
            // A tied share can't be longer than the chord; the last one keeps all that is left,
            // even beyond the chord's end, which AddArticulation can take for tenuto.
            if (isTied)
                share = note.isEnded ? std::min(share, chord.end - chord.start)
                                     : chord.end - chord.start;
            chord.notes.push_back({&note, share, isTied});
        }
        if (!chord.notes.empty()) chords.push_back(std::move(chord));
    }
    return chords;
}

std::vector<ScoreWriter::Region> ScoreWriter::MakeRegions(const Voice& voice,
                                                          const HeardTuplets& tuplets) const {
    const int barIndex = music_.PositionToBar(barStart_).bar;
    const int length = barEnd_ - barStart_;
    const RhythmNotation byBeats(music_.GetMeter(barIndex), length);
    std::vector<Region> regions;
    int32_t from = barStart_;
    // What was left of the voice fills it up to the start.
    if (start_ > barStart_ &&
        voice.stave.GetBarAt(barIndex)->FindNoteRestItem(0, static_cast<uint8_t>(1 << voice.voice)))
        from = start_;
    for (const HeardTuplet& tuplet : tuplets) {
        if (tuplet.start < from) continue;
        if (from < tuplet.start)
            regions.push_back({from, tuplet.start, nullptr, byBeats, tuplet.start - barStart_});
        const int written = tuplet.left * tuplet.GetUnit();
        regions.push_back(
            {tuplet.start, tuplet.GetEnd(), &tuplet, RhythmNotation::InTuplet(written), written});
        from = tuplet.GetEnd();
    }
    if (from < barEnd_) regions.push_back({from, barEnd_, nullptr, byBeats, length});
    return regions;
}

void ScoreWriter::Put(std::shared_ptr<Item> item) {
    items_.push_back(std::move(item));
}

void ScoreWriter::WriteRests(const Region& region, int from, int to) {
    // Rounding can leave a gap of 1, which is no rest; chords that follow directly leave none.
    if (to - from <= 1) return;
    for (const RhythmNotation::Piece& rest :
         region.notation.GetRests(from, to, RhythmNotation::DottedBeats::Joined)) {
        // The rest stands where it sounds but keeps its written duration, and in a tuplet these
        // are different measures.
        const int32_t position = region.ToTime(rest.position, barStart_) - barStart_;
        Put(std::make_shared<NoteRest>(static_cast<int16_t>(position), voices_,
                                       rest.value.Duration()));
    }
}

// The longest and the shortest touch tell; what is tied is neither.
void ScoreWriter::AddArticulation(const Chord& chord, NoteRest& noteRest) const {
    if (!hearsTouch_) return;
    const auto written = static_cast<float>(chord.end - chord.start);
    float ratio = 1;
    for (const Chord::Member& member : chord.notes) {
        // One note that is tied, continued or begun earlier leaves the whole chord without a mark.
        if (member.isTied || member.played->isContinuation || member.played->start < chord.start)
            return;
        const float own = static_cast<float>(member.playedLength) / written;
        // The share farthest from the chord's length decides: 100 and 240 in a chord of 256 give
        // about 0.39 and 0.94, so 0.39 is tested.
        if (std::abs(own - 1) > std::abs(ratio - 1)) ratio = own;
    }
    const BarEditContext unrecorded(EditContext(), 0);
    if (options_.staccato && ratio < options_.staccatoThreshold)
        noteRest.SetArtic(ChordMark::Staccato, unrecorded);
    else if (options_.tenuto && ratio > options_.tenutoThreshold)
        noteRest.SetArtic(ChordMark::Tenuto, unrecorded);
}

void ScoreWriter::WriteGraceNotes(const Chord& chord, int position) {
    std::map<int32_t, std::shared_ptr<NoteRest>> chords; // by when they were played
    for (const Chord::Member& member : chord.notes) {
        // Only the chord where a note begins gets its grace notes, so a tied note doesn't bring
        // them twice.
        if (member.played->start != chord.start || member.played->isContinuation) continue;
        for (const auto& [time, note] : member.played->graceNotes) {
            // Grace notes of different members played at the same time share one small chord, and
            // the map keeps the chords in order of time.
            std::shared_ptr<NoteRest>& small = chords[time];
            if (!small) {
                constexpr int kQuaver = 128;
                small =
                    std::make_shared<NoteRest>(static_cast<int16_t>(position), voices_, kQuaver);
                small->StoreGraceNote(true);
            }
            small->BuildNotes().Insert(Note(note));
        }
    }
    for (auto& [time, small] : chords)
        Put(std::move(small));
}

void ScoreWriter::WriteChord(const Region& region, const Chord& chord, int from, int to) {
    const std::vector<RhythmNotation::Piece> pieces = region.notation.SplitNote(from, to);
    for (size_t i = 0; i < pieces.size(); ++i) {
        const RhythmNotation::Piece& piece = pieces[i];
        const bool isLast = i + 1 == pieces.size();
        const int duration = piece.value.Duration();
        const int32_t start = region.ToTime(piece.position, barStart_);
        const int32_t before = start - region.ToTime(pieces[0].position, barStart_);
        if (i == 0) WriteGraceNotes(chord, start - barStart_);
        auto noteRest =
            std::make_shared<NoteRest>(static_cast<int16_t>(start - barStart_), voices_, duration);
        NoteList& notes = noteRest->BuildNotes();
        for (const Chord::Member& member : chord.notes) {
            const PlayedNote& played = *member.played;
            const bool isKnown = std::ranges::any_of(
                notes, [&](const Note& other) { return other.Chrom2() == played.GetPitch(); });
            // Two keys of the same pitch become one note, and notes beyond the limit are dropped.
            if (isKnown || notes.Count() == NoteRest::kMaxNotes) continue;
            Note note = played.note;
            const int shift = chord.start == played.start ? played.shift : 0;
            // What the earlier pieces have used up is taken off: a share of 600 with a shift of
            // 10, in pieces of 512 and 128, gives 512 and then 600 - 502 = 98.
            const int32_t sounded = i > 0 ? before - shift : 0;
            const int32_t rest = std::max(member.playedLength - sounded, 0);
            note.SetLiveDuration(isLast ? rest : std::min(rest, duration));
            note.SetLiveStart(i == 0 ? shift : 0);
            note.SetLiveFlag(Note::UseLiveDuration, true);
            note.SetLiveFlag(Note::UseLiveStart, true);
            if (!isLast || member.isTied) note.SetTied(true);
            notes.Insert(std::move(note));
        }
        // A chord in several pieces gets no articulation, since none of them has the whole length.
        if (pieces.size() == 1) AddArticulation(chord, *noteRest);
        Put(std::move(noteRest));
    }
}

void ScoreWriter::WriteRegion(const Region& region, const std::vector<Chord>& chords) {
    if (region.tuplet) Put(MakeTuplet(music_, *region.tuplet, barStart_, voices_));
    int written = region.ToWritten(region.start, barStart_);
    for (const Chord& chord : chords) {
        // MakeChords has cut at both edges of a tuplet, so a chord that begins in one also ends in
        // it.
        if (chord.start < region.start || chord.start >= region.end) continue;
        const int from = region.ToWritten(chord.start, barStart_);
        const int to = region.ToWritten(chord.end, barStart_);
        // A chord that rounding has shrunk to nothing is skipped; the place reached stays behind,
        // so a later WriteRests accounts for the gap.
        if (to <= from) continue;
        WriteRests(region, written, from);
        WriteChord(region, chord, from, to);
        written = to;
    }
    WriteRests(region, written, region.writtenEnd);
}

std::shared_ptr<Tuplet> ScoreWriter::MakeTuplet(const Music& music, const HeardTuplet& tuplet,
                                                int32_t barStart, uint8_t voice) {
    const HouseStyle& styles = music.GetHouseStyle();
    return std::make_shared<Tuplet>(static_cast<int16_t>(tuplet.start - barStart), voice,
                                    tuplet.left, tuplet.right, tuplet.GetUnit(),
                                    styles.LineStyles().Find(StyleIds::LineStaffTuplet),
                                    styles.TextStyles().Find(StyleIds::TextStaffTuplets));
}

// Spelled in order, since each chord hears the accidentals before it.
void ScoreWriter::PutIntoBar(const Voice& voice, Bar& bar) {
    const int barIndex = bar.GetIndex();
    StaveState state = voice.stave.GetPartStateAtBar(PartSelection(), barIndex, 0);
    std::vector<NoteRest*> added;
    for (std::shared_ptr<Item>& item : items_) {
        NoteRest* const noteRest = As<NoteRest>(item);
        if (noteRest && noteRest->HasNotes()) {
            state.ReachPosition(noteRest->Position());
            NoteList& notes = noteRest->BuildNotes();
            if (voice.drums) {
                for (Note& note : notes)
                    voice.drums->Write(note, state);
                notes.Sort();
            } else {
                FitNotes(state, notes);
            }
        }
        if (edit_.IsRecording())
            bar.InsertItem(std::move(item), edit_, false);
        else
            bar.AddItem(std::move(item));
        if (!noteRest) continue;
        if (noteRest->HasNotes()) state.TakeAccidentals(*noteRest);
        added.push_back(noteRest);
    }
    BarEditor editor(bar, music_.GetMeter(barIndex), edit_);
    // Beams are left until everything is in the bar, and only notes shorter than a crotchet ask
    // for them.
    for (NoteRest* const noteRest : added)
        if (noteRest->HasNotes() && noteRest->GetDuration() < kQuarterNote)
            editor.UpdateBeams(*noteRest);
    items_.clear();
}

PlayedNotes ScoreWriter::WriteBar(const Voice& voice, int barIndex, const PlayedNotes& notes,
                                  const HeardTuplets& tuplets) {
    // These fields describe the bar at hand and are read by the steps below, so they have to be
    // set first.
    barStart_ = music_.GetBarStartPosition(barIndex);
    barEnd_ = barStart_ + music_.GetBarLength(barIndex);
    voices_ = static_cast<uint8_t>(1 << voice.voice);
    // Where drum notes are joined, played lengths bring no staccato or tenuto.
    hearsTouch_ = !voice.drums || !options_.joinNotesOnDrumStaves;
    const std::vector<Chord> chords = MakeChords(notes, tuplets);
    // Without a chord the bar stays untouched, its old music included.
    if (!chords.empty()) {
        // Has to come before MakeRegions, which looks for a chord or rest still in the voice: once
        // the voice is cleared, one that is found is music from before the recording.
        ClearVoice(voice.stave, voice.voice, barIndex);
        for (const Region& region : MakeRegions(voice, tuplets))
            WriteRegion(region, chords);
        PutIntoBar(voice, *voice.stave.GetBarAt(barIndex));
    }

    PlayedNotes later;
    for (const PlayedNote& note : notes) {
        if (note.start >= barEnd_) {
            later.push_back(note);
        } else if (note.GetEnd(barEnd_) > barEnd_ || !note.isEnded) {
            PlayedNote rest = note;
            const int32_t written = barEnd_ - note.start;
            rest.start = barEnd_;
            rest.shift = 0;
            rest.before += written;
            rest.isContinuation = true;
            rest.isStartQuantised = true;
            // A key still down has no final length yet, so its lengths stay as they are.
            if (note.isEnded) {
                rest.length -= written;
                // With a bar from 0 to 1024, a note at 768 with length 512, played length 480 and
                // shift 20 goes on at 1024 with length 256 and played length 480 - 256 + 20 = 244.
                // The shift is added back because the key came down that much later.
                rest.playedLength = std::max(note.playedLength - written + note.shift, 1);
            }
            later.push_back(std::move(rest));
        }
    }
    return later;
}

// What sounds where the recording begins is cut there.
void ScoreWriter::EndNotesAtStart(Bar& bar, uint8_t voice) const {
    const int32_t start = start_ - bar.GetStartPosition();
    // Does nothing unless the recording begins in this bar.
    if (start < 0 || start >= bar.GetLength()) return;
    const auto findBefore = [&](const Bar& where, int position) {
        return where.FindNoteRest(static_cast<int16_t>(position), voice);
    };
    // At the very start of a bar, what leads there stands in the bar before; the first bar has
    // none.
    Bar& barBefore =
        start > 0 || bar.GetIndex() <= 1 ? bar : *bar.GetStave().GetBarAt(bar.GetIndex() - 1);
    const int end = &barBefore == &bar ? start : barBefore.GetLength();
    const NoteRest* const before = findBefore(barBefore, end);
    if (!before) return;
    if (barBefore.GetNoteRestEnd(*before) > end)
        BarEditor(bar, music_.GetMeter(bar.GetIndex()), edit_).SplitAt(start, voice);
    // Looked up again, as the split may have put another chord there; its ties go, since what they
    // lead to is about to be cleared.
    if (NoteRest* const last = findBefore(barBefore, end))
        last->RemoveAllTies(barBefore.Context(edit_));
}

void ScoreWriter::ClearVoice(Stave& stave, int voice, int barIndex) {
    Bar& bar = *stave.GetBarAt(barIndex);
    const auto voices = static_cast<uint8_t>(1 << voice);
    // Cut first: a note across the start would otherwise count as before it and be kept whole.
    EndNotesAtStart(bar, voices);
    // A copy, since removing items changes the list that is walked.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
        const bool isMusic = item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet ||
                             item->TypeId() == TypeCode::Slur;
        // A bar rest goes even if it begins before the start, as it stands for the whole bar.
        const bool isBefore = item->TypeId() != TypeCode::BarRest && item->GetStart() < start_;
        if (!isMusic || item->Voices() != voices || isBefore) continue;
        if (edit_.IsRecording())
            bar.RemoveItem(*item, edit_);
        else
            bar.DeleteItemNoUndo(*item);
    }
}

void ScoreWriter::FillBar(Stave& stave, int barIndex, uint8_t voices) {
    Bar& bar = *stave.GetBarAt(barIndex);
    const bool hasMusic = std::ranges::any_of(bar.Items(), [&](const Item* item) {
        return item->SharesVoice(voices) && (item->IsMainRhythm() || item->IsRhythmic());
    });
    // The mask may name several voices; the rest for the full bar is added only when none of them
    // has music.
    if (!hasMusic) bar.AddItemUndoable(std::make_shared<BarRest>(bar.GetLength()), edit_);
    if (start_ <= bar.GetStartPosition()) return;
    // Rests follow what was left of the voices.
    for (const uint8_t voice : {1, 2, 4, 8})
        if (bar.FindNoteRestItem(0, voice))
            BarEditor(bar, music_.GetMeter(barIndex), edit_).SplitAt(bar.GetLength(), voice);
}

void ScoreWriter::RemoveTie(const Stave& stave, const TimingState::RemovedTail& tail) {
    const BarPlace place = music_.PositionToBar(tail.position);
    // A tie comes over from the bar before only at position 0, and the first bar has none before
    // it.
    if (place.position != 0 || place.bar <= 1) return;
    Bar& bar = *stave.GetBarAt(place.bar - 1);
    for (Item* const item : bar.Items()) {
        auto* chord = As<NoteRest>(item);
        if (!chord || bar.GetNoteRestEnd(*chord) != bar.GetLength()) continue;
        for (int i = 0; i < chord->NoteCount(); ++i) {
            const Note& note = chord->Notes()[i];
            if (!note.IsTied() || note.Chrom2() != tail.pitch) continue;
            Note held = note;
            held.SetTied(false);
            // The note takes over what the tail sounded, so 256 and a tail of 20 make 276.
            held.SetLiveDuration(note.LiveDuration() + tail.playedLength);
            chord->ReplaceNote(i, held, bar.Context(edit_));
            return;
        }
    }
}
