/*
 * Writes planned streams into the bars of a score. The constructor fixes one offset between the
 * positions of the streams and those of the score, and everything later relies on it. Write adds
 * the bunched streams as secondary assignments, sorts by stave, and for each assignment clears the
 * voice if it is primary, writes tuplets and chords, and then the signs that belong to them.
 * Primary streams take their place without asking, while secondary ones ask HasRoom first, so a
 * voice's primary stream has to come before them. WriteTempo is a separate step that uses the same
 * offset and range.
 */
#include "arranging/arrangement_writer.h"

#include "core/progress_callback.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/bars/changed_bars.h"
#include "score/clipboard/same_kind.h"
#include "score/edits/item_placer.h"
#include "score/edits/note_entry.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/instrument.h"
#include "score/lines/lines_over_bars.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"
#include "transcription/pending_item_list.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr int kProgressBefore = 10; // the planning
constexpr int kProgressOfWriting = 90;

uint8_t MaskOf(int voice) {
    return static_cast<uint8_t>(1 << voice);
}

// "~C 64,127" is the pedal of a piano.
bool IsOrderToInstrument(const Item& item) {
    // The type is tested first, because the cast relies on it.
    return item.TypeId() == TypeCode::Text &&
           static_cast<const Text&>(item).GetStyledString().GetText().StartsWith(u"~");
}

// Signs that stand at notes go with the music. Clefs, keys and the like belong to their stave.
bool GoesWithMusic(const Item& item) {
    // Asked first, so that such a text stays behind even if it is voiced.
    if (IsOrderToInstrument(item)) return false;
    return item.IsVoiced() || item.TypeId() == TypeCode::GuitarFrame ||
           item.TypeId() == TypeCode::Graphic;
}

// Words are for singers, and for staves of nobody in particular.
bool TakesLyrics(const Stave& stave) {
    const Instrument* const player = stave.GetInstrument();
    const BracketKind* const group = player ? player->GetBracketGroup() : nullptr;
    return !group || group->kind == BracketKind::None || group == FindBracketKind(u"SingerBracket");
}

// A voice here is full of rests: a place is free when no note sounds there.
bool HasNoteAt(const Bar& bar, uint8_t voice, int16_t position) {
    const Item* const there = bar.FindNoteRestCovering(position, voice);
    const auto* chord = As<NoteRest>(there);
    return chord && chord->HasNotes();
}

// A note of a line that the instrument doesn't have goes to its nearest octave that it has.
int GetOctavesIntoRange(int pitch, const Stave& stave) {
    const Instrument* const player = stave.GetInstrument();
    if (!player) return 0;
    const int lowest = player->GetLimit(Instrument::Limit::Bottom);
    const int highest = player->GetLimit(Instrument::Limit::Top);
    // In a range narrower than an octave, a shift by whole octaves could jump from one side to the
    // other, so the pitch is left as it is.
    if (highest - lowest < kQuarterTonesInOctave) return 0; // nothing is known
    // Rounded up to whole octaves. With 24 quarter tones in an octave, a pitch 5 below the lowest
    // gives (5 + 23) / 24 = 1, and one 25 below gives 48 / 24 = 2.
    if (pitch < lowest) return (lowest - pitch + kQuarterTonesInOctave - 1) / kQuarterTonesInOctave;
    if (pitch > highest)
        return -((pitch - highest + kQuarterTonesInOctave - 1) / kQuarterTonesInOctave);
    return 0;
}

// The first test finds a note that is held into the stretch, the second those that begin inside
// it. The end itself is excluded, so a note that begins there is no obstacle. Grace notes are
// passed over in the second test, as they take no time of their own.
bool HasNotesIn(const Bar& bar, uint8_t voice, int from, int to) {
    if (HasNoteAt(bar, voice, static_cast<int16_t>(from))) return true;
    return std::any_of(bar.Items().begin(), bar.Items().end(), [&](const Item* item) {
        const auto* chord = As<NoteRest>(item);
        return chord && item->SharesVoice(voice) && chord->HasNotes() && !chord->IsGraceNote() &&
               item->Position() >= from && item->Position() < to;
    });
}

// Where a stream's notes stand in the score.
struct WrittenNote {
    int32_t start;
    int32_t end;
    bool isHeldOver; // by a tie
};

// The end is excluded: a note from 0 to 256 covers 255, but not 256.
bool IsWithin(const std::vector<WrittenNote>& notes, int32_t position) {
    return std::ranges::any_of(notes, [&](const WrittenNote& note) {
        return position >= note.start && position < note.end;
    });
}

