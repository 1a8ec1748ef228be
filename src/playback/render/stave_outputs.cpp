#include "playback/render/stave_outputs.h"

#include "score/instruments/stave_channel.h"

OutputAddress StaveOutputs::GetAddress(const StaveChannel& channel) const {
    return {0, channel.GetChannelNumber()};
}

const StaveOutputs::Controllers& StaveOutputs::GetControllers(const StaveChannel&) const {
    static constexpr Controllers generalMIDI;
    return generalMIDI;
}

std::optional<MIDIPatch> StaveOutputs::FindSound(const StaveChannel&, const String& name) const {
    constexpr uint8_t pizzicatoStrings = 45;
    if (name == u"Pizzicato") return MIDIPatch{.program = pizzicatoStrings};
    return std::nullopt;
}
