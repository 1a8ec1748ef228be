#pragma once

struct PlaybackData;

// The playback words that every new score knows.
void AddDefaultWords(PlaybackData& playback);

// Gives the words of an older score what they lacked: instructions to repeat, and dynamics that
// count from 0 to 100.
void UpdateWords(PlaybackData& playback);
