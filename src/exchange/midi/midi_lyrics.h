#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <vector>

class Music;
class Stave;

// The words of a MIDI file. They stand beside the notes, often in a track of their own: each one
// goes to the note that begins with it, or else stands where it is sung.
class MIDILyrics {
public:
    void Add(int64_t position, const String& text);
    bool IsEmpty() const { return syllables_.empty(); }

    // How many of its words begin with notes of the stave.
    int CountMatches(const Stave& stave) const;
    void AddTo(Music& music, Stave& stave) const;

private:
    struct Syllable {
        int64_t position;
        String text;
        bool endsWord;
        bool hasHyphen; // which is drawn, not written
    };
    std::vector<Syllable> syllables_;
};
