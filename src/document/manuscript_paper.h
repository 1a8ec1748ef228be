#pragma once

#include <memory>
#include <vector>

class EditContext;
class Music;
class MusicOptions;
class Score;
class String;

// A new score with empty bars for these instruments, from the top. They are entries of the
// catalogue of instruments, by name; names that it lacks are left out.
std::unique_ptr<Score> MakeManuscriptPaper(const std::vector<String>& instruments, int bars,
                                           bool isLeadSheet = false);

// Older scores keep what they were written with: marcatos at the heads, circles in the stave, times
// close to their barline.
void SetRulesOfNewScores(MusicOptions& rules);

// Once a new score has its staves: where dynamics, verses, tempi and endings go when somebody
// sings. It comes before any of them, since what stands elsewhere counts as moved.
void PlaceSignsAtWords(Music& music, bool isLeadSheet = false);
// Gives a new score that has all its staves their size, and the room between and above them.
void ArrangeStaves(Score& score, bool isLeadSheet = false);

// Brings a new score up to date whose instruments were chosen by the user. The size of its staves
// is that of its paper, unless a system no longer fits on the page.
void FitStaves(Score& score);
// Players were added: where a system no longer fits on the page, the staves get the size that a new
// score has for them.
void KeepSystemOnPage(Music& music, const EditContext& edit);
// To the size that a new score has for so many, unless they are smaller.
void ShrinkStaves(Music& music, const EditContext& edit);
