#pragma once

class EditContext;
class Music;

// Bars go, but not what stands in them for the music behind: tempos, dynamics and techniques that
// hold until others come, rehearsal marks and titles, signs that jumps lead to, and changes of the
// bar number. They come to the first bar that stays, unless it has its own or the same held before.
// What headed a section that goes as a whole goes with it.
//
// Clefs, keys and times are those of SignsInForce.
void KeepHeldSigns(Music& music, int first, int behind, const EditContext& edit);
