/*
 * Finds new players for notes of bunched streams that have no room in their own voice. The
 * constructor first notes when each voice is busy, with the primary streams before the bunched
 * ones, and collects what doesn't fit. Place then gives each note that nobody plays to a resting
 * voice, or else lets it replace a doubled one, and at last ends ties that lost their target. The
 * results go into the streams of the assignments, so these must be written afterwards. Positions
 * are those of the streams throughout.
 */
#include "arranging/left_notes.h"

#include "score/notes/note_rest.h"
#include "score/signatures/tuplet.h"
#include "transcription/pending_item_list.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <vector>

namespace {

constexpr int kNoPitch = -1000;

struct Sounding {
    int32_t end;
    int pitch; // as the section sounds, whatever parts are transposed by; kNoPitch: a tuplet
    // Null for tuplets and bunched notes, which for that reason can't be exchanged for another
    // note.
    NoteRest* chord = nullptr; // of the voice's own line
    bool isMoved = false;      // it came from another one
};

// A voice of a stave, with what it is busy with by where that starts.
struct PlayedVoice {
    const StreamAssignment* assignment;
    const StaveMatch* player;
    std::map<int32_t, Sounding> notes;

    // The last entry that starts before the position, not at it; callers that want one at the
    // place itself pass one more. Null when there is none.
    const Sounding* FindBefore(int32_t position) const {
        const auto next = notes.lower_bound(position);
        return next == notes.begin() ? nullptr : &std::prev(next)->second;
    }
    bool IsFree(int32_t start, int32_t end) const {
        // The last entry before the end is enough to look at, as those of a voice follow one
        // another. After a note from 0 to 256, the stretch from 256 to 512 is free.
        const Sounding* const last = FindBefore(end);
        return !last || last->end <= start;
    }
    bool PlaysWithEase(int pitch) const {
        return pitch >= player->lowest && pitch <= player->highest;
    }
};

struct LeftNote {
    const PendingItem* event;
    int pitch; // as far from the melody as it was
    int32_t start;
    int32_t end;
};

class LeftNotes {
public:
    // Each primary stave has to be among the players, and each bunched stream needs a primary one
    // with its stave and voice, as neither search provides for a failure. The voices keep pointers
    // into both spans.
    LeftNotes(std::span<const StreamAssignment> assignments, std::span<const StaveMatch> players) {
        for (const StreamAssignment& assignment : assignments)
            if (assignment.isPrimary)
                voices_.push_back(
                    {&assignment,
                     &*std::ranges::find(players, assignment.stave, &StaveMatch::stave),
                     {}});
        // All primary lines come first, for the gaps of a voice are known only when its own line
        // is in.
        for (PlayedVoice& voice : voices_)
            AddNotes(*voice.assignment, voice);
        for (const StreamAssignment& assignment : assignments) {
            if (assignment.isPrimary) continue;
            AddNotes(assignment, *std::ranges::find_if(voices_, [&](const PlayedVoice& voice) {
                         return voice.assignment->stave == assignment.stave &&
                                voice.assignment->voice == assignment.voice;
                     }));
        }
    }

    void Place() {
        // Judged one after the other, with what was given before taken into account: when two
        // streams left the same note, the second finds it played already. Being heard at its start
        // is enough.
        for (const LeftNote& note : left_)
            if (CountHeard(note.pitch, note.start, note.start + 1) == 0 && !GiveToResting(note))
                GiveToDoubling(note);
        for (const PlayedVoice& voice : voices_)
            EndLooseTies(voice);
    }

private:
    static int GetOctaves(const StreamAssignment& assignment, const PlayedVoice& voice) {
        // The octaves that the line is moved by, without what the instrument itself transposes. A
        // shift of 8 steps for an instrument that transposes by 1 is (8 - 1) / 7 = 1 octave.
        return (assignment.diatTransposition - voice.player->instrument->diatTransposition) /
               kStepsInOctave;
    }

