#pragma once

class GuiWindow;
struct MIDIImportOptions;

// Both change the options when the user accepts them, and answer whether he did.

// Before a MIDI file becomes a score.
bool AskMIDIImportOptions(GuiWindow& parent, MIDIImportOptions& options);
// `usesOwnTimes`: whether the program or the devices say when notes were played.
bool AskFlexiTimeOptions(GuiWindow& parent, MIDIImportOptions& options, bool& usesOwnTimes);
