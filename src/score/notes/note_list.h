#pragma once

#include "score/notes/note.h"

#include <vector>

// The notes of a chord, lowest step first.
class NoteList {
public:
    static constexpr int kNotFound = -1;

    int Count() const { return static_cast<int>(notes_.size()); }
    bool IsEmpty() const { return notes_.empty(); }
    Note& operator[](int index) { return notes_[index]; }
    const Note& operator[](int index) const { return notes_[index]; }
    auto begin() { return notes_.begin(); }
    auto end() { return notes_.end(); }
    auto begin() const { return notes_.begin(); }
    auto end() const { return notes_.end(); }

    // After the notes of the same step. Answers the place.
    int Insert(Note note);
    void RemoveAt(int index) { notes_.erase(notes_.begin() + index); }
    void Clear() { notes_.clear(); }
    // To be called after steps were changed in place.
    void Sort();

    int Find(const Note& note) const; // the first that looks like it
    int FindEqual(const Note& note) const;
    int FindStep(int step) const;
    int FindString(int string) const;

    bool StringsDistinct() const;
    int TiedCount() const;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

    bool operator==(const NoteList&) const = default;

private:
    std::vector<Note> notes_;
};
