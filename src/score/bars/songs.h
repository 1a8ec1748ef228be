#pragma once

class EditContext;
class Item;
class Music;
class TextStyle;

// A score can hold several songs, or the numbers of an opera, each under titles of its own.

// Titles, subtitles and names of authors. Names of parts stand once, at the top of the page.
bool IsTitle(const TextStyle& style);
bool IsTitle(const Item& item);
bool HasTitles(const Music& music, int bar);
// Whether the line or the section before the bar was ended there.
bool MayBeginSong(const Music& music, int bar);
// Whether another song does begin there: it has titles.
bool BeginsSong(const Music& music, int bar);
// Whether the music before the bar goes on in it: no section ends there, and it has no titles.
bool GoesOnWith(const Music& music, int bar);
// The bars of the song to which a bar belongs: all of them where there is only one.
struct BarSpan {
    int first;
    int end; // behind the last one
};
BarSpan FindSong(const Music& music, int bar);

// Where a song begins at the bar, the music before it announces nothing of it.
void EndSectionBeforeSong(Music& music, int bar, const EditContext& edit);
// A song that was put behind the end of another one is followed by the same break.
void EndSongAlike(Music& music, int fromBar, int toBar, const EditContext& edit);
// Bars that came behind a song, before the next one, belong to it: the break stands behind them.
void MoveEndOfSong(Music& music, int fromBar, int toBar, const EditContext& edit);
// Bars that came before the first one of a song stand under its titles.
void MoveStartOfSong(Music& music, int fromBar, int toBar, const EditContext& edit);
