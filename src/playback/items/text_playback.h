#pragma once

class Item;
class MeterPlayState;
class MIDIRenderer;
class Music;
class PlaySet;
class StavePlayState;
class Text;

// Words that playback knows, and MIDI messages behind a tilde. Lyrics go into files.
void MakeTextEffects(const Item& text, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);
void MakeLyricEffect(const Item& lyric, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);
// Tempo, swing and the like.
void MakeSystemTextEffects(const Item& text, MeterPlayState& state, MIDIRenderer& renderer,
                           PlaySet& effects);

// The first text that chooses a rhythmic feel for the whole score; null when there is none.
const Text* FindSwingText(const Music& music);
