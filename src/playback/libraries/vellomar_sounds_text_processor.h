#pragma once

#include "playback/libraries/vellomar_sounds_playback_processor.h"
#include "score/playback/music_keyword.h"

class Text;

// Playing instructions as players read them: "pizz.", "arco", "senza sord.". Those for which the
// library has a sound choose it.
class VellomarSoundsTextProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void BeginStave(StaveSoundState& state) override;
    void ProcessItem(const Item& item, StaveSoundState& state) override;

protected:
    // A word that playback knows.
    virtual void HandleDictionaryEntry(const Text& text, const MusicKeyword& word,
                                       StaveSoundState& state);
};

String GetPlainText(const Text& text);
