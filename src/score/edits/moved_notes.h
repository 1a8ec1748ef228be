#pragma once

class ChordEditor;
class EditContext;
class MusicSelectionList;

// Takes along what is tied to the notes that an edit of their chord moved, unless it is selected
// and moves by itself. What sounded before a selected passage stays as it was.
void MoveHeldNotes(const ChordEditor& edited, const MusicSelectionList& selection,
                   const EditContext& edit);
