#pragma once

#include "score/housestyle/style_id.h"
#include "score/music.h"
#include "score/music_summary.h"

class Text;

// Texts for a score that is being made, without undo.

// Backslashes begin codes in texts: those that are meant as such are written as three, and the ends
// of lines as codes.
String EscapeCodes(const String& text);
// What a file says is all to be read. Some signs would hide words here, or change them, and have no
// code: others that look like them take their places.
String MakeReadable(const String& text);
String MakeFieldReadable(const String& text); // for the score's information: titles, names
String EscapeFileText(const String& text);    // readable, and with codes

// The words can hold codes.
Text& AddStaveText(Stave& stave, const BarPlace& place, const StyleId& style, const String& words);
void AddSystemText(Music& music, const BarPlace& place, const StyleId& style, const String& words);
// The score knows it, line by line.
void KeepSummary(Music& music, MusicSummary::Field field, const String& words);
// A title and its like: the first page shows it, too. Nothing for no words.
void AddSummaryText(Music& music, MusicSummary::Field field, const StyleId& style,
                    const String& words);
// "q = 76" with the signs of the score.
void AddMetronomeMark(Music& music, const BarPlace& place, const String& note, const String& tempo,
                      bool isShown);
// "Andante q = 76" over a bar; either half can be empty. The word can hold codes.
void AddTempoText(Music& music, const BarPlace& place, const String& word, const String& note,
                  const String& beats);
