#pragma once

#include "exchange/midi/notation/lsf_score.h"
#include "score/engraving/engraved_chord.h"
#include "score/housestyle/stave_type.h"

#include <optional>
#include <span>
#include <vector>

class Bar;
class EngravingStyles;
class Item;
class RhythmItem;
class Stave;

// An octave line: where its notes sound higher than they are written. Positions of the score.
struct LSFOctave {
    int32_t start = 0;
    int32_t end = 0;
    int semitones = 0;
};

// The chords and rests of a bar, as the stave shows them, with the signs that hang on them. Cue
// notes are left out, since the song doesn't play them.
class LSFChords {
public:
    LSFChords(const Stave& stave, const Bar& bar, const EngravingStyles& styles,
              std::span<const LSFOctave> octaves);

    // Signs go to the nearest chord; false when there is none.
    bool AddArpeggio(const Item& line, int direction, LSFBar& out) const;
    void AddOrnament(const Item& symbol, int code);
    void AddPerformance(const Item& symbol, int code);
    void AddFingering(const Item& text, const std::vector<String>& lines);

    // Whether the stems of the voices point up where a line starts; none without a note.
    std::optional<bool> AreStemsUp(int position, uint8_t voices) const;
    bool HasOtherVoice(uint8_t voices) const;
    // What stands there before the grace notes of the voices; none without them.
    std::optional<int> GetOrderBeforeGraceNotes(int position, uint8_t voices) const;
    // The mean of the chord that sounds there; 0 without one.
    int GetMeanPitch(int position, uint8_t voices) const;

    void AddTo(LSFBar& out) const;

private:
    struct Chord {
        const NoteRest* noteRest;
        int voice;
        int subOrder = 0;
        int flags = 0;
        int flagsLeft = 0;
        int flagsRight = 0;
        std::vector<int> pitches;
        std::vector<LSFItem> signs;
        std::vector<std::vector<LSFItem>> noteSigns; // as the notes
        std::vector<LSFItem> slides;
    };

    void Engrave(const Stave& stave, const Bar& bar, std::span<const LSFOctave> octaves);
    int GetWrittenCode(size_t index) const;
    void CountFlagsOfBeams();
    void OrderGraceNotes();
    void AddSigns(size_t index);
    void AddTremolo(size_t index);
    void AddTies(size_t index);
    void AddSlide(size_t index, int note);

    // -1 without one. Positions tell apart; at one place, the chord whose outer note is nearer.
    int FindNearest(const Item& sign) const;
    LSFItem MakeItem(const Chord& chord, LSFItem::Type type,
                     std::initializer_list<int> numbers) const;
    void AddRest(size_t index, LSFBar& out) const;
    void AddChord(size_t index, LSFBar& out) const;

    const EngravingStyles& styles_;
    std::vector<EngravedChord> engraved_;
    std::vector<Chord> chords_; // the same ones
};

// How far a rest stands from its usual place, if it does.
void AddRestHeight(const RhythmItem& rest, int voice, const StaveType* type,
                   StaveType::RestPlace place, LSFBar& out);
