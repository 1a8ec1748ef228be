#include "transcription/hand_separator.h"

#include <algorithm>
#include <cstdlib>

// Trouble counts in semitones that a hand goes.
namespace {

constexpr int32_t kTogether = 30; // the keys of a chord are struck one after the other
constexpr int32_t kLately = 512;

// Pitches count quarter tones.
float ToSemitones(int distance) {
    return static_cast<float>(distance) / 2;
}

float ToSemitonesAbove(int distance, int least) {
    return ToSemitones(std::max(distance - least, 0));
}

} // namespace

float HandSeparator::JudgeHand(Part hand, const Place& before, std::span<const Key> keys,
                               int32_t start) const {
    constexpr int kFifth = 14;
    constexpr int kNinth = 28;
    constexpr size_t kFingers = 5;
    constexpr float kUnplayable = 30;
    if (keys.empty()) return 0;
    const int low = keys.front().pitch;
    const int high = keys.back().pitch;
    float trouble = keys.size() > kFingers ? kUnplayable : 0;

    // Fingers stay on the keys that they hold.
    int lowest = low;
    int highest = high;
    size_t freed = 0;
    for (const Key& key : before.held) {
        if (key.end <= start + kTogether) {
            ++freed;
            continue;
        }
        lowest = std::min(lowest, key.pitch);
        highest = std::max(highest, key.pitch);
    }
    trouble += ToSemitonesAbove(highest - lowest, kFifth) * 0.3F;
    trouble += ToSemitonesAbove(highest - lowest, kNinth) * 10;
    if (freed < before.held.size()) trouble += freed < keys.size() ? 4 : 1.5F;

    const int middle = middles_[hand];
    if (before.struck == Place::kNever) {
        trouble += ToSemitones(std::abs((low + high) / 2 - middle)) * 0.1F;
    } else {
        const float pause = static_cast<float>(start - before.struck) / 1024;
        const int way = std::max(before.reachFrom - low, 0) + std::max(high - before.reachTo, 0);
        const int shift = std::abs(low + high - before.lowest - before.highest) / 2;
        const auto more = static_cast<int>(keys.size()) - static_cast<int>(before.count);
        trouble += static_cast<float>(std::abs(more)) * 0.8F;
        trouble += (ToSemitones(way) * 0.5F + ToSemitones(shift) * 0.25F) / (1 + pause);
    }

    constexpr int kLedgerLines = 24; // from the middle line
    const int outside = std::max(std::abs(low - middle), std::abs(high - middle));
    return trouble + ToSemitonesAbove(outside, kLedgerLines) * 0.3F;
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
    // A melody stays in one hand.
    constexpr float kTakingOver = 3;
    if (moment.start - playing.struck >= kLately) trouble += kTakingOver;
    // Hands keep to their sides. Where both were playing, both go on.
    trouble += left.empty() ? ToSemitonesAbove(idle.highest - keys.front().pitch, 0)
                            : ToSemitonesAbove(keys.back().pitch - idle.lowest, 0);
    constexpr float kStopping = 6;
    if (keys.size() > 1 && !idle.IsHolding(moment.start + kTogether)) trouble += kStopping;
    return trouble;
}

void HandSeparator::Separate(std::span<PlayedNote> notes, int32_t end) {
    std::vector<Moment> moments;
    for (Place& place : places_)
        place.held.clear();
    for (size_t i = 0; i < notes.size(); ++i) {
        const PlayedNote& note = notes[i];
        const Key key{note.GetPitch(), note.GetEnd(INT32_MAX), i};
        if (note.isContinuation) {
            places_[note.isLeftHand ? Lower : Upper].held.push_back(key);
            continue;
        }
        if (moments.empty() || note.start - moments.back().start > kTogether)
            moments.push_back({note.start, {}});
        moments.back().keys.push_back(key);
    }
    for (Moment& moment : moments)
        std::ranges::stable_sort(moment.keys, {}, &Key::pitch);

    const std::vector<size_t> splits = Divide(moments, places_);
    for (size_t i = 0; i < moments.size() && moments[i].start < end; ++i) {
        Advance(places_, moments[i], splits[i]);
        for (size_t key = 0; key < moments[i].keys.size(); ++key)
            notes[moments[i].keys[key].note].isLeftHand = key < splits[i];
    }
}
