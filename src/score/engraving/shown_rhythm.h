#pragma once

#include "score/notes/duration.h"

#include <vector>

class Bar;
class Item;
struct PartSelection;

// What a view shows of the rhythm of a bar. Cues are small notes that only parts show: the score
// looks as if they weren't there.

// Whether only other views show the item, as cues and the rest that stands in their place. What is
// hidden for another reason keeps its room.
bool IsOnlyElsewhere(const Item& item, const PartSelection& part);
// Whether a note or rest is one of its voice. Rests that are hidden everywhere are.
bool IsInVoice(const Item& item, const PartSelection& part);
// The score has nothing in the bar but notes that parts show.
bool HasOnlyCues(const Bar& bar, const PartSelection& part);
// Beside other notes, the score shows the rests that a cue stands in place of. Those in a tuplet
// are shorter than their value.
struct RestBehindCue {
    int position;
    int end;
    NoteValue value;
};
std::vector<RestBehindCue> GetRestsBehindCues(const Bar& bar, const PartSelection& part);
// The part shows notes there that the score doesn't: no rest stands above them.
bool ShowsCue(const Bar& bar, const PartSelection& part);
