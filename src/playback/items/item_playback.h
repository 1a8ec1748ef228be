#pragma once

class Bar;
class Item;
class MeterPlayState;
class MIDIRenderer;
class PlaySet;
class StavePlayState;
struct PerformanceOrderEntry;

// What the items of a score mean to playing. The model knows nothing of it: the type of an item
// chooses here what it contributes.

// Whether the item sounds when the span is played.
bool IsInPlayRange(const Item& item, const StavePlayState& state, const MIDIRenderer& renderer,
                   const PerformanceOrderEntry& span);
bool IsInPlayRange(const Item& item, const MeterPlayState& state, const MIDIRenderer& renderer,
                   const PerformanceOrderEntry& span);

// The effects that performing it takes.
void MakePlaybackEvents(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects);
void MakePlaybackEvents(const Item& item, MeterPlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects);

// Whether an item of a stave can still count in later bars; whether it can change the tempo.
bool LeavesTraces(const Item& item, const Bar& bar);
bool ChangesTempo(const Item& item, const Bar& bar);
