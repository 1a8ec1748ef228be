#pragma once

#include "core/text/text.h"
#include "score/bit_mask192.h"
#include "score/notes/beam_groups.h"
#include "score/parts/part_selection.h"
#include "score/selection/selection_range.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

class Item;
class Music;
class NoteRest;
class ProgressCallback;
class ScoreInStream;
class ScoreOutStream;
class Selection;
class Stave;

// A copied item, with what has to be known about the bar that it comes from.
class PasteSelection {
public:
    static constexpr int kTypeId = 71;

    PasteSelection() = default;
    // Of a chord, only the selected notes.
    PasteSelection(const Selection& entry, const Music& music);

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

    // In the source score. Positions at the edges of a bar count as its first or last one; signs
    // for the next bar start with that.
    int32_t GetStart() const;
    // What stands in it goes with a tuplet; items without a duration end where they start.
    int32_t GetEnd() const;
    bool IsOfSystem() const { return stave == -1; }
    // Clefs, keys and the like stand at the end of the bar before the one that they are for.
    bool IsForNextBar() const;
    // Null for rests, grace notes, what stands in a tuplet, and all other items.
    const NoteRest* GetChord() const;
    int GetPause() const; // over a bar rest, as bars have it (BarSpacing); 0: none

    std::shared_ptr<Item> item;
    BitMask192 selected; // of a bar rest: the kind of its pause
    int32_t stave = 0;   // -1: the system stave
    int16_t bar = 1;
    int placeInBar = 0; // among its items
    int32_t barStart = 0;
    int16_t barLength = 0;
    bool isOnTab = false;
    std::vector<uint8_t> tuning; // of the tablature's strings
    bool isOnPercussion = false;
    bool isInTuplet = false;
    bool isTrillOfKey = false; // it goes to the next note of the key
    bool isHeldOn = false;     // a chord whose ties lead to notes, and not into nothing
    String instrument;         // whose change of transposition or of lines it is
    BeamGroups meter;          // in force there, for chords and rests
    int16_t middleStep = 0;    // of the stave's middle line, for what keeps its height
    // Of the stave in the full score, sounding minus written; for chord symbols and diagrams.
    struct Transposition {
        int16_t steps = 0;
        int16_t quarterTones = 0;
    };
    std::optional<Transposition> names;
};

// The name that its instrument has in the catalogue.
String GetInstrumentName(const Stave& stave);

// What was copied at once.
struct CopiedMusic {
    std::vector<PasteSelection> entries; // in the order in which they are put back
    bool isPassage = false;
    SelectionRange range;
    std::vector<int32_t> staves; // those of the passage that the part shows

    bool IsSystemPassage() const { return isPassage && range.ContainsSystemStave(); }
    int32_t GetStart() const;
    int32_t GetEnd() const;
    int32_t GetEndOfPassage() const; // long notes reach beyond it
    int GetLowestStave() const;      // -1: everything is on the system stave
};

// Whether a passage begins or ends inside a tuplet on a stave that the part shows.
bool CutsTuplet(const Music& music, const SelectionRange& range, const PartSelection& part);

// Copies what is selected in the part. False for a passage that begins or ends inside a tuplet.
bool CopySelection(const Music& music, const PartSelection& part, CopiedMusic& copied,
                   ProgressCallback* progress = nullptr);