    // What finds no room in the voice is left.
    void AddNotes(const StreamAssignment& assignment, PlayedVoice& voice) {
        const int octaves = GetOctaves(assignment, voice);
        int32_t tupletEnd = 0;
        for (const PendingItem& event : assignment.stream->Items()) {
            const int32_t start = event.position;
            if (const auto* const tuplet = As<Tuplet>(event.GetItem());
                tuplet && start >= tupletEnd) {
                // Up to here, further tuplets and chords are passed over: the tuplet is one block
                // that is either free as a whole or not.
                tupletEnd = start + tuplet->GetLength();
                if (voice.IsFree(start, tupletEnd)) voice.notes[start] = {tupletEnd, kNoPitch};
            }
            auto* const chord = As<NoteRest>(event.GetItem());
            if (!chord || !chord->HasNotes() || chord->IsGraceNote() || start < tupletEnd) continue;
            // One unit at least, so that the entry takes up a place.
            const int32_t end = start + std::max(chord->GetDuration(), 1);
            const int pitch = chord->Notes()[0].Chrom2() + octaves * kQuarterTonesInOctave;
            // The voice's own line goes in unasked and keeps its chord, which may be changed
            // later. A bunched note takes only a gap. A left one is noted with the octaves of the
            // melody instead of its own, since it is no longer bound to this voice.
            if (assignment.isPrimary)
                voice.notes[start] = {end, pitch, chord};
            else if (voice.IsFree(start, end))
                voice.notes[start] = {end, pitch};
            else
                left_.push_back(
                    {&event,
                     chord->Notes()[0].Chrom2() + GetMelodyOctaves() * kQuarterTonesInOctave, start,
                     end});
        }
    }

    // In any octave, all the time.
    static bool IsHeardIn(const PlayedVoice& voice, int pitch, int32_t start, int32_t end) {
        // One more than the start, to include a note that begins right there.
        const Sounding* const there = voice.FindBefore(start + 1);
        // Pitches 24 or 48 quarter tones apart leave no remainder and count as the same note. A
        // sound that stops before the end doesn't count.
        return there && there->end >= end && there->pitch != kNoPitch &&
               (there->pitch - pitch) % kQuarterTonesInOctave == 0;
    }

    int CountHeard(int pitch, int32_t start, int32_t end) const {
        return static_cast<int>(std::ranges::count_if(voices_, [&](const PlayedVoice& voice) {
            return IsHeardIn(voice, pitch, start, end);
        }));
    }

    // What the highest line is moved by.
    int GetMelodyOctaves() const {
        // Relies on the first voice being the highest line, as the order of the assignments gives
        // it.
        return GetOctaves(*voices_.front().assignment, voices_.front());
    }

    void SetPitch(const LeftNote& note, NoteRest& chord, const PlayedVoice& voice) const {
        const Note& wanted = note.event->GetNoteRest()->Notes()[0];
        // The voice's own shift is applied when its stream is written, so it is taken off here.
        // With the melody an octave up and this voice an octave down, the note is stored 1 - (-1)
        // = 2 octaves higher.
        const int octaves = GetMelodyOctaves() - GetOctaves(*voice.assignment, voice);
        chord.BuildNotes()[0].SetPitch(wanted.Diat() + octaves * kStepsInOctave,
                                       wanted.Chrom2() + octaves * kQuarterTonesInOctave);
    }

