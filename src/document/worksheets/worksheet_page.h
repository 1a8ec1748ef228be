#pragma once

class Music;
class Score;

// How a worksheet fills its page. Without undo. What is placed beside the music comes after it:
// the layout is known then.

// All questions get the same width; a line that isn't full ends early.
void FitQuestions(Score& score, bool hasSourceBox);
// Lines of questions go down to the end of the page, unless they are too few.
void SpreadQuestions(Score& score);
// Blank sheets get staves down to the end of their last page.
void FillWithStaves(Score& score);

// Nobody wants them where students write.
void HideRests(const Music& music);

// From the place of an item in a bar to the left end of its stave there.
int GetOffsetToStaveStart(const Music& music, int bar, int position);
