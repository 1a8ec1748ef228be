#pragma once

class EditContext;
class Music;

// Shows the score, or a part, as its instruments read it or as it sounds. Notes know both; chord
// symbols are rewritten, and what stands where the notes are goes with them.
void SetTransposingScore(Music& music, bool isTransposing, const EditContext& edit);
