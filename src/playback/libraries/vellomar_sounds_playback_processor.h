#pragma once

class Item;
class StaveSoundState;

// A rule by which a sample library plays scores. Every item of its staves is shown to it, in the
// order in which they are played.
class VellomarSoundsPlaybackProcessor {
public:
    virtual ~VellomarSoundsPlaybackProcessor() = default;

    virtual void BeginStave(StaveSoundState&) {}
    virtual void ProcessItem(const Item& item, StaveSoundState& state) = 0;
};
