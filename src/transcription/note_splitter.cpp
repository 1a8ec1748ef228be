/*
 * Deals chords to lines so that those which sound together get different ones. FormLines sorts the
 * notes into columns of cells, settles how many lines are needed, and deals the fullest columns
 * first. DealColumn looks for a combination of split and whole cells in which every cell finds a
 * line; cells that stay without one are placed at the end. The two kinds of splitter decide where
 * a chord can be divided and which free line suits it. columns_ and lines_ serve one call, while
 * carried_ and previousEnd_ link it to the next.
 */
#include "transcription/note_splitter.h"

#include "transcription/drum_places.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <numeric>
#include <optional>

namespace {

constexpr size_t kMostSplits = 10; // in a column; every further one doubles the tries

// Notes by pitch.
class PitchedNoteSplitter : public NoteSplitter {
protected:
    int GetSplit(const ChordCell& cell) const override {
        constexpr int kWidest = 28; // a ninth, which a hand can reach
        constexpr size_t kMostNotes = 5;
        if (cell.GetSpan() <= kWidest && cell.notes.size() <= kMostNotes) return kNoSplit;
        return (cell.GetHighest() + cell.GetLowest()) / 2;
    }

    size_t ChooseLine(const ChordCell& cell, const std::vector<size_t>& candidates, Part part,
                      int split) const override {
        std::vector<Neighbours> around;
        for (const size_t line : candidates)
            around.push_back(FindNeighbours(GetLines()[line], cell));
        // Keeping the rhythm counts only when every candidate has a chord just before, so that no
        // line loses for lack of one. It also guarantees that before[0] exists.
        const bool allFollow = std::ranges::all_of(
            around, [](const Neighbours& neighbours) { return !neighbours.before.empty(); });

        size_t best = candidates[0];
        int64_t leastCost = INT64_MAX;
        for (size_t i = 0; i < candidates.size(); ++i) {
            int64_t cost = 0;
            for (const PlayedNote* const note : cell.notes) {
                if (part != Part::Whole && (note->GetPitch() > split) != (part == Part::Upper))
                    continue;
                cost += GetDistance(*note, around[i], GetLines()[candidates[i]]);
            }
            const bool keepsRhythm = allFollow && around[i].before[0]->length == cell.GetLength();
            if (keepsRhythm) cost = cost * 2 / 5;
            if (cost >= leastCost) continue;
            leastCost = cost;
            best = candidates[i];
        }
        return best;
    }

private:
    // The chords of a line that end where a cell starts, and start where it ends.
    struct Neighbours {
        NoteRefs before;
        NoteRefs after;
    };

    static Neighbours FindNeighbours(const NoteRefs& line, const ChordCell& cell) {
        Neighbours found;
        for (const PlayedNote* const note : line) {
            // Times must match exactly, and a held note has no end to go by. Columns are not dealt
            // in order of time, so the chord after can already have its line.
            if (note->isEnded && note->GetEnd() == cell.start) found.before.push_back(note);
            if (note->start == cell.end) found.after.push_back(note);
        }
        return found;
    }

    static int GetDistance(const PlayedNote& note, const Neighbours& around, const NoteRefs& line) {
        int least = INT_MAX;
        for (const NoteRefs* const side : {&around.before, &around.after})
            for (const PlayedNote* const other : *side)
                least = std::min(least, std::abs(other->GetPitch() - note.GetPitch()));
        if (least < INT_MAX) return least;
        // An empty line costs the whole pitch, for instance 120, so a line with notes close by is
        // preferred.
        if (line.empty()) return note.GetPitch();
        const int sum =
            std::accumulate(line.begin(), line.end(), 0, [](int total, const PlayedNote* other) {
                return total + other->GetPitch();
            });
        return std::abs(sum / static_cast<int>(line.size()) - note.GetPitch());
    }
};

// Drums by hands and feet.
class PercussionNoteSplitter : public NoteSplitter {
public:
    explicit PercussionNoteSplitter(const DrumPlaces& drums) : drums_(drums) {}

protected:
    int GetSplit(const ChordCell& cell) const override {
        const auto isLow = [&](const PlayedNote* note) { return drums_.IsLow(note->GetPitch()); };
        const auto low = std::ranges::count_if(cell.notes, isLow);
        // Only a mix of low and other drums can be split. The 0 merely says so, as SplitCell and
        // ChooseLine ignore its value.
        return low > 0 && low < std::ssize(cell.notes) ? 0 : kNoSplit;
    }

