#pragma once

#include "playback/libraries/vellomar_sounds_text_processor.h"

#include <cstdint>
#include <optional>

struct GPOPlaybackSettings;

// Dynamics set the volume and the attack of the GPO instruments, and some of them know words of
// their own.
class GPOTextProcessor : public VellomarSoundsTextProcessor {
public:
    explicit GPOTextProcessor(const GPOPlaybackSettings& settings) : settings_(settings) {}
    void BeginStave(StaveSoundState& state) override;
    void ProcessItem(const Item& item, StaveSoundState& state) override;

    struct Levels {
        int volume;
        int attack;
    };
    // Of the first dynamic in a text. Nothing when it has none.
    static std::optional<Levels> FindDynamic(const Item& item, const StaveSoundState& state,
                                             const GPOPlaybackSettings& settings);

protected:
    void HandleDictionaryEntry(const Text& text, const MusicKeyword& word,
                               StaveSoundState& state) override;

private:
    struct Swell {
        int boost;
        float decay; // the part of the note that it takes to fall back
        int target;
    };
    static bool AddSwell(const Text& text, const Swell& swell, const GPOPlaybackSettings& settings,
                         StaveSoundState& state);
    bool HandleAccent(const Text& text, const String& word, StaveSoundState& state) const;

    const GPOPlaybackSettings& settings_;
};
