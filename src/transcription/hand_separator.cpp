#include "transcription/hand_separator.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int32_t kTogether = 30; // the keys of a chord are struck one after the other
constexpr int32_t kLongestSpread = 85;
constexpr int32_t kLately = 512;

// Trouble counts in semitones of a jump. These are for each semitone ...
constexpr float kJumping = 0.25F;     // out of where the hand has been playing
constexpr float kShifting = 0.25F;    // of its middle
constexpr float kStretching = 0.3F;   // over a fifth
constexpr float kOverreaching = 10;   // over a ninth
constexpr float kLedgerLines = 0.05F; // music for two hands can lie high or low
constexpr float kWrongSide = 0.1F;    // of middle C, where a hand begins
// ... and these for all.
constexpr float kTooManyKeys = 30;
constexpr float kNewVoice = 6; // over keys that are held
constexpr float kOtherVoice = 1.5F;
constexpr float kOtherChord = 1.1F; // for each key more or less
constexpr float kTakingOver = 4;    // a melody stays in one hand
constexpr float kStopping = 6;      // where both were playing, both go on

// Pitches count quarter tones.
float ToSemitonesAbove(int distance, int least = 0) {
    return static_cast<float>(std::max(distance - least, 0)) / 2;
}

} // namespace

float HandSeparator::JudgeHand(Part hand, const Place& before, std::span<const Key> keys,
                               int32_t start) const {
    constexpr int kFifth = 14;
    constexpr int kNinth = 28;
    constexpr int kOctave = 24;
    constexpr int kMiddleC = 120;
    constexpr size_t kFingers = 5;
    if (keys.empty()) return 0;
    const int low = keys.front().pitch;
    const int high = keys.back().pitch;
    const int middle = middles_[hand];
    const int outside = std::max(std::abs(low - middle), std::abs(high - middle));
    float trouble = ToSemitonesAbove(outside, kOctave) * kLedgerLines;
    if (keys.size() > kFingers) trouble += kTooManyKeys;

    // Fingers stay on the keys that they hold.
    int lowest = low;
    int highest = high;
    size_t held = 0;
    for (const Key& key : before.held) {
        if (key.end <= start) continue;
        ++held;
        lowest = std::min(lowest, key.pitch);
        highest = std::max(highest, key.pitch);
    }
    trouble += ToSemitonesAbove(highest - lowest, kFifth) * kStretching;
    trouble += ToSemitonesAbove(highest - lowest, kNinth) * kOverreaching;
    const size_t freed = before.held.size() - held;
    if (held > 0) trouble += freed < keys.size() ? kNewVoice : kOtherVoice;

    if (before.struck == Place::kNever) {
        const int beyond = hand == Upper ? kMiddleC - low : high - kMiddleC;
        return trouble + ToSemitonesAbove(beyond) * kWrongSide;
    }
    const auto more = static_cast<int>(keys.size()) - static_cast<int>(before.count);
    const int jump = std::max(before.reachFrom - low, 0) + std::max(high - before.reachTo, 0);
    // Slow notes within the reach need no shift.
    const int reach = std::max(high, before.highest) - std::min(low, before.lowest);
    const bool isAtHand = held == 0 && start - before.struck >= kLately && reach <= kNinth;
    const int shift = isAtHand ? 0 : std::abs(low + high - before.lowest - before.highest) / 2;
    const float pause = static_cast<float>(start - before.struck) / 1024; // gives time to go there
    return trouble + static_cast<float>(std::abs(more)) * kOtherChord +
           (ToSemitonesAbove(jump) * kJumping + ToSemitonesAbove(shift) * kShifting) / (1 + pause);
}

