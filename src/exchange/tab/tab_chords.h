#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

class NoteRest;
class Stave;

// What the chords of a tablature stave write.
class TabChords {
public:
    explicit TabChords(const Stave& stave);

    struct Fret {
        int string;
        String text;
    };
    struct Chord {
        int column = 0; // behind the grace notes of its place
        std::vector<Fret> frets;
        // The time until the stave sounds anew, so that those of two voices fill the bar; one chord
        // has it for all of a place.
        String length;
    };
    const Chord& Get(const NoteRest& noteRest) const;

private:
    // Notes and rests in their order.
    struct Place {
        const NoteRest* noteRest;
        int32_t start; // in the score
        int32_t end;
        const std::vector<uint8_t>* tuning; // null while the stave is no tablature
    };

    void Collect(const Stave& stave);
    void WriteFrets(const Place& place);
    void WriteLengths(size_t first, size_t last, int32_t end);
    void MakeRoomForGraceNotes(size_t first, size_t last);

    std::vector<Place> places_;
    std::unordered_map<const NoteRest*, Chord> chords_;
};
