#pragma once

class ScoreView;

// The selected notes get the next notehead of the house style, or the one before; on tablature they
// move by a fret.
void StepSelectedNotes(ScoreView& view, bool up);