// A note that a tie leads to only sounds on, so no syllable can begin there.
bool BeginsNote(const std::vector<WrittenNote>& notes, int32_t position) {
    return std::ranges::any_of(
        notes, [&](const WrittenNote& note) { return position == note.start && !note.isHeldOver; });
}

// A line that ends on a note needs one at both ends; the other signs need one only where they
// start.
bool HasItsNotes(const Item& sign, int32_t start, const std::vector<WrittenNote>& written) {
    const auto* const line = As<Line>(sign);
    return IsWithin(written, start) &&
           (!line || !EndsOnNote(*line) || IsWithin(written, start + line->GetDuration()));
}

// Words above a stave are those of its upper voice, which leaves the common ones to the others
// there. Answers from where on, after a position or there.
int32_t FindOwnWords(const std::vector<const PendingItem*>& signs, int32_t position) {
    // INT32_MAX stands for no such words. The positions are those of the stream, so the caller
    // adds the offset before it compares them with written notes.
    int32_t first = INT32_MAX;
    for (const PendingItem* const sign : signs)
        if (As<LyricItem>(sign->GetItem()) && sign->GetItem().GetDy({}) > 0 &&
            sign->position >= position)
            first = std::min(first, sign->position);
    return first;
}

// A syllable that was held over more notes than those before the end.
void EndSyllable(LyricItem& syllable, int32_t start, int32_t end,
                 const std::vector<WrittenNote>& notes) {
    // One note can't be shortened, and a syllable that is over before the end needs no change.
    if (syllable.GetNumNotes() <= 1 || start + syllable.GetDuration() < end) return;
    int count = 0;
    for (const WrittenNote& note : notes) {
        if (note.start < start || note.start >= end) continue;
        // The last note that counts sets the duration, so the notes have to be in ascending order.
        // With notes at 0, 256 and 512, a syllable from 0 that is cut at 512 gets two notes and a
        // duration of 256: the distance to its last note, not to the end of it.
        syllable.SetDurationRaw(note.start - start);
        ++count;
    }
    syllable.SetNumNotes(count, BarEditContext(EditContext(), 0));
}

} // namespace

ArrangementWriter::ArrangementWriter(Music& music, const EditContext& edit, BarPlace target,
                                     int32_t earliest, int32_t latest)
    : music_(music), edit_(edit) {
    // The end of a bar is the same place as the start of the next, which is the form that the sums
    // below can use.
    if (target.position == kBarEnd) target = {target.bar + 1, 0};
    start_ = music.GetBarStartPosition(target.bar) + std::max<int>(target.position, 0);
    // Music from 1024 to 2048 that is written at 3072 gets an offset of 2048, and ends at 4096.
    // The end is excluded.
    offset_ = start_ - earliest;
    end_ = latest + offset_;
}

// What was there in the voice goes, with the signs that stand at its notes.
void ArrangementWriter::ClearBar(Bar& bar, int voice, int from, int to) {
    const uint8_t mask = MaskOf(voice);
    // A bar that is covered whole is emptied item by item. In one that is covered in part the
    // notes stay at first, and the rest inserted at the end takes their place, so that the bar's
    // rhythm keeps adding up.
    const bool isWhole = from <= 0 && to >= bar.GetLength();
    // Walks a copy, since RemoveItem changes the bar's own list.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
        const bool isNote = item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet;
        // Signs may stand before the first place of a bar or at its end. They count as standing at
        // the nearest place inside, or clearing the whole bar would leave them behind.
        const int position = std::clamp<int>(item->Position(), 0, bar.GetLength() - 1);
        // Items of all voices go with voice 0 alone; clearing another voice must not take them
        // from it.
        const bool isOurs = item->Voices() == mask || (voice == 0 && item->Voices() == kAllVoices);
        if (item->IsVoiced() && isOurs && position >= from && position < to && (isWhole || !isNote))
            bar.RemoveItem(*item, edit_);
    }
    if (isWhole) {
        // Only voice 0 gets a bar rest. Another voice simply disappears from the bar until notes
        // are written there.
        if (voice == 0) bar.AddItemUndoable(std::make_shared<BarRest>(bar.GetLength()), edit_);
        return;
    }
    // A voice that has nothing in this bar needs no clearing, and a rest would only bring it into
    // being.
    if (!bar.FindNextItem(0, TypeCode::NoteRest, Bar::Filter::All, mask)) return;
    const NoteRest rest(static_cast<int16_t>(from), mask);
    BarEditor(bar, music_.GetMeter(bar.GetIndex()), edit_).InsertSpan(rest, to - from, false);
}

