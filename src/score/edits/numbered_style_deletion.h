#pragma once

class EditContext;
class Music;

// Deletes entries that scores know by their number. The higher ones move up, and whatever names
// them follows; undo gives all of them their numbers back.

// False for the program's own symbols, and for those that the score uses.
bool DeleteSymbol(Music& music, int position, const EditContext& edit);

// By notes or by drum sounds.
bool IsNoteStyleUsed(const Music& music, int number);
// False for the ordinary notehead, and for those that the score uses.
bool DeleteNoteStyle(Music& music, int number, const EditContext& edit);
