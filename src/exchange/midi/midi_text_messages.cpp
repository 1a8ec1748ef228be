/*
 * Makes at most one text from each short message, and the answer depends on those before it. The
 * object remembers which kinds have come and what each mixer controller said last, so messages
 * have to be passed in their playing order, with one object for each channel.
 */
#include "exchange/midi/midi_text_messages.h"

#include <utility>

bool MIDITextMessages::IsSetUp(int kind) {
    // The test of the source comes first, so a keyboard records nothing and each of its messages
    // can become a text.
    return source_ == Source::File && seen_.insert(kind).second;
}

String MIDITextMessages::MakeText(ShortMessage message) {
    const int first = message >> 8 & 0x7f;
    const int second = message >> 16 & 0x7f;
    const auto text = [](const WChar* order, int value) { return String(order) + String(value); };
    const auto pair = [&](const WChar* order) {
        return text(order, first) + u"," + String(second);
    };
    constexpr int kProgram = 0x100; // beside the numbers of controllers
    switch (message & 0xf0) {
    case kKeyPressure:
        return options_.keepControllers ? pair(u"~a ") : String();
    case kControlChange: {
        const bool choosesSound = ChoosesSound(message);
        const bool isMix =
            first == kVolumeController || first == kPanController || first == reverbController_;
        const bool isWanted =
            choosesSound ? options_.keepProgramsAndBanks : options_.keepControllers;
        // Said once more, it would only overrule the mixer.
        const bool isRepeated = isMix && std::exchange(mix_[first], second) == second;
        // The exchange has stored the value even if it is dropped here as setup: volumes 100, 100,
        // 90 from a file leave a text for 90 alone.
        if (first == kResetAllControllers || ((choosesSound || isMix) && IsSetUp(first)))
            return String();
        return isWanted && !isRepeated ? pair(u"~C ") : String();
    }
    case kProgramChange:
        return IsSetUp(kProgram) || !options_.keepProgramsAndBanks ? String() : text(u"~P ", first);
    case kChannelPressure:
        return options_.keepControllers ? text(u"~A ", first) : String();
    case kPitchBend:
        return options_.keepControllers ? pair(u"~B ") : String();
    default:
        return String();
    }
}