void ArrangementWriter::ClearVoice(Stave& stave, int voice) {
    // The place before the end decides, so music that stops at a barline leaves the next bar
    // alone. This needs a range that isn't empty, which Write makes sure of.
    const int last = music_.PositionToBar(end_ - 1).bar;
    for (int index = music_.PositionToBar(start_).bar; index <= last; ++index) {
        const int32_t barStart = music_.GetBarStartPosition(index);
        const int length = music_.GetBarLength(index);
        // The range is cut to this bar and counted from its start. For a bar from 1024 with a
        // length of 1024, a range from 1280 to 3072 clears 256 to 1024.
        ClearBar(*stave.GetBarAt(index), voice, std::max(start_ - barStart, 0),
                 std::min(end_ - barStart, length));
    }
}

bool ArrangementWriter::HasRoom(const StreamAssignment& assignment, int32_t start,
                                int32_t end) const {
    // Its voice was cleared for it, so there is nothing to ask.
    if (assignment.isPrimary) return true;
    const Stave& stave = music_.GetStaveAt(assignment.stave);
    while (start < end) {
        const BarPlace place = music_.PositionToBar(start);
        const Bar* const bar = stave.GetBarAt(place.bar);
        if (!bar) return true; // the score will grow
        // Where the stretch ends inside this bar. From 768 to 1280 in bars of 1024, the first
        // round looks at 768 to 1024 and moves the start on by 256, and the second looks at 0 to
        // 256 of the next bar.
        const int behind = std::min(place.position + end - start, music_.GetBarLength(place.bar));
        if (HasNotesIn(*bar, MaskOf(assignment.voice), place.position, behind)) return false;
        start += behind - place.position;
    }
    return true;
}

bool ArrangementWriter::HasRoom(const StreamAssignment& assignment,
                                const PendingItem& chord) const {
    const int32_t start = chord.position + offset_;
    // At least one unit long, or the loop would look at nothing for a chord without duration and
    // always find room.
    return HasRoom(assignment, start, std::max(chord.GetEndInMusic() + offset_, start + 1));
}

// That of the note behind it, to which ties lead.
bool ArrangementWriter::HasRoomForNext(const StreamAssignment& assignment,
                                       const PendingItem& chord) const {
    const int32_t end = chord.GetEndInMusic();
    // Only a chord that begins exactly where this one ends can take over its ties. If there is
    // none, or its place is taken, the answer is false and WriteChord unties the notes.
    return std::ranges::any_of(assignment.stream->Items(), [&](const PendingItem& next) {
        return next.position == end && next.GetNoteRest() && next.GetNoteRest()->HasNotes() &&
               HasRoom(assignment, next);
    });
}

// False when it would cross a barline here.
bool ArrangementWriter::WriteTuplet(const StreamAssignment& assignment, const Tuplet& tuplet,
                                    int32_t start) {
    const BarPlace place = music_.PositionToBar(start);
    const int end = place.position + tuplet.GetLength();
    // Ending on the barline itself is allowed.
    if (end > music_.GetBarLength(place.bar)) return false;
    Bar& bar = *music_.GetStaveAt(assignment.stave).GetBarAt(place.bar);
    if (!HasRoom(assignment, start, start + tuplet.GetLength())) return false;
    // The stream keeps its own tuplet, with its position and voice; only the copy is adapted to
    // the score.
    auto copy = std::static_pointer_cast<Tuplet>(tuplet.Clone());
    copy->StorePosition(place.position);
    copy->StoreVoices(MaskOf(assignment.voice));
    BarEditor editor(bar, music_.GetMeter(place.bar), edit_);
    return editor.PlaceTuplet(std::move(copy)) != nullptr;
}

