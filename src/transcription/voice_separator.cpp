/*
 * Gives notes voice 0, the upper, or voice 1, the lower. Drums are divided by their places alone.
 * Other notes stay in voice 0 unless some overlap; then they are grouped into moments by start,
 * and each moment is split by pitch, the lowest keys going to the lower voice. The state of both
 * parts moves on from moment to moment and, where lines are kept, from one call to the next.
 */
#include "transcription/voice_separator.h"

#include "transcription/drum_places.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

// Whether some go on while others begin or end.
bool NeedsTwoVoices(std::span<const PlayedNote> notes, int32_t barEnd) {
    // So early that the first note cannot overlap anything.
    int32_t start = INT32_MIN; // of the last chord
    int32_t end = INT32_MIN;
    for (const PlayedNote& note : notes) {
        // Cut at the barline, two notes struck together count as a chord even if just one is held
        // beyond it.
        const int32_t noteEnd = std::min(note.GetEnd(barEnd), barEnd);
        const bool isOfChord = note.start == start && noteEnd == end;
        // Comparing with the last note is enough: as long as nothing overlapped, all earlier ones
        // have ended too.
        if (!isOfChord && note.start < end) return true;
        if (note.isContinuation && note.voice != 0) return true;
        start = note.start;
        end = noteEnd;
    }
    return false;
}

} // namespace

void VoiceSeparator::SeparateDrums(std::span<PlayedNote> notes, const DrumPlaces& drums) {
    const auto isLow = [&](const PlayedNote& note) { return drums.IsLow(note.GetPitch()); };
    // Low drums on their own need no second voice and stay in voice 0.
    const bool areAllLow = std::ranges::all_of(notes, isLow);
    for (PlayedNote& note : notes)
        note.voice = !areAllLow && isLow(note) ? 1 : 0;
}

// Ties and rests are what makes voices hard to read. Those that go on keep their rhythm.
float VoiceSeparator::Judge(const Places& before, const Moment& moment, size_t split) const {
    constexpr float kTies = 10;
    constexpr float kLowerAlone = 0.05F;
    constexpr float kEntry = 0.5F;
    constexpr float kOtherRhythm = 0.3F;
    constexpr float kCrossing = 3;
    const float rest = keepsLines_ ? 2 : 1;
    const float quarterTone = keepsLines_ ? 0.1F : 0.02F;
    float trouble = 0;
    const std::span<const Key> keys(moment.keys);
    for (const Part part : {Upper, Lower}) {
        const Place& place = before[part];
        // Needs keys sorted from low to high: a split of 1 among four gives the lowest to the
        // lower part and three to the upper.
        const auto struck = part == Lower ? keys.first(split) : keys.subspan(split);
        const bool wasSilent = place.end < moment.start;
        if (struck.empty()) {
            const bool couldPlay = keys.size() > 1 && !place.IsHolding(moment.start);
            if (couldPlay || place.end == moment.start) trouble += rest;
            // Small, but it decides otherwise equal cases for the upper part.
            if (part == Upper && wasSilent) trouble += kLowerAlone;
            continue;
        }
        if (place.IsHolding(moment.start)) trouble += kTies;
        for (const Key& key : struck)
            if (key.end != struck.front().end) trouble += kTies;
        if (wasSilent) trouble += kEntry;
        if (place.struck != Place::kNever) {
            const int32_t lengthBefore = place.end - place.struck;
            const int32_t length = struck.front().end - moment.start;
            // A change of up to a quarter of the last length is free: after 256, 192 costs nothing
            // and 128 does.
            if (std::abs(length - lengthBefore) * 4 > lengthBefore) trouble += kOtherRhythm;
            trouble +=
                quarterTone * static_cast<float>(std::abs(struck.front().pitch - place.lowest) +
                                                 std::abs(struck.back().pitch - place.highest));
        }
        for (const Key& key : before[part == Upper ? Lower : Upper].held) {
            const bool isCrossed =
                part == Upper ? struck.front().pitch < key.pitch : struck.back().pitch > key.pitch;
            if (key.end > moment.start && isCrossed) trouble += kCrossing;
        }
    }
    return trouble;
}

void VoiceSeparator::Separate(std::span<PlayedNote> notes, int32_t barEnd) {
    // This has to come before voices are set, as it reads those of continuations. `places_` stays
    // as it was.
    if (!NeedsTwoVoices(notes, barEnd)) {
        for (PlayedNote& note : notes)
            note.voice = 0;
        return;
    }
    std::vector<Moment> moments;
    Places places;
    if (keepsLines_) places = places_;
    for (Place& place : places)
        place.held.clear(); // what goes on is among the notes
    for (size_t i = 0; i < notes.size(); ++i) {
        const PlayedNote& note = notes[i];
        const Key key{note.GetPitch(), std::min(note.GetEnd(barEnd), barEnd), i};
        if (note.isContinuation) {
            // A continuation keeps its voice, which serves as an index here, and only tells what
            // its part is holding.
            places[note.voice].Strike(std::span(&key, 1), note.start);
            continue;
        }
        // Compares with the last moment only, so notes have to come by start.
        if (moments.empty() || note.start != moments.back().start)
            moments.push_back({note.start, {}});
        moments.back().keys.push_back(key);
    }
    for (Moment& moment : moments)
        std::ranges::stable_sort(moment.keys, {}, &Key::pitch);

    const std::vector<size_t> splits = Divide(moments, places);
    for (size_t i = 0; i < moments.size(); ++i) {
        Advance(places, moments[i], splits[i]);
        for (size_t key = 0; key < moments[i].keys.size(); ++key)
            notes[moments[i].keys[key].note].voice = key < splits[i] ? 1 : 0;
    }
    // Kept for the next call, which starts from it only if lines are kept.
    places_ = std::move(places);
}
