#pragma once

class String;
struct PlaybackData;

// The playback words that every new score knows.
void AddDefaultWords(PlaybackData& playback);

// Gives an older score the instructions to repeat that it lacks.
void AddRepeatWords(PlaybackData& playback);

// Whether a text tells all players how fast the music goes, as "Allegro", "poco rit." and "a tempo"
// do, and says nothing else that is played.
bool TellsTempo(const String& text);
// Whether a text tells them where to go on, or to end, as "D.C. al Fine" and "To Coda" do.
bool TellsRepeat(const String& text);
