#pragma once

#include "score/edits/written_signs.h"
#include "score/music.h"

#include <memory>
#include <vector>

class EditContext;
class Item;
class NoteRest;
class PartIdSet;
class Stave;
class StaveBase;

// What stands where the notes are: arpeggios, glissandi, slurs with fixed ends and symbols beside a
// head. Collected before an edit that moves notes on their stave, they go along with them after it,
// in the score and in every part. What a user moved off its note stays off it. Trills go on to the
// next note of the key. Chord symbols and slashes are written as the stave is read then.
class NoteFollowers {
public:
    // Those of these bars, and lines that reach into them.
    void Collect(const StaveBase& stave, int firstBar, int lastBar);
    void Follow(const EditContext& edit) const;

private:
    struct Height {
        int32_t part;
        int ofNote;
        int ofItem;
    };
    // A symbol, or one end of a line, with the note that it is next to.
    struct Follower {
        std::shared_ptr<Item> item;
        bool isRightEnd;
        const Stave* stave;
        BarPlace place;
        int noteIndex = 0;
        std::vector<Height> heights = {}; // the full score's first
    };
    void CollectItem(const Stave& stave, const PartIdSet& parts, const Item& item);
    void Add(Follower follower, const PartIdSet& parts);
    static void TurnSlur(const Follower& start, const EditContext& edit);
    static const NoteRest* FindChord(const Follower& follower);

    std::vector<Follower> followers_;
    std::vector<std::shared_ptr<Item>> trills_; // that go to the next note of the key
    WrittenSigns written_;
};
