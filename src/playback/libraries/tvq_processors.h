#pragma once

#include "playback/libraries/percussion_modifiers.h"
#include "playback/libraries/vellomar_sounds_text_processor.h"

class Line;

// Basses are played with fingers or a pick.
class TVQTextProcessor : public VellomarSoundsTextProcessor {
protected:
    void HandleDictionaryEntry(const Text& text, const MusicKeyword& word,
                               StaveSoundState& state) override;
};

// Noteheads of guitars: harmonics, and notes that are hardly more than a noise.
class TVQNoteheadProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;
};

class TVQArticulationProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;
};

// Palm mutes, strings that ring on, and falls.
class TVQLineProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;

private:
    static void MuteWithPalm(const Line& line, StaveSoundState& state);
    static void PlayFall(const Line& line, StaveSoundState& state);
};

class TVQSymbolProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;
};

class TVQPercussionProcessor : public VellomarSoundsPercussionProcessor {
public:
    TVQPercussionProcessor();
};
