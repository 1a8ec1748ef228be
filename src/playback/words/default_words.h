#pragma once

#include <cstdint>

struct PlaybackData;

// Changes of tempo that are no percentages.
constexpr uint8_t kBackToLastMark = 0;
constexpr uint8_t kBackToFirstMark = 255;

// The playback words that every new score knows.
void AddDefaultWords(PlaybackData& playback);

// Gives the words of an older score what they lacked: instructions to repeat, and dynamics that
// count from 0 to 100.
void UpdateWords(PlaybackData& playback);
