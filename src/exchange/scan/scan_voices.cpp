/*
 * Keeps, for each voice, where its last entry began and ended in the bar. Find proposes a place
 * without changing anything; Advance then records what was put there, and the next Find depends on
 * it. StartBar clears the places, but not the time passed in the stave.
 */
#include "exchange/scan/scan_voices.h"

#include <algorithm>

namespace {

// Codes of files with two voices.
constexpr int kBothVoices = 2;
constexpr int kAtBarStart = 3;

} // namespace

void ScanVoices::StartBar() {
    starts_ = {};
    ends_ = {};
    lastStart_ = 0;
}

ScanVoices::Place ScanVoices::Find(int voiceCode, bool startsWithLast, bool isRest) const {
    if (!hasFourVoices_ && voiceCode == kAtBarStart) return {};
    const bool isForBoth = !hasFourVoices_ && voiceCode == kBothVoices;
    Place place{.voice = isForBoth ? 0 : voiceCode, .coversSecond = isForBoth && isRest};
    place.start = ends_[place.voice];
    if (isForBoth && !isRest) return place;
    const int reached = ends_[lastVoice_];
    if (startsWithLast)
        place.start = lastStart_;
    else if (isForBoth ? reached > 0 : place.start < reached && lastStart_ >= place.start)
        place.start = reached;
    return place;
}

void ScanVoices::Advance(const Place& place, int length, int end) {
    const int last = place.coversSecond ? 1 : place.voice;
    for (int voice = place.voice; voice <= last; ++voice) {
        starts_[voice] = place.start;
        ends_[voice] = end;
        passed_[voice] += length;
    }
    lastStart_ = place.start;
    lastVoice_ = place.voice;
}

int ScanVoices::GetLatestEnd() const {
    return *std::ranges::max_element(ends_);
}

int ScanVoices::GetLatestStart() const {
    return *std::ranges::max_element(starts_);
}
