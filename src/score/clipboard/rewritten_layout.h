#pragma once

class EditContext;
class Music;

// Bars that were written anew, in another time, before the old ones go: each takes the room around
// its staves from the old bar that it begins in, silent staves stay hidden, and systems and pages end
// at the barline that is nearest to where they did. Both passages hold the same music.
struct RewrittenBars {
    int oldFirst;
    int oldEnd; // behind the last one, which is where the new ones begin
    int count;  // of the new ones
};
void TakeLayout(Music& music, const RewrittenBars& bars, const EditContext& edit);
