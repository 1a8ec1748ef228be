#pragma once

class Item;
class Music;
class TextStyle;

// A score can hold several songs, or the numbers of an opera, each under titles of its own.

// Titles, subtitles and names of authors. Names of parts stand once, at the top of the page.
bool IsTitle(const TextStyle& style);
bool IsTitle(const Item& item);
bool HasTitles(const Music& music, int bar);
// Titles, or a number that has the bars counted from the first one again.
bool HasHeadOfSong(const Music& music, int bar);
// Whether the line or the section before the bar was ended there.
bool MayBeginSong(const Music& music, int bar);
// Whether another song does begin there: it has titles, or its section counts its bars anew.
bool BeginsSong(const Music& music, int bar);
// Whether a song begins there, the first one too, or the music behind a title page.
bool IsFirstBar(const Music& music, int bar);
// Whether the music before the bar goes on in it: no section ends there, and it has no titles.
bool GoesOnWith(const Music& music, int bar);
// The bars of the song to which a bar belongs: all of them where there is only one.
struct BarSpan {
    int first;
    int end; // behind the last one
};
BarSpan FindSong(const Music& music, int bar);
