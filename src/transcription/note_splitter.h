#pragma once

#include "transcription/chord_columns.h"

#include <memory>
#include <vector>

class DrumPlaces;

// Cuts the notes of one bar after the other into lines that follow each other in time: the raw
// material of staves and voices. A line holds one chord at a time.
class NoteSplitter {
public:
    // For a percussion stave, its drums.
    static std::unique_ptr<NoteSplitter> Create(const DrumPlaces* drums);
    virtual ~NoteSplitter() = default;

    // The notes have to stay while the lines are used.
    std::vector<NoteRefs> FormLines(std::span<const PlayedNote* const> notes, int32_t start,
                                    int32_t end);

protected:
    // What a cell, or a part of it, asks of a line.
    enum class Part { Whole, Upper, Lower };

    static constexpr int kNoSplit = -1;
    // The highest pitch of the lower half; kNoSplit: the cell stays together.
    virtual int GetSplit(const ChordCell& cell) const = 0;
    virtual size_t ChooseLine(const ChordCell& cell, const std::vector<size_t>& candidates,
                              Part part, int split) const = 0;
    virtual ChordCell SplitCell(ChordCell& cell, int split) const { return cell.Split(split); }

    const std::vector<NoteRefs>& GetLines() const { return lines_; }

private:
    struct Choice;

    std::vector<Choice> FindCandidates(const ChordColumn& column) const;
    bool Deal(std::vector<Choice>& choices, unsigned kept) const;
    void DealColumn(ChordColumn& column);
    void DealLeftovers();
    void Assign(ChordCell& cell, size_t line);
    bool IsTaken(size_t line, const ChordCell& cell) const;

    ChordColumns columns_;
    std::vector<NoteRefs> lines_;
    int32_t previousEnd_ = -1;
    std::vector<int> carried_; // pitches that went on from the last stretch
};
