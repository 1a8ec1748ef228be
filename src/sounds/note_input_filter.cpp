/*
 * Drops notes from a MIDI keyboard by loudness, pitch or length, with limits kept in one node of
 * the settings. Load and Store walk the same list of keys, so a limit added there is read and
 * written alike. Loudness and pitch are judged at the beginning of a note, the length in a call of
 * its own.
 */
#include "sounds/note_input_filter.h"

#include "core/settings/tree_settings.h"
#include "sounds/midi_in_event.h"

namespace {

constexpr const WChar* kNode = u"MIDIInputFilter";

// Calls `each` with every key and its value, in the order of the settings file.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    each(u"g_UseFilterVelocity", self.usesVelocity);
    each(u"g_UseFilterPitch", self.usesPitch);
    each(u"g_UseFilterDuration", self.usesDuration);
    each(u"g_VelocityMin", self.velocity.minimum);
    each(u"g_VelocityMax", self.velocity.maximum);
    each(u"g_PitchMin", self.pitch.minimum);
    each(u"g_PitchMax", self.pitch.maximum);
    each(u"g_DurationMin", self.duration.minimum);
    each(u"g_DurationMax", self.duration.maximum);
}

} // namespace

void NoteInputFilter::Load(const TreeNode& section) {
    if (!section.FindChild(kNode)) return;
    *this = {};
    ReadSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

void NoteInputFilter::Store(TreeNode& section) const {
    WriteSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

bool NoteInputFilter::RejectsMIDIEvent(const MIDIInEvent& event) const {
    if (event.GetStatus() != kNoteOn) return false;
    // Such an event passes the loudness test, but the pitch test still applies to it, so the end
    // goes the same way as its beginning.
    const int loudness = event.GetVelocity(); // 0 ends a note
    // Keys count semitones, the range quarter tones: key 60 is tested as 120, and the range 80 to
    // 160 lets keys 40 to 79 through.
    constexpr int kQuarterTones = 2;
    return (usesVelocity && loudness != 0 && !velocity.Contains(loudness)) ||
           (usesPitch && !pitch.Contains(event.GetKey() * kQuarterTones));
}

bool NoteInputFilter::RejectsDuration(int length) const {
    return usesDuration && !duration.Contains(length);
}
