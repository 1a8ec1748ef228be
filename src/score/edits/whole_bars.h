#pragma once

class Bar;
class EditContext;
class Item;
class Music;

// Bars come and go, and the music around them stays as it is: signs before a bar, which are stored
// at the end of the one before it, go with the bar that they are for, and the head of a song
// (title, names, tempo, time, and the room for them) stands at its first bar. Music::AddBars and
// DeleteBars know nothing of this.

// Where songs meet, the bars belong to one of them.
enum class JoinedSong { Before, Behind };
// False when the score gets no bars.
bool InsertWholeBars(Music& music, int index, int count, int length, const EditContext& edit,
                     JoinedSong song = JoinedSong::Behind);
void RemoveWholeBars(Music& music, int first, int count, const EditContext& edit);

// After other bars came before the one that began a song. They keep a time and a tempo that they
// brought along.
void MoveHeadToStart(Music& music, int start, int fromBar, const EditContext& edit);
// Those at the end of a bar, to the end of another one.
void MoveSignsForNextBar(Music& music, int fromBar, int toBar, const EditContext& edit);
// The double or final barline behind which a new key or time begins, to the end of another bar: new
// bars before those still belong to what they end.
void MoveEndOfSection(Music& music, int fromBar, int toBar, const EditContext& edit);
// A section that was put behind another one ends as that does, unless it brought a barline along.
void EndSectionAlike(Music& music, int fromBar, int toBar, const EditContext& edit);
// The final barline of bars that came between others: before a new key or time it becomes a double
// one, elsewhere it goes.
void RemoveFinalBarline(Music& music, int bar, const EditContext& edit);
// Whether a clef, a key or the like would say nothing new at the end of the bar.
bool IsInForce(const Item& sign, const Bar& bar);
// A sign that only says again what holds there already. Answers whether it went.
bool RemoveIfRepeated(Music& music, Item& sign, const EditContext& edit);
// Signs at the end of a bar that only say again what holds there already.
void RemoveRepeatedSigns(Music& music, int barIndex, const EditContext& edit);
// The distances to the next stave and, at the start of a system, to the margin, in all parts.
void TakeRoom(Music& music, int bar, int fromBar, const EditContext& edit);
