/*
 * Finds whether notes were written by a program and how much of their length they are held.
 * FindWrittenTouch first tests the starts, then tries shares from 100 percent down until the
 * stretched ends fall on note values, too.
 */
#include "exchange/midi/written_timing.h"

#include "exchange/midi/midi_in_file.h"
#include "score/bars/bar_position.h"

#include <algorithm>

namespace {

constexpr int kPercent = 100;

bool IsPlaceOfValue(int64_t position) {
    constexpr int kValues[] = {16, 12}; // that a crotchet is divided into, also by triplets
    // One unit off to either side still passes. With 256 units to a crotchet, a sixteenth parts 16
    // of them: 15, 16 and 17 pass, 14 and 18 don't.
    return std::ranges::any_of(kValues, [&](int values) { // times are rounded
        return (position + 1) * values % kQuarterNote <= 2 * values;
    });
}

template <typename GetTicks>
bool AreMostlyWritten(std::span<const KeyTimes> notes, const MIDIInFile& file, GetTicks getTicks) {
    constexpr int kMostly = 95; // percent
    const auto exact = std::ranges::count_if(notes, [&](const KeyTimes& note) {
        return IsPlaceOfValue(file.ToPosition(getTicks(note)));
    });
    return exact * kPercent >= std::ssize(notes) * kMostly;
}

} // namespace

std::optional<int> FindWrittenTouch(std::span<const KeyTimes> notes, const MIDIInFile& file) {
    constexpr int kLightest = 70; // what is shorter was meant to be
    constexpr size_t kEnough = 8; // notes that don't agree by chance
    if (!AreMostlyWritten(notes, file, [](const KeyTimes& note) { return note.down; })) return {};
    for (int touch = kPercent; touch >= kLightest; --touch) {
        const auto getEnd = [&](const KeyTimes& note) {
            // Gives back the full length, rounded: 432 ticks at 90 percent make 43245 / 90 = 480.
            return note.down + ((note.up - note.down) * kPercent + touch / 2) / touch;
        };
        if (AreMostlyWritten(notes, file, getEnd)) return touch;
        // Fewer than eight notes are tested at 100 percent only.
        if (notes.size() < kEnough) return {};
    }
    return {};
}
