#pragma once

class EditContext;
class Music;

// Bars come and go, and the music around them stays as it is: signs before a bar, which are stored
// at the end of the one before it, go with the bar that they are for, and the head of the piece
// (title, names, tempo, time, and the room for them) stands at its first bar. Music::AddBars and
// DeleteBars know nothing of this.

// False when the score gets no bars.
bool InsertWholeBars(Music& music, int index, int count, int length, const EditContext& edit);
void RemoveWholeBars(Music& music, int first, int count, const EditContext& edit);

// After other bars came before the one that began the piece. They keep a time and a tempo that they
// brought along.
void MoveHeadToStart(Music& music, int fromBar, const EditContext& edit);
// Those at the end of a bar, to the end of another one.
void MoveSignsForNextBar(Music& music, int fromBar, int toBar, const EditContext& edit);
// The distances to the next stave and, at the start of a system, to the margin, in all parts.
void TakeRoom(Music& music, int bar, int fromBar, const EditContext& edit);
