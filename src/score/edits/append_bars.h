#pragma once

class EditContext;
class Music;

// Adds bars behind the last one. A final barline goes on to the new end, unless it ends a section.
// False when there were none to add.
bool AppendBars(Music& music, int count, int length, const EditContext& edit);
// Takes the last bars away again, when nothing came into them after all.
void RemoveAppendedBars(Music& music, int count, const EditContext& edit);
