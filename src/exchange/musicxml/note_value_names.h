#pragma once

class String;

// "quarter" is 8: the note value as chords store it. 0 for other texts.
int FindNoteValue(const String& name);
String GetNoteValueName(int code);
