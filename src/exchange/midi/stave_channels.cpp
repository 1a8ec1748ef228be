/*
 * Plans which channel each stave is written on and moves messages there. The constructor notes the
 * channel each stave plays on and then gives staves of one instrument that share a channel others,
 * while some are free. Distribute reads that table and changes nothing.
 */
#include "exchange/midi/stave_channels.h"

#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/drum_channel.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

constexpr int kChannels = 16;

bool IsForNote(ShortMessage message) {
    const int status = message & 0xf0;
    return status == kNoteOn || status == kNoteOff || status == kKeyPressure;
}

} // namespace

StaveChannels::StaveChannels(const Music& music) {
    std::vector<bool> isTaken(kChannels);
    // Taken from the start, so that no hand is moved to the drums.
    isTaken[kDrumChannel] = true;
    for (const auto& stave : music.Staves()) {
        const int channel = stave->GetChannel().GetChannelNumber();
        staves_.push_back({stave->GetInstrument(), channel, channel});
        isTaken[static_cast<size_t>(channel)] = true;
    }
    for (size_t i = 1; i < staves_.size(); ++i) {
        Entry& stave = staves_[i];
        const bool isShared =
            stave.instrument && stave.played != kDrumChannel &&
            std::any_of(staves_.begin(), staves_.begin() + static_cast<ptrdiff_t>(i),
                        [&](const Entry& above) {
                            // Compares written channels, which earlier rounds may have changed.
                            // Three staves of one instrument on channel 0, with 1 and 2 free, end
                            // up on 0, 1 and 2.
                            return above.instrument == stave.instrument &&
                                   above.written == stave.written;
                        });
        const auto free = std::ranges::find(isTaken, false);
        if (!isShared || free == isTaken.end()) continue;
        *free = true;
        stave.written = static_cast<int>(free - isTaken.begin());
    }
}

std::vector<ShortMessage> StaveChannels::Distribute(int stave, ShortMessage message) const {
    const Entry& own = staves_[static_cast<size_t>(stave)];
    const auto channel = static_cast<int>(message & 15);
    if (channel != own.played) return {message};
    std::vector<ShortMessage> messages;
    const auto add = [&](int written) {
        const ShortMessage moved =
            (message & ~ShortMessage{15}) | static_cast<ShortMessage>(written);
        // Staves that found no free channel still share one, and a pedal must not be sent there
        // twice.
        if (std::ranges::find(messages, moved) == messages.end()) messages.push_back(moved);
    };
    if (IsForNote(message)) {
        add(own.written);
        return messages;
    }
    // The stave itself is among these, so the result has at least one message.
    for (const Entry& other : staves_)
        if (other.instrument == own.instrument && other.played == channel) add(other.written);
    return messages;
}