void ArrangementWriter::WriteChord(const StreamAssignment& assignment, const PendingItem& event) {
    const int32_t start = event.position + offset_;
    Stave& stave = music_.GetStaveAt(assignment.stave);
    NoteRest written(*event.GetNoteRest());
    written.StoreVoices(MaskOf(assignment.voice));
    // A tie in a bunched stream would otherwise lead to a note that belongs to another stream, or
    // to none.
    const bool keepsTies = assignment.isPrimary || HasRoomForNext(assignment, event);
    NoteList& notes = written.BuildNotes();
    // From the last note to the first, because RemoveAt moves up those behind it.
    for (int i = notes.Count() - 1; i >= 0; --i) {
        if (!keepsTies) notes[i].SetTied(false);
        const int pitch = notes[i].Chrom2() + assignment.chromTransposition;
        const int octaves = GetOctavesIntoRange(pitch, stave);
        // Steps and quarter tones move by the same number of octaves, 7 of the one for 24 of the
        // other, so the note keeps its spelling.
        const int step = notes[i].Diat() + assignment.diatTransposition + octaves * kStepsInOctave;
        if (step < 0 || step > kHighestStep)
            notes.RemoveAt(i);
        else
            notes[i].SetPitch(step, pitch + octaves * kQuarterTonesInOctave);
    }
    // With no note left, nothing is inserted and the voice stays as it was there.
    if (notes.IsEmpty()) return;
    NoteEntry(music_, stave, edit_, NoteEntry::Spelling::AsGiven).InsertNoteRest(written, start);
}

// What the note before a place holds on to isn't written.
void ArrangementWriter::EndTies(const StreamAssignment& assignment, int32_t end) {
    // The place before the end is looked up, not the end: at a barline this gives the earlier bar,
    // where the tied note is.
    const BarPlace last = music_.PositionToBar(end - 1);
    Bar& bar = *music_.GetStaveAt(assignment.stave).GetBarAt(last.bar);
    // Counted from the start of that same bar, so it can be equal to the bar's length.
    const auto behind = static_cast<int16_t>(last.position + 1);
    if (NoteRest* const chord = bar.FindNoteRest(behind, MaskOf(assignment.voice)))
        chord->RemoveAllTies(bar.Context(edit_));
}

// One sign of a kind is enough at a place: other streams of the stave may have brought it.
bool ArrangementWriter::HasRoomForSign(const Stave& stave, const Item& sign, int32_t start) const {
    if (sign.TypeId() == TypeCode::LyricItem && !TakesLyrics(stave)) return false;
    const BarPlace place = music_.PositionToBar(start);
    const Bar* const bar = stave.GetBarAt(place.bar);
    // Compares the type and the exact place, not the content. Where the score has no bar there is
    // no room either.
    return bar && !bar->FindItem(sign.TypeId(), place.position, place.position);
}

void ArrangementWriter::WriteSign(const StreamAssignment& assignment, int32_t start,
                                  std::shared_ptr<Item> sign) {
    const BarPlace place = music_.PositionToBar(start);
    sign->StorePosition(place.position);
    // A sign that belongs to all voices goes on doing so; any other follows its stream into the
    // new voice.
    if (sign->Voices() != kAllVoices) sign->StoreVoices(MaskOf(assignment.voice));
    ItemPlacer(music_, edit_).Add(music_.GetStaveAt(assignment.stave), place.bar, std::move(sign));
}

void ArrangementWriter::WriteStream(const StreamAssignment& assignment) {
    int32_t refusedEnd = 0; // of a tuplet that found no room: its notes would have other lengths
    std::vector<const PendingItem*> signs;
    std::vector<WrittenNote> written;
    // The score position to which the last written chord is tied; -1 when it isn't.
    int32_t tiedTo = -1;
    const Stave& stave = music_.GetStaveAt(assignment.stave);
    for (const PendingItem& event : assignment.stream->Items()) {
        const int32_t start = event.position + offset_;
        const Item& item = event.GetItem();
        // Events inside a refused tuplet are passed over, its chords and signs alike. This works
        // because the stream is in order of position.
        if (start < refusedEnd || !GoesWithMusic(item)) continue;
        if (const auto* tuplet = As<Tuplet>(item)) {
            // Only the frame is written here. The chords in it are events of their own and follow
            // in later rounds.
            if (WriteTuplet(assignment, *tuplet, start)) continue;
            refusedEnd = start + tuplet->GetLength();
            // A chord tied to the first note of this tuplet has been written already, and its ties
            // would now lead nowhere.
            if (start == tiedTo) EndTies(assignment, start);
        } else if (const NoteRest* const chord = event.GetNoteRest()) {
            // Rests are not written, and neither they nor refused chords go into the list by which
            // the signs are judged later.
            if (!chord->HasNotes() || !HasRoom(assignment, event)) continue;
            WriteChord(assignment, event);
            const int32_t end = std::max(event.GetEndInMusic() + offset_, start + 1);
            written.push_back({start, end, start == tiedTo});
            // The first note speaks for the whole chord.
            tiedTo = chord->Notes()[0].IsTied() ? end : -1;
        } else if (!item.IsRhythmic() && HasRoomForSign(stave, item, start)) {
            // Signs wait until the notes are in, as only then is it known which of them have what
            // they stand at. It also means that the test above sees none of this stream's own
            // signs: two of a kind at one place both get in, while those from an earlier stream
            // keep them out.
            signs.push_back(&event);
        }
    }
    for (const PendingItem* const event : signs) {
        const int32_t start = event->position + offset_;
        std::shared_ptr<Item> copy = event->CopyItem();
        if (auto* const syllable = As<LyricItem>(*copy)) {
            if (!BeginsNote(written, start)) continue;
            if (syllable->GetDy({}) <= 0) {
                const int32_t ownWords = FindOwnWords(signs, event->position);
                // The upper voice has words of its own at this place, and they replace the common
                // ones.
                if (ownWords == event->position) continue;
                // Its own words begin later, so a common syllable that is held may reach only as
                // far as those.
                if (ownWords != INT32_MAX)
                    EndSyllable(*syllable, start, ownWords + offset_, written);
            }
        } else if (!assignment.isPrimary && !HasItsNotes(*copy, start, written)) {
            // A bunched stream may have lost notes, and a line whose last note found no room would
            // end at nothing.
            continue;
        }
        WriteSign(assignment, start, std::move(copy));
    }
}

