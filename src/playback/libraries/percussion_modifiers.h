#pragma once

#include "core/text/utf16_string.h"
#include "playback/libraries/key_switch_table.h"
#include "playback/libraries/vellomar_sounds_playback_processor.h"

#include <optional>
#include <vector>

// When a percussion instrument of a library plays a note with another key than that of its drum.
// All that is given has to hold.
struct PercussionModifier {
    KeySwitchType keySwitchType;
    // One drum plays another, or all are so many keys higher.
    struct Change {
        std::optional<int> only;
        int difference;
    };
    Change change;

    const WChar* text = nullptr; // that stands at the note, in whatever case
    std::optional<int> noteStyle = std::nullopt;
    int articulations = 0; // one of these signs
    std::optional<Technique> technique = std::nullopt;
    bool isTechniqueOn = true;
};

// Plays notes as the first modifier says that changes one.
class VellomarSoundsPercussionProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;

protected:
    explicit VellomarSoundsPercussionProcessor(std::vector<PercussionModifier> modifiers)
        : modifiers_(std::move(modifiers)) {}

private:
    std::vector<PercussionModifier> modifiers_;
};
