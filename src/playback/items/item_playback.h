#pragma once

class Item;
class MeterPlayState;
class MIDIRenderer;
class PlaySet;
class StavePlayState;
struct PlayedSpan;

// What the items of a score mean to playing. The model knows nothing of it: the type of an item
// chooses here what it contributes.

// Whether the item sounds when the span is played.
bool IsInPlayRange(const Item& item, const StavePlayState& state, const MIDIRenderer& renderer,
                   const PlayedSpan& span);
bool IsInPlayRange(const Item& item, const MeterPlayState& state, const MIDIRenderer& renderer,
                   const PlayedSpan& span);

// The effects that performing it takes.
void MakePlaybackEvents(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects);
void MakePlaybackEvents(const Item& item, MeterPlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects);
