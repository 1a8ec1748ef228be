#pragma once

class GuiWindow;
struct MIDIImportOptions;
struct PlaybackPreferences;

// Both change the options when the user accepts them, and answer whether he did.

// Before a MIDI file becomes a score.
bool AskMIDIImportOptions(GuiWindow& parent, MIDIImportOptions& options);
// The preferences hold the click, which has a dialog of its own. `usesOwnTimes`: whether the
// program or the devices say when notes were played.
bool AskFlexiTimeOptions(GuiWindow& parent, MIDIImportOptions& options,
                         PlaybackPreferences& preferences, bool& usesOwnTimes);
