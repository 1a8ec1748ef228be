/*
 * Short messages go to the synthesiser at once, packed into one integer; system exclusive ones are
 * gathered over as many calls as they take and handed on whole.
 */
#include "platform/midi/synthesiser_sender.h"

#include "platform/synth/heard_synthesiser.h"

namespace platform {

SynthesiserSender::SynthesiserSender() {
    HeardSynthesiser::Get().Load();
}

UINT SynthesiserSender::Send(const uint8_t* bytes, size_t size) {
    constexpr uint8_t kStart = 0xf0, kEnd = 0xf7;
    if (bytes[0] != kStart && !isExclusive_) {
        uint32_t message = 0;
        // The first byte lands lowest: 90 3C 40 becomes 0x403C90.
        for (size_t i = 0; i < size && i < 3; ++i)
            message |= bytes[i] << 8 * i;
        HeardSynthesiser::Get().Send(message);
        return MMSYSERR_NOERROR;
    }
    if (bytes[0] == kStart) exclusive_.clear();
    exclusive_.insert(exclusive_.end(), bytes + (bytes[0] == kStart), bytes + size);
    // Until the end byte comes, the next call's bytes are appended, whatever they start with.
    isExclusive_ = bytes[size - 1] != kEnd;
    if (isExclusive_) return MMSYSERR_NOERROR;
    HeardSynthesiser::Get().Do([data = exclusive_](Synthesiser& synthesiser) {
        synthesiser.SendSystemExclusive(data.data(), data.size());
    });
    return MMSYSERR_NOERROR;
}

} // namespace platform
