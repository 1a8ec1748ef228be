/*
 * Groups the notes of a stretch into cells and lists, for each time at which a cell begins, the
 * cells that sound there. The constructor gathers neighbours with equal starts, AddCells parts
 * them by their ends, and a second pass builds the columns. Notes must therefore come in order of
 * start. The cells live in a list, so the columns' pointers to them hold when InsertCell adds
 * another.
 */
#include "transcription/chord_columns.h"

#include <algorithm>

int ChordCell::GetLowest() const {
    // Needs at least one note: with none there is nothing to dereference.
    return (*std::ranges::min_element(notes, {}, &PlayedNote::GetPitch))->GetPitch();
}

int ChordCell::GetHighest() const {
    return (*std::ranges::max_element(notes, {}, &PlayedNote::GetPitch))->GetPitch();
}

// Pitches 96, 104 and 120 split at 104 leave the first two here and return the third. A pitch
// below the lowest or not below the highest would leave one of the cells empty. The new cell has
// no line yet.
ChordCell ChordCell::Split(int pitch) {
    const auto upper = std::ranges::stable_partition(
        notes, [&](const PlayedNote* note) { return note->GetPitch() <= pitch; });
    ChordCell above{
        .notes = {upper.begin(), upper.end()}, .start = start, .end = end, .goesOn = goesOn};
    notes.erase(upper.begin(), upper.end());
    return above;
}

ChordColumns::ChordColumns(std::span<const PlayedNote* const> notes, int32_t start, int32_t end,
                           std::vector<int> carried)
    : start_(start), end_(end) {
    NoteRefs together;
    for (const PlayedNote* const note : notes) {
        // A note at the very end belongs to the next stretch, and one from before the start is
        // left out.
        if (note->start < start || note->start >= end) continue;
        if (!together.empty() && together[0]->start != note->start)
            AddCells(std::exchange(together, {}), carried);
        together.push_back(note);
    }
    // The last group has no later note to close it.
    AddCells(std::move(together), carried);

    // Cells are in order: those that are over leave the front of the search.
    std::vector<ChordCell*> sounding;
    for (ChordCell& cell : cells_) {
        if (columns_.empty() || columns_.back().position != cell.start) {
            // A cell that ends just where the new column begins no longer sounds in it. With cells
            // from 0 to 512 and from 256 to 768, the column at 0 has one cell and the one at 256
            // has both.
            std::erase_if(sounding,
                          [&](const ChordCell* other) { return other->end <= cell.start; });
            columns_.push_back({cell.start, {}});
            for (ChordCell* const other : sounding)
                AddToColumn(columns_.back(), *other);
        }
        AddToColumn(columns_.back(), cell);
        sounding.push_back(&cell);
    }
}

// Out of the notes that start together.
void ChordColumns::AddCells(NoteRefs together, std::vector<int>& carried) {
    // Those that go on come first, or they would join a chord that begins.
    std::ranges::stable_partition(together, [&](const PlayedNote* note) {
        return note->start == start_ &&
               std::ranges::find(carried, note->GetPitch()) != carried.end();
    });
    while (!together.empty()) {
        const PlayedNote& first = *together[0];
        ChordCell cell{
            .notes = {}, .start = first.start, .end = first.GetEnd(end_), .goesOn = !first.isEnded};
        const auto held = std::ranges::find(carried, first.GetPitch());
        if (first.start == start_ && held != carried.end()) {
            // Each carried pitch serves one note; a second note of that pitch joins a chord as
            // usual.
            carried.erase(held);
            cell.notes.push_back(&first);
            together.erase(together.begin());
        } else {
            const auto rest = std::ranges::stable_partition(together, [&](const PlayedNote* note) {
                // The others move to the front and the chord to the back. The first note always
                // matches itself, so each round takes at least one out and the loop ends. isEnded
                // is compared too because goesOn holds for a whole cell.
                return note->GetEnd(end_) != cell.end || note->isEnded != first.isEnded;
            });
            cell.notes.assign(rest.begin(), rest.end());
            together.erase(rest.begin(), rest.end());
        }
        cells_.push_back(std::move(cell));
    }
}

void ChordColumns::AddToColumn(ChordColumn& column, ChordCell& cell) {
    // Among equal spans the newcomer goes last.
    const auto place = std::ranges::find_if(
        column.cells, [&](const ChordCell* other) { return other->GetSpan() < cell.GetSpan(); });
    column.cells.insert(place, &cell);
    lineCount_ = std::max(lineCount_, column.cells.size());
}

ChordCell& ChordColumns::InsertCell(ChordCell made, const ChordCell& old) {
    cells_.push_back(std::move(made));
    ChordCell& cell = cells_.back();
    // The search relies on columns being in order of position. No column is added, so the new cell
    // should start and end with the old one.
    for (auto column = std::ranges::lower_bound(columns_, old.start, {}, &ChordColumn::position);
         column != columns_.end() && column->position < old.end; ++column)
        AddToColumn(*column, cell);
    return cell;
}

int ChordColumns::GetWidestSpan() const {
    int widest = 0;
    for (const ChordColumn& column : columns_) {
        int lowest = 255;
        int highest = 0;
        for (const ChordCell* const cell : column.cells) {
            lowest = std::min(lowest, cell->GetLowest());
            highest = std::max(highest, cell->GetHighest());
        }
        // Measured across all cells of a column: one from 96 to 104 and another at 120 give 24.
        widest = std::max(widest, highest - lowest);
    }
    return widest;
}
