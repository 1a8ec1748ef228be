#pragma once

#include "transcription/played_note.h"

#include <cstdint>
#include <list>
#include <span>
#include <vector>

using NoteRefs = std::vector<const PlayedNote*>; // by start

// Notes that start together and end together. Pitches are in quarter tones.
struct ChordCell {
    NoteRefs notes;
    int32_t start;
    int32_t end;
    bool goesOn; // beyond the stretch
    int line = -1;

    int GetLowest() const;
    int GetHighest() const;
    int GetSpan() const { return GetHighest() - GetLowest(); }
    int32_t GetLength() const { return end - start; }
    // Takes the notes above a pitch out, into a cell of their own.
    ChordCell Split(int pitch);
};

// What sounds when something begins.
struct ChordColumn {
    int32_t position;
    std::vector<ChordCell*> cells; // the widest first
    bool isDone = false;
};

// The chords of a stretch of music. Notes are looked at, not copied: they have to stay.
class ChordColumns {
public:
    ChordColumns() = default;
    // Notes of the carried pitches, at the start of the stretch, stand alone: they go on from
    // before.
    ChordColumns(std::span<const PlayedNote* const> notes, int32_t start, int32_t end,
                 std::vector<int> carried = {});
    ChordColumns(const ChordColumns&) = delete;
    ChordColumns& operator=(const ChordColumns&) = delete;
    ChordColumns(ChordColumns&&) = default;
    ChordColumns& operator=(ChordColumns&&) = default;

    std::vector<ChordColumn>& GetColumns() { return columns_; }
    const std::vector<ChordColumn>& GetColumns() const { return columns_; }
    size_t GetLineCount() const { return lineCount_; } // most cells at once
    int32_t GetEnd() const { return end_; }
    int GetWidestSpan() const;

    // A cell that was split off an old one stands wherever that one does.
    ChordCell& InsertCell(ChordCell made, const ChordCell& old);

private:
    void AddCells(NoteRefs together, std::vector<int>& carried);
    void AddToColumn(ChordColumn& column, ChordCell& cell);

    std::list<ChordCell> cells_; // columns point at them
    std::vector<ChordColumn> columns_;
    size_t lineCount_ = 0;
    int32_t start_ = 0;
    int32_t end_ = 0;
};
