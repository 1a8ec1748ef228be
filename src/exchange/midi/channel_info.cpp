#include "exchange/midi/channel_info.h"

#include "exchange/midi/midi_in_file.h"

#include <algorithm>

void ChannelInfo::AddMessage(const MIDIFileEvent& event, int reverbController) {
    channel = event.message & 15;
    const int first = event.message >> 8 & 0x7f;
    const auto second = static_cast<uint8_t>(event.message >> 16 & 0x7f);
    const auto takeFirst = [&](std::optional<uint8_t>& value) {
        if (!value) value = second;
    };
    switch (event.message & 0xf0) {
    case kNoteOn: {
        if (second == 0) return;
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
