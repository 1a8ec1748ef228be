/*
 * Keeps notes in ascending order of step alone, so notes of one step, such as F and F sharp, stay
 * in the order in which they came. Insert relies on that order and doesn't restore it: after steps
 * change in place, Sort has to run first. The searches go from the front and answer an index that
 * holds until the list changes.
 */
#include "score/notes/note_list.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

bool IsLower(const Note& a, const Note& b) {
    return a.Diat() < b.Diat();
}

template <typename Test>
int FindFirst(const std::vector<Note>& notes, Test test) {
    const auto place = std::find_if(notes.begin(), notes.end(), test);
    return place == notes.end() ? NoteList::kNotFound : static_cast<int>(place - notes.begin());
}

} // namespace

int NoteList::Insert(Note note) {
    const auto place = std::upper_bound(notes_.begin(), notes_.end(), note, IsLower);
    const int index = static_cast<int>(place - notes_.begin());
    notes_.insert(place, std::move(note));
    return index;
}

void NoteList::Sort() {
    if (!std::is_sorted(notes_.begin(), notes_.end(), IsLower))
        std::stable_sort(notes_.begin(), notes_.end(), IsLower);
}

int NoteList::Find(const Note& note) const {
    return FindFirst(notes_, [&](const Note& other) { return other.LooksLike(note); });
}

int NoteList::FindEqual(const Note& note) const {
    return FindFirst(notes_, [&](const Note& other) { return other == note; });
}

int NoteList::FindStep(int step) const {
    return FindFirst(notes_, [&](const Note& other) { return other.Diat() == step; });
}

// Asked for kNoString, it finds the first note without a string.
int NoteList::FindString(int string) const {
    return FindFirst(notes_, [&](const Note& other) { return other.StringNum() == string; });
}

bool NoteList::StringsDistinct() const {
    for (size_t i = 0; i < notes_.size(); ++i) {
        const int string = notes_[i].StringNum();
        // A string seen earlier is found at its first place: with strings 2, none, 2 the last note
        // finds index 0, not 2. Notes without a string never clash.
        if (string != kNoString && FindString(string) != static_cast<int>(i)) return false;
    }
    return true;
}

int NoteList::TiedCount() const {
    return static_cast<int>(std::count_if(notes_.begin(), notes_.end(),
                                          [](const Note& note) { return note.IsTied(); }));
}

void NoteList::Write(ScoreOutStream& stream) const {
    stream.List(u"Notes", notes_, [&](const Note& note) { note.Write(stream); });
}

void NoteList::Read(ScoreInStream& stream) {
    notes_.clear();
    stream.List(u"Notes", [&](int32_t) {
        Note note;
        note.Read(stream);
        notes_.push_back(std::move(note));
    });
    // Insert needs the order, and the notes were appended just as the stream gave them.
    Sort();
}
