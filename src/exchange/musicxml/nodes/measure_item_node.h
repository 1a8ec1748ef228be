#pragma once

#include "core/text/text.h"
#include "score/bars/bar_position.h"

#include <cstdint>
#include <memory>

class Item;
class Music;
class XMLNode;

// The bar that an item of a file is made for. Items can go to another one beside it.
struct ItemTarget {
    Music& music;
    int bar;
    int barLength;

    // Signs that a bar begins with stand at the end of the one before; a file can also have them
    // behind its last note.
    int16_t MoveToBarEdge(int16_t position) {
        if (position > 0 && position >= barLength) return kBarEnd;
        if (position != 0) return position;
        --bar;
        return kBarEnd;
    }
};

// Something in a measure of a part that becomes an item of the score. Staves count from 1, at the
// top of the part; voices are the file's own numbers.
class MeasureItemNode {
public:
    static constexpr int kNoVoice = -1;
    static constexpr int kAllStaves = 0; // until the part puts a copy on each

    virtual ~MeasureItemNode() = default;

    int16_t position = 0;
    int staff = 1;
    int voice = kNoVoice;
    int layer = 0;                         // of what sounds at once under that number
    int voiceIndex = 0;                    // of the four that a stave has
    const MeasureItemNode* note = nullptr; // that it hangs on, and goes with

    virtual int GetStaff() const { return note ? note->GetStaff() : staff; }
    uint8_t GetVoices() const { return static_cast<uint8_t>(1 << voiceIndex); }
    // Where several voices sound, for signs that the file has nowhere else.
    virtual void ChooseSide(bool /*isBelow*/) {}
    // Up to the sounding pitch.
    virtual void Transpose(int /*steps*/, int /*semitones*/) {}
    virtual String GetStaveText() const { return {}; }     // that nobody needs twice at one place
    virtual bool IsSystemItem() const { return false; }    // of the whole score
    virtual bool IsOnSystemStave() const { return false; } // it stands there, and is its part's

    // Null for items that are never for all staves.
    virtual std::unique_ptr<MeasureItemNode> Copy() const { return nullptr; }
    // Null when there is nothing to be seen of it.
    virtual std::shared_ptr<Item> CreateItem(ItemTarget& target) const = 0;
};
