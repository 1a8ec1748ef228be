#pragma once

#include "score/notes/fret_preferences.h"
#include "score/notes/note.h"

#include <cstdint>
#include <vector>

class NoteList;
class StaveState;

// Finds strings for notes on tablature. A note knows its string alone: the fret follows from its
// pitch. The tuning holds the pitches of the open strings.
class FretChooser {
public:
    using Tuning = std::vector<uint8_t>;

    FretChooser(const Tuning& tuning, const FretPreferences& wishes);

    int ChooseString(int pitch) const;
    // How the hand comes from one note to the next. Nobody slides from an open string, or bends it.
    enum class Joint : uint8_t { None, Legato, Stopped };
    // The string for notes that follow each other on one; kNoString when there is none within
    // reach.
    int ChooseCommonString(const std::vector<int>& pitches, Joint joint) const;
    // The most comfortable grip. When no hand can play the whole chord, the first notes stay
    // without a string, and the answer is false.
    bool ChooseStrings(NoteList& notes) const;

    struct Held {
        int pitch;
        int string;
    };
    // Where the fewest of the others, which come while the note is held, are out of reach or need
    // its string. It stays unless another one is better.
    int ChooseForHeld(const Held& note, const std::vector<Held>& others) const;
    // Strings for notes that sound together with others, which keep theirs. Empty when no hand can
    // play them all.
    std::vector<int> ChooseBeside(const std::vector<Held>& held,
                                  const std::vector<int>& pitches) const;

    // Every note has a string of its own that reaches its pitch.
    bool IsPlayable(const NoteList& notes) const;

private:
    using Grip = std::vector<int>; // a string for every note
    struct Search;

    int StringCount() const { return static_cast<int>(tuning_.size()); }
    // Behind a change within the bar, notes can be on strings that this instrument lacks.
    bool HasString(int string) const { return string >= 0 && string < StringCount(); }
    // Strings are numbered by their lines, from the lowest on. Where that one has the highest
    // string, as in Italian tablature, the hand counts them the other way: this turns one into the
    // other.
    int Turn(int string) const { return isFromAbove_ ? StringCount() - 1 - string : string; }
    int CostOfString(int string) const { return StringCount() - Turn(string); } // high ones first
    int FretOf(int pitch, int string) const { return (pitch - tuning_[string]) / 2; }
    // The first notes have their strings already: those of the start.
    Grip FindGrip(const std::vector<int>& pitches, int span, const Grip& start = {}) const;
    void Extend(Search& search, int low, int high) const;
    int CostOf(const Search& search) const;

    const Tuning& tuning_;
    FretPreferences wishes_;
    bool isFromAbove_;
};
