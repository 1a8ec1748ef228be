#include "noteinput/played_chord.h"

#include "sounds/note_input_filter.h"
#include "sounds/string_channels.h"

#include <algorithm>
#include <utility>

static int GetPitch(const MIDIInEvent& event) {
    constexpr int kQuarterTones = 2;
    return event.GetKey() * kQuarterTones;
}

std::optional<EnteredNotes> PlayedChord::Finish() {
    if (keys_.empty()) return std::nullopt;
    return EnteredNotes::Played(std::exchange(keys_, {}));
}

void PlayedChord::Press(const MIDIInEvent& event) {
    EnteredNotes::Key key{GetPitch(event)};
    const StringChannels& strings = GetStringChannels();
    if (strings.isUsed && event.GetChannel() < strings.channels.Count())
        key.string = strings.channels[event.GetChannel()];
    keys_.push_back(key);
    last_ = event;
}

std::optional<EnteredNotes> PlayedChord::Take(const MIDIInEvent& event) {
    const NoteInputFilter& filter = GetNoteInputFilter();
    if (event.IsNoteOn()) {
        if (filter.RejectsMIDIEvent(event)) return std::nullopt;
        std::optional<EnteredNotes> before;
        if (event.time > last_.time + longestGap) before = Finish();
        Press(event);
        return before;
    }
    if (!event.IsNoteOff() || keys_.empty()) return std::nullopt;
    if (event.time > last_.time && filter.RejectsDuration(event.time - last_.time)) {
        // A key that was only brushed.
        const auto brushed = std::ranges::find(keys_, GetPitch(last_), &EnteredNotes::Key::pitch);
        if (brushed != keys_.end()) keys_.erase(brushed);
        return std::nullopt;
    }
    return Finish();
}
