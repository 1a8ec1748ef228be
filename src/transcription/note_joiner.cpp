/*
 * Adds played notes to a stave without taking away what stands there. Join first matches each note
 * with an existing chord of about the same start and end, and a match takes over that chord's
 * voice and times. The remaining notes go together into one voice, a silent one if there is any,
 * with tuplets placed before the notes that need them. Add enters a single note and, where it
 * stays in one piece, keeps its played timing beside the written one.
 */
#include "transcription/note_joiner.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/edits/note_entry.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/renotation_options.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "transcription/drum_places.h"
#include "transcription/score_writer.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {

constexpr uint8_t kVoices[] = {1, 2, 4, 8};

} // namespace

// voices_ is a bit mask: all voices, or a single bit, so that voice 2 gives 1 << 2 = 4.
NoteJoiner::NoteJoiner(Music& music, Stave& stave, const DrumPlaces* drums,
                       const RenotationOptions& options, const EditContext& edit)
    : music_(music), stave_(stave), drums_(drums), edit_(edit),
      voices_(options.useMultipleVoices ? kAllVoices : static_cast<uint8_t>(1 << options.voice)) {}

void NoteJoiner::Join(const PlayedNotes& notes, const HeardTuplets& tuplets) const {
    PlayedNotes others;
    for (const PlayedNote& note : notes) {
        // The search runs again for each note, since Add can change the bar and a chord found
        // earlier may no longer be there. A match is written with the chord's own start and
        // length, so the rhythm of the score wins over the played one.
        const NoteRest* const chord = FindAlike(note);
        if (!chord) {
            others.push_back(note);
            continue;
        }
        const Bar& bar = *chord->GetBar();
        Add(note, chord->Voices(), chord->GetStart(),
            bar.GetNoteRestEnd(*chord) - chord->Position());
    }
    if (others.empty()) return;
    // One voice for all of them keeps the line together. Tuplets have to be there before the notes
    // are entered, and are placed only where the voice has no notes in the whole span.
    const uint8_t voice = ChooseVoice(others);
    for (const HeardTuplet& tuplet : tuplets) {
        const bool isNeeded = std::ranges::any_of(
            others, [&](const PlayedNote& note) { return tuplet.Contains(note.start); });
        if (isNeeded && IsSilent(voice, tuplet.start, tuplet.GetEnd())) AddTuplet(tuplet, voice);
    }
    for (const PlayedNote& note : others)
        Add(note, voice, note.start, note.length);
}

// The chord that begins and ends with the note, as exactly as people play.
NoteRest* NoteJoiner::FindAlike(const PlayedNote& played) const {
    constexpr int kNear = 32;
    const auto isAlike = [&](const NoteRest& chord) {
        const Bar& bar = *chord.GetBar();
        const int32_t start = chord.GetStart();
        const int32_t end = bar.GetStartPosition() + bar.GetNoteRestEnd(chord);
        // The end may be off by a third of the chord's length, but at least by 32: a chord of 256
        // allows 85, one of 64 allows 32 and not 21.
        return std::abs(start - played.GetPlayedStart()) <= kNear &&
               std::abs(end - played.GetEnd()) <= std::max((end - start) / 3, kNear);
    };
    // The first beat can be played a little early.
    const int last = music_.PositionToBar(played.GetPlayedStart() + kNear).bar;
    for (int i = music_.PositionToBar(played.GetPlayedStart()).bar; i <= last; ++i) {
        const Bar* const bar = stave_.GetBarAt(i);
        if (!bar) break;
        for (Item* const item : bar->Items()) {
            auto* chord = As<NoteRest>(item);
            if (!chord || !item->SharesVoice(voices_)) continue;
            if (chord->HasNotes() && !chord->IsGraceNote() && isAlike(*chord)) return chord;
        }
    }
    return nullptr;
}

bool NoteJoiner::IsSilent(uint8_t voice, int32_t from, int32_t to) const {
    for (int i = music_.PositionToBar(from).bar; i <= music_.GetNumBars(); ++i) {
        const Bar& bar = *stave_.GetBarAt(i);
        if (bar.GetStartPosition() >= to) break;
        for (const Item* const item : bar.Items()) {
            const auto* chord = As<NoteRest>(item);
            if (!chord || item->Voices() != voice) continue;
            // Both comparisons are strict, so a chord that ends at from or starts at to leaves the
            // span silent. Rests do not count.
            const bool isInside = chord->GetStart() < to &&
                                  bar.GetStartPosition() + bar.GetNoteRestEnd(*chord) > from;
            if (chord->HasNotes() && isInside) return false;
        }
    }
    return true;
}

uint8_t NoteJoiner::ChooseVoice(const PlayedNotes& notes) const {
    const auto* const silent = std::ranges::find_if(kVoices, [&](uint8_t voice) {
        return (voice & voices_) && std::ranges::all_of(notes, [&](const PlayedNote& note) {
                   return IsSilent(voice, note.start, note.GetEnd());
               });
    });
    if (silent != std::end(kVoices)) return *silent;
    // No voice is silent throughout, so the lowest allowed one is taken. The result is used
    // without a check for the end, which relies on voices_ holding at least one bit of kVoices.
    return *std::ranges::find_if(kVoices, [&](uint8_t voice) { return voice & voices_; });
}

void NoteJoiner::AddTuplet(const HeardTuplet& tuplet, uint8_t voice) const {
    const int barIndex = music_.PositionToBar(tuplet.start).bar;
    Bar& bar = *stave_.GetBarAt(barIndex);
    BarEditor(bar, music_.GetMeter(barIndex), edit_)
        .PlaceTuplet(ScoreWriter::MakeTuplet(music_, tuplet, bar.GetStartPosition(), voice));
}

void NoteJoiner::Add(const PlayedNote& played, uint8_t voice, int32_t start, int32_t length) const {
    const BarPlace place = music_.PositionToBar(start);
    Note note = played.note;
    // The drum places can change the note to suit the stave at this point, so this comes before
    // isSame compares pitch and style.
    if (drums_)
        drums_->Write(note, stave_.GetPartStateAtBar(PartSelection(), place.bar, place.position));
    const auto isSame = [&](const Note& other) {
        return other.Chrom2() == note.Chrom2() && other.NoteStyle() == note.NoteStyle();
    };
    const Bar* const bar = stave_.GetBarAt(place.bar);
    const NoteRest* const chord = bar ? bar->FindNoteRestAt(place.position, voice) : nullptr;
    if (chord && std::ranges::any_of(chord->Notes(), isSame)) return; // it was there already

    const auto pieces =
        NoteEntry(music_, stave_, edit_,
                  drums_ ? NoteEntry::Spelling::AsGiven : NoteEntry::Spelling::ByKey)
            .AddNote(note, voice, start, length);
    if (pieces.size() != 1) return; // tied ones sound as they are written
    NoteRest& piece = *pieces[0].noteRest;
    const auto added = std::ranges::find_if(piece.Notes(), isSame);
    if (added == piece.Notes().end()) return;
    Note live = *added;
    live.SetLiveDuration(played.playedLength);
    // The live start is relative to the written one: a note written at 512 and played at 500 gets
    // -12.
    live.SetLiveStart(played.GetPlayedStart() - start);
    live.SetLiveFlag(Note::UseLiveDuration, true);
    live.SetLiveFlag(Note::UseLiveStart, true);
    piece.ReplaceNote(static_cast<int>(added - piece.Notes().begin()), live,
                      pieces[0].bar->Context(edit_));
}
