#pragma once

class Music;
class PelluxOptions;

// Who is followed by keyboards that teach a song: the melody, and the hands of the accompaniment.
// Staves count from 0; -1 is none.
struct GuideStaves {
    int melody = -1;
    bool useHands = false;
    int rightHand = -1;
    int leftHand = -1;
};

// By the words and the instruments of the score.
GuideStaves DefaultGuideStaves(const Music& music);
// As somebody chose them for the score, else by default.
GuideStaves GetGuideStaves(const PelluxOptions& options, const Music& music);

// The melody, or another stave when that has no lyrics; -1 when none has.
int FindSungStave(const Music& music, int melody);