float HandSeparator::Judge(const Places& before, const Moment& moment, size_t split) const {
    const std::span<const Key> keys(moment.keys);
    const std::span<const Key> left = keys.first(split);
    const std::span<const Key> right = keys.subspan(split);
    float trouble = JudgeHand(Lower, before[Lower], left, moment.start) +
                    JudgeHand(Upper, before[Upper], right, moment.start);
    if (!left.empty() && !right.empty()) return trouble;

    const Place& idle = before[left.empty() ? Lower : Upper];
    const Place& playing = before[left.empty() ? Upper : Lower];
    if (moment.start - idle.struck >= kLately) return trouble;
    if (moment.start - playing.struck >= kLately) trouble += kTakingOver;
    if (keys.size() > 1 && !idle.IsHolding(moment.start)) trouble += kStopping;
    // Hands keep to their sides.
    const int crossing =
        left.empty() ? idle.highest - keys.front().pitch : keys.back().pitch - idle.lowest;
    return trouble + ToSemitonesAbove(crossing);
}

// Of a line where one hand has been playing, and the other one never was. Where that one has not
// played at all yet, the line stays near the first.
std::optional<PartDivider::Part> HandSeparator::FindOnlyHand(std::span<const Moment> moments,
                                                             int32_t end) const {
    constexpr int kNinth = 28;
    Range line;
    std::vector<Key> sounding;
    for (const Moment& moment : moments) {
        if (moment.start >= end) break;
        std::erase_if(sounding, [&](const Key& key) { return key.end <= moment.start; });
        sounding.insert(sounding.end(), moment.keys.begin(), moment.keys.end());
        const auto [low, high] = std::ranges::minmax(sounding, {}, &Key::pitch);
        if (high.pitch - low.pitch > kNinth) return std::nullopt;
        line.lowest = std::min(line.lowest, moment.keys.front().pitch);
        line.highest = std::max(line.highest, moment.keys.back().pitch);
    }
    const Range& upper = ranges_[Upper];
    const Range& lower = ranges_[Lower];
    const int above = upper.IsEmpty() ? lower.highest + kNinth : upper.lowest;
    const int below = lower.IsEmpty() ? upper.lowest - kNinth : lower.highest;
    if (!lower.IsEmpty() && line.highest < above && line.lowest <= lower.highest) return Lower;
    if (!upper.IsEmpty() && line.lowest > below && line.highest >= upper.lowest) return Upper;
    return std::nullopt;
}

void HandSeparator::Separate(std::span<PlayedNote> notes, int32_t end, Source source) {
    std::vector<Moment> moments;
    int32_t lastStart = Place::kNever;
    for (Place& place : places_)
        place.held.clear();
    for (size_t i = 0; i < notes.size(); ++i) {
        const PlayedNote& note = notes[i];
        // A finger that comes up a little late is free.
        const Key key{note.GetPitch(), note.GetEnd(INT32_MAX) - kTogether, i};
        if (note.isContinuation) {
            places_[note.isLeftHand ? Lower : Upper].held.push_back(key);
            continue;
        }
        const bool isOfChord = note.start - lastStart <= kTogether &&
                               note.start - moments.back().start <= kLongestSpread;
        if (!isOfChord) moments.push_back({note.start, {}});
        lastStart = note.start;
        moments.back().keys.push_back(key);
    }
    for (Moment& moment : moments)
        std::ranges::stable_sort(moment.keys, {}, &Key::pitch);

    const std::optional<Part> onlyHand =
        source == Source::Written ? FindOnlyHand(moments, end) : std::nullopt;
    const std::vector<size_t> splits = Divide(moments, places_);
    for (size_t i = 0; i < moments.size() && moments[i].start < end; ++i) {
        const std::vector<Key>& keys = moments[i].keys;
        const size_t split = onlyHand ? (*onlyHand == Lower ? keys.size() : 0) : splits[i];
        Advance(places_, moments[i], split);
        for (size_t key = 0; key < keys.size(); ++key) {
            notes[keys[key].note].isLeftHand = key < split;
            Range& range = ranges_[key < split ? Lower : Upper];
            range.lowest = std::min(range.lowest, keys[key].pitch);
            range.highest = std::max(range.highest, keys[key].pitch);
        }
    }
}
