#pragma once

// Lengths on pages and staves count 1/32 of the space between two lines, whatever the stave's size.
constexpr int kSpace = 32;
constexpr int kHalfSpace = kSpace / 2; // the step from a note to the next
