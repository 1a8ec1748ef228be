#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <string>
#include <vector>

// One fact about how a song is notated, for keyboards that show its notes. Each becomes an event of
// an XF MIDI file.
struct LSFItem {
    // The numbers order nothing; they name the kinds in descriptions.
    enum Type : uint8_t {
        Channel = 1,
        Head,
        HeadDot,
        Tie,
        Rest,
        Stem,
        SymbolItem,
        TextItem,
        Tuplet,
        Arpeggio,
        Line,
        Clef,
        Ornament,
        PerformanceInfo,
        PedalSymbol,
        PedalLine,
        Glissando,
        Portamento,
        Fingering,
        Tremolo,
        DecorationNote,
        Attribute,
        Slide,
        BarLine = 26,
        Brace,
        BarNumber,
        StaveNumber,
        EndOfTrack,
        TimeSignature,
        KeySignature,
        TempoMark,
        RehearsalMark,
    };
    // The first number of those that come in pairs.
    enum Side : uint8_t { Start = 1, End = 2 };

    // The numbers are those that the event says; each has to fit into a byte. The voice is 1 to 4,
    // or 0 for none.
    LSFItem(Type type, int position, int voice, std::initializer_list<int> numbers);
    LSFItem(Type type, int position, std::initializer_list<int> numbers)
        : LSFItem(type, position, 0, numbers) {}
    // Letters, as a code page has them.
    LSFItem(Type type, int position, const std::string& letters);

    Type type;
    int position; // in its bar
    int voice = 0;
    // What stands at one place is told in this order.
    int rank;
    int subOrder = 0;
    std::vector<uint8_t> data;

    // Notes and what hangs on them, by voice.
    static int GetNoteRank(int voice);
    // Ranks of notes for what belongs to one.
    void PutAmongNotes() { rank = GetNoteRank(voice); }

    std::string GetEvent() const; // as the file has it, without its time
    String Describe() const;
};
