#pragma once

#include <memory>

class Score;

// The score that every new one starts from: no staves, one bar, A4 in portrait, the default house
// style, and the words that playback understands.
std::unique_ptr<Score> MakeBlankScore();
