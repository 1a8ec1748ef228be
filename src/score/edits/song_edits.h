#pragma once

#include <cstdint>

class EditContext;
class Music;

// What keeps the songs of a score apart when their bars change.

// Where a song begins at the bar, the music before it announces nothing of it.
void EndSectionBeforeSong(Music& music, int bar, const EditContext& edit);
// The next one begins on a page of its own.
void EndSong(Music& music, int bar, const EditContext& edit);
// A song that was put behind the end of another one is followed by the same break.
void EndSongAlike(Music& music, int fromBar, int toBar, const EditContext& edit);
// Bars that came behind a song, before the next one, belong to it: the break stands behind them.
void MoveEndOfSong(Music& music, int fromBar, int toBar, const EditContext& edit);
// Bars for music that goes on behind the last bar of a song, or of the score. False when there is
// no more room.
bool LengthenSong(Music& music, int lastBar, int count, const EditContext& edit);
// The bar behind one in the same song, which gets it where it ends. 0 when there is no more room.
int ReachNextBar(Music& music, int bar, const EditContext& edit);
// The same for music that is about to come into the bar's song, when it ends behind it. At the end
// of the score it finds its bars by itself.
void MakeRoomInSong(Music& music, int bar, int32_t end, const EditContext& edit);