    ChordCell SplitCell(ChordCell& cell, int) const override {
        // The low notes move to the front and stay in the cell; the returned range holds the
        // others, which form the upper cell.
        const auto upper = std::ranges::stable_partition(
            cell.notes, [&](const PlayedNote* note) { return drums_.IsLow(note->GetPitch()); });
        ChordCell above{.notes = {upper.begin(), upper.end()},
                        .start = cell.start,
                        .end = cell.end,
                        .goesOn = cell.goesOn};
        cell.notes.erase(upper.begin(), upper.end());
        return above;
    }

    size_t ChooseLine(const ChordCell& cell, const std::vector<size_t>& candidates, Part part,
                      int) const override {
        const bool isLow =
            part == Part::Lower || (part == Part::Whole && drums_.IsLow(cell.GetLowest()));
        size_t chosen = candidates[0];
        // There is no break, so the last fitting line wins; when none fits, the first candidate
        // remains. The first note of a line stands for all of it.
        for (const size_t line : candidates) {
            const NoteRefs& notes = GetLines()[line];
            if (notes.empty() || drums_.IsLow(notes[0]->GetPitch()) == isLow) chosen = line;
        }
        return chosen;
    }

private:
    const DrumPlaces& drums_;
};

} // namespace

std::unique_ptr<NoteSplitter> NoteSplitter::Create(const DrumPlaces* drums) {
    if (drums) return std::make_unique<PercussionNoteSplitter>(*drums);
    return std::make_unique<PitchedNoteSplitter>();
}

// A cell that has no line yet, and those that it can have.
struct NoteSplitter::Choice {
    ChordCell* cell;
    std::vector<size_t> lines;
    int split = kNoSplit;
    bool CanSplit() const { return split != kNoSplit; }

    // Deal sets these anew on every try. They hold a full answer only after it returned true, and
    // chosenAbove counts only for a split cell.
    bool isSplit = false;
    size_t chosen = 0; // for the lower part, or all of it
    size_t chosenAbove = 0;
};

bool NoteSplitter::IsTaken(size_t line, const ChordCell& cell) const {
    const auto& columns = columns_.GetColumns();
    for (auto column = std::ranges::lower_bound(columns, cell.start, {}, &ChordColumn::position);
         column != columns.end() && column->position < cell.end; ++column)
        for (const ChordCell* const other : column->cells)
            if (other->line == static_cast<int>(line)) return true;
    return false;
}

std::vector<NoteSplitter::Choice> NoteSplitter::FindCandidates(const ChordColumn& column) const {
    std::vector<Choice> choices;
    size_t splits = 0;
    for (ChordCell* const cell : column.cells) {
        if (cell->line >= 0) continue;
        Choice choice{.cell = cell, .lines = {}};
        for (size_t line = 0; line < lines_.size(); ++line)
            if (!IsTaken(line, *cell)) choice.lines.push_back(line);
        if (choice.lines.size() > 1 && splits < kMostSplits) choice.split = GetSplit(*cell);
        if (choice.CanSplit()) ++splits;
        choices.push_back(std::move(choice));
    }
    // Cells with the fewest lines choose first: if A can have 0 or 1 and B only 1, B takes 1 and A
    // gets 0. The other way round, A could take 1 and leave B without a line.
    std::ranges::stable_sort(choices, {}, [](const Choice& choice) { return choice.lines.size(); });
    return choices;
}

// Tries one way to deal. Of the cells that could be split, those whose bit is set stay together;
// the last one has bit 0. False when a cell gets no line.
bool NoteSplitter::Deal(std::vector<Choice>& choices, unsigned kept) const {
    auto bit = std::ranges::count_if(choices, &Choice::CanSplit);
    std::vector<std::vector<size_t>> free;
    for (const Choice& choice : choices)
        free.push_back(choice.lines);
    const auto take = [&](size_t line) {
        for (std::vector<size_t>& lines : free)
            std::erase(lines, line);
    };
    for (size_t i = 0; i < choices.size(); ++i) {
        Choice& choice = choices[i];
        if (free[i].empty()) return false;
        // The bit moves on only for cells that can be split. With two of them and kept at 1, the
        // first sees bit 1, which is clear, and is split; the last sees bit 0, which is set, and
        // stays whole.
        choice.isSplit = choice.CanSplit() && !(kept >> --bit & 1);
        const Part part = choice.isSplit ? Part::Lower : Part::Whole;
        choice.chosen = ChooseLine(*choice.cell, free[i], part, choice.split);
        take(choice.chosen);
        if (!choice.isSplit) continue;
        if (free[i].empty()) return false;
        choice.chosenAbove = ChooseLine(*choice.cell, free[i], Part::Upper, choice.split);
        take(choice.chosenAbove);
    }
    return true;
}

