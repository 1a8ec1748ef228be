/*
 * Gathers pressed keys and hands them over as one chord. A chord ends when a key comes up, or when
 * the next key goes down more than longestGap after the last one. The gap is measured from the
 * latest press and not from the first, so a slowly rolled chord stays whole while each step is
 * short enough.
 */
#include "noteinput/played_chord.h"

#include "sounds/keyboard_preferences.h"

#include <algorithm>
#include <utility>

// Keys count semitones: middle C, key 60, becomes 120.
static int GetPitch(const MIDIInEvent& event) {
    constexpr int kQuarterTones = 2;
    return event.GetKey() * kQuarterTones;
}

std::optional<EnteredNotes> PlayedChord::Finish() {
    if (keys_.empty()) return std::nullopt;
    // The exchange leaves keys_ empty, ready for the next chord.
    return EnteredNotes::Played(std::exchange(keys_, {}), preferences_.usesStaveDrumMap
                                                              ? DrumPlaces::Keys::ArePlaces
                                                              : DrumPlaces::Keys::AreSounds);
}

void PlayedChord::Press(const MIDIInEvent& event) {
    keys_.push_back({GetPitch(event), preferences_.strings.FindString(event.GetChannel())});
    last_ = event;
}

std::optional<EnteredNotes> PlayedChord::Take(const MIDIInEvent& event) {
    const NoteInputFilter& filter = preferences_.filter;
    if (event.IsNoteOn()) {
        if (filter.RejectsMIDIEvent(event)) return std::nullopt;
        std::optional<EnteredNotes> before;
        // With a longestGap of 50, a key at 1060 after one at 1000 ends the old chord. Finish must
        // come before Press, or the new key would go into it.
        if (event.time > last_.time + preferences_.longestGap) before = Finish();
        Press(event);
        return before;
    }
    // Once a chord is finished, its other keys come up with nothing gathered and are ignored.
    if (!event.IsNoteOff() || keys_.empty()) return std::nullopt;
    const int32_t since = event.time - last_.time;
    const auto released = std::ranges::find(keys_, GetPitch(event), &EnteredNotes::Key::pitch);
    const bool isOwn = released != keys_.end();
    // Played legato: keys of the chord before come up while this one still gathers.
    if (!isOwn && since <= preferences_.longestGap) return std::nullopt;
    // The duration is known only for the key that went down last. Other keys of the chord stay and
    // are waited for.
    if (isOwn && event.GetKey() == last_.GetKey() && since > 0 && filter.RejectsDuration(since)) {
        keys_.erase(released); // only brushed
        return std::nullopt;
    }
    return Finish();
}
