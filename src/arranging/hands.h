#pragma once

struct CopiedMusic;

// A keyboard's chords have as many notes at one place as at another, but now one hand takes more of
// them, now the other. This gives each hand a number of notes that it keeps, or there would be more
// lines than notes, and the players would lose some. Only for music of two staves.
void EvenOutHands(CopiedMusic& copied);
