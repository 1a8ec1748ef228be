#pragma once

#include "score/notes/tuplet_list.h"
#include "transcription/played_note.h"

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

class Music;
struct RenotationOptions;

// A tuplet that was heard, at its place in the whole score.
struct HeardTuplet {
    int32_t start;
    int32_t length;
    int left; // notes in the time of `right`
    int right;

    int32_t GetEnd() const { return start + length; }
    int GetUnit() const { return length / right; }
    bool Contains(int32_t position) const { return start <= position && position < GetEnd(); }
    int ToWritten(int32_t time) const { return time * left / right; }
    int32_t ToTime(int written) const { return written * right / left; }
};
using HeardTuplets = std::vector<HeardTuplet>; // by start

// Brings played notes into time: those that were meant together start and end together, small gaps
// close, and starts and ends move to a grid. Lists are those of one stave or voice, by start.
class TimingState {
public:
    TimingState(const Music& music, const RenotationOptions& options);

    // How near is near, in crotchets a minute: tolerances are times that a player needs.
    void SetTempo(float tempo) { tempo_ = tempo; }
    // 0 to 3: the higher, the finer the grid.
    void SetFlexibility(int index);
    // The finest places for notes, where the options are not to decide.
    void SetGrid(int grid) { grid_ = grid; }
    int GetGrid() const { return grid_; }
    // Notes that a program wrote begin and end in time: they stay there, but for what is said of
    // rests.
    void SetExact(bool on) { isExact_ = on; }
    bool IsExact() const { return isExact_; }

    // Notes that nearly start or end together do; one that nearly reaches the next reaches it.
    void AlignOnsets(PlayedNotes& notes, int32_t limit) const;
    // Chords last until the next one where they nearly do, or wherever it is forced.
    enum class Legato { Heard, Forced };
    struct BarEnd {
        int32_t position;
        bool hasNote; // the next bar begins with one
    };
    void AlignEnds(PlayedNotes& notes, const BarEnd& limit, Legato legato) const;
    // Notes that nearly reach the next one, or reach a little over it, end there. Those that go on
    // over it stay.
    void CloseGaps(PlayedNotes& notes, const BarEnd& limit) const;
    // Continuations that turn out to last nothing leave the list.
    void Quantise(PlayedNotes& notes, const HeardTuplets& tuplets);
    static void ResetToPerformance(PlayedNotes& notes);

    int GetGridFor(int32_t length) const;

    // What the barline cut off from a note that ended just behind it: the tie goes again.
    struct RemovedTail {
        int32_t position;
        int32_t playedLength;
        int pitch;
    };
    std::vector<RemovedTail> TakeRemovedTails() { return std::exchange(removed_, {}); }

private:
    struct Tolerance;
    struct Place;

    Place FindPlace(int32_t position, bool isEnd) const;
    bool IsOnGrid(int32_t position) const; // also of the finest notes, but of no triplet
    std::optional<int32_t> FindWrittenPlace(int32_t position, bool isEnd,
                                            const HeardTuplet* tuplet) const;
    int32_t QuantiseStart(const PlayedNote& note, const HeardTuplet* tuplet) const;
    int32_t QuantiseEnd(const PlayedNote& note, const HeardTuplets& tuplets) const;
    bool ReachesOver(const BarEnd& limit, int32_t end) const;
    int32_t FindSimpleLength(int32_t length, int32_t most) const;
    int32_t FindEnd(int32_t start, int32_t end, int32_t next, const BarEnd* barline,
                    float touch) const;
    int32_t FindEndBefore(int32_t next, int32_t end) const;
    bool IsLegato(int32_t start, int32_t end, int32_t next) const;
    void AlignLaterNotes(PlayedNotes& notes, size_t index, int32_t limit) const;

    const Music& music_;
    const RenotationOptions& options_;
    int grid_;
    bool isExact_ = false;
    float tempo_ = 100;
    int flexibility_;
    std::vector<RemovedTail> removed_;
};

constexpr int kRounding = 2; // of times in files

// A written offset, or, inside a tuplet, a time, on the nearest line of a grid.
int SnapToGrid(int offset, int grid);
int32_t SnapToGrid(int32_t position, int grid, const HeardTuplet& tuplet);
