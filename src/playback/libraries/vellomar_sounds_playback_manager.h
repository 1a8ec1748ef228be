#pragma once

#include "playback/libraries/key_switch_table.h"
#include "playback/libraries/vellomar_sounds_playback_processor.h"

#include <memory>
#include <optional>
#include <vector>

class Stave;
class StaveOutputs;
class StaveSoundState;
enum class SoundLibrary : int32_t;

// Prepares scores for playing with the sounds of one sample library.
class VellomarSoundsPlaybackManager {
public:
    virtual ~VellomarSoundsPlaybackManager() = default;

    virtual SoundLibrary GetLibraryKind() const = 0;
    bool UsesLibrary(const Stave& stave, const StaveOutputs& outputs) const;

    const KeySwitchTables& GetTables() const { return tables_; }

    // Notes down what a stave of the library is to be told: before the first bar, and in each.
    void BeginStave(StaveSoundState& state) const;
    void ProcessBar(int playedBar, StaveSoundState& state) const;
    // The key that brings the stave's own sound back to ordinary playing, if it has one.
    std::optional<int> FindOrdinaryKey(const Stave& stave, const StaveOutputs& outputs) const;

protected:
    using Processors = std::vector<std::unique_ptr<VellomarSoundsPlaybackProcessor>>;

    VellomarSoundsPlaybackManager(KeySwitchTables tables, Processors processors)
        : tables_(std::move(tables)), processors_(std::move(processors)) {}

private:
    KeySwitchTables tables_;
    Processors processors_; // in the order in which they see an item
};
