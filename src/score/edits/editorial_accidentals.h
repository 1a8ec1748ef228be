#pragma once

#include "score/notes/note.h"

#include <array>
#include <vector>

class EditContext;
class Item;
class Music;
class NoteRest;
class SymbolItem;
class Text;

// Accidentals that are no part of their notes: those that an editor put over them, those at
// ornaments, which mean the next step, and those of a figured bass. Collected before notes are
// transposed, they say the same about the new notes after it.
class EditorialAccidentals {
public:
    explicit EditorialAccidentals(const Music& music) : music_(music) {}

    void Collect(Item& item);
    void Follow(const EditContext& edit) const;

private:
    struct AtNote {
        const NoteRest* chord;
        Note before;
    };
    struct Sign {
        SymbolItem* item;
        int natural;    // the number of that symbol, among those that look alike
        int accidental; // in quarter tones
        int neighbour;  // steps from the note to the one that is meant
        AtNote at;
    };
    struct Figures {
        Text* text;
        AtNote at;
        std::array<int, kStepsInOctave> key; // the accidental that it gives to each step
    };
    void CollectSign(SymbolItem& sign, const AtNote& at);

    const Music& music_;
    std::vector<Sign> signs_;
    std::vector<Figures> figures_;
};