    // To the player whose line is the nearest.
    bool GiveToResting(const LeftNote& note) {
        PlayedVoice* chosen = nullptr;
        float least = 0;
        for (PlayedVoice& voice : voices_) {
            // The whole length has to be free and the pitch has to lie well for the player; a note
            // is never shortened to fit.
            if (!voice.IsFree(note.start, note.end) || !voice.PlaysWithEase(note.pitch)) continue;
            const int octaves = GetOctaves(*voice.assignment, voice);
            // The mean is that of the stream as written, so it is moved to where the section
            // sounds before it is compared.
            const float distance = std::abs(voice.assignment->stream->GetMeanPitch() +
                                            static_cast<float>(octaves * kQuarterTonesInOctave) -
                                            static_cast<float>(note.pitch));
            // At equal distance the earlier voice, the higher line, keeps the note.
            if (chosen && distance >= least) continue;
            chosen = &voice;
            least = distance;
        }
        if (!chosen) return false;
        PendingItem moved = *note.event;
        auto* const chord = As<NoteRest>(moved.GetItem());
        SetPitch(note, *chord, *chosen);
        // The voice is busy from now on for the notes that follow, and the mark lets EndLooseTies
        // find the note.
        chosen->notes[note.start] = {note.end, note.pitch, chord, true};
        chosen->assignment->stream->InsertSorted(std::move(moved));
        return true;
    }

    // To the one whose note is the nearest. Melody and bass stay.
    void GiveToDoubling(const LeftNote& note) {
        PlayedVoice* chosen = nullptr;
        int least = 0;
        for (PlayedVoice& voice : voices_) {
            // Only a note that begins at the same time can be exchanged, or the rhythm of the line
            // would change.
            const auto own = voice.notes.find(note.start);
            if (own == voice.notes.end() || !CanGiveUp(voice, own->second, note)) continue;
            const int distance = std::abs(own->second.pitch - note.pitch);
            if (chosen && distance >= least) continue;
            chosen = &voice;
            least = distance;
        }
        if (!chosen) return;
        Sounding& there = chosen->notes.at(note.start);
        SetPitch(note, *there.chord, *chosen);
        // Without this, later notes would still count the old pitch as doubled, and its last
        // player could be made to give it up.
        there.pitch = note.pitch;
    }

    bool CanGiveUp(const PlayedVoice& voice, const Sounding& own, const LeftNote& note) const {
        // The lengths have to match as well, and neither end of a tie may change, since both have
        // to have the same pitch.
        if (own.end != note.end || !own.chord || IsPartOfTie(voice, note.start)) return false;
        if (!voice.PlaysWithEase(note.pitch)) return false;
        // Compared by address, so the caller has to pass an element of voices_ and not a copy.
        // With one or two voices, nobody can give up a note.
        if (&voice == &voices_.front() || &voice == &voices_.back()) return false;
        // A tune stays as it is where a piano plays it, too.
        const bool isTune = voice.assignment->isOfOnePlayer &&
                            std::ranges::any_of(voices_, [&](const PlayedVoice& other) {
                                return !other.assignment->isOfOnePlayer &&
                                       IsHeardIn(other, own.pitch, note.start, note.end);
                            });
        // The voice counts itself, so more than 1 means that somebody else has the note for its
        // full length.
        return !isTune && CountHeard(own.pitch, note.start, note.end) > 1;
    }

    static bool IsPartOfTie(const PlayedVoice& voice, int32_t start) {
        const Sounding* const before = voice.FindBefore(start);
        const auto isTied = [](const Sounding& note) {
            return note.chord && note.chord->Notes()[0].IsTied();
        };
        // Tied onwards, or reached by a tie from the note before.
        return isTied(voice.notes.at(start)) || (before && isTied(*before));
    }

    // The note that a moved one was tied to may have gone elsewhere.
    static void EndLooseTies(const PlayedVoice& voice) {
        for (const auto& [start, note] : voice.notes) {
            if (!note.isMoved) continue;
            const auto next = voice.notes.find(note.end);
            // The tie stays only if the same voice was also given the note behind, at the same
            // pitch and without a gap.
            const bool isHeld = next != voice.notes.end() && next->second.isMoved &&
                                next->second.pitch == note.pitch;
            if (!isHeld) note.chord->BuildNotes()[0].SetTied(false);
        }
    }

    std::vector<PlayedVoice> voices_; // from the highest line to the lowest
    std::vector<LeftNote> left_;
};

} // namespace

void GiveLeftNotesToFreePlayers(std::span<const StreamAssignment> assignments,
                                std::span<const StaveMatch> players) {
    LeftNotes(assignments, players).Place();
}