void ArrangementWriter::WriteTempo(const PendingItemList& tempo) {
    SystemStave& system = music_.GetSystemStave();
    for (const PendingItem& event : tempo.Items()) {
        const int32_t start = event.position + offset_;
        // The same range as that of the notes, with the end excluded: a tempo sign at the very end
        // would belong to the music behind.
        if (start < start_ || start >= end_) continue;
        const BarPlace place = music_.PositionToBar(start);
        const Bar* const bar = system.GetBarAt(place.bar);
        if (!bar) continue;
        // The bar is looked at anew for each event, so of two equal signs in the list the second
        // is left out as well.
        const bool isThere = std::ranges::any_of(bar->Items(), [&](const Item* item) {
            return item->Position() == place.position && IsSameKindOfSign(*item, event.GetItem());
        });
        if (isThere) continue;
        std::shared_ptr<Item> copy = event.CopyItem();
        copy->StorePosition(place.position);
        ItemPlacer(music_, edit_).Add(system, place.bar, std::move(copy));
    }
}

bool ArrangementWriter::Write(std::span<const StreamAssignment> planned,
                              ProgressCallback* progress) {
    // A copy that can grow and be sorted. The loop below walks the planned ones, so adding to the
    // copy can't invalidate what it refers to.
    std::vector<StreamAssignment> assignments(planned.begin(), planned.end());
    for (const StreamAssignment& assignment : planned) {
        for (PendingItemList& bunched : assignment.stream->SubLists()) {
            assignments.push_back(assignment);
            assignments.back().stream = &bunched;
            // Bunched streams keep the stave, voice and transposition of theirs, and are added
            // behind all planned ones. The sort must be stable to keep it so within a stave: if a
            // primary stream came later, ClearVoice would wipe out what its bunched ones had
            // written.
            assignments.back().isPrimary = false;
        }
    }
    // Stave by stave: edits keep what they touched in that order.
    std::ranges::stable_sort(assignments, {}, &StreamAssignment::stave);
    // Called for its effect, as the result isn't used: the score has to reach the last place
    // before ClearVoice asks for each bar up to there.
    if (end_ > start_ && !assignments.empty())
        NoteEntry(music_, music_.GetStaveAt(assignments.front().stave), edit_)
            .GetBarAtPosition(end_ - 1);
    const int count = static_cast<int>(assignments.size());
    for (int i = 0; i < count; ++i) {
        // With four assignments, the third reports 10 + 90 * 2 / 4 = 55. The question comes
        // between streams, so a stop never leaves one half written.
        if (progress && !progress->SetPosition(kProgressBefore + kProgressOfWriting * i / count))
            return false;
        const BarPlace first = music_.PositionToBar(start_);
        Stave& stave = music_.GetStaveAt(assignments[i].stave);
        // Has to be made before the voice is cleared, while the ties from before the target still
        // have their notes. After the stream is written, those that have lost theirs are ended.
        const TiesInto ties(*stave.GetBarAt(first.bar), first.position,
                            MaskOf(assignments[i].voice));
        // An empty range has no last place for ClearVoice to find.
        if (assignments[i].isPrimary && end_ > start_) ClearVoice(stave, assignments[i].voice);
        WriteStream(assignments[i]);
        ties.EndLoose(edit_);
    }
    return true;
}
