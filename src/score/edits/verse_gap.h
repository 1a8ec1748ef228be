#pragma once

class EditContext;
class LyricItem;
class Music;
class StaveBase;

// A syllable was deleted. Where none of its verse is left in the song, the verses below move up a
// line, and are sung a repeat earlier. The first verse alone keeps its line.
void CloseVerseGap(const Music& music, const StaveBase& stave, int barIndex,
                   const LyricItem& deleted, const EditContext& edit);
