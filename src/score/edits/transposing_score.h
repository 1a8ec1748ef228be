#pragma once

class EditContext;
class Music;

// Shows the score, or a part, as its instruments read it or as it sounds. Notes know both; chord
// symbols, and lines that stand by the notes, are moved with them.
void SetTransposingScore(Music& music, bool isTransposing, const EditContext& edit);
