#pragma once

// In positions: 126 crotchets. Positions in a bar are kept in 16 bits.
constexpr int kLongestBar = 126 * 256;
