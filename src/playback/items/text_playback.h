#pragma once

class Item;
class MeterPlayState;
class MIDIRenderer;
class PlaySet;
class StavePlayState;

// Words that playback knows, and MIDI messages behind a tilde. Lyrics go into files.
void MakeTextEffects(const Item& text, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);
void MakeLyricEffect(const Item& lyric, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);
// Tempo, swing and the like.
void MakeSystemTextEffects(const Item& text, MeterPlayState& state, MIDIRenderer& renderer,
                           PlaySet& effects);