void NoteSplitter::Assign(ChordCell& cell, size_t line) {
    cell.line = static_cast<int>(line);
    NoteRefs& notes = lines_[line];
    // Columns are dealt out of time order, so notes are inserted by start instead of appended.
    for (const PlayedNote* const note : cell.notes)
        notes.insert(std::ranges::upper_bound(notes, note->start, {}, &PlayedNote::start), note);
}

void NoteSplitter::DealColumn(ChordColumn& column) {
    std::vector<Choice> choices = FindCandidates(column);
    const auto splits = std::ranges::count_if(choices, &Choice::CanSplit);
    // Counting up from 0 tries all splits first and none last. The first try that works is kept.
    for (unsigned kept = 0; kept < 1U << splits; ++kept) {
        if (!Deal(choices, kept)) continue;
        for (const Choice& choice : choices) {
            if (choice.isSplit) {
                // The cell is divided before either part is assigned, because Assign puts all
                // notes of a cell into its line.
                ChordCell above = SplitCell(*choice.cell, choice.split);
                Assign(columns_.InsertCell(std::move(above), *choice.cell), choice.chosenAbove);
            }
            Assign(*choice.cell, choice.chosen);
        }
        break;
    }
    // This is set even when no try worked; DealLeftovers then finds lines for those cells.
    column.isDone = true;
}

// Long notes can leave no line free for what lies between them.
void NoteSplitter::DealLeftovers() {
    for (const ChordColumn& column : columns_.GetColumns())
        for (ChordCell* const cell : column.cells) {
            if (cell->line >= 0) continue;
            size_t line = 0;
            while (line < lines_.size() && IsTaken(line, *cell))
                ++line;
            if (line == lines_.size()) lines_.emplace_back();
            Assign(*cell, line);
        }
}

std::vector<NoteRefs> NoteSplitter::FormLines(std::span<const PlayedNote* const> notes,
                                              int32_t start, int32_t end) {
    const bool goesOn = start == previousEnd_ || start == previousEnd_ + 1;
    // The carried pitches are used only if this stretch starts where the last one ended, or one
    // later. They are cleared explicitly, since they may not have been moved from.
    columns_ = ChordColumns(notes, start, end, goesOn ? std::move(carried_) : std::vector<int>());
    carried_.clear();
    previousEnd_ = end;

    // Chords that no hand can reach ask for a line more.
    size_t lineCount = columns_.GetLineCount();
    for (ChordColumn& column : columns_.GetColumns()) {
        // Only columns as full as the fullest one was before the loop are split, one cell each.
        // The inner loop runs over a copy, as InsertCell can change column.cells.
        if (column.cells.size() != lineCount) continue;
        for (ChordCell* const cell : std::vector(column.cells)) {
            const int split = GetSplit(*cell);
            if (split == kNoSplit) continue;
            ChordCell above = SplitCell(*cell, split);
            columns_.InsertCell(std::move(above), *cell);
            break;
        }
    }
    lineCount = columns_.GetLineCount();
    lines_.assign(lineCount, {});
    // Columns of 1, 3 and 2 cells are dealt in the order 3, 2, 1. isDone keeps a full column from
    // being dealt again at each lower threshold.
    for (size_t cells = lineCount; cells > 0; --cells)
        for (ChordColumn& column : columns_.GetColumns())
            if (!column.isDone && column.cells.size() >= cells) DealColumn(column);
    DealLeftovers();

    if (!columns_.GetColumns().empty() && columns_.GetColumns().back().cells.size() > 1)
        for (const ChordCell* const cell : columns_.GetColumns().back().cells)
            for (const PlayedNote* const note : cell->notes)
                if (note->SoundsAt(end)) carried_.push_back(note->GetPitch());
    std::vector<NoteRefs> lines = std::move(lines_);
    lines_.clear();
    // The returned lines hold pointers to the caller's notes, so they last only as long as those
    // do.
    columns_ = {};
    return lines;
}
