/*
 * Gathers from the messages of a track or channel what is needed to choose an instrument and to
 * join or split hands. Messages must come in file order: the first program and mixer values win,
 * and banks count only until that program. The keys held down at each moment feed a count of wide
 * stretches, from which IsForOneHand judges.
 */
#include "exchange/midi/channel_info.h"

#include "exchange/midi/midi_in_file.h"

#include <algorithm>

void ChannelInfo::AddMessage(const MIDIFileEvent& event, int reverbController) {
    channel = event.message & 15;
    // The status is in the low byte: 0x643C90 is a note on in channel 0, key 60, velocity 100.
    const int first = event.message >> 8 & 0x7f;
    const auto second = static_cast<uint8_t>(event.message >> 16 & 0x7f);
    const auto takeFirst = [&](std::optional<uint8_t>& value) {
        if (!value) value = second;
    };
    const auto key = static_cast<size_t>(first);
    switch (event.message & 0xf0) {
    case kNoteOff:
        held_.reset(key);
        return;
    case kNoteOn: {
        // Velocity 0 is a release. The struck key itself is no stretch, as only keys farther away
        // are looked at.
        held_.set(key, second > 0);
        if (second == 0) return;
        if (IsStretched(key)) ++wideCount_;
        const int pitch = 2 * first;
        ++noteCount;
        pitchSum_ += pitch;
        lowest = std::min(lowest, pitch);
        highest = std::max(highest, pitch);
        return;
    }
    case kControlChange:
        if (first == kBankHighController && !patch) bank_.bankHigh = second;
        if (first == kBankLowController && !patch) bank_.bankLow = second;
        if (first == kVolumeController) takeFirst(volume);
        if (first == kPanController) takeFirst(pan);
        if (first == reverbController) takeFirst(reverb);
        return;
    case kProgramChange:
        if (patch) return;
        patch = bank_;
        patch->program = static_cast<uint8_t>(first);
        return;
    default:
        return;
    }
}

int ChannelInfo::GetMeanPitch() const {
    constexpr int kUnknown = 128;
    return noteCount > 0 ? static_cast<int>(pitchSum_ / noteCount) : kUnknown;
}

bool ChannelInfo::IsStretched(size_t struck) const {
    constexpr size_t kTenth = 16;
    const auto keysBelow = [&](size_t key) { return held_ << (held_.size() - key); };
    // With key 60 struck, held keys from 77 up or from 43 down count. The test of struck keeps the
    // subtraction from wrapping below zero.
    return (held_ >> (struck + kTenth + 1)).any() ||
           (struck > kTenth && keysBelow(struck - kTenth).any());
}

bool ChannelInfo::IsForOneHand() const {
    constexpr int kSome = 5; // one in so many: fingers let go late when a hand jumps
    // Of 20 notes, 4 may be wide; a fifth makes it false.
    return wideCount_ * kSome <= noteCount;
}

bool ChannelInfo::SoundsLike(const ChannelInfo& other) const {
    return patch.value_or(MIDIPatch()).Compare(other.patch.value_or(MIDIPatch())) !=
           MIDIPatch::Likeness::Different;
}

void ChannelInfo::Join(const ChannelInfo& other) {
    if (!patch) patch = other.patch;
    lowest = std::min(lowest, other.lowest);
    highest = std::max(highest, other.highest);
    noteCount += other.noteCount;
    pitchSum_ += other.pitchSum_;
}
