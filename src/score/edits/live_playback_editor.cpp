/*
 * Gathers the selected chords that have notes when it is made, then overwrites the live
 * velocities, starts and durations of their notes. The edits all go through one walk over the
 * chords, which hands each changed list of notes back to its chord. Fitting velocities needs the
 * old range, so that is measured before the notes change.
 */
#include "score/edits/live_playback_editor.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"

#include <algorithm>

namespace {

// The last note of the list speaks for the whole chord. The chord must have notes, which the
// constructor sees to: with a count of 0 the index would be -1.
const Note* GetRecorded(const NoteRest& chord) {
    const Note& last = chord.Notes()[chord.Notes().Count() - 1];
    return last.HasLiveFlag(Note::HasLiveVelocity) ? &last : nullptr;
}

void SetVelocity(Note& note, int velocity) {
    note.SetLiveVelocity(velocity);
    note.SetLiveFlag(Note::UseLiveVelocity, true);
}

void SetStart(Note& note, int start) {
    // Moved and scaled starts are worked out as int and can leave 16 bits: 40000 is stored as
    // 32767 instead of wrapping round.
    note.SetLiveStart(std::clamp<int>(start, INT16_MIN, INT16_MAX));
    note.SetLiveFlag(Note::UseLiveStart, true);
}

void SetDuration(Note& note, int duration) {
    note.SetLiveDuration(duration);
    note.SetLiveFlag(Note::UseLiveDuration, true);
}

// Whole numbers: a fraction like 0.2 would make 7 of a fifth of 40.
int Scale(int value, int numerator, int denominator = 100) {
    // The product is taken in 64 bits, where it cannot overflow, and the division cuts towards
    // zero: 20 percent of 40 is 8, 50 percent of -5 is -2.
    return static_cast<int>(int64_t{value} * numerator / denominator);
}

} // namespace

LivePlaybackEditor::LivePlaybackEditor(const Music& music, const EditContext& edit) : edit_(edit) {
    MusicSelectionListIterator walk(edit, music.GetSelectionList());
    while (const Selection* const entry = walk.Next()) {
        Item* const item = entry->GetItem();
        auto* noteRest = As<NoteRest>(item);
        if (!noteRest) continue;
        // Rests stay out, so the other methods can count on a note. The start is one in the score,
        // which lets chords of different bars be compared.
        if (noteRest->HasNotes()) chords_.push_back({noteRest, item->GetBar(), item->GetStart()});
    }
}

template <typename Change>
void LivePlaybackEditor::ForEachNote(Change change) {
    for (const Chord& chord : chords_) {
        NoteList notes = chord.noteRest->Notes();
        for (Note& note : notes)
            change(note, chord);
        // The loop changed a copy. Nothing reaches the chord until its whole list is set here,
        // once for all its notes.
        chord.noteRest->SetNoteList(notes, chord.bar->Context(edit_));
    }
}

LivePlaybackEditor::Velocities LivePlaybackEditor::FindVelocities() const {
    // Begins with 127 and 0, the wrong way round, so the first recorded chord sets both. If there
    // is none they stay so, and FitVelocities sees no range.
    Velocities found;
    for (const Chord& chord : chords_) {
        const Note* const note = GetRecorded(*chord.noteRest);
        if (!note) continue;
        found.lowest = std::min(found.lowest, note->LiveVelocity());
        found.highest = std::max(found.highest, note->LiveVelocity());
        found.areUsed = found.areUsed || note->HasLiveFlag(Note::UseLiveVelocity);
    }
    return found;
}

void LivePlaybackEditor::Interpolate(std::optional<int> first, std::optional<int> last) {
    if (chords_.empty()) return;
    int from = 0;
    int to = 127;
    const auto isRecorded = [](const Chord& chord) { return GetRecorded(*chord.noteRest); };
    const auto firstChord = std::ranges::find_if(chords_, isRecorded);
    const auto lastChord = std::find_if(chords_.rbegin(), chords_.rend(), isRecorded);
    // If the search from the front finds a chord, the one from the back does too, so one test will
    // do. Without any, the line runs from 0 to 127.
    if (firstChord != chords_.end()) {
        from = GetRecorded(*firstChord->noteRest)->LiveVelocity();
        to = GetRecorded(*lastChord->noteRest)->LiveVelocity();
    }
    from = first.value_or(from);
    to = last.value_or(to);
    const auto [start, end] = std::ranges::minmax(chords_, {}, &Chord::position);
    ForEachNote([&, begin = start.position, finish = end.position](Note& note, const Chord& chord) {
        // Chords at the last position get the goal itself. That also keeps the division from a
        // zero length when all stand at one position. From 40 to 100 over 1024, a chord at 256
        // gets 40 + 15 = 55.
        const bool isLast = chord.position == finish;
        SetVelocity(note,
                    isLast ? to : from + Scale(to - from, chord.position - begin, finish - begin));
    });
}

void LivePlaybackEditor::FitVelocities(int lowest, int highest, const Velocities& old) {
    const bool hasRange = lowest < highest && old.lowest < old.highest;
    ForEachNote([&](Note& note, const Chord&) {
        if (!note.HasLiveFlag(Note::HasLiveVelocity)) return;
        const int velocity = note.LiveVelocity();
        // Going from 40..80 to 60..80, a velocity of 50 is 10 above the old lowest, becomes 10 *
        // 20 / 40 = 5 above the new one, and ends as 65.
        const int above =
            hasRange ? Scale(velocity - old.lowest, highest - lowest, old.highest - old.lowest) : 0;
        SetVelocity(note, velocity == old.highest ? highest : lowest + above);
    });
}

void LivePlaybackEditor::AddToVelocities(int amount) {
    ForEachNote([&](Note& note, const Chord&) {
        if (note.HasLiveFlag(Note::HasLiveVelocity))
            SetVelocity(note, note.LiveVelocity() + amount);
    });
}

void LivePlaybackEditor::SetVelocities(int velocity) {
    // Needs no old value, so it reaches notes without a recorded velocity too.
    ForEachNote([&](Note& note, const Chord&) { SetVelocity(note, velocity); });
}

void LivePlaybackEditor::MoveStarts(int amount) {
    ForEachNote([&](Note& note, const Chord&) { SetStart(note, note.LiveStart() + amount); });
}

void LivePlaybackEditor::ScaleStarts(int percent, bool keepsDurations) {
    ForEachNote([&](Note& note, const Chord&) {
        const int old = note.LiveStart();
        SetStart(note, Scale(old, percent));
        // Reads the start back after it was bounded, so the end fits what is stored. A start of 40
        // halved to 20 turns a duration of 100 into 120: both end at 140.
        if (!keepsDurations && note.HasLiveFlag(Note::HasLiveDuration))
            SetDuration(note, note.LiveDuration() + old - note.LiveStart());
    });
}

void LivePlaybackEditor::ScaleDurations(int percent) {
    ForEachNote([&](Note& note, const Chord&) {
        if (note.HasLiveFlag(Note::HasLiveDuration))
            SetDuration(note, Scale(note.LiveDuration(), percent));
    });
}

void LivePlaybackEditor::SetDurationsToWritten(int percent) {
    ForEachNote([&](Note& note, const Chord& chord) {
        // The share is of the chord's written length, so all its notes get the same one: 50
        // percent of 256 is 128.
        SetDuration(note, Scale(chord.noteRest->GetDuration(), percent));
    });
}

void LivePlaybackEditor::SetDurations(int duration) {
    ForEachNote([&](Note& note, const Chord&) { SetDuration(note, duration); });
}
